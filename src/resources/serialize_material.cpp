/*
 * Registers the fields of the material and property records with the engine's reflection, so that
 * they can be handled by name.
 */
#include "resources/serialize_material.h"

void ZSerializeMaterialProperty::Describe(engine::TypeBuilder<ZSerializeMaterialProperty>& type) {
    using T = ZSerializeMaterialProperty;
    type.Fields<&T::Type, &T::PropName, &T::PropValue>();
}

void ZSerializeMaterial::Describe(engine::TypeBuilder<ZSerializeMaterial>& type) {
    using T = ZSerializeMaterial;
    type.Fields<&T::MaterialName, &T::ShaderName, &T::ShaderPath, &T::Props>();
}
