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
    binder.Class<RectTransform>()
        .Setter("anchorMin", &RectTransform::SetAnchorMin)
        .Setter("anchorMax", &RectTransform::SetAnchorMax)
        .Setter("pivot", &RectTransform::SetPivot)
        .Setter("anchoredPosition", &RectTransform::SetAnchoredPosition)
        .Setter("sizeDelta", &RectTransform::SetSizeDelta)
        .Property("anchoredPosition3D", &RectTransform::AnchoredPosition3D,
                  &RectTransform::SetAnchoredPosition3D)
        .Property("offsetMin", &RectTransform::OffsetMin, &RectTransform::SetOffsetMin)
        .Property("offsetMax", &RectTransform::OffsetMax, &RectTransform::SetOffsetMax)
        .Property("size", &RectTransform::Size, Overload<const Vec2&>(&RectTransform::SetSize))
        .Property("rect", &RectTransform::LocalRect)
        .Method("FillParent", &RectTransform::FillParent);
    binder.Enum<TextAnchor>();
    const auto onAxis = [](void (LayoutElement::*set)(int, float)) {
        return [set](LayoutElement& element, int axis, float size) {
            if (axis != 0 && axis != 1) throw std::out_of_range("the axis is 0 or 1");
            (element.*set)(axis, size);
        };
    };
    binder.Class<LayoutElement>()
        .Setter("ignoreLayout", &LayoutElement::SetIgnoreLayout)
        .Method("SetMin", onAxis(&LayoutElement::SetMin))
        .Method("SetPreferred", onAxis(&LayoutElement::SetPreferred))
        .Method("SetFlexible", onAxis(&LayoutElement::SetFlexible));
    binder.Class<LayoutGroup>()
        .Setter("padding", &LayoutGroup::SetPadding)
        .Setter("childAlignment", &LayoutGroup::SetChildAlignment);
    binder.Class<LineLayoutGroup>().Setter("spacing", &LineLayoutGroup::SetSpacing);
    binder.Class<GridLayoutGroup>()
        .Setter("cellSize", &GridLayoutGroup::SetCellSize)
        .Setter("spacing", &GridLayoutGroup::SetSpacing)
        .Setter("columns", &GridLayoutGroup::SetColumns);
    binder.Function("RebuildLayout", &RebuildLayoutNow);
}

void BindCanvas(script::Binder& binder) {
    binder.Enum<Canvas::Mode>("Canvas.Mode");
    binder.Class<Canvas>()
        .Setter("mode", &Canvas::SetMode)
        .Setter("worldCamera", &Canvas::SetWorldCamera)
        .Setter("planeDistance", &Canvas::SetPlaneDistance)
        .Setter("overrideSorting", &Canvas::SetOverrideSorting)
        .Setter("sortingLayer", &Canvas::SetSortingLayer)
        .Setter("sortingOrder", &Canvas::SetSortingOrder)
        .Property("scaleFactor", &Canvas::ScaleFactor);
    binder.Class<CanvasGroup>()
        .Setter("alpha", &CanvasGroup::SetAlpha)
        .Setter("interactable", &CanvasGroup::SetInteractable);
}

void BindGraphics(script::Binder& binder) {
    binder.Class<Graphic>()
        .Setter("color", &Graphic::SetColor)
        .Setter("material", &Graphic::SetMaterial)
        .Method("CrossFadeAlpha", &Graphic::CrossFadeAlpha, false)
        .Method("CrossFadeColor", &Graphic::CrossFadeColor, false);
    binder.Enum<Image::Kind>("Image.Type").Enum<Image::FillMethod>("Image.FillMethod");
    binder.Class<Image>()
        .Setter("sprite", &Image::SetSprite)
        .Setter("type", &Image::SetKind)
        .Setter("fillMethod", &Image::SetFillMethod)
        .Setter("fillOrigin", &Image::SetFillOrigin)
        .Setter("fillAmount", &Image::SetFillAmount)
        .Setter("fillClockwise", &Image::SetFillClockwise)
        .Setter("preserveAspect", &Image::SetPreserveAspect)
        .Setter("fillCenter", &Image::SetFillCenter)
        .Field("alphaHitThreshold", &Image::alphaHitThreshold)
        .Method("SetNativeSize", &Image::SetNativeSize);
    binder.Class<RawImage>()
        .Setter("texture", &RawImage::SetTexture)
        .Setter("uvRect", &RawImage::SetUvRect)
        .Method("SetNativeSize", &RawImage::SetNativeSize);
    binder.Class<Text>()
        .Setter("text", &Text::SetText)
        .Setter("font", &Text::SetFont)
        .Setter("fontSize", &Text::SetFontSize)
        .Setter("fontStyle", &Text::SetFontStyle)
        .Setter("alignment", &Text::SetAlignment)
        .Setter("lineSpacing", &Text::SetLineSpacing)
        .Setter("supportRichText", &Text::SetMarkup)
        .Setter("wraps", &Text::SetWraps)
        .Setter("truncates", &Text::SetTruncates)
        .Property("preferredWidth", &Text::PreferredWidth)
        .Property("preferredHeight", &Text::PreferredHeight);
    binder.Class<TextMesh>().Setter("text", &TextMesh::SetText).Setter("color", &TextMesh::SetColor);
    binder.Class<Shadow>()
        .Setter("effectColor", &Shadow::SetEffectColor)
        .Setter("effectDistance", &Shadow::SetEffectDistance)
        .Setter("useGraphicAlpha", &Shadow::SetUseGraphicAlpha);
}

