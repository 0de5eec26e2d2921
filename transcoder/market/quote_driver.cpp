#include "transcoder/market/quote_driver.h"
