// Sound can't wait: when a busy machine keeps the threads that carry it from running, there are
// gaps, and the buffers on the way grow until everybody is heard a second late.
#pragma once

namespace media {

/// Lets them go before everything else, as sound servers do. To be called when a device has begun
/// to deliver or to play, and when somebody is to be heard. Main thread.
void letSoundGoFirst();

}  // namespace media
