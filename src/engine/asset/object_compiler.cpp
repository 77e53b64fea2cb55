#include "engine/asset/object_compiler.h"

#include <deque>
#include <map>
#include <set>

#include "engine/asset/object_source.h"
#include "engine/asset/packed_objects.h"
#include "engine/base/format.h"
#include "engine/base/ordered_map.h"
#include "engine/base/text.h"
#include "engine/reflect/json.h"
#include "engine/reflect/plain_value.h"
#include "engine/scene/scene_object.h"

namespace engine {

namespace {

using Json = nlohmann::ordered_json;

constexpr size_t deepest = 100;

struct ObjectKey {
    std::string key;
    const TypeInfo* component;
    std::vector<std::string_view> fields;
};

std::vector<ObjectKey>& ObjectKeys() {
    static std::vector<ObjectKey> keys = {
        {"pos", &TypeOf<Transform>(), {"localPosition"}},
        {"rot", &TypeOf<Transform>(), {"localRotation"}},
        {"scale", &TypeOf<Transform>(), {"localScale"}},
    };
    return keys;
}

const ObjectKey* FindObjectKey(std::string_view name, const Json& value) {
    const ObjectKey* found = nullptr;
    for (const ObjectKey& key : ObjectKeys()) {
        if (key.key != name) continue;
        const FieldInfo* field = key.component->FindField(key.fields.front());
        const bool hasLength =
            field && value.is_array() && PartsOf(*field->type, nullptr).size() == value.size();
        if (hasLength) return &key;
        if (!found) found = &key;
    }
    return found;
}

class ObjectCompiler {
  public:
    ObjectCompiler(std::string_view path, const FindSource& findSource, CompiledObjects& result)
        : path_(path), findSource_(findSource), result_(result) {}

    void Compile(std::string_view source, bool isTree) {
        std::string error;
        std::optional<Json> json = ParseObject(source, error);
        if (!json) return Fail(error);
        if (isTree) {
            CompileTree(*json);
        } else {
            AddData(*json, nullptr);
        }
        for (size_t i = 0; i < waiting_.size(); ++i) {  // grows with every object found in a field
            const Waiting waiting = waiting_[i];
            place_ = waiting.place;
            holder_ = waiting.item;
            FillRecord(items_[waiting.item], *items_[waiting.item].type, waiting.fields);
        }
        place_.clear();
        const std::vector<size_t> rings = FindRings(items_.size(), holderAndHeld_);
        for (const auto& [id, item] : named_) {
            if (!items_[item].type) Fail(Format("no object is marked \"#\": \"{0}\"", id));
            if (std::find(rings.begin(), rings.end(), item) != rings.end()) {
                Fail(Format("\"#{0}\" and what it holds hold each other, so they would never end", id));
            }
        }
        if (result_.errors.empty()) Write();
    }

  private:
    using Fields = std::vector<std::pair<std::string_view, const Json*>>;

    struct Shape {
        const TypeInfo* type;
        std::vector<const FieldInfo*> fields;
        auto operator<=>(const Shape&) const = default;
    };
    struct Item {
        const TypeInfo* type = nullptr;
        uint64_t shape = 0;
        size_t owner = 0;
        PackWriter values;
    };
    struct Node {
        const Json* source;
        Node* parent;
        std::string name;
        size_t item;
        std::vector<std::pair<const TypeInfo*, size_t>> components;
        std::deque<Node> children;
    };
    struct Waiting {
        size_t item;
        Fields fields;
        std::string place;
    };

    void Fail(std::string_view what) {
        result_.errors.push_back(place_.empty() ? std::string(what) : Format("{0}: {1}", place_, what));
    }

    // Adds to the place named in messages for as long as it lives.
    class Step {
      public:
        Step(std::string& place, std::string_view name) : place_(place), size_(place.size()) {
            place += name;
        }
        ~Step() { place_.resize(size_); }

      private:
        std::string& place_;
        size_t size_;
    };

    // The tree

    void CompileTree(Json& json) {
        CopyTemplates(json, findSource_, result_);
        tree_.name = path_.substr(path_.rfind('/') + 1);
        tree_.name.resize(std::min(tree_.name.find('.'), tree_.name.size()));
        AddNode(tree_, json, nullptr, 0);
    }

