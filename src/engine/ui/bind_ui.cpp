/*
 * Describes the user interface classes to the script binder: rectangles and layout, canvases,
 * graphics, controls, the input field, scrolling and events. BindUi() is the entry and runs one
 * helper for each of these groups; the helpers share nothing but the binder passed to them. Mostly
 * a member pointer is enough. Where a script needs another name, a range check or a simpler value
 * than the C++ member offers, the name is spelled out or a small lambda stands between.
 */
#include "engine/gfx/camera.h"
#include "engine/gfx/material.h"
#include "engine/script/binder.h"
#include "engine/text/text_mesh.h"
#include "engine/ui/canvas.h"
#include "engine/ui/dropdown.h"
#include "engine/ui/event_system.h"
#include "engine/ui/image.h"
#include "engine/ui/input_field.h"
#include "engine/ui/layout.h"
#include "engine/ui/scroll_rect.h"
#include "engine/ui/shadow.h"
#include "engine/ui/slider.h"
#include "engine/ui/text.h"
#include "engine/ui/toggle.h"

namespace engine {

using script::Overload;

namespace {

void BindRectangles(script::Binder& binder) {
    // The properties bound by name have their getter and setter spelled out. SetSize is
    // overloaded, so its address alone would be ambiguous, and Overload picks the version that
    // takes a Vec2. The property rect has a getter only.
    binder.Class<RectTransform>()
        .Setters<&RectTransform::SetAnchorMin, &RectTransform::SetAnchorMax, &RectTransform::SetPivot,
                 &RectTransform::SetAnchoredPosition, &RectTransform::SetSizeDelta>()
        .Property("anchoredPosition3D", &RectTransform::AnchoredPosition3D,
                  &RectTransform::SetAnchoredPosition3D)
        .Property("offsetMin", &RectTransform::OffsetMin, &RectTransform::SetOffsetMin)
        .Property("offsetMax", &RectTransform::OffsetMax, &RectTransform::SetOffsetMax)
        .Property("size", &RectTransform::Size, Overload<const Vec2&>(&RectTransform::SetSize))
        .Property("rect", &RectTransform::LocalRect)
        .Methods<&RectTransform::FillParent>();
    // Wraps a setter that takes an axis so that a script can't pass anything but 0 or 1; an axis
    // of 2 throws std::out_of_range before the element is touched. The inner lambda copies the
    // member pointer, because it lives on in the binding after this function has returned.
    const auto onAxis = [](void (LayoutElement::*set)(int, float)) {
        return [set](LayoutElement& element, int axis, float size) {
            if (axis != 0 && axis != 1) throw std::out_of_range("the axis is 0 or 1");
            (element.*set)(axis, size);
        };
    };
    binder.Class<LayoutElement>()
        .Setters<&LayoutElement::SetIgnoreLayout>()
        .Method("SetMin", onAxis(&LayoutElement::SetMin))
        .Method("SetPreferred", onAxis(&LayoutElement::SetPreferred))
        .Method("SetFlexible", onAxis(&LayoutElement::SetFlexible));
    binder.Class<LayoutGroup>().Setters<&LayoutGroup::SetPadding, &LayoutGroup::SetChildAlignment>();
    binder.Class<LineLayoutGroup>().Setters<&LineLayoutGroup::SetSpacing>();
    binder.Class<GridLayoutGroup>()
        .Setters<&GridLayoutGroup::SetCellSize, &GridLayoutGroup::SetSpacing, &GridLayoutGroup::SetColumns>();
    binder.Function("RebuildLayout", &RebuildLayoutNow);
}

void BindCanvas(script::Binder& binder) {
    // scaleFactor has no setter here: the canvas works it out from its scaler whenever it is
    // fitted to the screen, so a value written from outside would not last.
    binder.Class<Canvas>()
        .Setters<&Canvas::SetMode, &Canvas::SetWorldCamera, &Canvas::SetPlaneDistance,
                 &Canvas::SetOverrideSorting, &Canvas::SetSortingLayer, &Canvas::SetSortingOrder>()
        .Property("scaleFactor", &Canvas::ScaleFactor);
    binder.Class<CanvasGroup>().Setters<&CanvasGroup::SetAlpha, &CanvasGroup::SetInteractable>();
}

void BindGraphics(script::Binder& binder) {
    // Both fades are bound by name with a trailing false, since a member pointer can't bring along
    // a default argument of its own.
    binder.Class<Graphic>()
        .Setters<&Graphic::SetColor, &Graphic::SetMaterial>()
        .Method("CrossFadeAlpha", &Graphic::CrossFadeAlpha, false)
        .Method("CrossFadeColor", &Graphic::CrossFadeColor, false);
    // Scripts know the enum as Image.Type and the property as type, while C++ says Kind. The two
    // names belong together: change one and the scripts that use the other no longer fit.
    binder.Enum<Image::Kind>("Image.Type");
    binder.Class<Image>()
        .Setters<&Image::SetSprite>()
        .Setter("type", &Image::SetKind)
        .Setters<&Image::SetFillMethod, &Image::SetFillOrigin, &Image::SetFillAmount,
                 &Image::SetFillClockwise, &Image::SetPreserveAspect, &Image::SetFillCenter>()
        .Fields<&Image::alphaHitThreshold>()
        .Methods<&Image::SetNativeSize>();
    binder.Class<RawImage>()
        .Setters<&RawImage::SetTexture, &RawImage::SetUvRect>()
        .Methods<&RawImage::SetNativeSize>();
    // Markup goes by the name supportRichText in scripts. The preferred sizes are bound with
    // getters only, so a script can read them but not assign them.
    binder.Class<Text>()
        .Setters<&Text::SetText, &Text::SetFont, &Text::SetFontSize, &Text::SetFontStyle, &Text::SetAlignment,
                 &Text::SetLineSpacing>()
        .Setter("supportRichText", &Text::SetMarkup)
        .Setters<&Text::SetWraps, &Text::SetTruncates>()
        .Property("preferredWidth", &Text::PreferredWidth)
        .Property("preferredHeight", &Text::PreferredHeight);
    binder.Class<TextMesh>().Setters<&TextMesh::SetText, &TextMesh::SetColor>();
    binder.Class<Shadow>()
        .Setters<&Shadow::SetEffectColor, &Shadow::SetEffectDistance, &Shadow::SetUseGraphicAlpha>();
}

void BindSelectables(script::Binder& binder) {
    binder.Class<Selectable>()
        .Setters<&Selectable::SetInteractable, &Selectable::SetTargetGraphic, &Selectable::SetTransition,
                 &Selectable::SetColors>();
    binder.Class<Button>().Fields<&Button::onClick>().Methods<&Button::Click>();
    binder.Class<Toggle>()
        .Setters<&Toggle::SetIsOn, &Toggle::SetGroup>()
        .Methods<&Toggle::SetIsOnSilently>()
        .Fields<&Toggle::onValueChanged>();
    binder.Class<ToggleGroup>()
        .Property("active", &ToggleGroup::Active)
        .Methods<&ToggleGroup::SwitchAllOff>();
    binder.Class<Slider>()
        .Setters<&Slider::SetValue, &Slider::SetMinValue, &Slider::SetMaxValue>()
        .Property("normalizedValue", &Slider::NormalizedValue, &Slider::SetNormalizedValue)
        .Fields<&Slider::onValueChanged>();
    binder.Class<Scrollbar>()
        .Setters<&Scrollbar::SetValue, &Scrollbar::SetSize>()
        .Fields<&Scrollbar::onValueChanged>();
    // The constructor lets a script make options by itself, which it needs for the second
    // AddOptions below.
    binder.Class<Dropdown::Option>().Constructor<>();
    // AddOptions is registered twice under one name, for plain strings and for whole options.
    // Overload is needed both times to tell the compiler which of the C++ functions is meant.
    binder.Class<Dropdown>()
        .Setters<&Dropdown::SetValue>()
        .Method("AddOptions", Overload<const std::vector<std::string>&>(&Dropdown::AddOptions))
        .Method("AddOptions", Overload<const std::vector<Dropdown::Option>&>(&Dropdown::AddOptions))
        .Methods<&Dropdown::ClearOptions, &Dropdown::Show, &Dropdown::Hide>()
        .Fields<&Dropdown::onValueChanged>();
}

void BindInputField(script::Binder& binder) {
    binder.Class<InputField>()
        .Setters<&InputField::SetText, &InputField::SetCharacterLimit, &InputField::SetContentType>()
        .Property("isFocused", &InputField::IsFocused)
        .Methods<&InputField::SetTextSilently, &InputField::Activate, &InputField::Deactivate,
                 &InputField::MoveTextEnd>()
        .Fields<&InputField::onValueChanged, &InputField::onEndEdit, &InputField::onSubmit>();
}

void BindScrolling(script::Binder& binder) {
    // Getter and setter of normalizedPosition are overloaded in C++. The versions chosen here are
    // the getter without arguments and the setter for both axes at once, so the script sees a
    // single Vec2.
    binder.Class<ScrollRect>()
        .Property("normalizedPosition", Overload<>(&ScrollRect::NormalizedPosition),
                  Overload<const Vec2&>(&ScrollRect::SetNormalizedPosition))
        .Property("velocity", &ScrollRect::Velocity, &ScrollRect::SetVelocity)
        .Methods<&ScrollRect::StopMovement>()
        .Fields<&ScrollRect::onValueChanged>();
}

// A script gets a copy of the event.
void BindEvents(script::Binder& binder) {
    binder.Enum<UiEventKind>("EventTriggerType");
    // Of the hit, scripts see only the object, through a lambda that reads it from the event; the
    // rest of the hit stays in C++.
    binder.Class<UiEvent>("UiEvent")
        .Fields<&UiEvent::pointer, &UiEvent::position, &UiEvent::delta, &UiEvent::pressPosition,
                &UiEvent::scroll, &UiEvent::pressed, &UiEvent::dragged, &UiEvent::isDragging,
                &UiEvent::clickCount>()
        .Property("hit", [](const UiEvent& event) { return event.hit.object; });
    // Scripts add entries through this lambda instead of reaching into the trigger's list. Each
    // call appends, so adding the same kind twice leaves two entries, in the order they were
    // added.
    binder.Class<EventTrigger>().Method(
        "Add", [](EventTrigger& trigger, UiEventKind kind, Callback<void(UiEvent&)> call) {
            trigger.entries.push_back({kind, std::move(call)});
        });
    // current is a static property, read from the class and not from an instance. IsPointerOverUi
    // gets -1 as its trailing value, for the same reason as the fades of Graphic.
    binder.Class<EventSystem>()
        .StaticProperty("current", &EventSystem::Current)
        .Property("selected", &EventSystem::Selected, &EventSystem::SetSelected)
        .Method("IsPointerOverUi", &EventSystem::IsPointerOverUi, -1);
}

}  // namespace

void BindUi(script::Binder& binder) {
    BindRectangles(binder);
    BindCanvas(binder);
    BindGraphics(binder);
    BindSelectables(binder);
    BindInputField(binder);
    BindScrolling(binder);
    BindEvents(binder);
}

}  // namespace engine
