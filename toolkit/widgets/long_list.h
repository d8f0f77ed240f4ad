// A list of any length, of which only the rows near the visible part exist as widgets.
//
//   auto* messages = new LongList(LongList::Opens::atEnd);
//   setRoot(scroll(messages->root()));
//   watch(root(), chat, [=](const Chat& chat) {
//     showItems(*messages, chat.messages, &Message::id, [](const Message& m) { return make<MessageRow>(m); });
//   });
#pragma once

#include <concepts>
#include <deque>
#include <functional>
#include <string_view>

#include "toolkit/widgets/component.h"
#include "toolkit/widgets/list_row.h"

namespace ui {

/// Stands in a scroll(), alone or among other things, and takes rows of any height.
///
/// - What the user sees stays where it is while rows above it come, go or change their height. New rows at the end at
///   which the list opens scroll into view only if the user is at that end.
/// - A row keeps its widget while it is near and its item stays equal. While it has the keyboard, or a
///   field to type in, it keeps it everywhere.
/// - Up, Down, Page Up, Page Down, Home and End go from row to row, Tab through the row's own controls and
///   then out of the list.
/// - Screen readers hear how many rows there are, and reach them all. They read out a row's texts, or the
///   label() of what was built for it.
class LongList : public Custom, RowSource {
 public:
  enum class Opens { atStart, atEnd };
  explicit LongList(Opens opens = Opens::atStart);

  /// The visible rows, by their place among the items: to know what has been read.
  struct InSight {
    int first = 0, last = -1, count = 0;
    bool atEnd = false;  // the last row is there to its end
    bool operator==(const InSight&) const = default;
  };
  std::shared_ptr<app::ValueNotifier<InSight>> inSight() const { return inSight_; }

  void scrollToEnd();  // and stays there until the user scrolls
  /// To be called before a row grows because the user reads on in it: its top then stays where it is. Does nothing if
  /// this is in no list.
  static void holdRowAround(GtkWidget* inside);

  template <class Item, class Key, class Build>
  friend void showItems(LongList& list, std::vector<Item> items, Key key, Build build);

 private:
  using Id = std::size_t;
  struct Row {
    Id id = 0;
    int height = -1;  // when it was last measured; -1: never
    El widget = nullptr;
  };
  /// The visible part, measured from where the list begins.
  struct View {
    int top = 0, height = 0;
    int bottom() const { return top + height; }
    bool operator==(const View&) const = default;
  };
  /// What stays in its place when heights change.
  struct Hold {
    enum { start, item, end, aim } what = start;
    int index = 0;  // of the row
    int gap = 0;    // item: from the view's top to the row. aim: 0 puts the row at the top, 100 at the bottom
  };

  template <class Key>
  static Id idOf(const Key& key) {
    if constexpr (std::convertible_to<const Key&, std::string_view>) {
      return std::hash<std::string_view>()(key);
    } else if constexpr (std::integral<Key>) {
      return Id(key);
    } else {
      return std::hash<Key>()(key);
    }
  }
  /// `same`: whether the item at one place before is equal to that at another place now.
  void show(const std::vector<Id>& ids, const std::function<bool(int before, int now)>& same,
            std::function<El(int)> build);
  void sumUp();
  void learn();
  int at(int y) const;
  El built(int index);
  bool measure();

  Size minimum() const override { return {widest_, heightFor(area_.width)}; }
  int heightFor(int width) const override;
  void layout(const GtkAllocation& area) override;
  void follow(GtkAdjustment* scroller);
  void scrolled();
  View view() const;
  int offset() const;
  void buildAround(const View& view);
  bool isSeen(const View& view) const;
  void hold(const View& view);
  int startFor(const View& view) const;
  void place();
  void dropFarFrom(const View& view);
  void afterPlacing();

  void go(Hold aim);
  void bringIntoView(int index);

  int count() const override { return int(rows_.size()); }
  int indexOf(GtkWidget* inside) const override;
  GtkWidget* rowAt(int index) override;
  bool moveFocus(GtkDirectionType direction) override;
  bool handleKey(const GdkEventKey& key);
  void takeKeyboard(int index);
  void focusRow(int index);

  const Opens opens_;
  std::vector<Row> rows_;
  std::vector<int> tops_{0};  // of each row, relative to the first one; the last entry is the height of all
  int typical_ = 48;          // the height that rows are taken to have until they are measured
  int learnt_ = 0;            // how many measured rows that comes from
  int start_ = 0;             // where the first row begins: elsewhere than at 0 only for a moment
  Hold hold_;
  GtkAllocation area_{};
  int widest_ = 0;
  Size told_;  // the least width, and the height, that GTK was told last
  std::function<El(int)> build_;
  std::shared_ptr<const void> items_;
  std::deque<Id> readOut_;  // rows that a screen reader has asked for last, wherever they are
  Id left_ = 0;             // the row from which the keyboard left the list
  GtkAdjustment* scroller_ = nullptr;
  app::Subscription following_;
  double value_ = 0;  // of the scroller, as far as it is known here
  View placed_;
  app::Timer scrolling_, after_;
  std::shared_ptr<app::ValueNotifier<InSight>> inSight_ = std::make_shared<app::ValueNotifier<InSight>>();
};

/// The list around a widget in one of its rows. A dialog that belongs to the list, not to the row, stays when the row
/// goes.
GtkWidget* listAround(GtkWidget* inside);

/// Gives the list a row for each item, in their order: like showItems() for a column, but builds only the rows near the
/// visible part. No two items may have the same key; for a changed item the row is built anew.
template <class Item, class Key, class Build>
void showItems(LongList& list, std::vector<Item> items, Key key, Build build) {
  using Items = const std::vector<Item>;
  const auto before = std::static_pointer_cast<Items>(list.items_);
  const auto now = std::make_shared<Items>(std::move(items));
  std::vector<LongList::Id> ids;
  ids.reserve(now->size());
  for (const Item& item : *now) ids.push_back(LongList::idOf(std::invoke(key, item)));
  list.items_ = now;
  list.show(
      ids, [&](int old, int fresh) { return (*before)[std::size_t(old)] == (*now)[std::size_t(fresh)]; },
      [now, build](int index) -> El { return build((*now)[std::size_t(index)]); });
}

}  // namespace ui
