#pragma once
// Plain objects of the command framework's scripts that are used again. Not to be confused with Vosk::ObjectPool
// (core/pool.h), which makes its objects itself.

#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "engine/base/callback.h"
#include "engine/base/console.h"
#include "engine/scene/template.h"

namespace Velder {

template <class T>
class ObjectPool {
  public:
    using Element = std::shared_ptr<T>;
    using Action = engine::Callback<void(const Element&)>;

    ObjectPool(Action actionOnGet, Action actionOnRelease)
        : m_ActionOnGet(std::move(actionOnGet)), m_ActionOnRelease(std::move(actionOnRelease)) {}

    int countAll = 0;  // for whoever makes the elements
    int CountInactive() const { return static_cast<int>(m_Stack.size()); }
    int CountActive() const { return countAll - CountInactive(); }

    // The one given back last; none when there is no idle one.
    Element Get() {
        if (m_Stack.empty()) return nullptr;
        const Element element = std::move(m_Stack.back());
        m_Stack.pop_back();
        m_ActionOnGet(element);
        return element;
    }
    void Release(const Element& element) {
        if (!m_Stack.empty() && m_Stack.back() == element) {
            engine::LogError("Internal error. Trying to destroy object that is already released to pool.");
            return;
        }
        m_ActionOnRelease(element);
        m_Stack.push_back(element);
    }

  private:
    std::vector<Element> m_Stack;
    Action m_ActionOnGet, m_ActionOnRelease;
};

}  // namespace Velder

// How a pool of scene objects is to be.
struct PoolInfo {
    static void Describe(engine::TypeBuilder<PoolInfo>& type) {
        type.Fields<&PoolInfo::poolName, &PoolInfo::prefab, &PoolInfo::poolSize, &PoolInfo::fixedSize>();
    }
    std::string poolName;
    std::shared_ptr<engine::Template> prefab;
    int poolSize = 0;
    bool fixedSize = false;
};
