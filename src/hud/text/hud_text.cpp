/*
 * Shows one number or word of a fight at an entity and gives the text back when its time is over.
 * Show is the way in: it drops calls left from an earlier use, lets the scripts' attributes add to
 * the number, colours and places the text, writes it and sets a delayed call to
 * CompleteAnimationCallBack, which returns it to HudNodeManager. Since the same object is shown
 * again and again, each step has to undo what the last showing left behind. "Kill" goes its own
 * way, placed on the canvas and timed by its animator.
 */
#include "hud/text/hud_text.h"

#include <charconv>

#include "camera/camera_manager.h"
#include "camera/player_camera_control.h"
#include "core/log.h"
#include "engine/animation/animator.h"
#include "engine/base/console.h"
#include "engine/base/format.h"
#include "engine/base/guard.h"
#include "engine/base/random.h"
#include "engine/base/text.h"
#include "engine/gfx/camera.h"
#include "engine/text/text_mesh.h"
#include "engine/ui/screen_points.h"
#include "engine/ui/text.h"
#include "entity/manager/entity_manager.h"
#include "entity/model/main_role.h"
#include "entity/proxies/actor_proxy.h"
#include "hud/nodes/hud_node_manager.h"
#include "hud/text/ui_translation.h"
#include "script/lua_manager.h"
#include "ui/ui_manager.h"
#include "world/game.h"

using engine::Vec2;
using engine::Vec3;

namespace {

constexpr float plainSeconds = 0.7f;  // that a text without a motion of its own stays

}  // namespace

void HudText::Describe(engine::TypeBuilder<HudText>& type) {
    type.Fields<&HudText::offset, &HudText::Enable3DText, &HudText::numberText3D, &HudText::wordText3D,
                &HudText::numberText, &HudText::wordText, &HudText::hudType>();
}

void HudText::Created() {
    uiTrans = GetComponent<UITranslation>();
    if (const auto* own = GetComponent<engine::TextMesh>()) _initColor = _hurtColor = own->GetColor();
}

void HudText::ColorAll(engine::Color color) {
    for (engine::TextMesh* mesh : {GetComponent<engine::TextMesh>(), wordText3D.Get(), numberText3D.Get()}) {
        if (mesh) mesh->SetColor(color);
    }
}

// Hiding cancels the pending calls, or the end of this showing would hand back a text that already
// waits. Showing paints it in _hurtColor, the colour last chosen by Show or, before that, the one
// the mesh was created with.
void HudText::HideWindowByTransforming(bool hide) {
    if (auto* rect = dynamic_cast<engine::RectTransform*>(GetTransform())) {
        rect->SetAnchoredPosition3D({rect->AnchoredPosition(), hide ? -2000.0f : 0.0f});
    }
    if (hide) CancelCalls();
    Owner()->SetActive(!hide);
    ColorAll(hide ? _initColor : _hurtColor);
    if (uiTrans) uiTrans->Reset();
}

// The text ends when the state the animator is in now has run its length; without an animator
// nothing is scheduled here.
void HudText::AddCompletedEvent(engine::Animator* ani) {
    if (!ani) return;
    ani->Step(0);  // one that has just been switched on has no state yet
    CallLater(ani->CurrentState().length, [this] { CompleteAnimationCallBack(); });
}

void HudText::CompleteAnimationCallBack() {
    HudNodeManager::Instance()->RecycleHudText(this);
}

// --- Where it begins

HudText::Side HudText::SetStartPos3D(uint32_t uid) {
    const ActorProxy* target = EntityManager::Instance()->FindActorProxy(uid);
    const PlayerCameraControl* rig = CameraManager::Instance()->PlayerCamera();
    const engine::Camera* camera = rig ? rig->Camera() : nullptr;
    // Side::none means there is nowhere to show the text: no actor, no camera, or a point behind
    // the camera or off the screen. Show then gives the text back at once.
    if (!target || !target->Actor() || !target->Actor()->AppXXCom() || !camera) return Side::none;
    const Vec3 anchor = target->GetTransform()->Position(), seen = camera->WorldToViewportPoint(anchor);
    if (seen.z <= 0 || !engine::Rect{0, 0, 1, 1}.Contains(Vec2(seen))) return Side::none;
    const MainRole* player = game::PlayerRole();
    const Vec3 from = player && player->Proxy() ? player->Proxy()->GetTransform()->Position() : anchor;
    engine::Transform* place = GetTransform();
    // Worked out before LookAt turns the text, from the direction it faces until then. Facing (0,
    // 0, 1) with the target at (2, 0, 0) from the player, the cross product has y = 2: right.
    // Without a player, or when he is the target himself, the difference is zero and the side is
    // left.
    const Side side = glm::cross(place->Forward(), anchor - from).y > 0 ? Side::right : Side::left;
    const engine::Transform* view = camera->GetTransform();
    place->SetPosition(anchor);
    // Looks along the camera's own direction, so the text lies parallel to the screen wherever it
    // stands on it.
    place->LookAt(anchor + view->Forward(), view->Up());
    place->SetLocalScale(Vec3(1));
    return side;
}

