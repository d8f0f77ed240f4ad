// Whose hand is raised in this meeting, and who was made co-host during it. Everybody is named by their identity on the
// media server.
#pragma once

#include <set>
#include <string>

#include "toolkit/state/provider.h"

namespace media {
struct Participant;
}

namespace app {

inline Provider<ValueNotifier<bool>> localHandRaisedProvider{Keep::always};
inline Provider<ValueNotifier<std::set<std::string>>> raisedHandsProvider{Keep::always};
/// Raises or lowers the user's own hand, for everybody to see. False: the realtime channel is closed, and nothing
/// changes.
bool raiseHand(bool up);
/// Only tells the others, which also works when the meeting has just been left.
bool tellHand(const std::string& meetingId, const media::Participant& self, bool up);

/// Who was made co-host during the meeting. See isEffectiveHost() for the user's own rights.
class CoHostNotifier : public StateNotifier<std::set<std::string>> {
 public:
  CoHostNotifier() : StateNotifier({}) {}
  void grant(const std::string& identity) {
    if (!identity.empty()) update([&](auto& hosts) { hosts.insert(identity); });
  }
  void revoke(const std::string& identity) {
    update([&](auto& hosts) { hosts.erase(identity); });
  }
  void clear() { set({}); }
};
inline Provider<CoHostNotifier> coHostProvider{Keep::always};

}  // namespace app
