#include "font/host/font_programs.h"

#include "core/bytes/read_file.h"
#include "core/errors/error.h"
#include "font/truetype/opentype.h"
#include "font/truetype/truetype.h"
#include "font/type1/type1.h"

namespace DRV_FONT {

using namespace DOCDRV;

namespace {

template <class Engine, class... Options>
TFontProgram Make(std::shared_ptr<const Bytes> file, CErrorLog& log, const Options&... options)
{
    struct TProgram {
        std::shared_ptr<const Bytes> File;
        Engine Font;
    };
    const std::shared_ptr<TProgram> program(new TProgram{file, Engine(*file, log, options...)});
    return {program, &program->Font};
}

} // namespace

TFontProgram LoadFontProgram(std::shared_ptr<const Bytes> file, uint32_t face, CErrorLog& log, TProgramUse use)
{
    if (file->size() < 4) throw CDrvException(Error::ErrorReadingFont);
    switch (GetSfntKind(*file)) {
    case TSfntKind::None: return Make<CType1>(file, log);
    case TSfntKind::OpenType: return Make<COpenType>(file, log);
    default:
        if (use == TProgramUse::Drawing && HasCFFOutlines(*file, face))
            return Make<COpenType>(file, log, TSfntOptions{face});
        return Make<CTrueType>(file, log, TSfntOptions{face});
    }
}

TFontProgram CFontPrograms::Load(const std::string& path, uint32_t face, TProgramUse use)
{
    const auto isGone = [](const auto& entry) { return entry.second.expired(); };
    std::erase_if(m_files, isGone);
    std::erase_if(m_programs, isGone);

    auto& known = m_programs[{path, face, use}];
    if (TFontProgram program = known.lock()) return program;
    std::shared_ptr<const Bytes> file = m_files[path].lock();
    if (!file) m_files[path] = file = std::make_shared<const Bytes>(ReadFile(path));
    const TFontProgram program = LoadFontProgram(file, face, m_log, use);
    known = program;
    return program;
}

} // namespace DRV_FONT
