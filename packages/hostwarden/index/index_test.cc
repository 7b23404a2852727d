// The index of a real folder, through changes and kills.
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>
#include <algorithm>
#include <fstream>
#include <random>

#include "hostwarden/index/enumerate.h"
#include "hostwarden/index/kept_volumes.h"
#include "hostwarden/index/snapshot.h"
#include "hostwarden/index/usn_deltas.h"
#include "platform/volumes.h"
#include "tests/machine.h"
#include "tests/run.h"

namespace hostwarden {
namespace {

namespace fs = std::filesystem;

using Paths = std::vector<std::string>;

// The paths in the index, as paths of the test machine. Sorted, like those of `present`, so that
// the two can be compared.
Paths listed(const VolumeStore& store) {
  Paths paths;
  list_files(store, {}, [&](const ListedFile& file) {
    EXPECT_TRUE(file.path.ends_with(file.name));
    // Cuts off the four characters of "\\.\", which leaves a path such as "C:\a".
    paths.push_back(platform::machine_path(file.path.substr(4)));
  });
  std::ranges::sort(paths);
  return paths;
}

Paths present(const fs::path& folder) {
  Paths paths;
  // The iterator doesn't follow links to folders, so a link is listed once, without what lies
  // behind it.
  for (const auto& entry : fs::recursive_directory_iterator(folder)) paths.push_back(entry.path());
  std::ranges::sort(paths);
  return paths;
}

/// What a scanner does for each request: the saved index and the changes since, or a new index.
void refresh() {
  // Starts with nothing in memory, as a new process would. Without a saved volume the stats claim
  // a journal reset, so both cases lead to the same new enumeration.
  KeptVolumes kept;
  load_ntfs_snapshot(kept);
  const auto store = kept.volumes.find('C');
  const auto stats = store == kept.volumes.end() ? UsnDeltaStats{.journal_reset = true}
                                                 : apply_usn_deltas(*store->second, {}).value();
  if (stats.journal_reset) {
    kept.volumes['C'] = std::make_shared<VolumeStore>(enumerate_mft('C', {}).value());
  }
  persist_ntfs_snapshot(kept, kept.volumes);
}

/// Names that the system has too, and names that it can't have.
const std::string kNames[] = {
    "a",      "b",           "notes.txt",           "\u00fcber", "\U0001F600",
    "a:b",    "back\\slash", "new\nline",           "\xff\xfe",  "half \xc3",
    "\uf05c", "trailing ",   std::string(250, 'x'),
};

// Gives each test a machine of its own with an empty drive C.
class Index : public testing::Test {
 protected:
  Index() { fs::create_directories(root_); }

  std::size_t below(std::size_t limit) { return random_() % limit; }

  // Tries random changes below the root. The list of paths is made once, so later tries may hit
  // files that are already gone or moved; such failures are dropped.
  void change(std::size_t times) {
    Paths paths = present(root_);
    // The root may receive files but is never itself removed or renamed.
    paths.push_back(root_);
    std::error_code ignored;  // much of what is tried is not possible, or not any more
    for (std::size_t i = 0; i < times; ++i) {
      const fs::path file = paths[below(paths.size())];
      const std::string name = kNames[below(std::size(kNames))] + std::to_string(below(1000));
      const fs::path target = paths[below(paths.size())] / fs::path(name);
      // Of the eight numbers, two make a folder and two, 6 and 7, write a file. The other kinds
      // have one each.
      switch (below(8)) {
        case 0:
          if (file != root_) fs::remove(file, ignored);  // also a folder that is empty
          break;
        case 1:
        case 2:
          fs::create_directory(target, ignored);
          break;
        case 3:
          fs::create_hard_link(file, target, ignored);
          break;
        case 4:
          fs::create_symlink(file, target, ignored);
          break;
        case 5:
          if (file != root_) fs::rename(file, target, ignored);
          break;
        default:
          std::ofstream(target) << "x";
      }
    }
  }

