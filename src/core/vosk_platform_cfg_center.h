/*
 * Lets callers ask any platform's centre the same questions through one base class, whose defaults
 * all mean "nothing here": a null object, no bundles, empty paths. The derived centre replaces the
 * bundle answer and both paths.
 */
#pragma once
// Where a platform finds its configuration: the base in a database, the platform's own centre in bundles.

#include <memory>
#include <string>
#include <string_view>

#include "engine/scene/component.h"

class VoskPlatformCfgCenterBase : public engine::Component {
    TARN_TYPE(VoskPlatformCfgCenterBase, engine::Component, "VoskPlatformCfgCenterBase")
  public:
    // The derived centre below doesn't override this, so it gives null there too and callers have
    // to test the result.
    virtual std::shared_ptr<engine::Object> LoadFromDatabase(std::string_view path) { return nullptr; }
    virtual bool ShouldFromBundle();
    virtual std::string PersistDataPath() { return {}; }
    virtual std::string StreamingDataPath() { return {}; }
};

class VoskPlatformCfgCenter : public VoskPlatformCfgCenterBase {
    TARN_TYPE(VoskPlatformCfgCenter, VoskPlatformCfgCenterBase, "VoskPlatformCfgCenter")
  public:
    bool ShouldFromBundle() override;
    std::string PersistDataPath() override;
    std::string StreamingDataPath() override;
};

struct CustomSetting {
    struct SettingData {
        bool needCheckTable = true;
    };
};
