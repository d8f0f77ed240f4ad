/*
 * Makes repeatable rows of text and two pages with long lists of them, one like a chat and one
 * like contacts. Both pages take their rows from Said, use its id as the key and pass showItems()
 * a function that builds the widgets of one row.
 */
#include "look/lists.h"

#include "ui/widgets/common/common.h"
#include "ui/widgets/common/table.h"

using namespace app;
using namespace ui;

static const std::vector<std::string> kNames = {"Amara Okafor", "Lucía Fernández", "Ben Okafor", "أحمد منصور",
                                                "Anna Berger",  "Mei Lin",         "Jonas Weber"};

static El avatar(const std::string& name) {
  // The length in bytes of the first UTF-8 character, so that a letter like "أ" isn't cut in half.
  const std::string initial(name, 0, std::size_t(g_utf8_next_char(name.c_str()) - name.c_str()));
  return make<UserAvatar>(
      UserAvatarOptions{.radius = 15, .label = initial, .background = AppColors::cameraOffColor(name)});
}

std::vector<Said> conversation(int count, int firstId) {
  static const std::vector<std::string> kSentences = {
      "Could you look at the draft before noon?",
      "Yes.",
      "The second half still needs figures, and I would rather leave out the table on page four.",
      "Thanks, that helps a lot!",
      "I have moved our call to Thursday because the room is taken. Tell me if that does not suit you.",
      "👍",
  };
  std::vector<Said> said;
  said.reserve(std::size_t(count));
  for (int id = firstId; id < firstId + count; ++id) {
    // Scatters the ids without a random generator, so an id gets the same words in each run. The
    // product wraps around as unsigned, then loses its lowest 8 bits. Id 1 gives 10368889:
    // 10368889 % 7 = 6 picks the last name, 1481269 % 4 = 1 means two sentences, and 334480 % 6 =
    // 4 starts them at the fifth.
    const unsigned mixed = unsigned(id) * 2654435761U >> 8;
    Said one{id, kNames[mixed % kNames.size()], std::to_string(id) + ". "};
    // Because of the <= there are one to four sentences. They follow each other in the table and
    // go on at its start after the last.
    for (unsigned i = 0; i <= mixed / 7 % 4; ++i) one.what += kSentences[(mixed / 31 + i) % kSentences.size()] + " ";
    said.push_back(std::move(one));
  }
  return said;
}

ConversationPage conversationPage() {
  auto* list = new LongList(LongList::Opens::atEnd);
  list->root().label("Messages");
  return {scroll(list->root()).css("page").id("scroll"), list};
}

void ConversationPage::show(std::vector<Said> said) const {
  showItems(*list, std::move(said), &Said::id, [](const Said& one) {
    const El words = column(2, {text(one.who, "caption"), paragraph(one.what)}).expand();
    const El more = iconButton("more_vert", texts.commonMore, "", [] {}, 18);
    return row(10, {avatar(one.who).align(kStart, kStart), words, more}).margin(6, 16);
  });
}

El contactsPage(int count) {
  auto* list = new LongList;
  list->root().label("Contacts");
  std::vector<Said> people = conversation(count);
  // The number after "Contact" is the id, which counts from 0. The sentences made along with it
  // aren't shown.
  showItems(*list, std::move(people), &Said::id, [](const Said& one) {
    const El name = row(12, {avatar(one.who).align(kStart, kCenter), text(one.who, "strong")});
    const El remove = iconButton("delete", texts.commonDelete, "", [] {}, 20);
    return tableLine({{.share = 2}, {}, {.width = 36}}, {name, text("Contact " + std::to_string(one.id)), remove})
        .margin(0, 16);
  });
  const El heading = text(std::to_string(count) + " contacts", "title");
  return scroll(column(16, {heading, column(0, {list->root()}).css("card")}).margin(24, 32)).css("page").id("scroll");
}