    void AddNode(Node& node, const Json& source, Node* parent, size_t depth) {
        node.source = &source;
        node.parent = parent;
        if (source.is_object() && source.contains("name") && source["name"].is_string()) {
            node.name = source["name"].get<std::string>();
        }
        place_ = PathOf(node);
        if (!source.is_object()) return Fail("an object in braces is missing");
        if (depth > deepest) return Fail("it is nested too deeply");
        node.item = AddItem(TypeOf<SceneObject>(), parent ? parent->item + 1 : 0);

        Fields own;
        std::vector<std::pair<const TypeInfo*, Fields>> components;
        if (!source.contains("name")) own.emplace_back("name", &NameOf(node));
        for (const auto& [key, value] : source.items()) {
            if (key != "children") SortKey(key, value, own, components);
        }
        const auto isTransform = [](const auto& component) {
            return component.first->IsA(TypeOf<Transform>());
        };
        const TypeInfo* usual = parent ? parent->components.front().first : &TypeOf<Transform>();
        for (const auto& [type, fields] : components) {
            const TypeInfo* needed = type->neededTransform;
            if (needed && !usual->IsA(*needed)) usual = needed;
        }
        const auto present = std::find_if(components.begin(), components.end(), isTransform);
        if (present == components.end()) {
            components.emplace_back(usual, Fields());
        } else if (usual->IsA(*present->first)) {
            present->first = usual;
        }
        std::stable_partition(components.begin(), components.end(), isTransform);
        if (components.size() > 1 && isTransform(components[1])) Fail("it can have one transform only");

        objects_[node.item] = &node;
        waiting_.push_back({node.item, std::move(own), place_});
        for (auto& [type, fields] : components) {
            const size_t item = AddItem(*type, node.item + 1);
            node.components.emplace_back(type, item);
            objects_[item] = &node;
            waiting_.push_back({item, std::move(fields), Format("{0}: {1}", place_, type->ShortName())});
        }
        const auto children = source.find("children");
        if (children == source.end()) return;
        if (!children->is_array()) return Fail("\"children\" takes a list in brackets");
        for (const Json& child : *children) AddNode(node.children.emplace_back(), child, &node, depth + 1);
    }

    const Json& NameOf(const Node& node) { return made_.emplace_back(node.name); }

    // A key belongs to the object itself, to a short form of a component's field, or begins a component.
    void SortKey(const std::string& key, const Json& value, Fields& own,
                 std::vector<std::pair<const TypeInfo*, Fields>>& components) {
        if (TypeOf<SceneObject>().FindField(key)) {
            own.emplace_back(key, &value);
            return;
        }
        if (const ObjectKey* shortened = FindObjectKey(key, value)) {
            Fields& fields = ComponentFor(*shortened->component, components);
            for (const std::string_view field : shortened->fields) fields.emplace_back(field, &value);
            return;
        }
        const TypeInfo* type = FindType(key);
        if (!type || !type->IsA(TypeOf<Component>()) || !type->create) {
            return Fail(Format("{0} is neither a component class nor a key of an object", key));
        }
        const bool isList = value.is_array();
        for (size_t i = 0; i < (isList ? value.size() : 1); ++i) {
            const Json& fields = isList ? value[i] : value;
            if (!fields.is_object()) return Fail(Format("{0} takes its fields in braces", key));
            AddComponent(*type, fields, components);
        }
    }

    // The fields of the component that takes them, which may be one of a derived class. Another kind of
    // transform takes the place of a plainer one.
    static Fields& ComponentFor(const TypeInfo& type,
                                std::vector<std::pair<const TypeInfo*, Fields>>& components) {
        for (auto& [present, fields] : components) {
            const bool isPlainer = type.IsA(TypeOf<Transform>()) && type.IsA(*present);
            if (isPlainer) present = &type;
            if (present->IsA(type)) return fields;
        }
        return components.emplace_back(&type, Fields()).second;
    }

    static void AddComponent(const TypeInfo& type, const Json& source,
                             std::vector<std::pair<const TypeInfo*, Fields>>& components) {
        Fields& fields = type.IsA(TypeOf<Transform>()) ? ComponentFor(type, components)
                                                       : components.emplace_back(&type, Fields()).second;
        for (const auto& [key, value] : source.items()) fields.emplace_back(key, &value);
    }

    static std::string PathOf(const Node& node) {
        return node.parent ? PathOf(*node.parent) + "/" + node.name : node.name;
    }

    // Objects that stand in a field

