// Two people who want to show something. build/pictures/ keeps what they saw.
#include "support/person.h"

namespace {

TEST(SharingInMeeting, AHostTakesOverWhenTheirOwnIsSeen) {
  PracticeServer server;
  Person ben{server}, anna{server};
  for (Person* who : {&ben, &anna}) who->signIn(who == &ben ? "ben" : "anna"), who->join("stand-up");
  anna.press("share");
  anna.press("Quarterly results");
  ben.sees("sharer");

  ben.press("share");
  ben.sees("Share instead?");
  ben.sees("Anna Berger is sharing their screen. Sharing yours will stop theirs.");
  ben.keep("in-meeting-15-share-instead");
  ben.press("cancel");
  ben.press("share");
  ben.press("confirm");
  ben.sees("Quarterly results");
  ben.press("Cancel");  // nothing to show after all
  ben.seesNoMore("Quarterly results");
  anna.sees("You are presenting your screen");

  ben.press("share");
  ben.press("confirm");
  ben.press("Quarterly results");
  ben.sees("You are presenting your screen");
  anna.seesNoMore("Sharing");  // the button
  anna.sees("sharer");
  anna.sees("Share");  // the server stops her by taking the right to share, and gives it back at once
  anna.press("share");
  anna.sees("Ben Okafor is sharing their screen. Ask them to stop first.");
}

TEST(SharingInMeeting, WhatWasChosenByMistakeIsStoppedAtOnce) {
  PracticeServer server;
  Person anna{server};
  anna.signIn("anna");
  anna.join("stand-up");
  anna.press("share");
  anna.press("Quarterly results");
  anna.sees("Sharing");  // the button
  anna.press("share");
  anna.press("Stop sharing");
  anna.seesNoMore("Sharing");
}

}  // namespace
