#include "support/driver.h"

namespace {

using Layers = driver::UiTest;

TEST_F(Layers, StayWhereTheyAreWhileTheyFadeOut) {
  show(ui::column(0));
  bool isThere = true;  // what the layer stands beside
  auto place = [&](ui::Size, ui::El) { return isThere ? ui::Rect{100, 80, 200, 60} : ui::Rect{}; };
  auto& layers = ui::Layers::of(window);
  const int id = layers.open({.content = ui::text("menu").id("menu"), .place = place, .barrier = "clear"});
  ASSERT_TRUE(sees("menu"));
  gtk_test_widget_wait_for_draw(window);
  layers.close(id);
  isThere = false;
  gtk_widget_queue_resize(find("menu"));
  gtk_test_widget_wait_for_draw(window);
  int left = 0, top = 0;
  ASSERT_TRUE(find("menu"));
  gtk_widget_translate_coordinates(find("menu"), layers.root(), 0, 0, &left, &top);
  EXPECT_EQ(left, 100);
  EXPECT_EQ(top, 80);
  EXPECT_TRUE(gone("menu"));

  // What nobody has seen yet has no size to fade out in.
  layers.close(layers.open({.content = ui::text("menu").id("menu"), .place = place, .barrier = "clear"}));
  EXPECT_FALSE(find("menu"));
}

}  // namespace
