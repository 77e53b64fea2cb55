/*
 * Gathers compile-time constants, two switches that can change while the program runs, and a few
 * functions whose answers depend on the environment. Everything is static, so no object is needed.
 * The Text constants are views of string literals: they need no work at start and stay valid for
 * the whole run, but a name made from a pattern has to be built as a new string. Layers adds
 * arithmetic of its own, which turns layer numbers into bit masks and combines them.
 */
#pragma once
// The client's fixed values: switches of the build, where its content lies, how files are called, limits and
// the named layers. The scripts see all of them.

#include <array>
#include <cstdint>
#include <initializer_list>
#include <set>
#include <span>
#include <string>
#include <string_view>

#include "engine/reflect/constants.h"
#include "engine/reflect/enum.h"
#include "engine/scene/routine.h"

struct GameConst {
    TARN_CONSTANTS(GameConst)
    using Text = std::string_view;

    // Switches of the build. IsDebug can be turned on at start ("--set IsDebug=true").
    static inline bool IsDebug = false;  // shows what the log holds besides errors
    // Fixed at compile time and independent of engine::Application::IsEditor(), which
    // NeedDebugPoints asks at run time.
    static constexpr bool IsEditor = false;
    static constexpr bool IsAndroid = true;
    static constexpr bool IsIphone = false;
    static constexpr bool LightTesting = false;
    static constexpr bool UseLoginV2 = true;
    static constexpr bool MD5Bundle = false;
    static constexpr bool ReloadShaderFromBundle = true;
    static constexpr bool LoadSoundFromAssetBandle = true;
    static constexpr bool usePriorityBundleQueue = true;
    static constexpr bool useUWAGOT = false;
    static constexpr bool UseLatencyLoadAsset = false;
    // Not constexpr like its neighbours, so it can change during the run; being inline, it is one
    // object for all files that include this header.
    static inline bool UpdateMode = false;

    // Whether loose files are read in place of bundles: in a desktop editor only, whatever the flag names.
    static bool LoadFromFile(std::string_view flag);
    // Holds only when the program runs in the editor and TarnGame::AppConst::DebugMode is set.
    // LoadFromFile returns this same answer, so soundFlag and mapLoadFlag can't switch it
    // separately.
    static bool NeedDebugPoints();
    static constexpr Text soundFlag = "Sound";
    static constexpr Text mapLoadFlag = "mapLoad";

    // Asset paths
    static constexpr Text staticDataAssetPath =
        "Assets/GameRoot/Config/StaticData/Prefab/StaticDataCenter.prefab";
    // Refers to the constant above, so a change of the path reaches both names.
    static constexpr Text staticDataAssetPath2 = staticDataAssetPath;
    static constexpr Text rootUICanvasAssetPath = "Assets/GameRoot/Config/Global/GameUICanvas.prefab";
    static constexpr Text rootUICanvasPrefabAssetPath =
        "Assets/GameRoot/Config/Global/GameUICanvasPrefab.prefab";
    static constexpr Text builderAssetPath = "Assets/GameRoot/Config/Builder/Builder.prefab";
    static constexpr Text shaderVariantPath =
        "Assets/GameRoot/Config/Shader/VireoShaderVariant.shadervariants";
    static constexpr Text manualVariantPath =
        "Assets/GameRoot/Config/Shader/ManualShaderVariants.shadervariants";
    // Has no closing slash, unlike SoundBankPath, so a file name can't simply be appended;
    // GameUtil::SafeCombinePath adds the separator.
    static constexpr Text videoResStreamingFilePath = "Assets/StreamingAssets/VideoRes";
    static constexpr Text videoResFilePath = "Assets/GameRoot/CutScene/Res/Video";
    static constexpr Text GuideConfigFileDir = "Assets/BundleResources/Guide";
    static constexpr Text SoundBankPath = "Assets/TempBank/";
    // Repeats SoundBankPath and SoundBankFileExt, which have to change together with it. With
    // "Main" for {0} it gives "Assets/TempBank/Main.bnk.bytes".
    static constexpr Text SoundBankFilePathFormat = "Assets/TempBank/{0}.bnk.bytes";
    // The closing slashes matter for a prefix test: without them a sibling folder such as
    // "Assets/GameRoot/SUI2" would match too.
    static constexpr Text uiStartsWith[] = {"Assets/GameRoot/SUI/", "Assets/BundleResources/"};
    static constexpr Text artsStartsSith = "Assets/GameRoot/Tarn_Arts/";
    static constexpr Text effectStartsSith = "Assets/GameRoot/Tarn_Effect/";
    static constexpr Text sceneStartsSith = "Assets/GameRoot/Tarn_Scene/";
    // Folders whose files each get a bundle of their own.
    static const std::set<std::string, std::less<>> BigFilePath;

