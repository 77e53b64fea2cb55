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
    static constexpr int networkFault = UPDATE_ERROR_CODE_LIST[1], diskFault = UPDATE_ERROR_CODE_LIST[2],
                         wrongFileFault = UPDATE_ERROR_CODE_LIST[3],
                         noArchiveFault = UPDATE_ERROR_CODE_LIST[4], archiveFault = UPDATE_ERROR_CODE_LIST[5];
};

}  // namespace TarnGame
