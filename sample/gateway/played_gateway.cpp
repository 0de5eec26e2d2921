#include "sample/gateway/played_gateway.h"

#include "sample/day/failure.h"
#include "sample/gateway/parameter_files.h"
#include "sample/gateway/source_folder.h"
#include "sample/relay/made_records.h"
#include "sample/relay/relay_access.h"

namespace sample {

void PlayedGateway::Begin(const MadeDay& day) {
    const common::KindFile kinds = ReadKindFile("");
    Require(platform::CreateFolders(kParameterFolder), kParameterFolder);
    // Each day's files have names of their own.
    Require(platform::EmptyFolder(kParameterFolder), kParameterFolder);
    WriteParameterFiles(day, kParameterFolder);

    const GatewayAccess access = MakeGatewayAccess(kRelayFolder);
    gateway_.emplace(access);
    ConnectSource(kRelayFolder, {gateway_->Start(), access, "../"}, kinds);
    Follow(day, day.GetSecond());
}

void PlayedGateway::Follow(const MadeDay& day, int second) {
    if (second < toldSecond_ + kStepSeconds) return;
    toldSecond_ = second;
    gateway_->Follow(day, second);
    if (day.GetSecond() < kRepoCloseSecond || hasToldCloses_) return;
    WriteClosingFile(day, kParameterFolder);
    hasToldCloses_ = true;
}

}  // namespace sample
