#pragma once
// What the build has found in the sources of one library: its classes (TARN_TYPE), its enumerations
// (TARN_ENUM and its like), the functions that show them to the scripts (BindXxx), and those that make known
// what else content may hold (RegisterXxxKinds). cmake/find_classes.py writes the lists.

#include <vector>

namespace engine {

class TypeInfo;
struct EnumInfo;

namespace script {
class Binder;
}

struct FoundClasses {
    std::vector<const TypeInfo& (*)()> types;
    std::vector<const EnumInfo& (*)()> enumerations;
    std::vector<void (*)(script::Binder&)> bindings;
    std::vector<void (*)()> kinds;
};

template <class E>
const EnumInfo& EnumOf() {
    return DescribeEnum(E{});
}

}  // namespace engine
