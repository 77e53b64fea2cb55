#pragma once
// Brings what the player does to the character that he controls: the joystick's direction, targets, skill keys,
// places on the area map.

#include "core/pool.h"
#include "core/singleton.h"
#include "engine/platform/input.h"

namespace engine {
class Collider;
}
class Actor;
class ActorProxy;

class InputManager : public VoskSingleton<InputManager> {
    TARN_TYPE(InputManager, VoskSingleton, "InputManager")
  public:
    engine::Vec3 touchLocationInMap{0};  // the ground that was tapped last
    bool fixedTouchPosition = false;     // the joystick doesn't come to the finger
    bool isAreaMapClick = false;
    bool IsDragging = false;
    bool preparingSkill = false;  // a skill's button or key is down

    Actor* ControllingActor() const;
    void SetControllingActor(Actor* actor);
    bool IsControllingProxy(const ActorProxy* proxy) const;

    void RestrictDir(bool on, engine::Vec3 dir);  // moves only along that line
    engine::Vec3 RestrictingDir() const { return restrictingDir; }
    bool Restricting() const { return restricting; }

    void UpdateDragging(engine::Vec3 vec);  // of the joystick: x to the right, y up
    void MoveTo(engine::Vec3 dest);
    bool SelectTarget(const engine::Collider* collider);

    void OnSkillBtnDown(int skillId, int slot) { preparingSkill = true; }
    void OnSkillBtnUp(int skillId, bool cancelled);
    void ResetSkillBtnClickState() { preparingSkill = false; }
    bool CanUseBoardToControl() const;

    void Started() override;
    void Update() override;

  private:
    void OnKeyBoardClick(engine::Key key, bool isDown);

    PoolRef<Actor> controllingActor;
    engine::Vec3 restrictingDir{0};
    bool restricting = false;
};
