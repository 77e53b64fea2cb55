/*
 * Exposes single rows of several tables to scripts, along with an enum, a spell lookup and the
 * constants of the ingredients. Most of the work is adapting signatures: collections become lists
 * of strings, and a center that may be null is checked before it is used as a reference.
 */
#include "data/item_type.h"
#include "data/schema/attributes.h"
#include "data/schema/item_rules.h"
#include "data/schema/windows.h"
#include "data/static_data_center.h"
#include "data/tables/spawn.h"
#include "data/tables/spell.h"
#include "engine/script/binder.h"

using engine::script::Binder;

void BindTableRows(Binder& binder) {
    binder.Enum<VoskStaticDataMap::ENUM_FOLLOW_JUMP_TYPE>("VoskStaticDataMap.ENUM_FOLLOW_JUMP_TYPE");
    binder.Class<VoskStaticDataSpell>().Methods<&VoskStaticDataSpell::FindClassSpellsDataByClassId>();
    binder.Class<VoskStaticDataSpellEle>().Method("GetPreloads", [](const VoskStaticDataSpellEle& spell) {
        // The paths are kept in a local first, because begin and end must come from the same
        // collection.
        const AssetPaths paths = spell.GetPreloads();
        return std::vector<std::string>(paths.begin(), paths.end());
    });
    binder.Class<voskStaticDataSpellNode>().Method(
        "GetParsedEvent",
        [](const voskStaticDataSpellNode& node, int event) { return node.GetParsedEvent(event); });
    binder.Class<VoskStaticDataEquipAttrEle>()
        .Methods<&VoskStaticDataEquipAttrEle::GetRJTMin, &VoskStaticDataEquipAttrEle::GetRJTMax>();
    using Ingredient = VoskStaticDataIngredientEle;
    auto ingredient = binder.Class<Ingredient>();
    // CheckItemId takes a reference, so a null center is answered with false before it would be
    // dereferenced.
    ingredient.StaticMethod("CheckItemId", [](int id, const VoskStaticDataCenter* center) {
        return center && Ingredient::CheckItemId(id, *center);
    });
    // Binds whatever Ingredient::constants lists, so an entry added there reaches scripts without
    // a change here.
    for (const auto& [name, value] : Ingredient::constants) ingredient.Constant(name, value);
    binder.Class<VoskStaticDataUIEle>()
        .Properties<&VoskStaticDataUIEle::Persist, &VoskStaticDataUIEle::DelayDestroy>();
}
