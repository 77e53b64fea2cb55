/*
 * Looks a device model up in the list from front to back; the whole name must match, capitals
 * included, and an empty list holds no model.
 */
#include "ui/window/adapter_phone_type.h"

#include <algorithm>

#include "engine/script/binder.h"

void AdapterPhoneType::Describe(engine::TypeBuilder<AdapterPhoneType>& type) {
    type.Fields<&AdapterPhoneType::phoneTypeList>();
}

bool AdapterPhoneType::CheckIsInAdapterList(std::string_view model) const {
    return std::find(phoneTypeList.begin(), phoneTypeList.end(), model) != phoneTypeList.end();
}

void BindAdapterPhoneType(engine::script::Binder& binder) {
    binder.Class<AdapterPhoneType>().Methods<&AdapterPhoneType::CheckIsInAdapterList>();
}
