/*
 * Writes values and objects as JSON by walking their type descriptions, and fills them again from
 * the events of nlohmann's SAX parser, without a document tree in between. WriteValue and
 * WriteRecord call each other for nested data. When reading, JsonFiller keeps a stack of frames,
 * one for each open bracket; a value asks FindSlot for its target, and Put or PutNumber stores it.
 * A callback that returns false ends the parsing, and Fill passes the error on. What was stored
 * before an error stays changed.
 */
#include "engine/reflect/json.h"

#include <charconv>
#include <cmath>
#include <nlohmann/json.hpp>

#include "engine/base/format.h"
#include "engine/reflect/object.h"
#include "engine/reflect/plain_value.h"

namespace engine {

namespace {

// With this many brackets open, Open refuses one more, even within fields that are only passed
// over.
constexpr size_t deepest = 64;

void WriteRecord(std::string& out, const TypeInfo& type, const void* record);

void WriteText(std::string& out, std::string_view text) {
    // Printable ASCII without quotes and backslashes needs no escaping and can be copied as it is,
    // which spares the library's slower way.
    const bool plain = std::all_of(text.begin(), text.end(), [](char c) {
        return static_cast<unsigned char>(c) >= 0x20 && static_cast<unsigned char>(c) < 0x7f && c != '"' &&
               c != '\\';
    });
    if (plain) {
        out.append(1, '"').append(text).append(1, '"');
    } else {
        // Bytes that are no UTF-8 become replacement characters, so that the result is always readable.
        out += nlohmann::json(text).dump(-1, ' ', false, nlohmann::json::error_handler_t::replace);
    }
}

template <class Number>
void WriteNumber(std::string& out, Number number) {
    if constexpr (std::is_floating_point_v<Number>) {
        // JSON has no infinity and no NaN. When such a null is read back, the field keeps the
        // value it had.
        if (!std::isfinite(number)) {
            out += "null";
            return;
        }
        if (number == 0 && std::signbit(number)) {  // as a whole number it would lose its sign
            out += "-0.0";
            return;
        }
    }
    // to_chars writes the shortest text that gives the same number back, so a float of 0.1 stays
    // "0.1". A double takes at most 24 characters and a 64-bit integer 20.
    char buffer[32];
    out.append(buffer, std::to_chars(buffer, buffer + sizeof buffer, number).ptr);
}

void WriteValue(std::string& out, const ValueType& type, const void* value) {
    switch (type.kind) {
        case ValueKind::Bool:
            out += *static_cast<const bool*>(value) ? "true" : "false";
            break;
        case ValueKind::UInt64:
            WriteNumber(out, *static_cast<const uint64_t*>(value));
            break;
        case ValueKind::Float:
            WriteNumber(out, *static_cast<const float*>(value));
            break;
        case ValueKind::Double:
            WriteNumber(out, *static_cast<const double*>(value));
            break;
        case ValueKind::Text:
            WriteText(out, type.getText(value));
            break;
        case ValueKind::Record:
            WriteRecord(out, *type.type(), value);
            break;
        case ValueKind::Asset: {
            const Asset* asset = As<Asset>(type.getObject(value));
            // Only the name is written, or an empty text when there is no asset; reading passes
            // over it.
            WriteText(out, asset ? asset->name : std::string_view());
            break;
        }
        case ValueKind::List: {
            const ValueType& element = *type.element();
            const size_t count = type.count(value);
            out += '[';
            for (size_t i = 0; i < count; ++i) {
                if (i > 0) out += ',';
                // The cast is needed because at serves reading and writing alike; here the element
                // is only read.
                WriteValue(out, element, type.at(const_cast<void*>(value), i));
            }
            out += ']';
            break;
        }
        // The null keeps the place in a list, so later elements don't move up. WriteRecord leaves
        // out fields of kind Object but not Links, which become null here.
        case ValueKind::Object:
        case ValueKind::Link:
            out += "null";
            break;
        default: {
            // Values made of floats are written as a list, such as [1,2.5] for the parts 1 and
            // 2.5. If there are no parts, the value is a whole number.
            const std::span<const float> parts = PartsOf(type, value);
            if (parts.empty()) {
                WriteNumber(out, WholeOf(type, value));
                break;
            }
            for (size_t i = 0; i < parts.size(); ++i) {
                out += i == 0 ? '[' : ',';
                WriteNumber(out, parts[i]);
            }
            out += ']';
        }
    }
}

void WriteRecord(std::string& out, const TypeInfo& type, const void* record) {
    // Turns into a comma once a field is written, so skipped fields leave no stray comma. If it is
    // still a brace at the end, nothing was written and the pair is put out at once.
    char before = '{';
    for (const FieldInfo* field : type.AllFields()) {
        if (!field->IsStored() || field->type->kind == ValueKind::Object) continue;
        out += before;
        WriteText(out, field->name);
        out += ':';
        WriteValue(out, *field->type, field->In(record));
        before = ',';
    }
    out += before == '{' ? "{}" : "}";
}

// Fills values straight from the parser's events. Each open bracket has a frame that knows where its values
// go.
class JsonFiller {
  public:
    JsonFiller(const ValueType& type, void* value) : rootType_(&type), root_(value) {}
    JsonFiller(const TypeInfo& type, void* object) : rootRecord_(&type), root_(object) {}

