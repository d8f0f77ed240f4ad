// Regular expressions for texts of any length and origin: those of the standard library run out of
// stack on long ones.
#pragma once

#include <glib.h>

#include <optional>
#include <string>

namespace app {

class Pattern {
 public:
  enum class Case { matters, ignored };
  /// In Perl's syntax. It works on bytes: for letters beyond ASCII write "(?:ä|ö)" in place of "[äö]".
  explicit Pattern(const char* pattern, Case letters = Case::matters);
  ~Pattern();
  Pattern(const Pattern&) = delete;

  bool isIn(const std::string& text) const { return find(text, 0).has_value(); }
  /// The text of this group in the first match.
  std::optional<std::string> find(const std::string& text, int group) const;
  /// The text with every match replaced; "\\1" stands for the first group. Empty if the text is too long to search:
  /// what should hide a secret must not let it through.
  std::string replace(const std::string& text, const char* replacement) const;

 private:
  GRegex* regex_;
};

}  // namespace app
