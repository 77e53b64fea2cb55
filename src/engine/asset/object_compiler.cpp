/*
 * Turns a JSON source into packed items: a tree of scene objects with components, or a single data
 * asset. First AddNode numbers the objects and components of the tree, or AddData the data asset,
 * and their fields are queued in waiting_. Then FillItems writes the queue, which grows with the
 * objects found inside fields, so references can point further down the source. Faults are
 * collected with their place, and bytes are produced only if there are none. Nodes and queued
 * fields point into the parsed JSON, which Compile keeps until the writing is done.
 */
#include "engine/asset/object_compiler.h"

#include <deque>
#include <map>
#include <set>

#include "engine/asset/object_keys.h"
#include "engine/asset/object_packer.h"
#include "engine/asset/object_source.h"
#include "engine/base/format.h"
#include "engine/reflect/json.h"
#include "engine/scene/scene_object.h"

namespace engine {

namespace {

using Json = nlohmann::ordered_json;

// 100 levels are still taken. The limit keeps AddNode and WriteRecord, which recurse, from
// exhausting the stack.
constexpr size_t deepestSource = 100;

// An object of the tree, by whose names others refer to it.
struct Node {
    const Json* source;
    Node* parent;
    std::string name;
    size_t item;
    std::vector<std::pair<const TypeInfo*, size_t>> components;
    // A deque leaves its elements in place when it grows at the end, which matters because
    // children point to their parent and objects_ points to nodes.
    std::deque<Node> children;

    std::string Path() const { return parent ? parent->Path() + "/" + name : name; }

    const Node* Child(std::string_view wanted) const {
        const auto child = std::find_if(children.begin(), children.end(),
                                        [&](const Node& other) { return other.name == wanted; });
        return child == children.end() ? nullptr : &*child;
    }

    // Takes one step at a time: "../Panel/Icon" goes to the parent, to its child Panel and on to
    // Icon. An empty path is the node itself, and ".." at the root ends in null. Among children
    // with the same name the first one counts.
    const Node* Find(std::string_view path) const {
        const Node* node = this;
        while (node && !path.empty()) {
            const std::string_view step = path.substr(0, path.find('/'));
            path.remove_prefix(std::min(step.size() + 1, path.size()));
            if (step == "..") {
                node = node->parent;
            } else if (step != ".") {
                node = node->Child(step);
            }
        }
        return node;
    }
};

class ObjectCompiler {
  public:
    ObjectCompiler(std::string_view path, const FindSource& findSource, CompiledObjects& result)
        : path_(path), findSource_(findSource), result_(result) {}

    void Compile(std::string_view source, bool isTree) {
        std::string error;
        std::optional<Json> json = ParseObject(source, error);
        if (!json) return Fail(error);
        if (isTree) {
            CopyTemplates(*json, findSource_, result_);
            if (!result_.errors.empty()) return;  // whatever refers to the missing parts would be named, too
            CompileTree(*json);
        } else {
            AddData(*json, nullptr);
        }
        FillItems();
        // Has to follow FillItems, because marks inside fields and references to them turn up only
        // while the fields are written.
        CheckNamed();
        if (!result_.errors.empty()) return;
        result_.bytes = packer_.Write(items_);
        // Item 0 is the root of the tree or the data asset itself, as it is added first.
        result_.type = items_.front().type;
    }

  private:
    using Item = ObjectPacker::Item;
    struct Waiting {  // its fields are written once every object of the tree has its number
        size_t item;
        SourceFields fields;
        std::string place;
    };

    void Fail(std::string_view what) {
        result_.errors.push_back(place_.empty() ? std::string(what) : Format("{0}: {1}", place_, what));
    }

    // Adds to the place named in messages for as long as it lives.
    class Step {
      public:
        // Remembers the old length and cuts back to it, so while a Step lives the place may be
        // extended by further steps but not assigned anew.
        Step(std::string& place, std::string_view name) : place_(place), size_(place.size()) {
            place += name;
        }
        ~Step() { place_.resize(size_); }

