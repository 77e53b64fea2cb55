/*
 * Converts one held value to text, int, float, bool or uint64 and names its kind. The value in
 * mObj is visited, and a branch is picked at compile time by the C++ type of the alternative. A
 * uint32, a DataObject and an engine object have no number or bool to give, so the conversions log
 * them through ReportUnconvertible and return 0 or false, or still their text. UInt64 handles
 * three types itself and leaves the rest to Int.
 */
#include "messages/records/data.h"

#include "core/log.h"
#include "engine/base/format.h"
#include "engine/base/text.h"
#include "engine/reflect/object.h"
#include "messages/records/truncate.h"

namespace {

using ObjectRef = engine::Ref<engine::Object>;
using SharedObject = std::shared_ptr<DataObject>;

template <class T>
constexpr bool isNumber = DataNumber<T> && !std::is_same_v<T, uint32_t>;
// What converts without a report. The alternatives outside it are uint32_t, SharedObject and
// ObjectRef; each needs a TypeNameOf overload, or ReportUnconvertible won't compile for it.
template <class T>
constexpr bool convertible =
    isNumber<T> || std::is_same_v<T, std::string> || std::is_same_v<T, std::monostate>;

std::string_view TypeNameOf(uint32_t) {
    return "uint32";
}
std::string_view TypeNameOf(const SharedObject& object) {
    return object->TypeName();
}
std::string_view TypeNameOf(const ObjectRef& object) {
    return object ? std::string_view(object->Type().name) : "none";
}

template <class T>
void ReportUnconvertible(const T& value) {
    LOG::Write(ERROR, engine::Format("No unkwon data type>{0}", TypeNameOf(value)));
}

}  // namespace

const Data& Data::Null() {
    static const Data null;
    return null;
}

// An empty text, a 0 or a false is a value, so it isn't Empty.
bool Data::Empty() const {
    const auto* object = Get<ObjectRef>();
    return mObj.index() == 0 || (object && !*object);
}

// FIELD_NULL doesn't prove that nothing is held: a uint32, an engine object and a DataObject with
// the base FieldType give it too. Empty tells them apart.
FIELD_TYPE Data::Type() const {
    struct TypeOfValue {
        FIELD_TYPE operator()(int32_t) { return FIELD_INT; }
        FIELD_TYPE operator()(int16_t) { return FIELD_SHORT; }
        FIELD_TYPE operator()(uint8_t) { return FIELD_BYTE; }
        FIELD_TYPE operator()(bool) { return FIELD_BOOL; }
        FIELD_TYPE operator()(float) { return FIELD_FLOAT; }
        FIELD_TYPE operator()(double) { return FIELD_DOUBLE; }
        FIELD_TYPE operator()(uint64_t) { return FIELD_UINT64; }
        FIELD_TYPE operator()(const std::string&) { return FIELD_STRING; }
        FIELD_TYPE operator()(const SharedObject& object) { return object->FieldType(); }
        FIELD_TYPE operator()(std::monostate) { return FIELD_NULL; }
        FIELD_TYPE operator()(uint32_t) { return FIELD_NULL; }
        FIELD_TYPE operator()(const ObjectRef&) { return FIELD_NULL; }
    };
    return std::visit(TypeOfValue(), mObj);
}

const std::type_info& Data::ObjectType() const {
    if (const auto* object = Get<SharedObject>()) {
        // typeid must see the object, not the pointer, to give the derived class at run time. An
        // engine object gets no such step: its result is the type of the Ref.
        const DataObject& own = **object;
        return typeid(own);
    }
    return std::visit([](const auto& value) -> const std::type_info& { return typeid(value); }, mObj);
}

std::string Data::Text() const {
    return std::visit(
        [](const auto& value) -> std::string {
            using T = std::decay_t<decltype(value)>;
            if constexpr (std::is_same_v<T, std::monostate>) {
                return {};
            } else if constexpr (std::is_same_v<T, std::string>) {
                return value;
            } else if constexpr (std::is_same_v<T, SharedObject>) {
                return value->ToString();
            } else if constexpr (std::is_same_v<T, ObjectRef>) {
                return std::string(TypeNameOf(value));
            } else {
                return engine::Format("{0}", value);
            }
        },
        mObj);
}

std::string Data::ToString() const {
    // Text logs nothing itself, so the report is made here first. A uint32 of 5 is logged and
    // still gives "5".
    std::visit(
        [](const auto& value) {
            using T = std::decay_t<decltype(value)>;
            if constexpr (!convertible<T>) ReportUnconvertible(value);
        },
        mObj);
    return Text();
}

int32_t Data::Int() const {
    return std::visit(
        [](const auto& value) -> int32_t {
            using T = std::decay_t<decltype(value)>;
            if constexpr (std::is_floating_point_v<T>) {
                return Truncate<int32_t>(value);
            } else if constexpr (isNumber<T>) {
                // A uint64 keeps only its low 32 bits: 4294967297 gives 1.
                return static_cast<int32_t>(value);
            } else if constexpr (std::is_same_v<T, std::string>) {
                // Empty text counts as 0 without an error; other text that doesn't parse is logged
                // below.
                if (value.empty()) return 0;
                const std::optional<int32_t> number = engine::ParseNumber<int32_t>(value);
                if (!number) LOG::Write(ERROR, "string to int fail >" + value);
                return number.value_or(0);
            } else {
                if constexpr (!convertible<T>) ReportUnconvertible(value);
                return 0;
            }
        },
        mObj);
}

float Data::Float() const {
    return std::visit(
        [](const auto& value) -> float {
            using T = std::decay_t<decltype(value)>;
            if constexpr (isNumber<T>) {
                return static_cast<float>(value);
            } else if constexpr (std::is_same_v<T, std::string>) {
                // Unlike in Int, text that doesn't parse gives 0 without a log entry.
                return engine::ParseNumber<float>(value).value_or(0);
            } else {
                if constexpr (!convertible<T>) ReportUnconvertible(value);
                return 0;
            }
        },
        mObj);
}

bool Data::Bool() const {
    return std::visit(
        [](const auto& value) -> bool {
            using T = std::decay_t<decltype(value)>;
            if constexpr (std::is_same_v<T, float>) {
                // Values close to zero on either side count as false: 0.000005f is false, -0.5f is
                // true.
                return std::abs(value) > 0.00001f;
            } else if constexpr (std::is_same_v<T, double>) {
                return value > 0;  // unlike a float, a negative one is false
            } else if constexpr (isNumber<T>) {
                return value != 0;
            } else if constexpr (std::is_same_v<T, std::string>) {
                const std::string text = engine::ToLower(value);
                // Case doesn't matter, and any nonzero int will do: "Yes" and "2" are true, "0"
                // and "no" are false.
                return text == "yes" || text == "true" || engine::ParseNumber<int32_t>(text).value_or(0) != 0;
            } else {
                if constexpr (!convertible<T>) ReportUnconvertible(value);
                return false;
            }
        },
        mObj);
}

// A uint64, a double and a text are taken directly, because the way through Int would narrow them
// to 32 bits. A float does go through Int.
uint64_t Data::UInt64() const {
    if (const auto* number = Get<uint64_t>()) return *number;
    if (const auto* number = Get<double>()) return TruncateToUInt64(*number);
    if (const auto* text = Get<std::string>()) return engine::ParseNumber<uint64_t>(*text).value_or(0);
    // The sign is extended: an int32 of -1 becomes 18446744073709551615, which operator int64_t
    // turns back into -1.
    return static_cast<uint64_t>(int64_t(Int()));
}
