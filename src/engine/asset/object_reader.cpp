/*
 * Turns packed bytes back into live objects, either a tree of scene objects or a data asset. Read
 * goes through three steps that build on each other: the tables of texts and shapes, then the
 * making and attaching of all objects, then their values. Values have no lengths of their own, so
 * whatever is left out must still be read past exactly. A tree logs unknown classes, unknown
 * fields and assets it can't get, and goes on; a data asset fails on them. The first fault is kept
 * in fault_, while place_ grows from the inside outwards as the calls return.
 */
#include "engine/asset/object_reader.h"

#include <algorithm>
#include <cmath>

#include "engine/asset/packed_objects.h"
#include "engine/base/console.h"
#include "engine/reflect/plain_value.h"
#include "engine/scene/tree_depth.h"

namespace engine {

namespace {
// Bounds the recursion through records within values, which damaged bytes could otherwise drive
// on. The object's own fields are at depth 0, so 64 records within each other pass and a 65th
// fails.
constexpr int deepest = 64;
}  // namespace

// First makes all objects, so that they can refer to each other, then fills their fields.
class ObjectReader {
  public:
    // Names and texts are kept as views of the packed bytes, so `packed` must outlive the reader.
    ObjectReader(const PackedAsset& packed, AssetSource& others, bool isTree)
        : packed_(packed), others_(others), isTree_(isTree), reader_(packed.bytes) {}

    bool Read() {
        if (ReadHead() && MakeObjects() && FillObjects()) return true;
        // Steps may answer false without calling Fail, as when the bytes run out; fault_ is then
        // empty and the general words are used.
        LogError("{0} can't be loaded: {1}{2}{3}", packed_.path, place_, place_.empty() ? "" : ": ",
                 fault_.empty() ? "it is damaged" : fault_);
        return false;
    }

    std::unique_ptr<SceneObject> TakeTree() { return std::move(tree_); }
    // Only after a successful Read, which makes sure that there is a first item. It is null when
    // that item is a scene object or was left out.
    std::shared_ptr<Object> Root() const { return items_.front().shared; }

  private:
    struct Field {
        std::string_view name;
        uint8_t encoding = 0;
        const FieldInfo* info = nullptr;  // none: it is left out
    };
    struct Shape {
        std::string_view className;
        std::vector<Field> fields;
        const TypeInfo* type = nullptr;
        bool isLeftOut = false;  // there is no such class
    };
    struct Share {  // a field that owns one of the objects
        // The address of a field already reached, perhaps within a list. It is written to only in
        // ShareObjects, so that list mustn't be resized in between.
        const ValueType* type;
        void* value;
        // Both are indexes into items_.
        size_t holder, object;
    };
    struct Item {
        // Points into shapes_, which must not grow after ReadHead.
        Shape* shape = nullptr;
        Object* object = nullptr;        // none when it is left out
        std::shared_ptr<Object> shared;  // owns what is neither a scene object nor a component
        int depth = 0;                   // of a scene object in its tree
    };

    bool Fail(std::string fault) {
        // Later faults are mostly consequences of the first, so they don't replace it. The answer
        // is false in either case, which lets callers return it directly.
        if (fault_.empty()) fault_ = std::move(fault);
        return false;
    }

    bool ReadHead() {
        if (reader_.Text(packedObjectsSignature.size()) != packedObjectsSignature) {
            return Fail("it is no packed asset of this version");
        }
        texts_.resize(reader_.CountLeft());
        for (std::string_view& text : texts_) text = reader_.Text(reader_.CountLeft());
        shapes_.resize(reader_.CountLeft());
        for (Shape& shape : shapes_) {
            shape.className = ReadText();
            shape.fields.resize(reader_.CountLeft());
            for (Field& field : shape.fields) {
                field.name = ReadText();
                field.encoding = static_cast<uint8_t>(reader_.Count());
            }
        }
        return !reader_.Failed();
    }

    std::string_view ReadText() {
        const uint64_t number = reader_.Count();
        return number < texts_.size() ? texts_[number] : (Fail("it is damaged"), std::string_view());
    }

    Shape* ReadShape() {
        const uint64_t number = reader_.Count();
        if (number < shapes_.size()) return &shapes_[number];
        Fail("it is damaged");
        return nullptr;
    }

