/*
 * Streams a mapped file through zstd into a newly created one, piece by piece, and stops before
 * the output would pass the caller's limit. After a failure, what was written so far stays in the
 * target.
 */
#include "tracetap/compress.h"

#include <zstd.h>

#include <array>

#include "base/owned.h"
#include "platform/files.h"
#include "platform/mapped_file.h"
#include "platform/new_files.h"

namespace tracetap {

using helper::attempt, helper::Failure, helper::Result;

Result<std::uint64_t> compress(const std::filesystem::path& from, const std::filesystem::path& to,
                               std::uint64_t most) {
  constexpr int kLevel = 6;
  const auto content = TRY(attempt(platform::MappedFile::open(from)));
  const auto file = TRY(attempt(platform::create_file(to)));

  const Owned<ZSTD_CCtx, ZSTD_freeCCtx> context(ZSTD_createCCtx());
  ZSTD_CCtx_setParameter(context.get(), ZSTD_c_compressionLevel, kLevel);
  ZSTD_inBuffer input = {content.bytes().data(), content.bytes().size(), 0};
  std::uint64_t size = 0;
  while (true) {
    std::array<char, 32'768> piece;
    ZSTD_outBuffer output = {piece.data(), piece.size(), 0};
    // The input is complete from the start, so every call asks to end the frame. The result is 0
    // once nothing is left to flush.
    const std::size_t left = ZSTD_compressStream2(context.get(), &output, &input, ZSTD_e_end);
    if (ZSTD_isError(left)) return Failure(ZSTD_getErrorName(left));
    // `size` never passes `most`, so the subtraction can't wrap, as adding to `size` might.
    // Checked before the write, so the file keeps within the limit too.
    if (output.pos > most - size) return Failure("compressed capture exceeded 64 MiB");
    TRY(attempt(platform::write_all(file, {piece.data(), output.pos})));
    size += output.pos;
    if (left == 0) return size;
  }
}

}  // namespace tracetap
