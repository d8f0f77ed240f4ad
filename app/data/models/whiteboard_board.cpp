/*
 * Keeps the marks of a whiteboard so that the order and repetition of operations don't matter.
 * Clears go to advanceTo, erasures to erase, and everything else to place, which refuses marks
 * that are outdated, too far ahead or already known. marks_ holds the drawing order and byId_ the
 * same marks for lookup, so both must change together; erased_ remembers ids for good.
 */
#include "data/models/whiteboard_board.h"

#include <algorithm>
#include <ranges>

namespace app {

/// A mark may arrive before the clear that it was drawn after, and is then ahead of this board's epoch. Nobody is
/// further ahead than this; a mark that is could never be cleared.
constexpr std::int64_t kMostClearsAhead = 1000;

bool WbBoard::apply(WbOp op, WbRights rights) {
  if (op.as<WbClear>()) return rights == WbRights::all && advanceTo(op.epoch);
  if (const auto* erasing = op.as<WbErase>()) return erase(erasing->ids, op.by, rights);
  return place(std::make_shared<const WbOp>(std::move(op)));
}

bool WbBoard::advanceTo(std::int64_t epoch) {
  if (epoch <= epoch_) return false;
  epoch_ = std::min(epoch, kLastWbEpoch);
  std::erase_if(byId_, [&](const auto& entry) { return entry.second->epoch < epoch_; });
  return std::erase_if(marks_, [&](const WbMark& mark) { return mark->epoch < epoch_; }) > 0;
}

std::int64_t WbBoard::nextEpoch() const {
  std::int64_t latest = epoch_;
  // Marks may be ahead of the board. At epoch 2 with a mark of epoch 5, only a clear to 6 removes
  // everything.
  for (const WbMark& mark : marks_) latest = std::max(latest, mark->epoch);
  return latest + 1;
}

bool WbBoard::includes(const WbOp& op) const {
  if (op.epoch < epoch_) return true;
  if (op.as<WbClear>()) return op.epoch == epoch_;
  if (const auto* erasing = op.as<WbErase>())
    return std::ranges::all_of(erasing->ids, [this](const std::string& id) { return hasErased(id); });
  return knows(op.id);
}

bool WbBoard::add(const WbBoard& other) {
  bool changed = advanceTo(other.epoch_);
  // Must come before the marks are placed, so that place refuses those erased here. The other
  // board has already checked the rights.
  changed |= erase({other.erased_.begin(), other.erased_.end()}, "", WbRights::all);
  for (const WbMark& mark : other.marks_) changed |= place(mark);
  return changed;
}

WbMark WbBoard::lastBy(const std::string& author) const {
  for (const WbMark& mark : marks_ | std::views::reverse) {
    if (mark->by == author) return mark;
  }
  return nullptr;
}

bool WbBoard::place(const WbMark& mark) {
  if (mark->epoch < epoch_ || mark->epoch > epoch_ + kMostClearsAhead) return false;
  if (knows(mark->id)) return false;
  // Only a claim by the mark's own author counts; one by somebody else has no effect.
  if (claimed_.erase({mark->id, mark->by}) > 0) {
    erased_.insert(mark->id);
    return false;
  }
  marks_.push_back(mark);
  byId_.emplace(mark->id, mark);
  return true;
}

bool WbBoard::erase(const std::vector<std::string>& ids, const std::string& by, WbRights rights) {
  bool changed = false;
  for (const std::string& id : ids) {
    const auto found = byId_.find(id);
    const bool isThere = found != byId_.end();
    if (rights == WbRights::all || (isThere && found->second->by == by)) {
      // Noted even if the mark isn't there yet, so that it is refused when it comes.
      erased_.insert(id);
      if (isThere) byId_.erase(found);
      changed |= isThere;
    } else if (!isThere && !erased_.contains(id)) {
      claimed_.emplace(id, by);
    }
  }
  if (changed) std::erase_if(marks_, [&](const WbMark& mark) { return !byId_.contains(mark->id); });
  return changed;
}

Value WbBoard::toJson() const {
  ValueList ops;
  ops.reserve(marks_.size() + 1);
  for (const WbMark& mark : marks_) ops.push_back(mark->toJson());
  if (!erased_.empty()) {
    // The id is a filler, needed because WbOp::fromJson rejects an empty one.
    ops.push_back(WbOp{.id = "erased", .epoch = epoch_, .what = WbErase{{erased_.begin(), erased_.end()}}}.toJson());
  }
  return ValueMap{{"v", 1}, {"epoch", epoch_}, {"ops", std::move(ops)}};
}

WbBoard WbBoard::fromJson(const Value& json) {
  WbBoard board;
  // Comes before the marks: on a board still at epoch 0, place would refuse those of epoch 5000 as
  // too far ahead.
  if (const auto* epoch = json.get<std::int64_t>("epoch")) board.advanceTo(*epoch);
  const auto* ops = json.get<ValueList>("ops");
  if (!ops) return board;
  for (const Value& item : *ops) {
    if (auto op = WbOp::fromJson(item); op && !op->as<WbClear>()) board.apply(std::move(*op), WbRights::all);
  }
  return board;
}

}  // namespace app