    // Finds the class's own fields for the stored ones, once for each shape.
    bool Resolve(Shape& shape, const TypeInfo* type) {
        // A shape belongs to one class. Later uses only compare, so each unknown field is logged
        // once and not for every object.
        if (shape.type) return shape.type == type || Fail("it is damaged");
        if (!type) return Fail(Format("there is no class {0}", shape.className));
        // The names must be equal: a record of a derived class isn't taken for its base.
        if (type->name != shape.className) {
            return Fail(Format("it holds a {0} in place of a {1}", shape.className, type->name));
        }
        for (size_t i = 0; i < shape.fields.size(); ++i) {
            Field& field = shape.fields[i];
            field.info = type->FindField(field.name);
            if (!field.info || !field.info->IsStored()) {
                const std::string fault = Format("{0} has no field {1}", shape.className, field.name);
                if (!isTree_) return Fail(fault);
                LogError("{0}: {1}; it is left out", packed_.path, fault);
                // The field keeps its stored encoding, by which Fill later skips the value.
                field.info = nullptr;
                continue;
            }
            // A list that was read twice would move what its first form already gave out.
            for (size_t other = 0; other < i; ++other) {
                if (shape.fields[other].info == field.info) return Fail("it is damaged");
            }
        }
        shape.type = type;
        return true;
    }

    bool MakeObjects() {
        items_.resize(reader_.CountLeft());
        if (items_.empty()) return Fail("it holds no object");
        for (size_t i = 0; i < items_.size(); ++i) {
            Shape* shape = ReadShape();
            const uint64_t owner = reader_.Count();
            // An owner is 1 + its index and must come earlier: item 3 may name 0 to 3, which is
            // none or items 0 to 2. Unknown classes are sorted out here, before Resolve would fail
            // on them.
            if (shape && owner <= i && LeavesOut(*shape, owner == 0 ? nullptr : items_[owner - 1].object)) {
                // The shape is kept although there is no object, since FillObjects needs it to get
                // past the values.
                items_[i].shape = shape;
                continue;
            }
            if (!shape || owner > i ||
                !Resolve(*shape, shape->type ? shape->type : FindType(shape->className)) ||
                !Make(i, *shape, owner == 0 ? nullptr : &items_[owner - 1])) {
                return false;
            }
        }
        return !reader_.Failed();
    }

    // A component or data object of a class that this client doesn't know. Without its transform, though, an
    // object is none.
    bool LeavesOut(Shape& shape, Object* owner) {
        const auto* object = As<SceneObject>(owner);
        if (!isTree_ || shape.type || (object && !object->transform_)) return false;
        // A shape already marked answers true without a second log line; a class that is known
        // answers false.
        if (shape.isLeftOut || FindType(shape.className)) return shape.isLeftOut;
        LogError("{0}: there is no class {1}; what is of it is left out", packed_.path, shape.className);
        return shape.isLeftOut = true;
    }

    bool Make(size_t index, Shape& shape, const Item* owner) {
        Item& item = items_[index];
        item.shape = &shape;
        if (!shape.type->create)
            return Fail(Format("there can't be objects of the class {0}", shape.className));
        auto* parent = As<SceneObject>(owner ? owner->object : nullptr);
        if (shape.type == &TypeOf<SceneObject>()) {
            // Only the first item can be the top of the tree; any later scene object needs a
            // parent.
            if (index == 0) {
                tree_ = std::make_unique<SceneObject>();
                item.object = tree_.get();
                return true;
            }
            // The parent's transform has to come before its children in the list of items.
            if (!parent || !parent->transform_) return Fail("it is damaged");
            item.depth = owner->depth + 1;
            // The top has depth 0, so a tree has at most deepestTree levels.
            if (item.depth >= deepestTree) return Fail("it is nested too deeply");
            auto* object = new SceneObject;
            object->parent_ = parent;
            parent->children_.push_back(object);
            item.object = object;
            return true;
        }
        if (!shape.type->IsA(TypeOf<Component>())) {
            // Held by the item for now; fields that own it get their share in ShareObjects. What
            // no field holds goes away with the reader, apart from the root that is handed out.
            item.shared.reset(shape.type->create());
            item.object = item.shared.get();
            // Known by its path as soon as its fields are there, for whatever it then has to say of them.
            if (auto* asset = As<Asset>(item.object); asset && index == 0) asset->name = packed_.path;
            return true;
        }
        // The transform is every object's first component.
        if (!parent || (parent->transform_ != nullptr) == shape.type->IsA(TypeOf<Transform>())) {
            return Fail("it is damaged");
        }
        const TypeInfo* needed = shape.type->neededTransform;
        if (needed && !parent->transform_->Type().IsA(*needed)) {
            return Fail(Format("{0} has no {1} for its {2}", parent->Path(), needed->name, shape.className));
        }
        item.object = shape.type->create();
        // The cast holds because other classes were dealt with above.
        parent->Attach(static_cast<Component*>(item.object));
        return true;
    }

