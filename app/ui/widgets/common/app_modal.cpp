/*
 * Builds modal cards from common parts and shows them as a layer over the page. A dialog's
 * content, as a rule from appModal(), is wrapped by modalCard(), which adds scrolling, the dialog
 * role and the rule for dismissal, while modalLayer() chooses between a centred dialog and a
 * bottom sheet. The buttons of the ready-made questions answer through a close function; dismissal
 * takes another way, through dismissModal(), which may first ask about typed text. Apart from
 * these, wideModal() floats a whole page as a card.
 */
#include "ui/widgets/common/app_modal.h"

#include <algorithm>

#include "core/utils/text.h"
#include "l10n/texts.h"
#include "toolkit/widgets/composing.h"
#include "toolkit/widgets/dismissal.h"
#include "toolkit/widgets/find.h"
#include "toolkit/widgets/fitting.h"
#include "ui/theme/app_theme.h"
#include "ui/widgets/common/bottom_sheet.h"
#include "ui/widgets/common/discard_question.h"

using namespace ui;

namespace app {

namespace {

constexpr int kPadding = 24;
constexpr int kDialogWidth = 465 + 2 * kPadding;
constexpr int kEdge = 24;  // between a dialog and the window's edges

Rect centred(Size window, Size card) {
  return {(window.width - card.width) / 2, (window.height - card.height) / 2, card.width, card.height};
}

Rect placeDialog(Size window, El card) {
  const int width = std::min(widthForText(kDialogWidth), window.width - 2 * kEdge);
  // Measured at the final width, since text wraps, and kept 24 from the window's top and bottom:
  // at most 652 in a window 700 high. What does not fit scrolls within the card.
  const int height = std::min(measure(card, width).height, window.height - 2 * kEdge);
  return centred(window, {width, height});
}

/// At most 720 wide, and of a height that follows the window's.
class FloatingCard : public Custom {
 public:
  explicit FloatingCard(El page) {
    auto* rounded = new Custom;  // the page must not cover the card's corners
    rounded->clipRadius = 20;
    rounded->root().add(page).expand(true, true);
    root().add(row(0, {rounded->root()}).css("floating-card")).css("page").expand(true, true);
  }
  void layout(const GtkAllocation& area) override {
    const Rect card = wideModalCard({area.width, area.height});
    // GTK allocations are not relative to this widget, so the area's origin is added to the card's
    // place.
    GtkAllocation place{area.x + card.x, area.y + card.y, card.width, card.height};
    gtk_widget_size_allocate(children.front(), &place);
  }
};

El heroIcon(AppModalIcon kind) {
  return kind == AppModalIcon::warning ? icon("warning-fill", 48).css("hero warning")
                                       : icon("check_circle-fill", 48).css("hero success");
}

/// A list to choose from opens at what is chosen, and must not take the title and the close mark along.
El belowTitle(El list) {
  const El area = scroll(list);
  gtk_scrolled_window_set_propagate_natural_height(area.as<GtkScrolledWindow>(), TRUE);
  return area;
}

/// Asks again for as long as there is nothing but white space.
class TextInput : public Component {
 public:
  TextInput(AppTextInput options, Close<std::string> close)
      : close_(std::move(close)),
        maxLength_(options.maxLength),
        field_(new TextField({.id = "modal-input",
                              .label = options.label,
                              .value = options.initialValue,
                              .maxLength = options.maxLength,
                              .caption = TextFieldOptions::Caption::floating})) {
    const std::string confirm = options.confirmLabel.empty() ? texts.commonSave : options.confirmLabel;
    // Made before the frame that takes it in and before refresh(), which switches it on and off.
    save_ = appModalPrimaryButton(confirm, [this] { submit(); }).id("save");
    setRoot(appModal({
        .title = options.title,
        .message = options.body,
        .content = column(6, {field_->root(), counter_}),
        .icon = options.icon,
        .actions = {appModalSecondaryButton([this] { close_(std::nullopt); }), save_},
    }));
    field_->onChange([this] { refresh(); });
    // Text still being composed is not yet in the field's value, so it needs a signal of its own.
    on(field_->entry(), "preedit-changed", [this] { refresh(); });
    field_->onSubmit([this] { submit(); });
    refresh();
    // Comes last, because the callback may answer at once, and refresh() then needs the finished
    // dialog.
    if (options.allowWhile) options.allowWhile(root(), [this](bool allowed) { isAllowed_ = allowed, refresh(); });
  }

