/*
 * Lets scripts load an asset by its path through AssetFileLoader. Load and Release go through
 * script_loads, while the properties read the loader directly. The callback may be left out, in
 * which case an empty one is passed and the script can watch IsCompleted instead.
 */
#include "engine/script/binder.h"
#include "resources/loaders/asset_file_loader.h"
#include "resources/loaders/script_loads.h"

using Corvel::AssetFileLoader;

void BindResources(engine::script::Binder& binder) {
    binder.Class<AssetFileLoader>("Corvel.AssetFileLoader")
        .StaticMethod(
            "Load",
            [](std::string_view path, Corvel::LoaderDelgate callback) {
                return script_loads::Taken(AssetFileLoader::Load(path, std::move(callback)));
            },
            Corvel::LoaderDelgate())
        .Method("Release", [](AssetFileLoader& loader) { script_loads::Release(loader); })
        .Property("IsCompleted", [](AssetFileLoader& loader) { return loader.IsCompleted(); })
        .Property("IsSuccess", [](AssetFileLoader& loader) { return loader.IsSuccess(); })
        .Property("Progress", [](AssetFileLoader& loader) { return loader.Progress(); })
        .Property("ResultObject", [](AssetFileLoader& loader) { return loader.ResultObject(); });
}
