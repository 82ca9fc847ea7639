#include "text/device_font_pool.h"

Shared<DeviceFontDrawPool> q5a_deviceFontDrawPoolInit()
{
    return make_shared_value<DeviceFontDrawPool>();
}