    // Its number among the items. `expected` is what the field takes, none for anything.
    std::optional<size_t> AddData(const Json& source, const TypeInfo* expected) {
        const TypeInfo* type = expected;
        std::string id;
        Fields fields;
        for (const auto& [key, value] : source.items()) {
            if (key == "class") {
                const std::string name = value.is_string() ? value.get<std::string>() : "";
                type = FindType(name);
                if (!type) return Fail(Format("there is no class {0}", name)), std::nullopt;
            } else if (key == "#") {
                id = value.is_string() ? value.get<std::string>() : "";
            } else {
                fields.emplace_back(key, &value);
            }
        }
        if (!type) return Fail("\"class\" is missing"), std::nullopt;
        if (!type->create || type->IsA(TypeOf<Component>()) || type->IsA(TypeOf<SceneObject>())) {
            return Fail(Format("there can't be objects of the class {0} here", type->name)), std::nullopt;
        }
        if (expected && !type->IsA(*expected)) {
            return Fail(Format("it takes a {0}, not a {1}", expected->name, type->name)), std::nullopt;
        }
        const size_t item = id.empty() ? AddItem(*type, 0) : ItemNamed(id);
        if (!id.empty() && items_[item].type) {
            return Fail(Format("two objects are marked \"#\": \"{0}\"", id)), std::nullopt;
        }
        items_[item].type = type;
        if (const auto holder = objects_.find(holder_); holder != objects_.end())
            objects_[item] = holder->second;
        waiting_.push_back(
            {item, std::move(fields), place_.empty() ? std::string(type->ShortName()) : place_});
        return item;
    }

    size_t ItemNamed(const std::string& id) {
        const auto [found, isNew] = named_.emplace(id, items_.size());
        if (isNew) items_.emplace_back();
        return found->second;
    }

    size_t AddItem(const TypeInfo& type, size_t owner) {
        items_.emplace_back().type = &type;
        items_.back().owner = owner;
        return items_.size() - 1;
    }

    // Fields and values

    void FillRecord(Item& item, const TypeInfo& type, const Fields& fields) {
        PackWriter values;
        const uint64_t shape = WriteFields(values, type, fields);
        // The list of items may have grown meanwhile.
        item.shape = shape;
        item.values = std::move(values);
    }

    uint64_t WriteFields(PackWriter& out, const TypeInfo& type, const Fields& fields) {
        Shape shape{&type, {}};
        for (const auto& [name, value] : fields) {
            const Step step(place_, Format(".{0}", name));
            const FieldInfo* field = type.FindField(name);
            if (!field || !field->IsStored()) {
                Fail(Format("{0} has no such field", type.name));
            } else if (std::find(shape.fields.begin(), shape.fields.end(), field) != shape.fields.end()) {
                Fail("it is given twice");
            } else if (WriteValue(out, *field->type, *value)) {
                shape.fields.push_back(field);
                if (field->flags & (fieldAsset | fieldAssetIfSet)) NotePaths(*value);
            }
        }
        return shapes_.emplace(std::move(shape), shapes_.size()).first->second;
    }

    // The texts of a field that names assets.
    void NotePaths(const Json& value) {
        if (value.is_array()) {
            for (const Json& path : value) NotePaths(path);
        } else if (value.is_string() && !value.get_ref<const std::string&>().empty()) {
            result_.references.push_back({value.get<std::string>(), nullptr, place_, true});
        }
    }

    static uint8_t EncodingOf(const ValueType& type) {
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
                return EncodingOf(*type.element()) + (1 << listShift);
            default:
                return static_cast<uint8_t>(IsUnsigned64(type) ? Encoding::Unsigned : Encoding::Signed);
        }
    }

    bool WriteValue(PackWriter& out, const ValueType& type, const Json& value) {
        switch (type.kind) {
            case ValueKind::List:
                return WriteList(out, type, value);
            case ValueKind::Record:
                return WriteRecord(out, *type.type(), value);
            case ValueKind::Object:
                return WriteReference(out, type.type(), value);
            case ValueKind::Asset:
                return WriteAsset(out, type.type(), value);
            case ValueKind::Text:
                if (!value.is_string()) return Fail("it takes a text"), false;
                out.Count(TextNumber(value.get_ref<const std::string&>()));
                return true;
            default:
                return WritePlain(out, type, value);
        }
    }

    bool WriteList(PackWriter& out, const ValueType& type, const Json& value) {
        if (!value.is_array()) return Fail("it takes a list in brackets"), false;
        if (value.size() > type.most) return Fail(Format("it takes {0} values at most", type.most)), false;
        out.Count(value.size());
        bool ok = true;
        for (size_t i = 0; i < value.size(); ++i) {
            const Step step(place_, Format("[{0}]", i));
            ok = WriteValue(out, *type.element(), value[i]) && ok;
        }
        if (type.element()->kind == ValueKind::Record) CheckDifferences(*type.element()->type(), value);
        return ok;
    }

