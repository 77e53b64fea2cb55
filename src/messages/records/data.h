#pragma once
// The values of the message framework: FIELD_TYPE numbers the kinds that records, tables and events hold (one
// byte on the wire), Data holds one value of any of them, or none, and converts between numbers, texts and
// bool.
//
// A value's own type matters: a record writes an int32 and an int16 differently and `get(key, out int)`
// accepts only the first. So put a value in with the type it shall travel with.

#include <concepts>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <typeinfo>
#include <variant>

#include "engine/base/ref.h"
#include "engine/reflect/enum.h"

TARN_OPEN_ENUM(FIELD_TYPE, uint8_t, FIELD_NULL = 0, FIELD_INT = 1, FIELD_FLOAT = 2, FIELD_DOUBLE = 3,
               FIELD_STRING = 4, FIELD_BOOL = 5, FIELD_BYTE = 6, FIELD_SHORT = 7, FIELD_INT_RELATION = 8,
               FIELD_STRING_RELATION = 9, FIELD_DATA = 10, FIELD_TABLE = 11, FIELD_RECORD = 12,
               FIELD_NICEDATA = 13, FIELD_EVENT = 14, FIELD_SKIP_1 = 15, FIELD_SKIP_2 = 16, FIELD_UINT64 = 17,
               FIELD_CHAR_STRING = 18, FIELD_TYPE_MAX = 19)

// The base of everything a Data holds that is no number or text: buffers, tables, rows, records, and whatever
// only travels inside the client (events, script values). Shared by all who hold it.
class DataObject {
  public:
    virtual ~DataObject() = default;
    virtual FIELD_TYPE FieldType() const { return FIELD_NULL; }
    virtual std::string_view TypeName() const = 0;  // for messages
    virtual std::string ToString() const { return std::string(TypeName()); }
};

template <class T>
concept DataNumber = std::same_as<T, int32_t> || std::same_as<T, int16_t> || std::same_as<T, uint8_t> ||
    std::same_as<T, bool> || std::same_as<T, float> || std::same_as<T, double> || std::same_as<T, uint64_t> ||
    std::same_as<T, uint32_t>;

class Data {
  public:
    // A uint32_t has no FIELD_TYPE and so can't travel: key-value records keep it as an int32 of the same
    // bits.
    using Value =
        std::variant<std::monostate, int32_t, int16_t, uint8_t, bool, float, double, uint64_t, uint32_t,
                     std::string, std::shared_ptr<DataObject>, engine::Ref<engine::Object>>;

    Data() = default;
    Data(std::nullptr_t) {}
    template <DataNumber T>
    Data(T val) : mObj(val) {}
    Data(std::string val) : mObj(std::move(val)) {}
    Data(std::string_view val) : mObj(std::string(val)) {}
    Data(const char* val) {
        if (val) mObj.emplace<std::string>(val);
    }
    template <class T>
    requires std::is_convertible_v<T*, DataObject*> Data(std::shared_ptr<T> val) {
        if (val) mObj.emplace<std::shared_ptr<DataObject>>(std::move(val));
    }
    template <class T>
    requires std::is_convertible_v<T*, engine::Object*> Data(T* val) {
        if (val) mObj.emplace<engine::Ref<engine::Object>>(val);
    }

    static const Data& Null();  // what getters give when there is nothing

    bool Empty() const;  // no value, or an engine object that is gone
    FIELD_TYPE Type() const;
    const std::type_info& ObjectType() const;  // the value's C++ type, of an object its own class

    std::string Text() const;  // for messages, whatever the value is
    // Conversions never fail. What can't be converted gives 0, empty or false and is reported.
    std::string ToString() const;
    std::string String() const { return ToString(); }
    int32_t Int() const;
    float Float() const;
    bool Bool() const;
    uint64_t UInt64() const;

    operator std::string() const { return ToString(); }
    operator int32_t() const { return Int(); }
    operator int16_t() const { return static_cast<int16_t>(Int()); }
    operator uint8_t() const { return static_cast<uint8_t>(Int()); }
    operator float() const { return Float(); }
    operator bool() const { return Bool(); }
    operator uint64_t() const { return UInt64(); }
    operator int64_t() const { return static_cast<int64_t>(UInt64()); }

    // The value if it has exactly this type, else null.
    template <class T>
    const T* Get() const {
        return std::get_if<T>(&mObj);
    }
    // The object if it is a T or derived from it, else none.
    template <class T>
    std::shared_ptr<T> As() const {
        const auto* object = Get<std::shared_ptr<DataObject>>();
        return object ? std::dynamic_pointer_cast<T>(*object) : nullptr;
    }

    Value mObj;
};