void BindSelectables(script::Binder& binder) {
    binder.Enum<Selectable::Transition>("Selectable.Transition");
    binder.Class<Selectable>()
        .Setter("interactable", &Selectable::SetInteractable)
        .Setter("targetGraphic", &Selectable::SetTargetGraphic)
        .Setter("transition", &Selectable::SetTransition)
        .Setter("colors", &Selectable::SetColors);
    binder.Class<Button>().Field("onClick", &Button::onClick).Method("Click", &Button::Click);
    binder.Class<Toggle>()
        .Setter("isOn", &Toggle::SetIsOn)
        .Setter("group", &Toggle::SetGroup)
        .Method("SetIsOnSilently", &Toggle::SetIsOnSilently)
        .Field("onValueChanged", &Toggle::onValueChanged);
    binder.Class<ToggleGroup>()
        .Property("active", &ToggleGroup::Active)
        .Method("SwitchAllOff", &ToggleGroup::SwitchAllOff);
    binder.Class<Slider>()
        .Setter("value", &Slider::SetValue)
        .Setter("minValue", &Slider::SetMinValue)
        .Setter("maxValue", &Slider::SetMaxValue)
        .Property("normalizedValue", &Slider::NormalizedValue, &Slider::SetNormalizedValue)
        .Field("onValueChanged", &Slider::onValueChanged);
    binder.Class<Scrollbar>()
        .Setter("value", &Scrollbar::SetValue)
        .Setter("size", &Scrollbar::SetSize)
        .Field("onValueChanged", &Scrollbar::onValueChanged);
    binder.Class<Dropdown::Option>().Constructor<>();
    binder.Class<Dropdown>()
        .Setter("value", &Dropdown::SetValue)
        .Method("AddOptions", Overload<const std::vector<std::string>&>(&Dropdown::AddOptions))
        .Method("AddOptions", Overload<const std::vector<Dropdown::Option>&>(&Dropdown::AddOptions))
        .Method("ClearOptions", &Dropdown::ClearOptions)
        .Method("Show", &Dropdown::Show)
        .Method("Hide", &Dropdown::Hide)
        .Field("onValueChanged", &Dropdown::onValueChanged);
}

void BindInputField(script::Binder& binder) {
    binder.Enum<InputField::ContentType>("InputField.ContentType");
    binder.Class<InputField>()
        .Setter("text", &InputField::SetText)
        .Setter("characterLimit", &InputField::SetCharacterLimit)
        .Setter("contentType", &InputField::SetContentType)
        .Property("isFocused", &InputField::IsFocused)
        .Method("SetTextSilently", &InputField::SetTextSilently)
        .Method("Activate", &InputField::Activate)
        .Method("Deactivate", &InputField::Deactivate)
        .Method("MoveTextEnd", &InputField::MoveTextEnd)
        .Field("onValueChanged", &InputField::onValueChanged)
        .Field("onEndEdit", &InputField::onEndEdit);
}

void BindScrolling(script::Binder& binder) {
    binder.Enum<ScrollRect::MovementType>("ScrollRect.MovementType");
    binder.Class<ScrollRect>()
        .Property("normalizedPosition", Overload<>(&ScrollRect::NormalizedPosition),
                  Overload<const Vec2&>(&ScrollRect::SetNormalizedPosition))
        .Property("velocity", &ScrollRect::Velocity, &ScrollRect::SetVelocity)
        .Method("StopMovement", &ScrollRect::StopMovement)
        .Field("onValueChanged", &ScrollRect::onValueChanged);
}

// A script gets a copy of the event.
void BindEvents(script::Binder& binder) {
    binder.Enum<UiEventKind>();
    binder.Class<UiEvent>("UiEvent")
        .Field("pointer", &UiEvent::pointer)
        .Field("position", &UiEvent::position)
        .Field("delta", &UiEvent::delta)
        .Field("pressPosition", &UiEvent::pressPosition)
        .Field("scroll", &UiEvent::scroll)
        .Field("pressed", &UiEvent::pressed)
        .Field("dragged", &UiEvent::dragged)
        .Field("isDragging", &UiEvent::isDragging)
        .Field("clickCount", &UiEvent::clickCount)
        .Property("hit", [](const UiEvent& event) { return event.hit.object; });
    binder.Class<EventTrigger>().Method(
        "Add", [](EventTrigger& trigger, UiEventKind kind, Callback<void(UiEvent&)> call) {
            trigger.entries.push_back({kind, std::move(call)});
        });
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
