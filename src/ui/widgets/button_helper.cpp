/*
 * Switches buttons and pictures between their normal and their grey look by swapping material and
 * colour. The materials and the disabled colour come from game::Env(), so greyed pictures share
 * them. EnableButton builds on EnableImageButton and carries the state on to texts and shadows,
 * while the Gray functions change a picture and leave the button's state alone. Most paths end in
 * SetLook, which keeps material, colour and blend together.
 */
#include "ui/widgets/button_helper.h"

#include "core/log.h"
#include "engine/script/binder.h"
#include "engine/ui/image.h"
#include "engine/ui/selectable.h"
#include "engine/ui/shadow.h"
#include "engine/ui/text.h"
#include "ui/text/text_helper.h"
#include "world/game.h"

using engine::Color;
using engine::Material;
using MaterialPtr = std::shared_ptr<Material>;

namespace {

constexpr Color white{1, 1, 1, 1};

// The alpha of ButtonDisabledColor goes into the material's "_Blend" and not into the picture,
// which is why callers that use the disabled colour pass it with an alpha of 1. A null material
// takes the grey away.
void SetLook(engine::Graphic& picture, const MaterialPtr& material, const Color& color) {
    static const engine::PropertyId blend("_Blend");
    picture.SetMaterial(material);
    picture.SetColor(color);
    if (material) material->SetFloat(blend, game::Env().ButtonDisabledColor.a);
}

// Sets white both ways, so a tint that the image had before is lost on greying, too.
void GrayImage(engine::Transform* target, const MaterialPtr& gray) {
    if (!target) {
        LogMgr::ErrorParam(LogMgr::UI, "EnalbeButton target Object not found!!");
    } else if (auto* image = target->GetComponent<engine::Image>()) {
        SetLook(*image, gray, white);
    } else {
        LogMgr::ErrorParam(LogMgr::UI, "{0} has no image to be greyed", target->Owner()->Path());
    }
}

}  // namespace

void ButtonHelper::EnableImageButton(engine::Button* button, bool value) {
    auto* image = button ? engine::As<engine::Image>(button->TargetGraphic()) : nullptr;
    // The target graphic may be unset or something other than an Image; then the one on the
    // button's own object serves. With neither, the button isn't touched at all.
    if (button && !image) image = button->GetComponent<engine::Image>();
    if (!image) return;
    button->SetInteractable(value);
    if (value) {
        SetLook(*image, nullptr, white);
        return;
    }
    const MaterialPtr& gray = game::Env().ImageGrayWithBlendColor;
    const Color& disabled = game::Env().ButtonDisabledColor;
    if (!gray) return;
    // Here the button tints by its state itself, so the disabled colour goes into its colour set
    // and the image keeps its own.
    if (button->GetTransition() == engine::Selectable::Transition::ColorTint) {
        SetLook(*image, gray, image->GetColor());
        engine::Selectable::Colors colors = button->GetColors();
        colors.disabled = disabled;
        button->SetColors(colors);
    } else {
        SetLook(*image, gray, {disabled.r, disabled.g, disabled.b, 1});
    }
}

void ButtonHelper::EnableButton(engine::Transform* target, bool enable) {
    if (!target) {
        LogMgr::ErrorParam(LogMgr::UI, "EnalbeButton target Object not found!!");
        return;
    }
    auto* button = target->GetComponent<engine::Button>();
    if (!button) return;
    // Before the texts, so that TextHelper is handed a button whose state is already switched.
    EnableImageButton(button, enable);
    target->Owner()->ForEachComponent<engine::Text>([=](engine::Text* text) {
        TextHelper::SetTextColorWithButtonEnable(text, button);
        for (engine::Component* component : text->Owner()->Components()) {
            if (auto* shadow = engine::As<engine::Shadow>(component))
                shadow->SetEnabled(enable);  // outlines, too
        }
    });
}

void ButtonHelper::ImageGrayWithBlendColor(engine::Transform* target, bool enable) {
    GrayImage(target, enable ? game::Env().ImageGray : nullptr);
}

void ButtonHelper::ImageGrayWithBlendColorNew(engine::Transform* target, bool enable) {
    GrayImage(target, enable ? game::Env().ImageGrayNew : nullptr);
}

void ButtonHelper::RawImageGray(engine::Transform* target, bool enable, bool alphaAdd) {
    if (!target) return;
    auto* picture = target->GetComponent<engine::RawImage>();
    if (!picture) {
        LogMgr::LogAlert("RawImageGray: target must have RawImage component!");
    } else if (enable) {
        const Color& disabled = game::Env().ButtonDisabledColor;
        SetLook(*picture, game::Env().ImageGrayWithBlendColor, {disabled.r, disabled.g, disabled.b, 1});
    } else {
        // Taking the grey away has to choose the normal material: alphaAdd selects ImageAlphaAdd,
        // otherwise none is set. When greying, alphaAdd has no effect.
        picture->SetMaterial(alphaAdd ? game::Env().ImageAlphaAdd : nullptr);
        picture->SetColor(white);
    }
}

void BindButtonHelper(engine::script::Binder& binder) {
    using T = ButtonHelper;
    binder.Class<T>("ButtonHelper")
        .Methods<&T::EnableImageButton, &T::EnableButton, &T::ImageGrayWithBlendColor,
                 &T::ImageGrayWithBlendColorNew, &T::RawImageGray>()
        .TakesNil();
}
