#include "pdf/forms/fields/text_field.h"

#include "core/text/utf.h"
#include "pdf/forms/appearance/field_painter.h"
#include "pdf/forms/appearance/shown_text.h"
#include "pdf/writer/entry_writer.h"

#include <algorithm>
#include <utility>

namespace Corvane {

using namespace DOCDRV;

namespace {

// The limit of PDF/A. Up to there a value is no stream, which many readers don't look into.
constexpr size_t kLongestString = 32767;

std::u16string Masked(const std::u16string& password)
{
    const auto beginsCharacter = [](char16_t unit) { return !DOCDRV::IsLowSurrogate(unit); };
    return std::u16string(static_cast<size_t>(std::ranges::count_if(password, beginsCharacter)), u'*');
}

} // namespace

void CPDFTextField::SetValue(CString value)
{
    CPDFTextField& holder = Holder();
    const bool isSame = !value.IsEmpty() && value == holder.Value;
    holder.Value = std::move(value);
    holder.m_hasNewValue |= !isSame;
    isSame ? SameValueSet() : ValueChanged();
}

void CPDFTextField::SetValues(CString value, CString defaultValue)
{
    if (const auto length = static_cast<size_t>(Holder().MaxLen); length != 0) {
        value.Truncate(length);
        defaultValue.Truncate(length);
    }
    Holder().DefaultValue = std::move(defaultValue);
    Outdate({"/DV"});
    SetValue(std::move(value));
}

void CPDFTextField::SetMaxLen(int32_t length)
{
    length = std::max(length, 0);
    if (std::exchange(Holder().MaxLen, length) == length) return;
    Outdate({"/MaxLen"});
    Holder().LookChanged();
}

void CPDFTextField::MovePropertiesTo(CPDFBaseField& holder)
{
    CPDFBaseField::MovePropertiesTo(holder);
    auto& text = static_cast<CPDFTextField&>(holder);
    text.Value = std::exchange(Value, {});
    text.DefaultValue = std::exchange(DefaultValue, {});
    text.MaxLen = std::exchange(MaxLen, 0);
    text.m_hasNewValue = m_hasNewValue;
}

// In a file the default value is that of a reset, and most programs show none in its place.
bool CPDFTextField::ShowsDefault() const
{
    const CPDFTextField& holder = Holder();
    if (!holder.Value.IsEmpty() || holder.DefaultValue.IsEmpty() || !IsImported) return holder.Value.IsEmpty();
    const CPDFTemplate* const appearance = IsDrawnByViewer ? nullptr : GetAppearanceTemplate();
    return appearance && ReadShownText(*appearance, holder.DefaultValue.UTF16()).Kind == TShownText::TKind::Value;
}

std::u16string CPDFTextField::ShownValue() const
{
    const CPDFTextField& holder = Holder();
    std::u16string text = (ShowsDefault() ? holder.DefaultValue : holder.Value).UTF16();
    return GetEffectiveFlags() & PDF_FIELD_FLAG_PASSWORD ? Masked(text) : text;
}

void CPDFTextField::CreateAppearance(CPDFCore& core)
{
    if (!IsWidget()) return;
    const std::optional<std::u16string> text = TextToDraw(core);
    if (!text) return;
    const uint32_t flags = GetEffectiveFlags();
    const bool hasCells = (flags & PDF_FIELD_FLAG_COMB) != 0;
    const bool isLimited = hasCells || !IsImported || Holder().m_hasNewValue; // scripts don't heed it
    const TTextLayout layout{.IsMultiline = (flags & PDF_FIELD_FLAG_MULTILINE) != 0,
                             .IsComb = hasCells,
                             .MaxLen = isLimited ? Holder().MaxLen : 0};

    SetAppearance(DrawWidget(core, *this, [&](CFieldPainter& painter) {
        if (Barcode) return painter.DrawPlaceholder(); // only viewers can draw the code
        painter.DrawFrame({.CombCells = layout.IsComb ? layout.MaxLen : 0});
        painter.DrawVariableText([&] { painter.DrawText(*text, layout); });
    }));
}

void CPDFTextField::Complete()
{
    if (FindEntry("/V") || Value.Length() < kLongestString / 2) return;
    Bytes bytes = Value.PdfBytes();
    if (bytes.size() <= kLongestString) return;
    m_longValue = std::make_unique<CStreamObj>();
    m_longValue->Stream = CComprStream(std::move(bytes), {});
    m_longValue->SetUsed();
}

void CPDFTextField::ForEachChild(const Visitor& visit) const
{
    if (m_longValue) visit(*m_longValue);
    CPDFBaseField::ForEachChild(visit);
}

void CPDFTextField::WriteEntries(CEntryWriter& entries) const
{
    CPDFBaseField::WriteEntries(entries);
    if (m_longValue)
        entries.Reference("/V", m_longValue.get());
    else if (!Value.IsEmpty() || (!IsPart() && Inherits("/V")))
        entries.String("/V", Value.PdfBytes());
    entries.Text("/DV", DefaultValue);
    if (MaxLen != 0) entries.Integer("/MaxLen", MaxLen);
    if (Barcode) Barcode->Write(entries);
}

} // namespace Corvane
