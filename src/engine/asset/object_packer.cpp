/*
 * Gathers texts, shapes and objects under numbers and writes them as one run of bytes: signature,
 * texts, shapes, the head of each object, then the values of all objects. The caller asks for text
 * and shape numbers while it fills the items, and calls Write last, when the tables are complete.
 * WritePlainValue turns one JSON value into bytes by way of a typed value, and its choice of form
 * has to agree with EncodingOf, by which the reader goes.
 */
#include "engine/asset/object_packer.h"

#include "engine/base/format.h"
#include "engine/reflect/plain_value.h"

namespace engine {

namespace {

using Json = nlohmann::ordered_json;

uint8_t EncodingOf(const ValueType& type) {
    switch (type.kind) {
        case ValueKind::Float:
            return static_cast<uint8_t>(Encoding::Float);
        case ValueKind::Double:
            return static_cast<uint8_t>(Encoding::Double);
        case ValueKind::Text:
            return static_cast<uint8_t>(Encoding::Text);
        case ValueKind::Vec2:
            return static_cast<uint8_t>(Encoding::Parts2);
        case ValueKind::Vec3:
            return static_cast<uint8_t>(Encoding::Parts3);
        case ValueKind::Vec4:
        case ValueKind::Quat:
        case ValueKind::Color:
            return static_cast<uint8_t>(Encoding::Parts4);
        case ValueKind::Record:
            return static_cast<uint8_t>(Encoding::Record);
        case ValueKind::Object:
            return static_cast<uint8_t>(Encoding::Reference);
        case ValueKind::Asset:
            return static_cast<uint8_t>(Encoding::Asset);
        case ValueKind::List:
            // Each level of list adds one step above the element's encoding: a list of lists of
            // floats is Float plus two steps. The reader takes off one step per level.
            return EncodingOf(*type.element()) + (1 << listShift);
        default:
            return static_cast<uint8_t>(IsUnsigned64(type) ? Encoding::Unsigned : Encoding::Signed);
    }
}

bool IsVector(ValueKind kind) {
    return kind == ValueKind::Vec2 || kind == ValueKind::Vec3 || kind == ValueKind::Vec4;
}

bool SetNumbers(const ValueType& type, void* value, const Json& source) {
    std::vector<float> parts;
    // Counts on all elements being numbers, which WritePlainValue checks beforehand.
    for (const Json& part : source) parts.push_back(part.get<float>());
    return SetParts(type, value, parts);
}

bool SetPlain(const ValueType& type, void* value, const Json& source) {
    if (source.is_boolean())
        return type.kind == ValueKind::Bool && SetWhole(type, value, int64_t{source.get<bool>()});
    if (source.is_string()) return SetText(type, value, source.get_ref<const std::string&>());
    if (source.is_array()) return SetNumbers(type, value, source);
    // One number fills all parts of a vector: 2 becomes 2, 2, 2 for a Vec3. Quaternions and
    // colours aren't spread this way.
    if (source.is_number() && IsVector(type.kind))
        return SetParts(type, value, std::vector(PartsOf(type, value).size(), source.get<float>()));
    // Must come before the test for integers, which is true for unsigned numbers as well:
    // 18446744073709551615 would become -1 as an int64_t.
    if (source.is_number_unsigned()) return SetWhole(type, value, source.get<uint64_t>());
    if (source.is_number_integer()) return SetWhole(type, value, source.get<int64_t>());
    return source.is_number() && SetReal(type, value, source.get<double>());
}

}  // namespace

uint64_t ObjectPacker::TextNumber(std::string_view text) {
    const auto found = textNumbers_.find(text);
    if (found != textNumbers_.end()) return found->second;
    textNumbers_.emplace(text, texts_.size());
    texts_.emplace_back(text);
    return texts_.size() - 1;
}

uint64_t ObjectPacker::ShapeNumber(const TypeInfo& type, std::vector<const FieldInfo*> fields) {
    // The size is taken before the insertion, so the third new shape gets 2, while a known one
    // keeps its number. The order of the fields is part of the shape.
    return shapes_.emplace(Shape(&type, std::move(fields)), shapes_.size()).first->second;
}

PackWriter ObjectPacker::WriteShapes() {
    std::vector<const Shape*> shapes(shapes_.size());
    // The map is ordered by addresses, so each shape is put back at its number, by which the items
    // name it.
    for (const auto& [shape, number] : shapes_) shapes[number] = &shape;
    PackWriter out;
    out.Count(shapes.size());
    for (const Shape* shape : shapes) {
        const auto& [type, fields] = *shape;
        out.Count(TextNumber(type->name));
        out.Count(fields.size());
        for (const FieldInfo* field : fields) {
            out.Count(TextNumber(field->name));
            out.Count(EncodingOf(*field->type));
        }
    }
    return out;
}

std::vector<uint8_t> ObjectPacker::Write(const std::deque<Item>& items) {
    const PackWriter shapes = WriteShapes();  // which still adds texts
    PackWriter out;
    out.Raw(packedObjectsSignature.data(), packedObjectsSignature.size());
    out.Count(texts_.size());
    for (const std::string& text : texts_) {
        out.Count(text.size());
        out.Raw(text.data(), text.size());
    }
    out.Raw(shapes.bytes.data(), shapes.bytes.size());
    // All heads precede all values, so that a reader can make every object before it fills one.
    // The values carry no field names or lengths; they must stand in the order of their shape's
    // fields.
    out.Count(items.size());
    for (const Item& item : items) {
        out.Count(item.shape);
        out.Count(item.owner);
    }
    for (const Item& item : items) out.Raw(item.values.bytes.data(), item.values.bytes.size());
    return std::move(out.bytes);
}

// It goes through a value of its own kind, so that it obeys the same rules everywhere.
std::string WritePlainValue(PackWriter& out, const ValueType& type, const Json& value) {
    const bool isList = value.is_array();
    if (isList && !std::all_of(value.begin(), value.end(), [](const Json& part) { return part.is_number(); }))
        return "it takes numbers";
    // Sixteen bytes hold four floats, the largest value meant here. Nothing is constructed in
    // them, so only plain kinds may come in, no texts or lists.
    alignas(16) char space[16] = {};
    if (!SetPlain(type, space, value)) return Format("it can't take {0}", value.dump());

    if (const std::span<const float> parts = PartsOf(type, space); !parts.empty()) {
        out.Raw(parts.data(), parts.size_bytes());
    } else if (type.kind == ValueKind::Float || type.kind == ValueKind::Double) {
        out.Raw(space, type.size);
    } else if (IsUnsigned64(type)) {
        // The same test as in EncodingOf; if the two differed, the reader would decode the number
        // in the wrong form.
        out.Count(static_cast<uint64_t>(WholeOf(type, space)));
    } else {
        out.Signed(WholeOf(type, space));
    }
    return "";
}

}  // namespace engine
