/*
 * Declares an asset, a plain record and a component that hold numbers, text, nested lists, a fixed
 * array, a curve, references and shared assets. Each Describe ties a name to a member, which is
 * how the engine reaches the fields. RegisterStoredTypes makes the asset and the component known
 * and has to run before they are looked up by name; the record is reached through the component's
 * field.
 */
#pragma once
// Classes with a field of every kind that packed assets can store.

#include "engine/asset/asset_loader.h"
#include "engine/engine_types.h"
#include "engine/reflect/found_type.h"
#include "engine/scene/template.h"

class StoredNote : public engine::Asset {
    TARN_TYPE(StoredNote, engine::Asset, "StoredNote")
  public:
    static void Describe(engine::TypeBuilder<StoredNote>& type) {
        type.Field("text", &StoredNote::text).Field("next", &StoredNote::next).Field("all", &StoredNote::all);
    }
    std::string text;
    engine::Ref<StoredNote> next;
    // These pointers share ownership, so a ring of notes through this list keeps itself alive
    // until somebody breaks it.
    std::vector<std::shared_ptr<StoredNote>> all;
};

struct StoredRecord {
    int8_t small = 0;
    uint64_t large = 0;
    double exact = 0;
    // Records inside of records, to any depth. A vector may name its element type before that type
    // is complete, which an array could not.
    std::vector<StoredRecord> inner;
    std::array<float, 3> three{};

    static void Describe(engine::TypeBuilder<StoredRecord>& type) {
        using T = StoredRecord;
        type.Name("StoredRecord")
            .Field("small", &T::small)
            .Field("large", &T::large)
            .Field("exact", &T::exact);
        type.Field("inner", &T::inner).Field("three", &T::three);
    }
};

class StoredComponent : public engine::Component {
    TARN_TYPE(StoredComponent, engine::Component, "StoredComponent")
  public:
    static void Describe(engine::TypeBuilder<StoredComponent>& type) {
        using T = StoredComponent;
        type.Field("record", &T::record).Field("lists", &T::lists).Field("color", &T::color);
        type.Field("turn", &T::turn).Field("object", &T::object).Field("others", &T::others);
        type.Field("note", &T::note).Field("fade", &T::fade);
    }
    StoredRecord record;
    std::vector<std::vector<int16_t>> lists;
    engine::Color color;
    engine::Quat turn = engine::noRotation;
    engine::Ref<engine::SceneObject> object;
    std::vector<engine::Ref<StoredComponent>> others;
    std::shared_ptr<StoredNote> note;
    engine::Curve fade;
};

inline void RegisterStoredTypes() {
    // The initializer of a local static runs once, even when several threads come at the same
    // time, so each test can call this without registering twice.
    static const bool once = [] {
        engine::RegisterEngineTypes();
        // The engine's types come first, as both classes derive from them.
        engine::RegisterTypes<StoredNote, StoredComponent>();
        return true;
    }();
    // Counts as a use of the variable, which is there just for its initializer.
    static_cast<void>(once);
}
