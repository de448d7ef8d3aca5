/*
 * Finds the media type of a file by the extension of its name, from a fixed table that is searched
 * from top to bottom. The data of the file plays no part, so a renamed file gets the type of its
 * new name. A name that matches no row gets a general binary type, so a caller has a usable type
 * in every case and needn't handle a failure.
 */
#include "pdf/files/mime_types.h"

#include "core/bytes/file_name.h"
#include "core/text/text_compare.h"

#include <ranges>

namespace Corvane {

using namespace DOCDRV;

namespace {

// A row is one type with the extensions that lead to it. The first match wins, so an extension
// that is added to a second row further down would have no effect there. The order of the rows
// matters for nothing else. A new type needs just a new row, as the loop below takes its bounds
// from the table.
constexpr struct {
    // Extensions are written without a dot and with exactly one space between them. Two spaces in
    // a row, or one at the end, would make an empty piece, which would then match an empty
    // extension.
    std::string_view Type, Extensions;
} kMimeTypes[] = {
    {"application/emf", "emf"},
    {"application/envoy", "evy"},
    {"application/fractals", "fif"},
    {"application/futuresplash", "spl"},
    {"application/hta", "hta"},
    {"application/mac-binhex40", "hqx"},
    {"application/msword", "doc dot"},
    {"application/oda", "oda"},
    {"application/olescript", "axs"},
    {"application/pdf", "ai pdf"},
    {"application/pics-rules", "prf"},
    {"application/pkcs10", "p10"},
    {"application/pkix-crl", "crl"},
    {"application/postscript", "eps ps"},
    {"application/rtf", "rtf"},
    {"application/vnd.ms-excel", "xla xlc xlm xls xlt xlw"},
    {"application/vnd.ms-outlook", "msg"},
    {"application/vnd.ms-pkicertstore", "sst"},
    {"application/vnd.ms-pkipko", "pko"},
    {"application/vnd.ms-pkiseccat", "cat"},
    {"application/vnd.ms-pkistl", "stl"},
    {"application/vnd.ms-powerpoint", "pot pps ppt"},
    {"application/vnd.ms-project", "mpp"},
    {"application/vnd.ms-works", "wcm wdb wks wps"},
    {"application/winhlp", "hlp"},
    {"application/x-compress", "z"},
    {"application/x-compressed", "tgz"},
    {"application/x-cpio", "cpio"},
    {"application/x-csh", "csh"},
    {"application/x-director", "dcr dir dxr"},
    {"application/x-dvi", "dvi"},
    {"application/x-gtar", "gtar"},
    {"application/x-gzip", "gz"},
    {"application/x-hdf", "hdf"},
    {"application/x-internet-signup", "ins isp"},
    {"application/x-iphone", "iii"},
    {"application/x-javascript", "js"},
    {"application/x-latex", "latex"},
    {"application/x-msaccess", "mdb"},
    {"application/x-mscardfile", "crd"},
    {"application/x-msclip", "clp"},
    {"application/x-msdownload", "dll"},
    {"application/x-msmediaview", "m13 m14 mvb"},
    {"application/x-msmetafile", "wmf"},
    {"application/x-msmoney", "mny"},
    {"application/x-mspublisher", "pub"},
    {"application/x-msschedule", "scd"},
    {"application/x-msterminal", "trm"},
    {"application/x-mswrite", "wri"},
    {"application/x-netcdf", "cdf nc"},
    {"application/x-perfmon", "pma pmc pml pmr pmw"},
    {"application/x-pkcs12", "p12 pfx"},
    {"application/x-pkcs7-certificates", "p7b spc"},
    {"application/x-pkcs7-certreqresp", "p7r"},
    {"application/x-pkcs7-mime", "p7c p7m"},
    {"application/x-pkcs7-signature", "p7s"},
    {"application/x-sh", "sh"},
    {"application/x-shar", "shar"},
    {"application/x-shockwave-flash", "swf"},
    {"application/x-stuffit", "sit"},
    {"application/x-tar", "tar"},
    {"application/x-tcl", "tcl"},
    {"application/x-tex", "tex"},
    {"application/x-texinfo", "texi texinfo"},
    {"application/x-troff", "roff t tr"},
    {"application/x-troff-man", "man"},
    {"application/x-troff-me", "me"},
    {"application/x-troff-ms", "ms"},
    {"application/x-ustar", "ustar"},
    {"application/x-wais-source", "src"},
    {"application/x-x509-ca-cert", "cer crt der"},
    {"application/zip", "zip"},
    {"audio/basic", "au snd"},
    {"audio/mid", "mid rmi"},
    {"audio/mpeg", "mp3"},
    {"audio/x-aiff", "aif aifc aiff"},
    {"audio/x-mpegurl", "m3u"},
    {"audio/x-pn-realaudio", "ra ram"},
    {"audio/x-wav", "wav"},
    {"image/bmp", "bmp"},
    {"image/cis-cod", "cod"},
    {"image/gif", "gif"},
    {"image/ief", "ief"},
    {"image/jp2", "jp2"},
    {"image/jpeg", "jpe jpeg jpg"},
    {"image/jpx", "jpx"},
    {"image/pipeg", "jfif"},
    {"image/png", "png"},
    {"image/svg+xml", "svg"},
    {"image/tif", "tif tiff"},
    {"image/x-cmu-raster", "ras"},
    {"image/x-cmx", "cmx"},
    {"image/x-icon", "ico"},
    {"image/x-portable-anymap", "pnm"},
    {"image/x-portable-bitmap", "pbm"},
    {"image/x-portable-graymap", "pgm"},
    {"image/x-portable-pixmap", "ppm"},
    {"image/x-rgb", "rgb"},
    {"image/x-xbitmap", "xbm"},
    {"image/x-xpixmap", "xpm"},
    {"image/x-xwindowdump", "xwd"},
    {"message/rfc822", "mht mhtml nws"},
    {"text/css", "css"},
    {"text/html", "htm html stm"},
    {"text/iuls", "uls"},
    {"text/plain", "bas c cc cpp h hpp ppd txt"},
    {"text/richtext", "rtx"},
    {"text/scriptlet", "sct"},
    {"text/tab-separated-values", "tsv"},
    {"text/webviewhtml", "htt"},
    {"text/x-component", "htc"},
    {"text/x-setext", "etx"},
    {"text/x-vcard", "vcf"},
    {"video/mpeg", "mp2 mpa mpe mpeg mpg mpv2"},
    {"video/quicktime", "mov qt"},
    {"video/x-la-asf", "lsf lsx"},
    {"video/x-ms-asf", "asf asr asx"},
    {"video/x-msvideo", "avi"},
    {"video/x-sgi-movie", "movie"},
    {"x-world/x-vrml", "flr vrml wrl wrz xaf xof"},
};

} // namespace

// The result points to a literal in the table or to the one at the end, so it stays valid after
// the name is gone.
std::string_view LookupMimeType(std::string_view fileName)
{
    // This is a view and isn't kept beyond the call.
    const std::string_view wanted = GetFileExtension(fileName);
    for (const auto& [type, extensions] : kMimeTypes) {
        // Splitting "jpe jpeg jpg" gives three views into the literal, without copying any text.
        for (const auto extension : std::views::split(extensions, ' ')) {
            // The whole piece has to match, but not its case: "JPG" finds "jpg" and gives
            // "image/jpeg", while "docx" isn't taken for "doc" and falls through to the end.
            if (CompareStr(std::string_view(extension.begin(), extension.end()), wanted, TextMatch::NoCase) == 0)
                return type;
        }
    }
    // Reached after all rows have been tried, for example with "docx", which the table doesn't
    // list.
    return "application/octet-stream";
}

} // namespace Corvane
