/*
 * Finds the size of the device's notch in a map built from two parallel lists, and keeps the
 * answer once the table could be read.
 */
#include "data/irregular_screen_table.h"

#include "data/game_data.h"
#include "engine/base/text.h"
#include "engine/platform/device_info.h"
#include "engine/script/binder.h"

void IrregularScreenTable::Describe(engine::TypeBuilder<IrregularScreenTable>& type) {
    using T = IrregularScreenTable;
    type.Fields<&T::defSize, &T::models, &T::sizes>();
}

void IrregularScreenTable::Init() {
    data.clear();
    // With two models and the single size 80, the first gets 80 and the second defSize; surplus
    // sizes are ignored.
    for (size_t i = 0; i < models.size(); ++i) data.emplace(models[i], i < sizes.size() ? sizes[i] : defSize);
}

const Notch& DeviceNotch() {
    static Notch notch;
    static bool isRead = false;
    const VoskStaticDataCenter* data = isRead ? nullptr : game::Data();
    auto* table = data ? engine::As<IrregularScreenTable>(data->irregularScreenTable.Get()) : nullptr;
    if (!table) return notch;
    // Set only once the table was there: earlier calls return the unknown notch and try again,
    // later ones don't touch the data.
    isRead = true;
    table->Init();
    const auto found = table->data.find(engine::ToUpper(engine::DeviceInfo::Get().model));
    notch.isKnown = found != table->data.end();
    notch.size = notch.isKnown ? found->second : table->defSize;
    return notch;
}

void BindIrregularScreenTable(engine::script::Binder& binder) {
    binder.Class<IrregularScreenTable>()
        .Methods<&IrregularScreenTable::Init>()
        .Fields<&IrregularScreenTable::data>();
}
