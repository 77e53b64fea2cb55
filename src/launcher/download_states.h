#pragma once
// The steps of a download as numbers, which the scripts know, too.

namespace TarnGame {

struct DownloadStates {
    static constexpr int UPDATE_STATE_START_DOWNLOAD = 10000;
    static constexpr int UPDATE_STATE_DOWNLOADING = 20000;
    static constexpr int UPDATE_STATE_MD5_DOWNLOADED = 29000;  // all is there and gets checked
    static constexpr int UPDATE_STATE_FINISH_DOWNLOAD = 30000;
    static constexpr int UPDATE_STATE_START_UNCMP = 40000;
    static constexpr int UPDATE_STATE_UNCMPING = 50000;  // there is nothing to unpack
    static constexpr int UPDATE_STATE_FINISH_UNCMP = 60000;
    static constexpr int UPDATE_STATE_DOWNLOAD_NETERROR = -10000;
    static constexpr int UPDATE_STATE_UMCMPERROR = -20000;  // likewise
    static constexpr int UPDATE_ERROR_CODE_LIST[] = {0, 1, 2, 3, 4, 5, 6, 7};
    // Those that something goes by. With a wrong file on the server, or none, more tries would change nothing.
    static constexpr int networkFault = 1, diskFault = 2, wrongFileFault = 3;
    static constexpr int noArchiveFault = 4, archiveFault = 5;
};

}  // namespace TarnGame
