/*
 * Keeps the preferences as a map in memory and mirrors them to one JSON file. The constructor
 * loads the map; set() and remove() change it and, if that made a difference, ask for a save once
 * the main loop is idle. save() then turns the whole map into text and hands it to a pool of one
 * thread, which does the slow writing. Passwords and chat tokens bypass the map and go to the
 * secret store.
 */
#include "services/storage_service.h"

#include <glib/gstdio.h>

#include "core/utils/json.h"
#include "core/utils/uuid.h"

namespace app {
namespace {

// Runs on the pool's thread and owns `data`, so the text is freed even if writing fails. `file` is
// only borrowed from the service, whose destructor waits for this thread.
void write(gpointer data, gpointer file) {
  const std::unique_ptr<std::string> text(static_cast<std::string*>(data));
  const auto* path = static_cast<const char*>(file);
  const std::unique_ptr<char, void (*)(void*)> folder(g_path_get_dirname(path), g_free);
  g_mkdir_with_parents(folder.get(), 0700);
  GError* error = nullptr;
  if (!g_file_set_contents_full(path, text->data(), text->size(), G_FILE_SET_CONTENTS_CONSISTENT, 0600, &error)) {
    g_warning("Preferences are not saved: %s", error->message);
    g_error_free(error);
  }
}

}  // namespace

std::string StorageService::defaultFile() {
  return std::string(g_get_user_config_dir()) + "/qarn-meeting/preferences.json";
}

StorageService::StorageService(std::string file)
    : file_(std::move(file)), writer_(g_thread_pool_new(write, const_cast<char*>(file_.c_str()), 1, FALSE, nullptr)) {
  load();
}

StorageService::~StorageService() {
  // The idle source holds a bare pointer to this object, so it has to go before the object does.
  // What it would have saved is handed over now.
  if (saving_) {
    g_source_remove(saving_);
    save();
  }
  // FALSE and TRUE: texts already queued are still written, and the call returns only after that.
  g_thread_pool_free(writer_, FALSE, TRUE);
}

void StorageService::load() {
  char* text = nullptr;
  gsize length = 0;
  GError* error = nullptr;
  if (!g_file_get_contents(file_.c_str(), &text, &length, &error)) {
    // A missing file is normal at the first start: the map stays empty, and nothing is logged.
    const bool first = g_error_matches(error, G_FILE_ERROR, G_FILE_ERROR_NOENT);
    if (!first) g_warning("Preferences cannot be read: %s", error->message);
    g_error_free(error);
    if (first) return;
  }
  const auto stored = parseJson(std::string_view(text ? text : "", length));
  g_free(text);
  if (!stored || !stored->as<ValueMap>()) {
    // Moved away because the next save would otherwise replace it.
    const std::string aside = file_ + ".damaged";
    g_warning("Preferences are damaged and start anew; the old file is kept as %s", aside.c_str());
    g_rename(file_.c_str(), aside.c_str());
    return;
  }
  values_ = *stored->as<ValueMap>();
}

void StorageService::save() {
  // The source ends with this call. A number left here would block later saves in saveSoon() and
  // make the destructor remove a source that is gone.
  saving_ = 0;
  g_thread_pool_push(writer_, new std::string(toJsonText(values_)), nullptr);
}

void StorageService::saveSoon() {
  // Changes made before the loop is idle share one save, which takes the map as it is by then.
  if (saving_) return;
  saving_ = g_idle_add(
      [](gpointer self) -> gboolean {
        static_cast<StorageService*>(self)->save();
        return G_SOURCE_REMOVE;
      },
      this);
}

void StorageService::set(const std::string& key, Value value) {
  if (const auto entry = values_.find(key); entry != values_.end() && entry->second == value) return;
  values_[key] = std::move(value);
  saveSoon();
}

void StorageService::remove(const std::string& key) {
  if (values_.erase(key)) saveSoon();
}

bool StorageService::getBool(const std::string& key) const {
  const auto entry = values_.find(key);
  const auto* value = entry == values_.end() ? nullptr : entry->second.as<bool>();
  // A value of another type counts as absent, which means true as well.
  return !value || *value;
}

void StorageService::setBool(const std::string& key, bool value) { set(key, value); }

std::optional<std::string> StorageService::getString(const std::string& key) const {
  const auto entry = values_.find(key);
  const auto* value = entry == values_.end() ? nullptr : entry->second.as<std::string>();
  return value ? std::optional(*value) : std::nullopt;
}

void StorageService::setString(const std::string& key, std::string value) { set(key, std::move(value)); }

Task<void> StorageService::saveLoginPassword(std::string password) {
  return secrets_->write("saved_login_password", std::move(password));
}

Task<std::optional<std::string>> StorageService::getSavedLoginPassword() {
  return secrets_->read("saved_login_password");
}

std::string StorageService::getOrCreateId(const std::string& key) {
  auto id = getString(key).value_or("");
  // An empty stored text counts as no identifier and is replaced.
  if (id.empty()) setString(key, id = randomUuid());
  return id;
}

Task<void> StorageService::saveGuestChatToken(std::string meetingId, std::string token) {
  // A failure ends in the log, whereas that of saveLoginPassword() is left to the caller.
  try {
    co_await secrets_->write("guest_chat_token_" + meetingId, std::move(token));
  } catch (const std::exception& failure) {
    g_warning("A guest's chat token is not kept: %s", failure.what());
  }
}

Task<std::optional<std::string>> StorageService::getGuestChatToken(std::string meetingId) {
  try {
    co_return co_await secrets_->read("guest_chat_token_" + meetingId);
  } catch (const std::exception& failure) {
    g_warning("A guest's chat token cannot be read: %s", failure.what());
    co_return std::nullopt;
  }
}

std::vector<RecentMeeting> StorageService::getRecentMeetings() const {
  const auto list = parseJson(getString("recent_meetings").value_or(""));
  return recordsFromJson<RecentMeeting>(list ? &*list : nullptr).value_or(std::vector<RecentMeeting>());
}

void StorageService::addRecentMeeting(RecentMeeting meeting) {
  auto meetings = getRecentMeetings();
  std::erase_if(meetings, [&](const RecentMeeting& other) { return other.meetingUuid == meeting.meetingUuid; });
  meetings.insert(meetings.begin(), std::move(meeting));
  // With 20 others stored, the new one makes 21 and the oldest drops out; one that was already
  // among the 20 was erased above, so nothing else is lost.
  meetings.resize(std::min<std::size_t>(meetings.size(), 20));
  ValueList list;
  for (const RecentMeeting& recent : meetings) list.push_back(recent.toJson());
  setString("recent_meetings", toJsonText(list));
}

}  // namespace app