 private:
  void refresh() {
    // The press makes a word that is still being composed a part of the text.
    const bool hasText = isComposing(GTK_WIDGET(field_->entry())) || !trimmed(field_->value()).empty();
    save_.enabled(isAllowed_ && hasText);
    // Counts characters, not bytes, and the text before trimming: " é " is 3, though it takes 4
    // bytes.
    const auto length = g_utf8_strlen(field_->value().c_str(), -1);
    counter_.text(std::to_string(length) + "/" + std::to_string(maxLength_));
  }
  void submit() {
    // Enter gets here through onSubmit() and not through the button, so the conditions are checked
    // again.
    if (const std::string answer = trimmed(field_->value()); isAllowed_ && !answer.empty()) close_(answer);
  }

  Close<std::string> close_;
  int maxLength_;
  bool isAllowed_ = true;
  TextField* field_;
  El counter_ = ui::text("", "counter").align(kEnd);
  El save_;
};

/// All that stands in the fields of a dialog, but for numbers, which are quickly chosen again.
std::string typedIn(GtkWidget* widget) {
  if (gtk_style_context_has_class(gtk_widget_get_style_context(widget), "stepper-value")) return "";
  // The line break keeps fields apart: "ab" and "" must not look the same as "a" and "b".
  if (GTK_IS_ENTRY(widget)) return gtk_entry_get_text(GTK_ENTRY(widget)) + std::string("\n");
  std::string all;
  const auto visit = +[](GtkWidget* child, gpointer all) { *static_cast<std::string*>(all) += typedIn(child); };
  if (GTK_IS_CONTAINER(widget)) gtk_container_forall(GTK_CONTAINER(widget), visit, &all);
  return all;
}

constexpr const char* kIsChanged = "is-changed";

bool isBusy(GtkWidget* part) { return gtk_style_context_has_class(gtk_widget_get_style_context(part), "busy"); }

/// Not while the dialog is being sent: it then closes by itself, or says what went wrong.
Task<void> dismissModal(WidgetMark card, bool isChanged) {
  if (findShown(card.get(), isBusy)) co_return;
  if (isChanged && !co_await askToDiscard(card.get())) co_return;
  // The card may have gone while the question was open, so the mark is read again.
  if (card.get()) Layers::of(card.get()).dismiss(card.get());
}

El modalButton(const std::string& label, const char* classes, Action onClick) {
  // Read before the move, after which onClick can no longer be relied on. A button without an
  // action is disabled.
  const bool active = bool(onClick);
  return button(label, classes, std::move(onClick)).css("modal-button").align(kFill, kFill).enabled(active);
}

}  // namespace

El askToDiscardIf(El content, std::function<bool()> isChanged) {
  using Rule = std::function<bool()>;
  const auto free = +[](gpointer rule) { delete static_cast<Rule*>(rule); };
  // The content owns the rule from here on; `free` runs when the content is destroyed or gets
  // another rule.
  g_object_set_data_full(content.as<GObject>(), kIsChanged, new Rule(std::move(isChanged)), free);
  return content;
}

El detail::modalCard(El content) {
  const char* title = atk_object_get_name(gtk_widget_get_accessible(content));
  const El card =
      bottomSheet(scroll(content.css("modal-content")).css("modal").role(ATK_ROLE_DIALOG).label(title ? title : ""));
  followLayout(card, [card](bool wide) { card.css("sheet", !wide); });  // the mini window grows only once it is open
  // The text is recorded now, so values that the fields start with do not count as typed. A rule
  // from askToDiscardIf() replaces this comparison; it is looked up on dismissal and must sit on
  // this very content.
  dismissThrough(card, [=, before = typedIn(card)] {
    const auto* rule = static_cast<std::function<bool()>*>(g_object_get_data(content.as<GObject>(), kIsChanged));
    return dismissModal(WidgetMark(card), rule ? (*rule)() : typedIn(card) != before);
  });
  return card;
}

Layer detail::modalLayer(bool barrierDismissible) {
  // The layout is judged at each placing, not when the dialog is built, so the place follows the
  // window's present size.
  auto place = [](Size window, El card) {
    return isWideLayout(window) ? placeDialog(window, card) : placeBottomSheet(window, card);
  };
  return {.place = place, .barrier = "dim", .dismissible = barrierDismissible};
}

El appModal(const AppModal& parts) {
  const El modal = column(0).label(parts.title).description(parts.message);
  if (parts.closeMark) {
    const El close = iconButton("close", texts.commonClose, "close-mark", nullptr, 14).id("close-mark").align(kEnd);
    // Connected afterwards, because the action needs the button itself to find its layers.
    on(close, "clicked", [close] { Layers::of(close).dismiss(close); });
    modal.add(close);
  }
  if (parts.icon != AppModalIcon::none) modal.add(heroIcon(parts.icon));
  modal.add(paragraph(parts.title, "modal-title").centered());
  if (!parts.message.empty()) {
    const El message = paragraph(parts.message, "modal-message").centered().lineHeight(1.5);
    gtk_label_set_max_width_chars(message.as<GtkLabel>(), -1);  // it may use all of the card, whose height follows
    modal.add(message);
  }
  if (parts.content) {
    // Content with a given focus and no buttons is taken for a list to choose from. A scrolled
    // window is left alone, since it scrolls already.
    const bool isList = parts.focus && parts.actions.empty() && !GTK_IS_SCROLLED_WINDOW(parts.content.as<GtkWidget>());
    modal.add(El(column(0, {isList ? belowTitle(parts.content) : parts.content})).css("modal-body"));
  }
  if (!parts.actions.empty()) {
    const bool isPair = parts.actions.size() == 2;
    // Two buttons get a half each; any other number shares the row in equal widths.
    const El actions = isPair ? halves(14, parts.actions[0], parts.actions[1]) : row(14, parts.actions);
    if (!isPair) gtk_box_set_homogeneous(actions.as<GtkBox>(), TRUE);
    modal.add(actions.css("modal-actions"));
  }
  const El focus = parts.focus             ? parts.focus
                   : parts.content         ? parts.content
                   : parts.actions.empty() ? nullptr
                                           : parts.actions.back();
  if (focus) focus.focus();
  return modal;
}

El appModalPrimaryButton(const std::string& label, Action onClick, AppModalKind kind) {
  // Must keep the order of AppModalKind, whose value is the index: destructive is 1.
  const char* classes[] = {"info", "destructive", "warning"};
  return modalButton(label, classes[int(kind)], std::move(onClick));
}

El appModalSecondaryButton(Action onClick, const std::string& label) {
  return modalButton(label.empty() ? texts.commonCancel : label, "secondary-action", std::move(onClick));
}

// mustAnswer takes away the close mark and the dismissal by the barrier together, so that neither
// is left as a way around the buttons.
Future<std::optional<bool>> showAppConfirm(GtkWidget* context, const AppConfirm& question) {
  const auto build = [&](Close<bool> close) {
    const El cancel = appModalSecondaryButton([close] { close(false); }, question.cancelLabel).id("cancel");
    const El confirm = appModalPrimaryButton(question.confirmLabel, [close] { close(true); }, question.kind);
    return appModal({
        .title = question.title,
        .message = question.message,
        .actions = {cancel, confirm.id("confirm")},
        .closeMark = !question.mustAnswer,
        .focus = question.kind == AppModalKind::destructive ? cancel : confirm,  // no harm by a quick Enter
    });
  };
  return showAppModal<bool>(context, build, !question.mustAnswer);
}

Future<std::optional<std::string>> showAppTextInput(GtkWidget* context, AppTextInput options) {
  return showAppModal<std::string>(
      context, [&](Close<std::string> close) { return make<TextInput>(std::move(options), std::move(close)); });
}

Rect wideModalCard(Size window) {
  const int width = std::min(widthForText(720), window.width);
  // Takes 92 percent of the height, held between 480 and 880 but within the window: 800 gives 736,
  // 1100 gives 880 and 400 gives 400. The padding then takes off 48, which leaves cards of 688,
  // 832 and 352.
  const int height = std::min(std::clamp(window.height * 92 / 100, 480, 880), window.height);
  return centred(window, {width - 2 * kPadding, height - 2 * kPadding});
}

El wideModal(El page) {
  // The layout is read once, when the page is built; a narrow window gets the same page back.
  if (!isWideLayout()) return page;
  return make<FloatingCard>(page);
}

}  // namespace app