    bool FillObjects() {
        for (const Item& item : items_) {
            // By now every component is attached, so a scene object without a transform can't get
            // one any more.
            if (auto* object = As<SceneObject>(item.object); object && !object->transform_) return false;
            // ReadAsset needs this index, both to note who holds an object and to name the place
            // in its log line.
            filled_ = static_cast<size_t>(&item - items_.data());
            if (item.object ? Fill(*item.shape, item.object, 0) : SkipFields(*item.shape, 0)) continue;
            // Puts the object before the path of fields: for ".speed" in a Mover, the object's
            // path, then ": Mover", then ".speed".
            place_ = PlaceOf(item) + place_;
            return false;
        }
        // Bytes left over mean that values and shapes don't agree, even if each value by itself
        // could be read.
        if (reader_.Left() > 0 || !ShareObjects()) return false;
        // Only now are all fields, references and shares in place, so FinishLoad may look at other
        // objects. Owners come before what they own.
        for (const Item& item : items_) {
            if (item.object) item.object->FinishLoad();
        }
        return true;
    }

    // Last, when it is sure that no ring of objects stays behind for ever.
    bool ShareObjects() {
        std::vector<std::pair<size_t, size_t>> holderAndHeld;
        for (const Share& share : shares_) holderAndHeld.emplace_back(share.holder, share.object);
        // Objects that share each other would never be freed, as when item 1 holds 2 and 2 holds
        // 1. The test needs all pairs, hence it comes before the first share is given out.
        if (!FindRings(items_.size(), holderAndHeld).empty()) return Fail("its objects hold each other");
        for (const Share& share : shares_) {
            // A field for an interface names no class that ReadAsset could compare, so an object
            // that doesn't suit it is found out here.
            if (!share.type->setAsset(share.value, items_[share.object].shared)) {
                return Fail(Format("{0} holds a wrong object", PlaceOf(items_[share.holder])));
            }
        }
        return true;
    }

    static std::string PlaceOf(const Item& item) {
        if (auto* object = As<SceneObject>(item.object)) return object->Path();
        if (auto* component = As<Component>(item.object)) {
            return Format("{0}: {1}", component->Owner()->Path(), item.shape->className);
        }
        return std::string(item.shape->className);
    }

    bool Fill(const Shape& shape, void* target, int depth) {
        if (depth > deepest) return Fail("it is nested too deeply");
        // The order is that of the stored shape, so the class may order its fields differently.
        for (const Field& field : shape.fields) {
            if (!field.info) {
                if (Skip(field.encoding, depth)) continue;
                return false;
            }
            if (ReadValue(*field.info->type, field.info->In(target), field.encoding, depth)) continue;
            // Put in front while the calls return: ".speed" becomes "[2].speed" in a list and then
            // ".parts[2].speed" in the field that holds it.
            place_ = Format(".{0}{1}", field.name, place_);
            return false;
        }
        return true;
    }

    bool SkipFields(const Shape& shape, int depth) {
        if (depth > deepest) return Fail("it is nested too deeply");
        for (const Field& field : shape.fields) {
            if (!Skip(field.encoding, depth)) return false;
        }
        return true;
    }

