#pragma once
// The folder of the player's data that updates fill. What is there goes before what came with the program. It
// begins with a copy of the packaged texts; its "config.json" comes last and tells that it is whole, and of
// which version. While "files.tmp" lies there, an update isn't finished or something is damaged, and the next
// start compares every file with the server's list. Files on their way are called "X.tarn".

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/routine.h"
#include "launcher/file_list.h"
#include "launcher/launcher_records.h"

namespace TarnGame::Launcher {

class UpdateFolder {
  public:
    static constexpr std::string_view configName = "config.json";

    UpdateFolder() = default;
    explicit UpdateFolder(std::string path) : path_(std::move(path)) {}  // with a "/" at the end

    const std::string& Path() const { return path_; }
    std::string PathOf(std::string_view name) const { return path_ + std::string(name); }
    static std::string TemporaryPath(const std::string& path) { return path + ".tarn"; }

    void Prepare() const;      // makes it, and deletes what a killed run was about to write
    engine::Routine Build();   // anew from the package, without a configuration
    void CopyMissing() const;  // the packaged lists, where an update has brought none

    // None when it is missing, cut off or of no version. It isn't written while the folder isn't whole.
    std::optional<GameConfig> ReadConfig() const;
    void WriteConfig(const GameConfig& config) const;

    // An update begins with the arrival of its list, and ends when all that it names is there.
    void Begin(std::string_view list) const;
    void End();
    bool IsUnfinished() const;
    void NoteDamage(std::string_view path) const;  // of any file; counts when it lies in here

    // What has to be fetched of the list. Deletes what other updates have left on its way.
    engine::RoutineOf<std::vector<DownFileData>> Compare(std::vector<ListedFile> list,
                                                         InstalledFiles installed) const;
    // Whether the game can start with what is there. Before it does, replaced bundles are deleted; afterwards
    // it may still open them.
    engine::RoutineOf<bool> Check(bool isGameRunning) const;

    // Deletes files where the way to `name` needs folders, and a folder where it arrives; any thread.
    void MakeWayFor(const std::string& name) const;
    // All that have arrived. An update doesn't make up for the bundles that a smaller package still lacks, so
    // its configuration keeps what `current` says of them.
    bool Install(const std::vector<DownFileData>& files, const GameConfig& current) const;

  private:
    std::string path_;
    bool isWhole_ = true;
};

}  // namespace TarnGame::Launcher
