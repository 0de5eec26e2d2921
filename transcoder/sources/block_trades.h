// The place of the block trades in the engine. It has no source of them, which it says in the log.
#pragma once

namespace transcoder {

class CBlockTradeService {
public:
    // With a warning when section "BLOCKTRAD" of "l2mdx.ini" asks for the service.
    void Start(bool isTest);
    void Stop();

private:
    bool isStarted_ = false;
};

}  // namespace transcoder
