#include "transcoder/sources/readers/record_cursor.h"
