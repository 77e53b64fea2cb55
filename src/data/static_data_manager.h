#pragma once
// Loads the static data asset, with all design tables, and holds its centre. The first load belongs to
// start-up: other managers wait for its progress before they read tables. The second one follows when the
// launcher has brought everything up to date; levels open after it. The tables that anybody may have read
// stay for the rest of the run, whatever is loaded later.

#include "core/i_module_initable.h"
#include "core/singleton.h"

namespace engine {
class Template;
}  // namespace engine

namespace Corvel {
class AssetFileLoader;
}

class VoskStaticDataCenter;

class StaticDataManager : public VoskSingleton<StaticDataManager>, public IModuleInitable {
    TARN_TYPE(StaticDataManager, VoskSingleton, "StaticDataManager")
  public:
    StaticDataManager();
    ~StaticDataManager() override;

    engine::Routine Init() override;
    double InitProgress() const override { return progress; }  // 0, or 1 when the first load is done

    VoskStaticDataCenter* DataCenter() const;  // null until it has loaded
    bool AllDataOk() const { return allDataOk; }

    void InitAllConfig();          // starts InitConfig
    engine::Routine InitConfig();  // the second load
    void InitGameStart() { ReleaseAssets(); }
    void InitAllTables();
    void ReleaseAssets();  // what loading needed; the centre stays

    void Destroyed() override;

  private:
    // Takes over the centre of a finished load, if there is one; false when the manager has none to offer.
    bool TakeCenter();

    engine::Ref<VoskStaticDataCenter> dataCenter;
    std::shared_ptr<Corvel::AssetFileLoader> fileLoader;
    std::vector<std::shared_ptr<engine::Template>> kept_;  // whose centres have been handed out
    bool allDataOk = false;
    double progress = 0;
};
