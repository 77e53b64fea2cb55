/*
 * Completes type descriptions and keeps the registry that finds them by name. Finish flattens the
 * inheritance chain once, so that later lookups needn't climb it. The registry holds bare
 * pointers, so a registered TypeInfo must stay in place for as long as it can be found.
 */
#include "engine/reflect/type_info.h"

#include "engine/base/ordered_map.h"

namespace engine {

namespace {

struct Registry {
    HashMap<std::string, const TypeInfo*> byName, byShortName;
    std::vector<const TypeInfo*> all;
};

// Made on first use, so that registering works even while other static objects are still being
// built.
Registry& TheRegistry() {
    static Registry registry;
    return registry;
}

bool ValueHoldsReferences(const ValueType& value) {
    switch (value.kind) {
        case ValueKind::Object:
            return true;
        case ValueKind::List:
            return ValueHoldsReferences(*value.element());
        case ValueKind::Record:
            return value.type()->HoldsReferences();
        default:
            return false;
    }
}

}  // namespace

// The result points into `name`; a name without a dot is returned whole.
std::string_view TypeInfo::ShortName() const {
    const size_t dot = name.rfind('.');
    return dot == std::string::npos ? std::string_view(name) : std::string_view(name).substr(dot + 1);
}

const FieldInfo* TypeInfo::FindField(std::string_view fieldName) const {
    // A class may describe a field anew under its base's name, so the latest one counts.
    for (size_t i = allFields_.size(); i-- > 0;) {
        if (allFields_[i]->name == fieldName) return allFields_[i];
    }
    return nullptr;
}

// Searches once and caches the answer. Meeting itself while Running it answers false, which ends
// the recursion and leaves the decision to the remaining fields.
bool TypeInfo::HoldsReferences() const {
    if (references_ == Search::Open) {
        references_ = Search::Running;  // a record that holds a list of its own kind meets itself here
        bool found = false;
        for (const FieldInfo* field : allFields_) {
            found = found || (field->IsStored() && ValueHoldsReferences(*field->type));
        }
        references_ = found ? Search::Yes : Search::No;
    }
    return references_ == Search::Yes;
}

// The base must be finished already, because its lists are copied as they stand. IsA relies on the
// order from the root: with Object at 0 and Asset at 1, a type is an Asset if its entry 1 is
// Asset. A second call would append everything again.
void TypeInfo::Finish() {
    if (base) {
        ancestors_ = base->ancestors_;
        allFields_ = base->allFields_;
    }
    ancestors_.push_back(this);
    // These pointers lead into `fields`, which must not grow or move afterwards.
    for (const FieldInfo& field : fields) allFields_.push_back(&field);
}

void DescribeRecord(TypeBuilder<CurveKey>& type) {
    type.Fields<&CurveKey::time, &CurveKey::value, &CurveKey::inTangent, &CurveKey::outTangent>();
}

void DescribeRecord(TypeBuilder<Rect>& type) {
    type.Fields<&Rect::x, &Rect::y, &Rect::width, &Rect::height>();
}

void DescribeRecord(TypeBuilder<Bounds>& type) {
    type.Fields<&Bounds::center, &Bounds::extents>();
}

void RegisterType(const TypeInfo& type) {
    Registry& registry = TheRegistry();
    // A full name that is already taken keeps its first type, and the newcomer is dropped from all
    // three lists.
    if (!registry.byName.emplace(type.name, &type).second) return;
    registry.byShortName.emplace(type.ShortName(), &type);
    registry.all.push_back(&type);
}

const TypeInfo* FindType(std::string_view name) {
    const Registry& registry = TheRegistry();
    // Full names go first, so another type's short name can't hide one.
    if (const auto found = registry.byName.find(name); found != registry.byName.end()) return found->second;
    const auto found = registry.byShortName.find(name);
    return found == registry.byShortName.end() ? nullptr : found->second;
}

void RegisterTypes(const FoundClasses& found) {
    std::vector<const TypeInfo*> types;
    for (const TypeInfo& (*type)() : found.types) types.push_back(&type());
    // Since the first type to register a short name keeps it, sorting makes the winner independent
    // of the order in `found`.
    std::sort(types.begin(), types.end(),
              [](const TypeInfo* a, const TypeInfo* b) { return a->name < b->name; });
    for (const TypeInfo* type : types) RegisterType(*type);
    for (void (*registerKinds)() : found.kinds) registerKinds();
}

const std::vector<const TypeInfo*>& RegisteredTypes() {
    return TheRegistry().all;
}

}  // namespace engine