bool HudText::SetStartPos(uint32_t uid) {
    const ActorProxy* target = EntityManager::Instance()->FindActorProxy(uid);
    const PlayerCameraControl* rig = CameraManager::Instance()->PlayerCamera();
    const auto* rect = dynamic_cast<const engine::RectTransform*>(GetTransform());
    const engine::Camera* camera = rig ? rig->Camera() : nullptr;
    if (!target || !target->Actor() || !target->Actor()->AppXXCom() || !camera || !rect) return false;
    // Two thirds up the body: a height of 1.8 puts the text 1.2 above its foot point. Only points
    // behind the camera are refused here, not those beyond the screen's edges.
    const Vec3 seen =
        camera->WorldToScreenPoint(target->GetTransform()->Position() + Vec3(0, target->height * 2 / 3, 0));
    if (seen.z <= 0) return false;
    const auto stray = [](float range) {
        // An offset of 30 or -30 both give a random shift between -30 and 30 pixels, since the
        // sign is dropped.
        return engine::Random::Get().Range(-std::abs(range), std::abs(range));
    };
    const Vec2 screen = Vec2(seen) + Vec2(stray(offset.x), stray(offset.y));
    if (const auto place = engine::ScreenToWorldPoint(*rect, screen, UIManager::Instance()->UICamera())) {
        GetTransform()->SetPosition(*place);
    }
    GetTransform()->SetLocalScale(Vec3(1));
    return true;
}

// --- What it says

namespace {

// What the scripts know of the main role, as text; none when they know nothing. Each blow asks.
std::optional<std::string> PlayerAttribute(std::string_view name) {
    using TarnGame::LuaManager;
    // Stays nil when the scripts aren't ready, the function isn't found or the call fails, and the
    // blow is then shown without any addition.
    engine::script::Value answer;
    if (LuaManager::initOk) {
        engine::CallGuarded("GetMainroleAttr", [&] {
            const auto ask = LuaManager::Instance()->CacheFunction("Game.Fight.GetMainroleAttr");
            if (ask) answer = ask.Call<engine::script::Value>(name);
        });
    }
    return answer.IsNil() ? std::nullopt : std::optional(answer.Text());
}

// Both are empty when the number stays as it is.
std::string WithReduction(std::string_view number) {
    const auto percent = PlayerAttribute("catDamageReduced");
    const double value = percent ? engine::ParseNumber<double>(*percent).value_or(0) : 0;
    // The attribute is in percent: 25 turns "80" into 80 with an added part of 20.
    return value > 0 ? HudText::ModifyNumber(std::string(number), 'L', value / 100) : std::string();
}

std::string WithCriticalBonus(std::string_view number) {
    const auto percent = PlayerAttribute("catCriHurtRate");
    if (!percent) return {};
    const auto value = engine::ParseNumber<int>(*percent);
    if (!value) engine::LogError("{0} ShowCriticalHurtText: not a whole number", *percent);
    if (!value || *value <= 150) return {};
    // Only what lies above 150 counts: 200 gives a factor of 0.5, so "90" gets an added part of
    // 45. At 150 or less nothing is added.
    return HudText::ModifyNumber(std::string(number), 'K', (*value - 150) / 100.0);
}

}  // namespace

