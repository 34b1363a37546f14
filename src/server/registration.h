// The entries of the user's registry by which a host finds this library.
#pragma once

#include "platform/com/com.h"

namespace NUV_image {

// After a failure none of the entries is left.
platform::Result RegisterServer();
// With all that others have put below them. Entries that aren't there are no failure.
platform::Result UnregisterServer();

}  // namespace NUV_image
