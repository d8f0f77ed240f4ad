// Calling people to a meeting: what the service tells those who are called, and those who call.
#pragma once

#include "data/records/record.h"

namespace app {

struct IncomingRing {
  RECORD(IncomingRing);
  FIELD(std::string, ringId);
  FIELD(std::string, publicJoinId);                 ///< the meeting's; never empty, and neither is the ring's own id
  LENIENT_FIELD(std::optional<double>, expiresAt);  ///< milliseconds since 1970
  LENIENT_FIELD(std::optional<std::string>, meetingTitle);
  LENIENT_FIELD(std::optional<std::string>, callerName);
  LENIENT_FIELD(std::optional<std::string>, kind);

  /// The service rings by itself when a meeting begins.
  bool isAutomatic() const { return kind && kind->starts_with("AUTO"); }
};

/// Somebody who is invited but isn't there.
struct RingCandidate {
  RECORD(RingCandidate);
  LENIENT_FIELD(std::optional<std::string>, canonicalId);
  LENIENT_FIELD(std::optional<std::string>, displayName);
  LENIENT_FIELD(bool, ringable, false);
  LENIENT_FIELD(std::string, reason, "RINGABLE");  ///< or why not: "GUEST", "OPTED_OUT", "RINGING", "RATE_LIMITED"
};

}  // namespace app
