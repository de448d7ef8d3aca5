#pragma once

#include "image/jbig2/huffman.h"
#include "image/jbig2/mq_decoder.h"
#include "image/jbig2/refinement_region.h"

#include <array>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>

namespace DOCDRV {

// The numbers that symbol dictionaries and text regions are made of. Each has its own contexts or Huffman table.
enum class TJB2Field {
    DeltaHeight,
    DeltaWidth,
    BitmapSize,
    AggregateCount,
    ExportRun,
    FirstS,
    DeltaS,
    DeltaT,
    InstanceT,
    IsRefined,
    RefinedWidth,
    RefinedHeight,
    RefinedX,
    RefinedY,
    RefinedSize,
};
inline constexpr size_t kJB2Fields = static_cast<size_t>(TJB2Field::RefinedSize) + 1;

// How many bits tell so many things apart.
int JB2CodeLength(uint64_t count);

// Reads the values of a symbol dictionary or a text region, whichever way they are coded.
class IJB2Values
{
public:
    virtual ~IJB2Values() = default;

    // Nothing for the out-of-band value, which ends a list.
    virtual std::optional<int64_t> ReadInList(TJB2Field field) = 0;
    int64_t Read(TJB2Field field) { return ReadInList(field).value_or(0); }
    // A value for which Huffman-coded data has so many plain bits.
    virtual int64_t ReadPlain(TJB2Field field, int bits) = 0;
    virtual uint64_t ReadSymbolID() = 0;
    virtual void ReadRefinement(CJB2Refiner& refiner, CJB2Bitmap& bitmap, const CJB2Bitmap& reference, int64_t dx,
                                int64_t dy) = 0;
    // The values no longer come from the data.
    virtual bool IsExhausted() const = 0;
};

// T.88, annex A.
class CJB2ArithmeticValues : public IJB2Values
{
public:
    CJB2ArithmeticValues(const CMQDecoder& decoder, size_t symbolCount, CJB2Work& work);

    std::optional<int64_t> ReadInList(TJB2Field field) override;
    int64_t ReadPlain(TJB2Field field, int) override { return Read(field); }
    uint64_t ReadSymbolID() override;
    void ReadRefinement(CJB2Refiner& refiner, CJB2Bitmap& bitmap, const CJB2Bitmap& reference, int64_t dx,
                        int64_t dy) override;
    bool IsExhausted() const override { return Decoder.IsExhausted(); }

    CMQDecoder Decoder;

private:
    CJB2Work& m_work;
    std::array<std::array<TMQContext, 512>, kJB2Fields> m_contexts{};
    TMQContexts m_symbolContexts;
};

// T.88, annex B.
class CJB2HuffmanValues : public IJB2Values
{
public:
    // The custom tables are those that the segment refers to.
    CJB2HuffmanValues(std::span<const uint8_t> data, std::span<const CJB2CodeTable* const> customTables,
                      size_t symbolCount, CJB2Work& work);

    // Gives a field one of some standard tables, or for a choice beyond them the next custom table.
    void ChooseTable(TJB2Field field, std::initializer_list<int> standardTables, uint32_t choice = 0);
    // Symbols have codes of one length, unless the data begins with a table for them (7.4.3.1.7).
    void ReadSymbolTable();

    std::optional<int64_t> ReadInList(TJB2Field field) override;
    int64_t ReadPlain(TJB2Field, int bits) override { return Bits.ReadBits(bits); }
    uint64_t ReadSymbolID() override;
    void ReadRefinement(CJB2Refiner& refiner, CJB2Bitmap& bitmap, const CJB2Bitmap& reference, int64_t dx,
                        int64_t dy) override;
    bool IsExhausted() const override { return Bits.IsExhausted(); }

    CJB2Bits Bits;

private:
    CJB2Work& m_work;
    std::span<const CJB2CodeTable* const> m_customTables; // those not chosen yet
    size_t m_symbolCount;
    std::array<const CJB2CodeTable*, kJB2Fields> m_tables{};
    std::array<std::optional<CJB2CodeTable>, kJB2Fields> m_standardTables;
    std::optional<CJB2CodeTable> m_symbolTable;
};

} // namespace DOCDRV