  const test::Machine machine_;
  // Initialised from `machine_`, so it has to be declared after it.
  const fs::path root_ = machine_.folder() / "drives/C";
  // The fixed seed makes each run draw the same numbers.
  std::mt19937 random_{1};
};

TEST_F(Index, ListsWhatIsThereAfterChangesAndKills) {
  for (int round = 0; round < 25; ++round) {
    // The child saves the index over and over while the parent changes the folder, so the kill can
    // hit at any point, also in the middle of writing the snapshot.
    const pid_t scanner = fork();
    if (scanner == 0) {
      // Without this the child would loop on if the test itself were killed.
      prctl(PR_SET_PDEATHSIG, SIGKILL);
      for (;;) refresh();
    }
    change(100);
    usleep(below(5'000));
    kill(scanner, SIGKILL);
    // Waits until the child is really gone, so that it can't write any more while the parent
    // refreshes.
    waitpid(scanner, nullptr, 0);

    refresh();
    // Reads the file again instead of trusting a store in memory, so saving and loading are tested
    // too.
    const auto volumes = load_snapshot();
    ASSERT_TRUE(volumes) << volumes.error().with_causes();
    const VolumeStore& store = *volumes->at('C');
    const Paths paths = present(root_);
    ASSERT_EQ(listed(store), paths) << "round " << round;
    EXPECT_EQ(store.record_count, paths.size());
  }
}

TEST_F(Index, IsMadeAnewWhenTheJournalIsNotTheSame) {
  const fs::path journal = machine_.folder() / "volumes/C";
  const fs::path backup = machine_.folder() / "backup";
  change(30);
  refresh();
  // Copied before the later changes, so that putting it back in the last round gives a journal
  // older than the store.
  fs::copy(journal, backup);
  const std::function<void()> changes[] = {
      [&] { fs::remove(journal); },
      [&] { fs::resize_file(journal, fs::file_size(journal) / 2); },
      [&] { fs::rename(backup, journal); },
  };
  for (const auto& change_journal : changes) {
    change(30);
    // Made while the journal is still whole, so the store's position belongs to a journal that is
    // then lost, cut or replaced.
    VolumeStore store = enumerate_mft('C', {}).value();
    change_journal();
    const auto pass = apply_usn_deltas(store, {});
    // An error is as good as a reset. What must not happen is a pass that seems to succeed.
    EXPECT_TRUE(!pass || pass->journal_reset);
    EXPECT_EQ(listed(enumerate_mft('C', {}).value()), present(root_));
  }

  VolumeStore store = enumerate_mft('C', {}).value();
  store.next_usn += 8;  // where no record begins
  EXPECT_FALSE(apply_usn_deltas(store, {}));
}

TEST_F(Index, NoFlippedBitMakesAWrongList) {
  const fs::path journal = machine_.folder() / "volumes/C";
  change(10);
  VolumeStore store = enumerate_mft('C', {}).value();
  const Paths paths = present(root_);
  // Flips one bit in each byte, moving on by one bit each time: byte 9 has bit 1 flipped. The size
  // is asked for in each round, as the journal may have changed by then.
  for (std::size_t at = 0; at < fs::file_size(journal); ++at) {
    std::fstream file(journal, std::ios::in | std::ios::out);
    file.seekg(static_cast<std::streamoff>(at));
    const int byte = file.get();
    // A file stream needs a seek between reading and writing, and the read has moved on by one
    // byte.
    file.seekp(static_cast<std::streamoff>(at));
    file.put(static_cast<char>(byte ^ 1 << at % 8));
    file.close();
    const auto pass = apply_usn_deltas(store, {});
    // A pass may also succeed in spite of the flipped bit, but then the list still has to be
    // right.
    if (!pass || pass->journal_reset) store = enumerate_mft('C', {}).value();
    ASSERT_EQ(listed(store), paths) << "byte " << at;
  }
}

TEST_F(Index, EndsWhereAnotherFileSystemBegins) {
  // On Linux /dev/pts is usually a file system of its own below /dev. Nothing inside it may be
  // listed.
  fs::create_directory_symlink("/dev", machine_.folder() / "drives/D");
  list_files(enumerate_mft('D', {}).value(), {}, [](const ListedFile& file) {
    EXPECT_FALSE(file.path.starts_with(R"(\\.\D:\pts\)")) << file.path;
  });
}

TEST_F(Index, IsNeverHalf) {
  std::stop_source stopped;
  stopped.request_stop();
  EXPECT_EQ(enumerate_mft('C', stopped.get_token()).error().kind, VolumeError::Cancelled);

  VolumeStore store = enumerate_mft('C', {}).value();
  std::ofstream(root_ / "new") << "x";
  // A stopped pass reads nothing and must not move the store's position, or the next pass would
  // miss the new file.
  EXPECT_EQ(apply_usn_deltas(store, stopped.get_token())->entries_read, 0);
  EXPECT_EQ(apply_usn_deltas(store, {})->created, 1);
}

TEST_F(Index, IsShownAsItChanges) {
  const auto output = [] {
    const test::Outcome outcome = test::run(test::finished("hostwarden"), {"usn-read"});
    EXPECT_EQ(outcome.exit_code, 0) << outcome.errors;
    return outcome.output;
  };
  fs::create_directories(root_ / "old/below");
  std::ofstream(root_ / "old/file") << "x";
  // Saves the index that the program then compares with, so only changes after this line may be
  // shown.
  refresh();
  EXPECT_EQ(output(), "");
  fs::rename(root_ / "old/file", root_ / "file");
  fs::create_directories(root_ / "new/below");
  fs::remove_all(root_ / "old");
  // Not in the order of events: the rename came first but stands behind the deletions. Deletions
  // go from the inside out, creations from the outside in.
  EXPECT_EQ(output(),
            "  DELETE   \\\\.\\C:\\old\\below\n"
            "  DELETE   \\\\.\\C:\\old\n"
            "  RENAME   \\\\.\\C:\\file\n"
            "  CREATE   \\\\.\\C:\\new\n"
            "  CREATE   \\\\.\\C:\\new\\below\n");
}

}  // namespace
}  // namespace hostwarden
