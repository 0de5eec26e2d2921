#include "terminal/core/config/configuration.h"