    void CheckDifferences(const TypeInfo& record, const Json& list) {
        for (const FieldInfo* field : record.AllFields()) {
            if (!(field->flags & fieldDiffersInList)) continue;
            std::set<std::string> seen;
            for (size_t i = 0; i < list.size(); ++i) {
                const auto value = list[i].find(std::string(field->name));
                if (value == list[i].end() || seen.insert(value->dump()).second) continue;
                const Step step(place_, Format("[{0}].{1}", i, field->name));
                Fail(Format("another one has {0}, too", value->dump()));
            }
        }
    }

    bool WriteRecord(PackWriter& out, const TypeInfo& type, const Json& value) {
        Fields fields;
        if (value.is_object()) {
            for (const auto& [key, part] : value.items()) fields.emplace_back(key, &part);
        } else if (value.is_array() && value.size() <= type.AllFields().size()) {
            for (size_t i = 0; i < value.size(); ++i) {
                fields.emplace_back(type.AllFields()[i]->name, &value[i]);
            }
        } else {
            return Fail(Format("it takes the fields of a {0} in braces", type.name)), false;
        }
        if (++depth_ > deepest) return Fail("it is nested too deeply"), false;
        PackWriter values;
        out.Count(WriteFields(values, type, fields));
        out.Raw(values.bytes.data(), values.bytes.size());
        --depth_;
        return true;
    }

    // Plain values go through a value of their own kind, so that they obey the same rules everywhere.
    bool WritePlain(PackWriter& out, const ValueType& type, const Json& value) {
        alignas(16) char space[16] = {};
        bool fits = false;
        std::vector<float> parts;
        if (value.is_boolean()) {
            fits = type.kind == ValueKind::Bool && SetWhole(type, space, int64_t{value.get<bool>()});
        } else if (value.is_string()) {
            fits = SetText(type, space, value.get_ref<const std::string&>());
        } else if (value.is_array()) {
            for (const Json& part : value) {
                if (!part.is_number()) return Fail("it takes numbers"), false;
                parts.push_back(part.get<float>());
            }
            fits = SetParts(type, space, parts);
        } else if (value.is_number() && IsVector(type.kind)) {
            parts.assign(PartsOf(type, space).size(), value.get<float>());
            fits = SetParts(type, space, parts);
        } else if (value.is_number_unsigned()) {
            fits = SetWhole(type, space, value.get<uint64_t>());
        } else if (value.is_number_integer()) {
            fits = SetWhole(type, space, value.get<int64_t>());
        } else if (value.is_number()) {
            fits = SetReal(type, space, value.get<double>());
        }
        if (!fits) return Fail(Format("it can't take {0}", value.dump())), false;

        if (const std::span<const float> written = PartsOf(type, space); !written.empty()) {
            out.Raw(written.data(), written.size_bytes());
        } else if (type.kind == ValueKind::Float || type.kind == ValueKind::Double) {
            out.Raw(space, type.size);
        } else if (IsUnsigned64(type)) {
            out.Count(static_cast<uint64_t>(WholeOf(type, space)));
        } else {
            out.Signed(WholeOf(type, space));
        }
        return true;
    }

    static bool IsVector(ValueKind kind) {
        return kind == ValueKind::Vec2 || kind == ValueKind::Vec3 || kind == ValueKind::Vec4;
    }

    // References

    bool WriteReference(PackWriter& out, const TypeInfo* type, const Json& value) {
        if (!value.is_string()) return Fail("it takes the path of an object's names"), false;
        std::string path = value.get<std::string>();
        if (path.empty()) return out.Count(0), true;
        if (path[0] == '#') {
            out.Count(ItemNamed(path.substr(1)) + 1);
            return true;
        }
        if (const size_t colon = path.rfind(':'); colon != std::string::npos) {
            type = FindType(path.substr(colon + 1));
            if (!type) return Fail(Format("there is no class {0}", path.substr(colon + 1))), false;
            path.resize(colon);
        }
        const Node* node = FindNode(path);
        if (!node) return Fail(Format("there is no object {0}", path)), false;
        if (type && TypeOf<SceneObject>().IsA(*type)) return out.Count(node->item + 1), true;
        if (!type || type == &TypeOf<Component>()) {
            return Fail("it takes any component: write which one as \"path:Class\""), false;
        }
        for (const auto& [component, item] : node->components) {
            if (component->IsA(*type)) return out.Count(item + 1), true;
        }
        return Fail(Format("{0} has no {1}", PathOf(*node), type->name)), false;
    }

