#pragma once
// Writes the packed form of objects (packed_objects.h). For the compiler of objects, which knows where each value goes.

#include <deque>
#include <map>
#include <nlohmann/json.hpp>

#include "engine/asset/packed_objects.h"
#include "engine/base/ordered_map.h"
#include "engine/reflect/type_info.h"

namespace engine {

// Texts and shapes get their numbers when they are first asked for.
class ObjectPacker {
  public:
    struct Item {
        const TypeInfo* type = nullptr;
        uint64_t shape = 0;
        size_t owner = 0;  // 0 for none, else 1 + the object's number
        PackWriter values;
    };

    uint64_t TextNumber(std::string_view text);
    uint64_t ShapeNumber(const TypeInfo& type, std::vector<const FieldInfo*> fields);
    std::vector<uint8_t> Write(const std::deque<Item>& items);

  private:
    using Shape = std::pair<const TypeInfo*, std::vector<const FieldInfo*>>;

    PackWriter WriteShapes();

    std::map<Shape, uint64_t> shapes_;
    std::vector<std::string> texts_;
    HashMap<std::string, uint64_t> textNumbers_;
};

// A number, a vector, a colour or the member of an enumeration. Answers the fault when it doesn't suit the type.
std::string WritePlainValue(PackWriter& out, const ValueType& type, const nlohmann::ordered_json& value);

}  // namespace engine