      private:
        std::string& place_;
        size_t size_;
    };

    // The tree

    void CompileTree(const Json& json) {
        // "Assets/UI/Login.prefab" gives the root the name Login, unless the source has a name of
        // its own. Without a slash, npos + 1 wraps to 0 and the whole path is used.
        tree_.name = path_.substr(path_.rfind('/') + 1);
        tree_.name.resize(std::min(tree_.name.find('.'), tree_.name.size()));
        AddNode(tree_, json, nullptr, 0);
    }

    // Numbers the object, then its components, then each child with everything below it. A root
    // with two components takes 0, 1 and 2; its first child gets 3 and, as its owner, 1, which is
    // the root's number plus one. An owner of 0 means none.
    void AddNode(Node& node, const Json& source, Node* parent, size_t depth) {
        node.source = &source;
        node.parent = parent;
        if (source.is_object() && source.contains("name") && source["name"].is_string()) {
            node.name = source["name"].get<std::string>();
        }
        place_ = node.Path();
        if (!source.is_object()) return Fail("an object in braces is missing");
        if (depth > deepestSource) return Fail("it is nested too deeply");
        node.item = AddItem(TypeOf<SceneObject>(), parent ? parent->item + 1 : 0);
        objects_[node.item] = &node;

        // SortKeys is given the class of the parent's first component, so a node's components have
        // to be listed before its children are visited.
        ObjectParts parts =
            SortKeys(source, parent ? *parent->components.front().first : TypeOf<Transform>());
        for (const std::string& fault : parts.faults) Fail(fault);
        // The name is packed like any other field, so one that the source leaves out needs a JSON
        // value to point to.
        if (!source.contains("name")) parts.own.emplace(parts.own.begin(), "name", &NameOf(node));
        waiting_.push_back({node.item, std::move(parts.own), place_});
        for (auto& [type, fields] : parts.components) {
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

    // The queue keeps the address of this value until FillItems runs; a deque doesn't move it when
    // more are added.
    const Json& NameOf(const Node& node) { return made_.emplace_back(node.name); }

    // Objects that stand in a field

    // Its number among the items. `expected` is what the field takes, none for anything.
    std::optional<size_t> AddData(const Json& source, const TypeInfo* expected) {
        // A "class" in the source takes precedence over the expected class but must be the same or
        // derived from it. Without one, an object of the expected class is made.
        const TypeInfo* type = expected;
        std::string id;
        SourceFields fields;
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
        // Components and scene objects enter through AddNode, which gives them an owner and a
        // node. Here they would have neither.
        if (!type->create || type->IsA(TypeOf<Component>()) || type->IsA(TypeOf<SceneObject>())) {
            return Fail(Format("there can't be objects of the class {0} here", type->name)), std::nullopt;
        }
        if (expected && !type->IsA(*expected)) {
            return Fail(Format("it takes a {0}, not a {1}", expected->name, type->name)), std::nullopt;
        }
        const size_t item = id.empty() ? AddItem(*type, 0) : ItemNamed(id);
        // A reference may have reserved the number already, and then the item has no type yet. A
        // type that is already there means a second object with the same mark.
        if (!id.empty() && items_[item].type) {
            return Fail(Format("two objects are marked \"#\": \"{0}\"", id)), std::nullopt;
        }
        items_[item].type = type;
        // Paths in the fields of this object start from the same tree object as those of its
        // holder.
        if (const auto holder = objects_.find(holder_); holder != objects_.end())
            objects_[item] = holder->second;
        // The fields are queued, not written at once, so objects nested in objects don't deepen
        // the recursion.
        waiting_.push_back(
            {item, std::move(fields), place_.empty() ? std::string(type->ShortName()) : place_});
        return item;
    }

    // Objects refer to others by the names that they are marked with.
    void CheckNamed() {
        // The pairs come from WriteHeld alone, so plain references to objects may go in circles.
        // It's enough to look at marked objects: an unmarked one is held by the single field in
        // which it stands, so a ring has to pass through a mark.
        const std::vector<size_t> rings = FindRings(items_.size(), holderAndHeld_);
        for (const auto& [id, item] : named_) {
            if (!items_[item].type) Fail(Format("no object is marked \"#\": \"{0}\"", id));
            if (std::find(rings.begin(), rings.end(), item) != rings.end()) {
                Fail(Format("\"#{0}\" and what it holds hold each other, so they would never end", id));
            }
        }
    }

    size_t ItemNamed(const std::string& id) {
        // The first mention of a mark takes the next number, be it the object or a reference to
        // it. With 5 items present it gets 5, and later mentions find the same number.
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

    void FillItems() {
        for (size_t i = 0; i < waiting_.size(); ++i) {  // grows with every object found in a field
            // A copy, since writing the fields may add to waiting_ and move its elements. The
            // reference to the item below stays valid because items_ is a deque.
            const Waiting waiting = waiting_[i];
            place_ = waiting.place;
            holder_ = waiting.item;
            Item& item = items_[waiting.item];
            item.shape = WriteFields(item.values, *item.type, waiting.fields);
        }
        // Otherwise the messages of CheckNamed would carry the place of the last item written.
        place_.clear();
    }

    // Writes the values one after another in the order of the source, without their names; fields
    // that the source leaves out take no space. The number returned stands for the class and the
    // fields in the order written, which tells whom each value belongs to.
    uint64_t WriteFields(PackWriter& out, const TypeInfo& type, const SourceFields& fields) {
        std::vector<const FieldInfo*> written;
        for (const auto& [name, value] : fields) {
            const Step step(place_, Format(".{0}", name));
            const FieldInfo* field = type.FindField(name);
            if (!field || !field->IsStored()) {
                Fail(Format("{0} has no such field", type.name));
            } else if (std::find(written.begin(), written.end(), field) != written.end()) {
                Fail("it is given twice");
            } else if (WriteValue(out, *field->type, *value)) {
                written.push_back(field);
                // A text field may name an asset. WriteAsset never sees such a field, so its paths
                // are noted as references here.
                if (field->flags & (fieldAsset | fieldAssetIfSet)) NotePaths(*value);
            }
        }
        return packer_.ShapeNumber(type, std::move(written));
    }

    // The texts of a field that names assets.
    void NotePaths(const Json& value) {
        if (value.is_array()) {
            for (const Json& path : value) NotePaths(path);
        } else if (value.is_string() && !value.get_ref<const std::string&>().empty()) {
            result_.references.push_back({value.get<std::string>(), nullptr, place_, true});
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
                // The values hold just the number that the packer gives to the text.
                out.Count(packer_.TextNumber(value.get_ref<const std::string&>()));
                return true;
            default: {
                const std::string fault = WritePlainValue(out, type, value);
                if (!fault.empty()) Fail(fault);
                return fault.empty();
            }
        }
    }

    bool WriteList(PackWriter& out, const ValueType& type, const Json& value) {
        if (!value.is_array()) return Fail("it takes a list in brackets"), false;
        if (value.size() > type.most) return Fail(Format("it takes {0} values at most", type.most)), false;
        out.Count(value.size());
        bool ok = true;
        for (size_t i = 0; i < value.size(); ++i) {
            const Step step(place_, Format("[{0}]", i));
            // WriteValue stands first so that one faulty element doesn't keep the rest from being
            // checked.
            ok = WriteValue(out, *type.element(), value[i]) && ok;
        }
        if (type.element()->kind == ValueKind::Record) CheckDifferences(*type.element()->type(), value);
        return ok;
    }

    // Finds values that must differ between the elements of a list, comparing their JSON text.
    // With 3, 5 and 3 in such a field, the message names element [2]. Elements without the field
    // are passed over, so leaving it out twice is no repetition.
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
        SourceFields fields;
        if (value.is_object()) {
            for (const auto& [key, part] : value.items()) fields.emplace_back(key, &part);
        } else if (value.is_array() && value.size() <= type.AllFields().size()) {
            // A list gives the values in the order of the class's fields: [1, 2] sets the first
            // two and leaves out the others.
            for (size_t i = 0; i < value.size(); ++i) {
                fields.emplace_back(type.AllFields()[i]->name, &value[i]);
            }
        } else {
            return Fail(Format("it takes the fields of a {0} in braces", type.name)), false;
        }
        if (++depth_ > deepestSource) return Fail("it is nested too deeply"), false;
        // The shape number stands before the values but is known only after they are written,
        // hence a separate writer.
        PackWriter values;
        out.Count(WriteFields(values, type, fields));
        out.Raw(values.bytes.data(), values.bytes.size());
        --depth_;
        return true;
    }

    // References

    bool WriteReference(PackWriter& out, const TypeInfo* type, const Json& value) {
        if (!value.is_string()) return Fail("it takes the path of an object's names"), false;
        std::string path = value.get<std::string>();
        // 0 stands for no object, so an item is written as its number plus one.
        if (path.empty()) return out.Count(0), true;
        if (path[0] == '#') {
            out.Count(ItemNamed(path.substr(1)) + 1);
            return true;
        }
        // "../Panel:Transform" means the Transform of the object Panel; the class given here
        // replaces that of the field. In ":Transform" the path becomes empty and leads to the
        // object that holds the field.
        if (const size_t colon = path.rfind(':'); colon != std::string::npos) {
            type = FindType(path.substr(colon + 1));
            if (!type) return Fail(Format("there is no class {0}", path.substr(colon + 1))), false;
            path.resize(colon);
        }
        const Node* node = FindNode(path);
        if (!node) return Fail(Format("there is no object {0}", path)), false;
        // Holds for fields that take a SceneObject or a base of it: they get the object itself,
        // not one of its components.
        if (type && TypeOf<SceneObject>().IsA(*type)) return out.Count(node->item + 1), true;
        // Every component would fit, so the choice would depend on nothing but their order.
        if (!type || type == &TypeOf<Component>()) {
            return Fail("it takes any component: write which one as \"path:Class\""), false;
        }
        for (const auto& [component, item] : node->components) {
            // A component of a derived class fits as well, and the first fitting one is taken.
            if (component->IsA(*type)) return out.Count(item + 1), true;
        }
        return Fail(Format("{0} has no {1}", node->Path(), type->name)), false;
    }

    const Node* FindNode(std::string_view path) const {
        const auto holder = objects_.find(holder_);
        // In a data asset no item has an entry in objects_. The empty tree_ then takes over, whose
        // source is null because AddNode never ran.
        const Node* node = holder == objects_.end() ? &tree_ : holder->second;
        if (!node->source) return nullptr;  // a data asset has no tree
        // A leading slash starts at the root, whose own name is not part of the path.
        if (path.starts_with('/')) {
            node = &tree_;
            path.remove_prefix(1);
        }
        return node->Find(path);
    }

    bool WriteAsset(PackWriter& out, const TypeInfo* type, const Json& value) {
        // One number tells three cases apart: 0 is none, an even one an object packed along with
        // this one, an odd one the text of a path. Item 3 is written as 8, text 3 as 7.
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
            out.Count(2 * packer_.TextNumber(path) + 1);
        }
        return true;
    }

    void WriteHeld(PackWriter& out, size_t item) {
        out.Count(2 * (item + 1));
        // FillItems has set holder_ to the item whose fields are being written, so the pair says
        // who holds whom when CheckNamed looks for rings.
        holderAndHeld_.emplace_back(holder_, item);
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
    ObjectPacker packer_;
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
    // Put in right after the opening brace, so {"x":1} becomes {"class":"Name","x":1}. In an empty
    // object no field follows, so there is no comma.
    source.insert(1, Format("\"class\":\"{0}\"{1}", asset.Type().name, source == "{}" ? "" : ","));
    // The bytes are empty if the compiler finds a fault. A data asset never reaches CopyTemplates,
    // so no source finder has to be passed.
    return CompileObjects(source, asset.name, false).bytes;
}

}  // namespace engine
