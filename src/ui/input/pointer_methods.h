#pragma once
// Pointer events for components by methods that scripts can call, too: OnPointerDown(event), OnDrag(event) and so on. A
// component takes exactly the kinds that it has a method for. One with a pointer for a parameter can also be called
// without an event.
//     class Knob : public engine::Component, public PointerMethods<Knob> { ... void OnDrag(engine::UiEvent& event); };

#include "engine/script/binder.h"
#include "engine/ui/event_system.h"

template <class T>
class PointerMethods : public engine::UiEventHandler {
  public:
    void HandleEvent(engine::UiEventKind kind, engine::UiEvent& event) override {
        T& self = static_cast<T&>(*this);
        ForEach([&](engine::UiEventKind own, std::string_view, auto method) {
            if (own != kind) return;
            if constexpr (takesEvent<decltype(method)>) {
                (self.*method)(event);
            } else {
                (self.*method)(&event);
            }
        });
    }
    static void Bind(engine::script::ClassBuilder<T>& shown) {
        ForEach([&](engine::UiEventKind, std::string_view name, auto method) {
            if constexpr (takesEvent<decltype(method)>) {
                shown.Method(name, method);
            } else {
                shown.Method(name, method, static_cast<engine::UiEvent*>(nullptr));
            }
        });
    }

  protected:
    PointerMethods() : UiEventHandler({}) {
        ForEach([this](engine::UiEventKind own, std::string_view, auto) { AlsoHandle({own}); });
    }

  private:
    template <class M>
    static constexpr bool takesEvent = std::is_invocable_v<M, T&, engine::UiEvent&>;
    template <class F>
    static void ForEach(F&& call) {
#define TARN_POINTER_METHOD(kind) \
    if constexpr (requires { &T::On##kind; }) call(engine::UiEventKind::kind, "On" #kind, &T::On##kind);
        TARN_POINTER_METHOD(PointerEnter)
        TARN_POINTER_METHOD(PointerExit)
        TARN_POINTER_METHOD(PointerDown)
        TARN_POINTER_METHOD(PointerUp)
        TARN_POINTER_METHOD(PointerClick)
        TARN_POINTER_METHOD(BeginDrag)
        TARN_POINTER_METHOD(Drag)
        TARN_POINTER_METHOD(EndDrag)
        TARN_POINTER_METHOD(Drop)
#undef TARN_POINTER_METHOD
    }
};
