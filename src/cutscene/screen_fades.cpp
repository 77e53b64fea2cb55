/*
 * Fades a picture by mixing From and To as the action's time runs. ScreenFade answers the calls of
 * the sequence, while its subclasses name the picture through Picture and choose by Outside what
 * becomes of it beyond the action. A missing picture is passed over.
 */
#include "cutscene/screen_fades.h"

#include "engine/scene/scene_object.h"
#include "engine/ui/image.h"

using engine::Color;
using engine::Image;

namespace TarnGame {

namespace {

constexpr Color black{0, 0, 0, 1}, clear{0, 0, 0, 0};

}  // namespace

ScreenFade::ScreenFade(bool toBlack, Outside outside)
    : From(toBlack ? clear : black), To(toBlack ? black : clear), outside_(outside) {}

void ScreenFade::Describe(engine::TypeBuilder<ScreenFade>& type) {
    type.Fields<&ScreenFade::From, &ScreenFade::To>();
}

void ScreenFade::FadeToColor(const Color& from, const Color& to, float transition) {
    if (Image* picture = Picture()) picture->SetColor(engine::Lerp(from, to, transition));
}

void ScreenFade::Show(const Color& color) {
    Image* picture = Picture();
    if (!picture) return;
    if (outside_ == Outside::Off) picture->SetEnabled(true);
    picture->SetColor(color);
}

void ScreenFade::Leave() {
    Image* picture = Picture();
    if (!picture || outside_ == Outside::Untouched) return;
    if (outside_ == Outside::Off) {
        picture->SetEnabled(false);
    } else {
        picture->SetColor(To);
    }
}

void ScreenFade::Trigger() {
    Show(From);
}

void ScreenFade::UpdateTime(float time, float) {
    // At time 1 of a duration of 4 the mix is 0.25. A duration of 0 goes straight to To instead of
    // dividing by zero.
    FadeToColor(From, To, duration > 0 ? time / duration : 1);
}

void ScreenFade::SetTime(float time, float deltaTime) {
    if (time < 0 || time > duration) return Leave();
    // UpdateTime sets only the colour, so a picture that was switched off needs Show first.
    Show(From);
    UpdateTime(time, deltaTime);
}

// Before it the screen isn't dark yet.
void ScreenFade::ReverseTrigger() {
    // Leave would set To here, the colour after the action, so the one before it is set by hand.
    if (outside_ == Outside::StaysTo) {
        Show(From);
    } else {
        Leave();
    }
}

void ScreenFade::ReverseEnd() {
    Show(To);
}

void ScreenFade::Stop() {
    // The other kinds keep the colour they had reached when the sequence stopped.
    if (outside_ == Outside::Off) Leave();
}

void UiRootFade::Describe(engine::TypeBuilder<UiRootFade>& type) {
    type.Fields<&UiRootFade::uiRoot>();
}

void UiRootFade::Created() {
    // Only a new picture gets From; one that is there already keeps its colour.
    if (uiRoot && !Picture()) uiRoot->AddComponent<Image>()->SetColor(From);
}

Image* UiRootFade::Picture() const {
    return uiRoot ? uiRoot->GetComponent<Image>() : nullptr;
}

void BlackScreenFade::Describe(engine::TypeBuilder<BlackScreenFade>& type) {
    type.Fields<&BlackScreenFade::target, &BlackScreenFade::image>();
}

void BlackScreenFade::Created() {
    if (!target) return;
    image = target->GetComponent<Image>();
    if (!image) {
        image = target->AddComponent<Image>();
        image->SetColor(black);
    }
    image->SetEnabled(false);
}

}  // namespace TarnGame