    bool Skip(uint8_t encoding, int depth) {
        // Above the mask there is at least one level of list; each call takes off one, until the
        // encoding of a single element is left.
        if (encoding > encodingMask) {
            for (size_t left = reader_.CountLeft(); left > 0; --left) {
                if (!Skip(encoding - (1 << listShift), depth)) return false;
            }
            return !reader_.Failed();
        }
        switch (static_cast<Encoding>(encoding)) {
            case Encoding::Float:
                reader_.Raw(sizeof(float));
                break;
            case Encoding::Double:
                reader_.Raw(sizeof(double));
                break;
            case Encoding::Parts2:
            case Encoding::Parts3:
            case Encoding::Parts4:
                // Relies on the three encodings being consecutive: Parts3 gives 2 + 1 = 3 floats,
                // which is 12 bytes.
                reader_.Raw(sizeof(float) * (2 + encoding - static_cast<size_t>(Encoding::Parts2)));
                break;
            case Encoding::Record: {
                // A record in the values begins with the number of its shape, so it can be skipped
                // without knowing its class.
                const Shape* shape = ReadShape();
                return shape && SkipFields(*shape, depth + 1);
            }
            default:
                // Whole numbers, texts, references and assets are one number each. An asset that
                // is skipped this way isn't loaded.
                reader_.Count();
        }
        return !reader_.Failed();
    }

    bool ReadList(const ValueType& type, void* value, uint8_t encoding, int depth) {
        const size_t count = reader_.CountLeft();
        // The list gets its full size before any element is read, since shares_ may keep addresses
        // of elements. A count of 0 resizes as well, so defaults don't stay behind.
        if (type.kind != ValueKind::List || !type.resize || !type.resize(value, count)) {
            return Fail("it can't take this list");
        }
        const ValueType& element = *type.element();
        for (size_t i = 0; i < count; ++i) {
            if (ReadValue(element, type.at(value, i), encoding - (1 << listShift), depth)) continue;
            place_ = Format("[{0}]{1}", i, place_);
            return false;
        }
        return true;
    }

    bool ReadValue(const ValueType& type, void* value, uint8_t encoding, int depth) {
        // The stored encoding decides how many bytes are read; the field's type only decides
        // whether the value suits it.
        if (encoding > encodingMask) return ReadList(type, value, encoding, depth);
        bool fits = false;
        switch (static_cast<Encoding>(encoding)) {
            case Encoding::Signed:
                fits = SetWhole(type, value, reader_.Signed());
                break;
            case Encoding::Unsigned:
                fits = SetWhole(type, value, reader_.Count());
                break;
            case Encoding::Float:
                fits = SetReal(type, value, ReadRaw<float>());
                break;
            case Encoding::Double:
                fits = SetReal(type, value, ReadRaw<double>());
                break;
            case Encoding::Text:
                fits = SetText(type, value, ReadText());
                break;
            case Encoding::Parts2:
                fits = ReadParts(type, value, 2);
                break;
            case Encoding::Parts3:
                fits = ReadParts(type, value, 3);
                break;
            case Encoding::Parts4:
                fits = ReadParts(type, value, 4);
                break;
            case Encoding::Record: {
                Shape* shape = ReadShape();
                if (!shape) return false;
                // Leaves `fits` false, which ends in the fault below.
                if (type.kind != ValueKind::Record) break;
                return Resolve(*shape, type.type()) && Fill(*shape, value, depth + 1);
            }
            case Encoding::Reference:
                fits = ReadReference(type, value);
                break;
            case Encoding::Asset:
                return ReadAsset(type, value);
        }
        // Comes before `fits`, because a value from bytes that ran out says nothing about the
        // field; the fault is then damage.
        if (reader_.Failed()) return false;
        return fits || Fail("it can't take the stored value");
    }

    template <class T>
    T ReadRaw() {
        T number = 0;
        // Copied because the bytes may lie at any address, not just at one aligned for the number.
        if (const uint8_t* bytes = reader_.Raw(sizeof number)) std::memcpy(&number, bytes, sizeof number);
        return std::isnan(number) ? 0 : number;  // only damage brings it, and it spreads
    }