    std::string error;

    bool null() {
        // The slot isn't used, but asking for it moves a list or a record in brackets on to its
        // next place.
        FindSlot();
        return true;
    }
    bool boolean(bool value) {
        return Put("true or false", [&](const ValueType& type, void* target) {
            if (type.kind != ValueKind::Bool) return false;
            *static_cast<bool*>(target) = value;
            return true;
        });
    }
    bool number_integer(int64_t value) { return PutNumber(value); }
    bool number_unsigned(uint64_t value) { return PutNumber(value); }
    bool number_float(double value, const std::string&) { return PutNumber(value); }
    bool string(std::string& value) {
        return Put("a text",
                   [&](const ValueType& type, void* target) { return SetText(type, target, value); });
    }
    // JSON text has no binary values; the parser's interface asks for the method all the same.
    bool binary(nlohmann::json::binary_t&) { return false; }

    bool start_object(size_t) {
        const Slot slot = FindSlot();
        // A record to fill, a shared value and an unknown place get past this. The last two open a
        // frame without a record, so whatever is inside them is read and dropped.
        if (slot.type && !slot.record && !IsShared(*slot.type)) return Fail("can't take an object in braces");
        Frame* frame = Open();
        if (!frame) return false;
        frame->record = slot.record;
        frame->target = slot.target;
        return true;
    }
    bool key(std::string& name) {
        Frame& frame = frames_.back();
        frame.key = name;
        frame.field = nullptr;
        if (!frame.record) return true;
        const std::vector<const FieldInfo*>& fields = frame.record->AllFields();
        // Keys mostly come in the order of declaration.
        frame.field = frame.next < fields.size() && fields[frame.next]->name == name
                          ? fields[frame.next]
                          : frame.record->FindField(name);
        ++frame.next;
        // A field that isn't stored is treated like an unknown key: its value is read and dropped.
        if (frame.field && !frame.field->IsStored()) frame.field = nullptr;
        return true;
    }
    bool end_object() {
        frames_.pop_back();
        return true;
    }

    bool start_array(size_t) {
        const Slot slot = FindSlot();
        const bool isList = slot.type && slot.type->kind == ValueKind::List;
        const bool isParts = slot.type && !PartsOf(*slot.type, slot.target).empty();
        if (slot.type && !slot.record && !isList && !isParts && !IsShared(*slot.type)) {
            return Fail("can't take a list in brackets");
        }
        // The list is emptied first and then grows with each value, so that [7] read into a list
        // of five leaves one element.
        if (isList && !(slot.type->resize && slot.type->resize(slot.target, 0))) {
            return Fail("can't be changed");
        }
        Frame* frame = Open();
        if (!frame) return false;
        frame->isArray = true;
        frame->record = slot.record;
        frame->target = slot.target;
        if (isList) frame->list = slot.type;
        if (isParts) frame->parts = slot.type;
        return true;
    }
    bool end_array() {
        // The frame is taken off before the check, so that Fail names the field that holds the
        // numbers.
        const Frame frame = std::move(frames_.back());
        frames_.pop_back();
        if (frame.parts && !SetParts(*frame.parts, frame.target, {frame.numbers, frame.next})) {
            return Fail("has the wrong count of numbers");
        }
        return true;
    }

    bool parse_error(size_t, const std::string&, const nlohmann::json::exception& exception) {
        const std::string_view text = exception.what();
        error = text.substr(text.find("] ") + 2);  // without the library's own number
        return false;
    }

  private:
    struct Frame {
        const TypeInfo* record = nullptr;  // an object in braces, or in brackets: its fields in order
        const FieldInfo* field = nullptr;
        const ValueType* list = nullptr;
        const ValueType* parts = nullptr;
        void* target = nullptr;
        // In a list the values begun, in a record in brackets the fields passed, in braces the
        // keys read, and for parts the numbers kept.
        size_t next = 0;
        std::string key;
        bool isArray = false;
        // Kept here until the bracket closes, so a value with the wrong count of parts isn't half
        // written.
        float numbers[4] = {};
    };
    // Where the next value goes; nowhere when it belongs to nothing that is known.
    struct Slot {
        // A nested record sets both type and record, the outermost object only the record, and an
        // unknown place neither.
        const ValueType* type = nullptr;
        const TypeInfo* record = nullptr;
        void* target = nullptr;
    };

    static Slot SlotOf(const ValueType& type, void* target) {
        return {&type, type.kind == ValueKind::Record ? type.type() : nullptr, target};
    }

