#pragma once
// Makes bundles out of their sources, on all cores. What hasn't changed since the last time stays as it is; a new bundle waits
// beside the others until somebody gives it its name, or goes with the maker.

#include <map>
#include <memory>

#include "pack/pack_record.h"

// One bundle on its way: what goes in, and what came out.
struct Bundle {
    std::string originalName;
    std::vector<std::unique_ptr<Conversion>> conversions;
    PackedBundleRecord record;
    std::string fresh;                  // where a new one waits for its name
    std::vector<std::string> mistakes;  // besides those of its conversions
    bool isAddon = false;
};
using Bundles = std::map<std::string, Bundle>;  // by name

class BundleMaker {
  public:
    BundleMaker(const std::string& folder, const PackRecord& last);  // which must outlive it
    ~BundleMaker() { DeleteFresh(); }
    BundleMaker(const BundleMaker&) = delete;

    void Make(Bundles& bundles) const;

  private:
    using Conversions = std::vector<const Conversion*>;

    void Make(Bundle& bundle) const;
    bool TakeOver(const PackedBundleRecord& last, Bundle& bundle) const;
    bool TakeLastBake(const PackedBundleRecord& last, Conversion& conversion) const;
    void KeepFresh(Bundle& bundle, const std::vector<uint8_t>& bytes, const std::string& source) const;
    void DeleteFresh() const;
    std::string Out(std::string_view name) const;
    static std::string SeenOf(const Conversions& conversions, const std::vector<std::string>& others);

    const std::string folder_;
    engine::HashMap<std::string, const PackedBundleRecord*> last_;  // by name
};
