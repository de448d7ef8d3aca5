/*
 * Replaces files of various owners, groups and modes as an ordinary user and compares their rights
 * afterwards. Each case is prepared as root, run with the effective ids of the program, and
 * examined as root again, so the ids have to be restored before the next case.
 */
#include "core/bytes/output_file.h"
#include "core/errors/error.h"

#include <filesystem>
#include <fstream>
#include <grp.h>
#include <gtest/gtest.h>
#include <sys/stat.h>
#include <unistd.h>

using namespace DOCDRV;

// A program that rewrites the file of another user mustn't open it to strangers.
TEST(OutputFile, LeavesTheFileThatItReplacesToThoseWhoHadIt)
{
    constexpr uid_t kProgram = 1000, kOther = 1001;
    constexpr gid_t kOwnGroup = 100, kSharedGroup = 2000, kForeignGroup = 3000;
    const struct {
        uid_t Owner;
        gid_t Group;
        mode_t Mode;
        gid_t NewGroup;
        mode_t NewMode; // 0 when the file is refused
    } cases[] = {{kOther, kSharedGroup, 0660, kSharedGroup, 0660}, {kOther, kForeignGroup, 0646, kOwnGroup, 0644},
                 {kOther, kForeignGroup, 0606, kOwnGroup, 0600},   {kProgram, kOwnGroup, 0640, kOwnGroup, 0640},
                 {kOther, kSharedGroup, 0640, kSharedGroup, 0},    {kProgram, kOwnGroup, 0444, kOwnGroup, 0}};
    if (geteuid() != 0) GTEST_SKIP() << "only root can make files of other users";

    const auto directory = std::filesystem::path(testing::TempDir()) / ("corvane_rights_" + std::to_string(getpid()));
    const auto path = directory / "file";
    std::filesystem::create_directory(directory);
    std::filesystem::permissions(directory, std::filesystem::perms::all);
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << std::oct << c.Mode << " of group " << std::dec << c.Group);
        std::filesystem::remove(path);
        std::ofstream(path) << "old";
        ASSERT_EQ(chown(path.c_str(), c.Owner, c.Group) + chmod(path.c_str(), c.Mode), 0);

        // The program is a member of the shared group but not of the foreign one. Only effective
        // ids change, so that root can be taken back.
        ASSERT_EQ(setgroups(1, &kSharedGroup) + setegid(kOwnGroup) + seteuid(kProgram), 0);
        bool isRefused = false;
        try {
            COutputFile(path, COutputFile::TReplace::WhenComplete).Close();
        } catch (const CDrvException& error) {
            // An error with another code leaves this false and fails the case below.
            isRefused = error.Code() == Error::CannotOpenFile;
        }
        ASSERT_EQ(seteuid(0) + setegid(0), 0);

        struct stat file {};
        ASSERT_EQ(stat(path.c_str(), &file), 0);
        EXPECT_EQ(isRefused, c.NewMode == 0);
        EXPECT_EQ(file.st_gid, c.NewGroup);
        // A refused file must keep its old mode.
        EXPECT_EQ(file.st_mode & 0777, isRefused ? c.Mode : c.NewMode);
    }
    std::filesystem::remove_all(directory);
}
