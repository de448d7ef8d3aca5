#include "core/parser/unlock.h"

#include "core/base/saturate.h"
#include "core/errors/error.h"

namespace DOCDRV {

namespace {

constexpr int32_t kShortestKeyBits = 40;
constexpr int32_t kCryptFilterKeyLength = 16;

TCryptMethod MethodOf(const CFileValue& name)
{
    if (name.Is("/V2")) return TCryptMethod::RC4;
    if (name.Is("/AESV2")) return TCryptMethod::AES128;
    if (name.Is("/AESV3")) return TCryptMethod::AES256;
    if (name && !name.Is("/None")) throw CDrvException(Error::UnsupportedEncryptionFilter);
    return TCryptMethod::None;
}

TEncryptDict ReadEncryptDict(const CFileValue& value)
{
    TEncryptDict dict;
    dict.Version = value["/V"].Int().value_or(0);
    dict.Revision = value["/R"].Int().value_or(0);
    // Some programs write the permissions without a sign.
    dict.Permissions = static_cast<int32_t>(Saturate<int64_t>(value["/P"].Number().value_or(-1)));
    dict.EncryptMetadata = dict.Version < 4 || value["/EncryptMetadata"].Bool().value_or(true);
    dict.O = value["/O"].String();
    dict.U = value["/U"].String();
    dict.OE = value["/OE"].String();
    dict.UE = value["/UE"].String();
    dict.Perms = value["/Perms"].String();

    const int32_t length = value["/Length"].Int().value_or(kShortestKeyBits); // in bits or bytes
    dict.KeyLength = length >= kShortestKeyBits ? length / 8 : length;
    if (dict.Version == 1) dict.KeyLength = kShortestKeyBits / 8;
    if (dict.Version == 4) dict.KeyLength = kCryptFilterKeyLength;
    if (dict.Version < 4) return dict;

    for (const auto& [name, filter] : value["/CF"].Entries()) {
        const TCryptMethod method = MethodOf(filter["/CFM"]);
        if (method != TCryptMethod::None && (method == TCryptMethod::AES256) != (dict.Version == 5))
            throw CDrvException(Error::UnsupportedEncryptionFilter); // the key wouldn't fit the cipher
        dict.CryptFilters.emplace(name, method);
    }
    if (value["/StmF"].IsName()) dict.StmF = value["/StmF"].Name();
    if (value["/StrF"].IsName()) dict.StrF = value["/StrF"].Name();
    dict.EFF = value["/EFF"].Name();
    return dict;
}

std::vector<TCredentials> Attempts(const TCredentials& given)
{
    std::vector attempts{given};
    if (given.IsExact) return attempts;
    for (const TPassword& password : {given.Password, {given.Password.Text, TPassword::TEncoding::Raw}, {}}) {
        for (const auto kind : {TPasswordKind::Open, TPasswordKind::Owner}) attempts.push_back({password, kind});
    }
    return attempts;
}

} // namespace

CEncrypt Unlock(const CFileValue& dictionary, const CFileValue& fileID, const TCredentials& credentials)
{
    if (!dictionary["/Filter"].Is("/Standard")) throw CDrvException(Error::UnsupportedEncryptionFilter);
    const TEncryptDict dict = ReadEncryptDict(dictionary);
    if (!CEncrypt::Supports(dict)) throw CDrvException(Error::UnsupportedEncryptionFilter);

    CEncrypt security;
    for (const TCredentials& attempt : Attempts(credentials)) {
        if (security.CheckPassword(dict, fileID[0].String(), attempt.Kind, attempt.Password)) return security;
    }
    if (credentials.Password.Text.empty()) throw CDrvException(Error::NeedPasswordToDecryptFile);
    throw CDrvException(credentials.Kind == TPasswordKind::Owner ? Error::IncorrectOwnerPassword
                                                                 : Error::WrongPassword);
}

void DecryptStrings(TKeptValue& value, const CEncrypt& security, TObjectRef object)
{
    if (const auto string = std::get_if<TKeptString>(&value)) {
        security.DecryptString(string->Data, object);
    } else if (const auto array = std::get_if<TKeptArray>(&value)) {
        for (TKeptValue& item : array->Items) DecryptStrings(item, security, object);
    } else if (const auto dictionary = std::get_if<TKeptDictionary>(&value)) {
        const bool isSignature = FindEntry(dictionary->Entries, "/ByteRange") != nullptr;
        for (auto& [key, entry] : dictionary->Entries) {
            if (!isSignature || key != "/Contents") DecryptStrings(entry, security, object);
        }
    }
}

} // namespace DOCDRV