    // Names of assets, bundles and objects
    static constexpr Text SoundBankInfoFileName = "SoundbanksInfo";
    static constexpr Text SoundDialogueLanguage = "Chinese";
    static constexpr Text mapLoaderPrefabName = "Prefab/MapLoader.prefab";
    // The filled-in part goes directly before the extension, so it has to bring its own separator:
    // "_2" gives "Prefab/MapLoader_2.prefab".
    static constexpr Text mapLoaderPrefabNameWithSurfix = "Prefab/MapLoader{0}.prefab";
    static constexpr Text mainLightPrefabName = "Prefab/SceneMainLight.prefab";
    static constexpr Text mapLoaderNavMeshPrefabName = "Prefab/MeshColliderForNavMesh.prefab";
    static constexpr Text mapLoaderNavMeshAssetName = "Prefab/MeshForNavMesh.asset";
    static constexpr Text ManifestAssetName = "AssetBundleManifest";
    static constexpr Text MaterialAndShaderBundleName = "MaterialAndShader";
    static constexpr Text luaUniBundleName = "lua";
    static constexpr Text shaderUniBundleName = "Shaders";
    static constexpr Text boneAssets = "skeleton";
    static constexpr Text attachmentPrefix = "weapon";
    static constexpr Text animatorAsset = "AnimCtrl";
    static constexpr Text materialFolderName = "Materials";
    static constexpr Text SkillDirName = "Timeline";
    static constexpr Text secondLightName = "SecondLight";
    static constexpr Text mainLightName = "Directional light realtime";
    static constexpr Text GameAppName = "Vireo";
    static constexpr Text companyName = "TarnGame";
    static constexpr Text bundleIdentifier = "com.brasswick.vireo";
    // Extends bundleIdentifier by ".dev", so a prefix test for the release identifier matches this
    // one as well; compare the whole text to tell them apart.
    static constexpr Text bundleIdentifierDev = "com.brasswick.vireo.dev";
    static constexpr Text buildDefineSymbols = "ASYNC_MODE;CROSS_PLATFORM_INPUT;MOBILE_INPUT";
    static std::string zoneFileServer();  // the setting of that name: "http://" with host and port

    // File names
    static constexpr Text bundleFileGroupName = "bundlefiles.txt";  // the bundle catalogue
    static constexpr Text bundleFileABName = "bundlefiles.assetbundle";
    static constexpr Text fileListFileName = "files.txt";   // what the update server offers
    static constexpr Text versionFileName = "version.txt";  // a VoskBuildInfo
    static constexpr Text playerConfigFile = "playconfig.lua";
    static constexpr Text chatSettingsConfigFile = "chatSettingsConfig.lua";
    static constexpr Text luaBundleListFileName = "luabundles.txt";

    // Ends of file names
    static constexpr Text mapFileExt = ".bytes";
    // Equal to mapFileExt, so the ending alone can't tell a map from another file of bytes.
    static constexpr Text bytesFileExt = ".bytes";
    // Also ends in ".bytes", as do mapNavFileExt and SoundBankFileExt. Test the longer endings
    // first, or "a.spawn.bytes" passes for a plain map.
    static constexpr Text mapSpawnFileExt = ".spawn.bytes";
    // Has no leading dot and joins the base name directly: "a" becomes "aNavMesh.bytes".
    static constexpr Text mapNavFileExt = "NavMesh.bytes";
    static constexpr Text sceneFileExt = ".scene";
    // Ends in sceneFileExt, so "aexport.scene" also passes a test for ".scene".
    static constexpr Text mapExpFileExt = "export.scene";
    static constexpr Text mapNodeFileExt = "_nodes.prefab";
    // Doesn't end in mapNodeFileExt, because "_nodes" and "Nodes" differ, so these two endings can
    // be tested in either order.
    static constexpr Text mapNodeLAFileExt = "_LANodes.prefab";
    static constexpr Text mapNodeLAExportSentinal = "LAExportSentinal";
    static constexpr Text embedFileFolderSurfix = ".fbm";
    static constexpr Text materialFileExt = ".mat";
    static constexpr Text fbxFileExt = ".fbx";
    static constexpr Text ShaderFileExt = ".shader";
    // Begins with ShaderFileExt. A search for ".shader" anywhere in a name finds these files too;
    // a test of the name's end doesn't.
    static constexpr Text ShaderVariantFileExt = ".shadervariants";
    static constexpr Text SoundBankFileExt = ".bnk.bytes";
    // Both spellings are listed because comparing string views respects case; a mixed one such as
    // ".Png" equals none of them.
    static constexpr Text SupportedTexExtension[] = {".TGA", ".tga", ".PNG", ".png"};

    // Parameters of a build; they fill the fields of its VoskBuildInfo.
    static constexpr Text buildNumberIdentifier = "buildNumber=";
    // Identifiers ending in "=" are prefixes with the value right behind them, as in
    // "svnRevision=120"; those without it, such as "devBuild", are bare words.
    static constexpr Text svnRevisionIdentifier = "svnRevision=";
    static constexpr Text P4RevisionIdentifier = "p4Revision=";
    static constexpr Text appLocNameIdentifier = "appLocName=";
    static constexpr Text developmentBuildIdentifier = "devBuild";
    static constexpr Text exportBuildIdentifier = "export";
    static constexpr Text ConfigJsonSurfixIdentifier = "configJsonSurfix=";
    static constexpr Text trailBuildIdentifier = "trail";
    static constexpr Text miniBuildIdentifier = "mini";  // also the package kind of the small first install
    // Differs from buildDefineSymbols only in the case of its first letter. This is the prefix of
    // a parameter, the other a list of symbols separated by semicolons.
    static constexpr Text BuildDefineSymbols = "defineSymbols=";
    static constexpr Text bundleIdentifierIdentifier = "bundleIdentifier=";

