#pragma once
// Root of everything that can be referred to by handle: scene objects, components and assets.

#include "engine/reflect/interface_places.h"
#include "engine/reflect/type_info.h"

namespace engine {

class Object {
  public:
    using Super = void;
    static constexpr std::string_view typeName = "Object";

    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;
    virtual ~Object();

    virtual const TypeInfo& Type() const { return TypeOf<Object>(); }
    int InstanceId() const { return id_; }  // unique and stable while the object lives, never 0

    // Runs after the stored fields were filled by a load or a copy, before any other hook.
    virtual void FieldsLoaded() {}
    void FinishLoad();  // runs it; an exception that leaves it is logged

  protected:
    Object();

    // All handles test false from now on, though the memory stays until the end of the frame.
    void Retire();

  private:
    friend detail::ObjectHandle detail::HandleOf(const Object*);

    detail::ObjectHandle handle_;
    int id_;
};

// The object as a T, including derived classes and interfaces; null when it is none.
template <class T>
T* As(Object* object) {
    if constexpr (std::is_base_of_v<Object, T>) {
        return object && object->Type().IsA(TypeOf<T>()) ? static_cast<T*>(object) : nullptr;
    } else {
        if (!object) return nullptr;
        static detail::InterfacePlaces places;
        const std::ptrdiff_t place = places.Of(typeid(*object), [object] {
            T* found = dynamic_cast<T*>(object);
            return found ? reinterpret_cast<char*>(found) - reinterpret_cast<char*>(object)
                         : detail::InterfacePlaces::nowhere;
        });
        if (place == detail::InterfacePlaces::nowhere) return nullptr;
        return reinterpret_cast<T*>(reinterpret_cast<char*>(object) + place);
    }
}

// Content shared by whoever holds it through std::shared_ptr: textures, materials, templates, tables,
// timelines.
class Asset : public Object {
    TARN_TYPE(Asset, Object, "Asset")
  public:
    std::string name;  // its path in the content, used in messages

  private:
    friend class AssetBundle;
};

}  // namespace engine
