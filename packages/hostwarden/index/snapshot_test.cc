#include "hostwarden/index/snapshot.h"

#include <gtest/gtest.h>
#include <signal.h>
#include <sys/resource.h>

#include "hostwarden/index/kept_volumes.h"
#include "tests/cases.h"
#include "tests/machine.h"

namespace hostwarden {
namespace {

class Snapshot : public testing::Test {
 protected:
  Snapshot() { setenv("NTFS_SCANNER_SNAPSHOT_PATH", path_.c_str(), 1); }
  ~Snapshot() override { unsetenv("NTFS_SCANNER_SNAPSHOT_PATH"); }

  const test::Machine machine_;
  const std::filesystem::path path_ = machine_.folder() / "new/snapshot";
};

TEST_F(Snapshot, ReadsWhatOthersWrote) {
  for (const auto& row : test::read_cases("hostwarden/snapshots.jsonl")) {
    machine_.write("new/snapshot", test::from_hex(std::string(row["file"])));
    const auto volumes = load_snapshot();
    if (row.contains("cause")) {
      ASSERT_FALSE(volumes) << row["cause"];
      EXPECT_TRUE(test::matches(
          "invalid snapshot at " + path_.native() + ": " + std::string(row["cause"]) + "*",
          volumes.error().on_one_line()))
          << volumes.error().on_one_line();
      continue;
    }
    ASSERT_TRUE(volumes) << volumes.error().on_one_line();
    const VolumeStore& store = *volumes->at('C');
    EXPECT_EQ(store.entries.size(), 2);
    EXPECT_EQ(store.record_count, 1);
    EXPECT_EQ(store.next_usn, 4096);
    EXPECT_EQ(store.journal_id, 7);
    EXPECT_EQ(store.path(0), "");
    EXPECT_EQ(store.path(1), "\\\\.\\C:\\a.txt");
  }
}

TEST_F(Snapshot, DoesNotReplaceWhatIsKnown) {
  const auto volume = [](char letter, std::int64_t position) {
    auto store = std::make_shared<VolumeStore>();
    store->volume = letter;
    store->next_usn = position;
    return store;
  };
  KeptVolumes kept;
  persist_ntfs_snapshot(kept, {{'C', volume('C', 1)}, {'D', volume('D', 1)}});
  kept.volumes['C'] = volume('C', 2);
  load_ntfs_snapshot(kept);
  EXPECT_EQ(kept.volumes.at('C')->next_usn, 2);
  EXPECT_EQ(kept.volumes.at('D')->next_usn, 1);
}

TEST_F(Snapshot, LeavesChangesPendingUntilTheyAreSaved) {
  KeptVolumes kept;
  kept.pending_changes = 5;
  const auto file = machine_.write("new", "where the folder should be");
  persist_ntfs_snapshot(kept, {});
  EXPECT_EQ(kept.pending_changes, 5);
  std::filesystem::remove(file);
  persist_ntfs_snapshot(kept, {});
  EXPECT_EQ(kept.pending_changes, 0);
}

TEST_F(Snapshot, KeepsTheOldFileWhereThereIsNoRoomForANewOne) {
  ASSERT_TRUE(persist_snapshot({}));
  EXPECT_EQ(std::filesystem::status(path_).permissions(), std::filesystem::perms(0600));
  rlimit limit;
  getrlimit(RLIMIT_FSIZE, &limit);
  const rlimit little = {.rlim_cur = 40, .rlim_max = limit.rlim_max};
  signal(SIGXFSZ, SIG_IGN);
  setrlimit(RLIMIT_FSIZE, &little);
  const auto saved = persist_snapshot({{'C', std::make_shared<VolumeStore>()}});
  setrlimit(RLIMIT_FSIZE, &limit);

  EXPECT_FALSE(saved);
  EXPECT_TRUE(load_snapshot()->empty());
  EXPECT_FALSE(std::filesystem::exists(path_.native() + ".new"));
}

}  // namespace
}  // namespace hostwarden
