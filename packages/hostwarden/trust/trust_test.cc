/*
 * Tests whom the service trusts: first files by their signature, then package names, then whole
 * callers that connect through a real pipe. Programs are installed on a test machine with
 * signatures that differ from the maker's in one point or more, and the expected texts show which
 * check refused them. Two tests go beyond such tables: one tries to write to a file that is held,
 * the other covers a running program with a different file.
 */
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/mount.h>
#include <sys/stat.h>

#include <fstream>
#include <thread>

#include "hostwarden/trust/caller.h"
#include "hostwarden/trust/package_family.h"
#include "hostwarden/trust/signer.h"
#include "tests/cases.h"
#include "tests/launcher.h"
#include "tests/machine.h"

namespace hostwarden {
namespace {

namespace fs = std::filesystem;
using platform::MessagePipeServer, platform::PipeAccess;
using test::Machine, test::Signature;

// The star stands for the rest, so cases that care about the refusal alone needn't spell out the
// identity.
constexpr std::string_view kNotTheMaker = "signed by an unpinned identity: SignerIdentity *";

void flip_one_bit(const fs::path& file, std::int64_t place = 1000) {
  std::fstream stream(file, std::ios::in | std::ios::out | std::ios::binary);
  stream.seekg(place);
  // Flipping a bit guarantees a different byte, whatever stood there, and leaves the file's length
  // alone.
  const char byte = static_cast<char>(stream.get() ^ 1);
  // Reading has moved the position on by one, and a file stream needs a seek between reading and
  // writing.
  stream.seekp(place);
  stream.put(byte);
}

TEST(VerifiedFile, IsSignedByTheMaker) {
  const Machine machine;
  const fs::path program = machine.folder() / "a.exe";
  // The first usage is the pinned one; the second is well formed but not enough on its own.
  const std::string usage = "1.3.6.1.4.1.32473.1", other = "1.3.6.1.5.5.7.3.3";
  const struct {
    Signature signature;
    std::string_view error;
  } kCases[] = {
      {{}, ""},
      {{.usages = {usage}}, ""},
      {{.usages = {}}, kNotTheMaker},
      {{.usages = {other}}, kNotTheMaker},
      {{.organization = "KESTRIX"}, kNotTheMaker},
      {{.common_name = "Kestrix "}, kNotTheMaker},
      {{.organization = ""}, kNotTheMaker},
      {{.common_name = "O\"Neil", .usages = {other, "1.2.3"}},
       "signed by an unpinned identity: SignerIdentity { common_name: \"O\\\"Neil\", organization: "
       "\"Kestrix\", enhanced_key_usages: [\"1.3.6.1.5.5.7.3.3\", \"1.2.3\"], sha1_thumbprint: "
       "[*, *] }"},
      {{.expired = true}, "WinVerifyTrust failed with status 0x800b0101"},
      {{.trusted = false}, "WinVerifyTrust failed with status 0x800b0109"},
  };
  // Each case is installed over the one before, at the same path. An empty expectation means that
  // the file must be accepted.
  for (const auto& [signature, error] : kCases) {
    machine.install(test::stand_in(), program, signature);
    const auto file = VerifiedFile::open(program);
    EXPECT_TRUE(test::matches(error, file ? "" : file.error())) << (file ? "" : file.error());
  }

  machine.install(test::stand_in(), program);
  // Damage to the program and damage to the last byte of its signature file give the same status,
  // while a missing signature file counts as unsigned.
  flip_one_bit(program);
  EXPECT_EQ(VerifiedFile::open(program).error(), "WinVerifyTrust failed with status 0x80096010");
  const fs::path signature = machine.install(test::stand_in(), program).native() + ".p7s";
  flip_one_bit(signature, static_cast<std::int64_t>(fs::file_size(signature)) - 1);
  EXPECT_EQ(VerifiedFile::open(program).error(), "WinVerifyTrust failed with status 0x80096010");
  fs::remove(signature);
  EXPECT_EQ(VerifiedFile::open(program).error(), "WinVerifyTrust failed with status 0x800b0100");
  // Errors of the system appear as 0x8007 followed by their code in hex: 2, file not found,
  // becomes 0x80070002.
  EXPECT_EQ(VerifiedFile::open(machine.folder() / "missing").error(),
            "WinVerifyTrust failed with status 0x80070002");
}

TEST(VerifiedFile, IsSoonKnownToBeNone) {
  const Machine machine;
  const fs::path program = machine.install(test::stand_in(), machine.folder() / "a.exe");
  // 4 TiB, far above the limit of 1 GiB. The file has no such content on disk, and the size alone
  // must settle the matter.
  fs::resize_file(program, 1LL << 42);
  EXPECT_EQ(VerifiedFile::open(program).error(), "WinVerifyTrust failed with status 0x800b0100");

  // Whoever has to stop doesn't read on.
  fs::resize_file(program, 1LL << 30);
  // At exactly 1 GiB the file passes the size check, so it is the event, set beforehand, that ends
  // the check. The status holds 0x3e3, which is 995, an aborted operation.
  platform::Event stop;
  stop.set();
  EXPECT_EQ(VerifiedFile::open(program, &stop).error(),
            "WinVerifyTrust failed with status 0x800703e3");

  const fs::path signature = program.native() + ".p7s";
  fs::resize_file(program, 1000);
  fs::remove(signature);
  // Opening a pipe for reading can block until a writer comes. One that stands in for the
  // signature must count as no signature instead of holding up the check.
  mkfifo(signature.c_str(), 0666);
  EXPECT_EQ(VerifiedFile::open(program).error(), "WinVerifyTrust failed with status 0x800b0100");
}

TEST(VerifiedFile, StaysAsItWasChecked) {
  const Machine machine;
  const fs::path program = machine.install(test::stand_in(), machine.folder() / "a.exe");
  {
    // While someone has the file open for writing it can't be held, so opening fails with 0x20, a
    // sharing violation, before the signature matters.
    const std::ofstream writer(program, std::ios::app);
    EXPECT_EQ(VerifiedFile::open(program).error(), "WinVerifyTrust failed with status 0x80070020");
  }
  auto file = VerifiedFile::open(program);
  ASSERT_TRUE(file);
  std::atomic<bool> written = false;
  // The attempt to write runs on its own thread because it has to block for as long as the file is
  // held.
  std::jthread writer([&] {
    flip_one_bit(program);
    written = true;
  });
  // Gives the writer time to get as far as it can; without the pause the next check could pass
  // before the writer has even tried.
  std::this_thread::sleep_for(std::chrono::milliseconds(100));
  EXPECT_FALSE(written);
  // Storing an error destroys the VerifiedFile and with it the hold. The join after it would
  // otherwise never return.
  file = std::unexpected("closed");
  writer.join();
  EXPECT_TRUE(written);
}

TEST(PackageFamily, IsFoundInTheFolderName) {
  for (const auto& row : test::read_cases("hostwarden/package_families.jsonl")) {
    EXPECT_EQ(is_launcher_package(row["folder"].get<std::string>()), row["ours"]) << row;
  }
}

/// What the service says to a program that calls it.
std::string judge(const fs::path& program, HelperKind wanted) {
  auto server = MessagePipeServer::create("test", PipeAccess::Everyone, 4).value();
  test::Launcher launcher(program);
  // The client connects before the server accepts, since both happen on this one thread.
  const auto theirs = launcher.connect("test").value();
  const auto ours = server.accept().value();
  const auto caller = caller_of(ours);
  if (!caller) return "nobody";
  // The process found through the pipe must be the launcher, not the test that holds the server's
  // end.
  EXPECT_EQ(caller->process.id(), launcher.id());
  const auto result = check_caller(*caller, wanted);
  return result ? "trusted" : result.error();
}

TEST(Caller, IsTrustedByNameSignerAndFolderInThisOrder) {
  const Machine machine;
  const fs::path ours = machine.package();
  // The publisher's part at the end is the launcher's, but the name before it isn't, so the family
  // differs.
  const fs::path theirs = machine.package("Other.Kestrix_2.18.1.0_x64__m4tz7qv1bw9xh");
  const Signature good, bad = {.common_name = "Other"};
  using enum HelperKind;
  constexpr std::string_view kOutside = "not inside this flavor's Kestrix package folder";
  const struct {
    fs::path program;
    Signature signature;
    HelperKind wanted;
    std::string_view verdict;
  } kCases[] = {
      {ours / "Kestrix.exe", good, Sysknob, "trusted"},
      {ours / "KESTRIX.EXE", good, UiAccessHelper, "trusted"},
      {ours / "bin/node.exe", good, NtfsScanner, "trusted"},
      // Each reason alone.
      {ours / "node.exe", good, Perfwatch, "node.exe may not request Perfwatch"},
      {ours / "Kestrix.exe", bad, Tracetap, kNotTheMaker},
      {theirs / "Kestrix.exe", good, Tracetap, kOutside},
      {machine.folder() / "ProgramFiles/Kestrix.exe", good, Tracetap, kOutside},
      {machine.folder() / "ProgramFiles/WindowsApps/Kestrix.exe", good, Tracetap, kOutside},
      // Several: the first is told.
      {theirs / "kestrix", bad, NtfsScanner, "kestrix may not request NtfsScanner"},
      {theirs / "Kestrix.exe", bad, NtfsScanner, kNotTheMaker},
  };
  // Each case starts a real program from the given place, so that name, signature and folder are
  // those of a running process.
  for (const auto& [program, signature, wanted, verdict] : kCases) {
    const std::string actual = judge(machine.install(test::stand_in(), program, signature), wanted);
    EXPECT_TRUE(test::matches(verdict, actual)) << program << ": " << actual;
  }
}

TEST(Caller, IsTheProgramThatRunsAndNotWhatStandsInItsPlace) {
  if (geteuid() != 0) GTEST_SKIP() << "takes the right to mount";
  const Machine machine;
  const fs::path program = machine.folder() / "evil.exe", good = machine.package() / "Kestrix.exe";
  machine.install(test::stand_in(), program, {.common_name = "Other"});
  machine.install(test::stand_in(), good);

  auto server = MessagePipeServer::create("test", PipeAccess::Everyone, 4).value();
  // Optional, so that the launcher can be ended below while the connection stays.
  auto launcher = std::make_optional<test::Launcher>(program);
  const auto theirs = launcher->connect("test").value();
  const auto ours = server.accept().value();
  ASSERT_TRUE(caller_of(ours));
  // The bind mount lays the maker's program over the path of the one that runs. Going by the path
  // would now find a good file, so caller_of() must fail instead.
  ASSERT_EQ(mount(good.c_str(), program.c_str(), nullptr, MS_BIND, nullptr), 0);
  EXPECT_FALSE(caller_of(ours));
  // Taken away again, so that the last check fails because the process is gone and not because of
  // the mount.
  umount(program.c_str());

  launcher.reset();
  EXPECT_EQ(caller_of(ours).error().code, platform::kInvalidParameter);
}

}  // namespace
}  // namespace hostwarden
