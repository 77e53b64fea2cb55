/*
 * Creates effects through EffectManager and places them in a callback once they arrive. Text ids
 * go to the UI effect table, which can also name a sound, and numeric ids go to the effect table
 * through Create. Since a target may vanish before the effect arrives, the callbacks hold it as a
 * Ref and check it again; most then recycle the effect. ShowOnTop and MoveAndEnd do the placing
 * and the flight that several of the public functions share.
 */
#include "effects/ui/ui_effect_helper.h"

#include "audio/wwise_manager.h"
#include "combat/timeline/timeline_assets.h"
#include "core/game_const.h"
#include "core/log.h"
#include "data/schema/spells.h"
#include "data/schema/windows.h"
#include "effects/base_effect.h"
#include "effects/effect_manager.h"
#include "effects/ui/ui_effect_parts.h"
#include "engine/gfx/renderer.h"
#include "engine/tween/tween.h"
#include "engine/ui/canvas.h"
#include "engine/ui/rect_transform.h"
#include "resources/pool_asset_manager.h"
#include "ui/ui_manager.h"
#include "world/game.h"

namespace TarnGame {

namespace {

// The message names CreateTopEffect whoever asks, so it can also stem from RemoveTopEffect or
// CreateUIEffectWithMoving.
const VoskStaticDataUIEffectEle* FindRow(std::string_view id) {
    const auto* row = game::Row(&VoskStaticDataCenter::uiEffectTable, id);
    if (!row) LogMgr::ErrorParam(LogMgr::Effect, "CreateTopEffect fail, {0} not found", id);
    return row;
}

void PlaySound(const VoskStaticDataUIEffectEle& row) {
    if (!row.soundEvent.empty()) WwiseManager::Instance()->PostEvent(row.soundEvent, nullptr);
}

engine::Transform* TopRoot() {
    UIManager* windows = UIManager::Instance();
    // The canvas root is the fallback, so a missing effect canvas is logged but the effect still
    // has a parent. The result may be null all the same, which ShowOnTop checks.
    if (engine::Transform* root = windows->UiEffectCanvasTransform()) return root;
    LogMgr::ErrorParam(LogMgr::UI, "播放特效丢失根节点 UiEffectCanvasTransform ！！！");
    return windows->CanvasRoot();
}

void PutAtOrigin(engine::Transform* place) {
    place->SetLocalPosition(engine::Vec3(0));
    place->SetLocalRotation(engine::noRotation);
    place->SetLocalScale(engine::Vec3(1));
}

void ShowOnTop(BaseEffect* effect, engine::Vec3 position, const engine::Canvas* canvas) {
    UIEffectHelper::SetParticleLayer(canvas, effect->gameObject());
    if (const engine::Transform* root = TopRoot()) {
        PoolAssetManager::Instance()->AttachToParent(effect->gameObject(), root->Owner(), true);
    }
    // Registers the effect with the UIManager, through which RemoveAllTopEffects clears.
    UIManager::Instance()->AddAttachedEffect(effect);
    // Resets rotation and scale after the change of parent. The world position must come last, as
    // this reset would overwrite it.
    PutAtOrigin(effect->transform());
    effect->transform()->SetPosition(position);
}

// Whoever moves it lets go of it when it has ended before.
void MoveAndEnd(BaseEffect* effect, engine::Vec3 dst, float seconds, engine::Callback<void()> callback) {
    const PoolRef<BaseEffect> moved(effect);
    // The flight starts where the effect stands now, so callers place it before they call this.
    const engine::Vec3 from = effect->transform()->Position();
    engine::Tween::Values(UIManager::Instance(), from, dst, seconds,
                          [moved](const engine::Vec3& place) {
                              // The effect may have been recycled during the flight, for instance
                              // when all top effects are removed; then the steps do nothing.
                              if (moved && moved->transform()) moved->transform()->SetPosition(place);
                          })
        .SetPrivate()
        .OnComplete([moved, callback = std::move(callback)] {
            if (moved) moved->RecycleMe();
            // Called whether or not the effect lived to the end, so whoever waits for the arrival
            // still hears of it.
            if (callback) callback();
        });
}

// The effect of a row of the effect table, given to `place` when it has arrived.
template <class Place>
void Create(int id, Place place) {
    const auto* row = game::Row(&VoskStaticDataCenter::effectXXXTable, id);
    const SEffectItem* item = row ? row->effectItem.Get() : nullptr;
    // Unlike FindRow, a missing row or item passes without a message.
    if (!item) return;
    const auto arrived = [place = std::move(place)](BaseEffect* effect) {
        // Filters out a failed load, so the `place` functions below can use the effect without a
        // null check.
        if (effect) place(effect);
    };
    EffectManager::Instance()->OnEffect(item, arrived, SkillPlayMode::InGame);
}

}  // namespace

void UIEffectHelper::SetParticleLayer(const engine::Canvas* canvas, engine::SceneObject* object) {
    if (!object) return;
    ShownInWindow::Note(*object);
    // Without a canvas the renderers keep their own order and only the layer changes. With a
    // canvas at order 10, each renderer below the object gets 11.
    if (canvas) {
        const int order = canvas->Drawn()->SortingOrder() + 1;
        object->ForEachComponent<engine::Renderer>(
            [order](engine::Renderer* renderer) { renderer->sortingOrder = order; }, true);
    }
    object->SetLayer(GameConst::Layers::UI, true);
}

void UIEffectHelper::CreateTopEffect(engine::Transform* target, std::string_view id, engine::Canvas* canvas) {
    const auto* row = FindRow(id);
    if (!row) return;
    // Returns before the sound as well, so a placeholder is neither seen nor heard.
    if (row->effectName == "UI/0") {
        return LogMgr::LogWarningFormat(
            "从UIEffect中读取到的特效为默认特效 请与对应策划校对 是否正确 {0}, 对应物体{1}", id,
            target ? target->Owner()->name : std::string());
    }
    if (row->effectItem && target) {
        const auto arrived = [place = engine::Ref(target), canvas = engine::Ref(canvas)](BaseEffect* effect) {
            if (!effect) return;
            // The position is read on arrival, so a target that moved while loading is still met.
            // Afterwards the effect stays there, as its parent is the top root and not the target.
            place ? ShowOnTop(effect, place->Position(), canvas.Get()) : effect->RecycleMe();
        };
        EffectManager::Instance()->OnEffect(row->effectItem.Get(), arrived, SkillPlayMode::InGame);
    }
    // Starts at once, without waiting for the effect, and also plays when the row has no effect or
    // there is no target.
    PlaySound(*row);
}

void UIEffectHelper::CreateTopEffect(std::string_view id) {
    CreateTopEffect(TopRoot(), id);
}

void UIEffectHelper::RemoveTopEffect(std::string_view id) {
    const auto* row = FindRow(id);
    // Asks for the effect canvas directly and not through TopRoot, so effects that went to the
    // fallback root are not looked for.
    const engine::Transform* root = row ? UIManager::Instance()->UiEffectCanvasTransform() : nullptr;
    if (!root) return;
    const SEffectItem* item = row->effectItem.Get();
    EffectManager::Instance()->DeleteFirst([&](const CoreEffect& effect) {
        // The row's item alone isn't enough, since the same effect may also play elsewhere; it
        // must hang below the effect canvas. Just the first match goes, so an effect shown twice
        // needs two calls.
        return effect.EffectEle() == item && effect.gameObject() &&
               effect.gameObject()->IsBelow(root->Owner());
    });
}

void UIEffectHelper::RemoveAllTopEffects() {
    UIManager::Instance()->RemoveAllAttachedEffects();
}

void UIEffectHelper::CreateUIEffectWithMoving(engine::RectTransform* src, std::string_view effectId,
                                              engine::Vec3 dst, int duration,
                                              engine::Callback<void()> callback, engine::Canvas* canvas) {
    const auto* row = FindRow(effectId);
    if (!row || !src) return;
    if (row->effectItem) {
        // Keeps the starting position as well as the Ref: if the source is gone on arrival, the
        // flight begins where it stood at the call, instead of being dropped. `callback` belongs
        // to the flight, so it isn't called when the row, its effect or `src` is missing or the
        // load fails.
        const auto arrived = [=, source = engine::Ref(src), from = src->Position(),
                              canvas = engine::Ref(canvas)](BaseEffect* effect) {
            if (!effect) return;
            ShowOnTop(effect, source ? source->Position() : from, canvas.Get());
            MoveAndEnd(effect, dst, static_cast<float>(duration), callback);
        };
        EffectManager::Instance()->OnEffect(row->effectItem.Get(), arrived, SkillPlayMode::InGame);
    }
    PlaySound(*row);
}

void UIEffectHelper::CreateHudEffect(engine::RectTransform* rect, int effectId) {
    Create(effectId, [rect = engine::Ref(rect)](BaseEffect* effect) {
        if (!rect) return effect->RecycleMe();
        // The position is set to zero after the change of parent, which centres the effect on the
        // element's origin. The rotation is left alone.
        effect->gameObject()->SetParent(rect->Owner(), true);
        effect->transform()->SetLocalPosition(engine::Vec3(0));
        effect->transform()->SetLocalScale(engine::Vec3(1));
    });
}

void UIEffectHelper::CreateUIEffectWithAnimation(engine::RectTransform* src, engine::Vec3 dst, int effectId,
                                                 int animId, float duration) {
    Create(effectId, [=, src = engine::Ref(src)](BaseEffect* effect) {
        if (!src) return effect->RecycleMe();
        PoolAssetManager::Instance()->AttachToParent(effect->gameObject(), src->Owner(), true);
        PutAtOrigin(effect->transform());
        // `dst` is a world position and `duration` is in seconds. With another animId the effect
        // stays on `src` and neither of them is used.
        if (animId == 1) MoveAndEnd(effect, dst, duration, {});
    });
}

void UIEffectHelper::CreateEffectWithPosition(engine::Vec3 position, int id) {
    Create(id, [position](BaseEffect* effect) {
        // Without a canvas root the effect still shows at the position, just without a new parent.
        if (const engine::Transform* root = UIManager::Instance()->CanvasRoot()) {
            effect->gameObject()->SetParent(root->Owner(), true);
        }
        // World position and rotation are set after the change of parent, so the root's own
        // placement doesn't shift them.
        effect->transform()->SetPosition(position);
        effect->transform()->SetRotation(engine::noRotation);
        effect->transform()->SetLocalScale(engine::Vec3(1));
    });
}

void UIEffectHelper::CreateEffectWithTransform(engine::RectTransform* target, int id) {
    // A null target stands for the canvas root, and that choice is made at the call, not on
    // arrival.
    Create(id, [target = engine::Ref<engine::Transform>(
                    target ? target : UIManager::Instance()->CanvasRoot())](BaseEffect* effect) {
        if (!target) return effect->RecycleMe();
        PoolAssetManager::Instance()->AttachToParent(effect->gameObject(), target->Owner(), true);
        PutAtOrigin(effect->transform());
        // Overrides only the position from PutAtOrigin with (1, 1, 1); the rotation and scale it
        // reset remain.
        effect->transform()->SetLocalPosition(engine::Vec3(1));  // a little off the plane and the middle
    });
}

}  // namespace TarnGame
