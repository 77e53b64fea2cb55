/*
 * Moves a text in the world along curves and fades it. Reset fixes the starting point and sets the
 * timer to 0; each Update then turns the time gone by into a share of the duration and works out
 * place, scale and alpha from that share alone. UITranslation adds a random shift, a second set of
 * curves and the fading, which goes into the text's colour and into the colour tags of its markup.
 * Once the duration is over, Update leaves the text as it last was.
 */
#include "hud/text/ui_translation.h"

#include "camera/camera_manager.h"
#include "camera/player_camera_control.h"
#include "engine/base/format.h"
#include "engine/base/random.h"
#include "engine/base/text.h"
#include "engine/base/time.h"
#include "engine/gfx/camera.h"
#include "engine/text/text_mesh.h"
#include "hud/text/hud_text.h"

using engine::Vec3;

namespace {

// The last two digits of every colour in the markup. Whether anything has changed.
bool ReplaceAlpha(std::string& text, std::string_view hex) {
    // In lower case, because isSame lowers only the letter from the text; "<COLOR" is found, too.
    constexpr std::string_view tag = "<color";
    const auto isSame = [](char a, char b) { return std::tolower(static_cast<unsigned char>(a)) == b; };
    bool hasChanged = false;
    auto at = text.begin();
    while ((at = std::search(at, text.end(), tag.begin(), tag.end(), isSame)) != text.end()) {
        // A tag that is never closed ends the loop, and the text from there on stays as it is.
        at = std::find(at, text.end(), '>');
        if (at == text.end()) break;
        // Compared before the copy overwrites the old digits. Both steps expect hex to be two
        // characters and the tag to end in an alpha; as the length stays the same, the iterator
        // remains valid.
        hasChanged |= !std::equal(hex.begin(), hex.end(), at - 2);
        std::copy(hex.begin(), hex.end(), at - 2);
    }
    return hasChanged;
}

}  // namespace

void UITweener::Describe(engine::TypeBuilder<UITweener>& type) {
    type.Fields<&UITweener::scaleCurve, &UITweener::YCurve, &UITweener::XCurve, &UITweener::duration,
                &UITweener::isRight>();
}

// Turns the text the way the camera looks, by aiming at a point ahead of the text rather than at
// the camera. Move later takes its up and right from this rotation.
void UITweener::Started() {
    const PlayerCameraControl* player = CameraManager::Instance()->PlayerCamera();
    if (!player) return;
    const engine::Transform* view = player->GetTransform();
    GetTransform()->LookAt(GetTransform()->Position() + view->Forward(), view->Up());
}

// Call it once the text stands in its place, since the whole motion starts from the position of
// this moment. The scale of 0 keeps it out of sight until the next Update.
void UITweener::Reset() {
    timer = 0;
    originalPosition = GetTransform()->Position();
    GetTransform()->SetLocalScale(Vec3(0));
}

// Writes share only when it returns true. A duration of 0 or less is over at once and never
// becomes a divisor; with 2 seconds, 0.5 gone by gives 0.25.
bool UITweener::Advance(float& share) {
    timer += engine::Time::Delta();
    if (timer > duration || duration <= 0) return false;
    share = timer / duration;
    return true;
}

// Counts from originalPosition, not from the present place, so the shifts don't add up from frame
// to frame. x and y follow the object's own axes, extra those of the world.
void UITweener::Move(float x, float y, float scale, Vec3 extra) {
    engine::Transform* place = GetTransform();
    place->SetLocalScale(Vec3(scale));
    place->SetPosition(originalPosition + place->Up() * y + place->Right() * (isRight ? x : -x) + extra);
}

void UITweener::Update() {
    float t;
    if (Advance(t)) Move(XCurve.Evaluate(t), YCurve.Evaluate(t), scaleCurve.Evaluate(t));
}

void UITranslation::Describe(engine::TypeBuilder<UITranslation>& type) {
    using T = UITranslation;
    type.Fields<&T::isFly2, &T::scaleCurve2, &T::YCurve2, &T::XCurve2, &T::FontColorCurve, &T::randValueX,
                &T::randValueY, &T::randValueZ>();
}

void UITranslation::Created() {
    text = GetComponent<HudText>();
}

void UITranslation::Reset() {
    UITweener::Reset();
    // Update writes this colour back in each frame with only the alpha changed, so a new colour
    // has to be set before Reset to last.
    if (text && text->numberText3D) colorFont = text->numberText3D->GetColor();
    const auto any = [](float range) { return engine::Random::Get().Range(-range, range); };
    rand = {any(randValueX), any(randValueY), any(randValueZ)};
}

void UITranslation::Update() {
    float t;
    if (!Advance(t)) return;
    const auto pick = [&](const engine::Curve& first, const engine::Curve& second) {
        return (isFly2 ? second : first).Evaluate(t);
    };
    Move(pick(XCurve, XCurve2), pick(YCurve, YCurve2), pick(scaleCurve, scaleCurve2), rand);
    colorFont.a = FontColorCurve.Evaluate(t);
    // Without a HudText the motion has still been applied; only the fading is left out.
    if (!text) return;
    if (engine::TextMesh* number = text->numberText3D.Get()) {
        static std::string room;  // used again: every number in the air comes by in each frame
        room = number->GetText();
        // The text is set again only if an alpha in its tags has really changed.
        if (ReplaceAlpha(room, ColorToHex(colorFont.a))) number->SetText(room);
        number->SetColor(colorFont);
    }
    if (text->wordText3D) text->wordText3D->SetColor(colorFont);
}

// An alpha of 0.5 gives 128, that is 8 and 0, so "80". The test for 0 or less comes first because
// a negative number has no place in an unsigned one.
std::string UITranslation::ColorToHex(float alpha) {
    if (alpha <= 0) return "00";
    const auto value = static_cast<unsigned>(engine::RoundHalfEven(alpha * 255));
    constexpr char digits[] = "0123456789ABCDEF";
    return {digits[value / 16 % 16], digits[value % 16]};
}

std::string UITranslation::GetColorIndexGroup(std::string_view source, std::string_view hex) {
    std::string result(source);
    ReplaceAlpha(result, hex);
    return result;
}