    // Each call moves a list or a record in brackets on by one, so it may be called only once for
    // each value.
    Slot FindSlot() {
        if (frames_.empty()) {
            return rootType_ ? SlotOf(*rootType_, root_) : Slot{nullptr, rootRecord_, root_};
        }
        Frame& frame = frames_.back();
        if (frame.list) {
            const size_t index = frame.next++;
            // The list has to grow before at can point to the new element: for the third value the
            // index is 2 and the size becomes 3.
            if (!frame.list->resize(frame.target, index + 1)) {
                Fail("takes fewer values");
                return {};
            }
            return SlotOf(*frame.list->element(), frame.list->at(frame.target, index));
        }
        if (frame.record) {
            if (frame.isArray) {
                const std::vector<const FieldInfo*>& fields = frame.record->AllFields();
                // Values beyond the last field find no slot and are dropped.
                frame.field = frame.next < fields.size() ? fields[frame.next] : nullptr;
                ++frame.next;
            }
            if (frame.field) return SlotOf(*frame.field->type, frame.field->In(frame.target));
        }
        return {};
    }

    // Handles and shared assets are passed over, whatever stands there.
    static bool IsShared(const ValueType& type) {
        return type.kind == ValueKind::Object || type.kind == ValueKind::Asset;
    }

    Frame* Open() {
        // A FindSlot that failed just before returns an empty slot, which would otherwise pass for
        // an unknown place.
        if (!error.empty()) return nullptr;
        if (frames_.size() >= deepest) return Fail("is nested too deeply"), nullptr;
        return &frames_.emplace_back();
    }

    template <class Number>
    bool PutNumber(Number number) {
        if (!frames_.empty() && frames_.back().parts) {
            Frame& frame = frames_.back();
            // The array is full after four numbers; a fifth would be written past its end.
            if (frame.next == std::size(frame.numbers)) return Fail("has the wrong count of numbers");
            frame.numbers[frame.next++] = static_cast<float>(number);
            return true;
        }
        return Put("this number", [&](const ValueType& type, void* target) {
            // The parser's type decides, not the target's: a float of 1 is written as "1" and
            // comes back as a whole number, so float fields go through SetWhole, too.
            if constexpr (std::is_floating_point_v<Number>) {
                return SetReal(type, target, number);
            } else {
                return SetWhole(type, target, number);
            }
        });
    }

    template <class F>
    bool Put(std::string_view what, F&& set) {
        // Between the brackets of a value made of parts, only numbers may stand.
        if (!frames_.empty() && frames_.back().parts) return Fail(Format("can't take {0}", what));
        const Slot slot = FindSlot();
        if (!error.empty()) return false;
        // An unknown place swallows the value. The outermost object has a record but no type, and
        // can't be filled from a single value.
        if (!slot.type) return !slot.record || Fail(Format("can't take {0}", what));
        if (IsShared(*slot.type)) return true;
        return set(*slot.type, slot.target) || Fail(Format("can't take {0}", what));
    }

    // Puts the path together from the open frames. When true stands second in the list b of the
    // record a, the error is "a.b[1]: the field can't take true or false". Returns false, so that
    // callbacks can return it directly and stop the parser.
    bool Fail(std::string_view what) {
        std::string place;
        for (const Frame& frame : frames_) {
            if (frame.isArray && !frame.parts) {
                // FindSlot has already moved on, so the value at fault is one back.
                if (frame.next > 0) place += Format("[{0}]", frame.next - 1);
            } else if (!frame.isArray) {
                if (!place.empty()) place += '.';
                place += frame.key;
            }
        }
        error = place.empty() ? Format("the text {0}", what) : Format("{0}: the field {1}", place, what);
        return false;
    }

    // The constructor sets one of these two: a value of some type, or an object whose fields are
    // filled.
    const ValueType* rootType_ = nullptr;
    const TypeInfo* rootRecord_ = nullptr;
    void* root_;
    std::vector<Frame> frames_;
};

bool Fill(std::string_view text, JsonFiller&& filler, std::string& error) {
    if (nlohmann::json::sax_parse(text, &filler)) return true;
    // Set only on failure; after success the caller's text is left as it was.
    error = std::move(filler.error);
    return false;
}

}  // namespace

std::string ToJson(const ValueType& type, const void* value) {
    std::string out;
    WriteValue(out, type, value);
    return out;
}

std::string ToJson(const Object& object) {
    std::string out;
    WriteRecord(out, object.Type(), &object);
    return out;
}

bool FromJson(std::string_view text, const ValueType& type, void* value, std::string& error) {
    return Fill(text, JsonFiller(type, value), error);
}

// The text has to be in braces or brackets: a lone number fails with "the text can't take this
// number", while a lone null succeeds and changes nothing.
bool FromJson(std::string_view text, Object& object, std::string& error) {
    return Fill(text, JsonFiller(object.Type(), &object), error);
}

}  // namespace engine