    const Node* FindNode(std::string_view path) const {
        const auto holder = objects_.find(holder_);
        const Node* node = holder == objects_.end() ? &tree_ : holder->second;
        if (!node->source) return nullptr;  // a data asset has no tree
        if (path.starts_with('/')) {
            node = &tree_;
            path.remove_prefix(1);
        }
        while (node && !path.empty()) {
            const std::string_view name = path.substr(0, path.find('/'));
            path.remove_prefix(std::min(name.size() + 1, path.size()));
            if (name == "..") {
                node = node->parent;
            } else if (name != ".") {
                const auto child = std::find_if(node->children.begin(), node->children.end(),
                                                [&](const Node& other) { return other.name == name; });
                node = child == node->children.end() ? nullptr : &*child;
            }
        }
        return node;
    }

    bool WriteAsset(PackWriter& out, const TypeInfo* type, const Json& value) {
        if (value.is_null()) return out.Count(0), true;
        if (value.is_object()) {
            const std::optional<size_t> item = AddData(value, type);
            if (item) WriteHeld(out, *item);
            return item.has_value();
        }
        if (!value.is_string()) return Fail("it takes the path of an asset, or one in braces"), false;
        const auto& path = value.get_ref<const std::string&>();
        if (path.empty()) {
            out.Count(0);
        } else if (path[0] == '#') {
            WriteHeld(out, ItemNamed(path.substr(1)));
        } else {
            result_.references.push_back({path, type, place_});
            out.Count(2 * TextNumber(path) + 1);
        }
        return true;
    }

    void WriteHeld(PackWriter& out, size_t item) {
        out.Count(2 * (item + 1));
        holderAndHeld_.emplace_back(holder_, item);
    }

    uint64_t TextNumber(std::string_view text) {
        const auto found = textNumbers_.find(text);
        if (found != textNumbers_.end()) return found->second;
        textNumbers_.emplace(text, texts_.size());
        texts_.emplace_back(text);
        return texts_.size() - 1;
    }

    void Write() {
        std::vector<const Shape*> shapes(shapes_.size());
        for (const auto& [shape, number] : shapes_) shapes[number] = &shape;
        PackWriter shapeBytes;
        shapeBytes.Count(shapes.size());
        for (const Shape* shape : shapes) {
            shapeBytes.Count(TextNumber(shape->type->name));
            shapeBytes.Count(shape->fields.size());
            for (const FieldInfo* field : shape->fields) {
                shapeBytes.Count(TextNumber(field->name));
                shapeBytes.Count(EncodingOf(*field->type));
            }
        }
        PackWriter out;
        out.Raw(packedObjectsSignature.data(), packedObjectsSignature.size());
        out.Count(texts_.size());
        for (const std::string& text : texts_) {
            out.Count(text.size());
            out.Raw(text.data(), text.size());
        }
        out.Raw(shapeBytes.bytes.data(), shapeBytes.bytes.size());
        out.Count(items_.size());
        for (const Item& item : items_) {
            out.Count(item.shape);
            out.Count(item.owner);
        }
        for (const Item& item : items_) out.Raw(item.values.bytes.data(), item.values.bytes.size());
        result_.bytes = std::move(out.bytes);
        result_.type = items_.front().type;
    }

    std::string path_;
    const FindSource& findSource_;
    CompiledObjects& result_;
    std::string place_;
    size_t depth_ = 0;
    size_t holder_ = 0;  // the item whose fields are being written

    Node tree_{};
    std::deque<Json> made_;  // values that the source leaves out
    std::deque<Item> items_;
    std::map<size_t, const Node*> objects_;  // the tree's object at which each of its items stands
    std::vector<Waiting> waiting_;
    std::map<std::string, size_t> named_;
    std::vector<std::pair<size_t, size_t>> holderAndHeld_;
    std::map<Shape, uint64_t> shapes_;
    std::vector<std::string> texts_;
    HashMap<std::string, uint64_t> textNumbers_;
};

}  // namespace

CompiledObjects CompileObjects(std::string_view source, std::string_view path, bool isTree,
                               const FindSource& findSource) {
    CompiledObjects result;
    ObjectCompiler(path, findSource, result).Compile(source, isTree);
    return result;
}

std::vector<uint8_t> PackPlainAsset(const Asset& asset) {
    std::string source = ToJson(asset);
    source.insert(1, Format("\"class\":\"{0}\"{1}", asset.Type().name, source == "{}" ? "" : ","));
    return CompileObjects(source, asset.name, false).bytes;
}

void RegisterObjectKey(std::string_view key, const TypeInfo& component,
                       std::vector<std::string_view> fields) {
    for (const ObjectKey& known : ObjectKeys()) {
        if (known.key == key && known.component == &component) return;
    }
    ObjectKeys().push_back({std::string(key), &component, std::move(fields)});
}

}  // namespace engine
