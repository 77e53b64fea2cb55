#pragma once
// Packs a folder of sources into what the update server offers and the client reads:
//   Assets/**       bundles, named and laid out by the client's own rules (BundleNames), and the manifest
//                   bundle "StreamingAssets"; scripts below Assets/Lua/ go into the bundle "lua"
//   Resources/**    one bundle that comes with the program and is never updated; texts are copied
//   version.txt     gets the digest of the catalogue
//   config.json     its version gets a part that changes with the content
//   mustAddon.txt, priorityAddon.txt
//                   lines with folders or assets become the names of their bundles
//   addon.txt       isn't copied: it names the folders and assets that a small install package lacks
//   anything else   is copied
// and writes "bundlefiles.txt" and "files.txt". The same sources give the same bytes. What hasn't changed
// since the last time is neither converted nor written again. With a mistake in the sources nothing is
// written.

#include <string>
#include <vector>

struct PackOptions {
    std::string sources;
    std::string out;
    bool md5Names = false;  // bundles are named as on Android
    std::string program;    // whoever packs: another one packs everything anew
};

struct PackResult {
    std::vector<std::string> mistakes;  // one line each, beginning with the file
    size_t bundles = 0;
    size_t writtenBundles = 0;
};

PackResult Pack(const PackOptions& options);

// For PackOptions::program: another build of it may pack the same sources differently.
std::string ThisProgram();
