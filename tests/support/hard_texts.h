// Texts that somebody might send to freeze the clients of the others.
#pragma once

#include <string>
#include <vector>

struct HardText {
  const char* name;
  std::string text;
};

/// Of 64 KB each.
inline std::vector<HardText> hardTexts() {
  std::vector<HardText> all = {
      {"letters", "x"},
      {"words", "some words here "},
      {"brackets", "(["},
      {"blanks", " "},
      {"tabs", "\t"},
      {"soft hyphens", "a\u00ad"},
      {"Arabic", "مرحبا"},
      {"Thai", "สวัสดีครับ"},
      {"Chinese", "你好世界"},
      {"Devanagari", "क्षत्रिय"},
      {"marks", "\u0301\u0302"},
      {"emoji", "😀"},
      {"joined emoji", "👩\u200d"},
      {"scripts", "aБ你😀بकก"},
      {"directions", "aب"},
      {"embeddings", "\u202ba\u202aب "},
      {"overrides", "\u202e"},
      {"line feeds", "\n"},
      {"short lines", "a\r"},
      {"paragraphs", "a\u2029"},
      {"links", "http://a "},
      {"mentions", "@[a](u:1)"},
      {"mentions without end", "@["},
      {"links in mentions", "@[http://a](u:1)"},
      {"links without host", "http://."},
      {"mentions in links", "http://a@[ "},
  };
  for (HardText& one : all) {
    std::string text = "a";
    while (text.size() < 64 << 10) text += one.text;
    one.text = text + "]";
  }
  all.back().text += "(u:1)";
  return all;
}
