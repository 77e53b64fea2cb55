#pragma once
// Objects that are needed in large numbers during play are taken from the pool of their class and given back.
// There is one pool for each class, reached by Instance(); none frees anything, so a pointer to a pooled
// object never dangles, but it may mean another use of the same object. What outlives a frame or a load
// therefore holds a PoolRef. Main thread only.
//
// A class for SelfRecycleObjectPool derives from SelfRecyleObject and overrides OnResetImp and OnDeleteImp:
//     SkillXContext* context = SelfRecycleObjectPool<SkillXContext>::Instance()->SpawnObject();
//     context->RecycleMe();

#include <deque>
#include <stdexcept>
#include <typeinfo>
#include <vector>

#include "core/singleton.h"
#include "engine/base/callback.h"

class RenewObject {
  public:
    virtual ~RenewObject() = default;
    virtual void Reset() = 0;     // when it is handed out
    virtual void OnDelete() = 0;  // when it is given back

    // Grows when the object is handed out again and when it is given back: odd while it lies in a pool. Scripts watch it.
    const uint32_t& Generation() const { return generation_; }
    bool IsPooled() const { return generation_ & 1; }

  private:
    template <class T>
    friend class PoolStack;
    uint32_t generation_ = 0;
};

// A pooled object in the use that it had when this was made; null once it has gone back.
template <class T>
class PoolRef {
  public:
    PoolRef() = default;
    PoolRef(T* object) : object_(object), generation_(object ? object->Generation() : 0) {}

    T* Get() const {
        return object_ && object_->Generation() == generation_ && !object_->IsPooled() ? object_ : nullptr;
    }
    explicit operator bool() const { return Get() != nullptr; }
    T* operator->() const { return Get(); }
    friend bool operator==(const PoolRef& a, const PoolRef& b) { return a.Get() == b.Get(); }

  private:
    T* object_ = nullptr;
    uint32_t generation_ = 0;
};

template <class Signature>
struct PoolTarget;

template <class R, class... Args>
struct PoolTarget<R(Args...)> {
    template <class T, class M>
    struct Method final : engine::Callback<R(Args...)>::Target {
        Method(T* o, M m) : object(o), method(m) {}
        R Invoke(Args... args) override { return (object.Get()->*method)(std::forward<Args>(args)...); }
        bool IsAlive() const override { return static_cast<bool>(object); }
        bool Equals(const typename engine::Callback<R(Args...)>::Target& other) const override {
            const auto* same = dynamic_cast<const Method*>(&other);
            return same && same->object == object && same->method == method;
        }
        PoolRef<T> object;
        M method;
    };
};

// A callback to a method of a pooled object, in the use that the object has now.
template <class Signature, class T, class M>
engine::Callback<Signature> PoolCallback(T* object, M method) {
    return engine::Callback<Signature>(
        std::make_shared<typename PoolTarget<Signature>::template Method<T, M>>(object, method));
}

std::string ReadableName(const std::type_info& type);  // of the class, for the log
void LogGivenBackTwice(const std::type_info& type);

// The idle objects of a class, the one given back last on top.
template <class T>
class PoolStack {
  public:
    explicit PoolStack(size_t room = 0) { idle_.reserve(room); }

    T* New() {
        T* object;
        if (idle_.empty()) {
            object = &made_.emplace_back();
        } else {
            object = idle_.back();
            idle_.pop_back();
            ++object->generation_;
        }
        object->Reset();
        return object;
    }

    // Also takes an object that was made elsewhere, which then has to live as long as the pool.
    void Delete(T* object) {
        if (object->IsPooled()) {
            LogGivenBackTwice(typeid(*object));
            return;
        }
        ++object->generation_;
        static_cast<RenewObject*>(object)->OnDelete();
        idle_.push_back(object);
    }

    size_t IdleCount() const { return idle_.size(); }

  private:
    std::vector<T*> idle_;
    std::deque<T> made_;  // those that this pool has made, idle or not
};

namespace Vosk {

template <class T>
class ObjectPool : public VoskSlimSingleton<ObjectPool<T>> {
  public:
    T* New() { return m_objectStack.New(); }
    void Delete(T* t) { m_objectStack.Delete(t); }

  private:
    PoolStack<T> m_objectStack;
};

}  // namespace Vosk

class SelfRecyleObject;

class RecycleObjectPoolInterface {
  public:
    virtual ~RecycleObjectPoolInterface() = default;
    virtual void RecycleObject(SelfRecyleObject* o) = 0;
};

class SelfRecyleObject : public RenewObject {
  public:
    void Reset() final { OnResetImp(); }
    void OnDelete() final {
        ownerPool = nullptr;
        OnDeleteImp();
    }
    virtual void OnResetImp() {}
    virtual void OnDeleteImp() {}

    // True while no pool has handed it out: it went back, or was never taken from one.
    bool IsDeleted() const { return !ownerPool; }
    void AssignOwnerPool(RecycleObjectPoolInterface* pool) { ownerPool = pool; }
    void RecycleMe() {
        if (ownerPool) ownerPool->RecycleObject(this);
    }

  private:
    RecycleObjectPoolInterface* ownerPool = nullptr;
};

template <class T>
class SelfRecycleObjectPool : public VoskSlimSingleton<SelfRecycleObjectPool<T>>,
                              public RecycleObjectPoolInterface {
  public:
    T* SpawnObject() {
        T* object = New();
        object->AssignOwnerPool(this);
        return object;
    }
    // `o` is a T, since only this pool names itself as its owner.
    void RecycleObject(SelfRecyleObject* o) override { Delete(static_cast<T*>(o)); }
    int ReportSize() const { return static_cast<int>(m_objectStack.IdleCount()); }

    T* New() { return m_objectStack.New(); }  // without an owner: it comes back by Delete only
    void Delete(T* t) { m_objectStack.Delete(t); }

  private:
    PoolStack<T> m_objectStack{50};
};

// For the data's look-ups, in which a repeated key is a broken invariant.
template <class TKey, class TValue>
struct SafeDictionaryOperator {
    template <class Map>
    static void Add(Map& dictionary, const TKey& key, TValue value) {
        if (!dictionary.Add(key, std::move(value))) throw std::invalid_argument("The key is there already");
    }
};

template <class T>
struct SafeListOperator {
    template <class List>
    static void Add(List& list, T value) {
        list.push_back(std::move(value));
    }
};
