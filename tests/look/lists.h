// Long lists with thousands of rows.
#pragma once

#include <string>
#include <vector>

#include "toolkit/widgets/long_list.h"

/// Something that somebody said. The longer it is, the higher its row.
struct Said {
  int id = 0;
  std::string who, what;
  bool operator==(const Said&) const = default;
};
/// The same id always has the same words.
std::vector<Said> conversation(int count, int firstId = 0);

/// As a chat: opens at the end, rows of any height.
struct ConversationPage {
  ui::El root;
  ui::LongList* list;
  void show(std::vector<Said> said) const;
};
ConversationPage conversationPage();

/// As contacts: opens at the start, rows of one height, below a heading that scrolls along.
ui::El contactsPage(int count);
