#pragma once
// Base component of the loader framework and of the UI controllers: it tells when it is destroyed and when
// the application quits.

#include "engine/base/callback.h"
#include "engine/scene/component.h"

namespace Corvel {

class ZBehaviour : public engine::Component {
    TARN_TYPE(ZBehaviour, engine::Component, "Corvel.ZBehaviour")
  public:
    bool IsDestroyed() const { return isDestroyed_; }
    engine::Event<ZBehaviour*> DestroyEvent;
    static engine::Event<ZBehaviour*> StaticDestroyEvent;

    static bool IsApplicationQuited() { return _isApplicationQuited; }
    static void BeginAnew() { _isApplicationQuited = false; }  // with another first scene
    static engine::Event<> ApplicationQuitEvent;

    virtual float TimeScale() const { return _TimeScale; }
    virtual void SetTimeScale(float scale) { _TimeScale = scale; }

    // Destroy the whole object, at once or later, or this component alone. Nothing happens while the
    // application quits.
    virtual void Delete() { Delete(0); }
    virtual void Delete(float delay);
    virtual void DeleteSelf() { Destroy(); }

    void Destroyed() override;
    void Quitting() override;

  private:
    static inline bool _isApplicationQuited = false;
    float _TimeScale = 1;
    bool isDestroyed_ = false;
};

}  // namespace Corvel
