#include <algorithm>
#include <cstdlib>

#include "messages/zip_tool.h"

// A compressed packet as a server may send it, behind two bytes with the size that it claims to have.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    if (size < 2) return 0;
    const int claimed = data[0] + 256 * data[1], zipped = static_cast<int>(size) - 2;
    std::vector<uint8_t> result(static_cast<size_t>(claimed));
    const bool isWhole = ZipTool::RestoreZipData({data, size}, 2, zipped, result, claimed);

    std::span<uint8_t> input, output;
    if (!ZipTool::ReadyZipBuffer(input, zipped)) return 0;
    std::copy_n(data + 2, zipped, input.begin());
    const int count = ZipTool::UnCompress(zipped, claimed);
    ZipTool::PeekResultBuffer(output);
    if (isWhole != (count == claimed)) std::abort();
    if (isWhole && !std::equal(result.begin(), result.end(), output.begin())) std::abort();
    return 0;
}
