#pragma once
// Reports the first start on a device to the operator's data-check service, and signs what the scripts ask that service
// and the one for gift codes. The setting "dataCheckSalt", which ip_config.json may hold, too, is what both sides know
// and nobody sends. Without it there are no signatures, and the first start is reported once it is there.

#include "core/singleton.h"

class ActionRecordManager : public VoskSingleton<ActionRecordManager> {
    TARN_TYPE(ActionRecordManager, VoskSingleton, "ActionRecordManager")
  public:
    void SendActiveAction(int pid, int gid);

    // Signatures hold for today. Empty without the salt.
    static std::string GetTimeMD5With(int serverId, int roleId);
    static std::string GetMD5WithFacility(const std::string& gidStr, const std::string& pidStr);
    static std::string GetCDKMD5Sign(int ServerTime, const std::string& cdk);

    void OnSendActionUrl(const std::string& url);  // a path of the service
    // Empty without an answer. The game stands still meanwhile, so it doesn't wait for long.
    static std::string HttpGet(const std::string& Url);

    void Started() override;

  private:
    engine::Routine Request(std::string url);

    std::string originalUrl;
};
