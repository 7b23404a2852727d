#include <gtest/gtest.h>
#include <leptonica/allheaders.h>
#include <sys/stat.h>
#include <sys/xattr.h>

#include <fstream>

#include "docminer/recognition/picture.h"
#include "docminer/testing/files.h"
#include "docminer/testing/worker.h"
#include "tests/cases.h"

namespace docminer {
namespace {

TEST_F(WorkerTest, AnswersInOrderUntilTheInputEnds) {
  machine_.write("a", "A");
  machine_.write("latin1", "\xE4");
  Worker worker = start();
  worker.send(frame(document("a").dump()) + frame(document("latin1").dump()) +
              frame(document("a").dump()));
  const std::string found =
      R"({"result":{"Ok":{"Document":"A"}},"cpu_nanos":*,"peak_footprint_bytes":0})";
  EXPECT_TRUE(test::matches(found, worker.receive_frame()));
  EXPECT_TRUE(
      test::matches(R"({"result":{"Err":{"UnsupportedMedia":"latin1 is not valid UTF-8 text"}},*)",
                    worker.receive_frame()));
  EXPECT_TRUE(test::matches(found, worker.receive_frame()));
  worker.close_input();
  EXPECT_EQ(worker.receive(1), "");
  EXPECT_EQ(worker.exit_code(), 0);
  EXPECT_EQ(worker.errors(), "");
}

TEST_F(WorkerTest, EndsWhenItLosesItsRequests) {
  struct Row {
    std::string input;
    std::uint32_t exit_code;
    std::string errors;
  };
  const std::string lost = "ERROR extraction worker lost its request stream: ";
  const std::string stopped = "ERROR extraction worker stopped: ";
  const Row kRows[] = {
      {"\1\2\3", 0, ""},
      {frame("{} ").substr(0, 10), 1, lost + "early eof\n"},
      {std::string("\1\0\0\x10\0\0\0\0", 8), 1,
       lost + "extraction worker frame of 268435457 bytes\n"},
      {frame(""), 1, stopped + "EOF while parsing a value at line 1 column 0\n"},
      {frame("{}"), 1, stopped + "expected value at line 1 column 2\n"},
  };
  for (const Row& row : kRows) {
    SCOPED_TRACE(row.errors);
    Worker worker = start();
    worker.send(row.input);
    if (row.input.size() < 8 || row.errors.ends_with("eof\n")) worker.close_input();
    // As soon as nothing more can come, the launcher closes its end too.
    EXPECT_EQ(worker.receive(1), "");
    worker.close_input();
    EXPECT_EQ(worker.exit_code(), row.exit_code);
    EXPECT_EQ(worker.errors(), row.errors);
  }

  // Nobody hears the error.
  const std::string command =
      '"' + test::finished("docminer").native() + "\" </dev/zero >/dev/null 2>/dev/full";
  EXPECT_EQ(WEXITSTATUS(std::system(command.c_str())), EXIT_FAILURE);
}

TEST_F(WorkerTest, ReadsDocuments) {
  Worker worker = start();
  for (const json& row : test::read_cases("docminer/documents.jsonl")) {
    const std::string name = row[0];
    write_file(machine_, name, row[1]);
    const json result = worker.ask(document(name))["result"];
    const json expected =
        row[2].is_string() ? json{{"Ok", {{"Document", row[2]}}}} : json{{"Err", row[2]}};
    EXPECT_TRUE(test::matches(expected.dump(), result.dump()))
        << name << "\n  " << expected << "\n  " << result;
  }
}

TEST_F(WorkerTest, ReadsLettersThatAreNotEscapedInRtfFiles) {
  const std::string fonts = "{\\rtf1{\\fonttbl{\\f0\\fcharset204 A;}{\\f1\\fcharset128 B;}}\\f0 ";
  machine_.write("old.rtf", fonts + "\xCF\xEE\xE9\xEC\xE8 \xC5\xB8\\f1 \x93\xFA\x83\\\\}");
  machine_.write("new.rtf", fonts + "Пойми е\r\n\xD1\r\n\x91\\f1 日ソ\\'83\\'5c}");
  Worker worker = start();
  EXPECT_EQ(worker.ask(document("old.rtf"))["result"]["Ok"]["Document"], "Пойми Её日ソ");
  EXPECT_EQ(worker.ask(document("new.rtf"))["result"]["Ok"]["Document"], "Пойми её日ソソ");
}

TEST_F(WorkerTest, ReadsWhatAWordProcessorWrites) {
  Worker worker = start();
  for (const std::string_view name : {"letter.docx", "letter.odt", "letter.rtf"}) {
    const std::string text = worker.ask(document(sample(name)))["result"]["Ok"]["Document"];
    for (const std::string_view part :
         {"Garden plan", "We plant five apple trees, see the catalogue for “prices” & sizes.",
          "Größe", "Яблоко", "3 m 🍏", "In a box", "Beside the box.", "The end"}) {
      EXPECT_NE(text.find(part), std::string::npos) << name << " has no " << part << "\n" << text;
    }
    EXPECT_EQ(text.find("deleted words"), std::string::npos) << name;
  }
}

TEST_F(WorkerTest, ReadsManuals) {
  Worker worker = start();
  const json manual = worker.ask(pdf("/usr/share/R/doc/manual/R-intro.pdf"))["result"]["Ok"]["Pdf"];
  EXPECT_EQ(manual["hints"], (json{{"page_count", "113"}, {"ocr_rev", "1"}}));
  const std::string text = manual["text"];
  for (const std::string_view part :
       {"An Introduction to R\n", "We would like to extend warm thanks to Bill Venables",
        "Concept index"}) {
    EXPECT_NE(text.find(part), std::string::npos) << part;
  }
}

TEST_F(WorkerTest, RecognisesTextInPictures) {
  machine_.write("scan.pdf", scanned_pdf());
  machine_.write("a.png", "no picture");
  machine_.write("small.pgm", "P5 10 10 255\n" + std::string(100, '\0'));
  const auto has_text = [](const std::string& text) {
    return text.find("we planted forty apple trees along\nthe northern wall.") != std::string::npos;
  };
  Worker worker = start();
  const json found = worker.ask(image(sample("scan.jpg")))["result"]["Ok"]["Ocr"];
  EXPECT_TRUE(has_text(found["Found"])) << found;
  const json pages = worker.ask(pdf("scan.pdf"))["result"]["Ok"]["Pdf"];
  EXPECT_TRUE(has_text(pages["text"])) << pages;
  EXPECT_EQ(worker.ask(image("a.png"))["result"]["Ok"]["Ocr"], "Empty");
  EXPECT_EQ(worker.ask(image("small.pgm", false))["result"]["Ok"]["Ocr"], "Empty");
  EXPECT_EQ(worker.ask(image("a.png", false))["result"]["Ok"]["Ocr"]["Failed"],
            "Media processing error: Windows OCR failed: The image cannot be decoded.");

  setenv("TESSDATA_PREFIX", "/", 1);
  Worker speechless = start();  // no language is installed
  unsetenv("TESSDATA_PREFIX");
  EXPECT_EQ(speechless.ask(image(sample("scan.jpg")))["result"]["Ok"]["Ocr"], "Unavailable");

  Worker without = start({"x", "--no-ocr"});
  EXPECT_EQ(without.ask(image("none.png"))["result"]["Ok"]["Ocr"], "Unavailable");
  EXPECT_EQ(without.ask(pdf("scan.pdf"))["result"]["Ok"]["Pdf"]["hints"]["ocr_rev"], "0");
}

TEST_F(WorkerTest, ReadsEveryPageOfATiffFileAndThoseThatLieAskew) {
  const std::filesystem::path file = folder() / "pages.tif";
  const auto add = [&](const Picture& page) {
    pixWriteTiff(file.c_str(), page.get(), IFF_TIFF_ZIP, exists(file) ? "a" : "w");
  };
  const Picture level = read_picture(sample("scan.jpg"));
  constexpr float kSlope = 0.1F;
  add(Picture(pixRotate(level.get(), kSlope, L_ROTATE_AREA_MAP, L_BRING_IN_WHITE, 827, 1170)));
  const auto first_page_ends = file_size(file);
  add(level);
  std::fstream(file).seekp(first_page_ends + 1000) << std::string(1000, 'x');
  add(level);
  Worker worker = start();
  const std::string text = worker.ask(image("pages.tif"))["result"]["Ok"]["Ocr"]["Found"];
  const std::string_view line = "we planted forty apple trees along\n";
  const std::size_t first = text.find(line);
  EXPECT_TRUE(first != text.npos && text.find(line, first + 1) != text.npos) << text;
  EXPECT_NE(worker.errors().find("pages=3 pages_left_out=1"), std::string::npos) << worker.errors();
}

TEST_F(WorkerTest, RefusesWhatIsNoFileOfThisMachine) {
  const std::filesystem::path elsewhere = machine_.write("elsewhere.png", "A");
  if (setxattr(elsewhere.c_str(), "user.kestrix.attributes", "0x400020", 8, 0) != 0) {
    GTEST_SKIP() << "this disk keeps no extended attributes";
  }
  mkfifo((folder() / "pipe").c_str(), 0600);
  Worker worker = start();
  const auto error = [&](const json& request) { return worker.ask(request)["result"]["Err"]; };
  EXPECT_EQ(
      error(document("elsewhere.png"))["InvalidInput"],
      "Failed to open file elsewhere.png: Access to the cloud file is denied. (os error 395)");
  EXPECT_EQ(error(document("pipe"))["InvalidInput"],
            "Failed to open file pipe: Access is denied. (os error 5)");
  EXPECT_EQ(error(pdf("pipe"))["InvalidInput"],
            "PDF extraction failed: IO error: Access is denied. (os error 5)");
  EXPECT_EQ(worker.ask(image("elsewhere.png"))["result"]["Ok"]["Ocr"]["Failed"],
            "Media processing error: Failed to read image elsewhere.png for OCR: Access to the "
            "cloud file is denied. (os error 395)");
}

}  // namespace
}  // namespace docminer