// Reads the value from three forms: digits inside a colour tag, bare digits, or digits after one
// leading character such as "x80". Anything else comes back unchanged. The original number stays
// in front and the added part follows it in green brackets.
std::string HudText::ModifyNumber(const std::string& number, char flag, double factor) {
    const size_t open = number.find('>'), close = number.find("</color>");
    std::optional<int64_t> value;
    if (open != std::string::npos && close != std::string::npos && open >= 1 && close > open) {
        value = engine::ParseNumber<int64_t>(std::string_view(number).substr(open + 1, close - open - 1));
    } else {
        value = engine::ParseNumber<int64_t>(number);
        if (!value && number.size() > 1)
            value = engine::ParseNumber<int64_t>(std::string_view(number).substr(1));
    }
    if (!value) return number;
    // The cast cuts off the fraction, so 33 * 0.1 adds 3. A part of 0 is left out for 'L' but
    // still written for 'K'.
    const auto bonus = static_cast<int64_t>(static_cast<double>(*value) * factor);
    if (flag == 'L' && bonus <= 0) return number;
    std::string digits = std::to_string(bonus);
    // Shifts '0' to '9' onto 'A' to 'J', so 20 is written as "CA" and, with the flag, as (LCA).
    for (char& digit : digits) digit = static_cast<char>(digit + 17);
    return engine::Format("{0}<color=#58ff68FF>({1}{2})</color>", number, std::string(1, flag), digits);
}

void HudText::Write(std::string_view number, std::string_view word) {
    if (numberText3D) numberText3D->SetText(number);
    if (!wordText3D) return;
    // An empty word switches its object off, or the word of an earlier showing would stay beside
    // the new number.
    wordText3D->Owner()->SetActive(!word.empty());
    if (!word.empty()) wordText3D->SetText(word);
}

void HudText::ShowKill(uint32_t uid) {
    if (!SetStartPos(uid)) return HandleHudDestroy();
    if (auto* motion = GetComponent<engine::Animator>()) return AddCompletedEvent(motion);
    CallLater(plainSeconds, [this] { CompleteAnimationCallBack(); });
}

void HudText::Show(std::string_view type, uint32_t uid, std::string_view number, engine::Color hurtColor,
                   bool isfly2, bool isPet) {
    CancelCalls();  // the end of an earlier showing isn't this one's
    // Comes before the rest because a kill takes neither number nor colour and has another way to
    // find its place.
    if (type == "Kill") return ShowKill(uid);
    const std::string changed = type == "Hurt"       ? WithReduction(number)
                                : type == "Critical" ? WithCriticalBonus(number)
                                                     : std::string();
    // number is only a view and now points into changed, which therefore has to live until the
    // text is written.
    if (!changed.empty()) number = changed;
    const bool isPlain = type == "Hit" || type == "Hurt" || type == "SoulHit" || type == "SoulHurt";
    const bool isOfPet = isPet && type == "Hit";
    if (isPlain) {
        constexpr engine::Color petColor{245 / 255.0f, 160 / 255.0f, 1, 1};
        // Kept in the field and not just painted, because HideWindowByTransforming paints with it
        // again when the text is shown.
        _hurtColor = type == "Hit" ? hurtColor : engine::Color();
        ColorAll(_hurtColor);
        // Has to follow ColorAll, which paints the number too.
        if (isOfPet && numberText3D) numberText3D->SetColor(petColor);
    }
    const Side side = SetStartPos3D(uid);
    if (side == Side::none) return CompleteAnimationCallBack();
    if (isPlain) {
        isOfPet ? Write("c" + std::string(number), "") : Write(number, "");
    } else if (type == "Pierce") {
        Write(number, "%");
    } else if (type == "Fatal") {
        Write(number, ")");
    } else if (type == "Critical") {
        Write("j" + std::string(number), "");
    } else if (type == "Miss") {
        Write("r", "");
    } else if (type == "AddHp") {
        Write(engine::Format("<color=#58ff68FF>{0}{1}</color>", isPet ? "w" : "M", number), "");
    } else {
        // A type not known here is shown as its own name.
        Write(type, "");
    }
    if (!uiTrans) return CallLater(plainSeconds, [this] { CompleteAnimationCallBack(); });
    // Both flags are set before Reset starts the motion anew. Types that aren't plain leave isFly2
    // as it was.
    if (isPlain) uiTrans->isFly2 = isfly2;
    uiTrans->isRight = side == Side::right;
    uiTrans->Reset();
    // Healing ends after plainSeconds however long its motion is; the others last as long as
    // theirs.
    CallLater(type == "AddHp" ? plainSeconds : uiTrans->duration, [this] { CompleteAnimationCallBack(); });
}
