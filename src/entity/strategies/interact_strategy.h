#pragma once
// Whether the player can interact with an entity of some kind, from how far, and what that does. Stateless
// and shared.

class Entity;

class InteractStrategy {
  public:
    virtual ~InteractStrategy() = default;
    virtual bool CanInteract(Entity* entity, bool isTouch) = 0;
    virtual float InteractRange(Entity* entity) = 0;
    virtual void Interact(Entity* entity) = 0;
    virtual bool IsInteractReady(Entity* entity) { return true; }
    virtual void SetTargetShow(Entity* entity, bool flag);  // the marker of the locked target

    static float DefaultInteractRange(Entity* entity);
};

class InteractStrategyActor : public InteractStrategy {
  public:
    static constexpr int MonsterVfxId = 1;
    static constexpr int FriendVfxId = 2;

    bool CanInteract(Entity* entity, bool isTouch) override { return false; }
    float InteractRange(Entity* entity) override { return DefaultInteractRange(entity); }
    void Interact(Entity* entity) override;
    void SetTargetShow(Entity* entity, bool flag) override;

    // Loads the marker before a level is shown.
    static void Warmup();
    static bool IsWarmupFinished();
};

class InteractStrategyNpc : public InteractStrategyActor {
  public:
    bool CanInteract(Entity* entity, bool isTouch) override;
    void Interact(Entity* entity) override;
    bool IsInteractReady(Entity* entity) override;
};

class InteractStrategyRole : public InteractStrategyActor {};

class InteractStrategyDoodad : public InteractStrategy {
  public:
    bool CanInteract(Entity* entity, bool isTouch) override;
    float InteractRange(Entity* entity) override;
    void Interact(Entity* entity) override;
    bool IsInteractReady(Entity* entity) override;
    void SetTargetShow(Entity* entity, bool flag) override {}
};
