// Test programs run side by side, so each process gets a folder of its own as testing::TempDir().

#include <cstdlib>
#include <filesystem>

namespace {

class OwnTempFolder {
  public:
    OwnTempFolder() {
        if (!mkdtemp(path_.data())) std::abort();
        setenv("TEST_TMPDIR", (path_ + "/").c_str(), 1);
    }
    ~OwnTempFolder() {
        std::error_code ignored;
        std::filesystem::remove_all(path_, ignored);
    }

  private:
    std::string path_ = (std::filesystem::temp_directory_path() / "tarn-test-XXXXXX").string();
};

const OwnTempFolder ownTempFolder;

}  // namespace
