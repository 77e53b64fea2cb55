#pragma once
// Brings an entity's table row into it once its record is known. Stateless; the EntityManager holds one of
// each for all entities of the kind.

class Entity;
class EntityProxy;

class ComponentStrategy {
  public:
    virtual ~ComponentStrategy() = default;
    virtual void OnStaticDataAssigned(Entity* entity) = 0;
    static void AssignLayer(EntityProxy* proxy, int layer);
};

class ComponentStrategyRole : public ComponentStrategy {
  public:
    void OnStaticDataAssigned(Entity* entity) override;
};
class ComponentStrategyNpc : public ComponentStrategy {
  public:
    void OnStaticDataAssigned(Entity* entity) override;
};
class ComponentStrategyPet : public ComponentStrategy {
  public:
    void OnStaticDataAssigned(Entity* entity) override;
};
class ComponentStrategyDoodad : public ComponentStrategy {
  public:
    void OnStaticDataAssigned(Entity* entity) override;
};
