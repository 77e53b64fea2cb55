#pragma once
// Through this a window's script listens to its buttons, lists and fields. It plays their sounds, drops double clicks,
// and lets go of everything when the window is torn down:
//     self.uiEventRegister:AddClick(self.btnClose, function(button) ... end)
// One function a control: a second one for the same control is reported and never called. Widgets with events of their
// own add their operations through AddListener.

#include <map>

#include "engine/script/handles.h"
#include "engine/ui/dropdown.h"
#include "engine/ui/input_field.h"
#include "engine/ui/scroll_rect.h"
#include "engine/ui/slider.h"
#include "engine/ui/toggle.h"
#include "launcher/platform/web_page.h"
#include "ui/window/ui_controller.h"

class CustomToggleA;
class CustomToggleGroupA;
class UIAnimatorBridge;
class UISoundRegister;

class LuaEventsRegister : public engine::Component, public Corvel::UI::UIControllerMate {
    TARN_TYPE(LuaEventsRegister, engine::Component, "LuaEventsRegister")
  public:
    static void Describe(engine::TypeBuilder<LuaEventsRegister>& type);
    using Function = engine::script::Function;
    static constexpr float MIN_CLICK_DURA = 0.2f;  // seconds between two clicks, on whatever window

    void AddClick(engine::Button& button, const Function& function);
    void AddRawClick(engine::Button& button, const Function& function);
    void AddAttachClick(engine::Button& button, const Function& function);  // several may be attached
    void AddToggleClick(engine::Toggle& toggle, const Function& function);
    void AddToggleAClick(CustomToggleA& toggle, const Function& function);
    void AddDropDownClick(engine::Dropdown& dropdown, const Function& function);
    void AddEditChange(engine::InputField& field, const Function& function);
    void AddEditEnd(engine::InputField& field, const Function& function);
    void AddSliderChange(engine::Slider& slider, const Function& function);
    void AddScrollValueChange(engine::ScrollRect& view, const Function& function);
    void AddToggleGroupAChange(CustomToggleGroupA& group, const Function& function);
    void AddAnimatorStateChange(UIAnimatorBridge& bridge, const Function& function);

    void RemoveClickEvents(engine::Button& button);
    void RemoveToggleEvents(engine::Toggle& toggle);
    void RemoveToggleAEvents(CustomToggleA& toggle);
    void RemoveDropDownClickEvent(engine::Dropdown& dropdown);
    void RemoveEditChangeEvents(engine::InputField& field);
    void RemoveEditEndEvent(engine::InputField& field);
    void RemoveScrollValueChangeEevnt(engine::ScrollRect& view);
    void RemoveAllEvents();
    void OnUIControllerUninit() override;  // gestures, too

    void SetSoundRegister(UISoundRegister* sounds);

    // Gestures anywhere on the screen: function(direction, way, isReleased), while the finger is down and at its end.
    void AddSlideEvent(const Function& function);
    void StartSlideEvent() { runeSliderEvent = true; }
    void StopSlideEvent() { runeSliderEvent = false; }

    // One web page over the window. `opened` gets whether it has loaded, `closed` comes when it goes.
    void OpenUrl(engine::SceneObject& parent, const std::string& url, float x, float y, float w, float h,
                 const Function& opened, const Function& closed);
    void CloseUrl() { page_.Close(); }
    bool UrlIsOpen() const { return page_.IsOpen(); }
    bool UrlGoBack();  // closes it on its first page
    bool UrlGoForward();
    bool UrlReload();

    // --- For the operations of further widgets

    void AddFunction(engine::Component& widget, const Function& function);
    void RemoveFunction(int32_t id);
    void RemoveEvent(const engine::Component& widget);  // when it listens to no other event of the widget
    // The first listener for an event stays until it is removed.
    template <class... Args, class F>
    void AddListener(engine::Component& widget, engine::Event<Args...>& event, F listener);
    template <class... Args>
    void RemoveListener(engine::Event<Args...>& event);
    static void PlayClick();

    void Update() override;
    void Disabled() override;
    void Destroyed() override;

  private:
    enum slideVector { nullVector, up, down, left, right };

    // The listener that this register has added to an event.
    struct Listening {
        virtual ~Listening() = default;
        virtual void End() = 0;
        engine::Ref<engine::Component> widget;  // its event ends with it
    };
    template <class... Args>
    struct ListeningTo;

    void Listen(engine::Button& button, const Function& function, int32_t sound);
    bool TakeClick();
    void TellSlide(bool isReleased);

    std::map<int32_t, Function> events;                     // by the widget's instance id
    std::map<int32_t, std::vector<Function>> attachEvents;  // likewise
    static inline double lastCallClickTime = 0;
    engine::Ref<UISoundRegister> soundRegister;
    std::vector<std::pair<engine::Ref<engine::Button>, engine::Vec3>> caredScaleButton;
    std::vector<std::pair<const void*, std::unique_ptr<Listening>>> listenerActions;  // by event

    std::vector<Function> sliderFuncs;
    bool runeSliderEvent = false;
    engine::Vec2 st{0, 0};
    float timer = 0, offsetTime = 0;  // seconds between two reports while the finger is down
    bool onDown = false;

    WebPage page_{this};
};

// Marks a widget for which scripts have registered twice.
class NoTransformMesh : public engine::Component {
    TARN_TYPE(NoTransformMesh, engine::Component, "NoTransformMesh")
};

template <class... Args>
struct LuaEventsRegister::ListeningTo final : Listening {
    ListeningTo(engine::Event<Args...>& e, typename engine::Event<Args...>::Listener l)
        : event(e), listener(std::move(l)) {}
    void End() override {
        if (widget) event.Remove(listener);
    }
    engine::Event<Args...>& event;
    typename engine::Event<Args...>::Listener listener;
};

template <class... Args, class F>
void LuaEventsRegister::AddListener(engine::Component& widget, engine::Event<Args...>& event, F listener) {
    std::erase_if(listenerActions, [](const auto& entry) { return !entry.second->widget; });
    for (const auto& [known, listening] : listenerActions) {
        if (known == &event) return;
    }
    auto added = std::make_unique<ListeningTo<Args...>>(
        event, typename engine::Event<Args...>::Listener(std::move(listener)));
    added->widget = &widget;
    event.Add(added->listener);
    listenerActions.emplace_back(&event, std::move(added));
}

template <class... Args>
void LuaEventsRegister::RemoveListener(engine::Event<Args...>& event) {
    std::erase_if(listenerActions, [&](const auto& entry) {
        if (entry.first != &event) return false;
        entry.second->End();
        return true;
    });
}
