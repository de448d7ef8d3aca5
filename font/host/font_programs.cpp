#include "font/host/font_programs.h"

#include "core/bytes/byte_reader.h"
#include "core/bytes/read_file.h"
#include "core/errors/error.h"
#include "font/host/host_files.h"
#include "font/truetype/opentype.h"
#include "font/truetype/truetype.h"
#include "font/type1/type1.h"

#include <algorithm>
#include <optional>
#include <vector>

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

// A file in memory of which only those blocks were read that somebody asked for.
class CPartlyReadFile
{
public:
    explicit CPartlyReadFile(const std::string& path)
        : m_file(path),
          m_data(std::make_unique_for_overwrite<uint8_t[]>(static_cast<size_t>(m_file.Size()))),
          m_hasBlock(Data().size() / kBlockSize + 1)
    {}

    std::span<const uint8_t> Data() const { return {m_data.get(), static_cast<size_t>(m_file.Size())}; }

    // What the file has lost since it was opened is filled with zeros.
    void Fetch(uint64_t offset, uint64_t count)
    {
        const uint64_t end = std::min<uint64_t>(offset + count, Data().size());
        for (uint64_t block = offset / kBlockSize; block * kBlockSize < end; ++block) {
            if (m_hasBlock[block]) continue;
            m_hasBlock[block] = true;
            const auto place = std::span(m_data.get(), Data().size()).subspan(block * kBlockSize);
            Bytes read = m_file.Read(block * kBlockSize, kBlockSize);
            read.resize(std::min(place.size(), kBlockSize));
            std::ranges::copy(read, place.begin());
        }
    }

private:
    static constexpr size_t kBlockSize = 32 * 1024;

    CFileParts m_file;
    std::unique_ptr<uint8_t[]> m_data;
    std::vector<bool> m_hasBlock;
};

// The engine for a TrueType file that reads outlines when they're drawn. They are nearly all of a font for East Asia,
// and a document shows few of them. Null for other files.
TFontProgram LoadWithoutOutlines(const std::string& path, uint32_t face, CErrorLog& log)
{
    struct TProgram {
        CPartlyReadFile File;
        std::optional<CTrueType> Font;
    };
    const std::shared_ptr<TProgram> program(new TProgram{CPartlyReadFile(path)});
    CPartlyReadFile& file = program->File;
    const auto data = file.Data();
    file.Fetch(0, kSfntHeaderSize + 4 * (uint64_t{face} + 1));
    const TSfntKind kind = data.empty() ? TSfntKind::None : GetSfntKind(data);
    const auto begin = FindFace(data, face);
    if ((kind != TSfntKind::TrueType && kind != TSfntKind::Collection) || !begin) return nullptr;

    file.Fetch(*begin, kSfntHeaderSize);
    file.Fetch(*begin, kSfntHeaderSize + U16At(data, *begin + 4) * kSfntRecordSize);
    if (HasCFFOutlines(data, face)) return nullptr;
    for (const TSfntTable& table : ReadSfntDirectory(ByteReader(data).Window(*begin, data.size()))) {
        if (table.Tag != SfntTag("glyf")) file.Fetch(table.Offset, table.Length);
    }
    const auto fetchGlyph = [&file](std::span<const uint8_t> glyph) {
        file.Fetch(static_cast<uint64_t>(glyph.data() - file.Data().data()), glyph.size());
    };
    program->Font.emplace(data, log, TSfntOptions{.Face = face, .FetchGlyph = fetchGlyph});
    return {program, &*program->Font};
}

} // namespace

TFontProgram LoadFontProgram(std::shared_ptr<const Bytes> file, uint32_t face, CErrorLog& log)
{
    if (file->size() < 4) throw CDrvException(Error::ErrorReadingFont);
    switch (GetSfntKind(*file)) {
    case TSfntKind::None: return Make<CType1>(file, log);
    case TSfntKind::OpenType: return Make<COpenType>(file, log);
    default:
        if (HasCFFOutlines(*file, face)) return Make<COpenType>(file, log, TSfntOptions{face});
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
    TFontProgram program;
    if (!file && use == TProgramUse::Drawing) program = LoadWithoutOutlines(path, face, m_log);
    if (!program) {
        if (!file) m_files[path] = file = std::make_shared<const Bytes>(ReadFile(path));
        program = LoadFontProgram(file, face, m_log);
    }
    known = program;
    return program;
}

} // namespace DRV_FONT
