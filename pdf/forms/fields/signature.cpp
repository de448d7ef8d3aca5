#include "pdf/forms/fields/signature.h"

#include "core/bytes/hex.h"
#include "pdf/writer/entry_writer.h"
#include "pdf/writer/writer.h"

#include <algorithm>
#include <string_view>

namespace Corvane {

using namespace DOCDRV;

namespace {

constexpr std::string_view kRangeBegin = "/ByteRange[0 ";
constexpr size_t kRangeRoom = 59; // for three numbers of 18 digits

template <class Item>
const Item* DataOrNull(const std::vector<Item>& items)
{
    return items.empty() ? nullptr : items.data();
}

} // namespace

TSigDictRecord CPDFSigFieldCert::Record() const
{
    TSigDictRecord record{.StructSize = sizeof(TSigDictRecord),
                          .ByteRange = DataOrNull(ByteRange),
                          .ByteRangeCount = static_cast<int32_t>(ByteRange.size() / 2),
                          .Cert = DataOrNull(Certificate),
                          .CertLen = static_cast<uint32_t>(Certificate.size()),
                          .Changes = Changes.size() >= 3 ? Changes.data() : nullptr,
                          .Contents = DataOrNull(Contents),
                          .ContentsSize = static_cast<uint32_t>(Contents.size()),
                          .Filter = Filter.Name(),
                          .SignTime = Time.empty() ? nullptr : Time.c_str(),
                          .PropAuthTime = AuthTime,
                          .PropAuthType = AuthType.Name(),
                          .Revision = Revision,
                          .SubFilter = SubFilter.Name(),
                          .Version = Version};
    ContactInfo.GetText(record.ContactInfoA, record.ContactInfoW);
    Location.GetText(record.LocationA, record.LocationW);
    Signer.GetText(record.NameA, record.NameW);
    Reason.GetText(record.ReasonA, record.ReasonW);
    return record;
}

CPDFNewSignature::CPDFNewSignature(CPDFSigFieldCert texts, uint32_t size, bool isDetached)
    : Texts(std::move(texts)), m_size(size)
{
    Texts.Filter = TNameValue("Adobe.PPKLite");
    Texts.SubFilter = TNameValue(isDetached ? "adbe.pkcs7.detached" : "adbe.pkcs7.sha1");
    SetUsed();
}

void CPDFNewSignature::Write(CPDFWriter& writer)
{
    CStream& out = writer.Out();
    CEntryWriter entries(writer, *this);
    writer.BeginDictionary(*this);
    entries.Name("/Type", "/Sig");
    entries.Name("/Filter", Texts.Filter.Text());
    entries.Name("/SubFilter", Texts.SubFilter.Text());
    entries.Text("/ContactInfo", Texts.ContactInfo);
    entries.Text("/Location", Texts.Location);
    entries.Text("/M", CString(FormatPDFDate(Time)));
    entries.Text("/Name", Texts.Signer);
    entries.Text("/Reason", Texts.Reason);

    // This string is never encrypted.
    out.Write("/Contents");
    m_gapBegin = out.Tell();
    out.Put('<');
    for (uint32_t i = 0; i < m_size; ++i) out.Write("00");
    out.Put('>');
    out.Write(kRangeBegin);
    out.Write(std::string(kRangeRoom, ' '));
    writer.EndDictionary(*this);
}

void CPDFNewSignature::WriteByteRange(CStream& file) const
{
    const std::string numbers = Format("%u %u %u]", GapBegin(), GapEnd(), file.Tell() - GapEnd());
    file.Overwrite(GapEnd() + kRangeBegin.size(), BytesOf(numbers));
}

void CPDFNewSignature::WriteContents(CStream& file, std::span<const uint8_t> signature) const
{
    file.Overwrite(GapBegin() + 1, BytesOf(BinToHex(signature)));
}

} // namespace Corvane
