// Keeps the program's memory small, for people who have it open all day. Some sixty threads of a meeting would each get
// an arena of malloc's own, where freed memory stays for good: after ten meetings 400 MB, of which 20 are in use.
#pragma once

namespace media {

/// To be called before the program has threads: arenas that exist by then stay.
void keepMemoryTogether();
/// To be called when a meeting is left. Waits some seconds, until everything has let go of its memory. Main thread.
void giveMemoryBackSoon();

}  // namespace media
