/*
 * Opens a hint from a button and closes it again. A click looks up the template in the window
 * table, loads it through the pool, hangs it under the canvas root and hands it the text key and
 * the button's transform. The tip then fills, sizes and places itself, and watches the touches
 * each frame until one lands elsewhere.
 */
#include "hud/parts/simple_hint_tips.h"

#include "data/language_manager.h"
#include "data/schema/windows.h"
#include "engine/platform/input.h"
#include "engine/ui/event_system.h"
#include "engine/ui/rect_transform.h"
#include "engine/ui/selectable.h"
#include "engine/ui/text.h"
#include "resources/pool_asset_manager.h"
#include "ui/ui_manager.h"
#include "ui/widgets/ui_helper.h"
#include "world/game.h"

void SimpleHintTipsTool::Describe(engine::TypeBuilder<SimpleHintTipsTool>& type) {
    using T = SimpleHintTipsTool;
    type.Fields<&T::tipsPrefabName, &T::TipsKey, &T::xCoefficient, &T::yCoefficient>();
}

void SimpleHintTipsTool::Started() {
    if (auto* button = GetComponent<engine::Button>())
        button->onClick.Add(this, &SimpleHintTipsTool::CreateTip);
}

// Empty when the table has no such row; CreateTip then does nothing.
std::string SimpleHintTipsTool::GetAssetNameByObjectName(std::string_view tipsName) {
    const auto* row = game::Row(&VoskStaticDataCenter::uiTable, tipsName);
    return row ? std::string(row->prefabPath) : std::string();
}

void SimpleHintTipsTool::CreateTip() {
    const std::string asset = GetAssetNameByObjectName(tipsPrefabName);
    if (asset.empty() || TipsKey.empty()) return;
    PoolAssetManager::Instance()->Load(
        asset, {this, [this, asset](bool, engine::SceneObject* object) {
                    // Asked for when the object arrives, not when the load begins, since the root
                    // is only needed then and may be missing.
                    const engine::Transform* root = UIManager::Instance()->CanvasRoot();
                    if (!object || !root) return;
                    PoolAssetManager::Instance()->AttachToParent(object, root->Owner(), false);
                    auto* tip = object->GetComponent<SimpleHintTips>();
                    if (!tip) return;
                    tip->InstanceHudId = static_cast<int>(object->InstanceId());
                    tip->HudAssetName = asset;
                    tip->Display(TipsKey, GetTransform(), static_cast<float>(xCoefficient),
                                 static_cast<float>(yCoefficient));
                }});
}

// ShowContent takes no arguments and runs from a later call, so everything it needs is stored in
// the fields first.
void SimpleHintTips::Display(std::string_view keystr, engine::Transform* targetTrans, float x, float y) {
    key = keystr;
    target = targetTrans;
    xOffsetParam = x;
    yOffsetParam = y;
    CallLater(0, [this] { ShowContent(); });
}

void SimpleHintTips::ShowContent() {
    auto* rect = dynamic_cast<engine::RectTransform*>(GetTransform());
    auto* text = Owner()->GetComponentInChildren<engine::Text>(true);
    if (!rect) return;
    rect->SetLocalScale(engine::Vec3(1));
    if (!text) return;
    const std::string content = LanguageManager::Instance()->GetContentById(key);
    text->SetText(content.empty() ? "no configuration item ！！！" : content);
    // The size comes from the text just set, plus a margin: a preferred 200 by 30 gives 240 by 50.
    // Placing comes last, so that it works with this size and not the one of an earlier text.
    rect->SetSizeDelta({text->PreferredWidth() + 40, text->PreferredHeight() + 20});
    UIHelper::SetPopViewPosition(target.Get(), rect, nullptr, xOffsetParam, yOffsetParam);
}

// Only a single touch that has just begun counts; a held finger or two at once leave the tip open.
// A touch is on the tip when an object with the name of the tip's root is among the hits, so a hit
// on a child with another name doesn't count by itself.
void SimpleHintTips::CustomLateUpdate() {
    const auto touches = engine::Input::Get().Touches();
    if (touches.size() != 1 || !touches[0].isNew || !engine::EventSystem::Current()) return;
    std::vector<engine::UiHit> hits;
    engine::EventSystem::Current()->RaycastAll(touches[0].position, hits);
    for (const engine::UiHit& hit : hits) {
        if (hit.object && hit.object->name == Owner()->name) return;
    }
    HandleHudDestroy();
}