    // Events of spell nodes
    static constexpr Text SpellNodeEnterEvent = "onEnterEvent";
    static constexpr Text SpellNodeLeaveEvent = "onLeaveEvent";
    static constexpr Text SpellNodeCustomEvent1 = "onCustomEvent1";
    static constexpr Text SpellNodeCustomEvent2 = "onCustomEvent2";
    static constexpr Text SpellNodeCustomEvent3 = "onCustomEvent3";
    static constexpr Text SpellNodeCustomEvent4 = "onCustomEvent4";
    static constexpr Text SpellNodeCustomEvent5 = "onCustomEvent5";
    static constexpr Text SpellNodeEventTypeDoAction = "DoAction";
    static constexpr Text SpellNodeEventTypeDoEffect = "DoEffect";
    static constexpr Text SpellNodeEventTypeDoSound = "DoSound";

    // Numbers: world units and seconds
    static constexpr int maxDetourAgentCount = 256;
    // One tile is one world unit. As a float it also keeps a division of whole numbers by it from
    // being cut to an integer.
    static constexpr float unitPerTile = 1;
    static constexpr float verySmallValue = 0.05f;
    // Ground above this height lies over the start of such a ray, so a ray cast downwards can't
    // meet it.
    static constexpr float veryHigh = 400;  // from where rays look for the ground
    // Ten times a second, or every fourth frame at ExpectedFrameTime: 0.1 / 0.025 = 4.
    static constexpr float everyAISyncParamDura = 0.1f;
    static constexpr float veryBigAcceleration = 1000000;
    static constexpr float defaultLookAtDuration = 0.1f;
    static constexpr float veryBigDistance = 32;
    static constexpr float navSearchDistance = 1;
    // Corresponds to 40 frames a second: 1 / 0.025.
    static constexpr float ExpectedFrameTime = 0.025f;
    static constexpr int TeamMemberMaxNumber = 5;
    static constexpr int appearanceMaxAttachment = 4;
    static constexpr int bodyShapeNumber = 5;
    static constexpr int jobNumber = 5;

    // co_await GameConst::WaitFrame goes on at the end of the frame.
    static constexpr engine::EndOfFrame WaitFrame{};

    struct Layers {
        // Each value is a bit position in a 32-bit mask, so it has to stay within 0 to 31. The
        // numbers 3 and 6 have no name here.
        TARN_CLASS_OPEN_ENUM(Name, int32_t, Default = 0, TransparentFX = 1, IgnoreRaycast = 2, Water = 4,
                             UI = 5, TeleStudioShengBei = 7, SightRange = 8, BlockRange = 9, Ground = 10,
                             Creature = 11, EventArea = 12, Actor = 13, Item = 14, TeleStudioAvatar = 15,
                             TeleStudioTalk = 16, Soul = 17, TeleStudioSimulateScene = 18, SpellVFX = 19,
                             Hud = 20, CutScene = 21, TeleStudioTeam0 = 22, TeleStudioTeam1 = 23,
                             TeleStudioTeam2 = 24, TeleStudioTeam3 = 25, TeleStudioTeam4 = 26,
                             TeleStudioTalkCopy = 27, Ragdoll = 28, MixedLight = 29, SceneUI = 30,
                             EditNav = 31)
        static constexpr int IntLayer(Name name) { return name; }
        // Ground = 10 gives 1 << 10 = 1024. EditNav = 31 fills the sign bit, so its mask is a
        // negative int: test masks against 0 with !=, not with >. The "& 31" keeps the shift
        // within the width of the type; a value of 32 would wrap to bit 0.
        static constexpr int LayerMask(Name name) { return static_cast<int>(1u << (name & 31)); }
        // Joins the bits with OR, so order and duplicates don't matter and an empty list gives 0.
        // Ground and Actor give 1024 | 8192 = 9216.
        static constexpr int LayersMask(std::span<const Name> names) {
            int mask = 0;
            for (const Name name : names) mask |= LayerMask(name);
            return mask;
        }
        // Lets a caller write the layers in braces. The array behind the list lives until the call
        // has ended, so the span made from it is valid while it is read.
        static constexpr int LayersMask(std::initializer_list<Name> names) {
            return LayersMask(std::span(names.begin(), names.size()));
        }
    };

    struct Tags {
        TARN_CLASS_OPEN_ENUM(Name, int32_t, SubMesh = 0)
    };
    // Count has to stay last, as its value is the number of entries before it, Reserve1 included.
    // Body comes first here but second in AppearanceRefPart, so a cast between the two
    // enumerations gives the wrong part.
    TARN_CLASS_ENUM(SkinType, int32_t, Body, Face, Hair, Reserve1, Count)
    TARN_CLASS_ENUM(AppearanceRefPart, int32_t, Base, Body, Face, Hair, Count)
};
