// A meeting's whiteboard as one client knows it. Whatever the order in which the others' operations arrive, and
// however often, all boards come to show the same marks:
// - What was erased stays erased, also if it comes only afterwards.
// - A clear takes away what belongs to older epochs, and nothing else.
//
//   WbBoard board;
//   const bool mayAll = isModerator(*sender, coHosts);
//   if (board.apply(op, mayAll ? WbRights::all : WbRights::own)) show(board.marks());
#pragma once

#include <memory>
#include <set>
#include <unordered_map>

#include "data/models/whiteboard_ops.h"

namespace app {

/// Marks never change, so that boards, pictures and lists can share them, and comparing pointers shows what is new.
using WbMark = std::shared_ptr<const WbOp>;

/// Everybody may erase their own marks; hosts and co-hosts any, and they alone clear the board.
enum class WbRights { own, all };

class WbBoard {
 public:
  /// Whether it has changed what is seen. What comes twice, too late or without the right to do it, has no effect.
  bool apply(WbOp op, WbRights rights);
  /// Removes the marks of older epochs. Whether there were any.
  bool advanceTo(std::int64_t epoch);
  /// Takes over what another board has, and what it has erased or cleared. Whether that has changed what is seen.
  bool add(const WbBoard& other);

  /// The oldest first, as they came.
  const std::vector<WbMark>& marks() const { return marks_; }
  std::int64_t epoch() const { return epoch_; }
  /// For a WbClear that takes away all that is there now.
  std::int64_t nextEpoch() const;
  bool hasErased(const std::string& id) const { return erased_.contains(id); }
  /// Whether the mark is there, or was erased.
  bool knows(const std::string& id) const { return byId_.contains(id) || hasErased(id); }
  /// Whether the operation has already had its effect here.
  bool includes(const WbOp& op) const;
  /// The latest mark by that author; null if there is none.
  WbMark lastBy(const std::string& author) const;

  /// {v, epoch, ops}: the marks, and at the end one operation that erases all that was erased.
  Value toJson() const;
  /// Leaves out what is damaged.
  static WbBoard fromJson(const Value& json);

 private:
  bool place(const WbMark& mark);
  bool erase(const std::vector<std::string>& ids, const std::string& by, WbRights rights);

  std::int64_t epoch_ = 0;
  std::vector<WbMark> marks_;
  std::unordered_map<std::string, WbMark> byId_;
  std::set<std::string> erased_;
  /// Marks that somebody erased before they arrived, and who that was: it counts if the mark turns out to be their own.
  std::set<std::pair<std::string, std::string>> claimed_;
};

}  // namespace app
