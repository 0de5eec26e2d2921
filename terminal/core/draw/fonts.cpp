#include "terminal/core/draw/fonts.h"
