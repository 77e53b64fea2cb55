/*
 * Keeps a few integers in an array indexed by the enum's value; an index outside it is ignored on
 * write and reads as 0.
 */
#include "entity/components/attribute_com.h"

void AttributeCom::SetAttribute(AttributeType type, int value) {
    const auto index = static_cast<size_t>(type);
    if (index < attrMap.size()) attrMap[index] = value;
}

int AttributeCom::GetAttribute(AttributeType type) const {
    const auto index = static_cast<size_t>(type);
    return index < attrMap.size() ? attrMap[index] : 0;
}
