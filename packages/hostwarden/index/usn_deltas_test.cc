#include "hostwarden/index/usn_deltas.h"

#include <gtest/gtest.h>

#include "base/utf8.h"
#include "hostwarden/index/enumerate.h"
#include "tests/cases.h"

namespace hostwarden {
namespace {

/// An answer of the system to whoever reads its records.
class Answer {
 public:
  void add(std::uint64_t file, std::uint64_t folder, const std::string& name, std::uint32_t reason,
           std::uint32_t attributes) {
    platform::append_record(bytes_,
                            {.file_reference = file | kThirdUse,
                             .parent_reference = folder | kThirdUse,
                             .reason = reason,
                             .attributes = attributes},
                            std::u16string(name.begin(), name.end()));
  }
  const std::string& bytes() const { return bytes_; }

 private:
  static constexpr std::uint64_t kThirdUse = std::uint64_t{3} << 48;

  std::string bytes_ = std::string(8, '\0');
};

TEST(UsnDeltas, FollowTheJournal) {
  for (const auto& row : test::read_cases("hostwarden/journal_records.jsonl")) {
    SCOPED_TRACE(row["shows"]);
    VolumeStore store = empty_store('C', row["slots"]);
    Answer files, changes;
    for (const auto& file : row["files"]) files.add(file[0], file[1], file[2], 0, file[3]);
    for (const auto& record : row["records"]) {
      changes.add(record[0], record[1], record[2], record[3], record[4]);
    }
    ASSERT_TRUE(add_files(store, files.bytes()));

    UsnDeltaStats stats;
    auto shown = nlohmann::json::array();
    ASSERT_TRUE(visit_records(changes.bytes(), [&](const FileRecord& record) {
      return apply_record(store, record, stats, [&](std::string_view kind, std::string_view path) {
        shown.push_back({kind, path});
      });
    }));

    EXPECT_EQ(shown, row["shown"]);
    const nlohmann::json counts = {stats.entries_read, stats.created,  stats.deleted,
                                   stats.renamed,      stats.modified, stats.skipped};
    EXPECT_EQ(counts, row["stats"]);
    EXPECT_EQ(store.entries.size(), row["slots_after"]);
    EXPECT_EQ(store.record_count, row["record_count"]);
    for (const auto& [record, path] : row["paths"].items()) {
      EXPECT_EQ(store.path(std::stoul(record)), path.is_null() ? "" : path);
    }
  }
}

TEST(VolumeStore, EndlessFoldersTakeNoEndlessTime) {
  constexpr std::uint64_t kFolders = 100'000;
  VolumeStore store = empty_store('C', 6 + kFolders);
  Answer folders;
  for (std::uint64_t folder = 6; folder < 6 + kFolders; ++folder) {
    folders.add(folder, folder - 1, std::string(200, 'x'), 0, 16);
  }
  ASSERT_TRUE(add_files(store, folders.bytes()));
  std::size_t listed = 0;
  list_files(store, {}, [&](const ListedFile&) { ++listed; });
  EXPECT_GT(listed, 100u);
  EXPECT_LT(listed, 1000u);
}

TEST(UsnRecords, BecomeUtf8) {
  const std::pair<std::u16string, std::string> names[] = {
      {u"plain.txt", "plain.txt"},
      {u"\u00fc\u20ac\U0001F600.", "\u00fc\u20ac\U0001F600."},
      {{0xD800, u'A'}, "\uFFFDA"},
      {{u'a', u'b', u'c', u'd', 0xDC00, 0xD800}, "abcd\uFFFD\uFFFD"},
  };
  for (const auto& [utf16, utf8] : names) {
    std::string text = "before";
    const std::string_view bytes(reinterpret_cast<const char*>(utf16.data()), utf16.size() * 2);
    EXPECT_EQ(append_name(text, bytes), utf8.size());
    EXPECT_EQ(text, "before" + utf8);
  }
}

// Whatever a byte is changed to, nothing outside the answer is read, and no table becomes larger
// than files can be many.
TEST(UsnRecords, AreNotTrusted) {
  Answer answer;
  answer.add(30, 5, "folder", 0, 16);
  answer.add(31, 30, "file", 0, 32);
  const std::string& bytes = answer.bytes();
  int refused = 0;
  for (std::size_t length = 0; length <= bytes.size(); ++length) {
    const std::string cut = bytes.substr(0, length);
    const auto visit = [](const FileRecord& record) { return record.record >> 32 == 0; };
    refused += !visit_records(cut, visit);
    for (int value = 0; value < 256 && length > 0; ++value) {
      std::string damaged = bytes;
      damaged[length - 1] = static_cast<char>(value);
      VolumeStore store = empty_store('C', 40);
      refused += !add_files(store, damaged);
      for (std::uint64_t record = 0; record < 40; ++record) {
        EXPECT_TRUE(is_utf8(store.path(record)));
      }
    }
  }
  EXPECT_GT(refused, 0);
}

}  // namespace
}  // namespace hostwarden
