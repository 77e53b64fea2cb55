#pragma once
// What can be pressed or chosen in a window, and the button, the plainest of them. It shows its state by
// tinting or swapping the picture of its target graphic; a control that isn't interactable, itself or through
// a canvas group above, takes no events.

#include "engine/base/callback.h"
#include "engine/reflect/enum.h"
#include "engine/ui/event_system.h"
#include "engine/ui/graphic.h"
#include "engine/ui/sprite.h"
#include "engine/ui/stored_listener.h"

namespace engine {

class Selectable : public Component, public UiEventHandler {
    TARN_TYPE(Selectable, Component, "Selectable")
  public:
    using NeededTransform = RectTransform;
    static void Describe(TypeBuilder<Selectable>& type);

    TARN_CLASS_ENUM(Transition, uint8_t, None, ColorTint, SpriteSwap)

    struct Colors {
        static void Describe(TypeBuilder<Colors>& type);
        Color normal, highlighted{0.96f, 0.96f, 0.96f, 1}, pressed{0.78f, 0.78f, 0.78f, 1};
        Color disabled{0.78f, 0.78f, 0.78f, 0.5f};
        float fadeSeconds = 0.1f;
    };
    struct Sprites {
        static void Describe(TypeBuilder<Sprites>& type);
        std::shared_ptr<Sprite> highlighted, pressed, disabled;
    };

    Selectable();

    bool IsInteractable() const;  // its own flag and those of the groups above
    bool Interactable() const { return interactable_; }
    void SetInteractable(bool interactable);
    Graphic* TargetGraphic() const { return targetGraphic_.Get(); }
    void SetTargetGraphic(Graphic* graphic);
    Transition GetTransition() const { return transition_; }
    void SetTransition(Transition transition);
    const Colors& GetColors() const { return colors_; }
    void SetColors(const Colors& colors);
    void ShowState(bool atOnce);  // called when the groups above change their minds

    void HandleEvent(UiEventKind kind, UiEvent& event) override;
    void Enabled() override;
    void Disabled() override;
    void ParentChanged() override { ShowState(true); }

  protected:
  private:
    Ref<Graphic> targetGraphic_;
    Colors colors_;
    Sprites sprites_;
    Transition transition_ = Transition::ColorTint;
    bool interactable_ = true;
    bool isHovered_ = false, isPressed_ = false;
};

class Button : public Selectable {
    TARN_TYPE(Button, Selectable, "Button")
  public:
    static void Describe(TypeBuilder<Button>& type);
    Button();
    Event<> onClick;
    void Click();       // as a pointer would; nothing while it isn't interactable
    void RaiseClick();  // in any case
    void HandleEvent(UiEventKind kind, UiEvent& event) override;

  private:
    std::vector<StoredListener> storedClicks_;  // "onClick" of the content
};

}  // namespace engine
