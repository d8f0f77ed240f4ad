// Keeps small what the program takes from the system, for those who have it open all day. Some sixty
// threads of a meeting would each get an arena of malloc's own, where freed memory stays for good:
// after ten meetings 400 MB, of which 20 are in use.
#pragma once

namespace media {

/// To be called before the program has threads: what they have by then stays.
void keepMemoryTogether();
/// To be called when a meeting is left: some seconds later everything has let go of it. Main thread.
void giveMemoryBackSoon();

}  // namespace media
