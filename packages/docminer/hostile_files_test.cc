/*
 * Gives a running worker files made to exhaust its memory, its time or the process that reads
 * them, and checks that it still answers. Most tests write their files to the test's folder, start
 * a worker, send requests and compare the JSON that comes back. The helpers below look at the
 * worker from outside, through /proc: its memory and the child process that does the reading.
 * Tests that have to act while a file is being read send the request and fetch the answer later,
 * instead of asking and waiting.
 */
#include <gtest/gtest.h>
#include <sys/resource.h>

#include <fstream>
#include <thread>

#include "docminer/testing/files.h"
#include "docminer/testing/worker.h"
#include "platform/cpu_time.h"
#include "tests/cases.h"
#include "tests/eventually.h"
#include "tests/fast_clock.h"

namespace docminer {
namespace {

using namespace std::chrono_literals;

class HostileFiles : public WorkerTest {
 protected:
  // The message is a pattern in which * stands for any text. An error of another kind gives an
  // empty string here, which doesn't match.
  void expect_error(Worker& worker, const json& request, const std::string& kind,
                    std::string_view message) {
    const json result = worker.ask(request)["result"];
    EXPECT_TRUE(test::matches(message, result["Err"].value(kind, ""))) << request << result;
  }
};

std::string repeated(std::string_view text, int times) {
  std::string result;
  while (times-- > 0) result += text;
  return result;
}

/// The number behind a name in a process's status.
long status_of(pid_t process, std::string_view name) {
  // Goes through the file word by word, so the name has to include its colon, as in "VmHWM:". The
  // memory values are in KB. The result is -1 if the name or the whole file is missing, which is
  // also how a process that has ended looks.
  std::ifstream status(fmt::format("/proc/{}/status", process));
  for (std::string word; status >> word;) {
    if (long value = 0; word == name && status >> value) return value;
  }
  return -1;
}

/// The process that reads a file for the program, once there is one.
pid_t child_of(pid_t process) {
  // Stays 0 if no child shows up in time. With several children the first one listed is taken.
  pid_t child = 0;
  test::eventually([&] {
    std::ifstream(fmt::format("/proc/{0}/task/{0}/children", process)) >> child;
    return child != 0;
  });
  return child;
}

TEST_F(HostileFiles, DocumentsAreReadWithinLimits) {
  // A million open elements, where the XML reader stops at the 10,001st.
  write_zip(folder() / "deep.odt", {{"content.xml", repeated("<text:p>", 1'000'000)}});
  // A tag that doesn't end: its 30,000,000 bytes are more than the 16 MiB that the reader lets the
  // parser hold back.
  write_zip(folder() / "tag.odt", {{"content.xml", "<text:p x='" + repeated("x", 30'000'000)}});
  // 50,000 attributes with default values, which the parser would add to each of a million
  // elements: 50 billion in all. The reader gives up at the first such declaration.
  std::string defaults;
  for (int i = 0; i < 50'000; ++i) defaults += fmt::format(" a{} CDATA ''", i);
  write_zip(folder() / "defaults.odt",
            {{"content.xml", "<!DOCTYPE d [<!ATTLIST e" + defaults + ">]><d>" +
                                 repeated("<e/>", 1'000'000) + "</d>"}});
  // Each of the 3,000,000 attributes refers to b, and b 300 times to a: 900 million expansions
  // that yield no text, so a limit on the text alone wouldn't stop them.
  write_zip(folder() / "entities.odt",
            {{"content.xml", "<!DOCTYPE d [<!ENTITY a ''><!ENTITY b '" + repeated("&a;", 300) +
                                 "'>]><d>" + repeated("<e a='&b;'/>", 3'000'000) + "</d>"}});
  // 20,000,000 bytes, as é takes two. The cut at 16 MiB, an even number, falls between two
  // characters, so the expected size is exactly the limit. That the element stays open is no
  // error.
  write_zip(folder() / "long.odt", {{"content.xml", "<text:p>" + repeated("é", 10'000'000)}});
  // The escaped byte 83 and the plain letter A after it are one character in code page 932. It
  // takes three bytes in UTF-8, hence 3,000,000 for a million of them. Decoding the two separately
  // would give another size.
  machine_.write("long.rtf", "{\\rtf1\\ansicpg932 " + repeated("\\'83A", 1'000'000) + "}");
  machine_.write("deep.rtf", "{\\rtf1" + std::string(10'000'000, '{'));
  machine_.write("long.txt", std::string(20 << 20, 'a'));
  // One byte below the limit and then a character of two. The cut would split the é, so it has to
  // go as a whole, and the text ends one byte short of 16 MiB.
  machine_.write("torn.txt", std::string((16 << 20) - 1, 'a') + "é");
  // One worker gets all the files, so each answer also shows that the files before it did no
  // lasting harm.
  Worker worker = start();
  expect_error(worker, document("deep.odt"), "InvalidInput", "*: failed to decode content");
  expect_error(worker, document("tag.odt"), "InvalidInput", "*: failed to decode content");
  expect_error(worker, document("entities.odt"), "InvalidInput", "*: failed to decode content");
  expect_error(worker, document("defaults.odt"), "InvalidInput", "*: failed to decode content");
  expect_error(worker, document("deep.rtf"), "InvalidInput", "*: [RTF Parser] : *");
  for (const auto& [name, size] : {std::pair("long.odt", 16 << 20),
                                   {"long.rtf", 3'000'000},
                                   {"long.txt", 16 << 20},
                                   {"torn.txt", (16 << 20) - 1}}) {
    const std::string text = worker.ask(document(name))["result"]["Ok"]["Document"];
    EXPECT_EQ(text.size(), size) << name;
  }
#ifndef __SANITIZE_ADDRESS__
  // In KB. The sanitizer needs several times as much.
  constexpr long kMostMemory = 300'000;
  // The highest memory use so far, not the present one, so it has to be read after the last
  // document. The child is checked as well because the documents are read there.
  EXPECT_LT(status_of(worker.id(), "VmHWM:"), kMostMemory);
  EXPECT_LT(status_of(child_of(worker.id()), "VmHWM:"), kMostMemory);
#endif
}

TEST_F(HostileFiles, WhereNothingIsLeftARequestFailsAlone) {
#ifdef __SANITIZE_ADDRESS__
  GTEST_SKIP() << "the sanitizers need memory and descriptors themselves";
#endif
  machine_.write("a", "A");
  Worker worker = start();
  // Sets a limit on the running worker for a single request. Only the soft limit changes: the hard
  // one stays as it was, as lowering it could prevent the way back.
  const auto with_limit = [&](auto resource, rlim_t most, const json& request) {
    rlimit usual;
    prlimit(worker.id(), resource, nullptr, &usual);
    const rlimit limit{most, usual.rlim_max};
    prlimit(worker.id(), resource, &limit, nullptr);
    const json result = worker.ask(request)["result"];
    prlimit(worker.id(), resource, &usual, nullptr);
    return result;
  };
  // Descriptors that are already open keep working under a limit of 0, so the request and its
  // answer get through, but no new one can be opened. It has to be the first document: later ones
  // could go to a reader that is already running.
  EXPECT_EQ(with_limit(RLIMIT_NOFILE, 0, document("a"))["Err"]["Media"],
            "text extraction task failed to join: The system cannot open the file. (os error 4)");
  // The status has KB and the limit wants bytes. 8 MiB above what is in use is enough to take the
  // request but not to recognise the picture. That failure comes as an OCR status under Ok, unlike
  // the one above.
  const rlim_t used = status_of(worker.id(), "VmSize:") * 1024;
  EXPECT_EQ(
      with_limit(RLIMIT_AS, used + (8 << 20), image(sample("scan.jpg")))["Ok"]["Ocr"]["Failed"],
      "Media processing error: OCR task failed to join: std::bad_alloc");
  // With the usual limits back, the same worker must succeed with the file it failed on before.
  EXPECT_EQ(worker.ask(document("a"))["result"]["Ok"]["Document"], "A");
}

TEST_F(HostileFiles, DamagedAndLockedPdfFilesAreErrors) {
  // {0} fills both password entries with the same 64 hex digits, the 32 bytes that this revision
  // of the encryption requires.
  const std::string locked = fmt::format(
      "/Encrypt<</Filter/Standard/V 1/R 2/P -4/O<{0}>/U<{0}>>>/ID[<00><00>]", std::string(64, '0'));
  machine_.write("empty.pdf", "");
  machine_.write("noise.pdf", std::string(100'000, '%'));
  machine_.write("locked.pdf", make_pdf({kOnePage, page(""), stream("", "")}, locked));
  // A page object without the list of pages that it belongs to.
  machine_.write("cut.pdf", "%PDF-1.4\n3 0 obj\n" + page("") + "\nendobj\n");
  Worker worker = start();
  expect_error(worker, pdf("cut.pdf"), "InvalidInput",
               "PDF extraction failed: the list of the pages is missing");
  expect_error(worker, pdf("empty.pdf"), "InvalidInput",
               "PDF extraction failed: File is empty (0 bytes)");
  expect_error(worker, pdf("noise.pdf"), "InvalidInput", "PDF extraction failed: *");
  // A different kind from the damaged files: the file is intact, but can't be opened.
  expect_error(worker, pdf("locked.pdf"), "UnsupportedMedia",
               "PDF cannot be indexed: PDF is encrypted and could not be decrypted (unsupported "
               "encryption or password required)");
}

/// A page that draws a form that draws another five times, and so on: it never ends.
std::string endless_pdf() {
  // The first entry becomes object 2, as the references to it show. So the page with "Hello" is
  // object 3, the endless page is object 5, and its content, object 7, draws the first form,
  // object 8.
  std::vector<std::string> objects = {"<</Type/Pages/Count 2/Kids[3 0 R 5 0 R]>>",
                                      page("/Font<</F 6 0 R>>"),
                                      stream("", "BT /F 12 Tf 72 700 Td (Hello) Tj ET"),
                                      "<</Type/Page/Parent 2 0 R/MediaBox[0 0 595 842]"
                                      "/Resources<</XObject<</X 8 0 R>>>>/Contents 7 0 R>>",
                                      "<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>",
                                      stream("", "/X Do")};
  // Adds the forms 8 to 38, each drawing the next one five times. Form 8 is drawn once, form 9
  // five times, and form 38 would be drawn 5^30 times, about 9 * 10^20. The reference in the last
  // one leads to no object.
  for (int next = 9; next < 40; ++next) {
    objects.push_back(stream(
        fmt::format("/Type/XObject/Subtype/Form/BBox[0 0 9 9]/Resources<</XObject<</X {} 0 R>>>>",
                    next),
        "/X Do /X Do /X Do /X Do /X Do"));
  }
  return make_pdf(objects);
}

TEST_F(HostileFiles, PagesThatNeverEndAreGivenUp) {
  machine_.write("endless.pdf", endless_pdf());
  // Claims two billion pages and has one. The work must not follow the claim.
  machine_.write("count.pdf", make_pdf({"<</Type/Pages/Count 2000000000/Kids[3 0 R]>>",
                                        page("/Font<</F 5 0 R>>"),
                                        stream("", "BT /F 12 Tf 72 700 Td (Hello) Tj ET"),
                                        "<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>"}));
  const test::FastClock clock(20);  // a minute takes three seconds
  Worker worker = start({"--no-ocr"});
  // The first file costs its second page and is marked as incomplete; the second has its whole
  // text and isn't.
  for (const auto& [name, page_count] : {std::pair("endless.pdf", "2"), {"count.pdf", "6"}}) {
    const json result = worker.ask(pdf(name))["result"]["Ok"]["Pdf"];
    EXPECT_EQ(result["text"], "Hello") << name;
    EXPECT_EQ(result["hints"]["page_count"], page_count) << name;
    // One side has to be a std::string, otherwise two pointers would be compared instead of the
    // names.
    EXPECT_EQ(result["ocr_incomplete"], name == std::string("endless.pdf"));
  }
}

TEST_F(HostileFiles, APageThatCrashesTheReaderCostsNoOther) {
  std::string file = endless_pdf();
  // Puts the endless page first, so that "Hello" can only be had by going on after the crash. The
  // replacement is as long as the original, 11 characters, which keeps the positions of the
  // objects in the file.
  file.replace(file.find("3 0 R 5 0 R"), 11, "5 0 R 3 0 R");
  machine_.write("crash.pdf", file);
  const test::FastClock clock(20);
  Worker worker = start({"--no-ocr"});
  // Not ask, which would wait for the answer: the reader has to be killed before there is one.
  worker.send(frame(pdf("crash.pdf").dump()));
  const pid_t reader = child_of(worker.id());
  // Once the reader has used this much processor time it is past its start and at work. Killed
  // earlier, it might not have reached the page.
  EXPECT_TRUE(test::eventually([&] { return platform::process_cpu_time(reader) > 300ms; }));
  kill(reader, SIGKILL);
  EXPECT_EQ(json::parse(worker.receive_frame())["result"]["Ok"]["Pdf"]["text"], "Hello");
}

TEST_F(HostileFiles, OnlyBackgroundWorkHasALowPriorityAndAllEndsWithTheInput) {
  machine_.write("endless.pdf", endless_pdf());
  for (const bool interactive : {false, true}) {
    Worker worker = start();
    worker.send(frame(pdf("endless.pdf", interactive).dump()));
    const pid_t child = child_of(worker.id());
    // To getpriority, 0 would mean the test's own process, and the comparison below would say
    // nothing.
    ASSERT_GT(child, 0);
    const int usual = getpriority(PRIO_PROCESS, worker.id());
    // A higher value is a lower priority. In the background the change gets up to 10 seconds to
    // appear and the loop ends as soon as it does; for interactive work its absence is watched for
    // 100 ms.
    for (int tries = 0; tries < (interactive ? 10 : 1000); ++tries) {
      if (getpriority(PRIO_PROCESS, child) > usual) break;
      std::this_thread::sleep_for(10ms);
    }
    EXPECT_EQ(getpriority(PRIO_PROCESS, child) > usual, !interactive);
    // The page is still being read at this moment. The worker must nevertheless end with success
    // and take the child with it.
    worker.close_input();
    EXPECT_EQ(worker.exit_code(), 0);
    // What has ended has no memory, even before somebody collects it.
    EXPECT_TRUE(test::eventually([&] { return status_of(child, "VmRSS:") == -1; }))
        << "it goes on alone";
  }
}

}  // namespace
}  // namespace docminer