    bool ReadParts(const ValueType& type, void* value, size_t count) {
        float parts[4] = {};
        if (const uint8_t* bytes = reader_.Raw(count * sizeof(float))) {
            std::memcpy(parts, bytes, count * sizeof(float));
        }
        std::replace_if(
            parts, parts + count, [](float part) { return std::isnan(part); }, 0.0f);
        return SetParts(type, value, {parts, count});
    }

    bool ReadReference(const ValueType& type, void* value) {
        const uint64_t number = reader_.Count();
        // 0 is none, otherwise 1 + the index: with 3 items, 0 to 3 are valid. The object exists
        // but may not be filled yet; one that was left out gives a null reference.
        if (type.kind != ValueKind::Object || number > items_.size()) return false;
        return type.setObject(value, number == 0 ? nullptr : items_[number - 1].object);
    }

    bool ReadAsset(const ValueType& type, void* value) {
        const uint64_t number = reader_.Count();
        if (type.kind != ValueKind::Asset || !type.setAsset) return Fail("it can't take an asset");
        if (number == 0) return type.setAsset(value, nullptr);
        // Odd numbers name a text, even ones an object of this asset, and 0 is none: 5 is text 2,
        // and 4 is item 1.
        const uint64_t index = (number - 1) / 2;
        if (number % 2 == 0) {
            if (index < items_.size() && items_[index].shape->isLeftOut) return type.setAsset(value, nullptr);
            // Scene objects and components have no shared owner, so a field for an asset can't
            // hold them.
            if (index >= items_.size() || !items_[index].shared) return false;
            const TypeInfo& found = items_[index].object->Type();
            const TypeInfo* wanted = type.type();
            if (wanted && !found.IsA(*wanted)) return Fail(Format("it can't take a {0}", found.name));
            // The field stays as it is until ShareObjects has ruled out rings.
            shares_.push_back({&type, value, filled_, index});
            return true;
        }
        if (index >= texts_.size()) return false;
        const std::shared_ptr<Asset> asset = others_.LoadAsset(texts_[index]);
        const TypeInfo* wanted = type.type();
        // An interface has no class to compare with, so setAsset alone decides whether the asset
        // suits it.
        const std::shared_ptr<Asset> taken = wanted ? TakeAs(asset, *wanted) : asset;
        if (taken && type.setAsset(value, taken)) return true;
        const std::string fault = asset
                                      ? Format("it can't take {0}, a {1}", texts_[index], asset->Type().name)
                                      : Format("{0} can't be had", texts_[index]);
        if (!isTree_) return Fail(fault);
        // A window without one of its pictures is still a window.
        LogError("{0}: {1}: {2}", packed_.path, PlaceOf(items_[filled_]), fault);
        return type.setAsset(value, wanted ? StandInFor(*wanted) : nullptr);
    }

    const PackedAsset& packed_;
    AssetSource& others_;
    const bool isTree_;  // of scene objects: shown without what is missing, while data is whole or none
    PackReader reader_;
    std::string fault_;  // what is wrong, and where
    std::string place_;
    std::vector<std::string_view> texts_;
    std::vector<Shape> shapes_;
    std::unique_ptr<SceneObject> tree_;
    std::vector<Item> items_;
    std::vector<Share> shares_;
    size_t filled_ = 0;  // the item whose fields are being read
};

std::shared_ptr<Asset> LoadTemplate(const PackedAsset& packed, AssetSource& others) {
    ObjectReader reader(packed, others, true);
    if (!reader.Read()) return nullptr;
    // The tree is null when the first item isn't a scene object, even if everything could be read.
    if (std::unique_ptr<SceneObject> tree = reader.TakeTree())
        return std::make_shared<Template>(std::move(tree));
    LogError("{0} holds no scene object", packed.path);
    return nullptr;
}

std::shared_ptr<Asset> LoadDataAsset(const PackedAsset& packed, AssetSource& others) {
    ObjectReader reader(packed, others, false);
    if (!reader.Read()) return nullptr;
    std::shared_ptr<Object> root = reader.Root();
    // The test covers the cast that follows. A packed tree ends in the log line below, as its
    // first item has nothing shared.
    if (As<Asset>(root.get())) return std::static_pointer_cast<Asset>(root);
    LogError("{0} holds no data asset", packed.path);
    return nullptr;
}

}  // namespace engine
