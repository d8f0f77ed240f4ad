// For lists whose rows may go at any moment, as when a meeting has been deleted. The next rows then move up, and a
// press right after that was meant for the one that stood there before.
//
//   rowsAsRead_.showIn(list_, meetings, &MeetingModel::meetingUuid, meetingRow);     in the place of showItems()
#pragma once

#include <algorithm>

#include "core/utils/unseen.h"
#include "toolkit/widgets/list.h"
#include "toolkit/widgets/long_list.h"
#include "toolkit/widgets/presses.h"

namespace app {

template <class Id>
class RowsAsRead {
 public:
  template <class List, class Item, class Key, class Build>
  void showIn(List& list, const std::vector<Item>& items, Key key, Build build) {
    show(items, key);
    showItems(list, items, key, [this, key, build](const Item& item) {
      const ui::El row = build(item);
      ui::guardPresses(row, [this, id = Id(std::invoke(key, item))](const GdkEvent&) { return !isMeant(id); });
      return row;
    });
  }

  /// For lists that ask isMeant() themselves.
  template <class Item, class Key>
  void show(const std::vector<Item>& items, Key key) {
    std::vector<Id> ids;
    for (const Item& item : items) ids.push_back(std::invoke(key, item));
    if (ids == shown_) return;
    const bool isFirst = shown_.empty();  // what was there from the start is read at once
    if (!moved_) before_ = std::move(shown_);
    shown_ = std::move(ids);
    if (!isFirst) moved_.beginMove();
  }
  /// A new row counts at once: it may be just the one that the user has added.
  bool isMeant(const Id& id) const {
    const auto place = std::ranges::find(shown_, id) - shown_.begin(),
               before = std::ranges::find(before_, id) - before_.begin();
    return !moved_ || place == before || before == std::ssize(before_) || place >= std::ssize(before_);
  }

  /// To be called when the press itself lets this row go at once: people expect the next one in its place.
  void letGo(const Id& id) { std::erase(before_, id), std::erase(shown_, id); }
  /// To be called before the user gets other rows, as by a filter.
  void forget() { before_.clear(), shown_.clear(); }

 private:
  std::vector<Id> before_, shown_;
  Unseen moved_;
};

}  // namespace app
