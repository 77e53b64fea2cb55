#pragma once
// Tells what has moved, changed its layer or got another component since the last look, for whoever keeps something
// that follows from it: colliders, the bounds of renderers, an index of the scene. Each has a list of its own and sees
// every change. Objects that nobody watches pay nothing.
//
//     static ChangeList<Collider> changes;              // outlives what is on it
//     changes.Watch(collider.watch_, *owner, collider); // a ChangeWatch, one for each item and list
//     changes.Take([](Collider& collider) { ... });     // before each query

#include <cstdint>
#include <vector>

namespace engine {

class SceneObject;
class Transform;

class ChangeWatch {
  public:
    ChangeWatch() = default;
    ChangeWatch(const ChangeWatch&) = delete;
    ChangeWatch& operator=(const ChangeWatch&) = delete;
    ~ChangeWatch() { End(); }

    bool IsOn() const { return transform_ != nullptr; }
    const Transform* Watched() const { return transform_; }
    void Note();  // it counts as changed, for reasons of its own
    void End();   // also comes by itself with the object

  private:
    template <class T>
    friend class ChangeList;
    friend class Transform;

    void Begin(std::vector<ChangeWatch*>& changed, const SceneObject& object, void* item);
    void* Take();

    Transform* transform_ = nullptr;
    ChangeWatch* next_ = nullptr;  // of the same transform
    std::vector<ChangeWatch*>* changed_ = nullptr;
    void* item_ = nullptr;
    uint32_t place_ = 0;  // in the list, from 1
};

template <class T>
class ChangeList {
  public:
    // `item` counts as changed at once.
    void Watch(ChangeWatch& watch, const SceneObject& object, T& item) {
        watch.Begin(changed_, object, &item);
    }

    // Calls visit(T&) once for each item whose object has changed. It may move objects, watch and end
    // watches.
    template <class F>
    void Take(F&& visit) {
        for (size_t i = 0; i < changed_.size(); ++i) {
            if (ChangeWatch* watch = changed_[i]) visit(*static_cast<T*>(watch->Take()));
        }
        changed_.clear();
    }
    bool IsEmpty() const { return changed_.empty(); }

  private:
    std::vector<ChangeWatch*> changed_;
};

}  // namespace engine
