/* Corvane: creates, opens, rewrites and renders PDF files.
 *
 *     IPDF* pdf = pdfNewPDF();
 *     pdfCreateNewPDFA(pdf, "hello.pdf");
 *     pdfAppend(pdf);
 *     pdfSetFontA(pdf, "Helvetica", PDF_FONT_STYLE_REGULAR, 12.0, 0, PDF_CP_1252);
 *     pdfWriteTextA(pdf, 50.0, 700.0, "Hello");
 *     pdfEndPage(pdf);
 *     pdfCloseFile(pdf);
 *     pdfDeletePDF(pdf);
 *
 * Unless a comment says otherwise
 * - a function answers 1 when it did its work and 0 when it failed; one that answers a handle, an index or a count
 *   answers a negative error code instead. The error callback (pdfSetOnErrorProc) and pdfGetErrorMessage tell why it
 *   failed;
 * - every function answers 0 for a null instance;
 * - text is 8-bit (Windows-1252, or UTF-8 after pdfSetGStateFlags) in a function whose name ends in A and UTF-16 in one
 *   whose name ends in W; a text without a length ends with a zero. 8-bit text in records is always Windows-1252;
 * - coordinates are in units of 1/72 inch, from the lower left corner of the page;
 * - what a function hands out by a pointer belongs to the instance. A text that was converted for the caller is valid
 *   until five more were handed out.
 *
 * Each group of this file begins with a comment that has its name and a few calls that show its use. They take for
 * granted the open document, the open page and the font that they need, and leave out most checks of the answers.
 *
 *   Documents       The instance; Errors; Creating and writing documents; Encryption; Signatures; Document properties;
 *                   How viewers show and print the document
 *   Drawing         Pages; Coordinates; Paths; Graphics state; Colours; Colour spaces; Colour management and output
 *                   intents; Patterns and shadings; Templates
 *   Writing         Fonts; Finding fonts; Fonts of the document; Text; Formatted text
 *   Pictures        Images; Settings for new images; Questions about image files; Images of the document; Writing image
 *                   files
 *   Clicking        Annotations; Links; Settings for new annotations; Reading annotations; Changing annotations;
 *                   3D annotations; Actions; Attaching actions
 *   Forms           Form fields; Settings for new form fields; Finding and deleting fields; Properties of a field;
 *                   Values of fields; Button images, signature fields and whole forms; Reading fields
 *   Finding the way Bookmarks; Named destinations; Document scripts; Page labels and articles; Layers; Structure;
 *                   Embedded files; Collections of embedded files
 *   Other files     Importing PDF files; Reading the content of pages; Checking and converting pages; Rendering pages
 *   Helpers         Tables; Clipping polygons; Text conversions; Without a use on this platform; For other languages
 *                   and old programs
 */
#ifndef CORVANE_H
#define CORVANE_H

#include <stdint.h>

#if !defined(__cplusplus)
#include <uchar.h>
#endif

#if defined(__GNUC__)
#define CORVANE_API __attribute__((visibility("default")))
#else
#define CORVANE_API
#endif

#ifdef __cplusplus
extern "C" {
#endif

typedef struct IPDF IPDF;               /* a document instance */
typedef struct IPage IPage;             /* a page or template of a document */
typedef struct IFont IFont;             /* a font of a document */
typedef struct IColorSpace IColorSpace; /* a colour space of a document */
typedef struct IFunction IFunction;     /* a function that a colour space uses */
typedef struct IField IField;           /* a form field */
typedef struct ISoftMask ISoftMask;     /* a soft mask, used in a graphics state */
typedef struct IImage IImage;           /* an image of a document */
typedef struct IRasterizer IRasterizer; /* renders pages into a bitmap */
typedef struct ITable ITable;           /* a table to lay out on pages */
typedef struct IClipper IClipper;       /* clips polygons */

typedef struct TRect {
    double Left, Bottom, Right, Top;
} TRect;

typedef struct TFloatRect {
    float Left, Bottom, Right, Top;
} TFloatRect;

/* Maps (u, v) to (a*u + c*v + x, b*u + d*v + y). */
typedef struct TMatrix {
    double a, b, c, d, x, y;
} TMatrix;

/* The instance
 *
 *     IPDF* pdf = pdfNewPDF();
 *     pdfSetGStateFlags(pdf, PDF_GSTATE_UTF8, 0);
 *     ...                                              // any number of documents
 *     pdfDeletePDF(pdf);
 */

/* Makes an instance; null when memory is short. One instance makes many documents, one after the other, and is used by
 * one thread at a time. */
CORVANE_API IPDF* pdfNewPDF(void);

/* Frees the instance with everything it holds; an open document is dropped unwritten. Fails in a callback of the
 * instance. */
CORVANE_API int32_t pdfDeletePDF(IPDF* pdf);

/* Drops the document in memory. What was set for this document goes with it: its properties, its PDF version and page
 * size, how viewers show it, the graphics state with the text settings, the annotation flags, the icon colour, the link
 * highlight mode, the transparent colour, and the switches for new images, transparency, passwords and appearances. The
 * page coordinates, the orientation and all other settings stay. */
CORVANE_API int32_t pdfFreePDF(IPDF* pdf);

/* The version of this library. */
CORVANE_API const char* pdfGetCorvaneVersion(void);

/* Lets several threads reach the instance for importing, rendering, colour management and the error log; off at first.
 * Their calls then take turns, but the log can be read at any time, and asking for a message that it doesn't have is
 * not reported. Settings are changed by one thread only. */
CORVANE_API int32_t pdfEnableMutex(IPDF* pdf, int32_t enable);

/* Checks digests, type sizes and exception handling and prints the outcome to the standard output and error streams. */
CORVANE_API int32_t pdfSelfTest(IPDF* pdf);

/* A step for growing memory, which is only kept: page content grows as it needs. Set in kilobytes, read in bytes (4096
 * at first). Setting answers the kilobytes that were accepted. */
CORVANE_API int32_t pdfSetAllocBy(IPDF* pdf, int32_t kilobytes);
CORVANE_API int32_t pdfGetAllocBy(IPDF* pdf);

/* Switches for pdfSetGStateFlags. */
enum {
    PDF_GSTATE_RESTORE_COORDS = 0x01,  /* pdfRestoreGraphicState brings back the page coordinates and font origin too */
    PDF_GSTATE_DIRECT_COORDS = 0x02,   /* rotating, scaling, skewing and moving last until the next pdfSetPageCoords */
    PDF_GSTATE_IMAGE_COLORS = 0x08,    /* an image keeps its own colour space instead of taking the fill colour's */
    PDF_GSTATE_IGNORE_PROFILES = 0x10, /* leaves out the ICC profiles of image files */
    PDF_GSTATE_UTF8 = 0x20             /* 8-bit text is UTF-8 */
};

/* Adds switches to those that are set, or replaces all of them when reset isn't 0. */
CORVANE_API int32_t pdfSetGStateFlags(IPDF* pdf, int32_t flags, int32_t reset);
CORVANE_API int32_t pdfGetGStateFlags(IPDF* pdf);

/* Errors
 *
 *     pdfSetOnErrorProc(pdf, NULL, OnError);           // hears of an error as it happens
 *     if (!pdfEndPage(pdf)) puts(pdfGetErrorMessage(pdf));
 *
 *     TErrLogRecord entry;                             // what didn't stop the work
 *     entry.StructSize = sizeof entry;
 *     for (int32_t i = 0; i < pdfGetErrLogMessageCount(pdf); ++i)
 *         if (pdfGetErrLogMessage(pdf, i, &entry)) puts(entry.Message);
 */

/* The kinds of errors, as the error callback gets them. A negative error code holds the same bit: -code & kind. */
enum {
    PDF_ERROR_WARNING = 0x02000000, /* the work went on, something was skipped or changed */
    PDF_ERROR_STATE = 0x04000000,   /* the call doesn't fit the state of the document, such as no open page */
    PDF_ERROR_VALUE = 0x08000000,   /* an argument, or a value in the data, isn't valid */
    PDF_ERROR_FONT = 0x10000000,    /* a font file is damaged or can't be used */
    PDF_ERROR_FATAL = 0x20000000,   /* the document can't go on and was dropped */
    PDF_ERROR_FILE = 0x40000000     /* a file can't be opened or read */
};

/* Hears about an error: its number, the message, which is valid during the call, and its kind (PDF_ERROR_...).
 * Answer 0 to go on; any other value drops the document. The callback can't end or delete a page while the function
 * that reports a warning still draws on it. */
typedef int32_t (*TErrorProc)(void* userData, int32_t errorNumber, const char* message, int32_t errorType);

/* Sets the error callback; null removes it. The same kind of error is told again only after a different one or in a new
 * document, whatever succeeds in between and whichever file or font it is about; the error log has it as seldom. What
 * each call answers, and pdfGetMissingGlyphs for text, tell the rest. */
CORVANE_API int32_t pdfSetOnErrorProc(IPDF* pdf, void* userData, TErrorProc callback);

/* Bits of the error mode: which errors drop the document besides the fatal ones, and how errors are told. */
enum {
    PDF_ERROR_MODE_STOP_STATE = 0x01,
    PDF_ERROR_MODE_STOP_VALUE = 0x02,
    PDF_ERROR_MODE_STOP_WARNING = 0x04,
    PDF_ERROR_MODE_STOP_FILE = 0x08,
    PDF_ERROR_MODE_STOP_FONT = 0x10,
    PDF_ERROR_MODE_NO_FUNCTION_NAME = 0x10000000, /* messages leave out the name of the failing function */
    PDF_ERROR_MODE_USE_ERROR_LOG = 0x20000000     /* errors go to the error log instead of the callback */
};

/* The bits PDF_ERROR_MODE_...; 0 at first. */
CORVANE_API int32_t pdfSetErrorMode(IPDF* pdf, int32_t mode);
CORVANE_API int32_t pdfGetErrorMode(IPDF* pdf);

/* The last error as plain text, without the function's name and with its placeholders unfilled; null when there was
 * none. The text is valid until the next error or the next call of this function. */
CORVANE_API const char* pdfGetErrorMessage(IPDF* pdf);

/* One entry of the error log. Its texts are valid until the log is emptied. */
typedef struct TErrLogRecord {
    uint32_t StructSize; /* set it to sizeof(TErrLogRecord) */
    const char* Message;
    int32_t ObjectNumber;   /* the PDF object concerned, or -1 */
    int32_t Position;       /* where in the data that was being read, or -1 */
    const char* SourceFile; /* where in this library the problem was met, or null */
    int32_t SourceLine;
} TErrLogRecord;

/* The error log holds the problems that didn't stop the work, such as damage in an imported file. A new document
 * empties it; pdfFreePDF doesn't. Reading an entry fails for an index that doesn't exist. */
CORVANE_API int32_t pdfGetErrLogMessageCount(IPDF* pdf);
CORVANE_API int32_t pdfGetErrLogMessage(IPDF* pdf, int32_t index, TErrLogRecord* record);
CORVANE_API int32_t pdfClearErrorLog(IPDF* pdf);

/* Further problems are dropped once the log holds this many; 100 at first. */
CORVANE_API int32_t pdfSetMaxErrLogMsgCount(IPDF* pdf, int32_t count);

/* Creating and writing documents
 *
 *     pdfCreateNewPDFA(pdf, NULL);                     // in memory; a path sends it to a file
 *     pdfAppend(pdf);
 *     pdfEndPage(pdf);
 *     pdfCloseFile(pdf);
 *     uint32_t size;
 *     const uint8_t* bytes = pdfGetBuffer(pdf, &size);
 *     fwrite(bytes, 1, size, out);
 *     pdfFreePDF(pdf);
 */

/* Begins a document that is written to the file, or into memory when the path is null or empty. A document that is
 * still open is dropped, which is reported as an error. Fails when the file can't be opened. */
CORVANE_API int32_t pdfCreateNewPDFA(IPDF* pdf, const char* path);
CORVANE_API int32_t pdfCreateNewPDFW(IPDF* pdf, const char16_t* path);

/* Not 0 while a document is open. */
CORVANE_API int32_t pdfHaveOpenDoc(IPDF* pdf);

/* Sends the open document to this file, whether it was begun in memory or for another file. When the file can't be
 * opened, the document stays where it was. */
CORVANE_API int32_t pdfOpenOutputFileA(IPDF* pdf, const char* path);
CORVANE_API int32_t pdfOpenOutputFileW(IPDF* pdf, const char16_t* path);

/* Writes the document. A document written to a file is then freed; one in memory stays for pdfGetBuffer. A page that is
 * still open is ended, which is reported as an error, and a document without pages gets an empty one. A failed write
 * drops the document. A file ends at 10 GB: what would make it longer fails. */
CORVANE_API int32_t pdfCloseFile(IPDF* pdf);

/* The finished bytes of a document in memory, and their number. Null when the document goes to a file or is larger than
 * size can tell. The bytes are valid until the document is freed or the next one is begun, and no later call changes
 * them. */
CORVANE_API const uint8_t* pdfGetBuffer(IPDF* pdf, uint32_t* size);

/* How new images are compressed. */
enum {
    PDF_FILTER_FLATE = 0,
    PDF_FILTER_JPEG = 1, /* the default */
    PDF_FILTER_FAX_G3 = 2,
    PDF_FILTER_FAX_G4 = 3,
    PDF_FILTER_JPEG2000 = 7
};
CORVANE_API int32_t pdfSetCompressionFilter(IPDF* pdf, int32_t filter);
CORVANE_API int32_t pdfGetCompressionFilter(IPDF* pdf);

/* How hard Flate tries, for page content and everything else that is compressed with it. */
enum { PDF_COMPRESSION_NONE = 0, PDF_COMPRESSION_DEFAULT = 1, PDF_COMPRESSION_FASTEST = 2, PDF_COMPRESSION_BEST = 3 };
CORVANE_API int32_t pdfSetCompressionLevel(IPDF* pdf, int32_t level);
CORVANE_API int32_t pdfGetCompressionLevel(IPDF* pdf);

/* Limits the memory that the data of all inserted images takes together: what doesn't fit goes to a temporary file. A
 * limit of 0 keeps all in memory. The Ex form chooses the directory of that file. Fails when the file can't be made. */
CORVANE_API int32_t pdfSetUseSwapFile(IPDF* pdf, int32_t use, int32_t limitInKilobytes);
CORVANE_API int32_t pdfSetUseSwapFileEx(IPDF* pdf, int32_t use, int32_t limitInKilobytes, const char* directory);

/* What pdfFlushPages writes; 0 writes all finished pages. */
enum {
    PDF_FLUSH_IMAGES = 0x01,        /* the images only, also those of deleted pages; no page */
    PDF_FLUSH_KEEP_LAST_PAGE = 0x02 /* all finished pages but the last */
};

/* Writes finished pages at once and frees their content, so that long documents need little memory. Such pages can no
 * longer be edited, moved or deleted. The templates, patterns and images that were made for them go too: later pages
 * can show them, but then can't be rendered or read. The PDF version that the file begins with is settled from here on.
 * Fails for a document in memory that has pages. */
CORVANE_API int32_t pdfFlushPages(IPDF* pdf, int32_t flags);

/* Gives every page and every form one stream without comments, and only the resources that it uses. No colour, image or
 * layer changes. Content that doesn't read cleanly keeps all it has, with a warning. Then the pages are written, as
 * pdfFlushPages does; those of a document in memory wait for pdfCloseFile. Fails while a page is open and when pages
 * were written before. The flags aren't used; params may be null. */
CORVANE_API int32_t pdfOptimize(IPDF* pdf, int32_t flags, const void* params);

/* Adds a comment line to the written file. */
CORVANE_API int32_t pdfAddFileCommentA(IPDF* pdf, const char* comment);
CORVANE_API int32_t pdfAddFileCommentW(IPDF* pdf, const char16_t* comment);

/* Called once before a document is written. The kind of work is 1, writing; count is the number of pages. */
typedef void (*TInitProgressProc)(void* userData, int32_t kind, int32_t count);

/* Called with 1 when the writing begins, and then before each page that wasn't flushed, with its number. Any answer but
 * 0 cancels, which drops the document. The callback may ask about the document; functions that would change it fail. */
typedef int32_t (*TProgressProc)(void* userData, int32_t pageNumber);

/* Sets the callbacks that follow the writing of a document; either may be null. */
CORVANE_API int32_t pdfSetProgressProc(IPDF* pdf, void* userData, TInitProgressProc initProgress,
                                       TProgressProc progress);

/* Encryption
 *
 *     pdfCloseFileEx(pdf, openPassword, ownerPassword, PDF_CIPHER_AES_256, PDF_DENY_CHANGE); // for pdfCloseFile
 *
 *     pdfEncryptPDFA(pdf, "in.pdf", openPassword, ownerPassword, PDF_CIPHER_AES_256, 0);     // a file that exists
 *     pdfDecryptPDFA(pdf, "in.pdf", PDF_PASSWORD_OWNER, ownerPassword);
 */

/* Ciphers, for the argument keyLength. A stronger one may raise the PDF version. With PDF_CIPHER_AES_256, Firefox
 * refuses passwords that have letters beyond ASCII; with PDF_CIPHER_AES_128 it takes them. */
enum {
    PDF_CIPHER_RC4_40 = 0,
    PDF_CIPHER_RC4_128 = 1,
    PDF_CIPHER_RC4_128_FILTER = 2, /* as above in the form of PDF 1.5, which may leave the metadata plain */
    PDF_CIPHER_AES_128 = 3,
    PDF_CIPHER_AES_256 = 4
};

/* What a reader without the owner password may not do, for the argument restrictions; add up what applies. The last two
 * limit what is encrypted. */
enum {
    PDF_DENY_PRINT = 0x0004,
    PDF_DENY_CHANGE = 0x0008,
    PDF_DENY_COPY = 0x0010,
    PDF_DENY_ANNOTATE = 0x0020,
    PDF_DENY_FILL_FORMS = 0x0100,
    PDF_DENY_ACCESSIBILITY = 0x0200,
    PDF_DENY_ASSEMBLE = 0x0400,
    PDF_DENY_SHARP_PRINT = 0x0800,      /* printing in low quality stays allowed */
    PDF_CRYPT_PLAIN_METADATA = 0x1000,  /* from PDF_CIPHER_RC4_128_FILTER on */
    PDF_CRYPT_ATTACHMENTS_ONLY = 0x2000 /* likewise; nothing is denied then */
};

/* Writes the document encrypted, otherwise as pdfCloseFile. Fails while a page is open and when pages were written
 * before (pdfFlushPages, pdfOptimize). PDF/A and PDF/X files must not be encrypted. That's reported as an error, and
 * unless the error callback stops the work, the file is written all the same, encrypted and with its claim. */
CORVANE_API int32_t pdfCloseFileEx(IPDF* pdf, const char* openPassword, const char* ownerPassword, int32_t keyLength,
                                   int32_t restrictions);

/* Which password of an encrypted file is given, for the argument passwordType. */
enum { PDF_PASSWORD_OPEN = 0, PDF_PASSWORD_OWNER = 1 };

/* Rewrite a PDF file in place: without encryption, with encryption, or with a new one. The file is imported as by
 * pdfImportPDFFile, so its signatures are lost. It keeps its old content when this fails, as it does when one of its
 * pages or streams can't be read. An open document is dropped, which is reported, and pdfEncryptPDFA fails then. The
 * first two leave PDF_IMPORT_AS_PAGE set. Answer 0, or a negative error code. */
CORVANE_API int32_t pdfDecryptPDFA(IPDF* pdf, const char* path, int32_t passwordType, const char* password);
CORVANE_API int32_t pdfDecryptPDFW(IPDF* pdf, const char16_t* path, int32_t passwordType, const char* password);
CORVANE_API int32_t pdfEncryptPDFA(IPDF* pdf, const char* path, const char* openPassword, const char* ownerPassword,
                                   int32_t keyLength, int32_t restrictions);
CORVANE_API int32_t pdfEncryptPDFW(IPDF* pdf, const char16_t* path, const char* openPassword, const char* ownerPassword,
                                   int32_t keyLength, int32_t restrictions);
CORVANE_API int32_t pdfReEncryptPDFA(IPDF* pdf, const char* path, int32_t passwordType, const char* password,
                                     const char* newOpenPassword, const char* newOwnerPassword, int32_t keyLength,
                                     int32_t restrictions);
CORVANE_API int32_t pdfReEncryptPDFW(IPDF* pdf, const char16_t* path, int32_t passwordType, const char* password,
                                     const char* newOpenPassword, const char* newOwnerPassword, int32_t keyLength,
                                     int32_t restrictions);

/* The permissions of the document's encryption as the PDF file holds them: a set bit permits. -1 when not encrypted. */
CORVANE_API int32_t pdfGetUserRights(IPDF* pdf);

/* Signatures
 *
 *     TSigningParams params;
 *     memset(&params, 0, sizeof params);
 *     params.StructSize = sizeof params;
 *     params.SignatureSize = 8192;
 *     params.DigestMode = PDF_DIGEST_CALLER;
 *     params.ReasonA = "Approved";
 *     pdfCloseAndSignFileExt(pdf, &params);
 *     uint8_t signature[8192];                         // Sign is yours: it makes a PKCS#7 object of both ranges
 *     uint32_t length = Sign(params.Data1, params.Length1, params.Data2, params.Length2, signature);
 *     pdfFinishSignature(pdf, signature, length);
 */

/* Who computes the digest of a signature, for TSigningParams.DigestMode. */
enum {
    PDF_DIGEST_CALLER = 0, /* the caller, over the two ranges of bytes */
    PDF_DIGEST_SHA1 = 1    /* the library */
};

/* How pdfCloseAndSignFileExt leaves room for a signature, and what it hands back to sign. Of two texts for the same
 * thing the 8-bit one is taken when it isn't empty. */
typedef struct TSigningParams {
    uint32_t StructSize;    /* set it to sizeof(TSigningParams) */
    uint32_t SignatureSize; /* bytes to keep free for the signature */
    int32_t DigestMode;     /* PDF_DIGEST_... */
    const uint8_t* Data1;   /* out: the 20 bytes of the SHA-1 digest, or the first range of bytes to sign */
    uint32_t Length1;       /* out */
    const uint8_t* Data2;   /* out: the second range of bytes to sign; null when the library made the digest */
    uint32_t Length2;       /* out */
    const char* ContactInfoA;
    const char16_t* ContactInfoW;
    const char* LocationA;
    const char16_t* LocationW;
    const char* ReasonA;
    const char16_t* ReasonW;
    const char* SignerA;
    const char16_t* SignerW;
    int32_t Encrypt; /* not 0: the next four count as in pdfCloseFileEx */
    const char* OpenPassword;
    const char* OwnerPassword;
    int32_t KeyLength;
    int32_t Restrictions;
} TSigningParams;

/* Writes the document with an empty signature, which pdfFinishSignature then fills. Without a signature field the
 * first page gets an invisible one, which fails when that page was flushed, and in PDF/A-1b. The bytes to sign are
 * valid until pdfFinishSignature; meanwhile nothing can be added, and pdfCloseFile fails. */
CORVANE_API int32_t pdfCloseAndSignFileExt(IPDF* pdf, TSigningParams* params);

/* Writes the signature (a PKCS#7 object) into the file that pdfCloseAndSignFileExt prepared, and finishes the file.
 * When the signature is longer than the room left for it, this fails, the document is gone and the file stays without
 * one. A document in memory stays there for pdfGetBuffer. */
CORVANE_API int32_t pdfFinishSignature(IPDF* pdf, const void* signature, uint32_t length);

/* Signing with a certificate file isn't part of this library: both always fail. Use pdfCloseAndSignFileExt. */
CORVANE_API int32_t pdfCloseAndSignFile(IPDF* pdf, const char* certificateFile, const char* certificatePassword,
                                        const char* reason, const char* location);
CORVANE_API int32_t pdfCloseAndSignFileEx(IPDF* pdf, const char* certificateFile, const char* certificatePassword,
                                          const char* reason, const char* location, const char* openPassword,
                                          const char* ownerPassword, int32_t keyLength, int32_t restrictions);

/* Document properties
 *
 *     pdfSetPDFVersion(pdf, PDF_VERSION_1_7);
 *     pdfSetDocInfoA(pdf, PDF_INFO_TITLE, "Annual report");
 *     pdfSetDocInfoExA(pdf, PDF_INFO_CUSTOM, "Department", "Sales");
 *     pdfSetLanguage(pdf, "en-GB");
 */

/* The version of a PDF file and the standard that it claims to follow. For PDF/A, pdfCheckConformance sets it and makes
 * it true. */
enum {
    PDF_VERSION_1_0 = 0,
    PDF_VERSION_1_1 = 1,
    PDF_VERSION_1_2 = 2,
    PDF_VERSION_1_3 = 3,
    PDF_VERSION_1_4 = 4, /* what a new document has */
    PDF_VERSION_1_5 = 5,
    PDF_VERSION_1_6 = 6,
    PDF_VERSION_1_7 = 7,
    PDF_VERSION_2_0 = 8,
    PDF_VERSION_X = 9, /* PDF/X without saying which */
    PDF_VERSION_X1A_2001 = 10,
    PDF_VERSION_X1A_2003 = 11,
    PDF_VERSION_X3_2002 = 12,
    PDF_VERSION_X3_2003 = 13,
    PDF_VERSION_A1B = 14,
    PDF_VERSION_X4 = 15,
    PDF_VERSION_A1A = 16,
    PDF_VERSION_A2A = 17,
    PDF_VERSION_A2B = 18,
    PDF_VERSION_A2U = 19,
    PDF_VERSION_A3A = 20,
    PDF_VERSION_A3B = 21,
    PDF_VERSION_A3U = 22
};
CORVANE_API int32_t pdfSetPDFVersion(IPDF* pdf, int32_t version);
CORVANE_API int32_t pdfGetPDFVersion(IPDF* pdf);

/* Entries of the document information: kind of pdfSetDocInfoA, pdfSetDocInfoExA and pdfGetDocInfo. */
enum {
    PDF_INFO_AUTHOR = 0,
    PDF_INFO_CREATOR = 1,
    PDF_INFO_KEYWORDS = 2,
    PDF_INFO_PRODUCER = 3,
    PDF_INFO_SUBJECT = 4,
    PDF_INFO_TITLE = 5,
    PDF_INFO_COMPANY = 6,
    PDF_INFO_CUSTOM = 8 /* an entry with a key of the caller's; only with pdfSetDocInfoExA */
};

/* Set an entry of the document information; an empty value deletes it. The Ex form also takes PDF_INFO_CUSTOM with a
 * key of at most 127 bytes in UTF-8. */
CORVANE_API int32_t pdfSetDocInfoA(IPDF* pdf, int32_t kind, const char* value);
CORVANE_API int32_t pdfSetDocInfoW(IPDF* pdf, int32_t kind, const char16_t* value);
CORVANE_API int32_t pdfSetDocInfoExA(IPDF* pdf, int32_t kind, const char* key, const char* value);
CORVANE_API int32_t pdfSetDocInfoExW(IPDF* pdf, int32_t kind, const char* key, const char16_t* value);

/* How many entries there are. */
CORVANE_API int32_t pdfGetDocInfoCount(IPDF* pdf);

/* Reads an entry and answers its length in characters, 0 when there is none. */
CORVANE_API int32_t pdfGetDocInfo(IPDF* pdf, int32_t kind, const char16_t** value);

/* Reads an entry by its index, custom ones with their key, and answers its length in characters. The kind 10 is the
 * date of creation. isUnicode becomes 1 when the value is UTF-16; set it to 0 before the call to get 8-bit text as
 * Windows-1252. */
CORVANE_API int32_t pdfGetDocInfoEx(IPDF* pdf, int32_t index, int32_t* kind, const char** key, const void** value,
                                    int32_t* isUnicode);

/* The language of the document, such as "en-US", or null. An empty text removes it. */
CORVANE_API int32_t pdfSetLanguage(IPDF* pdf, const char* language);
CORVANE_API const char* pdfGetLanguage(IPDF* pdf);

/* Whether the document holds trapping information. Written to the file only after it was set. */
CORVANE_API int32_t pdfSetTrapped(IPDF* pdf, int32_t trapped);
CORVANE_API int32_t pdfGetTrapped(IPDF* pdf);

/* Objects that have XMP metadata: objectType of pdfGetMetadata and pdfGetInMetadata. */
enum {
    PDF_METADATA_DOCUMENT = 0,
    PDF_METADATA_FONT = 1,
    PDF_METADATA_IMAGE = 2,
    PDF_METADATA_PAGE = 3,
    PDF_METADATA_TEMPLATE = 4
};

/* Reads the XMP metadata of the document or of an object, by its handle or page number. The buffer is null when there
 * is none. */
CORVANE_API int32_t pdfGetMetadata(IPDF* pdf, int32_t objectType, int32_t handle, const uint8_t** buffer,
                                   uint32_t* bufferSize);

/* Answers 1 when an annotation, a graphics state, an image, a page or a template uses transparency. */
CORVANE_API int32_t pdfGetDocUsesTransparency(IPDF* pdf);

/* How viewers show and print the document
 *
 *     pdfSetPageLayout(pdf, PDF_PAGE_LAYOUT_TWO_PAGES_RIGHT);
 *     pdfSetPageMode(pdf, PDF_PAGE_MODE_BOOKMARKS);
 *     pdfSetViewerPreferences(pdf, PDF_VIEWER_SHOW_TITLE | PDF_VIEWER_FIT_WINDOW, 0);
 *     pdfSetPrintSettings(pdf, PDF_DUPLEX_LONG_EDGE, -1, 2, PDF_PRINT_SCALING_NONE, NULL, 0);
 */

/* How a viewer arranges the pages when it opens the document. */
enum {
    PDF_PAGE_LAYOUT_SINGLE_PAGE = 0,
    PDF_PAGE_LAYOUT_ONE_COLUMN = 1,
    PDF_PAGE_LAYOUT_TWO_COLUMNS_LEFT = 2, /* odd pages on the left */
    PDF_PAGE_LAYOUT_TWO_COLUMNS_RIGHT = 3,
    PDF_PAGE_LAYOUT_TWO_PAGES_LEFT = 4,
    PDF_PAGE_LAYOUT_TWO_PAGES_RIGHT = 5,
    PDF_PAGE_LAYOUT_DEFAULT = 6 /* left to the viewer */
};
CORVANE_API int32_t pdfSetPageLayout(IPDF* pdf, int32_t layout);
CORVANE_API int32_t pdfGetPageLayout(IPDF* pdf);

/* What a viewer shows beside the pages when it opens the document. */
enum {
    PDF_PAGE_MODE_DEFAULT = 0, /* nothing */
    PDF_PAGE_MODE_BOOKMARKS = 1,
    PDF_PAGE_MODE_THUMBNAILS = 2,
    PDF_PAGE_MODE_FULL_SCREEN = 3,
    PDF_PAGE_MODE_LAYERS = 4,
    PDF_PAGE_MODE_ATTACHMENTS = 5
};
CORVANE_API int32_t pdfSetPageMode(IPDF* pdf, int32_t mode);
CORVANE_API int32_t pdfGetPageMode(IPDF* pdf);

/* How a viewer shows the document, added up: flags of pdfSetViewerPreferences. */
enum {
    PDF_VIEWER_HIDE_TOOLBAR = 0x001,
    PDF_VIEWER_HIDE_MENU_BAR = 0x002,
    PDF_VIEWER_HIDE_WINDOW_UI = 0x004,
    PDF_VIEWER_FIT_WINDOW = 0x008,
    PDF_VIEWER_CENTER_WINDOW = 0x010,
    PDF_VIEWER_SHOW_TITLE = 0x020,
    PDF_VIEWER_PAGE_MODE = 0x040, /* these six take one of the values below */
    PDF_VIEWER_DIRECTION = 0x080,
    PDF_VIEWER_VIEW_AREA = 0x100,
    PDF_VIEWER_VIEW_CLIP = 0x200,
    PDF_VIEWER_PRINT_AREA = 0x400,
    PDF_VIEWER_PRINT_CLIP = 0x800
};

/* What the last six of these flags say, added up: values of pdfSetViewerPreferences. */
enum {
    PDF_VIEWER_VALUE_USE_NONE = 0x001, /* what is shown beside the page when the full screen is left */
    PDF_VIEWER_VALUE_USE_BOOKMARKS = 0x002,
    PDF_VIEWER_VALUE_USE_THUMBNAILS = 0x004,
    PDF_VIEWER_VALUE_USE_LAYERS = 0x400,
    PDF_VIEWER_VALUE_LEFT_TO_RIGHT = 0x008, /* the reading direction; right to left without it */
    PDF_VIEWER_VALUE_ART_BOX = 0x020,       /* the box that the area and clip flags mean */
    PDF_VIEWER_VALUE_BLEED_BOX = 0x040,
    PDF_VIEWER_VALUE_CROP_BOX = 0x080,
    PDF_VIEWER_VALUE_MEDIA_BOX = 0x100,
    PDF_VIEWER_VALUE_TRIM_BOX = 0x200
};

/* Say how a viewer shows the document. New flags and values are added to those set before; flags 0 clears all. */
CORVANE_API int32_t pdfSetViewerPreferences(IPDF* pdf, uint32_t flags, uint32_t values);
CORVANE_API int32_t pdfGetViewerPrefrences(IPDF* pdf, uint32_t* flags, uint32_t* values);

/* Printing on both sides: duplexMode of pdfSetPrintSettings. */
enum { PDF_DUPLEX_NOT_SET = 0, PDF_DUPLEX_SIMPLEX = 1, PDF_DUPLEX_SHORT_EDGE = 2, PDF_DUPLEX_LONG_EDGE = 3 };

/* Scaling to the paper: scaling of pdfSetPrintSettings. */
enum { PDF_PRINT_SCALING_DEFAULT = 0, PDF_PRINT_SCALING_NONE = 1 };

/* What a viewer's print dialog begins with. */
typedef struct TPrintSettingsRecord {
    int32_t DuplexMode;
    int32_t NumCopies;          /* -1 when it isn't set */
    int32_t PickTrayByPDFSize;  /* 1 yes, 0 no, -1 not set */
    const int32_t* PrintRanges; /* pairs of first and last page */
    int32_t PrintRangeCount;    /* the number of pairs */
    int32_t PrintScaling;
    int32_t Reserved[10];
} TPrintSettingsRecord;

/* Say what a viewer's print dialog begins with; see TPrintSettingsRecord. printRanges holds rangeCount pairs of page
 * numbers and may be null. Viewers take 1 to 5 copies. */
CORVANE_API int32_t pdfSetPrintSettings(IPDF* pdf, int32_t duplexMode, int32_t pickTrayByPDFSize, int32_t numCopies,
                                        int32_t scaling, const int32_t* printRanges, int32_t rangeCount);
CORVANE_API int32_t pdfGetPrintSettings(IPDF* pdf, TPrintSettingsRecord* record);

/* Pages
 *
 *     pdfSetPageFormat(pdf, PDF_PAGE_FORMAT_US_LETTER);
 *     pdfAppend(pdf);
 *     ...                                              // draw
 *     pdfEndPage(pdf);
 *
 *     pdfEditPage(pdf, 1);                             // draw more on it later
 *     pdfEndPage(pdf);
 */

/* Appends a page and opens it for drawing. Fails while a page or template is open. Each page begins with a new graphics
 * state: font, colours, lines and opacity are set after this. */
CORVANE_API int32_t pdfAppend(IPDF* pdf);

/* Opens a page to draw on it, counted from 1. Pages that are missing before it are added. Fails while another page or a
 * template is open, and for a page that was already written by pdfFlushPages. */
CORVANE_API int32_t pdfEditPage(IPDF* pdf, int32_t pageNumber);

/* Ends the open page, with the templates and patterns that are still open on it. A path that wasn't painted is dropped
 * and reported as an error. */
CORVANE_API int32_t pdfEndPage(IPDF* pdf);

/* Not 0 while a page or template is open. */
CORVANE_API int32_t pdfHaveOpenPage(IPDF* pdf);

/* How many pages the document has, and the number of the open one; the first page is 1. Inside a template pdfGetPageNum
 * answers the template's handle. */
CORVANE_API int32_t pdfGetPageCount(IPDF* pdf);
CORVANE_API int32_t pdfGetPageNum(IPDF* pdf);

/* Deletes a page with its form fields and answers how many pages are left. What leads to it then leads to the page
 * before it. The document loses its tags, and page labels stay at their place. Images and templates stay in the file
 * where pages share one list of them, as those of many files do: pdfOptimize drops them, but for what other programs
 * have noted in the catalog (/PieceInfo, /Names/IDS). Fails for a page that pdfFlushPages has written. */
CORVANE_API int32_t pdfDeletePage(IPDF* pdf, int32_t pageNumber);

/* Moves a page to another place, or lets two pages change places. Missing pages up to the target of a move are added
 * empty. Both fail while a page or template is open, and for pages that pdfFlushPages has written. */
CORVANE_API int32_t pdfMovePage(IPDF* pdf, int32_t source, int32_t target);
CORVANE_API int32_t pdfExchangePages(IPDF* pdf, int32_t first, int32_t second);

/* Page formats. */
enum {
    PDF_PAGE_FORMAT_A3 = 0,
    PDF_PAGE_FORMAT_A4 = 1, /* the default */
    PDF_PAGE_FORMAT_A5 = 2,
    PDF_PAGE_FORMAT_B4 = 3,
    PDF_PAGE_FORMAT_B5 = 4,
    PDF_PAGE_FORMAT_B6 = 5,
    PDF_PAGE_FORMAT_C3 = 6,
    PDF_PAGE_FORMAT_C4 = 7,
    PDF_PAGE_FORMAT_C5 = 8,
    PDF_PAGE_FORMAT_C6 = 9,
    PDF_PAGE_FORMAT_C65 = 10, /* envelope C6/5 */
    PDF_PAGE_FORMAT_DL = 11,  /* envelope DL */
    PDF_PAGE_FORMAT_624X879 = 12,
    PDF_PAGE_FORMAT_439X624 = 13,
    PDF_PAGE_FORMAT_312X439 = 14,
    PDF_PAGE_FORMAT_312X624 = 15,
    PDF_PAGE_FORMAT_439X632 = 16,
    PDF_PAGE_FORMAT_317X632 = 17,
    PDF_PAGE_FORMAT_US_LEGAL = 18,
    PDF_PAGE_FORMAT_US_LETTER = 19
};

/* Set the size of the open page or template and of the pages that follow. */
CORVANE_API int32_t pdfSetPageFormat(IPDF* pdf, int32_t format);
CORVANE_API int32_t pdfSetPageWidth(IPDF* pdf, double width);
CORVANE_API int32_t pdfSetPageHeight(IPDF* pdf, double height);

/* The size of the open page, or without one the size that new pages get. */
CORVANE_API double pdfGetPageWidth(IPDF* pdf);
CORVANE_API double pdfGetPageHeight(IPDF* pdf);

/* How far a viewer turns the page clockwise, in steps of 90 degrees. pdfSetOrientation counts for the open page and
 * those that follow and leaves the coordinates as they are; only form fields are turned. pdfSetOrientationEx counts for
 * the open page and turns the coordinates too, so that what is drawn stands upright. Create shadings and patterns after
 * it, inside the template that uses them, and call it again with the same angle when pdfEditPage has opened the page
 * once more. */
CORVANE_API int32_t pdfSetOrientation(IPDF* pdf, int32_t degrees);
CORVANE_API int32_t pdfSetOrientationEx(IPDF* pdf, int32_t degrees);
CORVANE_API int32_t pdfGetOrientation(IPDF* pdf);

/* The boxes of a page. */
enum { PDF_BOX_ART = 0, PDF_BOX_BLEED = 1, PDF_BOX_CROP = 2, PDF_BOX_TRIM = 3, PDF_BOX_MEDIA = 4 };

/* Set and read a box of the open page. Pages that follow get the same media box and crop box; without an open page only
 * these two can be set. Reading fails when the page has no such box. */
CORVANE_API int32_t pdfSetBBox(IPDF* pdf, int32_t boxType, double x1, double y1, double x2, double y2);
CORVANE_API int32_t pdfGetBBox(IPDF* pdf, int32_t boxType, TRect* box);

/* The size of one unit of the open page in 1/72 inch, from 0.01 to 75; 1 unless set. */
CORVANE_API int32_t pdfSetUserUnit(IPDF* pdf, float unit);
CORVANE_API double pdfGetUserUnit(IPDF* pdf);

/* Hands out the decoded content of the open page or template and answers its length in bytes. The bytes are valid until
 * the next call or the end of the page. */
CORVANE_API int32_t pdfGetContent(IPDF* pdf, const uint8_t** content);

/* Replaces the content of the open page or template; a length of 0 empties it. */
CORVANE_API int32_t pdfSetContent(IPDF* pdf, const void* content, uint32_t length);

/* Answers a page as an object, for the functions that take one, or null when it doesn't exist. */
CORVANE_API IPage* pdfGetPageObject(IPDF* pdf, int32_t pageNumber);

/* The rotation of a page in degrees, and one of its boxes (PDF_BOX_...), which also a template has. pdfGetPageBBox
 * answers 0 when there is no such box. */
CORVANE_API int32_t pdfGetPageOrientation(IPage* page);
CORVANE_API int32_t pdfGetPageBBox(IPage* page, int32_t boxType, TFloatRect* box);

/* Tell for which printing ink the open page is the separation. Separations come with imported files; their handles
 * count from 0. pdfGetSeparationInfo reads the name of the ink and the kind of its colour space, and fails when the
 * page is no separation. */
CORVANE_API int32_t pdfSetSeparationInfo(IPDF* pdf, int32_t handle);
CORVANE_API int32_t pdfGetSeparationInfo(IPDF* pdf, const char** colorant, int32_t* colorSpace);

/* Takes this from the open page or, with allPages, from every page. */
CORVANE_API int32_t pdfDeleteSeparationInfo(IPDF* pdf, int32_t allPages);

/* Coordinates
 *
 *     pdfSetGStateFlags(pdf, PDF_GSTATE_RESTORE_COORDS, 0);
 *     pdfSetPageCoords(pdf, PDF_COORDS_TOP_DOWN);
 *     pdfWriteTextA(pdf, 50, 20, "20 units below the upper edge");
 *     pdfSaveGraphicState(pdf);
 *     pdfRotateCoords(pdf, 45, 200, 400);              // this point becomes the origin
 *     pdfWriteTextA(pdf, 0, 0, "Draft");
 *     pdfRestoreGraphicState(pdf);                     // y grows downwards again, thanks to the first line
 */

/* Where the page's coordinates begin. */
enum {
    PDF_COORDS_BOTTOM_UP = 0, /* lower left corner, y grows upwards */
    PDF_COORDS_TOP_DOWN = 1   /* upper left corner, y grows downwards */
};

/* Sets where coordinates begin, for this page and those that follow. With PDF_COORDS_TOP_DOWN text (see
 * pdfSetFontOrigin), images, shapes and templates are placed by their upper edge. */
CORVANE_API int32_t pdfSetPageCoords(IPDF* pdf, int32_t mode);
CORVANE_API int32_t pdfGetPageCoords(IPDF* pdf);

/* Whether coordinates begin at a corner of the crop box, which is what the reader sees, and pdfGetPageWidth and
 * pdfGetPageHeight tell its size; off at first. Those of a template or group then begin at a corner of its own box. */
CORVANE_API int32_t pdfSetUseVisibleCoords(IPDF* pdf, int32_t use);
CORVANE_API int32_t pdfGetUseVisibleCoords(IPDF* pdf);

/* Change the coordinate system for what is drawn from now on: move its origin, turn it about a point, skew it, scale
 * it. Angles are in degrees, counter-clockwise; where y grows downwards, those of pdfSkewCoords are clockwise. Scaling
 * also scales an earlier move. Fail without an open page; a factor of 0 and a skew of 90, 180, 270 or 360 degrees are
 * refused.
 *
 * Afterwards y grows upwards, also on later pages, until pdfSetPageCoords. pdfRestoreGraphicState changes that only
 * with PDF_GSTATE_RESTORE_COORDS. On the same page, restore the state from before the change first: it also moves,
 * turns and scales the corners that pdfSetPageCoords, pdfSetUseVisibleCoords and pdfSetOrientationEx choose. To scale
 * on a page that pdfSetOrientationEx has turned, use pdfSetMatrix, as pdfScaleCoords leads off the paper there. */
CORVANE_API int32_t pdfTranslateCoords(IPDF* pdf, double x, double y);
CORVANE_API int32_t pdfRotateCoords(IPDF* pdf, double angle, double x, double y);
CORVANE_API int32_t pdfSkewCoords(IPDF* pdf, double alpha, double beta, double x, double y);
CORVANE_API int32_t pdfScaleCoords(IPDF* pdf, double scaleX, double scaleY);

/* Applies a matrix to the coordinates of what is drawn from now on; matrices applied earlier follow it. Afterwards y
 * grows upwards, as above. pdfGetMatrix reads all such changes in one matrix. */
CORVANE_API int32_t pdfSetMatrix(IPDF* pdf, const TMatrix* matrix);
CORVANE_API int32_t pdfGetMatrix(IPDF* pdf, TMatrix* matrix);

/* Multiplies two matrices: out applies m2 first and then m1. It may be one of them. */
CORVANE_API int32_t pdfMultiplyMatrix(const TMatrix* m1, const TMatrix* m2, TMatrix* out);

/* Paths
 *
 *     pdfMoveTo(pdf, 50, 600);
 *     pdfLineTo(pdf, 150, 600);
 *     pdfBezier_1_2_3(pdf, 150, 680, 50, 680, 50, 600);
 *     pdfClosePath(pdf, PDF_PAINT_CLOSE_STROKE);
 *
 *     pdfSaveGraphicState(pdf);
 *     pdfDrawCircle(pdf, 300, 600, 50, PDF_PAINT_NONE);
 *     pdfClipPath(pdf, PDF_CLIP_NONZERO, PDF_PAINT_NONE);
 *     pdfRectangle(pdf, 300, 600, 100, 100, PDF_PAINT_FILL); // a quarter of the circle
 *     pdfRestoreGraphicState(pdf);
 */

/* What becomes of a path, for every argument paintMode. Functions that draw a whole shape close it in any case. */
enum {
    PDF_PAINT_FILL = 0,
    PDF_PAINT_STROKE = 1,
    PDF_PAINT_FILL_STROKE = 2,
    PDF_PAINT_CLOSE_FILL = 3,
    PDF_PAINT_CLOSE_STROKE = 4,
    PDF_PAINT_CLOSE_FILL_STROKE = 5,
    PDF_PAINT_CLOSE_FILL_EVENODD = 6,
    PDF_PAINT_CLOSE_FILL_STROKE_EVENODD = 7,
    PDF_PAINT_FILL_EVENODD = 8,
    PDF_PAINT_FILL_STROKE_EVENODD = 9,
    PDF_PAINT_NONE = 10, /* pdfClosePath drops the path; a shape stays in the path, to go on or to clip with */
    PDF_PAINT_CLOSE = 11 /* closes the path and keeps it, to go on or to clip with */
};

/* Begins a new part of the path at this point. */
CORVANE_API int32_t pdfMoveTo(IPDF* pdf, double x, double y);

/* Add a line or a Bezier curve that begins where the path ends. The curves are named after the points they take: 1 and
 * 2 are control points, 3 is the end; a missing control point lies on the point next to it. Fail before pdfMoveTo. */
CORVANE_API int32_t pdfLineTo(IPDF* pdf, double x, double y);
CORVANE_API int32_t pdfBezier_1_2_3(IPDF* pdf, double x1, double y1, double x2, double y2, double x3, double y3);
CORVANE_API int32_t pdfBezier_1_3(IPDF* pdf, double x1, double y1, double x3, double y3);
CORVANE_API int32_t pdfBezier_2_3(IPDF* pdf, double x2, double y2, double x3, double y3);

/* Adds an arc of a circle, or of an ellipse of this width and height, about the point (x, y). Angles are in degrees
 * from the right; equal ones draw the full turn. A line joins the arc to a path that has begun. */
CORVANE_API int32_t pdfDrawArc(IPDF* pdf, double x, double y, double radius, double startAngle, double endAngle);
CORVANE_API int32_t pdfDrawArcEx(IPDF* pdf, double x, double y, double width, double height, double startAngle,
                                 double endAngle);

/* Paint the path, or only stroke it. Fail when there is none. */
CORVANE_API int32_t pdfClosePath(IPDF* pdf, int32_t paintMode);
CORVANE_API int32_t pdfStrokePath(IPDF* pdf);

/* Which points lie inside a clipping path. */
enum { PDF_CLIP_EVENODD = 0, PDF_CLIP_NONZERO = 1 };

/* Limits drawing to the inside of the path until pdfRestoreGraphicState. The path itself is painted too unless the
 * paint mode is PDF_PAINT_NONE. Its stroke is closed in every mode but PDF_PAINT_FILL_STROKE. */
CORVANE_API int32_t pdfClipPath(IPDF* pdf, int32_t clipMode, int32_t paintMode);

/* Has no effect: a clipping path needs no beginning. */
CORVANE_API int32_t pdfBeginClipPath(IPDF* pdf);

/* Draw a shape. Circles, chords and pies lie about the point (x, y); rectangles and ellipses fill the rectangle that
 * has a corner there. Radii must be above 0 and fit the shape. */
CORVANE_API int32_t pdfRectangle(IPDF* pdf, double x, double y, double width, double height, int32_t paintMode);
CORVANE_API int32_t pdfRoundRect(IPDF* pdf, double x, double y, double width, double height, double radius,
                                 int32_t paintMode);
CORVANE_API int32_t pdfRoundRectEx(IPDF* pdf, double x, double y, double width, double height, double radiusX,
                                   double radiusY, int32_t paintMode);
CORVANE_API int32_t pdfTriangle(IPDF* pdf, double x1, double y1, double x2, double y2, double x3, double y3,
                                int32_t paintMode);
CORVANE_API int32_t pdfEllipse(IPDF* pdf, double x, double y, double width, double height, int32_t paintMode);
CORVANE_API int32_t pdfDrawCircle(IPDF* pdf, double x, double y, double radius, int32_t paintMode);
CORVANE_API int32_t pdfDrawChord(IPDF* pdf, double x, double y, double width, double height, double startAngle,
                                 double endAngle, int32_t paintMode);
CORVANE_API int32_t pdfDrawPie(IPDF* pdf, double x, double y, double width, double height, double startAngle,
                               double endAngle, int32_t paintMode);

/* The way round in which arcs and shapes are drawn. */
enum { PDF_DIRECTION_COUNTERCLOCKWISE = 0, PDF_DIRECTION_CLOCKWISE = 1 };
CORVANE_API int32_t pdfSetDrawDirection(IPDF* pdf, int32_t direction);
CORVANE_API int32_t pdfGetDrawDirection(IPDF* pdf);

/* Graphics state
 *
 *     TExtGStateRecord faint;
 *     pdfInitExtGState(&faint);
 *     faint.StrokeOpacity = 0.5f;
 *
 *     pdfSaveGraphicState(pdf);
 *     pdfSetExtGState(pdf, pdfCreateExtGState(pdf, &faint));
 *     pdfSetLineWidth(pdf, 4);
 *     pdfSetLineDashPattern(pdf, "12 6", 0);
 *     pdfRectangle(pdf, 50, 600, 200, 100, PDF_PAINT_STROKE);
 *     pdfRestoreGraphicState(pdf);
 */

/* Save colours, lines, text settings, coordinates and clipping, and go back to them; can be nested. The page
 * coordinates stay as they are unless PDF_GSTATE_RESTORE_COORDS is set. Restoring succeeds when nothing was saved. */
CORVANE_API int32_t pdfSaveGraphicState(IPDF* pdf);
CORVANE_API int32_t pdfRestoreGraphicState(IPDF* pdf);

/* The width of lines; 1 at first. */
CORVANE_API int32_t pdfSetLineWidth(IPDF* pdf, double width);
CORVANE_API double pdfGetLineWidth(IPDF* pdf);

/* The ends of lines. */
enum { PDF_LINE_CAP_BUTT = 0, PDF_LINE_CAP_ROUND = 1, PDF_LINE_CAP_SQUARE = 2 };
CORVANE_API int32_t pdfSetLineCapStyle(IPDF* pdf, int32_t style);
CORVANE_API int32_t pdfGetLineCapStyle(IPDF* pdf);

/* The corners of lines. */
enum { PDF_LINE_JOIN_MITER = 0, PDF_LINE_JOIN_ROUND = 1, PDF_LINE_JOIN_BEVEL = 2 };
CORVANE_API int32_t pdfSetLineJoinStyle(IPDF* pdf, int32_t style);
CORVANE_API int32_t pdfGetLineJoinStyle(IPDF* pdf);

/* How long a mitred corner may get, in line widths, before it is cut off; 10 at first. Less than 1 counts as 1. */
CORVANE_API int32_t pdfSetMiterLimit(IPDF* pdf, double limit);
CORVANE_API double pdfGetMiterLimit(IPDF* pdf);

/* Draws dashed lines: lengths of dashes and gaps in turn, as text such as "3 2" or as 2 to 64 numbers, beginning phase
 * units into the pattern. Negative lengths are refused. */
CORVANE_API int32_t pdfSetLineDashPattern(IPDF* pdf, const char* dash, int32_t phase);
CORVANE_API int32_t pdfSetLineDashPatternEx(IPDF* pdf, const double* lengths, int32_t count, int32_t phase);

/* Goes back to solid lines. */
CORVANE_API int32_t pdfResetLineDashPattern(IPDF* pdf);

/* How a colour blends with what lies below, for TExtGStateRecord.BlendModeCode. */
enum {
    PDF_BLEND_NOT_SET = 0,
    PDF_BLEND_NORMAL = 1,
    PDF_BLEND_COLOR = 2,
    PDF_BLEND_COLOR_BURN = 3,
    PDF_BLEND_COLOR_DODGE = 4,
    PDF_BLEND_DARKEN = 5,
    PDF_BLEND_DIFFERENCE = 6,
    PDF_BLEND_EXCLUSION = 7,
    PDF_BLEND_HARD_LIGHT = 8,
    PDF_BLEND_HUE = 9,
    PDF_BLEND_LIGHTEN = 10,
    PDF_BLEND_LUMINOSITY = 11,
    PDF_BLEND_MULTIPLY = 12,
    PDF_BLEND_OVERLAY = 13,
    PDF_BLEND_SATURATION = 14,
    PDF_BLEND_SCREEN = 15,
    PDF_BLEND_SOFT_LIGHT = 16
};

/* How colours are fitted to the device, for the field Intent of records. */
enum {
    PDF_INTENT_ABSOLUTE_COLORIMETRIC = 0,
    PDF_INTENT_PERCEPTUAL = 1,
    PDF_INTENT_RELATIVE_COLORIMETRIC = 2,
    PDF_INTENT_SATURATION = 3,
    PDF_INTENT_NOT_SET = 4
};

/* A number in a record that says nothing; in TExtGStateRecord it leaves its setting alone. */
enum { PDF_NOT_SET = 0x7FFFFFFF };

/* The settings of an extended graphics state. */
typedef struct TExtGStateRecord {
    int32_t StrokeAdjust; /* 1 evens out the width of thin lines */
    int32_t BlendModeCode;
    float Flatness;        /* how far a curve may be off, in device pixels; negative: not set */
    int32_t FillOverprint; /* 1 leaves the inks below that the fill colour doesn't use */
    int32_t StrokeOverprint;
    int32_t OverprintMode; /* 1: an ink of 0 % in DeviceCMYK counts as not used */
    int32_t Intent;
    float Smoothness;  /* how exact shadings are, 0 to 1; negative: not set */
    float FillOpacity; /* 0 to 1; negative: not set */
    float StrokeOpacity;
    int32_t AlphaShape;     /* 1: opacity and soft mask count as shape */
    int32_t Knockout;       /* 1: overlapping glyphs don't show through each other */
    int32_t NoSoftMask;     /* 1 switches the soft mask off */
    ISoftMask* SoftMaskObj; /* from pdfCreateSoftMask, or null */
    uint32_t Spare[7];
} TExtGStateRecord;

/* Marks all settings as not set. Do this first, then set those that are wanted. */
CORVANE_API int32_t pdfInitExtGState(TExtGStateRecord* record);

/* Makes an extended graphics state and answers its handle; the same settings give the same handle, unless they have a
 * soft mask. Fails when nothing is set. */
CORVANE_API int32_t pdfCreateExtGState(IPDF* pdf, const TExtGStateRecord* record);

/* Draws with the extended graphics state from now on. */
CORVANE_API int32_t pdfSetExtGState(IPDF* pdf, int32_t gstate);

/* What a soft mask takes the opacity from. */
enum { PDF_SOFT_MASK_ALPHA = 0, PDF_SOFT_MASK_LUMINOSITY = 1 };

/* Makes a soft mask from a template begun with pdfBeginTransparencyGroup. It lies on the page where the template was
 * drawn. The backdrop, a colour in the group's colour space, counts for a luminosity mask only. Null when it fails. */
CORVANE_API ISoftMask* pdfCreateSoftMask(IPDF* pdf, int32_t templateHandle, int32_t maskType, uint32_t backdrop);

/* The opacity of new annotations, 0 to 1, but not of text boxes. That of what is drawn comes from pdfSetExtGState. */
CORVANE_API int32_t pdfSetOpacity(IPDF* pdf, double opacity);
CORVANE_API double pdfGetOpacity(IPDF* pdf);

/* Colours
 *
 *     pdfSetFillColor(pdf, 0x0000FF);                  // red
 *     pdfSetStrokeColorSpace(pdf, PDF_COLOR_SPACE_CMYK);
 *     pdfSetStrokeColor(pdf, 0xFF000000);              // cyan
 *     pdfRectangle(pdf, 50, 600, 200, 100, PDF_PAINT_FILL_STROKE);
 */

/* Kinds of colour spaces. The first three are the device colour spaces, which need no handle. */
enum {
    PDF_COLOR_SPACE_RGB = 0,
    PDF_COLOR_SPACE_CMYK = 1,
    PDF_COLOR_SPACE_GRAY = 2,
    PDF_COLOR_SPACE_CAL_GRAY = 3,
    PDF_COLOR_SPACE_CAL_RGB = 4,
    PDF_COLOR_SPACE_LAB = 5,
    PDF_COLOR_SPACE_ICC_BASED = 6,
    PDF_COLOR_SPACE_PATTERN = 7,
    PDF_COLOR_SPACE_INDEXED = 8,
    PDF_COLOR_SPACE_SEPARATION = 9,
    PDF_COLOR_SPACE_DEVICE_N = 10,
    PDF_COLOR_SPACE_N_CHANNEL = 11
};

/* A colour in one number, read by the colour space it is used in:
 * - RGB 0x00BBGGRR, CMYK 0xCCMMYYKK, each part from 0 to 255;
 * - gray and one spot colour 0 to 255, an indexed colour its index;
 * - Lab 0x00bbaaLL, with L from 0 to 100 and a and b as signed bytes;
 * - up to four spot colours 0x11223344, the first one highest.
 * PDF_NO_COLOR stands for no colour where a function takes it. */
#define PDF_NO_COLOR 0xFFFFFFF1u

/* Set the colour of what is filled, stroked or both from now on, in the current colour space. A colour space of more
 * than four components needs the Ex or F form. */
CORVANE_API int32_t pdfSetFillColor(IPDF* pdf, uint32_t color);
CORVANE_API int32_t pdfSetStrokeColor(IPDF* pdf, uint32_t color);
CORVANE_API int32_t pdfSetColors(IPDF* pdf, uint32_t color);

/* The same from single components: bytes from 0 to 255 (those of Lab and of an index as in a packed colour), or numbers
 * as the colour space takes them. Fail when the count isn't that of the colour space. */
CORVANE_API int32_t pdfSetFillColorEx(IPDF* pdf, const uint8_t* components, int32_t count);
CORVANE_API int32_t pdfSetStrokeColorEx(IPDF* pdf, const uint8_t* components, int32_t count);
CORVANE_API int32_t pdfSetFillColorF(IPDF* pdf, const float* components, int32_t count);
CORVANE_API int32_t pdfSetStrokeColorF(IPDF* pdf, const float* components, int32_t count);

/* The current colours. Colours of two or of more than four components are told by their first one only. */
CORVANE_API uint32_t pdfGetFillColor(IPDF* pdf);
CORVANE_API uint32_t pdfGetStrokeColor(IPDF* pdf);

/* Choose a device colour space for both, filling or stroking; the colour becomes black, in CMYK that of all four inks.
 * Opening a page goes back to RGB. */
CORVANE_API int32_t pdfSetColorSpace(IPDF* pdf, int32_t colorSpace);
CORVANE_API int32_t pdfSetFillColorSpace(IPDF* pdf, int32_t colorSpace);
CORVANE_API int32_t pdfSetStrokeColorSpace(IPDF* pdf, int32_t colorSpace);

/* Choose a colour space that was made before, by its handle, for both, filling or stroking. Fail without an open
 * page. */
CORVANE_API int32_t pdfSetExtColorSpace(IPDF* pdf, int32_t handle);
CORVANE_API int32_t pdfSetExtFillColorSpace(IPDF* pdf, int32_t handle);
CORVANE_API int32_t pdfSetExtStrokeColorSpace(IPDF* pdf, int32_t handle);

/* The kind of the colour space for filling. */
CORVANE_API int32_t pdfGetColorSpace(IPDF* pdf);

/* Colour spaces
 *
 *     int32_t gold = pdfCreateSeparationCS(pdf, "Gold", PDF_COLOR_SPACE_CMYK, -1, 0x0030E020);
 *     pdfSetExtFillColorSpace(pdf, gold);
 *     pdfSetFillColor(pdf, 128);                       // half the ink
 *     pdfRectangle(pdf, 50, 600, 200, 100, PDF_PAINT_FILL);
 */

/* Added to the argument named in each function: its colorant names are stored byte for byte, not read as text. */
enum { PDF_RAW_COLORANT_NAMES = 0x10000000 };

/* Creates a CalGray, CalRGB or Lab colour space and answers its handle. whitePoint and blackPoint hold three floats;
 * gammaOrRange holds one gamma value for CalGray, three for CalRGB, and the range of a and b (four floats) for Lab;
 * matrix holds nine floats and counts only for CalRGB. Everything but the white point may be null. */
CORVANE_API int32_t pdfCreateCIEColorSpace(IPDF* pdf, int32_t type, const float* whitePoint, const float* blackPoint,
                                           const float* gammaOrRange, const float* matrix);

/* Creates a colour space from an ICC profile in a file (A, W) or in memory (Ex) and answers its handle. A profile with
 * the description of one that the document already holds gives the handle of that one. Fails when the profile is
 * damaged, isn't one for gray, RGB, CMYK or Lab, or is too new for the PDF version in use. */
CORVANE_API int32_t pdfCreateICCBasedColorSpaceA(IPDF* pdf, const char* path);
CORVANE_API int32_t pdfCreateICCBasedColorSpaceW(IPDF* pdf, const char16_t* path);
CORVANE_API int32_t pdfCreateICCBasedColorSpaceEx(IPDF* pdf, const void* buffer, uint32_t bufferSize);

/* Puts the ICC profile of a file in place of the one that an ICC-based colour space holds, also for an output intent
 * that shares it, and answers the handle. The profile must be one that pdfCreateICCBasedColorSpaceA takes, for the same
 * kind of colours. A failure changes nothing. */
CORVANE_API int32_t pdfReplaceICCProfileA(IPDF* pdf, int32_t colorSpace, const char* path);
CORVANE_API int32_t pdfReplaceICCProfileW(IPDF* pdf, int32_t colorSpace, const char16_t* path);

/* Creates a palette of 1 to 256 colours and answers its handle. colors holds one byte for each component of the base
 * colour space, colour after colour. */
CORVANE_API int32_t pdfCreateIndexedColorSpace(IPDF* pdf, int32_t baseType, int32_t baseHandle, const uint8_t* colors,
                                               int32_t colorCount);

/* Creates a spot colour and answers its handle. color is its full tint in the alternate colour space, which may be a
 * device, CIE-based or ICC-based one. alternateHandle takes PDF_RAW_COLORANT_NAMES. */
CORVANE_API int32_t pdfCreateSeparationCS(IPDF* pdf, const char* colorant, int32_t alternateType,
                                          int32_t alternateHandle, uint32_t color);

/* Gives a spot colour another alternate colour space and full tint. */
CORVANE_API int32_t pdfChangeSeparationColor(IPDF* pdf, int32_t separation, uint32_t color, int32_t alternateType,
                                             int32_t alternateHandle);

/* Creates a colour space of 1 to 32 colorants and answers its handle. program is a PostScript calculator function that
 * turns the tints into a colour of the alternate colour space, for example "{ 0 0 }" from two inks to CMYK; a faulty
 * one is refused. colorantCount takes PDF_RAW_COLORANT_NAMES. */
CORVANE_API int32_t pdfCreateDeviceNColorSpace(IPDF* pdf, const char* const* colorants, int32_t colorantCount,
                                               const char* program, int32_t alternateType, int32_t alternateHandle);

/* Tells which colorants of a DeviceN colour space are the components of a process colour space, which must be a device
 * or ICC-based one with componentCount components. A count of 0 removes the information. */
CORVANE_API int32_t pdfAddDeviceNProcessColorants(IPDF* pdf, int32_t deviceN, const char* const* components,
                                                  int32_t componentCount, int32_t processType, int32_t processHandle);

/* Names the spot colours behind the colorants of a DeviceN colour space: separations[i] must have the colorant
 * colorants[i]. A count of 0 removes the information. colorantCount takes PDF_RAW_COLORANT_NAMES. */
CORVANE_API int32_t pdfAddDeviceNSeparations(IPDF* pdf, int32_t deviceN, const char* const* colorants,
                                             const int32_t* separations, int32_t colorantCount);

/* Renames a spot colour in all colour spaces and answers in how many. Without a new name it becomes "None", which
 * prints nothing. */
CORVANE_API int32_t pdfRenameSpotColor(IPDF* pdf, const char* colorant, const char* newName);

/* Converts a colour of up to 32 components, given as the colour space takes them, into a packed colour of the device
 * colour space target. Without a colour space the number of components tells the source: 1 gray, 3 RGB, 4 CMYK, each
 * from 0 to 1. Answers 0 when it can't convert. */
CORVANE_API uint32_t pdfConvColor(const double* components, int32_t componentCount, int32_t reserved,
                                  IColorSpace* colorSpace, int32_t target);

/* How many colour spaces were made. */
CORVANE_API int32_t pdfGetColorSpaceCount(IPDF* pdf);

/* The attributes of a DeviceN colour space, read with pdfGetDeviceNAttributes. */
typedef struct IDeviceNAttributes IDeviceNAttributes;

/* What a colour space consists of. Pointers to things that it doesn't have are null; they are valid as long as the
 * document. */
typedef struct TColorSpaceRecord {
    int32_t Type;     /* PDF_COLOR_SPACE_... */
    int32_t BaseType; /* of the base or alternate space; the type itself when there is none, and for patterns */
    IColorSpace* BaseSpace;
    const uint8_t* Buffer; /* the ICC profile, or the colour table of an indexed space */
    uint32_t BufSize;
    const float* BlackPoint; /* three numbers */
    const float* WhitePoint; /* three numbers */
    const float* Gamma;      /* CalGray: one number, CalRGB: three */
    const float* Range;      /* a lowest and a highest value for each component that has one */
    const float* Matrix;     /* nine numbers */
    int32_t NumComponents;
    int32_t NumBaseComponents; /* 0 for patterns */
    int32_t NumColors;         /* of an indexed space */
    const char* Colorants[32];
    int32_t ColorantCount;
    const uint8_t* Metadata; /* XMP metadata of the ICC profile */
    uint32_t MetadataSize;
    IFunction* TintTransform; /* turns spot colours into colours of the alternate space */
    IDeviceNAttributes* Attributes;
    IColorSpace* Object; /* the colour space itself */
    int32_t Reserved[9];
} TColorSpaceRecord;

/* Describes a colour space, given by its handle or as an object. */
CORVANE_API int32_t pdfGetColorSpaceObj(IPDF* pdf, int32_t colorSpace, TColorSpaceRecord* record);
CORVANE_API int32_t pdfGetColorSpaceObjEx(IColorSpace* colorSpace, TColorSpaceRecord* record);

/* What a DeviceN colour space tells about its colorants. */
typedef struct TDeviceNAttributes {
    int32_t ProcessColorSpace; /* the kind of colour space that the process colours belong to */
    const char* ProcessColorants[8];
    int32_t ProcessColorantCount;
    IColorSpace* Colorants[32]; /* the spot colours behind the colorants; null where one isn't told */
    int32_t ColorantCount;
    int32_t Reserved[5];
} TDeviceNAttributes;

/* Reads the attributes that TColorSpaceRecord names. */
CORVANE_API int32_t pdfGetDeviceNAttributes(IDeviceNAttributes* attributes, TDeviceNAttributes* record);

/* Colour management and output intents
 *
 *     pdfAddOutputIntentA(pdf, "press.icc");           // what the document is made for
 *
 *     TColorProfiles profiles;                         // how its colours are rendered and converted
 *     memset(&profiles, 0, sizeof profiles);
 *     profiles.CMYKProfileA = "press.icc";
 *     pdfInitColorManagement(pdf, &profiles, PDF_COLOR_SPACE_RGB, PDF_COLOR_BLACK_POINT_COMPENSATION);
 */

/* Profiles for pdfInitColorManagement, each with an 8-bit and a UTF-16 path. Set the path that you have and leave the
 * others null; the 8-bit path wins. */
typedef struct TColorProfiles {
    uint32_t Reserved;        /* not read */
    const char* GrayProfileA; /* how gray colours of the document are meant */
    const char16_t* GrayProfileW;
    const char* RGBProfileA; /* how RGB colours are meant */
    const char16_t* RGBProfileW;
    const char* CMYKProfileA; /* how CMYK colours are meant */
    const char16_t* CMYKProfileW;
    const char* DeviceProfileA; /* the device that pages are rendered for; gray, RGB or CMYK */
    const char16_t* DeviceProfileW;
    const char* ProofProfileA; /* the printing condition to imitate, in place of the document's output intent */
    const char16_t* ProofProfileW;
} TColorProfiles;

/* Flags of pdfInitColorManagement. */
enum {
    PDF_COLOR_BLACK_POINT_COMPENSATION = 1,
    PDF_COLOR_NO_PROOF_ON_LIGHT_BLACK = 2 /* don't imitate an output intent whose black is far too light */
};

/* Switches colour management on, or off when profiles is null. Without a device profile deviceType, a device colour
 * space, chooses a built-in one: sRGB or gray. Fails when a profile can't be read or has the wrong kind of colours. */
CORVANE_API int32_t pdfInitColorManagement(IPDF* pdf, const TColorProfiles* profiles, int32_t deviceType,
                                           int32_t flags);

/* Adds the ICC profile of a file (A, W) or of a buffer (Ex) as output intent, the printing condition that PDF/A and
 * PDF/X files name. It replaces an output intent with the same number of components, an imported one too. Answers the
 * number of output intents minus one. Both names do the same. */
CORVANE_API int32_t pdfAddOutputIntentA(IPDF* pdf, const char* path);
CORVANE_API int32_t pdfAddOutputIntentW(IPDF* pdf, const char16_t* path);
CORVANE_API int32_t pdfAddOutputIntentEx(IPDF* pdf, const void* buffer, uint32_t bufferSize);
CORVANE_API int32_t pdfAddRenderingIntentA(IPDF* pdf, const char* path);
CORVANE_API int32_t pdfAddRenderingIntentW(IPDF* pdf, const char16_t* path);
CORVANE_API int32_t pdfAddRenderingIntentEx(IPDF* pdf, const void* buffer, uint32_t bufferSize);

/* The printing condition that the colours of a document were made for. Without a profile only StructSize is set. */
typedef struct TOutputIntentRecord {
    uint32_t StructSize; /* set it to sizeof(TOutputIntentRecord) */
    const uint8_t* Profile;
    uint32_t ProfileSize;
    const char* InfoA; /* at most one of each two texts is set */
    const char16_t* InfoW;
    int32_t NumComponents; /* of the profile */
    const char* OutputConditionA;
    const char16_t* OutputConditionW;
    const char* OutputConditionIDA;
    const char16_t* OutputConditionIDW;
    const char* RegistryNameA;
    const char16_t* RegistryNameW;
    const char* SubType;
} TOutputIntentRecord;

/* How many output intents there are, and what one of them is. */
CORVANE_API int32_t pdfGetOutputIntentCount(IPDF* pdf);
CORVANE_API int32_t pdfGetOutputIntent(IPDF* pdf, int32_t index, TOutputIntentRecord* record);

/* Deletes an output intent, or all with -1, and answers how many are left. */
CORVANE_API int32_t pdfDeleteOutputIntent(IPDF* pdf, int32_t index);

/* Patterns and shadings
 *
 *     int32_t dots = pdfBeginPattern(pdf, PDF_PATTERN_COLORED, PDF_TILING_CONSTANT_SPACING, 10, 10);
 *     pdfDrawCircle(pdf, 5, 5, 3, PDF_PAINT_FILL);
 *     pdfEndPattern(pdf);
 *     pdfApplyPattern(pdf, dots, PDF_APPLY_FILL, 0);
 *     pdfRectangle(pdf, 50, 600, 200, 100, PDF_PAINT_FILL);
 *
 *     pdfSaveGraphicState(pdf);
 *     pdfRectangle(pdf, 300, 600, 200, 100, PDF_PAINT_NONE);
 *     pdfClipPath(pdf, PDF_CLIP_NONZERO, PDF_PAINT_NONE);
 *     pdfApplyShading(pdf, pdfCreateAxialShading(pdf, 300, 0, 500, 0, 1, 0x0000FF, 0xFF0000, 0, 0)); // red to blue
 *     pdfRestoreGraphicState(pdf);
 */

/* Whether a pattern brings its colours along. */
enum {
    PDF_PATTERN_COLORED = 0,
    PDF_PATTERN_UNCOLORED = 1 /* pdfApplyPattern gives it one, in the fill colour space of pdfBeginPattern */
};

/* How the tiles of a pattern are fitted to the pixels of a device. */
enum {
    PDF_TILING_CONSTANT_SPACING = 0,
    PDF_TILING_NO_DISTORTION = 1,
    PDF_TILING_FASTER = 2 /* constant spacing, less exact */
};

/* Begins a pattern, the drawing of one tile, and answers its handle. pdfEndPattern ends it and returns to the page or
 * template that was open before. */
CORVANE_API int32_t pdfBeginPattern(IPDF* pdf, int32_t patternType, int32_t tilingType, double width, double height);
CORVANE_API int32_t pdfEndPattern(IPDF* pdf);

/* Ready-made hatches. */
enum {
    PDF_HATCH_HORIZONTAL = 0,
    PDF_HATCH_VERTICAL = 1,
    PDF_HATCH_FALLING = 2,
    PDF_HATCH_RISING = 3,
    PDF_HATCH_CROSS = 4,
    PDF_HATCH_DIAGONAL_CROSS = 5
};

/* Makes a pattern of hatch lines and answers its handle. The colours are RGB; the background may be PDF_NO_COLOR. The
 * line width must be less than half the distance. */
CORVANE_API int32_t pdfCreateStdPattern(IPDF* pdf, int32_t hatch, double lineWidth, double distance, uint32_t lineColor,
                                        uint32_t backColor);

/* What a pattern is used for. */
enum { PDF_APPLY_FILL = 0, PDF_APPLY_STROKE = 1, PDF_APPLY_BOTH = 2 };

/* Paints with the pattern until the next colour is set. The colour counts for an uncoloured pattern only. */
CORVANE_API int32_t pdfApplyPattern(IPDF* pdf, int32_t pattern, int32_t target, uint32_t color);

/* Make a shading that runs from one colour to another, along a line or from one circle to another, and answer its
 * handle. The points are those of the page, whatever pdfSetMatrix and its kin have done. Colours are those of the fill
 * colour space, which must have 1, 3 or 4 components. An exponent of 1 runs evenly. The extend switches go on with the
 * colour beyond the start and the end. Fail without an open page. */
CORVANE_API int32_t pdfCreateAxialShading(IPDF* pdf, double x1, double y1, double x2, double y2, double exponent,
                                          uint32_t startColor, uint32_t endColor, int32_t extendStart,
                                          int32_t extendEnd);
CORVANE_API int32_t pdfCreateRadialShading(IPDF* pdf, double x1, double y1, double radius1, double x2, double y2,
                                           double radius2, double exponent, uint32_t startColor, uint32_t endColor,
                                           int32_t extendStart, int32_t extendEnd);

/* Paints a shading over everything that the clipping path leaves open. */
CORVANE_API int32_t pdfApplyShading(IPDF* pdf, int32_t shading);

/* Templates
 *
 *     int32_t logo = pdfBeginTemplate(pdf, 40, 40);
 *     pdfTriangle(pdf, 0, 0, 40, 0, 20, 40, PDF_PAINT_FILL);
 *     pdfEndTemplate(pdf);
 *     pdfPlaceTemplate(pdf, logo, 50, 600, 0, 0);
 *     pdfPlaceTemplate(pdf, logo, 150, 600, 80, 0);    // twice as large
 */

/* Begin a template, a drawing that can be placed on pages and other templates any number of times, and answer its
 * handle. Templates may be begun on an open page and inside each other, and begin without a font. The Ex form takes any
 * box, and a matrix that maps it (or null). A box that doesn't begin at 0 keeps its distance from there when the
 * template is placed. */
CORVANE_API int32_t pdfBeginTemplate(IPDF* pdf, double width, double height);
CORVANE_API int32_t pdfBeginTemplateEx(IPDF* pdf, const TRect* box, const TMatrix* matrix);

/* Begins a template whose objects blend with each other before the whole blends with the page, and answers its handle.
 * An isolated group doesn't see the page below; in a knockout group each object replaces those before it. The colour
 * space is a device space, or CalGray, CalRGB or ICCBased with its handle.
 *
 * Its box, told by two corners, lies on the page: the coordinates go on inside it, and placed at 0, 0 the group stands
 * there. A box that begins at 0, 0 suits a group for other places. With pdfSetUseVisibleCoords the coordinates inside
 * begin at its own corner, and on bottom-up pages it's placed farther off by the corner of the crop box. */
CORVANE_API int32_t pdfBeginTransparencyGroup(IPDF* pdf, double x1, double y1, double x2, double y2, int32_t isolated,
                                              int32_t knockout, int32_t colorSpaceType, int32_t colorSpaceHandle);

/* Ends the open template and returns to the page or template below it. */
CORVANE_API int32_t pdfEndTemplate(IPDF* pdf);

/* Open a template again to add to it: by its place among the templates that the open page uses, or by its handle. Fail
 * for one that is open, or that pdfFlushPages has written. */
CORVANE_API int32_t pdfEditTemplate(IPDF* pdf, int32_t index);
CORVANE_API int32_t pdfEditTemplate2(IPDF* pdf, int32_t templateHandle);

/* Empty a template, by its handle or by its place among the templates that the open page uses. It stays where it was
 * placed and its handle stays valid. They fail where pdfEditTemplate does. */
CORVANE_API int32_t pdfDeleteTemplate(IPDF* pdf, int32_t templateHandle);
CORVANE_API int32_t pdfDeleteTemplateEx(IPDF* pdf, int32_t index);

/* How many templates the open page or template uses, and the handle of the open template. */
CORVANE_API int32_t pdfGetTemplCount(IPDF* pdf);
CORVANE_API int32_t pdfGetTemplHandle(IPDF* pdf);

/* The size of a template's box. */
CORVANE_API double pdfGetTemplWidth(IPDF* pdf, int32_t templateHandle);
CORVANE_API double pdfGetTemplHeight(IPDF* pdf, int32_t templateHandle);

/* Places a template. With a width or height of 0 it keeps its proportions, with both 0 its size; a negative one mirrors
 * it. Less than one unit counts as 0, and -1 mirrors it at its own size. The Ex form shows only the crop box of an
 * imported page, turned upright. */
CORVANE_API int32_t pdfPlaceTemplate(IPDF* pdf, int32_t templateHandle, double x, double y, double width,
                                     double height);
CORVANE_API int32_t pdfPlaceTemplateEx(IPDF* pdf, int32_t templateHandle, double x, double y, double width,
                                       double height);

/* Places a template at its own size in the current coordinate system. Where that both moves and scales or turns, the
 * move is taken back through the matrix: after pdfSetMatrix with {2, 0, 0, 2, 100, 0} the template stands at x = 50. */
CORVANE_API int32_t pdfPlaceTemplByMatrix(IPDF* pdf, int32_t templateHandle);

/* Puts the template on every page that is appended from now on, until pdfClearAutoTemplates. */
CORVANE_API int32_t pdfAutoTemplate(IPDF* pdf, int32_t templateHandle, double x, double y, double width, double height);
CORVANE_API int32_t pdfClearAutoTemplates(IPDF* pdf);

/* Begins a hidden page that scripts in the document can show by its name, or opens it again. End it with pdfEndPage. */
CORVANE_API int32_t pdfBeginPageTemplate(IPDF* pdf, const char* name, int32_t useAutoTemplates);

/* Fonts
 *
 *     int32_t body = pdfSetFontA(pdf, "Helvetica", PDF_FONT_STYLE_REGULAR, 10, 0, PDF_CP_1252);
 *     pdfLoadFontExA(pdf, "title.ttf", 0, PDF_FONT_STYLE_REGULAR, 24, 1, PDF_CP_UNICODE);
 *     pdfWriteTextW(pdf, 50, 700, u"\u0141\u00F3d\u017A");
 *     pdfChangeFont(pdf, body);
 */

/* The style of a font, for every argument style; add up what applies. A weight from 100 to 1000 may be asked for in
 * place of PDF_FONT_STYLE_BOLD: add weight << 20. */
enum {
    PDF_FONT_STYLE_REGULAR = 0,
    PDF_FONT_STYLE_ITALIC = 0x1,
    PDF_FONT_STYLE_BOLD = 0x2,
    PDF_FONT_STYLE_UNDERLINE = 0x4,
    PDF_FONT_STYLE_STRIKEOUT = 0x8
};

/* What the bytes of 8-bit text mean, for every argument codePage. */
enum {
    PDF_CP_1250 = 0,
    PDF_CP_1251 = 1,
    PDF_CP_1252 = 2, /* Western, the usual one */
    PDF_CP_1253 = 3,
    PDF_CP_1254 = 4,
    PDF_CP_1255 = 5,
    PDF_CP_1256 = 6,
    PDF_CP_1257 = 7,
    PDF_CP_1258 = 8,
    PDF_CP_8859_2 = 9,
    PDF_CP_8859_3 = 10,
    PDF_CP_8859_4 = 11,
    PDF_CP_8859_5 = 12,
    PDF_CP_8859_6 = 13,
    PDF_CP_8859_7 = 14,
    PDF_CP_8859_8 = 15,
    PDF_CP_8859_9 = 16,
    PDF_CP_8859_10 = 17,
    PDF_CP_8859_13 = 18,
    PDF_CP_8859_14 = 19,
    PDF_CP_8859_15 = 20,
    PDF_CP_8859_16 = 21,
    PDF_CP_SYMBOL = 22, /* the codes of the font itself */
    PDF_CP_437 = 23,
    PDF_CP_737 = 24,
    PDF_CP_775 = 25,
    PDF_CP_850 = 26,
    PDF_CP_852 = 27,
    PDF_CP_855 = 28,
    PDF_CP_857 = 29,
    PDF_CP_860 = 30,
    PDF_CP_861 = 31,
    PDF_CP_862 = 32,
    PDF_CP_863 = 33,
    PDF_CP_864 = 34,
    PDF_CP_865 = 35,
    PDF_CP_866 = 36,
    PDF_CP_869 = 37,
    PDF_CP_874 = 38,
    PDF_CP_UNICODE = 39, /* for text in UTF-16 or UTF-8 */
    PDF_CP_MAC_ROMAN = 62,
    PDF_CP_GLYPH_INDEX = 65,   /* codes are numbers of glyphs; fonts only */
    PDF_CP_ZAPF_DINGBATS = 68, /* pdfConvToUnicode only */
    PDF_CP_MAC_EXPERT = 69,    /* pdfConvToUnicode only */
    PDF_CP_ROMAN8 = 70
};

/* Choose the font for the text that follows and answer its handle. The 14 standard fonts are always there; others come
 * from the search paths. A name must match exactly; the Ex form ignores case and spaces and tries every kind of name.
 * Fail without an open page and when no font has the name; an empty name gives -1 and leaves no font active. Helvetica,
 * Times and Courier take only PDF_CP_1252, PDF_CP_SYMBOL and PDF_CP_MAC_ROMAN.
 *
 * A font from a file is embedded with the glyphs that are used (a Type 1 font whole). Only in PDF_CP_1252 and, unless
 * it is Type 1, PDF_CP_MAC_ROMAN does an embed of 0 leave it out, and then the first choice of that font counts for the
 * whole document. A font with codes of one byte also stays out when its licence forbids embedding, which is reported
 * once. Beside the named code pages, 57 to 61 take text in Shift-JIS, Big5, GB 2312, Wansung and Johab, for fonts that
 * have such a table. */
CORVANE_API int32_t pdfSetFontA(IPDF* pdf, const char* name, int32_t style, double size, int32_t embed,
                                int32_t codePage);
CORVANE_API int32_t pdfSetFontW(IPDF* pdf, const char16_t* name, int32_t style, double size, int32_t embed,
                                int32_t codePage);
CORVANE_API int32_t pdfSetFontExA(IPDF* pdf, const char* name, int32_t style, double size, int32_t embed,
                                  int32_t codePage);
CORVANE_API int32_t pdfSetFontExW(IPDF* pdf, const char16_t* name, int32_t style, double size, int32_t embed,
                                  int32_t codePage);

/* Choose a font whose text is read through a CMap (its handle from pdfLoadCMap), and answer the font's handle. No page
 * need be open. With an embed of 0 the file only names the font.
 *
 * Vertical text needs other forms of commas, brackets and the like. They come with the CIDs of the CMap in fonts that
 * have these, and else from the font's feature "vert" or its characters U+FE10 to U+FE48. Other fonts show the
 * horizontal forms. */
CORVANE_API int32_t pdfSetCIDFontA(IPDF* pdf, int32_t cmap, const char* name, int32_t style, double size,
                                   int32_t embed);
CORVANE_API int32_t pdfSetCIDFontW(IPDF* pdf, int32_t cmap, const char16_t* name, int32_t style, double size,
                                   int32_t embed);

/* Load a font from memory or from a file, make it active when a page is open, and answer its handle. The index chooses
 * a font of a collection; in memory it stands in the top four bits of the size. The buffer is free again afterwards.
 * TrueType, OpenType and Type 1 fonts are read. A file that was loaded before with the same index and code page keeps
 * its handle. Embedding is as for pdfSetFontA. */
CORVANE_API int32_t pdfLoadFont(IPDF* pdf, const void* buffer, uint32_t bufferSize, int32_t style, double size,
                                int32_t embed, int32_t codePage);
CORVANE_API int32_t pdfLoadFontExA(IPDF* pdf, const char* path, int32_t index, int32_t style, double size,
                                   int32_t embed, int32_t codePage);
CORVANE_API int32_t pdfLoadFontExW(IPDF* pdf, const char16_t* path, int32_t index, int32_t style, double size,
                                   int32_t embed, int32_t codePage);

/* Go back to a font that was chosen before, at the size of the active one, or change the size or style of the active
 * one. pdfChangeFontStyleEx also imitates a bold or italic that the font lacks. A font comes back in the style that it
 * had last; PDF_FONT_STYLE_REGULAR ends its underline. */
CORVANE_API int32_t pdfChangeFont(IPDF* pdf, int32_t font);
CORVANE_API int32_t pdfChangeFontSize(IPDF* pdf, double size);
CORVANE_API int32_t pdfChangeFontStyle(IPDF* pdf, int32_t style);
CORVANE_API int32_t pdfChangeFontStyleEx(IPDF* pdf, int32_t style);

/* The handle of the active font, or -1, and how many fonts the document has. */
CORVANE_API int32_t pdfGetActiveFont(IPDF* pdf);
CORVANE_API int32_t pdfGetFontCount(IPDF* pdf);

/* Measures of the active font at its size; the descent is positive. Without an active font they answer the negative
 * error code. */
CORVANE_API double pdfGetAscent(IPDF* pdf);
CORVANE_API double pdfGetCapHeight(IPDF* pdf);
CORVANE_API double pdfGetDescent(IPDF* pdf);

/* 1 when all characters of the active font have the same width. */
CORVANE_API int32_t pdfGetIsFixedPitch(IPDF* pdf);

/* The codes of the characters that the active font could not show so far, and their number; null when there are none.
 * They are valid until more text is written with the font. */
CORVANE_API const uint32_t* pdfGetMissingGlyphs(IPDF* pdf, uint32_t* count);

/* Finding fonts
 *
 *     pdfAddFontSearchPathA(pdf, "/usr/share/fonts", 1);
 *     pdfSetFontA(pdf, "DejaVu Sans", PDF_FONT_STYLE_BOLD, 12, 1, PDF_CP_UNICODE);
 *
 * The names of families are those that pdfEnumHostFonts gives; other programs may show another one, such as "Noto Sans
 * Canadian Aboriginal" for "Noto Sans CanAborig". A family without an upright or a regular face, such as "Z003", is
 * only found in the italic or bold style that it has. Fonts of mere bitmaps, as most color emoji are, can't be used.
 */

/* Add a directory of fonts, or one font file, and answer how many fonts are known now. Unreadable files are skipped. */
CORVANE_API int32_t pdfAddFontSearchPathA(IPDF* pdf, const char* path, int32_t recursive);
CORVANE_API int32_t pdfAddFontSearchPathW(IPDF* pdf, const char16_t* path, int32_t recursive);

/* Forgets all fonts that the search paths gave. */
CORVANE_API int32_t pdfClearHostFonts(IPDF* pdf);

/* By which name fonts are found. With the family name the best matching style is taken and a missing bold is imitated;
 * the other two take the font as it is. A missing italic is always imitated. */
enum { PDF_FONT_SELECT_FAMILY_NAME = 0, PDF_FONT_SELECT_POSTSCRIPT_NAME = 1, PDF_FONT_SELECT_FULL_NAME = 2 };
CORVANE_API int32_t pdfSetFontSelMode(IPDF* pdf, int32_t mode);
CORVANE_API int32_t pdfGetFontSelMode(IPDF* pdf);

/* The kinds of fonts in the order in which a font is looked for; TrueType, OpenType, Type 1, standard at first. */
enum {
    PDF_FONT_SOURCE_TRUETYPE = 0,
    PDF_FONT_SOURCE_TYPE1 = 1,
    PDF_FONT_SOURCE_OPENTYPE = 2,
    PDF_FONT_SOURCE_STANDARD = 3,
    PDF_FONT_SOURCE_NONE = 4
};
CORVANE_API int32_t pdfSetFontSearchOrder(IPDF* pdf, const int32_t order[4]);
CORVANE_API int32_t pdfSetFontSearchOrderEx(IPDF* pdf, int32_t first, int32_t second, int32_t third, int32_t fourth);
CORVANE_API int32_t pdfGetFontSearchOrder(IPDF* pdf, int32_t order[4]);

/* Whether the 14 standard fonts may be taken; on at first. So is the switch for the fonts of the system, which is only
 * kept: no directory is searched that pdfAddFontSearchPathA was not given. */
CORVANE_API int32_t pdfSetUseStdFonts(IPDF* pdf, int32_t use);
CORVANE_API int32_t pdfGetUseStdFonts(IPDF* pdf);
CORVANE_API int32_t pdfSetUseSystemFonts(IPDF* pdf, int32_t use);
CORVANE_API int32_t pdfGetUseSystemFonts(IPDF* pdf);

/* A bold of this weight or more is never imitated; 1000 at first. */
CORVANE_API int32_t pdfSetFontWeight(IPDF* pdf, int32_t weight);
CORVANE_API int32_t pdfGetFontWeight(IPDF* pdf);

/* An angle for italics, from -30 to 30 degrees; 14 at first. It is only kept: imitated italics lean by 15 degrees. */
CORVANE_API int32_t pdfSetItalicAngle(IPDF* pdf, double angle);
CORVANE_API double pdfGetItalicAngle(IPDF* pdf);

/* Gets one font of the search paths. Any answer but 0 ends the enumeration. */
typedef int32_t (*THostFontProc)(void* userData, const char16_t* familyName, const char* postScriptName, int32_t style);

/* The same with the kind of the font (PDF_FONT_SOURCE_...) and its file. Bit 0 of the flags tells that the path is
 * UTF-16 (else 8-bit). Bit 1 tells that the font may be embedded freely; when it is clear, bit 2 stands for a
 * restricted licence and 0 for a font that may be embedded for viewing and printing only. */
typedef int32_t (*THostFontExProc)(void* userData, const char16_t* familyName, const char* postScriptName,
                                   int32_t style, int32_t source, int32_t flags, const void* filePath);

/* Hand the fonts of the search paths to the callback and answer how many it got. With null they only count them. */
CORVANE_API int32_t pdfEnumHostFonts(IPDF* pdf, void* userData, THostFontProc callback);
CORVANE_API int32_t pdfEnumHostFontsEx(IPDF* pdf, void* userData, THostFontExProc callback);

/* How a directory of CMaps is searched; add up what applies. */
enum {
    PDF_CMAP_DIR_RECURSIVE = 0x1,
    PDF_CMAP_DIR_LATER = 0x2 /* only when the first CMap is needed */
};

/* Add a directory of CMap files, which tell how codes of Chinese, Japanese and Korean text are read. Answer how many
 * CMaps are known now. Without them such text is read as other letters or drawn as nothing when its file leaves the
 * characters to the reader, which the error log tells. */
CORVANE_API int32_t pdfSetCMapDirA(IPDF* pdf, const char* path, int32_t flags);
CORVANE_API int32_t pdfSetCMapDirW(IPDF* pdf, const char16_t* path, int32_t flags);

/* Loads a CMap by its name, for pdfSetCIDFontA, and answers its handle. The directories must also have the CMap that
 * leads from its collection to Unicode. With embed it goes into the file, but only beside a font that doesn't: an
 * embedded font needs none. */
CORVANE_API int32_t pdfLoadCMap(IPDF* pdf, const char* name, int32_t embed);

/* A known CMap file. Texts that it doesn't have are null. Its file names are set in their 8-bit form alone, which is
 * UTF-8 when the directory was given in UTF-16. */
typedef struct TCMapRecord {
    uint32_t StructSize;  /* set it to sizeof(TCMapRecord) */
    const char* BaseCMap; /* the CMap that this one adds to */
    int32_t CIDCount;
    const char* Name;
    int32_t Type;
    float Version;
    const char* NeededResource;
    float DSCVersion;
    const char* ResourceName;
    const char* Title;
    const char* FileNameA;
    const char16_t* FileNameW;
    const char* FilePathA;
    const char16_t* FilePathW;
    const char* Ordering;
    const char* Registry;
    int32_t Supplement;
    int32_t WritingMode; /* 0 horizontal, 1 vertical */
} TCMapRecord;

/* How many CMap files are known, and what one of them says about itself. */
CORVANE_API int32_t pdfGetCMapCount(IPDF* pdf);
CORVANE_API int32_t pdfGetCMap(IPDF* pdf, int32_t index, TCMapRecord* record);

/* Fonts of the document
 *
 *     TFontRecord font;
 *     font.StructSize = sizeof font;
 *     for (int32_t i = 0; i < pdfGetFontCount(pdf); ++i)
 *         if (pdfGetFontEx(pdf, i, &font)) puts(font.BaseFontName);
 */

/* Kinds of fonts as a PDF file names them. */
enum {
    PDF_FONT_KIND_MULTIPLE_MASTER = 0,
    PDF_FONT_KIND_TRUETYPE = 1,
    PDF_FONT_KIND_COMPOSITE = 2, /* Type 0: more than 256 characters */
    PDF_FONT_KIND_TYPE1 = 3,
    PDF_FONT_KIND_TYPE3 = 4 /* glyphs drawn like pages */
};

/* What a font consists of. Measures are in 1/1000 of the font size; pointers are valid as long as the font. */
typedef struct TFontRecord {
    uint32_t StructSize; /* set it to sizeof(TFontRecord) */
    float Ascent;
    float CapHeight;
    float Descent;
    int32_t Flags; /* as in a PDF font descriptor: 1 fixed pitch, 4 symbolic, 64 italic, ... */
    float ItalicAngle;
    float XHeight;
    float MissingWidth;       /* of characters without a width of their own */
    const char* BaseFontName; /* this and the next one are UTF-8, as names in PDF files are */
    const char* FontName;
    const char16_t* Encoding; /* the Unicode values of the codes 0 to 255 */
    int32_t FirstChar;
    int32_t LastChar;
    const float* Widths;
    int32_t WidthCount;
    int32_t FontType;        /* PDF_FONT_KIND_... */
    int32_t FontFileType;    /* 0 and 1 CFF, 2 and 3 OpenType, 4 TrueType in a composite font, 9 other or none */
    const uint8_t* FontFile; /* the file that an imported font embeds, in up to three parts */
    uint32_t Length1;
    uint32_t Length2;
    uint32_t Length3;
    int32_t Weight; /* 400 or 500 is regular, 700 bold */
} TFontRecord;

/* Describe a font of the document, given by its handle or as an object. Fail when the codes of its characters can't be
 * read. */
CORVANE_API int32_t pdfGetFontEx(IPDF* pdf, int32_t font, TFontRecord* record);
CORVANE_API int32_t fntGetFont(IFont* font, TFontRecord* record);

/* Gets one font of the document: its kind (PDF_FONT_KIND_...), names, whether it is embedded, whether form fields use
 * it, and its flags as in TFontRecord. Any answer but 0 ends the enumeration. */
typedef int32_t (*TDocFontProc)(void* userData, IFont* font, int32_t fontType, const char* baseFontName,
                                const char* fontName, int32_t embedded, int32_t isFormFont, int32_t flags);

/* Hands the fonts that the document uses to the callback and answers how many it got. With null it only counts them. */
CORVANE_API int32_t pdfEnumDocFonts(IPDF* pdf, void* userData, TDocFontProc callback);

/* Choose the host's font, by its family or PostScript name, that pdfCheckConformance and pdfCheckAndRepairFonts embed
 * in place of a missing or damaged one; as a rule from a TFontNotFoundProc. Answer 0, and fail when the host has no
 * such font. The Ex forms fail when embed is 0, which would change nothing. Their codePage isn't used: text keeps its
 * codes, and they keep their meaning. */
CORVANE_API int32_t pdfReplaceFontA(IPDF* pdf, IFont* font, const char* name, int32_t style);
CORVANE_API int32_t pdfReplaceFontW(IPDF* pdf, IFont* font, const char16_t* name, int32_t style);
CORVANE_API int32_t pdfReplaceFontExA(IPDF* pdf, IFont* font, const char* name, int32_t style, int32_t embed,
                                      int32_t codePage);
CORVANE_API int32_t pdfReplaceFontExW(IPDF* pdf, IFont* font, const char16_t* name, int32_t style, int32_t embed,
                                      int32_t codePage);

/* Writes the family name, empty when the font has none, and the style (PDF_FONT_STYLE_...). The name needs room for 128
 * bytes. Always answers 0. */
CORVANE_API int32_t fntBuildFamilyNameAndStyle(IFont* font, char* familyName, int32_t* style);

/* The width of a space at this font size. */
CORVANE_API double fntGetSpaceWidth(IFont* font, double fontSize);

/* The width of raw text at the size that the font has now, or in 1/1000 of any size if it never had one. */
CORVANE_API double fntGetTextWidth(IFont* font, const void* rawText, uint32_t length, double charSpacing,
                                   double wordSpacing, double textScaling);

/* Reads the first character of raw text and answers how many bytes it takes. Hands out its width, its text, which needs
 * room for 32 units, the length of that text, and whether the character is known. The width is measured as that of
 * fntGetTextWidth: for text of an imported file in 1/1000 of the font size, unlike that of a TPageTextRun. The spacings
 * are in the same unit, so those of a TPageTextRecord are multiplied by 1000 / FontSize. */
CORVANE_API int32_t fntTranslateRawCode(IFont* font, const void* rawText, uint32_t length, double* width,
                                        char16_t* unicode, int32_t* unicodeLength, int32_t* known, double charSpacing,
                                        double wordSpacing, double textScaling);

/* Writes raw text of a font in UTF-16 and answers the length of the whole translation, of which at most outputSize
 * units are written; 0 when it fails. output may be null when outputSize is 0. */
CORVANE_API int32_t fntTranslateString2(IFont* font, const void* rawText, uint32_t length, char16_t* output,
                                        uint32_t outputSize);

/* Text
 *
 *     pdfSetFontA(pdf, "Helvetica", PDF_FONT_STYLE_BOLD, 18, 0, PDF_CP_1252);
 *     pdfWriteTextA(pdf, 50, 700, "Total");
 *     pdfWriteTextA(pdf, 300 - pdfGetTextWidthA(pdf, "12.50"), 700, "12.50"); // ends at 300
 */

/* Write text that begins at (x, y), in the active font. The Ex form takes a length, in bytes or UTF-16 units, instead
 * of a closing zero. Characters that the font lacks are reported as a warning. With a vertical CMap the text runs
 * downwards, and x is the left edge of its column. In a font for an 8-bit code page, UTF-16 and UTF-8 characters below
 * U+0100 are taken for codes of that page. */
CORVANE_API int32_t pdfWriteTextA(IPDF* pdf, double x, double y, const char* text);
CORVANE_API int32_t pdfWriteTextW(IPDF* pdf, double x, double y, const char16_t* text);
CORVANE_API int32_t pdfWriteTextExA(IPDF* pdf, double x, double y, const char* text, uint32_t length);
CORVANE_API int32_t pdfWriteTextExW(IPDF* pdf, double x, double y, const char16_t* text, uint32_t length);

/* Write text through a matrix that turns, skews or scales it. Characters that the font lacks aren't reported. Where y
 * grows downwards, upright text needs the matrix {1, 0, 0, -1, x, y}. */
CORVANE_API int32_t pdfWriteTextMatrixA(IPDF* pdf, const TMatrix* matrix, const char* text);
CORVANE_API int32_t pdfWriteTextMatrixW(IPDF* pdf, const TMatrix* matrix, const char16_t* text);
CORVANE_API int32_t pdfWriteTextMatrixExA(IPDF* pdf, const TMatrix* matrix, const char* text, uint32_t length);
CORVANE_API int32_t pdfWriteTextMatrixExW(IPDF* pdf, const TMatrix* matrix, const char16_t* text, uint32_t length);

/* Write text turned by an angle in degrees about (x, y). It begins at the distance radius from that point, yOrigin
 * above the turned line, or below it where y grows downwards. */
CORVANE_API int32_t pdfWriteAngleTextA(IPDF* pdf, const char* text, double angle, double x, double y, double radius,
                                       double yOrigin);
CORVANE_API int32_t pdfWriteAngleTextW(IPDF* pdf, const char16_t* text, double angle, double x, double y, double radius,
                                       double yOrigin);

/* Write lines below each other, the first one at (x, y), at the distance that pdfSetLeading sets; the columns of a
 * vertical font follow each other to the right. The first call makes a leading of 0 the font's size for good, and
 * pdfEndContinueText has no effect. */
CORVANE_API int32_t pdfBeginContinueText(IPDF* pdf, double x, double y);
CORVANE_API int32_t pdfAddContinueTextA(IPDF* pdf, const char* text);
CORVANE_API int32_t pdfAddContinueTextW(IPDF* pdf, const char16_t* text);
CORVANE_API int32_t pdfEndContinueText(IPDF* pdf);

/* The width of a text in the active font with the present text settings; 0 without a font. */
CORVANE_API double pdfGetTextWidthA(IPDF* pdf, const char* text);
CORVANE_API double pdfGetTextWidthW(IPDF* pdf, const char16_t* text);
CORVANE_API double pdfGetTextWidthExA(IPDF* pdf, const char* text, uint32_t length);
CORVANE_API double pdfGetTextWidthExW(IPDF* pdf, const char16_t* text, uint32_t length);

/* Where the text that was written last on the open page ended. A vertical one counts as if it ran to the right. After
 * formatted text, and after a matrix or an angle, y counts from the lower edge also with PDF_COORDS_TOP_DOWN: take it
 * from the page's height there. */
CORVANE_API double pdfGetLastTextPosX(IPDF* pdf);
CORVANE_API double pdfGetLastTextPosY(IPDF* pdf);

/* Space added after every character, and after every space between words. */
CORVANE_API int32_t pdfSetCharacterSpacing(IPDF* pdf, double spacing);
CORVANE_API double pdfGetCharacterSpacing(IPDF* pdf);
CORVANE_API int32_t pdfSetWordSpacing(IPDF* pdf, double spacing);
CORVANE_API double pdfGetWordSpacing(IPDF* pdf);

/* The distance from one line to the next; 0 takes the font size. */
CORVANE_API int32_t pdfSetLeading(IPDF* pdf, double leading);
CORVANE_API double pdfGetLeading(IPDF* pdf);

/* How far text stands above its line. */
CORVANE_API int32_t pdfSetTextRise(IPDF* pdf, double rise);
CORVANE_API double pdfGetTextRise(IPDF* pdf);

/* The width of text in percent of its normal width. */
CORVANE_API int32_t pdfSetTextScaling(IPDF* pdf, double percent);
CORVANE_API double pdfGetTextScaling(IPDF* pdf);

/* How glyphs are painted. The modes with CLIP also limit later drawing to the text, until pdfRestoreGraphicState. */
enum {
    PDF_TEXT_MODE_FILL = 0,
    PDF_TEXT_MODE_STROKE = 1,
    PDF_TEXT_MODE_FILL_STROKE = 2,
    PDF_TEXT_MODE_INVISIBLE = 3,
    PDF_TEXT_MODE_FILL_CLIP = 4,
    PDF_TEXT_MODE_STROKE_CLIP = 5,
    PDF_TEXT_MODE_FILL_STROKE_CLIP = 6,
    PDF_TEXT_MODE_CLIP = 7
};
CORVANE_API int32_t pdfSetTextDrawMode(IPDF* pdf, int32_t mode);
CORVANE_API int32_t pdfGetTextDrawMode(IPDF* pdf);

/* Which part of a line of text the y coordinate means. */
enum { PDF_FONT_ORIGIN_BASELINE = 0, PDF_FONT_ORIGIN_TOP = 1 };

/* Set it after pdfSetPageCoords, which chooses the one that goes with the coordinates. */
CORVANE_API int32_t pdfSetFontOrigin(IPDF* pdf, int32_t origin);
CORVANE_API int32_t pdfGetFontOrigin(IPDF* pdf);

/* The order in which right-to-left text is set. */
enum {
    PDF_BIDI_LEFT_TO_RIGHT = 0, /* reorders it within lines that run from left to right */
    PDF_BIDI_RIGHT_TO_LEFT = 1, /* reorders it within lines that run from right to left */
    PDF_BIDI_OFF = 2            /* the default, see below */
};

/* With PDF_BIDI_OFF text in PDF_CP_UNICODE is taken to be in the order to be seen, and stays as it is. Text in the
 * Hebrew code pages PDF_CP_1255 and PDF_CP_8859_8 is still reordered, as with PDF_BIDI_LEFT_TO_RIGHT. */
CORVANE_API int32_t pdfSetBidiMode(IPDF* pdf, int32_t mode);
CORVANE_API int32_t pdfGetBidiMode(IPDF* pdf);

/* Where the first right-to-left character stands in the text, counted from 0; -1 when there is none. */
CORVANE_API int32_t pdfIsBidiText(IPDF* pdf, const char16_t* text);

/* Formatted text
 *
 *     pdfSetTextRect(pdf, 50, 790, 495, 740);
 *     pdfWriteFTextA(pdf, PDF_FTEXT_JUSTIFY, "Lines and pages break by themselves.\nThis is \\ul#underlined\\ul#.");
 */

/* The alignment of formatted text, for every argument alignment, and two switches that may be added to it. Spaces at
 * the end of a paragraph count, all but one: they hold right-aligned text off the edge. */
enum {
    PDF_FTEXT_LEFT = 0,
    PDF_FTEXT_CENTER = 1,
    PDF_FTEXT_RIGHT = 2,
    PDF_FTEXT_JUSTIFY = 3,
    PDF_FTEXT_NO_COMMANDS = 0x10000000,  /* backslashes are ordinary characters */
    PDF_FTEXT_NO_PAGE_BREAK = 0x20000000 /* ends at the lower edge instead of going on to another page */
};

/* Commands inside formatted text; what isn't a valid command is written as it stands:
 *   \ul#  \st#  \us#         underline, strike-out, both: on or off
 *   \le#  \ce#  \re#  \ju#   left, centred, right, justified; begins a new line
 *   \np#                     next page
 *   \FT[name or handle]  \FS[size]  \FC[colour]     font, font size with the leading, fill colour
 *                            A font that is named gets the code page of the one before, and stays out of the file
 *                            if that was chosen with an embed of 0 and is no standard font. The colour is a decimal
 *                            number.
 *   \LD[leading]  \CS[character spacing]  \TR[text rise]  \TS[text scaling]  \TL[tab length in spaces]
 *   \LI[indent,bullet,distance]  \EL#               begin and end a list item, and with it the line; an item that
 *                            begins before the last one has ended is nested in it, up to six levels deep.
 *                            The bullet is a character of the list font, or 1000 + n for the number n:
 *                            \LI[5,1001,5]One\EL#\LI[5,1002,5]Two\EL#
 *   \BM[title]               a bookmark to this line */

/* Write text in lines that fit the text rectangle (pdfSetTextRect), or the rectangle given, whose upper left corner is
 * (x, y); a height of 0 has no lower edge. When the rectangle is full, the text continues on a new page; saved graphics
 * states and layers around it have ended there. Where the rectangle is narrower than the next letter, the text ends,
 * and only the error log tells it. The font, colour and spacing that its commands set stay in effect. */
CORVANE_API int32_t pdfWriteFTextA(IPDF* pdf, int32_t alignment, const char* text);
CORVANE_API int32_t pdfWriteFTextW(IPDF* pdf, int32_t alignment, const char16_t* text);
CORVANE_API int32_t pdfWriteFTextExA(IPDF* pdf, double x, double y, double width, double height, int32_t alignment,
                                     const char* text);
CORVANE_API int32_t pdfWriteFTextExW(IPDF* pdf, double x, double y, double width, double height, int32_t alignment,
                                     const char16_t* text);

/* The height that the text would take in the text rectangle, as far as it fits there, or in a column of the width
 * given. Nothing is drawn, but the fonts that the text names are loaded, so callbacks that may only ask can't use
 * these. */
CORVANE_API double pdfGetFTextHeightA(IPDF* pdf, int32_t alignment, const char* text);
CORVANE_API double pdfGetFTextHeightW(IPDF* pdf, int32_t alignment, const char16_t* text);
CORVANE_API double pdfGetFTextHeightExA(IPDF* pdf, double width, int32_t alignment, const char* text);
CORVANE_API double pdfGetFTextHeightExW(IPDF* pdf, double width, int32_t alignment, const char16_t* text);

/* Sets the text rectangle by its upper left corner; a height of 0 has no lower edge, which reads back as about -3.4e30.
 * Fails without an open page and when the height is less than a leading that pdfSetLeading has set. Where y grows
 * downwards, bottom and top read back as distances from the lower edge of the page. */
CORVANE_API int32_t pdfSetTextRect(IPDF* pdf, double x, double y, double width, double height);
CORVANE_API int32_t pdfGetTextRect(IPDF* pdf, double* left, double* bottom, double* right, double* top);

/* The length of a tab in spaces, 1 to 256. */
CORVANE_API int32_t pdfSetTabLen(IPDF* pdf, int32_t spaces);
CORVANE_API int32_t pdfGetTabLen(IPDF* pdf);

/* The font, by its handle, that the bullets of lists come from. */
CORVANE_API int32_t pdfSetListFont(IPDF* pdf, int32_t font);

/* What the page-break callback answers; any negative value ends the text. */
enum {
    PDF_PAGE_BREAK_CANCEL = -1,
    PDF_PAGE_BREAK_GO_ON = 0,
    PDF_PAGE_BREAK_LEFT = 1, /* go on with another alignment */
    PDF_PAGE_BREAK_RIGHT = 2,
    PDF_PAGE_BREAK_CENTER = 3,
    PDF_PAGE_BREAK_JUSTIFY = 4
};

/* Called when the text rectangle is full, or with forced = 1 for the command \np#. (x, y) is where the text stopped, as
 * pdfGetLastTextPosY has it. End the page and open the next one, or set another text rectangle. The text goes on in the
 * font and leading that are set here, unless the state from before them is restored:
 *
 *     pdfEndPage(pdf);
 *     pdfAppend(pdf);
 *     pdfSaveGraphicState(pdf);
 *     pdfSetFontA(pdf, "Helvetica", PDF_FONT_STYLE_REGULAR, 8, 0, PDF_CP_1252);
 *     pdfWriteTextA(pdf, 50, 800, "Page 2");
 *     pdfRestoreGraphicState(pdf);
 *     return PDF_PAGE_BREAK_GO_ON;
 */
typedef int32_t (*TPageBreakProc)(void* userData, double x, double y, int32_t forced);

/* Without a callback formatted text appends pages by itself. */
CORVANE_API int32_t pdfSetOnPageBreakProc(IPDF* pdf, void* userData, TPageBreakProc callback);

/* Images
 *
 *     int32_t photo = pdfInsertImage(pdf, 50, 600, 200, 0, "photo.jpg"); // 200 units wide
 *     pdfPlaceImage(pdf, photo, 300, 600, 100, 0);
 */

/* Puts an image (BMP, JPEG, JPEG 2000 or PNG) on the open page, with the lower left corner at x and y, and answers its
 * handle. A width or height of -1 means one unit for each pixel, 0 keeps the proportions, another negative one mirrors;
 * 0 for both is the same as -1 for both. An image that is inserted again at the same size is stored once, with the
 * resolution and compression of the first time, unless scaled coordinates make it larger now. A file is read anew when
 * its size or the time of its last change is another one. Photographs aren't turned as their EXIF data say. The error
 * log tells when a JPEG file is incomplete.
 *
 * An image of more than 150 pixels per inch is scaled down to that and compressed anew. pdfSetResolution sets another
 * limit, and after pdfSetSaveNewImageFormat(pdf, 0) there is none.
 *
 * White becomes transparent unless pdfSetUseTransparency(pdf, 0) was called. Call that for scans and pictures on white
 * paper: PostScript printers print transparent ones with dirt around all that is nearly white, and some editors leave
 * them out. Drawings that are to be transparent need PDF_FILTER_FLATE: as JPEG, which most images are stored as, they
 * keep white crumbs around their lines.
 *
 * An image takes the colour space of the fill colour: a device colour space any image, another only one that has its
 * components, so a photograph is refused while a spot colour is set. PDF_GSTATE_IMAGE_COLORS lets images keep their
 * own. Pixels that are inserted again keep the colour space and the transparent colour of the first time. A file gets
 * those of now after a change between RGB, gray and inks, also spot colours, or of the transparent colour, unless
 * pdfSetUseTransparency is off.
 *
 * The opacity of a PNG file counts only when it has an alpha channel. A palette with transparent entries, as tools that
 * make images small like to write it, shows the colours behind them, often black.
 *
 * index counts the images of the file from 1. Two other values choose what is read: -1 keeps the inks of a CMYK JPEG
 * file as they are stored, and 65535 the indexes of a JPEG 2000 file with a palette. */
CORVANE_API int32_t pdfInsertImage(IPDF* pdf, double x, double y, double width, double height, const char* path);
CORVANE_API int32_t pdfInsertImageEx(IPDF* pdf, double x, double y, double width, double height, const char* path,
                                     int32_t index);
CORVANE_API int32_t pdfInsertImageExA(IPDF* pdf, double x, double y, double width, double height, const char* path,
                                      int32_t index);
CORVANE_API int32_t pdfInsertImageExW(IPDF* pdf, double x, double y, double width, double height, const char16_t* path,
                                      int32_t index);
CORVANE_API int32_t pdfInsertImageFromBuffer(IPDF* pdf, double x, double y, double width, double height,
                                             const void* buffer, uint32_t bufferSize, int32_t index);

/* Does the same with a BMP file in memory, whose header tells its size. That size is believed: give data that you
 * don't trust to pdfInsertImageFromBuffer. */
CORVANE_API int32_t pdfInsertBMPFromBuffer(IPDF* pdf, double x, double y, double width, double height,
                                           const void* buffer);

/* Inserts a Windows bitmap handle, which this platform doesn't have: always fails. */
CORVANE_API int32_t pdfInsertBMPFromHandle(IPDF* pdf, double x, double y, double width, double height,
                                           const void* bitmap);

/* Draws an image of the document once more, on the open page; place and size as in pdfInsertImage. */
CORVANE_API int32_t pdfPlaceImage(IPDF* pdf, int32_t image, double x, double y, double width, double height);

/* Answers the width that fits a height, or the height that fits a width, when the other one is 0, by the proportions of
 * the image. Answers -1 when both or none are 0. */
CORVANE_API double pdfCalcWidthHeight(IPDF* pdf, double pixelWidth, double pixelHeight, double width, double height);

/* Uncompressed pixels for pdfInsertRawImageEx. */
typedef struct TRawImageRecord {
    uint32_t Reserved;         /* not read */
    const void* Buffer;        /* the rows */
    uint32_t BufSize;          /* size of the buffer in bytes */
    uint32_t BitsPerComponent; /* 1, 8 or 16; 2 and 4 only with a palette or a colour space that isn't a device one */
    uint32_t NumComponents;    /* 1 to 32 samples for each pixel, with the alpha sample */
    int32_t ColorSpace;        /* a device colour space; any other value means ColorSpaceHandle */
    int32_t ColorSpaceHandle;
    int32_t ScanLineLength; /* bytes from one row to the next; negative when the bottom row comes first */
    int32_t HasAlpha;       /* not 0: the last sample of each pixel is its opacity; needs 8 bits per component */
    int32_t BGROrder;       /* not 0: RGB pixels are stored as blue, green, red */
    int32_t MinIsWhite;     /* not 0: samples of 1 bit are inverted */
    uint32_t Width;         /* in pixels */
    uint32_t Height;
} TRawImageRecord;

/* Flags of pdfInsertRawImage. The lowest nine bits hold the number of palette entries, at most 256. Pixels of 1 bit
 * have no palette, whatever these bits say. */
enum {
    PDF_RAW_IMAGE_BYTE_ALIGNED = 0x1000, /* rows end at a whole byte; without it at a multiple of four bytes */
    PDF_RAW_IMAGE_RGB = 0x2000, /* red, green, blue, palette entries of 3 bytes; without it blue first, 4 bytes */
    PDF_RAW_IMAGE_CMYK = 0x4000 /* pixels of 32 bits are CMYK, black first unless PDF_RAW_IMAGE_RGB is set; without it
                                   RGB and opacity */
};

/* Puts uncompressed pixels on the open page and answers the image's handle; place and size as in pdfInsertImage. The
 * buffer of pdfInsertRawImage holds the palette and then the rows, bottom row first unless pixelHeight is negative. */
CORVANE_API int32_t pdfInsertRawImage(IPDF* pdf, const void* buffer, int32_t bitsPerPixel, int32_t flags,
                                      int32_t pixelWidth, int32_t pixelHeight, double x, double y, double width,
                                      double height);
CORVANE_API int32_t pdfInsertRawImageEx(IPDF* pdf, double x, double y, double width, double height,
                                        const TRawImageRecord* image);

/* Gives an image a mask: with 8 bits per pixel its opacity, with 1 bit the pixels to paint. stride is the distance of
 * two rows in bytes. It takes the place of any other mask, wherever the image is drawn already; but right after the
 * image was inserted on the open page, other pages and templates keep it without the mask. What is inserted later in
 * the same way doesn't get the mask either. Fails for an image that pdfFlushPages has written already; no failure is
 * reported to the error callback. */
CORVANE_API int32_t pdfAddMaskImage(IPDF* pdf, int32_t image, const void* buffer, uint32_t bufferSize, int32_t stride,
                                    int32_t bitsPerPixel, int32_t pixelWidth, int32_t pixelHeight);

/* Makes a range of colours of an image transparent. ranges holds the lowest and the highest value of each colour
 * component, valueCount numbers in all; null or a count of 0 removes the ranges that were set before. They take the
 * place of any other mask. Fails for an image that pdfFlushPages has written already. */
CORVANE_API int32_t pdfSetColorMask(IPDF* pdf, int32_t image, const int32_t* ranges, int32_t valueCount);

/* Settings for new images
 *
 *     pdfSetResolution(pdf, 200);
 *     pdfSetCompressionFilter(pdf, PDF_FILTER_JPEG);
 *     pdfSetJPEGQuality(pdf, 85);
 *     pdfSetUseTransparency(pdf, 0);                   // white stays white
 *     pdfInsertImage(pdf, 50, 600, 200, 0, "scan.png");
 */

/* Sets the quality of new JPEG images, 1 to 1000, 70 at first; values above 100 are tenths. A negative value is the
 * same quality, but JPEG files are then always compressed anew instead of being taken over as they are. */
CORVANE_API int32_t pdfSetJPEGQuality(IPDF* pdf, int32_t quality);
CORVANE_API int32_t pdfGetJPEGQuality(IPDF* pdf);

/* Sets the resolution, 72 to 4800 pixels per inch, to which finer images are scaled down when they are inserted, if
 * pdfSetSaveNewImageFormat allows it. Black and white images keep theirs. */
CORVANE_API int32_t pdfSetResolution(IPDF* pdf, int32_t resolution);
CORVANE_API int32_t pdfGetResolution(IPDF* pdf);

/* Sets the colour depth of new images, 4 to 24 bits per pixel. Below 24, RGB images that are scaled down and compressed
 * without loss get a palette of at most 256 colours, as images that had a palette always do. */
CORVANE_API int32_t pdfSetDefBitsPerPixel(IPDF* pdf, int32_t bitsPerPixel);
CORVANE_API int32_t pdfGetDefBitsPerPixel(IPDF* pdf);

/* Whether new images may be reduced to the resolution of pdfSetResolution; on again with each document. */
CORVANE_API int32_t pdfSetSaveNewImageFormat(IPDF* pdf, int32_t use);
CORVANE_API int32_t pdfGetSaveNewImageFormat(IPDF* pdf);

/* Whether one colour of new images is transparent (on again with each document), and which one; white unless set.
 * Choosing a fill colour space makes it white again, whichever colour space an image then gets. Any other colour is
 * packed as the image has its colours; for gray ones its lowest byte counts, so 0xFF00FF is white there, and 0x00FF00
 * black. While this is on, an image of 1 bit without a palette is a stencil, whichever colour is chosen: its black
 * takes the fill colour, and its white is transparent. */
CORVANE_API int32_t pdfSetUseTransparency(IPDF* pdf, int32_t use);
CORVANE_API int32_t pdfGetUseTransparency(IPDF* pdf);
CORVANE_API int32_t pdfSetTransparentColor(IPDF* pdf, uint32_t color);
CORVANE_API uint32_t pdfGetTransparentColor(IPDF* pdf);

/* Questions about image files
 *
 *     int32_t width, height, bitsPerPixel, lowDepth;
 *     if (pdfReadImageFormatA(pdf, "photo.jpg", &width, &height, &bitsPerPixel, &lowDepth))
 *         printf("%d x %d pixels\n", width, height);
 */

/* Answers how many images a file (A, W) or a buffer (Ex) holds. */
CORVANE_API int32_t pdfGetImageCount(IPDF* pdf, const char* path);
CORVANE_API int32_t pdfGetImageCountA(IPDF* pdf, const char* path);
CORVANE_API int32_t pdfGetImageCountW(IPDF* pdf, const char16_t* path);
CORVANE_API int32_t pdfGetImageCountEx(IPDF* pdf, const void* buffer, uint32_t bufferSize);

/* Tells the size in pixels and the depth of an image without inserting it; lowDepth becomes 1 when a pixel has fewer
 * than 16 bits. index counts the images of the file from 1; functions without it take the first one. No output may be
 * null. */
CORVANE_API int32_t pdfReadImageFormat(IPDF* pdf, const char* path, int32_t* width, int32_t* height,
                                       int32_t* bitsPerPixel, int32_t* lowDepth);
CORVANE_API int32_t pdfReadImageFormatA(IPDF* pdf, const char* path, int32_t* width, int32_t* height,
                                        int32_t* bitsPerPixel, int32_t* lowDepth);
CORVANE_API int32_t pdfReadImageFormatW(IPDF* pdf, const char16_t* path, int32_t* width, int32_t* height,
                                        int32_t* bitsPerPixel, int32_t* lowDepth);
CORVANE_API int32_t pdfReadImageFormat2(IPDF* pdf, const char* path, int32_t index, int32_t* width, int32_t* height,
                                        int32_t* bitsPerPixel, int32_t* lowDepth);
CORVANE_API int32_t pdfReadImageFormat2A(IPDF* pdf, const char* path, int32_t index, int32_t* width, int32_t* height,
                                         int32_t* bitsPerPixel, int32_t* lowDepth);
CORVANE_API int32_t pdfReadImageFormat2W(IPDF* pdf, const char16_t* path, int32_t index, int32_t* width,
                                         int32_t* height, int32_t* bitsPerPixel, int32_t* lowDepth);
CORVANE_API int32_t pdfReadImageFormatFromBuffer(IPDF* pdf, const void* buffer, uint32_t bufferSize, int32_t index,
                                                 int32_t* width, int32_t* height, int32_t* bitsPerPixel,
                                                 int32_t* lowDepth);

/* Reads a Windows bitmap handle, which this platform doesn't have: always fails. */
CORVANE_API int32_t pdfReadImageFormatEx(IPDF* pdf, const void* bitmap, int32_t* width, int32_t* height,
                                         int32_t* bitsPerPixel, int32_t* lowDepth);

/* Tells the resolution that an image file names, in pixels per inch; 0 when it names none or one below 72. */
CORVANE_API int32_t pdfReadImageResolution(IPDF* pdf, const char* path, int32_t index, int32_t* resolutionX,
                                           int32_t* resolutionY);
CORVANE_API int32_t pdfReadImageResolutionA(IPDF* pdf, const char* path, int32_t index, int32_t* resolutionX,
                                            int32_t* resolutionY);
CORVANE_API int32_t pdfReadImageResolutionW(IPDF* pdf, const char16_t* path, int32_t index, int32_t* resolutionX,
                                            int32_t* resolutionY);
CORVANE_API int32_t pdfReadImageResolutionEx(IPDF* pdf, const void* buffer, uint32_t bufferSize, int32_t index,
                                             int32_t* resolutionX, int32_t* resolutionY);

/* Images of the document
 *
 *     TImageObjRecord image;
 *     for (int32_t i = 0; i < pdfGetImageObjCount(pdf); ++i) {
 *         if (!pdfGetImageObj(pdf, i, PDF_PARSE_DECOMPRESS_ALL_IMAGES | PDF_IMAGE_TO_RGB, &image)) continue;
 *         fwrite(image.Buffer, image.ScanLineLength, image.Height, out);
 *         pdfFreeImageObj(pdf, i);
 *     }
 */

/* How data in a TImageObjRecord is encoded. */
enum {
    PDF_ENCODING_NONE = 0,
    PDF_ENCODING_ASCII85 = 1,
    PDF_ENCODING_ASCII_HEX = 2,
    PDF_ENCODING_CCITT_FAX = 3,
    PDF_ENCODING_JPEG = 4,
    PDF_ENCODING_FLATE = 5,
    PDF_ENCODING_JBIG2 = 6,
    PDF_ENCODING_JPEG2000 = 7,
    PDF_ENCODING_LZW = 8,
    PDF_ENCODING_RUN_LENGTH = 9,
    PDF_ENCODING_CRYPT = 10,
    PDF_ENCODING_OTHER = 11
};

/* What pdfGetImageObj, pdfGetImageObjEx and pdfParseContent make of the pixels. 0 keeps the image's own colours; of
 * several conversions the first one counts. Without PDF_PARSE_DECOMPRESS_ALL_IMAGES, which messages call
 * pfDecomprAllImages, JPEG 2000 data and gray and RGB JPEG data come encoded, whatever conversion is asked for. */
enum {
    PDF_PARSE_DECOMPRESS_ALL_IMAGES = 2,
    PDF_PARSE_KEEP_JPEG2000 = 4, /* leaves JPEG 2000 data encoded even so */
    PDF_IMAGE_TO_BILEVEL = 8,
    PDF_IMAGE_TO_GRAY = 16,
    PDF_IMAGE_TO_RGB = 32,
    PDF_IMAGE_TO_CMYK = 64,
    PDF_IMAGE_KEEP_ENCODED = 128 /* hand the data out as it is stored */
};

/* An image of the document. The pointers belong to the document; those to pixels are valid until the image is freed
 * with pdfFreeImageObj, or until the callback returns that received the record. */
typedef struct TImageObjRecord {
    const uint8_t* Buffer;      /* the pixels or the encoded data */
    uint32_t BufSize;           /* its size in bytes */
    int32_t RemainingFilter;    /* PDF_ENCODING_...: how Buffer is still encoded */
    int32_t Filter;             /* PDF_ENCODING_...: how the document stores the image */
    const uint8_t* GlobalsData; /* the shared part of encoded JBIG2 data, or null */
    uint32_t GlobalsSize;
    uint32_t BitsPerPixel;
    int32_t ColorSpaceKind; /* PDF_COLOR_SPACE_... */
    int32_t NumComponents;
    int32_t Inverted;          /* 1 when the samples are to be read inverted */
    IColorSpace* ColorSpace;   /* null for a device colour space */
    const uint8_t* ColorTable; /* the palette, 3 bytes for an RGB entry and 4 for a CMYK one, or null */
    int32_t ColorCount;        /* entries of the palette */
    uint32_t Width;            /* in pixels */
    uint32_t Height;
    uint32_t ScanLineLength; /* bytes of a row */
    int32_t Reserved1;
    int32_t Reserved2;
    int32_t MaskFlag;             /* 1 for a stencil mask and for an image with a transparent colour */
    const uint8_t* ColorKeyPairs; /* lowest and highest transparent value of each component, or null */
    IImage* MaskImage;            /* its stencil mask, or null */
    IImage* SoftMask;             /* its opacity, or null */
    const float* DecodeArray;     /* the values that the lowest and highest samples stand for, or null */
    int32_t Intent;               /* PDF_INTENT_... */
    int32_t SMaskInData;      /* JPEG 2000: whether the data holds its own opacity; PDF_NOT_SET when it doesn't tell */
    const void* OC;           /* the layer that shows or hides the image, or null */
    const void* MetadataData; /* XMP metadata, or null */
    uint32_t MetadataSize;
    IImage* Owner;     /* the image itself, for pdfGetImageObjEx and pdfFreeImageObjEx */
    float ResolutionX; /* pixels per inch on the page; only set in records that pdfParseContent hands out */
    float ResolutionY;
    int32_t Reserved3[18];
} TImageObjRecord;

/* How many images the document holds. Several handles may mean the same one. */
CORVANE_API int32_t pdfGetImageObjCount(IPDF* pdf);

/* Answer the size of an image in pixels. */
CORVANE_API int32_t pdfGetImageWidth(IPDF* pdf, int32_t image);
CORVANE_API int32_t pdfGetImageHeight(IPDF* pdf, int32_t image);

/* Hands out the pixels and properties of an image, given by its handle or by a pointer from another record. flags are
 * PDF_IMAGE_... values; JPEG and JPEG 2000 images need PDF_PARSE_DECOMPRESS_ALL_IMAGES beside them. The pixels are
 * valid until the next call for the same image, by whichever handle, pdfFreeImageObj or pdfFreeImageObjEx. Fails for an
 * inserted image that pdfFlushPages has written already. */
CORVANE_API int32_t pdfGetImageObj(IPDF* pdf, int32_t image, int32_t flags, TImageObjRecord* record);
CORVANE_API int32_t pdfGetImageObjEx(IPDF* pdf, IImage* image, int32_t flags, TImageObjRecord* record);

/* Frees the pixels that pdfGetImageObj or pdfGetImageObjEx handed out; the image stays in the document. */
CORVANE_API int32_t pdfFreeImageObj(IPDF* pdf, int32_t image);
CORVANE_API int32_t pdfFreeImageObjEx(IPDF* pdf, IImage* image);

/* Writing image files
 *
 *     TImageObjRecord image;
 *     pdfGetImageObj(pdf, 0, PDF_PARSE_DECOMPRESS_ALL_IMAGES, &image);
 *     pdfCreateImageA(pdf, "first.png", PDF_IMAGE_FILE_PNG);
 *     pdfAddImage(pdf, PDF_IMAGE_FILE_AS_IS, 0, &image);
 *     pdfCloseImage(pdf);
 */

/* Formats of the image files that the library writes. */
enum { PDF_IMAGE_FILE_JPEG = 1, PDF_IMAGE_FILE_PNG = 2, PDF_IMAGE_FILE_BMP = 4, PDF_IMAGE_FILE_JPEG2000 = 5 };

/* The filter of pdfAddImage and pdfAddRasImage: whether gray pages, and images for a PNG or BMP file, are reduced to
 * black and white first. */
enum { PDF_IMAGE_FILE_AS_IS = 0, PDF_IMAGE_FILE_BILEVEL = 6 };

/* Opens an image file for writing, in memory when the path is null or empty. It takes the place of one that is still
 * open. */
CORVANE_API int32_t pdfCreateImageA(IPDF* pdf, const char* path, int32_t format);
CORVANE_API int32_t pdfCreateImageW(IPDF* pdf, const char16_t* path, int32_t format);

/* Writes the bitmap of a rasterizer into the open image file. Fails when the format can't hold its pixels. */
CORVANE_API int32_t pdfAddRasImage(IPDF* pdf, IRasterizer* rasterizer, int32_t filter);

/* Writes an image of a document into the open image file. The record comes from pdfGetImageObj, or from
 * pdfParseContent while its callback runs, and must hold decoded pixels. flags have no effect. */
CORVANE_API int32_t pdfAddImage(IPDF* pdf, int32_t filter, int32_t flags, TImageObjRecord* image);

/* Finishes the image file. One in memory stays until pdfFreeImageBuffer. */
CORVANE_API int32_t pdfCloseImage(IPDF* pdf);

/* Answers the bytes of an image file written to memory, or null when there is none. They are valid until
 * pdfFreeImageBuffer or the next image file. */
CORVANE_API const uint8_t* pdfGetImageBuffer(IPDF* pdf, uint32_t* bufferSize);

/* Frees the image file in memory. The answer has no meaning. */
CORVANE_API int32_t pdfFreeImageBuffer(IPDF* pdf);

/* Annotations
 *
 *     pdfTextAnnotA(pdf, 50, 700, 200, 100, "Editor", "Is this figure final?", PDF_TEXT_ICON_COMMENT, 0);
 *     pdfHighlightAnnotA(pdf, PDF_ANNOT_HIGHLIGHT, 50, 650, 120, 14, 0x00FFFF, "Editor", NULL, NULL);
 *     pdfStampAnnotA(pdf, PDF_STAMP_DRAFT, 350, 700, 150, 50, "Editor", NULL, NULL);
 */

/* The functions that create an annotation or a link put it on the open page, without which they fail, and answer its
 * handle. Author, subject and comment may be null. */

/* Types of annotations, as the annotation records and pdfGetAnnotType report them. pdfHighlightAnnotA and
 * pdfHighlightAnnotW take PDF_ANNOT_HIGHLIGHT, PDF_ANNOT_SQUIGGLY, PDF_ANNOT_STRIKE_OUT or PDF_ANNOT_UNDERLINE. */
enum {
    PDF_ANNOT_CARET = 0,
    PDF_ANNOT_CIRCLE = 1,
    PDF_ANNOT_FILE_LINK = 2,
    PDF_ANNOT_FREE_TEXT = 3,
    PDF_ANNOT_HIGHLIGHT = 4,
    PDF_ANNOT_INK = 5,
    PDF_ANNOT_LINE = 6,
    PDF_ANNOT_PAGE_LINK = 7,
    PDF_ANNOT_POLYGON = 8,
    PDF_ANNOT_POLYLINE = 9,
    PDF_ANNOT_POPUP = 10,
    PDF_ANNOT_SQUARE = 11,
    PDF_ANNOT_SQUIGGLY = 12,
    PDF_ANNOT_STAMP = 13,
    PDF_ANNOT_STRIKE_OUT = 14,
    PDF_ANNOT_TEXT = 15,
    PDF_ANNOT_UNDERLINE = 16,
    PDF_ANNOT_WEB_LINK = 17,
    PDF_ANNOT_WIDGET = 18, /* a form field */
    PDF_ANNOT_3D = 19,
    PDF_ANNOT_SOUND = 20,
    PDF_ANNOT_FILE_ATTACHMENT = 21,
    PDF_ANNOT_REDACTION = 22,
    PDF_ANNOT_WATERMARK = 23,
    PDF_ANNOT_UNKNOWN = 24,
    PDF_ANNOT_MOVIE = 25,
    PDF_ANNOT_PRINTER_MARK = 26,
    PDF_ANNOT_PROJECTION = 27,
    PDF_ANNOT_RICH_MEDIA = 28,
    PDF_ANNOT_SCREEN = 29,
    PDF_ANNOT_TRAP_NETWORK = 30
};

/* The icon of a text annotation. */
enum {
    PDF_TEXT_ICON_COMMENT = 0,
    PDF_TEXT_ICON_HELP = 1,
    PDF_TEXT_ICON_INSERT = 2,
    PDF_TEXT_ICON_KEY = 3,
    PDF_TEXT_ICON_NEW_PARAGRAPH = 4,
    PDF_TEXT_ICON_NOTE = 5,
    PDF_TEXT_ICON_PARAGRAPH = 6,
    PDF_TEXT_ICON_USER = 7 /* only reported: an icon with a name of its own */
};

/* Create a note. Its icon stands at x and y; the rectangle is that of the window with the text, which is open when open
 * isn't 0. */
CORVANE_API int32_t pdfTextAnnotA(IPDF* pdf, double x, double y, double width, double height, const char* author,
                                  const char* text, int32_t icon, int32_t open);
CORVANE_API int32_t pdfTextAnnotW(IPDF* pdf, double x, double y, double width, double height, const char16_t* author,
                                  const char16_t* text, int32_t icon, int32_t open);

/* The text of a stamp. */
enum {
    PDF_STAMP_APPROVED = 0,
    PDF_STAMP_AS_IS = 1,
    PDF_STAMP_CONFIDENTIAL = 2,
    PDF_STAMP_DEPARTMENTAL = 3,
    PDF_STAMP_DRAFT = 4,
    PDF_STAMP_EXPERIMENTAL = 5,
    PDF_STAMP_EXPIRED = 6,
    PDF_STAMP_FINAL = 7,
    PDF_STAMP_FOR_COMMENT = 8,
    PDF_STAMP_FOR_PUBLIC_RELEASE = 9,
    PDF_STAMP_NOT_APPROVED = 10,
    PDF_STAMP_NOT_FOR_PUBLIC_RELEASE = 11,
    PDF_STAMP_SOLD = 12,
    PDF_STAMP_TOP_SECRET = 13
};

/* Creates a stamp (PDF_STAMP_...) in the stroke colour, which must be one of a device colour space. Some viewers draw
 * the text in a way of their own; browsers and pdfRenderPage show nothing until pdfCreateAnnotAP gives it a look. */
CORVANE_API int32_t pdfStampAnnotA(IPDF* pdf, int32_t stamp, double x, double y, double width, double height,
                                   const char* author, const char* subject, const char* comment);
CORVANE_API int32_t pdfStampAnnotW(IPDF* pdf, int32_t stamp, double x, double y, double width, double height,
                                   const char16_t* author, const char16_t* subject, const char16_t* comment);

/* Creates a text box in the active font, whose code page 8-bit text is in. The text has the stroke colour, the box the
 * background colour of form fields. align is 0 left, 1 centred or 2 right. Fails without text, when the box is 1 unit
 * wide or high or less, and when the fill colour isn't one of a device colour space. */
CORVANE_API int32_t pdfFreeTextAnnotA(IPDF* pdf, double x, double y, double width, double height, const char* author,
                                      const char* text, int32_t align);
CORVANE_API int32_t pdfFreeTextAnnotW(IPDF* pdf, double x, double y, double width, double height,
                                      const char16_t* author, const char16_t* text, int32_t align);

/* Creates a circle, ellipse, square or rectangle. Both colours are of the device colour space colorSpace. */
CORVANE_API int32_t pdfCircleAnnotA(IPDF* pdf, double x, double y, double width, double height, double lineWidth,
                                    uint32_t fillColor, uint32_t strokeColor, int32_t colorSpace, const char* author,
                                    const char* subject, const char* comment);
CORVANE_API int32_t pdfCircleAnnotW(IPDF* pdf, double x, double y, double width, double height, double lineWidth,
                                    uint32_t fillColor, uint32_t strokeColor, int32_t colorSpace,
                                    const char16_t* author, const char16_t* subject, const char16_t* comment);
CORVANE_API int32_t pdfSquareAnnotA(IPDF* pdf, double x, double y, double width, double height, double lineWidth,
                                    uint32_t fillColor, uint32_t strokeColor, int32_t colorSpace, const char* author,
                                    const char* subject, const char* comment);
CORVANE_API int32_t pdfSquareAnnotW(IPDF* pdf, double x, double y, double width, double height, double lineWidth,
                                    uint32_t fillColor, uint32_t strokeColor, int32_t colorSpace,
                                    const char16_t* author, const char16_t* subject, const char16_t* comment);

/* Marks text: highlights, underlines or strikes it out, by type. color is one of the current fill colour space, which
 * must be a device colour space. */
CORVANE_API int32_t pdfHighlightAnnotA(IPDF* pdf, int32_t type, double x, double y, double width, double height,
                                       uint32_t color, const char* author, const char* subject, const char* comment);
CORVANE_API int32_t pdfHighlightAnnotW(IPDF* pdf, int32_t type, double x, double y, double width, double height,
                                       uint32_t color, const char16_t* author, const char16_t* subject,
                                       const char16_t* comment);

/* The ends of lines and polylines. */
enum {
    PDF_LINE_END_NONE = 0,
    PDF_LINE_END_BUTT = 1,
    PDF_LINE_END_CIRCLE = 2,
    PDF_LINE_END_CLOSED_ARROW = 3,
    PDF_LINE_END_DIAMOND = 4,
    PDF_LINE_END_OPEN_ARROW = 5,
    PDF_LINE_END_REVERSE_CLOSED_ARROW = 6,
    PDF_LINE_END_REVERSE_OPEN_ARROW = 7,
    PDF_LINE_END_SLASH = 8,
    PDF_LINE_END_SQUARE = 9
};

/* Creates a line with the line ends start and end (PDF_LINE_END_...), which fillColor fills. Arrows are turned round as
 * long as the line is too short for them. A width above 12 counts as 12. */
CORVANE_API int32_t pdfLineAnnotA(IPDF* pdf, double x1, double y1, double x2, double y2, double lineWidth,
                                  int32_t start, int32_t end, uint32_t fillColor, uint32_t strokeColor,
                                  int32_t colorSpace, const char* author, const char* subject, const char* comment);
CORVANE_API int32_t pdfLineAnnotW(IPDF* pdf, double x1, double y1, double x2, double y2, double lineWidth,
                                  int32_t start, int32_t end, uint32_t fillColor, uint32_t strokeColor,
                                  int32_t colorSpace, const char16_t* author, const char16_t* subject,
                                  const char16_t* comment);

/* A corner of a polygon or polyline. */
typedef struct TFloatPoint {
    float x, y;
} TFloatPoint;

/* Creates a closed polygon or an open polyline of at least two points. */
CORVANE_API int32_t pdfPolygonAnnotA(IPDF* pdf, const TFloatPoint* vertices, int32_t vertexCount, double lineWidth,
                                     uint32_t fillColor, uint32_t strokeColor, int32_t colorSpace, const char* author,
                                     const char* subject, const char* comment);
CORVANE_API int32_t pdfPolygonAnnotW(IPDF* pdf, const TFloatPoint* vertices, int32_t vertexCount, double lineWidth,
                                     uint32_t fillColor, uint32_t strokeColor, int32_t colorSpace,
                                     const char16_t* author, const char16_t* subject, const char16_t* comment);
CORVANE_API int32_t pdfPolyLineAnnotA(IPDF* pdf, const TFloatPoint* vertices, int32_t vertexCount, double lineWidth,
                                      int32_t start, int32_t end, uint32_t fillColor, uint32_t strokeColor,
                                      int32_t colorSpace, const char* author, const char* subject, const char* comment);
CORVANE_API int32_t pdfPolyLineAnnotW(IPDF* pdf, const TFloatPoint* vertices, int32_t vertexCount, double lineWidth,
                                      int32_t start, int32_t end, uint32_t fillColor, uint32_t strokeColor,
                                      int32_t colorSpace, const char16_t* author, const char16_t* subject,
                                      const char16_t* comment);

/* The icon of a file attachment. */
enum {
    PDF_FILE_ICON_GRAPH = 0,
    PDF_FILE_ICON_PAPERCLIP = 1,
    PDF_FILE_ICON_PUSH_PIN = 2,
    PDF_FILE_ICON_TAG = 3,
    PDF_FILE_ICON_USER = 4 /* only reported: an icon with a name of its own */
};

/* Embeds a file and shows it as an icon (PDF_FILE_ICON_...). Without a description the annotation shows the file's
 * name. Fails when the file can't be read or is empty. Viewers draw the icon; Chrome and pdfRenderPage show none until
 * pdfCreateAnnotAP gives it a look. Chrome only lists files of pdfAttachFileA as attachments. */
CORVANE_API int32_t pdfFileAttachAnnotA(IPDF* pdf, double x, double y, int32_t icon, const char* author,
                                        const char* description, const char* path, int32_t compress);
CORVANE_API int32_t pdfFileAttachAnnotW(IPDF* pdf, double x, double y, int32_t icon, const char16_t* author,
                                        const char16_t* description, const char16_t* path, int32_t compress);

/* Links
 *
 *     pdfSetLineWidth(pdf, 0);                         // no border
 *     pdfWebLinkA(pdf, 50, 700, 120, 14, "https://example.com");
 *     pdfPageLink(pdf, 50, 680, 120, 14, 2);
 */

/* Creates a link to an address on the web. Links are drawn with the current line width, stroke colour, border style and
 * highlight mode; the stroke colour must be one of a device colour space. Browsers show no solid border 1 unit wide. */
CORVANE_API int32_t pdfWebLinkA(IPDF* pdf, double x, double y, double width, double height, const char* url);
CORVANE_API int32_t pdfWebLinkW(IPDF* pdf, double x, double y, double width, double height, const char16_t* url);

/* Creates a link that opens a file. The 8-bit name is always read as UTF-8. */
CORVANE_API int32_t pdfFileLinkA(IPDF* pdf, double x, double y, double width, double height, const char* path);
CORVANE_API int32_t pdfFileLinkW(IPDF* pdf, double x, double y, double width, double height, const char16_t* path);

/* How a destination shows its page, and what the four numbers a, b, c and d given with it mean; 0 leaves the place or
 * zoom as it is, except in a rectangle. */
enum {
    PDF_DEST_XYZ = 0,               /* a left, b top, c zoom (1 is 100 percent) */
    PDF_DEST_FIT_PAGE = 1,          /* the whole page */
    PDF_DEST_FIT_WIDTH = 2,         /* a top */
    PDF_DEST_FIT_HEIGHT = 3,        /* a left */
    PDF_DEST_FIT_RECT = 4,          /* a left, b bottom, c right, d top */
    PDF_DEST_FIT_CONTENT = 5,       /* the whole content of the page */
    PDF_DEST_FIT_CONTENT_WIDTH = 6, /* a top */
    PDF_DEST_FIT_CONTENT_HEIGHT = 7 /* a left */
};

/* Creates a link to a page of this document, counted from 1. The page may be added later. destType is a PDF_DEST_...
 * value, to which a, b, c and d belong. */
CORVANE_API int32_t pdfPageLink(IPDF* pdf, double x, double y, double width, double height, int32_t destPage);
CORVANE_API int32_t pdfPageLinkEx(IPDF* pdf, double x, double y, double width, double height, int32_t destType,
                                  int32_t destPage, double a, double b, double c, double d);

/* Creates a link to a named destination, given by its handle or by its name. */
CORVANE_API int32_t pdfPageLink2(IPDF* pdf, double x, double y, double width, double height, int32_t namedDest);
CORVANE_API int32_t pdfPageLink3A(IPDF* pdf, double x, double y, double width, double height, const char* namedDest);
CORVANE_API int32_t pdfPageLink3W(IPDF* pdf, double x, double y, double width, double height,
                                  const char16_t* namedDest);

/* Answers the handle of the first link to this web address, or -1. */
CORVANE_API int32_t pdfFindLinkAnnot(IPDF* pdf, const char* url);

/* Answers the web address or file name behind a link, or null and an error when it has none, like a link to a page. */
CORVANE_API const char* pdfGetAnnotLink(IPDF* pdf, int32_t annot);

/* Changes the web address or file name behind a link. Fails for page links. */
CORVANE_API int32_t pdfChangeLinkAnnot(IPDF* pdf, int32_t annot, const char* value);

/* Settings for new annotations
 *
 *     pdfSetAnnotFlags(pdf, PDF_ANNOT_FLAG_LOCKED);
 *     pdfSetIconColor(pdf, 0x00C000);
 *     pdfTextAnnotA(pdf, 50, 700, 200, 100, NULL, "Green, and can't be moved", PDF_TEXT_ICON_NOTE, 0);
 */

/* Whether an annotation is shown and printed: pdfSetAnnotFlags, pdfSetAnnotFlagsEx. */
enum {
    PDF_ANNOT_FLAG_INVISIBLE = 1, /* not shown when a viewer doesn't know its type */
    PDF_ANNOT_FLAG_HIDDEN = 2,
    PDF_ANNOT_FLAG_PRINT = 4,
    PDF_ANNOT_FLAG_NO_ZOOM = 8,
    PDF_ANNOT_FLAG_NO_ROTATE = 16,
    PDF_ANNOT_FLAG_NO_VIEW = 32, /* not on the screen, but perhaps in print */
    PDF_ANNOT_FLAG_READ_ONLY = 64,
    PDF_ANNOT_FLAG_LOCKED = 128,
    PDF_ANNOT_FLAG_TOGGLE_NO_VIEW = 256,
    PDF_ANNOT_FLAG_LOCKED_CONTENTS = 512
};

/* Adds flags to those that new annotations get; 0 clears them all. At the start only PDF_ANNOT_FLAG_PRINT is set. */
CORVANE_API int32_t pdfSetAnnotFlags(IPDF* pdf, int32_t flags);
CORVANE_API int32_t pdfGetAnnotFlags(IPDF* pdf);

/* The colour of new text and file-attachment annotations, in RGB. */
CORVANE_API int32_t pdfSetIconColor(IPDF* pdf, uint32_t color);
CORVANE_API uint32_t pdfGetIconColor(IPDF* pdf);

/* Border styles of annotations and form fields: pdfSetAnnotBorderStyle, pdfSetBorderStyle, pdfSetFieldBorderStyle. */
enum {
    PDF_BORDER_SOLID = 0,
    PDF_BORDER_BEVELED = 1,
    PDF_BORDER_INSET = 2,
    PDF_BORDER_UNDERLINE = 3,
    PDF_BORDER_DASHED = 4,
    PDF_BORDER_USER = 5 /* only reported: a style with a name of its own */
};

/* The border of new links and form fields. */
CORVANE_API int32_t pdfSetBorderStyle(IPDF* pdf, int32_t style);
CORVANE_API int32_t pdfGetBorderStyle(IPDF* pdf);

/* How a link or form field looks while the mouse button is held on it: pdfSetAnnotHighlightMode,
 * pdfSetLinkHighlightMode, pdfSetFieldHighlightMode. */
enum {
    PDF_HIGHLIGHT_NONE = 0,
    PDF_HIGHLIGHT_INVERT = 1,
    PDF_HIGHLIGHT_OUTLINE = 2,
    PDF_HIGHLIGHT_PUSH = 3,
    PDF_HIGHLIGHT_TOGGLE = 4
};

/* How new links and signature fields look while they are clicked. */
CORVANE_API int32_t pdfSetLinkHighlightMode(IPDF* pdf, int32_t mode);
CORVANE_API int32_t pdfGetLinkHighlightMode(IPDF* pdf);

/* Reading annotations
 *
 *     TAnnotRecord annot;
 *     for (int32_t i = 0; i < pdfGetAnnotCount(pdf); ++i)
 *         if (pdfGetAnnot(pdf, i, &annot) && !annot.NotInUse && annot.ContentsA)
 *             printf("page %d: %s\n", annot.PageNum, annot.ContentsA);
 */

/* Answers how many annotations the document has. Deleted ones and the windows of notes count; handles go from 0 to this
 * number minus 1. */
CORVANE_API int32_t pdfGetAnnotCount(IPDF* pdf);

/* Answers how many annotations the open page has, form fields among them. */
CORVANE_API int32_t pdfGetPageAnnotCount(IPDF* pdf);

/* An annotation. Of each pair of text pointers only the one is set that fits the stored text, none when there is no
 * text. The texts belong to the document and are valid until they are changed. Colours are RGB or PDF_NO_COLOR. */
typedef struct TAnnotRecord {
    int32_t Type;     /* PDF_ANNOT_... */
    int32_t NotInUse; /* 1 when the annotation was deleted */
    TRect Rect;
    double BorderWidth;
    uint32_t BorderColor;
    int32_t BorderStyle; /* PDF_BORDER_... */
    uint32_t BackColor;
    int32_t Handle;
    const char* AuthorA;
    const char16_t* AuthorW;
    const char* ContentsA;
    const char16_t* ContentsW;
    const char* UniqueNameA;
    const char16_t* UniqueNameW;
    const char* SubjectA;
    const char16_t* SubjectW;
    int32_t PageNum;       /* counted from 1; 0 without a page */
    int32_t HighlightMode; /* PDF_HIGHLIGHT_... */
} TAnnotRecord;

/* An annotation with the properties of its type. What doesn't apply is 0 or null, -1 for handles and Icon. */
typedef struct TAnnotRecordEx {
    int32_t Type;     /* PDF_ANNOT_...; a link reports what it leads to: a file, a page or the web */
    int32_t NotInUse; /* 1 when the annotation was deleted */
    TRect Rect;
    float BorderWidth;
    uint32_t BorderColor;
    int32_t BorderStyle; /* PDF_BORDER_... */
    uint32_t BackColor;
    int32_t Handle;
    const char* AuthorA;
    const char16_t* AuthorW;
    const char* ContentsA;
    const char16_t* ContentsW;
    const char* UniqueNameA;
    const char16_t* UniqueNameW;
    const char* SubjectA;
    const char16_t* SubjectW;
    int32_t PageNum;       /* counted from 1; 0 without a page */
    int32_t HighlightMode; /* PDF_HIGHLIGHT_... */
    int32_t DestPage;      /* links: the page they lead to, counted from 1 */
    double DestCoords[4];  /* links: the numbers that belong to DestType */
    int32_t DestType;      /* links: PDF_DEST_... */
    const char* Target;    /* links: the web address or file name */
    int32_t Icon;          /* PDF_TEXT_ICON_..., PDF_STAMP_... or PDF_FILE_ICON_..., by the type */
    const char* IconName;  /* stamps: a name of their own */
    int32_t Flags;         /* PDF_ANNOT_FLAG_... */
    const char* CreationDate;
    const char* ModDate;
    int32_t Reserved1;
    int32_t Open;             /* 1 when the window with the text is open */
    int32_t Parent;           /* handle of the annotation that this one belongs to or answers */
    int32_t Popup;            /* handle of the window with the text */
    const char* State;        /* notes: the state in a review */
    const char* StateModel;   /* notes: the kind of that state */
    int32_t EmbFileHandle;    /* file attachments: the handle for pdfGetEmbeddedFile */
    const char* SubtypeName;  /* PDF_ANNOT_UNKNOWN: the name of the type */
    int32_t PageLocalNumber;  /* orders the annotations of a page */
    int32_t IsMarkup;         /* 1 when the annotation is a remark on the page, unlike links and form fields */
    float Opacity;            /* 0 to 1 */
    const float* QuadPoints;  /* corners of the marked areas, eight numbers for each area */
    int32_t QuadPointCount;   /* in numbers */
    const float* DashPattern; /* of the border */
    int32_t DashCount;
    const char* Intent; /* what a remark is meant for, such as "LineArrow" */
    int32_t LineStart;  /* lines, polygons and polylines: PDF_LINE_END_... */
    int32_t LineEnd;
    const float* Vertices;    /* lines, polygons and polylines: x and y of each point */
    int32_t VertexValueCount; /* in numbers, two for each point */
    int32_t Caption;          /* lines: 1 when the text stands at the line */
    float CaptionOffset[2];   /* lines: x and y */
    int32_t CaptionTop;       /* lines: 1 when the text stands above the line, else within it */
    float LeaderLength;       /* lines: see TLineAnnotParms */
    float LeaderExtension;
    float LeaderOffset;
    int32_t Reserved2[8];
} TAnnotRecordEx;

/* Fill a record with an annotation: one of the document by its handle, or one of the open page by its index, which
 * counts from 0. The Ex forms tell the properties of its type too. */
CORVANE_API int32_t pdfGetAnnot(IPDF* pdf, int32_t annot, TAnnotRecord* record);
CORVANE_API int32_t pdfGetPageAnnot(IPDF* pdf, int32_t index, TAnnotRecord* record);
CORVANE_API int32_t pdfGetAnnotEx(IPDF* pdf, int32_t annot, TAnnotRecordEx* record);
CORVANE_API int32_t pdfGetPageAnnotEx(IPDF* pdf, int32_t index, TAnnotRecordEx* record);

/* Answers the type of an annotation (PDF_ANNOT_...). */
CORVANE_API int32_t pdfGetAnnotType(IPDF* pdf, int32_t annot);

/* Tells the rectangle of an annotation as it is stored; its sides may be in reverse order. */
CORVANE_API int32_t pdfGetAnnotBBox(IPDF* pdf, int32_t annot, TRect* rect);

/* Changing annotations
 *
 *     int32_t box = pdfSquareAnnotA(pdf, 50, 600, 200, 100, 1, PDF_NO_COLOR, 0, PDF_COLOR_SPACE_RGB, NULL, NULL, NULL);
 *     pdfSetAnnotColor(pdf, box, PDF_ANNOT_COLOR_BORDER, PDF_COLOR_SPACE_RGB, 0x0000FF);
 *     pdfSetAnnotStringA(pdf, box, PDF_ANNOT_STRING_CONTENTS, "Look here");
 *     pdfEndPage(pdf);
 *     pdfFlattenAnnots(pdf, PDF_FLATTEN_VISIBLE);      // now it is part of the page
 */

/* These fail for an annotation that is in the file already, as those of flushed pages are. */

/* Replaces the flags of one annotation. */
CORVANE_API int32_t pdfSetAnnotFlagsEx(IPDF* pdf, int32_t annot, int32_t flags);

/* Change the border of an annotation; style is a PDF_BORDER_... value, width is 0 or more. What pdfSetAnnotColor tells
 * of text boxes and shapes holds here, too. */
CORVANE_API int32_t pdfSetAnnotBorderStyle(IPDF* pdf, int32_t annot, int32_t style);
CORVANE_API int32_t pdfSetAnnotBorderWidth(IPDF* pdf, int32_t annot, double width);

/* Which colour pdfSetAnnotColor changes. */
enum { PDF_ANNOT_COLOR_BACKGROUND = 0, PDF_ANNOT_COLOR_BORDER = 1 };

/* Changes a colour (colorType is PDF_ANNOT_COLOR_...) to one of a device colour space. Fails when annotations of this
 * type don't have it. Notes, stamps and others that the library doesn't draw keep the appearance that they came with
 * from a file, so viewers go on showing the old colour. So do text boxes and shapes whose appearance has more than the
 * library can draw: callouts, clouds, pictures, text in several fonts or colours, letters that no font here has, or
 * very many lines. PDF_NO_COLOR takes the border off a text box, not its text; pdfSetAnnotBorderWidth gives it one
 * again. */
CORVANE_API int32_t pdfSetAnnotColor(IPDF* pdf, int32_t annot, int32_t colorType, int32_t colorSpace, uint32_t color);

/* Sets how a link looks while it is clicked. Fails for other annotations. */
CORVANE_API int32_t pdfSetAnnotHighlightMode(IPDF* pdf, int32_t annot, int32_t mode);

/* Changes the icon of a note. Fails for other annotations. A note that came with an appearance from a file keeps it, so
 * viewers go on showing the old icon. */
CORVANE_API int32_t pdfSetAnnotIcon(IPDF* pdf, int32_t annot, int32_t icon);

/* Changes the ends of a line or polyline. Fails for other annotations. */
CORVANE_API int32_t pdfSetAnnotLineEndStyle(IPDF* pdf, int32_t annot, int32_t start, int32_t end);

/* The text at a line and the leader lines that join the line to what it measures. */
typedef struct TLineAnnotParms {
    int32_t Reserved; /* not read */
    int32_t Caption;  /* not 0: the text stands at the line */
    float CaptionOffsetX;
    float CaptionOffsetY;
    int32_t CaptionPos;    /* 1 above the line, else within it */
    float LeaderLength;    /* from the points of the annotation to the line; the sign tells the side */
    float LeaderExtension; /* beyond the line */
    float LeaderOffset;    /* free space at the points of the annotation */
} TLineAnnotParms;

/* Changes the text and the leader lines of a line, or removes them when parms is null. font is the handle of a font for
 * the text, -1 for none. Fails for other annotations. */
CORVANE_API int32_t pdfSetLineAnnotParms(IPDF* pdf, int32_t annot, int32_t font, double fontSize,
                                         const TLineAnnotParms* parms);

/* Opens or closes the window with the text of an annotation. Fails for links and other annotations without remarks. */
CORVANE_API int32_t pdfSetAnnotOpenState(IPDF* pdf, int32_t annot, int32_t open);

/* Which date pdfSetAnnotOrFieldDate changes. */
enum { PDF_DATE_CREATION = 0, PDF_DATE_MODIFICATION = 1 };

/* Sets a date of an annotation, or of a form field when isField isn't 0; fields have no creation date. date counts
 * seconds as the C function time does. */
CORVANE_API int32_t pdfSetAnnotOrFieldDate(IPDF* pdf, int32_t handle, int32_t isField, int32_t dateType, int64_t date);

/* Which text pdfSetAnnotStringA and pdfSetAnnotStringW change. */
enum {
    PDF_ANNOT_STRING_AUTHOR = 0,
    PDF_ANNOT_STRING_CONTENTS = 1,
    PDF_ANNOT_STRING_NAME = 2,
    PDF_ANNOT_STRING_SUBJECT = 3
};

/* Changes a text of an annotation (PDF_ANNOT_STRING_...), or removes it when value is null or empty. Links and form
 * fields have no author and subject. Free text and the caption of a line get a new appearance with new contents; other
 * annotations keep theirs. 8-bit contents of a new text box are drawn in the code page of the font that was chosen for
 * it, but as Windows-1252 without one and in .otf fonts. */
CORVANE_API int32_t pdfSetAnnotStringA(IPDF* pdf, int32_t annot, int32_t stringType, const char* value);
CORVANE_API int32_t pdfSetAnnotStringW(IPDF* pdf, int32_t annot, int32_t stringType, const char16_t* value);
CORVANE_API int32_t pdfSetAnnotSubjectA(IPDF* pdf, int32_t annot, const char* subject);
CORVANE_API int32_t pdfSetAnnotSubjectW(IPDF* pdf, int32_t annot, const char16_t* subject);
CORVANE_API int32_t pdfChangeAnnotNameA(IPDF* pdf, int32_t annot, const char* name);
CORVANE_API int32_t pdfChangeAnnotNameW(IPDF* pdf, int32_t annot, const char16_t* name);

/* Moves and resizes an annotation in the coordinates of the open page, without which it fails. Its points and marked
 * areas go along. */
CORVANE_API int32_t pdfChangeAnnotPos(IPDF* pdf, int32_t annot, double x, double y, double width, double height);

/* Deletes an annotation and its window. Other handles stay as they are. When the annotation is part of the logical
 * structure of a tagged document, the whole structure is removed. */
CORVANE_API int32_t pdfDeleteAnnotation(IPDF* pdf, int32_t annot);

/* Opens a template of the annotation's size that becomes its appearance, and answers the template's handle. Draw it and
 * finish with pdfEndTemplate. It stays until the look of the annotation is changed. Fails for links and the windows of
 * notes. */
CORVANE_API int32_t pdfCreateAnnotAP(IPDF* pdf, int32_t annot);

/* What pdfFlattenAnnots draws. What stands upright on a page that is turned, by PDF_ANNOT_FLAG_NO_ROTATE, turns with it
 * from then on. */
enum {
    PDF_FLATTEN_PRINTED = 0,    /* the annotations that are printed; the others are dropped */
    PDF_FLATTEN_VISIBLE = 1,    /* the annotations that the screen shows; the others are dropped */
    PDF_FLATTEN_ONLY_MARKUP = 2 /* leave links and other annotations that are no remarks as they are */
};

/* Draws the annotations of all pages into their content and removes them; form fields stay. Shapes, lines, text marks
 * and free text get an appearance when they have none. Notes, stamps, ink and others without one are lost, and so are
 * the files of attachments and the structure of a tagged document. An appearance that is smaller than its rectangle
 * isn't enlarged. Answers 0 when nothing stayed on the pages, and the handles then begin anew; else how many
 * annotations are in use, counting those that were drawn. Fails while a page is open, and when annotations are in the
 * file already. */
CORVANE_API int32_t pdfFlattenAnnots(IPDF* pdf, int32_t flags);

/* 3D annotations
 *
 *     int32_t model = pdfCreate3DAnnot(pdf, 50, 400, 300, 300, 0, "Engine", "engine.u3d", "engine.png");
 *     I3DView* view = pdfCreate3DView(pdf, model, "Front", 1, NULL, 10, PDF_3D_RENDER_SOLID, PDF_3D_LIGHT_CAD);
 *     pdfCreate3DBackground(pdf, view, 0xFFFFFF);
 */

typedef struct I3DView I3DView; /* a view of a 3D model */

/* Puts a 3D model (U3D or PRC file) on the open page and answers the annotation's handle. The image file is shown until
 * the model starts. Fill and stroke colour must be of device colour spaces. */
CORVANE_API int32_t pdfCreate3DAnnot(IPDF* pdf, double x, double y, double width, double height, int32_t reserved,
                                     const char* name, const char* modelPath, const char* imagePath);

/* When a 3D model starts: start in pdfSet3DAnnotProps. In this and the next three 0 leaves it to the viewer. */
enum { PDF_3D_START_PAGE_OPENED = 1, PDF_3D_START_PAGE_VISIBLE = 2, PDF_3D_START_BY_USER = 3 };

/* When it stops: stop in pdfSet3DAnnotProps. */
enum { PDF_3D_STOP_PAGE_CLOSED = 1, PDF_3D_STOP_PAGE_INVISIBLE = 2, PDF_3D_STOP_BY_USER = 3 };

/* What it does after it started: whenStarted in pdfSet3DAnnotProps. */
enum { PDF_3D_STARTED_STILL = 1, PDF_3D_STARTED_PLAYING = 2 };

/* What it does after it stopped: whenStopped in pdfSet3DAnnotProps. */
enum { PDF_3D_STOPPED_UNLOADED = 1, PDF_3D_STOPPED_STILL = 2, PDF_3D_STOPPED_PLAYING = 3 };

/* Added to the handle in pdfSet3DAnnotProps: the page shows through the background of the model. */
enum { PDF_3D_TRANSPARENT_BACKGROUND = 0x40000000 };

/* Sets when a 3D model starts and stops, what it does then, and which tools the viewer shows. */
CORVANE_API int32_t pdfSet3DAnnotProps(IPDF* pdf, int32_t annot, int32_t start, int32_t stop, int32_t whenStarted,
                                       int32_t whenStopped, int32_t showToolbar, int32_t showModelTree);

/* Sets the JavaScript that runs when a 3D model starts; length counts bytes. */
CORVANE_API int32_t pdfSet3DAnnotScriptA(IPDF* pdf, int32_t annot, const char* script, uint32_t length);

/* How pdfCreate3DView draws the model. */
enum {
    PDF_3D_RENDER_BOUNDING_BOX = 0,
    PDF_3D_RENDER_HIDDEN_WIREFRAME = 1,
    PDF_3D_RENDER_ILLUSTRATION = 2,
    PDF_3D_RENDER_SHADED_ILLUSTRATION = 3,
    PDF_3D_RENDER_SHADED_VERTICES = 4,
    PDF_3D_RENDER_SHADED_WIREFRAME = 5,
    PDF_3D_RENDER_SOLID = 6,
    PDF_3D_RENDER_SOLID_OUTLINE = 7,
    PDF_3D_RENDER_SOLID_WIREFRAME = 8,
    PDF_3D_RENDER_TRANSPARENT = 9,
    PDF_3D_RENDER_TRANSPARENT_BOUNDING_BOX = 10,
    PDF_3D_RENDER_TRANSPARENT_BOUNDING_BOX_OUTLINE = 11,
    PDF_3D_RENDER_TRANSPARENT_WIREFRAME = 12,
    PDF_3D_RENDER_VERTICES = 13,
    PDF_3D_RENDER_WIREFRAME = 14,
    PDF_3D_RENDER_NOT_SET = 15
};

/* The light of pdfCreate3DView. */
enum {
    PDF_3D_LIGHT_ARTWORK = 0, /* as the model tells */
    PDF_3D_LIGHT_BLUE = 1,
    PDF_3D_LIGHT_CAD = 2,
    PDF_3D_LIGHT_CUBE = 3,
    PDF_3D_LIGHT_DAY = 4,
    PDF_3D_LIGHT_HARD = 5,
    PDF_3D_LIGHT_HEADLAMP = 6,
    PDF_3D_LIGHT_NIGHT = 7,
    PDF_3D_LIGHT_NONE = 8,
    PDF_3D_LIGHT_PRIMARY = 9,
    PDF_3D_LIGHT_RED = 10,
    PDF_3D_LIGHT_WHITE = 11,
    PDF_3D_LIGHT_NOT_SET = 12
};

/* Adds a view to a 3D model and answers it, or null when it fails. matrix holds the twelve numbers that place the
 * camera, or null to take them from the model; centerOfOrbit is the distance from the camera to the point around which
 * it turns. With isDefault the model is first shown like this. */
CORVANE_API I3DView* pdfCreate3DView(IPDF* pdf, int32_t annot, const char* name, int32_t isDefault,
                                     const double* matrix, double centerOfOrbit, int32_t renderMode,
                                     int32_t lightingScheme);

/* Sets the background colour of a view, in RGB. */
CORVANE_API int32_t pdfCreate3DBackground(IPDF* pdf, I3DView* view, uint32_t color);

/* The projection of pdfCreate3DProjection. */
enum { PDF_3D_ORTHOGRAPHIC = 0, PDF_3D_PERSPECTIVE = 1 };

/* What the picture is scaled to in pdfCreate3DProjection. */
enum {
    PDF_3D_SCALE_VALUE = 0, /* the scale argument */
    PDF_3D_SCALE_WIDTH = 1, /* the sides of the annotation */
    PDF_3D_SCALE_HEIGHT = 2,
    PDF_3D_SCALE_SHORTER_SIDE = 3,
    PDF_3D_SCALE_LONGER_SIDE = 4
};

/* Sets the projection of a view. value is the field of view in degrees, 0 to 180, for a perspective one and the scale
 * of the model, 0 or more, for an orthographic one. */
CORVANE_API int32_t pdfCreate3DProjection(IPDF* pdf, I3DView* view, int32_t projection, int32_t scaleType, double scale,
                                          double value);

/* Actions
 *
 *     int32_t print = pdfCreateNamedAction(pdf, PDF_NAMED_PRINT);
 *     int32_t button = pdfCreateButtonA(pdf, "print", "Print", -1, 50, 700, 80, 24);
 *     pdfAddActionToObj(pdf, PDF_OBJECT_FIELD, PDF_EVENT_MOUSE_UP, print, button);
 */

/* An action does something once it is attached to an object with pdfAddActionToObj. The functions that create one
 * answer its handle. */

/* Kinds of actions, as pdfGetActionType and pdfGetActionTypeEx report them. An imported one of another kind is 17. */
enum {
    PDF_ACTION_GO_TO = 0,
    PDF_ACTION_GO_TO_FILE = 1, /* also for a file embedded in another */
    PDF_ACTION_HIDE = 2,
    PDF_ACTION_IMPORT_DATA = 3,
    PDF_ACTION_JAVASCRIPT = 4,
    PDF_ACTION_LAUNCH = 5,
    PDF_ACTION_MOVIE = 6,
    PDF_ACTION_NAMED = 7,
    PDF_ACTION_RENDITION = 8,
    PDF_ACTION_RESET_FORM = 9,
    PDF_ACTION_SET_LAYERS = 10,
    PDF_ACTION_SOUND = 11,
    PDF_ACTION_SUBMIT_FORM = 12,
    PDF_ACTION_THREAD = 13,
    PDF_ACTION_TRANSITION = 14,
    PDF_ACTION_URI = 15,
    PDF_ACTION_GO_TO_3D_VIEW = 16,
    PDF_ACTION_RICH_MEDIA = 18
};

/* Goes to a page of this document, counted from 1, or to a named destination given by its handle (Ex). destType is a
 * PDF_DEST_... value, to which a, b, c and d belong. */
CORVANE_API int32_t pdfCreateGoToAction(IPDF* pdf, int32_t destType, int32_t page, double a, double b, double c,
                                        double d);
CORVANE_API int32_t pdfCreateGoToActionEx(IPDF* pdf, int32_t namedDest);

/* Opens another PDF file in a new window at a page, counted from 1. */
CORVANE_API int32_t pdfCreateGoToRAction(IPDF* pdf, const char* path, int32_t page);
CORVANE_API int32_t pdfCreateGoToRActionA(IPDF* pdf, const char* path, int32_t page);
CORVANE_API int32_t pdfCreateGoToRActionW(IPDF* pdf, const char16_t* path, int32_t page);

/* Opens another PDF file at a named destination. The U forms take the path in UTF-16; the last letter tells the form of
 * the destination's name. */
CORVANE_API int32_t pdfCreateGoToRActionExA(IPDF* pdf, const char* path, const char* destName, int32_t newWindow);
CORVANE_API int32_t pdfCreateGoToRActionExW(IPDF* pdf, const char* path, const char16_t* destName, int32_t newWindow);
CORVANE_API int32_t pdfCreateGoToRActionExUA(IPDF* pdf, const char16_t* path, const char* destName, int32_t newWindow);
CORVANE_API int32_t pdfCreateGoToRActionExUW(IPDF* pdf, const char16_t* path, const char16_t* destName,
                                             int32_t newWindow);

/* Where pdfCreateGoToEActionA and pdfCreateGoToEActionW find the document to go to. */
enum {
    PDF_TARGET_ATTACHED = 0,            /* attached to this document under targetName */
    PDF_TARGET_IN_ANNOT = 1,            /* in the file attachment targetName on a page of this document */
    PDF_TARGET_ATTACHED_TO_FILE = 2,    /* attached to the document fileName under targetName */
    PDF_TARGET_IN_ANNOT_OF_FILE = 3,    /* in the file attachment targetName on a page of the document fileName */
    PDF_TARGET_PARENT = 4,              /* the document that this one is attached to */
    PDF_TARGET_PARENT_THROUGH_ANNOT = 5 /* the document that holds this one in a file attachment on a page */
};

/* Opens a PDF file that is embedded in another one, or the one that embeds this file (PDF_TARGET_...), at a named
 * destination or at destPage. page is that of the file attachment. Pages are counted from 1. */
CORVANE_API int32_t pdfCreateGoToEActionA(IPDF* pdf, int32_t location, const char* fileName, int32_t page,
                                          const char* targetName, const char* destName, int32_t destPage,
                                          int32_t newWindow);
CORVANE_API int32_t pdfCreateGoToEActionW(IPDF* pdf, int32_t location, const char16_t* fileName, int32_t page,
                                          const char16_t* targetName, const char16_t* destName, int32_t destPage,
                                          int32_t newWindow);

/* Opens a file with its application, or prints it when print isn't 0. defaultDir and parameters count only on Windows
 * and may be null. 8-bit paths are always read as UTF-8. */
CORVANE_API int32_t pdfCreateLaunchAction(IPDF* pdf, int32_t print, const char* path, const char* defaultDir,
                                          const char* parameters, int32_t newWindow);
CORVANE_API int32_t pdfCreateLaunchActionExA(IPDF* pdf, const char* path, int32_t newWindow);
CORVANE_API int32_t pdfCreateLaunchActionExW(IPDF* pdf, const char16_t* path, int32_t newWindow);

/* Opens a web address. */
CORVANE_API int32_t pdfCreateURIAction(IPDF* pdf, const char* uri);

/* What pdfCreateNamedAction lets the viewer do. */
enum {
    PDF_NAMED_FIRST_PAGE = 0,
    PDF_NAMED_LAST_PAGE = 1,
    PDF_NAMED_NEXT_PAGE = 2,
    PDF_NAMED_PREVIOUS_PAGE = 3,
    PDF_NAMED_GO_BACK = 4,
    PDF_NAMED_OPEN = 5,
    PDF_NAMED_PRINT = 6,
    PDF_NAMED_GENERAL_INFO = 7,
    PDF_NAMED_FONTS_INFO = 8,
    PDF_NAMED_SAVE_AS = 9,
    PDF_NAMED_SECURITY_INFO = 10,
    PDF_NAMED_FIT_PAGE = 11,
    PDF_NAMED_FULL_SCREEN = 12,
    PDF_NAMED_DELETE_PAGES = 13,
    PDF_NAMED_QUIT = 14
};

/* Lets the viewer do one of the things it has a menu for (PDF_NAMED_...). */
CORVANE_API int32_t pdfCreateNamedAction(IPDF* pdf, int32_t action);

/* Runs a JavaScript. */
CORVANE_API int32_t pdfCreateJSActionA(IPDF* pdf, const char* script);
CORVANE_API int32_t pdfCreateJSActionW(IPDF* pdf, const char16_t* script);

/* Replaces the script of a JavaScript action. Without a script the 8-bit form changes nothing and the UTF-16 form
 * empties it. */
CORVANE_API int32_t pdfChangeJavaScriptActionA(IPDF* pdf, int32_t action, const char* script);
CORVANE_API int32_t pdfChangeJavaScriptActionW(IPDF* pdf, int32_t action, const char16_t* script);

/* Hides a form field, or shows it when hide is 0. */
CORVANE_API int32_t pdfCreateHideAction(IPDF* pdf, int32_t field, int32_t hide);

/* Adds a further field to a hide action. */
CORVANE_API int32_t pdfAddFieldToHideAction(IPDF* pdf, int32_t action, int32_t field);

/* Sets all fields of the form back to their default values. */
CORVANE_API int32_t pdfCreateResetAction(IPDF* pdf);

/* What pdfCreateSubmitAction sends, and how. */
enum {
    PDF_SUBMIT_EXCLUDE_FIELDS = 1, /* all fields but those added with pdfAddFieldToFormAction */
    PDF_SUBMIT_EMPTY_FIELDS = 2,
    PDF_SUBMIT_HTML = 4, /* without a format the viewer sends FDF */
    PDF_SUBMIT_GET_METHOD = 8,
    PDF_SUBMIT_COORDINATES = 16,
    PDF_SUBMIT_XFDF = 32,
    PDF_SUBMIT_APPENDED_SAVES = 64,
    PDF_SUBMIT_ANNOTATIONS = 128,
    PDF_SUBMIT_PDF = 256,
    PDF_SUBMIT_CANONICAL_DATES = 512,
    PDF_SUBMIT_ONLY_OWN_ANNOTATIONS = 1024,
    PDF_SUBMIT_NO_FILE_NAME = 2048,
    PDF_SUBMIT_EMBED_FORM = 8192
};

/* Sends the form to a web address; flags are PDF_SUBMIT_... values. */
CORVANE_API int32_t pdfCreateSubmitAction(IPDF* pdf, int32_t flags, const char* url);

/* Limits a reset or submit action to the fields that are added, or leaves out just these when include is 0. The last
 * call decides for all of them. */
CORVANE_API int32_t pdfAddFieldToFormAction(IPDF* pdf, int32_t action, int32_t field, int32_t include);

/* Fills the form with the data of an FDF file. The 8-bit path is always read as UTF-8. */
CORVANE_API int32_t pdfCreateImpDataActionA(IPDF* pdf, const char* path);
CORVANE_API int32_t pdfCreateImpDataActionW(IPDF* pdf, const char16_t* path);

/* Switches layers, given by their handles, on, off and over. With preserveRadioButtons a layer that is switched on
 * switches off the others of its group. Fails when all counts are 0. */
CORVANE_API int32_t pdfCreateSetOCGStateAction(IPDF* pdf, const int32_t* on, int32_t onCount, const int32_t* off,
                                               int32_t offCount, const int32_t* toggle, int32_t toggleCount,
                                               int32_t preserveRadioButtons);

/* The view that pdfCreate3DGotoViewAction shows when it gets no I3DView. */
enum {
    PDF_3D_VIEW_DEFAULT = 0,
    PDF_3D_VIEW_FIRST = 1,
    PDF_3D_VIEW_LAST = 2,
    PDF_3D_VIEW_NEXT = 3,
    PDF_3D_VIEW_PREVIOUS = 4
};

/* Shows a view of a 3D annotation: view, or when it is null the one that namedView tells (PDF_3D_VIEW_...). */
CORVANE_API int32_t pdfCreate3DGotoViewAction(IPDF* pdf, int32_t annot, I3DView* view, int32_t namedView);

/* Attaching actions
 *
 *     int32_t wholePage = pdfCreateGoToAction(pdf, PDF_DEST_FIT_PAGE, 1, 0, 0, 0, 0);
 *     pdfAddActionToObj(pdf, PDF_OBJECT_DOCUMENT, PDF_EVENT_OPEN, wholePage, 0);
 *     pdfDeleteActionFromObj(pdf, PDF_OBJECT_DOCUMENT, wholePage, 0); // takes it off again
 */

/* The kind of object that the functions below work on, and what its handle is. */
enum {
    PDF_OBJECT_ACTION = 0, /* another action */
    PDF_OBJECT_BOOKMARK = 2,
    PDF_OBJECT_DOCUMENT = 3, /* the handle has no meaning */
    PDF_OBJECT_FIELD = 4,
    PDF_OBJECT_PAGE = 5, /* the page number, counted from 1 */
    PDF_OBJECT_ANNOT = 6 /* links only */
};

/* When an action runs. Bookmarks and links know only PDF_EVENT_MOUSE_UP. */
enum {
    PDF_EVENT_OPEN = 1,  /* of a page or the document */
    PDF_EVENT_CLOSE = 2, /* of a page */
    PDF_EVENT_MOUSE_UP = 3,
    PDF_EVENT_MOUSE_ENTER = 4, /* from here on of a form field */
    PDF_EVENT_MOUSE_EXIT = 5,
    PDF_EVENT_MOUSE_DOWN = 6,
    PDF_EVENT_FOCUS = 7,
    PDF_EVENT_BLUR = 8,
    PDF_EVENT_KEYSTROKE = 9,
    PDF_EVENT_FORMAT = 10,
    PDF_EVENT_CALCULATE = 11,
    PDF_EVENT_VALIDATE = 12,
    PDF_EVENT_PAGE_VISIBLE = 13,
    PDF_EVENT_PAGE_INVISIBLE = 14,
    PDF_EVENT_PAGE_OPEN = 15,
    PDF_EVENT_PAGE_CLOSE = 16,
    PDF_EVENT_WILL_CLOSE = 17, /* from here on of the document */
    PDF_EVENT_WILL_SAVE = 18,
    PDF_EVENT_DID_SAVE = 19,
    PDF_EVENT_WILL_PRINT = 20,
    PDF_EVENT_DID_PRINT = 21
};

/* Attaches an action to an object; further ones for the same event run after the first. With PDF_OBJECT_ACTION the
 * action object then runs after action, whatever the event but 0. Fails when the object doesn't know the event, when
 * actions would follow each other in a circle, or the object was flushed with its page (but for form fields). */
CORVANE_API int32_t pdfAddActionToObj(IPDF* pdf, int32_t objectType, int32_t event, int32_t action, int32_t object);

/* Detaches an action from an object. index counts the actions of the object from 0, those for PDF_EVENT_MOUSE_UP or for
 * the opening of the document first. With PDF_OBJECT_ACTION the first function takes the action object out of those
 * that run after action. */
CORVANE_API int32_t pdfDeleteActionFromObj(IPDF* pdf, int32_t objectType, int32_t action, int32_t object);
CORVANE_API int32_t pdfDeleteActionFromObjEx(IPDF* pdf, int32_t objectType, int32_t object, int32_t index);

/* How many actions the document has, and how many an object has. */
CORVANE_API int32_t pdfGetActionCount(IPDF* pdf);
CORVANE_API int32_t pdfGetObjActionCount(IPDF* pdf, int32_t objectType, int32_t object);

/* Answers the kind of an action (PDF_ACTION_...), given by its handle or by its index among those of an object. */
CORVANE_API int32_t pdfGetActionType(IPDF* pdf, int32_t action);
CORVANE_API int32_t pdfGetActionTypeEx(IPDF* pdf, int32_t objectType, int32_t object, int32_t index);

/* Answers the script of a JavaScript action, or null for other actions. length counts its characters; isUnicode tells
 * whether they are 8-bit (0) or UTF-16 (1); event receives the event that runs it. The text is valid until the script
 * changes. No output may be null. */
CORVANE_API const void* pdfGetJavaScriptAction(IPDF* pdf, int32_t action, uint32_t* length, int32_t* isUnicode);
CORVANE_API const void* pdfGetJavaScriptAction2(IPDF* pdf, int32_t objectType, int32_t object, int32_t index,
                                                uint32_t* length, int32_t* isUnicode, int32_t* event);

/* Form fields
 *
 *     pdfCreateTextField(pdf, "name", -1, 0, 0, 50, 700, 200, 20);
 *     int32_t country = pdfCreateComboBox(pdf, "country", 0, -1, 50, 670, 200, 20);
 *     pdfAddValToChoiceFieldA(pdf, country, "NO", "Norway", 1);
 *     int32_t payment = pdfCreateRadioButton(pdf, "payment", "card", 1, -1, 50, 640, 14, 14);
 *     pdfCreateCheckBox(pdf, "", "cash", 0, payment, 100, 640, 14, 14);
 */

/* A field is addressed by its handle, which the functions that create it answer and pdfFindFieldA finds. Names are
 * partial names: in "address.city" the field "city" has the parent "address". While a form carries XFA data, the
 * functions that create or change fields fail; pdfDeleteXFAForm removes that data. */

/* Types of form fields: pdfGetFieldType, pdfGetFieldGroupType and the field records. */
enum {
    PDF_FIELD_BUTTON = 0,
    PDF_FIELD_CHECK_BOX = 1, /* also each button of a radio group */
    PDF_FIELD_RADIO_GROUP = 2,
    PDF_FIELD_COMBO_BOX = 3,
    PDF_FIELD_LIST_BOX = 4,
    PDF_FIELD_TEXT = 5, /* also barcode fields */
    PDF_FIELD_SIGNATURE = 6,
    PDF_FIELD_GROUP = 7 /* only holds other fields */
};

/* Field flags: pdfSetFieldFlags, pdfGetFieldFlags and TFieldExRecord. A field ignores those of other types. */
enum {
    PDF_FIELD_FLAG_READ_ONLY = 0x00000001,
    PDF_FIELD_FLAG_REQUIRED = 0x00000002,
    PDF_FIELD_FLAG_NO_EXPORT = 0x00000004,
    PDF_FIELD_FLAG_INVISIBLE = 0x00000008,
    PDF_FIELD_FLAG_HIDDEN = 0x00000010,
    PDF_FIELD_FLAG_PRINT = 0x00000020,
    PDF_FIELD_FLAG_NO_ZOOM = 0x00000040,
    PDF_FIELD_FLAG_NO_ROTATE = 0x00000080,
    PDF_FIELD_FLAG_NO_VIEW = 0x00000100,
    PDF_FIELD_FLAG_MULTILINE = 0x00001000,        /* text fields */
    PDF_FIELD_FLAG_PASSWORD = 0x00002000,         /* text fields: shown as asterisks, but stored as it is */
    PDF_FIELD_FLAG_NO_TOGGLE_TO_OFF = 0x00004000, /* radio groups: one button is always on */
    PDF_FIELD_FLAG_EDIT = 0x00040000,             /* combo boxes: the user may type another value */
    PDF_FIELD_FLAG_SORT = 0x00080000,             /* combo and list boxes */
    PDF_FIELD_FLAG_FILE_SELECT = 0x00100000,      /* text fields: the value names a file */
    PDF_FIELD_FLAG_MULTI_SELECT = 0x00200000,     /* list boxes */
    PDF_FIELD_FLAG_NO_SPELL_CHECK = 0x00400000,   /* text fields, combo and list boxes */
    PDF_FIELD_FLAG_NO_SCROLL = 0x00800000,        /* text fields */
    PDF_FIELD_FLAG_COMB = 0x01000000,             /* text fields: one cell for each character */
    PDF_FIELD_FLAG_RADIOS_IN_UNISON = 0x02000000, /* radio groups: buttons of the same value switch together */
    PDF_FIELD_FLAG_COMMIT_AT_ONCE = 0x04000000    /* combo and list boxes: a choice counts at once */
};

/* Create a field on the open page and answer its handle. parent is the handle of another field, or -1 for none. A field
 * with the name of an existing one of the same type becomes a further widget of it. Colours, border, font and size are
 * those set before; the font must be one for Windows-1252. They fail when the name is empty (allowed below a parent for
 * text fields and check boxes) or holds a period, and when the field is less than 4 units wide or high (5 for radio
 * buttons).
 *
 * On a page turned by pdfSetOrientation a field is turned about (x, y), so that it stands upright and has this width
 * and height for the reader. What is drawn with the same numbers lies beside it, unless pdfSetOrientationEx turned the
 * page. */
CORVANE_API int32_t pdfCreateTextField(IPDF* pdf, const char* name, int32_t parent, int32_t multiLine, int32_t maxLen,
                                       double x, double y, double width, double height);
CORVANE_API int32_t pdfCreateComboBox(IPDF* pdf, const char* name, int32_t sort, int32_t parent, double x, double y,
                                      double width, double height);
CORVANE_API int32_t pdfCreateListBox(IPDF* pdf, const char* name, int32_t sort, int32_t parent, double x, double y,
                                     double width, double height);
CORVANE_API int32_t pdfCreateButtonA(IPDF* pdf, const char* name, const char* caption, int32_t parent, double x,
                                     double y, double width, double height);
CORVANE_API int32_t pdfCreateButtonW(IPDF* pdf, const char* name, const char16_t* caption, int32_t parent, double x,
                                     double y, double width, double height);

/* Creates a check box. expValue is the value that it exports when it is checked; it must not be empty. */
CORVANE_API int32_t pdfCreateCheckBox(IPDF* pdf, const char* name, const char* expValue, int32_t checked,
                                      int32_t parent, double x, double y, double width, double height);

/* Creates a radio group with its first button and answers the handle of the group. Add further buttons with
 * pdfCreateCheckBox and the group as parent. */
CORVANE_API int32_t pdfCreateRadioButton(IPDF* pdf, const char* name, const char* expValue, int32_t checked,
                                         int32_t parent, double x, double y, double width, double height);

/* Creates a field that only groups others. It needs an open page but isn't shown on it. */
CORVANE_API int32_t pdfCreateGroupField(IPDF* pdf, const char* name, int32_t parent);

/* Creates a signature field. One that isn't more than 4 units wide and high is invisible. */
CORVANE_API int32_t pdfCreateSigField(IPDF* pdf, const char* name, int32_t parent, double x, double y, double width,
                                      double height);

typedef struct IBarcode IBarcode;     /* the barcode parameters of a text field */
typedef struct ISignature ISignature; /* the signature of a signature field */

/* A barcode. */
typedef struct TBarcodeRecord {
    uint32_t StructSize;  /* set it to sizeof(TBarcodeRecord) */
    const char* CaptionA; /* at most one of the two captions is set */
    const char16_t* CaptionW;
    float ECC; /* error correction level */
    float Height;
    float nCodeWordCol; /* code words per column and row; 0 leaves them to the viewer */
    float nCodeWordRow;
    int32_t Resolution;    /* dots per inch */
    const char* Symbology; /* "PDF417", "QRCode" or "DataMatrix" */
    float Version;
    float Width;
    float XSymHeight;
    float XSymWidth;
} TBarcodeRecord;

/* Creates a read-only text field that viewers show as a barcode. Raises the PDF version to 1.7 at least. */
CORVANE_API int32_t pdfCreateBarcodeField(IPDF* pdf, const char* name, int32_t parent, double x, double y, double width,
                                          double height, const TBarcodeRecord* barcode);

/* Add a choice to a combo or list box: value is what the user reads, expValue (may be empty) what is exported. */
CORVANE_API int32_t pdfAddValToChoiceFieldA(IPDF* pdf, int32_t field, const char* expValue, const char* value,
                                            int32_t selected);
CORVANE_API int32_t pdfAddValToChoiceFieldW(IPDF* pdf, int32_t field, const char* expValue, const char16_t* value,
                                            int32_t selected);

/* Settings for new form fields
 *
 *     pdfSetFieldBackColor(pdf, 0xE0FFFF);
 *     pdfSetCheckBoxChar(pdf, PDF_CHECK_CROSS);
 *     pdfCreateCheckBox(pdf, "agreed", "yes", 1, -1, 50, 700, 14, 14);
 */

/* Symbols of check boxes: pdfSetCheckBoxChar. */
enum {
    PDF_CHECK_MARK = 0,
    PDF_CHECK_CIRCLE = 1,
    PDF_CHECK_CROSS = 2,
    PDF_CHECK_HEAVY_CROSS = 3,
    PDF_CHECK_BALLOT_CROSS = 4,
    PDF_CHECK_HEAVY_BALLOT_CROSS = 5,
    PDF_CHECK_DIAMOND = 6,
    PDF_CHECK_SQUARE = 7,
    PDF_CHECK_STAR = 8
};

/* Sets the symbol of the check boxes that are created from now on (PDF_CHECK_...). */
CORVANE_API int32_t pdfSetCheckBoxChar(IPDF* pdf, int32_t checkBoxChar);
CORVANE_API int32_t pdfGetCheckBoxChar(IPDF* pdf);

/* Set the colours of the fields that are created from now on, in the fill colour space (border: stroke colour space),
 * which must be RGB, CMYK or gray. PDF_NO_COLOR means none; a text needs one. */
CORVANE_API int32_t pdfSetFieldBackColor(IPDF* pdf, uint32_t color);
CORVANE_API int32_t pdfSetFieldBorderColor(IPDF* pdf, uint32_t color);
CORVANE_API int32_t pdfSetFieldTextColor(IPDF* pdf, uint32_t color);
CORVANE_API uint32_t pdfGetFieldBackColor(IPDF* pdf);
CORVANE_API uint32_t pdfGetFieldBorderColor(IPDF* pdf);
CORVANE_API uint32_t pdfGetFieldTextColor(IPDF* pdf);

/* Finding and deleting fields
 *
 *     int32_t city = pdfFindFieldA(pdf, "address.city");
 *     if (city >= 0) pdfDeleteField(pdf, city);
 */

/* How many form fields the document has. */
CORVANE_API int32_t pdfGetFieldCount(IPDF* pdf);

/* Find a field by its full name ("address.city") and answer its handle, or -1 when there is none. */
CORVANE_API int32_t pdfFindFieldA(IPDF* pdf, const char* name);
CORVANE_API int32_t pdfFindFieldW(IPDF* pdf, const char16_t* name);

/* Answers the handle of a field that has the same name and the same parent as another one, or -1 when all differ. */
CORVANE_API int32_t pdfCheckFieldNames(IPDF* pdf);

/* Delete a field with its widgets, by handle or full name, and a group with its last field. The handles of the other
 * fields stay valid. The document loses its structure tree, and actions that named no other field are no longer run.
 * They fail for a field on a page that pdfFlushPages has written, and so do pdfDeleteAcroForm and pdfFlattenForm. */
CORVANE_API int32_t pdfDeleteField(IPDF* pdf, int32_t field);
CORVANE_API int32_t pdfDeleteFieldEx(IPDF* pdf, const char* name);

/* Deletes the whole form, but for the fonts that free text annotations take from it. Field handles begin at 0 again. */
CORVANE_API int32_t pdfDeleteAcroForm(IPDF* pdf);

/* Deletes the XFA data of an imported form and keeps its ordinary fields, which can then be changed. */
CORVANE_API int32_t pdfDeleteXFAForm(IPDF* pdf);

/* Sorts the fields of the open page by their index, which is the order in which the tab key visits them. */
CORVANE_API int32_t pdfSortFieldsByIndex(IPDF* pdf);

/* Does nothing and answers 1. */
CORVANE_API int32_t pdfSortFieldsByName(IPDF* pdf);

/* Properties of a field
 *
 *     int32_t city = pdfFindFieldA(pdf, "address.city");
 *     pdfSetFieldFlags(pdf, city, PDF_FIELD_FLAG_REQUIRED, 0);
 *     pdfSetFieldToolTipA(pdf, city, "Where you live");
 *     pdfSetFieldColor(pdf, city, PDF_FIELD_COLOR_BORDER, PDF_COLOR_SPACE_RGB, 0x0000FF);
 */

/* What a field is (PDF_FIELD_...). pdfGetFieldGroupType answers PDF_FIELD_GROUP for every field that has others below
 * it. */
CORVANE_API int32_t pdfGetFieldType(IPDF* pdf, int32_t field);
CORVANE_API int32_t pdfGetFieldGroupType(IPDF* pdf, int32_t field);

/* The field flags (PDF_FIELD_FLAG_...). New flags are added to those set before, or replace them when reset isn't
 * 0. */
CORVANE_API int32_t pdfSetFieldFlags(IPDF* pdf, int32_t field, uint32_t flags, int32_t reset);
CORVANE_API int32_t pdfGetFieldFlags(IPDF* pdf, int32_t field);

/* The partial name. A new one isn't checked for periods and duplicates. A field whose name is empty is a widget of its
 * parent, and mustn't get one. pdfGetFieldName hands out the stored text, 8-bit or UTF-16 (TFieldExRecord tells which),
 * and answers its length in characters. */
CORVANE_API int32_t pdfSetFieldName(IPDF* pdf, int32_t field, const char* newName);
CORVANE_API int32_t pdfGetFieldName(IPDF* pdf, int32_t field, const void** name);

/* The name under which a field is exported. An empty one removes it. pdfGetFieldMapName answers the length in
 * characters and sets isUnicode to 1 when the text is UTF-16. */
CORVANE_API int32_t pdfSetFieldMapNameA(IPDF* pdf, int32_t field, const char* name);
CORVANE_API int32_t pdfSetFieldMapNameW(IPDF* pdf, int32_t field, const char16_t* name);
CORVANE_API int32_t pdfGetFieldMapName(IPDF* pdf, int32_t field, const void** value, int32_t* isUnicode);

/* The text that is shown when the mouse rests on a field. It works like the map name. */
CORVANE_API int32_t pdfSetFieldToolTipA(IPDF* pdf, int32_t field, const char* value);
CORVANE_API int32_t pdfSetFieldToolTipW(IPDF* pdf, int32_t field, const char16_t* value);
CORVANE_API int32_t pdfGetFieldToolTip(IPDF* pdf, int32_t field, const void** value, int32_t* isUnicode);

/* The index by which pdfSortFieldsByIndex sorts. A new field has 1000 plus its handle. */
CORVANE_API int32_t pdfSetFieldIndex(IPDF* pdf, int32_t field, int32_t index);
CORVANE_API int32_t pdfGetFieldIndex(IPDF* pdf, int32_t field);

/* Moves a field. The rectangle counts from the lower left corner, whatever the page coordinates are. Fails when it is
 * empty. */
CORVANE_API int32_t pdfSetFieldBBox(IPDF* pdf, int32_t field, const TRect* box);

/* The rotation of a field in degrees, a multiple of 90. Setting it turns the field about the corner at its x and y. */
CORVANE_API int32_t pdfSetFieldOrientation(IPDF* pdf, int32_t field, int32_t orientation);
CORVANE_API int32_t pdfGetFieldOrientation(IPDF* pdf, int32_t field);

/* The colours of a field: colorType of pdfSetFieldColor and pdfGetFieldColor. */
enum { PDF_FIELD_COLOR_BACKGROUND = 0, PDF_FIELD_COLOR_BORDER = 1, PDF_FIELD_COLOR_TEXT = 2 };

/* A colour of a field: colorType says which (PDF_FIELD_COLOR_...), colorSpace is a device colour space. PDF_NO_COLOR
 * means none. */
CORVANE_API int32_t pdfSetFieldColor(IPDF* pdf, int32_t field, int32_t colorType, int32_t colorSpace, uint32_t color);
CORVANE_API int32_t pdfGetFieldColor(IPDF* pdf, int32_t field, int32_t colorType, int32_t* colorSpace, uint32_t* color);

/* The border of a field. style is a PDF_BORDER_... value. */
CORVANE_API int32_t pdfSetFieldBorderStyle(IPDF* pdf, int32_t field, int32_t style);
CORVANE_API int32_t pdfGetFieldBorderStyle(IPDF* pdf, int32_t field);
CORVANE_API int32_t pdfSetFieldBorderWidth(IPDF* pdf, int32_t field, double width);
CORVANE_API double pdfGetFieldBorderWidth(IPDF* pdf, int32_t field);

/* Sets the font size of a field. With 0 the text is fitted to the field. */
CORVANE_API int32_t pdfSetFieldFontSize(IPDF* pdf, int32_t field, double fontSize);

/* How the text is aligned: 0 left, 1 centred, 2 right. A field that shows a text wider than itself stays at 0. */
CORVANE_API int32_t pdfSetFieldTextAlign(IPDF* pdf, int32_t field, int32_t align);
CORVANE_API int32_t pdfGetFieldTextAlign(IPDF* pdf, int32_t field);

/* How a push button, check box, radio group or signature field looks while it is clicked (PDF_HIGHLIGHT_..., or -1 for
 * a field without a mode). Setting it fails for other fields. */
CORVANE_API int32_t pdfSetFieldHighlightMode(IPDF* pdf, int32_t field, int32_t mode);
CORVANE_API int32_t pdfGetFieldHighlightMode(IPDF* pdf, int32_t field);

/* Values of fields
 *
 *     pdfSetTextFieldValueExA(pdf, pdfFindFieldA(pdf, "address.city"), "Bergen");
 *     pdfSetCheckBoxState(pdf, pdfFindFieldA(pdf, "agreed"), 1);
 *     pdfSetFieldExpValueEx(pdf, pdfFindFieldA(pdf, "country"), 0, 1, 0); // selects the first choice
 *
 * Values are given as they are typed, also Hebrew and Arabic ones; pdfSetBidiMode only tells the direction of their
 * line.
 *
 * Most fonts of fields lack letters such as the Greek and Russian ones. A value with these is drawn in a font of the
 * host's (pdfAddFontSearchPathA), the one that has the most of them and looks most like the field's own. Letters that
 * are still missing stay in the value but become question marks on the page, which pdfCloseFile and pdfFlattenForm
 * report as pdfWriteTextW does. Imported fields are then left to viewers, which have fonts of their own; for new ones
 * pdfSetNeedAppearance(pdf, 1) asks for that. Flattening always writes the question marks.
 *
 * What an imported field shows stays until its value changes, also where a script has formatted it. Where its form
 * leaves the drawing to viewers, or the program sets the value that it has, it stays only if it can be read and says
 * that value, for which Chinese, Japanese and Korean may need pdfSetCMapDirA. Lists are always drawn anew.
 */

/* The largest number of characters that a text field takes, 0 for no limit. */
CORVANE_API int32_t pdfSetMaxFieldLen(IPDF* pdf, int32_t field, int32_t maxLen);
CORVANE_API int32_t pdfGetMaxFieldLen(IPDF* pdf, int32_t field);

/* Set the value, the default value and the alignment of a text field. Texts longer than the field takes are cut. */
CORVANE_API int32_t pdfSetTextFieldValueA(IPDF* pdf, int32_t field, const char* value, const char* defValue,
                                          int32_t align);
CORVANE_API int32_t pdfSetTextFieldValueW(IPDF* pdf, int32_t field, const char16_t* value, const char16_t* defValue,
                                          int32_t align);

/* Set only the value of a text field, at its full length. A field of one line shows no more of it than it takes. */
CORVANE_API int32_t pdfSetTextFieldValueExA(IPDF* pdf, int32_t field, const char* value);
CORVANE_API int32_t pdfSetTextFieldValueExW(IPDF* pdf, int32_t field, const char16_t* value);

/* Reads the value and the default value of a text field, null where there is none. The flags become 1 for UTF-16. */
CORVANE_API int32_t pdfGetTextFieldValue(IPDF* pdf, int32_t field, const void** value, int32_t* valUnicode,
                                         const void** defValue, int32_t* defValUnicode);

/* Check or uncheck a check box: now, and for when the form is reset. Checking a radio button unchecks the others. A
 * field with several boxes is checked when one of them is. */
CORVANE_API int32_t pdfSetCheckBoxState(IPDF* pdf, int32_t field, int32_t checked);
CORVANE_API int32_t pdfSetCheckBoxDefState(IPDF* pdf, int32_t field, int32_t checked);

/* Answers 1 when a check box is checked after the form was reset. */
CORVANE_API int32_t pdfGetCheckBoxDefState(IPDF* pdf, int32_t field);

/* Answers the character of the font ZapfDingbats that a check box or radio button shows when it is checked. */
CORVANE_API int32_t pdfGetCheckBoxCharEx(IPDF* pdf, int32_t field);

/* The number of choices of a combo or list box, or of the buttons of a radio group. */
CORVANE_API int32_t pdfGetFieldExpValCount(IPDF* pdf, int32_t field);

/* Reads the selected value and answers its length: 8-bit text for a check box ("Off" when it isn't checked), UTF-16 for
 * a combo or list box, 0 for other fields. */
CORVANE_API int32_t pdfGetFieldExpValue(IPDF* pdf, int32_t field, const void** value);

/* Reads one choice: what the user reads, what is exported, and whether it is selected. The texts come as they are
 * stored, 8-bit or UTF-16; pdfGetFieldChoiceValue tells which. */
CORVANE_API int32_t pdfGetFieldExpValueEx(IPDF* pdf, int32_t field, int32_t valIndex, const void** value,
                                          const void** expValue, int32_t* selected);

/* Changes a choice of a combo or list box, or what a check box exports (value). An empty value removes the choice.
 * With an index above the number of choices a combo box gets a value that isn't in its list, if it has
 * PDF_FIELD_FLAG_EDIT. */
CORVANE_API int32_t pdfSetFieldExpValue(IPDF* pdf, int32_t field, int32_t valIndex, const char* value,
                                        const char* expValue, int32_t selected);

/* Selects or deselects a choice or a radio button, now and when the form is reset. */
CORVANE_API int32_t pdfSetFieldExpValueEx(IPDF* pdf, int32_t field, int32_t valIndex, int32_t selected,
                                          int32_t defSelected);

/* How numbers are written: separator of pdfSetNumberFormat. */
enum {
    PDF_SEPARATOR_COMMA_POINT = 0, /* 1,234.56 */
    PDF_SEPARATOR_POINT = 1,       /* 1234.56 */
    PDF_SEPARATOR_POINT_COMMA = 2, /* 1.234,56 */
    PDF_SEPARATOR_COMMA = 3        /* 1234,56 */
};

/* How numbers below 0 are shown: negStyle of pdfSetNumberFormat. */
enum { PDF_NEGATIVE_MINUS = 0, PDF_NEGATIVE_RED = 1, PDF_NEGATIVE_PARENS = 2, PDF_NEGATIVE_RED_PARENS = 3 };

/* Dates and times: format of pdfSetDateTimeFormat. */
enum {
    PDF_DATE_FORMAT_M_D = 0,          /* 5/3 */
    PDF_DATE_FORMAT_M_D_YY = 1,       /* 5/3/24 */
    PDF_DATE_FORMAT_MM_DD_YY = 2,     /* 05/03/24 */
    PDF_DATE_FORMAT_MM_YY = 3,        /* 05/24 */
    PDF_DATE_FORMAT_D_MMM = 4,        /* 3-May */
    PDF_DATE_FORMAT_D_MMM_YY = 5,     /* 3-May-24 */
    PDF_DATE_FORMAT_DD_MMM_YY = 6,    /* 03-May-24 */
    PDF_DATE_FORMAT_YY_MM_DD = 7,     /* 24-05-03 */
    PDF_DATE_FORMAT_MMM_YY = 8,       /* May-24 */
    PDF_DATE_FORMAT_MMMM_YY = 9,      /* May-24, with the whole name of the month */
    PDF_DATE_FORMAT_MMM_D_YYYY = 10,  /* Jan 3, 2024 */
    PDF_DATE_FORMAT_MMMM_D_YYYY = 11, /* January 3, 2024 */
    PDF_DATE_FORMAT_M_D_YY_12H = 12,  /* 5/3/24 2:30 pm */
    PDF_DATE_FORMAT_M_D_YY_24H = 13,  /* 5/3/24 14:30 */
    PDF_TIME_FORMAT_24H = 14,         /* 14:30 */
    PDF_TIME_FORMAT_12H = 15,         /* 2:30 pm */
    PDF_TIME_FORMAT_24H_SECONDS = 16, /* 14:30:15 */
    PDF_TIME_FORMAT_12H_SECONDS = 17  /* 2:30:15 pm */
};

/* Let a text field take and show only numbers, or only dates or times. The viewer checks this with scripts; the value
 * itself is stored as it is. currency may be null; prepend puts it before the number. */
CORVANE_API int32_t pdfSetNumberFormat(IPDF* pdf, int32_t field, int32_t separator, int32_t decPlaces, int32_t negStyle,
                                       const char* currency, int32_t prepend);
CORVANE_API int32_t pdfSetDateTimeFormat(IPDF* pdf, int32_t field, int32_t format);

/* Button images, signature fields and whole forms
 *
 *     pdfCreateSigFieldAP(pdf, pdfCreateSigField(pdf, "signature", -1, 350, 600, 150, 40));
 *     pdfRectangle(pdf, 1, 1, 148, 38, PDF_PAINT_STROKE);
 *     pdfEndTemplate(pdf);
 *     pdfEndPage(pdf);
 *
 *     pdfLoadFDFDataA(pdf, "answers.fdf", NULL, 0);    // fills the form
 *     pdfFlattenForm(pdf);                             // and makes it part of the pages
 */

/* States of a push button: pdfAddButtonImageA. */
enum { PDF_BUTTON_NORMAL = 0, PDF_BUTTON_DOWN = 1, PDF_BUTTON_ROLLOVER = 2 };

/* Give a push button a caption and an image for one of its states (PDF_BUTTON_...). An empty caption removes the old
 * one. pdfAddButtonImage is the same as pdfAddButtonImageA. */
CORVANE_API int32_t pdfAddButtonImage(IPDF* pdf, int32_t button, int32_t state, const char* caption,
                                      const char* imagePath);
CORVANE_API int32_t pdfAddButtonImageA(IPDF* pdf, int32_t button, int32_t state, const char* caption,
                                       const char* imagePath);
CORVANE_API int32_t pdfAddButtonImageW(IPDF* pdf, int32_t button, int32_t state, const char16_t* caption,
                                       const char16_t* imagePath);

/* The same with a bitmap handle of the window system. Always fails on this platform. */
CORVANE_API int32_t pdfAddButtonImageEx(IPDF* pdf, int32_t button, int32_t state, const char* caption, void* bitmap);

/* Opens a template in which the caller draws what a signature field shows, and answers its handle. Close it with
 * pdfEndTemplate. It's lost unless the same document is signed; pdfCheckConformance judges it in any case. */
CORVANE_API int32_t pdfCreateSigFieldAP(IPDF* pdf, int32_t sigField);

/* Says where in a signature field the icon of its validity stands. An area that isn't inside the field switches the
 * icon off. */
CORVANE_API int32_t pdfPlaceSigFieldValidateIcon(IPDF* pdf, int32_t sigField, double x, double y, double width,
                                                 double height);

/* Whether a viewer draws all form fields anew when it opens the document; off at first. An imported form that asks for
 * that switches it on, unless fields of a form that doesn't are there or come later: then the library draws the fields
 * of the first. */
CORVANE_API int32_t pdfSetNeedAppearance(IPDF* pdf, int32_t needed);
CORVANE_API int32_t pdfGetNeedAppearance(IPDF* pdf);

/* Draws the fields into the pages and deletes the form, with the document's scripts, automatic actions and structure
 * tree. Signatures, hidden fields and those that aren't printed disappear. Fails while a page is open. */
CORVANE_API int32_t pdfFlattenForm(IPDF* pdf);

/* Fill the form with the values of an FDF file, or of one in memory, and add its annotations. Names that no field has
 * go to the error log. A file with attachments or stamps must stay as it is until the document is closed. Pass 0 for
 * reserved. */
CORVANE_API int32_t pdfLoadFDFDataA(IPDF* pdf, const char* path, const char* password, int32_t reserved);
CORVANE_API int32_t pdfLoadFDFDataW(IPDF* pdf, const char16_t* path, const char* password, int32_t reserved);
CORVANE_API int32_t pdfLoadFDFDataEx(IPDF* pdf, const void* buffer, uint32_t bufferSize, const char* password,
                                     int32_t reserved);

/* Reading fields
 *
 *     TFieldExRecord field;
 *     field.StructSize = sizeof field;
 *     for (int32_t i = 0; i < pdfGetFieldCount(pdf); ++i)
 *         if (pdfGetFieldEx(pdf, i, &field) && !field.Deleted && field.NameA && field.ValueA)
 *             printf("%s: %s\n", field.NameA, field.ValueA);
 *
 * The record of a list box has no value: pdfGetFieldChoiceValue tells what is selected.
 */

/* Of each pair of texts whose names end in A (8-bit) and W (UTF-16) at most one is set. The texts belong to the
 * document and stay valid until the field changes. Colours may be PDF_NO_COLOR. */

/* A field, as pdfGetField and pdfGetPageField tell it. */
typedef struct TFieldRecord {
    int32_t FieldType;
    int32_t Deleted;
    TRect BBox;
    int32_t Handle;
    const void* Name; /* as it is stored, 8-bit or UTF-16 */
    uint32_t NameLen;
    int32_t ColorSpace; /* of BackColor and BorderColor */
    int32_t TextColorSpace;
    uint32_t BackColor;
    uint32_t BorderColor;
    uint32_t TextColor;
    int32_t Checked;
    int32_t Parent; /* a handle, or -1 */
    int32_t KidCount;
    const char* FontName;
    double FontSize;
    const void* Value;
    int32_t ValUnicode;
    uint32_t ValueLen;
    const void* ToolTip;
    int32_t ToolTipUnicode;
    uint32_t ToolTipLen;
} TFieldRecord;

/* Everything about a field. Programs built with an earlier form of the record, which ended before Barcode, Reserved2 or
 * CaptionPos, pass the size that it had, and nothing behind that is written. */
typedef struct TFieldExRecord {
    uint32_t StructSize; /* set it to sizeof(TFieldExRecord) */
    int32_t Deleted;
    TRect BBox;
    int32_t GroupType;
    int32_t FieldType;
    int32_t Handle;
    uint32_t BackColor;
    int32_t BackColorSpace;
    uint32_t BorderColor;
    int32_t BorderColorSpace;
    int32_t BorderStyle;
    float BorderWidth;
    float CharSpacing;
    int32_t Checked;
    int32_t CheckBoxChar;
    int32_t DefState; /* of a check box: 0 not set, 1 on, 2 off */
    const char* DefValueA;
    const char16_t* DefValueW;
    IFont* Font;
    const char* FontName;
    int32_t ExpValCount;
    const char* ExpValueA;
    const char16_t* ExpValueW;
    uint32_t Flags;
    IFont* DAFont; /* the font that the field or a parent names itself, not the form */
    const char* DAFontName;
    int32_t Reserved1;
    double FontSize;
    const char* NameA;
    const char16_t* NameW;
    int32_t HighlightMode;
    int32_t HasCalcAction;
    const char* MapNameA;
    const char16_t* MapNameW;
    int32_t MaxLen;
    IField* const* Kids;
    int32_t KidCount;
    IField* Parent;
    int32_t PageNum; /* -1 when it is on no page */
    int32_t Rotate;
    int32_t TextAlign;
    uint32_t TextColor;
    int32_t TextColorSpace;
    float TextScaling;
    const char* ToolTipA;
    const char16_t* ToolTipW;
    const char* UniqueNameA;
    const char16_t* UniqueNameW;
    const char* ValueA;
    const char16_t* ValueW;
    float WordSpacing;
    int32_t Index;
    IBarcode* Barcode;     /* for pdfGetBarcodeDict, or null */
    ISignature* Signature; /* for pdfGetSigDict, or null */
    int32_t Reserved2;
    int32_t CaptionPos; /* from here on push buttons only; images are template handles, or -1 */
    const char* DownCaptionA;
    const char16_t* DownCaptionW;
    int32_t DownImage;
    const char* RollCaptionA;
    const char16_t* RollCaptionW;
    int32_t RollImage;
    const char* CaptionA;
    const char16_t* CaptionW;
    int32_t Image;
} TFieldExRecord;

/* One choice of a field. */
typedef struct TChoiceValueRecord {
    uint32_t StructSize; /* set it to sizeof(TChoiceValueRecord) */
    const char* ExpValueA;
    const char16_t* ExpValueW;
    uint32_t ExpValueLen;
    const char* ValueA;
    const char16_t* ValueW;
    uint32_t ValueLen;
    int32_t Selected;
} TChoiceValueRecord;

/* A signature. */
typedef struct TSigDictRecord {
    uint32_t StructSize;      /* set it to sizeof(TSigDictRecord) */
    const int32_t* ByteRange; /* pairs of offset and length: the bytes that are signed */
    int32_t ByteRangeCount;   /* the number of pairs */
    const uint8_t* Cert;
    uint32_t CertLen;
    const int32_t* Changes; /* three numbers: pages changed, fields changed, fields filled in; or null */
    const char* ContactInfoA;
    const char16_t* ContactInfoW;
    const uint8_t* Contents; /* the signature itself */
    uint32_t ContentsSize;
    const char* Filter;
    const char* LocationA;
    const char16_t* LocationW;
    const char* SignTime;
    const char* NameA;
    const char16_t* NameW;
    int32_t PropAuthTime;
    const char* PropAuthType;
    const char* ReasonA;
    const char16_t* ReasonW;
    int32_t Revision;
    const char* SubFilter;
    int32_t Version;
} TSigDictRecord;

/* Describe a field. pdfGetFieldEx2 takes a field object from the Kids or the Parent of another record. */
CORVANE_API int32_t pdfGetField(IPDF* pdf, int32_t field, TFieldRecord* record);
CORVANE_API int32_t pdfGetFieldEx(IPDF* pdf, int32_t field, TFieldExRecord* record);
CORVANE_API int32_t pdfGetFieldEx2(IField* field, TFieldExRecord* record);

/* The fields of the open page, counted from 0. With 0x40000000 added, index counts all annotations of the page, and the
 * call fails for one that isn't a field. */
CORVANE_API int32_t pdfGetPageFieldCount(IPDF* pdf);
CORVANE_API int32_t pdfGetPageField(IPDF* pdf, int32_t index, TFieldRecord* record);
CORVANE_API int32_t pdfGetPageFieldEx(IPDF* pdf, int32_t index, TFieldExRecord* record);

/* Describes one choice of a combo or list box, or one button of a radio group. */
CORVANE_API int32_t pdfGetFieldChoiceValue(IPDF* pdf, int32_t field, int32_t valIndex, TChoiceValueRecord* record);

/* Describe the barcode and the signature that TFieldExRecord names. */
CORVANE_API int32_t pdfGetBarcodeDict(IBarcode* barcode, TBarcodeRecord* record);
CORVANE_API int32_t pdfGetSigDict(ISignature* signature, TSigDictRecord* record);

/* Bookmarks
 *
 *     int32_t chapter = pdfAddBookmarkA(pdf, "Results", -1, 1, 1);
 *     pdfAddBookmarkA(pdf, "By region", chapter, 2, 0);
 *     pdfSetBookmarkStyle(pdf, chapter, PDF_FONT_STYLE_BOLD, 0);
 */

/* A bookmark's handle is its position in the list of all bookmarks. Adding one puts it at the end and changes no other
 * handle; inserting and deleting change those behind it. parent is the handle of a bookmark, or -1 for the top
 * level. */

/* A bookmark. */
typedef struct TBookmarkRecord {
    uint32_t Color;       /* RGB */
    int32_t DestPage;     /* 1 also for one that leads to no page */
    double DestCoords[4]; /* the numbers that belong to DestType */
    int32_t DestType;     /* PDF_DEST_... */
    int32_t Open;
    int32_t Parent;
    int32_t Style;     /* 1 italic, 2 bold, 3 both */
    const void* Title; /* 8-bit or UTF-16, as Unicode tells */
    uint32_t TitleLen;
    int32_t Unicode;
} TBookmarkRecord;

/* Add a bookmark behind the last child of parent and answer its handle. It leads to the top of a page (the page may be
 * added later), in the Ex form to a named destination by its handle, in the Ex2 form to one by its name (UTF-16 when
 * isUnicode isn't 0). With open its children are shown. Every new bookmark sets the page mode to
 * PDF_PAGE_MODE_BOOKMARKS. */
CORVANE_API int32_t pdfAddBookmarkA(IPDF* pdf, const char* title, int32_t parent, int32_t destPage, int32_t open);
CORVANE_API int32_t pdfAddBookmarkW(IPDF* pdf, const char16_t* title, int32_t parent, int32_t destPage, int32_t open);
CORVANE_API int32_t pdfAddBookmarkExA(IPDF* pdf, const char* title, int32_t parent, int32_t namedDest, int32_t open);
CORVANE_API int32_t pdfAddBookmarkExW(IPDF* pdf, const char16_t* title, int32_t parent, int32_t namedDest,
                                      int32_t open);
CORVANE_API int32_t pdfAddBookmarkEx2A(IPDF* pdf, const char* title, int32_t parent, const void* namedDest,
                                       int32_t isUnicode, int32_t open);
CORVANE_API int32_t pdfAddBookmarkEx2W(IPDF* pdf, const char16_t* title, int32_t parent, const void* namedDest,
                                       int32_t isUnicode, int32_t open);

/* Insert a bookmark right behind another one (-1: before all of them), on the level of the one that stood there, and
 * answer its handle. Behind the last bookmark it becomes a child of it. With addChildren all top-level bookmarks that
 * follow become its children. The destinations are those of pdfAddBookmarkA and pdfAddBookmarkExA. */
CORVANE_API int32_t pdfInsertBookmarkA(IPDF* pdf, const char* title, int32_t previous, int32_t destPage, int32_t open,
                                       int32_t addChildren);
CORVANE_API int32_t pdfInsertBookmarkW(IPDF* pdf, const char16_t* title, int32_t previous, int32_t destPage,
                                       int32_t open, int32_t addChildren);
CORVANE_API int32_t pdfInsertBookmarkExA(IPDF* pdf, const char* title, int32_t previous, int32_t namedDest,
                                         int32_t open, int32_t addChildren);
CORVANE_API int32_t pdfInsertBookmarkExW(IPDF* pdf, const char16_t* title, int32_t previous, int32_t namedDest,
                                         int32_t open, int32_t addChildren);

/* Change a bookmark. The 8-bit form keeps the old title when the new one is empty. Fails for a parent that is the
 * bookmark itself or lies below it. A named destination keeps its page. */
CORVANE_API int32_t pdfChangeBookmarkA(IPDF* pdf, int32_t bookmark, const char* title, int32_t parent, int32_t destPage,
                                       int32_t open);
CORVANE_API int32_t pdfChangeBookmarkW(IPDF* pdf, int32_t bookmark, const char16_t* title, int32_t parent,
                                       int32_t destPage, int32_t open);

/* Changes what a bookmark shows of its page, and with a named destination what all its links show. destType is a
 * PDF_DEST_... value, to which a, b, c and d belong. */
CORVANE_API int32_t pdfSetBookmarkDest(IPDF* pdf, int32_t bookmark, int32_t destType, double a, double b, double c,
                                       double d);

/* Sets the style and the RGB colour of a title. Of the font style only italic and bold count, and they are added to
 * what was set before. */
CORVANE_API int32_t pdfSetBookmarkStyle(IPDF* pdf, int32_t bookmark, int32_t style, uint32_t color);

/* Lets two bookmarks change places. The tree keeps its shape, and bold and italic stay where they were. */
CORVANE_API int32_t pdfExchangeBookmarks(IPDF* pdf, int32_t bookmark1, int32_t bookmark2);

/* Deletes a bookmark and answers how many are left. Its children move up one level. */
CORVANE_API int32_t pdfDeleteBookmark(IPDF* pdf, int32_t bookmark);

/* Find the first bookmark that leads to destPage or, with destPage 0, whose title contains the text (upper and lower
 * case of A to Z are the same). They answer its handle, or -1. pdfFindNextBookmark goes on from there. */
CORVANE_API int32_t pdfFindBookmarkA(IPDF* pdf, int32_t destPage, const char* text);
CORVANE_API int32_t pdfFindBookmarkW(IPDF* pdf, int32_t destPage, const char16_t* text);
CORVANE_API int32_t pdfFindNextBookmark(IPDF* pdf);

/* The number of bookmarks, and what one of them is. */
CORVANE_API int32_t pdfGetBookmarkCount(IPDF* pdf);
CORVANE_API int32_t pdfGetBookmark(IPDF* pdf, int32_t bookmark, TBookmarkRecord* record);

/* Named destinations
 *
 *     int32_t summary = pdfCreateNamedDestA(pdf, "summary", 1, PDF_DEST_FIT_WIDTH, 400, 0, 0, 0);
 *     pdfPageLink2(pdf, 50, 700, 120, 14, summary);
 *     pdfAddBookmarkExA(pdf, "Summary", -1, summary, 0);
 */

/* A named destination. */
typedef struct TNamedDestRecord {
    uint32_t StructSize; /* set it to sizeof(TNamedDestRecord) */
    const char* NameA;   /* one of the two names is set */
    const char16_t* NameW;
    uint32_t NameLen;
    const char* DestFileA; /* the other PDF file that it leads to, if any */
    const char16_t* DestFileW;
    uint32_t DestFileLen;
    int32_t DestPage;
    double DestCoords[4]; /* the numbers that belong to DestType */
    int32_t DestType;     /* PDF_DEST_... */
    int32_t Reserved;
} TNamedDestRecord;

/* Give a place in the document a name and answer its handle. destType is a PDF_DEST_... value, to which a, b, c and d
 * belong. They fail when the name is already in use. */
CORVANE_API int32_t pdfCreateNamedDestA(IPDF* pdf, const char* name, int32_t destPage, int32_t destType, double a,
                                        double b, double c, double d);
CORVANE_API int32_t pdfCreateNamedDestW(IPDF* pdf, const char16_t* name, int32_t destPage, int32_t destType, double a,
                                        double b, double c, double d);

/* The number of named destinations, and where one of them leads. */
CORVANE_API int32_t pdfGetNamedDestCount(IPDF* pdf);
CORVANE_API int32_t pdfGetNamedDest(IPDF* pdf, int32_t index, TNamedDestRecord* record);

/* Document scripts
 *
 *     pdfAddJavaScriptA(pdf, "tax", "function tax(net) { return net * 0.25; }");
 */

/* Add a JavaScript that viewers run when they open the document, and answer its index. They fail when the name is
 * already in use. */
CORVANE_API int32_t pdfAddJavaScriptA(IPDF* pdf, const char* name, const char* script);
CORVANE_API int32_t pdfAddJavaScriptW(IPDF* pdf, const char* name, const char16_t* script);

/* Replace a script, or its name. */
CORVANE_API int32_t pdfChangeJavaScriptA(IPDF* pdf, int32_t index, const char* newScript);
CORVANE_API int32_t pdfChangeJavaScriptW(IPDF* pdf, int32_t index, const char16_t* newScript);
CORVANE_API int32_t pdfChangeJavaScriptNameA(IPDF* pdf, int32_t index, const char* newName);
CORVANE_API int32_t pdfChangeJavaScriptNameW(IPDF* pdf, int32_t index, const char16_t* newName);

/* The number of document scripts. */
CORVANE_API int32_t pdfGetJavaScriptCount(IPDF* pdf);

/* Answer a script by index or by name, or the name of a script; null when there is none. The length is the number of
 * characters; isUnicode becomes 1 when the text is UTF-16 and 0 when it is 8-bit. */
CORVANE_API const void* pdfGetJavaScript(IPDF* pdf, int32_t index, uint32_t* length, int32_t* isUnicode);
CORVANE_API const void* pdfGetJavaScriptEx(IPDF* pdf, const char* name, uint32_t* scriptLength, int32_t* isUnicode);
CORVANE_API const void* pdfGetJavaScriptName(IPDF* pdf, int32_t index, uint32_t* length, int32_t* isUnicode);

/* Deletes the document scripts and, with deleteActions, every JavaScript action that the document, its pages, links,
 * fields or bookmarks would run. Those of flushed pages stay in the file, with an empty script. */
CORVANE_API int32_t pdfDeleteJavaScripts(IPDF* pdf, int32_t deleteActions);

/* Page labels and articles
 *
 *     pdfAddPageLabelA(pdf, 1, PDF_LABEL_ROMAN_LOWER, NULL, 1); // i, ii
 *     pdfAddPageLabelA(pdf, 3, PDF_LABEL_DECIMAL, NULL, 1);     // 1, 2, 3, ...
 *
 *     pdfCreateArticleThreadA(pdf, "Leader");
 *     pdfAddArticle(pdf, 50, 50, 240, 740);
 *     pdfAddArticle(pdf, 305, 50, 240, 740);
 */

/* How viewers count pages: style of pdfAddPageLabelA. */
enum {
    PDF_LABEL_DECIMAL = 0,
    PDF_LABEL_ROMAN_UPPER = 1,
    PDF_LABEL_ROMAN_LOWER = 2,
    PDF_LABEL_LETTERS_UPPER = 3,
    PDF_LABEL_LETTERS_LOWER = 4
};

/* A page label. It counts from StartPage to the next one. */
typedef struct TPageLabelRecord {
    int32_t StartPage;
    int32_t Style;
    int32_t FirstPageNum;
    const void* Prefix; /* 8-bit or UTF-16, as Unicode tells, or null */
    uint32_t PrefixLen;
    int32_t Unicode;
} TPageLabelRecord;

/* Number the pages from startPage on, beginning with firstPageNum, each behind the prefix (may be null), and answer the
 * index of the label. One that begins at the same page is replaced. */
CORVANE_API int32_t pdfAddPageLabelA(IPDF* pdf, int32_t startPage, int32_t style, const char* prefix,
                                     int32_t firstPageNum);
CORVANE_API int32_t pdfAddPageLabelW(IPDF* pdf, int32_t startPage, int32_t style, const char16_t* prefix,
                                     int32_t firstPageNum);

/* The number of page labels, and what one of them is. */
CORVANE_API int32_t pdfGetPageLabelCount(IPDF* pdf);
CORVANE_API int32_t pdfGetPageLabel(IPDF* pdf, int32_t index, TPageLabelRecord* record);

/* Deletes all page labels. */
CORVANE_API int32_t pdfDeletePageLabels(IPDF* pdf);

/* Begin an article, a text that a viewer follows from one area to the next, and answer its index. */
CORVANE_API int32_t pdfCreateArticleThreadA(IPDF* pdf, const char* title);
CORVANE_API int32_t pdfCreateArticleThreadW(IPDF* pdf, const char16_t* title);

/* Adds an area of the open page to the article begun last. Answers 0 on success. */
CORVANE_API int32_t pdfAddArticle(IPDF* pdf, double x, double y, double width, double height);

/* Layers
 *
 *     int32_t notes = pdfCreateOCGA(pdf, "Notes", 1, 1, PDF_LAYER_INTENT_VIEW);
 *     pdfBeginLayer(pdf, notes);
 *     pdfWriteTextA(pdf, 50, 700, "The reader can hide this.");
 *     pdfEndLayer(pdf);
 */

/* Layers are content that the reader can show and hide. Where a function takes a layer, it also takes what
 * pdfCreateOCMD answers, unless its comment says otherwise. */

/* What a layer is for, added up: intent of pdfCreateOCGA. */
enum { PDF_LAYER_INTENT_DESIGN = 2, PDF_LAYER_INTENT_VIEW = 4, PDF_LAYER_INTENT_ALL = 8 };

/* Create a layer and answer its handle. displayInUI lists it in the viewer, visible is its state when the document is
 * opened. Raises the PDF version to 1.5 at least. */
CORVANE_API int32_t pdfCreateOCGA(IPDF* pdf, const char* name, int32_t displayInUI, int32_t visible, uint32_t intent);
CORVANE_API int32_t pdfCreateOCGW(IPDF* pdf, const char16_t* name, int32_t displayInUI, int32_t visible,
                                  uint32_t intent);

/* When content of several layers is visible: rule of pdfCreateOCMD. */
enum { PDF_LAYER_RULE_ALL_OFF = 0, PDF_LAYER_RULE_ALL_ON = 1, PDF_LAYER_RULE_ANY_OFF = 2, PDF_LAYER_RULE_ANY_ON = 3 };

/* Makes a rule for content that depends on several layers, made by pdfCreateOCGA, and answers its handle. */
CORVANE_API int32_t pdfCreateOCMD(IPDF* pdf, int32_t rule, const int32_t* layers, int32_t count);

/* What is drawn between these two on the open page or template belongs to the layer. They can be nested. */
CORVANE_API int32_t pdfBeginLayer(IPDF* pdf, int32_t layer);
CORVANE_API int32_t pdfEndLayer(IPDF* pdf);

/* Objects that can lie on a layer: objectType of pdfAddObjectToLayer. */
enum {
    PDF_LAYER_OBJECT_ANNOT = 0,
    PDF_LAYER_OBJECT_FIELD = 1,
    PDF_LAYER_OBJECT_IMAGE = 2,
    PDF_LAYER_OBJECT_TEMPLATE = 3
};

/* Puts an annotation, form field, image or template on a layer, in place of the one it was on. Images that were
 * inserted in the same way and got the same mask before are one. */
CORVANE_API int32_t pdfAddObjectToLayer(IPDF* pdf, int32_t layer, int32_t objectType, int32_t object);

typedef struct ILayerNode ILayerNode; /* a list in the tree of layers that viewers display */

/* Build the tree that viewers display, beside the layers that were made with displayInUI:
 *
 *     ILayerNode* top = pdfAddLayerToDisplTreeA(pdf, NULL, -1, NULL);
 *     ILayerNode* water = pdfAddLayerToDisplTreeA(pdf, top, -1, "Water");
 *     pdfAddLayerToDisplTreeA(pdf, water, pipes, NULL);
 *
 * parent is an earlier answer, or null for the top, which is one list. With a layer it is added to that list, and a
 * title names the list; with -1 for the layer a new list with that title begins below parent. They answer the list for
 * further calls, or null when they fail. */
CORVANE_API ILayerNode* pdfAddLayerToDisplTreeA(IPDF* pdf, ILayerNode* parent, int32_t layer, const char* title);
CORVANE_API ILayerNode* pdfAddLayerToDisplTreeW(IPDF* pdf, ILayerNode* parent, int32_t layer, const char16_t* title);

/* Keep the reader from switching a layer made by pdfCreateOCGA, and allow it again. */
CORVANE_API int32_t pdfLockLayer(IPDF* pdf, int32_t layer);
CORVANE_API int32_t pdfUnLockLayer(IPDF* pdf, int32_t layer);

/* Structure
 *
 *     pdfCreateStructureTree(pdf);
 *     pdfAppend(pdf);
 *     pdfOpenTagA(pdf, PDF_TAG_FIGURE, "en-GB", "The harbour at dawn", NULL);
 *     pdfInsertImage(pdf, 50, 600, 200, 0, "photo.jpg");
 *     pdfCloseTag(pdf);
 *     pdfEndPage(pdf);
 */

/* Parts of a document's structure: tag of pdfOpenTagA. */
enum {
    PDF_TAG_ART = 0,
    PDF_TAG_ARTIFACT = 1, /* not part of the document's text, such as a page number */
    PDF_TAG_ANNOT = 2,
    PDF_TAG_BIB_ENTRY = 3,
    PDF_TAG_BLOCK_QUOTE = 4,
    PDF_TAG_CAPTION = 5,
    PDF_TAG_CODE = 6,
    PDF_TAG_DIV = 7,
    PDF_TAG_DOCUMENT = 8,
    PDF_TAG_FIGURE = 9,
    PDF_TAG_FORM = 10,
    PDF_TAG_FORMULA = 11,
    PDF_TAG_H = 12,
    PDF_TAG_H1 = 13,
    PDF_TAG_H2 = 14,
    PDF_TAG_H3 = 15,
    PDF_TAG_H4 = 16,
    PDF_TAG_H5 = 17,
    PDF_TAG_H6 = 18,
    PDF_TAG_INDEX = 19,
    PDF_TAG_LINK = 20,
    PDF_TAG_L = 21,     /* a list */
    PDF_TAG_LI = 22,    /* an item of a list */
    PDF_TAG_LBODY = 23, /* the text of an item */
    PDF_TAG_NOTE = 24,
    PDF_TAG_P = 25,
    PDF_TAG_PART = 26,
    PDF_TAG_QUOTE = 27,
    PDF_TAG_REFERENCE = 28,
    PDF_TAG_SECT = 29,
    PDF_TAG_SPAN = 30,
    PDF_TAG_TABLE = 31,
    PDF_TAG_TD = 32,
    PDF_TAG_TH = 33,
    PDF_TAG_TR = 34,
    PDF_TAG_TOC = 35, /* a table of contents */
    PDF_TAG_TOCI = 36
};

/* Makes a tagged document: pages opened from now on tell assistive software what their content is. Text and images
 * outside of any tag become paragraphs and figures. */
CORVANE_API int32_t pdfCreateStructureTree(IPDF* pdf);

/* Answers 1 when the open page, or without one the document, is being tagged. */
CORVANE_API int32_t pdfGetIsTaggingEnabled(IPDF* pdf);

/* What is drawn between these two belongs to one part of the structure. Tags can be nested up to 31 deep and must be
 * closed before the page ends. language ("en-US"), altText (for what can't be read) and expansion (of an abbreviation)
 * may be null. */
CORVANE_API int32_t pdfOpenTagA(IPDF* pdf, int32_t tag, const char* language, const char* altText,
                                const char* expansion);
CORVANE_API int32_t pdfOpenTagW(IPDF* pdf, int32_t tag, const char* language, const char16_t* altText,
                                const char16_t* expansion);
CORVANE_API int32_t pdfCloseTag(IPDF* pdf);

/* Embedded files
 *
 *     int32_t file = pdfAttachFileA(pdf, "invoice.xml", "The invoice as data", 1);
 *     pdfAssociateEmbFile(pdf, PDF_FILE_OWNER_DOCUMENT, 0, PDF_FILE_RELATION_DATA, file);
 *
 *     TEmbFileInfo info;
 *     if (pdfGetEmbeddedFile(pdf, file, &info, 1)) fwrite(info.Buffer, 1, info.BufSize, out);
 */

/* Embeds a file in the document and answers its handle. The Ex forms take the data from memory and need a name. Fails
 * when the file can't be read or is empty. An .xml file gets the type application/octet-stream, where electronic
 * invoices want text/xml. */
CORVANE_API int32_t pdfAttachFileA(IPDF* pdf, const char* path, const char* description, int32_t compress);
CORVANE_API int32_t pdfAttachFileW(IPDF* pdf, const char16_t* path, const char16_t* description, int32_t compress);
CORVANE_API int32_t pdfAttachFileExA(IPDF* pdf, const void* buffer, uint32_t bufferSize, const char* name,
                                     const char* description, int32_t compress);
CORVANE_API int32_t pdfAttachFileExW(IPDF* pdf, const void* buffer, uint32_t bufferSize, const char16_t* name,
                                     const char16_t* description, int32_t compress);

/* Answers how many files are embedded; handles go from 0 to this number minus 1. Those on pages don't count. */
CORVANE_API int32_t pdfGetEmbeddedFileCount(IPDF* pdf);

/* An embedded file. The pointers belong to the document and are valid until it changes. Texts that come with a flag
 * are UTF-16 when the flag is 1, else 8-bit. */
typedef struct TEmbFileInfo {
    const void* Buffer;  /* the data */
    uint32_t BufSize;    /* its size in bytes */
    int32_t Compressed;  /* 1 when the data is still compressed */
    const void* ColItem; /* not null when the file has values for the columns of the collection */
    const void* Name;    /* the name it is embedded under */
    int32_t NameUnicode;
    const char* FileName;
    int32_t IsURL;  /* 1 when the file name is a web address */
    const void* UF; /* the file name as Unicode */
    int32_t UFUnicode;
    const void* Desc; /* the description */
    int32_t DescUnicode;
    uint32_t FileSize;    /* size of the file before compression */
    const char* MIMEType; /* such as "application/pdf" */
    const char* CreationDate;
    const char* ModDate;
    const uint8_t* CheckSum; /* 16 bytes, the MD5 digest of the file, or null */
} TEmbFileInfo;

/* Fills a record with an embedded file. The handle may also be EmbFileHandle of a TAnnotRecordEx. */
CORVANE_API int32_t pdfGetEmbeddedFile(IPDF* pdf, int32_t file, TEmbFileInfo* info, int32_t decompress);

/* Deletes an embedded file, also from the objects that it's associated with. The handles behind it move down by one. */
CORVANE_API int32_t pdfDeleteEmbeddedFile(IPDF* pdf, int32_t file);

/* What pdfAssociateEmbFile associates a file with, and what its handle is. */
enum {
    PDF_FILE_OWNER_DOCUMENT = 0, /* the handle has no meaning */
    PDF_FILE_OWNER_ANNOT = 1,
    PDF_FILE_OWNER_IMAGE = 2,
    PDF_FILE_OWNER_FIELD = 3,
    PDF_FILE_OWNER_TEMPLATE = 4,
    PDF_FILE_OWNER_PAGE = 5 /* the page number, counted from 1 */
};

/* What an associated file is to its owner. */
enum {
    PDF_FILE_RELATION_ASSOCIATED = 0,
    PDF_FILE_RELATION_DATA = 1,
    PDF_FILE_RELATION_SOURCE = 2,
    PDF_FILE_RELATION_SUPPLEMENT = 3
};

/* Associates an embedded file with an object or with the whole document. */
CORVANE_API int32_t pdfAssociateEmbFile(IPDF* pdf, int32_t ownerType, int32_t owner, int32_t relation, int32_t file);

/* Collections of embedded files
 *
 *     pdfCreateCollection(pdf, PDF_COLLECTION_DETAILS);
 *     pdfCreateCollectionFieldA(pdf, PDF_COLUMN_FILE_NAME, 0, "File", NULL, 1, 0);
 *     pdfCreateCollectionFieldA(pdf, PDF_COLUMN_CUSTOM_NUMBER, 1, "Amount", "amount", 1, 0);
 *     pdfCreateColItemNumber(pdf, pdfAttachFileA(pdf, "invoice.xml", NULL, 1), "amount", 12.5, NULL);
 */

/* How a collection shows its files at first. */
enum { PDF_COLLECTION_DETAILS = 1, PDF_COLLECTION_TILE = 2, PDF_COLLECTION_HIDDEN = 3, PDF_COLLECTION_CUSTOM = 4 };

/* What a column of a collection shows. The custom ones show the values that you give each file. */
enum {
    PDF_COLUMN_CREATION_DATE = 0,
    PDF_COLUMN_DESCRIPTION = 1,
    PDF_COLUMN_FILE_NAME = 2,
    PDF_COLUMN_MOD_DATE = 3,
    PDF_COLUMN_SIZE = 4,
    PDF_COLUMN_CUSTOM_DATE = 5,
    PDF_COLUMN_CUSTOM_NUMBER = 6,
    PDF_COLUMN_CUSTOM_TEXT = 7,
    PDF_COLUMN_COMPRESSED_SIZE = 8
};

/* Makes the document a collection (portfolio) of its embedded files, or changes the view of the one it is. */
CORVANE_API int32_t pdfCreateCollection(IPDF* pdf, int32_t view);

/* Adds a column to the collection and answers its handle. column is its place, -1 for any; name is its title; custom
 * columns need a key, by which the values of the files are found. A column with the same key, or with the same title
 * and the same type or place, is changed instead. */
CORVANE_API int32_t pdfCreateCollectionFieldA(IPDF* pdf, int32_t type, int32_t column, const char* name,
                                              const char* key, int32_t visible, int32_t editable);
CORVANE_API int32_t pdfCreateCollectionFieldW(IPDF* pdf, int32_t type, int32_t column, const char16_t* name,
                                              const char* key, int32_t visible, int32_t editable);

/* Gives an embedded file its value for the custom column with this key. prefix is shown before it and may be null. date
 * counts seconds as the C function time does. */
CORVANE_API int32_t pdfCreateColItemStringA(IPDF* pdf, int32_t file, const char* key, const char* value,
                                            const char* prefix);
CORVANE_API int32_t pdfCreateColItemStringW(IPDF* pdf, int32_t file, const char* key, const char16_t* value,
                                            const char16_t* prefix);
CORVANE_API int32_t pdfCreateColItemNumber(IPDF* pdf, int32_t file, const char* key, double value, const char* prefix);
CORVANE_API int32_t pdfCreateColItemDate(IPDF* pdf, int32_t file, const char* key, int64_t date, const char* prefix);

/* Chooses the embedded file that is shown first. Fails without a collection. */
CORVANE_API int32_t pdfSetColDefFile(IPDF* pdf, int32_t file);

/* Sorts the files by a column, given by its handle; ascending 0 puts the highest value first. */
CORVANE_API int32_t pdfSetColSortField(IPDF* pdf, int32_t field, int32_t ascending);

/* Fails when a file has a value of the wrong kind for a column, or two columns have the same place. Without a
 * collection it removes the values that files have for columns. */
CORVANE_API int32_t pdfCheckCollection(IPDF* pdf);

/* Importing PDF files
 *
 *     pdfCreateNewPDFA(pdf, "merged.pdf");
 *     for (int i = 0; i < pathCount; ++i) {
 *         pdfOpenImportFileA(pdf, paths[i], PDF_PASSWORD_OPEN, NULL);
 *         pdfImportPDFFile(pdf, pdfGetPageCount(pdf) + 1, 1, 1);
 *         pdfCloseImportFile(pdf);
 *     }
 *     pdfCloseFile(pdf);
 *
 * A form that is filled for many letters is opened anew for each, since its fields come with the first import only:
 *
 *     for (int i = 0; i < letterCount; ++i) {
 *         pdfOpenImportFileA(pdf, "letter.pdf", PDF_PASSWORD_OPEN, NULL);
 *         pdfImportPDFFile(pdf, pdfGetPageCount(pdf) + 1, 1, 1);
 *         pdfCloseImportFile(pdf);
 *         pdfSetTextFieldValueExA(pdf, pdfFindFieldA(pdf, "name"), names[i]);
 *         pdfFlattenForm(pdf);
 *     }
 */

/* An import file is a PDF file that is open beside the document. Its pages and other parts can be imported into the
 * document; the functions that begin with pdfGetIn ask about the file itself. All of them fail when no import file is
 * open. */

/* Open a PDF file, or one in memory, whose bytes are copied, and answer its handle. It becomes the current one; files
 * opened before stay open. No document is needed, but freeing or finishing one closes all files. They stay open when a
 * new document takes the place of one that wasn't finished. The password may be null. Revision 6 of the standard
 * encryption and other security handlers aren't supported; the permissions of an encrypted file aren't enforced.
 * Damaged files are repaired, and the error log tells what was found.
 *
 * Streams stay in the file until the document is written, also after it was closed for import, so it must not change
 * until then. The document itself may be written in its place, if its output is opened after the import file. */
CORVANE_API int32_t pdfOpenImportFileA(IPDF* pdf, const char* path, int32_t passwordType, const char* password);
CORVANE_API int32_t pdfOpenImportFileW(IPDF* pdf, const char16_t* path, int32_t passwordType, const char* password);
CORVANE_API int32_t pdfOpenImportBuffer(IPDF* pdf, const void* buffer, uint32_t bufferSize, int32_t passwordType,
                                        const char* password);

/* Makes an import file that was opened before the current one again, by the handle that opening it answered. */
CORVANE_API int32_t pdfReOpenImportFile(IPDF* pdf, int32_t handle);

/* Close the current import file, or one by its handle. What was imported stays in the document, and no other
 * file becomes the current one. */
CORVANE_API int32_t pdfCloseImportFile(IPDF* pdf);
CORVANE_API int32_t pdfCloseImportFileEx(IPDF* pdf, int32_t handle);

/* Imports a page without its annotations as a template, and answers its handle, the same each time. pdfPlaceTemplateEx
 * shows it as a viewer does. What nobody changes afterwards is written as it was read. A page that can't be read is
 * empty, with a warning. */
CORVANE_API int32_t pdfImportPage(IPDF* pdf, int32_t pageNumber);

/* Puts a page onto the open page, scaled by these factors, and answers the handle of the template that it placed. The
 * open page takes the boxes and the rotation and, the first time, the annotations and fields; links to the imported
 * page lead to it. Links to pages that aren't imported or are deleted lead nowhere. Signed fields are left out, and
 * only pdfFlattenForm draws their picture. A field joins one of the document that has the same name, type and value,
 * but for radio groups, and takes its cells, lines and name of "on" from there: fill blank forms before they're merged.
 * Otherwise, when its name is taken, it gets a number behind it, and is no longer calculated; other scripts and buttons
 * go on with the names that they have. So flatten filled forms before they're merged, unless they are to be changed.
 * With PDF_IMPORT_AS_PAGE a page can be imported only once, and if it isn't scaled and the open page is empty, the
 * content becomes that page's own and the answer is 0. What only other pages draw with may come along until pdfOptimize
 * drops it, as after pdfDeletePage. */
CORVANE_API int32_t pdfImportPageEx(IPDF* pdf, int32_t pageNumber, double scaleX, double scaleY);

/* Imports all pages in that way, the first one onto page destPage of the document, and answers their number. Missing
 * pages are added, and content becomes a page's own where it can, whatever the flags; only such pages keep their tags.
 * Then it does what the three functions below do. No page may be open. The document's version rises to that of the
 * file. A link by a name that its own file lacks leads to what another imported file has under that name. When this is
 * all that a document is made of, the file's XMP metadata stay, unless they claim PDF/A or PDF/X or the program sets
 * document information or such a standard. */
CORVANE_API int32_t pdfImportPDFFile(IPDF* pdf, int32_t destPage, double scaleX, double scaleY);

/* These three go with pdfImportPageEx, before or after the pages. Nothing comes twice, and what the document has
 * already stays. The first appends the bookmarks and answers their number. */
CORVANE_API int32_t pdfImportBookmarks(IPDF* pdf);

/* Imports what belongs to the whole document, such as named destinations, scripts and viewer preferences, but neither
 * pages nor bookmarks. Where the name of a destination is taken, the file's links get the destination itself. Pages
 * that were flushed before don't lead back to their tags and articles. */
CORVANE_API int32_t pdfImportCatalogObjects(IPDF* pdf);

/* Imports the document information, but for the producer and the date of change. */
CORVANE_API int32_t pdfImportDocInfo(IPDF* pdf);

/* The flag that messages call ifImportAsPage: pdfImportPageEx gives the open page the content of the imported one,
 * where it can, instead of placing a template. */
enum { PDF_IMPORT_AS_PAGE = -0x7FFFFFFF - 1 };

/* PDF_IMPORT_AS_PAGE or not. The other bits, and all of pdfSetImportFlags2, are stored and do nothing. */
CORVANE_API int32_t pdfSetImportFlags(IPDF* pdf, int32_t flags);
CORVANE_API int32_t pdfGetImportFlags(IPDF* pdf);
CORVANE_API int32_t pdfSetImportFlags2(IPDF* pdf, int32_t flags);

/* Whether the password of an encrypted file is tried only as it is given; on at first. Otherwise it is also tried as
 * the other kind and as raw bytes, and so is the empty one. */
CORVANE_API int32_t pdfSetUseExactPwd(IPDF* pdf, int32_t use);
CORVANE_API int32_t pdfGetUseExactPwd(IPDF* pdf);

/* Whether import files stay open, with their handles, from one document to the next; off at first. */
CORVANE_API int32_t pdfSetUseGlobalImpFiles(IPDF* pdf, int32_t use);
CORVANE_API int32_t pdfGetUseGlobalImpFiles(IPDF* pdf);

/* The number of pages, and a box (PDF_BOX_...) and the rotation of one of them. pdfGetInBBox fails when the page
 * doesn't have that box. */
CORVANE_API int32_t pdfGetInPageCount(IPDF* pdf);
CORVANE_API int32_t pdfGetInBBox(IPDF* pdf, int32_t pageNumber, int32_t boxType, TRect* box);
CORVANE_API int32_t pdfGetInOrientation(IPDF* pdf, int32_t pageNumber);

/* The document information, as pdfGetDocInfo and pdfGetDocInfoEx read it from the document. */
CORVANE_API int32_t pdfGetInDocInfoCount(IPDF* pdf);
CORVANE_API int32_t pdfGetInDocInfo(IPDF* pdf, int32_t kind, const char16_t** value);
CORVANE_API int32_t pdfGetInDocInfoEx(IPDF* pdf, int32_t index, int32_t* kind, const char** key, const void** value,
                                      int32_t* isUnicode);

/* Reads the XMP metadata of the file or, with PDF_METADATA_PAGE, of a page. */
CORVANE_API int32_t pdfGetInMetadata(IPDF* pdf, int32_t objectType, int32_t pageNumber, const uint8_t** buffer,
                                     uint32_t* bufferSize);

/* Reads the print settings. */
CORVANE_API int32_t pdfGetInPrintSettings(IPDF* pdf, TPrintSettingsRecord* record);

/* The named destinations of an import file aren't listed: the count is always 0 and reading one fails. pdfGetNamedDest
 * tells imported ones. */
CORVANE_API int32_t pdfGetInNamedDestCount(IPDF* pdf);
CORVANE_API int32_t pdfGetInNamedDest(IPDF* pdf, int32_t index, TNamedDestRecord* record);

/* The version of the file (PDF_VERSION_...). */
CORVANE_API int32_t pdfGetInPDFVersion(IPDF* pdf);

/* What an encrypted file allows its readers, as the flag word /P of the file; -1 when it isn't encrypted. */
CORVANE_API int32_t pdfGetInEncryptionFlags(IPDF* pdf);

/* The number of top-level form fields. */
CORVANE_API int32_t pdfGetInFieldCount(IPDF* pdf);

/* Answer 1 when the file is encrypted, signed, a portfolio, trapped, or has an XFA form, and when it was damaged and
 * had to be repaired. */
CORVANE_API int32_t pdfGetInIsEncrypted(IPDF* pdf);
CORVANE_API int32_t pdfGetInIsSigned(IPDF* pdf);
CORVANE_API int32_t pdfGetInIsCollection(IPDF* pdf);
CORVANE_API int32_t pdfGetInIsTrapped(IPDF* pdf);
CORVANE_API int32_t pdfGetInIsXFAForm(IPDF* pdf);
CORVANE_API int32_t pdfGetInRepairMode(IPDF* pdf);

/* Reading the content of pages
 *
 *     TPageTextRecord text;
 *     char16_t units[256];
 *     pdfSetCMapDirA(pdf, "/usr/share/poppler/cMap", PDF_CMAP_DIR_RECURSIVE); // for Chinese, Japanese and Korean
 *     pdfEditPage(pdf, 1);
 *     pdfInitStack(pdf, &text);
 *     while (pdfGetPageText(pdf, &text))
 *         for (const TPageTextRun* run = text.Runs; run < text.Runs + text.RunCount; ++run) {
 *             int32_t length = fntTranslateString2(text.Font, run->Text, run->Length, units, 256);
 *             Use(units, length < 256 ? length : 256);
 *         }
 *     pdfEndPage(pdf);
 */

/* One string of a text, in the codes of its font; fntTranslateString2 turns them into UTF-16. The first run begins at 0
 * and each ends where the next begins, so what lies between Width and that end is a gap. All three include the font's
 * size, the spacings and the scaling; in vertical fonts they run along y. */
typedef struct TPageTextRun {
    float StartPos; /* on the line, in the coordinates of TextMatrix */
    const uint8_t* Text;
    uint32_t Length; /* in bytes */
    float EndPos;
    float Width; /* the advance of its glyphs alone */
} TPageTextRun;

/* What one operator of a page shows, with the settings it is drawn with. TextMatrix and then Matrix lead from the
 * beginning of its first string, without the rise, to the page's default coordinates, whatever is set for drawing.
 * Between the texts of two records stands nothing, even where the page sets them apart: examples/page_text shows how
 * their places tell words and lines. */
typedef struct TPageTextRecord {
    TMatrix Matrix;
    TMatrix TextMatrix;
    double FontSize;
    double CharSpacing;
    double WordSpacing;
    double TextScaling; /* percent */
    double TextRise;
    double Leading;
    double LineWidth;
    int32_t HaveText; /* 0 when this call of pdfGetPageText found no text */
    const TPageTextRun* Runs;
    int32_t RunCount;
    IFont* Font;
} TPageTextRecord;

/* Read the text of the open page and of the templates that it shows, in the order in which it is drawn. pdfInitStack
 * goes through the page as it is now; then each pdfGetPageText hands out the next text, until it answers 0 behind the
 * last. Both fail when the page was ended, pdfInitStack also while a template is open on it. What the record points to
 * is valid until the next pdfInitStack, pdfFlushPageContent or pdfEndPage.
 *
 * Invisible text counts. Text on hidden layers and in patterns, masks and annotations doesn't, and text without a
 * usable font only goes to the error log. /ActualText isn't read, though Hindi and Thai may need it. */
CORVANE_API int32_t pdfInitStack(IPDF* pdf, TPageTextRecord* record);
CORVANE_API int32_t pdfGetPageText(IPDF* pdf, TPageTextRecord* record);

/* Replace the text that the last pdfGetPageText found; null or an empty text deletes it. The new text has the start,
 * size and colour of the old one, and all other text keeps its place. Text of a template is replaced wherever that is
 * shown. 8-bit text is Windows-1252, or UTF-8 when that is set. Right-to-left text is taken in the order to be seen, as
 * pdfGetPageText hands it out, whatever pdfSetBidiMode says.
 *
 * The first form writes in the record's font, and refuses one whose codes have more than one byte. The others take that
 * font when it has every character, and else the active font. A character that the font lacks, as a subset lacks most,
 * makes the call fail and change nothing. */
CORVANE_API int32_t pdfReplacePageTextA(IPDF* pdf, const char* newText, TPageTextRecord* record);
CORVANE_API int32_t pdfReplacePageTextExA(IPDF* pdf, const char* newText, TPageTextRecord* record);
CORVANE_API int32_t pdfReplacePageTextExW(IPDF* pdf, const char16_t* newText, TPageTextRecord* record);

/* Makes the replacements, which pdfEndPage would drop, and ends the reading. The old texts are then gone from the
 * content, and so are /ActualText, /Alt and /E of the marked content that the same page or template has around them.
 * Copies elsewhere stay: on other pages, in tags, bookmarks, annotations and metadata. Fails and changes nothing when
 * the content is damaged, or was exchanged since pdfInitStack. */
CORVANE_API int32_t pdfFlushPageContent(IPDF* pdf, TPageTextRecord* record);

/* One string as pdfParseContent finds it, in the codes of its font; fntTranslateString turns it into Unicode. */
typedef struct TContentTextRecord {
    const uint8_t* Text;
    uint32_t Length; /* in bytes */
    IFont* Font;
    double CharacterSpacing;
    double WordSpacing;
    double TextScaling; /* in percent */
    double FontSize;
    TMatrix Matrix; /* from its first glyph, with the rise and without the size, to the page's default coordinates */
} TContentTextRecord;

/* Turns text that pdfParseContent found into UTF-16 and answers the length of the whole translation, of which at most
 * outputSize units are written. Answers 0 when it fails or when outputSize is less than the record's Length. */
CORVANE_API int32_t fntTranslateString(const TContentTextRecord* text, char16_t* output, uint32_t outputSize);

/* Receive what pdfParseContent finds. A negative answer ends the work, and pdfParseContent fails. They may ask about
 * the document, fetch images and write image files; whatever changes the document is refused. The pixels of an image
 * are freed when the callback returns, and an image that stands in the content itself ends then. */
typedef int32_t (*TContentTextProc)(void* userData, const TContentTextRecord* text);
typedef int32_t (*TContentImageProc)(void* userData, TImageObjRecord* image);

/* The callbacks of pdfParseContent; leave null what you don't need. */
typedef struct TContentCallbacks {
    uint32_t StructSize; /* set it to sizeof(TContentCallbacks) */
    TContentTextProc OnText;
    TContentImageProc OnImage;
} TContentCallbacks;

/* Goes through the open page as pdfInitStack does, and hands each string to OnText, and each image to OnImage wherever
 * it is placed, as pdfGetImageObjEx does with these flags. An image that can't be read goes to the error log. */
CORVANE_API int32_t pdfParseContent(IPDF* pdf, void* userData, const TContentCallbacks* callbacks, int32_t flags);

/* Checking and converting pages
 *
 *     for (int32_t page = pdfGetPageCount(pdf); page >= 1; --page)
 *         if (pdfIsEmptyPage(pdf, page) == 1) pdfDeletePage(pdf, page);
 *     pdfConvertColors(pdf, PDF_COLOR_SPACE_GRAY);
 *
 *     pdfAddOutputIntentA(pdf, "sRGB.icc");
 *     if (pdfCheckConformance(pdf, PDF_VERSION_A2B, 0, NULL, NULL, NULL) == 0) pdfCloseFile(pdf);
 */

/* These three look at what pdfRenderPage would paint of a page, annotations included, within the crop box and the boxes
 * around the clipping paths. Invisible text, blanks, hidden layers, an opacity of 0 and paths and text in plain white
 * paint nothing; what is covered or masked later still counts. The page needn't be open, and mustn't be flushed. */

/* Answers 1 when anything is painted in a colour other than black, white or gray, else 0 or a negative error code.
 * An image counts by its pixels, so that a gray scan stored as RGB has no colour. */
CORVANE_API int32_t pdfIsColorPage(IPDF* pdf, int32_t pageNumber);

/* Answers 1 when nothing is painted, else 0 or a negative error code. What can't be read or drawn, for lack of a font
 * for one, counts as painted. */
CORVANE_API int32_t pdfIsEmptyPage(IPDF* pdf, int32_t pageNumber);

/* Computes the box around all that is painted, in the page's default coordinates and without its rotation. It is never
 * smaller than the ink; the white margins of images don't count. Fails for an empty page. */
CORVANE_API int32_t pdfComputeBBox(IPDF* pdf, int32_t pageNumber, TRect* box);

/* Converts what the pages show to PDF_COLOR_SPACE_RGB, _CMYK or _GRAY: text, paths, images, shadings, patterns, Type 3
 * glyphs, annotations and the colour spaces of groups. DeviceGray stays, so that black text stays black ink, and so do
 * soft masks. Colour management counts when it's on. Images keep their size and are compressed without loss. The old
 * colour spaces stay among the resources until pdfOptimize. What can't be converted goes to the error log, and the
 * answer is 0 when the rest is done. Fails while a page is open and when pages or images were written before. */
CORVANE_API int32_t pdfConvertColors(IPDF* pdf, int32_t colorSpace);

/* What pdfCheckConformance may do, added up: options. */
enum {
    PDF_CONFORM_ALL_FORM_FONTS = 0x00000020,  /* embed all fonts of the form, not only those that a field shows */
    PDF_CONFORM_MISSING_FONTS_OK = 0x10000000 /* leave out standard and composite fonts, and those not found */
};

/* Called when no font file is found for a font that must be embedded. style is the font style, stdFont the number of a
 * standard font or -1. Give the font a substitute with pdfReplaceFontA and answer 0, or -1 to cancel the check, or
 * another negative error code. A font of symbols, such as Wingdings, needs one with the same symbols: a font of text
 * would show letters. */
typedef int32_t (*TFontNotFoundProc)(void* userData, IFont* font, const char* fontName, int32_t style, int32_t stdFont,
                                     int32_t symbolic);

/* Called when a document needs an ICC profile for device colours, kind 1 for RGB and 2 for CMYK. Give the colour space
 * one with pdfReplaceICCProfileA. The answer is ignored. */
typedef int32_t (*TProfileNeededProc)(void* userData, int32_t kind, int32_t colorSpace);

/* Makes the document follow PDF_VERSION_A1B, _A2B or _A3B. It's the last call before pdfCloseFile, and doesn't replace
 * a validator. Other versions, an open page and pages or images that are written already make it fail and change
 * nothing. Both callbacks may be null.
 *
 * Mended, most of it with a warning: content is tidied as by pdfOptimize, and what it saves with q and never restores
 * is restored at its end. Missing fonts are embedded from the host's font of the same name or from the callback's, and
 * embedded ones written anew with the glyphs that are shown and the widths of the file. The document gets an output
 * intent, and other device colours a default colour space, from a profile that it has or from the callback's. CMYK with
 * such a space no longer overprints single inks. The form is flattened, but for pages with an empty signature field.
 * Annotations are made to print. Deleted are: annotations that are hidden, of a forbidden kind or without an appearance
 * that they need; scripts, forbidden and automatic actions; signatures; the tags, if a field is flattened or deleted;
 * transfer functions and halftones; interpolation, alternates and OPI of images; the metadata of objects; the alternate
 * configurations of layers; attachments, but in part 3, where they get a type and a relationship. Viewers that list
 * layers show all, spot colours are described one by one, and in part 1 images of 16 bits get 8.
 *
 * Only found: fonts that are missing or damaged, that forbid embedding, lack a glyph that is shown or show it
 * in several widths; profiles that are missing, damaged, too new or of no device or colour space; unknown rendering
 * intents; XFA; PostScript and reference XObjects; external streams and unknown filters; forbidden inline images;
 * content that can't be read, has unknown operators, missing resources, a matrix without area, a Q without its q, or q
 * that nest deeper than 28; numbers, names, strings, arrays and pages beyond the limits. In part 1 also transparency,
 * layers, JPEG 2000 and CMaps that aren't embedded.
 *
 * Not checked: whether Separation colour spaces of one name have the same tints, overprinting in an ICC-based CMYK
 * colour space, colour spaces of more than 8 inks and whole numbers above 32767 with a decimal point in part 1, JPEG
 * 2000 data of 5 channels, in CIEJab or without a file format around it, such as PDF_FILTER_JPEG2000 makes, damaged
 * numbers and hexadecimal strings of odd length in content, damaged numbers in the head of CFF fonts, whether the
 * glyphs of Type 3 fonts are there and as wide as the file says, and whether embedded CMaps agree with their fonts and
 * dictionaries.
 *
 * When nothing is left, the document gets the version, which its metadata then claim, and the answer is 0. Otherwise
 * every finding goes to the error log and the first is reported as a fatal error, so the file stays empty. When only a
 * font was left out by PDF_CONFORM_MISSING_FONTS_OK, the document stays without the claim, and the answer is the
 * warning "Non-embedded font found!". */
CORVANE_API int32_t pdfCheckConformance(IPDF* pdf, int32_t version, uint32_t options, void* userData,
                                        TFontNotFoundProc onFontNotFound, TProfileNeededProc onProfileNeeded);

/* Loads the program of every imported font in use and makes the outline of each glyph that is shown. A font that fails
 * gets the host's font of the same name, if the widths agree. Answers how many were replaced. Those that are left stay
 * as they were, each with a warning, and make it answer "File contains a damaged font!", which isn't fatal. Fails while
 * a page is open and when pages were written before. */
CORVANE_API int32_t pdfCheckAndRepairFonts(IPDF* pdf);

/* Rendering pages
 *
 *     pdfRenderPageToImageA(pdf, 1, "page.png", PDF_IMAGE_FILE_PNG, PDF_PIXEL_RGB, 150, NULL);
 *
 *     TRasterParams params;                            // or into a bitmap of your own
 *     memset(&params, 0, sizeof params);
 *     params.StructSize = sizeof params;
 *     params.FitMode = PDF_FIT_FRAME;
 *     params.FillBackground = 1;
 *     params.Matrix.a = params.Matrix.d = 1;
 *     IRasterizer* ras = rasCreateRasterizer(pdf, NULL, pixels, width, height, width * 3, PDF_PIXEL_RGB);
 *     pdfRenderPage(pdf, pdfGetPageObject(pdf, 1), ras, &params);
 *     rasDeleteRasterizer(&ras);
 */

/* A rasterizer renders pages into a bitmap that belongs to the caller. The pages are those of the document, so a page
 * of another file is imported first. */

/* Bytes of a pixel in the order in which they lie in memory: pixelFormat of rasCreateRasterizer and of the functions
 * that render into image files. Colours aren't multiplied by alpha: half a black pixel is (0, 0, 0, 128), and bare
 * paper white with an alpha of 0. To show such a page on the screen, render it with PDF_RENDER_FLATTEN_ALPHA. */
enum {
    PDF_PIXEL_BILEVEL = 0, /* eight pixels in a byte, the leftmost in its highest bit */
    PDF_PIXEL_GRAY = 1,
    PDF_PIXEL_RGB = 2,
    PDF_PIXEL_BGR = 3,
    PDF_PIXEL_RGBA = 4,
    PDF_PIXEL_BGRA = 5,
    PDF_PIXEL_ARGB = 6,
    PDF_PIXEL_ABGR = 7,
    PDF_PIXEL_GRAY_ALPHA = 8 /* image files only */
};

/* Creates a rasterizer for a bitmap, or answers null; the error log says why. The bitmap is told by its rows, or by
 * its first byte when rows is null. rowSize is the distance of two rows in bytes, negative when the bottom row
 * comes first. */
CORVANE_API IRasterizer* rasCreateRasterizer(IPDF* pdf, uint8_t* const* rows, void* buffer, int32_t width,
                                             int32_t height, int32_t rowSize, int32_t pixelFormat);

/* Lets a rasterizer render into another bitmap of the same pixel format. */
CORVANE_API int32_t rasAttachImageBuffer(IRasterizer* rasterizer, uint8_t* const* rows, void* buffer, int32_t width,
                                         int32_t height, int32_t rowSize);

/* Deletes a rasterizer and sets the caller's pointer to null. The bitmap stays. Nothing else may be done with a
 * rasterizer once the instance that created it is deleted. */
CORVANE_API void rasDeleteRasterizer(IRasterizer** rasterizer);

/* How a page is fitted into a frame of pixels. */
enum {
    PDF_FIT_WIDTH = 0,
    PDF_FIT_HEIGHT = 1,
    PDF_FIT_FRAME = 2, /* as large as the frame allows */
    PDF_FIT_SCALE = 3  /* takes no frame but a scale, in pixels for one unit */
};

/* Computes the size of a page in pixels; answers a value above 0 on success. The crop box counts, or the media box when
 * flags has bit 0 or 1; 0x100, 0x200 and 0x400 in flags turn the view by 90, 180 and 270 degrees. */
CORVANE_API int32_t rasCalcPagePixelSize(IPage* page, int32_t fitMode, float scale, int32_t frameWidth,
                                         int32_t frameHeight, int32_t flags, int32_t* width, int32_t* height);

/* How a page is rendered, added up: Flags of TRasterParams. The view is turned counter-clockwise, other than by the
 * /Rotate of a page. */
enum {
    PDF_RENDER_MEDIA_BOX = 0x00000001,       /* show the media box; without it the crop box, if there is one */
    PDF_RENDER_NO_FIRST_UPDATE = 0x00000080, /* don't report the whole bitmap at the start */
    PDF_RENDER_ROTATE_90 = 0x00000100,
    PDF_RENDER_ROTATE_180 = 0x00000200,
    PDF_RENDER_ROTATE_270 = 0x00000400,
    PDF_RENDER_TRANSPARENT = 0x00000800,   /* clear to black instead of white; alpha is cleared to 0 in any case */
    PDF_RENDER_FLATTEN_ALPHA = 0x00001000, /* put the finished page on white and make it opaque */
    PDF_RENDER_NO_LAST_UPDATE = 0x10000000 /* don't report what is left at the end */
};

/* An area of a bitmap in pixels, from the upper left corner. */
typedef struct TPixelRect {
    int32_t x1, y1, x2, y2;
} TPixelRect;

/* Called while a page is rendered, with the area that was painted since the last call, x2 and y2 included. The first
 * one after FillBackground has cleared the whole bitmap is (0, 0, width, height), so cut areas to the bitmap. An area
 * is empty when x2 is below x1 or y2 below y1. The function may ask about the document and call rasAbort; what would
 * change the document fails. The answer is ignored. PDF_RENDER_FLATTEN_ALPHA only works at the end, so to show a page
 * while it's painted take PDF_PIXEL_RGB or PDF_PIXEL_BGR. */
typedef int32_t (*TUpdateProc)(void* userData, const TPixelRect* area);

/* How pdfRenderPage renders a page, and what it found there. Clear the record before you set what matters to you. */
typedef struct TRasterParams {
    uint32_t StructSize;    /* set it to sizeof(TRasterParams) */
    uint32_t Flags;         /* PDF_RENDER_... */
    int32_t FitMode;        /* PDF_FIT_... */
    int32_t FillBackground; /* not 0: clear the bitmap first */
    TPixelRect ClipRect;    /* the only area to render, x2 and y2 included; x1 equal to x2 means all */
    TMatrix Matrix;         /* scales and moves the page; (1, 0, 0, 1, 0, 0) does nothing */
    TMatrix ResultMatrix;   /* filled in: leads from the page to the bitmap */
    int32_t DrawMargin;     /* not 0: paint what lies outside of the page with MarginColor */
    uint32_t MarginColor;
    TUpdateProc OnUpdate; /* may be null */
    void* UserData;
    int32_t UpdateThreshold; /* calls OnUpdate after this many painted paths; 0 never */
    float UpdateInterval;    /* the same by the work for images and clipping, in millions of steps; 0 never */

    int32_t AnnotCount; /* from here on filled in: what was drawn */
    int32_t CurveCount;
    int32_t ClipCount;
    int32_t FieldCount;
    int32_t GlyphCount;
    int32_t ImageCount;
    int32_t LineCount;
    int32_t PathCount;
    int32_t PatternCount;
    int32_t RectangleCount; /* each counts twice */
    int32_t RestoreCount;
    int32_t SaveCount;
    int32_t ShadingCount;
    int32_t LayerCount; /* offscreen bitmaps, needed for transparency */
    int32_t TextCount;
} TRasterParams;

/* Renders a page with its annotations and form fields. The page is fitted into the bitmap as FitMode says, and then
 * transformed by Matrix; with PDF_FIT_SCALE that is where the scale goes. It fills the size that rasCalcPagePixelSize
 * answers. Damage in the page goes to the error log, and the rest is drawn. Fails for a page that pdfFlushPages has
 * written, and without an error when it was aborted or has left something out for lack of memory; a smaller bitmap
 * needs less. Each call decodes the images that it shows, those of JPEG 2000 as a whole, so a few large areas take less
 * time than many small ones. */
CORVANE_API int32_t pdfRenderPage(IPDF* pdf, IPage* page, IRasterizer* rasterizer, TRasterParams* params);

/* Stops the page that is being rendered, or that waits for its turn in pdfRenderPage; a later call isn't stopped. May
 * be called from another thread. It takes milliseconds, but a tile of a JPEG 2000 image, which is often the whole of
 * it, is decoded to its end first. With pdfEnableMutex get the page beforehand: pdfGetPageObject waits for its turn
 * too. */
CORVANE_API void rasAbort(IRasterizer* rasterizer);

/* Renders a page, counted from 1, into an image file. format is a PDF_IMAGE_FILE_... value; pixelFormat is one of the
 * pixel formats of rasCreateRasterizer or gray with opacity; resolution is in pixels per inch. params are those of
 * pdfRenderPage or null; FitMode and FillBackground don't count. With colour management, PNG and JPEG files get the
 * profile of the device. Where pdfGetNeedAppearance answers 1, call pdfFlattenForm first, or the values of fields may
 * be missing. Where memory is lacking for the page or its bitmap, the answer is 0 without an error: the file lacks
 * what found none, or there is no file. */
CORVANE_API int32_t pdfRenderPageToImageA(IPDF* pdf, int32_t page, const char* path, int32_t format,
                                          int32_t pixelFormat, int32_t resolution, TRasterParams* params);
CORVANE_API int32_t pdfRenderPageToImageW(IPDF* pdf, int32_t page, const char16_t* path, int32_t format,
                                          int32_t pixelFormat, int32_t resolution, TRasterParams* params);

/* Render every page into an image file of its own, with the page number added to its name: "a.png" gives
 * "a-1.png", "a-2.png" and so on. The arguments are those of pdfRenderPageToImageA. */
CORVANE_API int32_t pdfRenderPDFFileA(IPDF* pdf, const char* path, int32_t format, int32_t pixelFormat,
                                      int32_t resolution, TRasterParams* params);
CORVANE_API int32_t pdfRenderPDFFileW(IPDF* pdf, const char16_t* path, int32_t format, int32_t pixelFormat,
                                      int32_t resolution, TRasterParams* params);

/* Tables
 *
 *     ITable* table = tblCreateTable(pdf, 50, 2, 400, 20);
 *     tblSetCellTextA(table, tblAddRow(table, -1), 0, PDF_CELL_TEXT_LEFT, PDF_CELL_TEXT_TOP, "Ink", 3);
 *     float height;
 *     do {
 *         pdfAppend(pdf);
 *         height = tblDrawTable(table, 50, 800, 750);
 *         pdfEndPage(pdf);
 *     } while (height > 0 && tblHaveMore(table));
 *     tblDeleteTable(&table);
 */

/* A table is filled cell by cell and then drawn onto one or more pages. Rows and columns are counted from 0. Where a
 * function sets a property, a negative column means the whole row, a negative row the whole column, and both together
 * the whole table. What is set for a cell counts before what is set for its row, then its column, then the table. The
 * document's error log tells why a table function failed.
 *
 * A table is drawn without the letters, fonts and images that can't be found. Neither an answer nor the error callback
 * tells that, so read the error log afterwards. */

/* Creates a table with equally wide columns and without rows, or answers null. allocRows must not be 0 and has no
 * other meaning: the table grows as it needs. */
CORVANE_API ITable* tblCreateTable(IPDF* pdf, int32_t allocRows, int32_t numCols, float width, float defRowHeight);

/* Deletes a table and sets the caller's pointer to null. Tables in its cells stay. Once its instance is deleted, a
 * table takes only this call and tblSetPDFInstance. */
CORVANE_API void tblDeleteTable(ITable** table);

/* Rows: add one and answer its index, or several and answer the number of rows. A negative height is the default
 * height. */
CORVANE_API int32_t tblAddRow(ITable* table, float height);
CORVANE_API int32_t tblAddRows(ITable* table, int32_t count, float height);

/* Adds a column behind the others, or before them with left, and answers the number of columns. The table becomes
 * wider; the cells of the rows keep their positions. */
CORVANE_API int32_t tblAddColumn(ITable* table, int32_t left, float width);

/* Delete a row, all rows or a column. The cells of the rows keep their positions when a column goes. The answer has no
 * meaning. After its end a table goes on with the rows that are added, but passes over one for each row that
 * tblDeleteRow has deleted between the end and these, unless only headings were left. */
CORVANE_API int32_t tblDeleteRow(ITable* table, int32_t row);
CORVANE_API int32_t tblDeleteRows(ITable* table);
CORVANE_API int32_t tblDeleteCol(ITable* table, int32_t column);

/* The number of rows and columns. */
CORVANE_API int32_t tblGetNumRows(ITable* table);
CORVANE_API int32_t tblGetNumCols(ITable* table);

/* Sets the height that a row has at least. */
CORVANE_API int32_t tblSetRowHeight(ITable* table, int32_t row, float height);

/* Sets the width of a column, at most to that of the table. The table's width follows with extendTable; otherwise the
 * columns beside it give way. A column that is too narrow for its contents is widened when the table is measured. */
CORVANE_API int32_t tblSetColWidth(ITable* table, int32_t column, float width, int32_t extendTable);

/* Which columns change with the width of the table: adjustment of tblSetTableWidth. */
enum {
    PDF_TABLE_WIDTH_ALL = 0,   /* all columns become equally wide */
    PDF_TABLE_WIDTH_FIRST = 1, /* the first column, and the next ones when that isn't enough */
    PDF_TABLE_WIDTH_LAST = 2   /* the last column, and the ones before it when that isn't enough */
};

/* Sets the width of the table. When it shrinks, no column becomes narrower than minColWidth if that is possible. */
CORVANE_API int32_t tblSetTableWidth(ITable* table, float width, int32_t adjustment, float minColWidth);

/* How a cell's text is aligned: tblSetCellTextA. */
enum {
    PDF_CELL_TEXT_LEFT = 0, /* horizontally */
    PDF_CELL_TEXT_CENTER = 1,
    PDF_CELL_TEXT_RIGHT = 2,
    PDF_CELL_TEXT_JUSTIFY = 3,
    PDF_CELL_TEXT_TOP = 0, /* vertically */
    PDF_CELL_TEXT_BOTTOM = 1,
    PDF_CELL_TEXT_MIDDLE = 2
};

/* Put a text into a cell, in place of what it showed. length counts bytes or UTF-16 units; with 0 the cell is empty.
 * The commands of formatted text always count. */
CORVANE_API int32_t tblSetCellTextA(ITable* table, int32_t row, int32_t column, int32_t horzAlign, int32_t vertAlign,
                                    const char* text, uint32_t length);
CORVANE_API int32_t tblSetCellTextW(ITable* table, int32_t row, int32_t column, int32_t horzAlign, int32_t vertAlign,
                                    const char16_t* text, uint32_t length);

/* Set the font of cells, as pdfSetFontA does, its size, and by which name it is found, as in pdfSetFontSelMode. Text is
 * set in Helvetica of 10 units unless something else is said. Leading, spacing, scaling and rise are those that
 * pdfSetLeading and the like have set when the table is measured; they stay in effect until it is changed. */
CORVANE_API int32_t tblSetFontA(ITable* table, int32_t row, int32_t column, const char* name, int32_t style,
                                int32_t embed, int32_t codePage);
CORVANE_API int32_t tblSetFontW(ITable* table, int32_t row, int32_t column, const char16_t* name, int32_t style,
                                int32_t embed, int32_t codePage);
CORVANE_API int32_t tblSetFontSize(ITable* table, int32_t row, int32_t column, float fontSize);
CORVANE_API int32_t tblSetFontSelMode(ITable* table, int32_t row, int32_t column, int32_t mode);

/* How images, templates and tables in cells are aligned; the numbers differ from those for text. Tables know only left,
 * right, and the top and bottom of templates. */
enum {
    PDF_CELL_OBJECT_LEFT = 0, /* horizontally */
    PDF_CELL_OBJECT_RIGHT = 1,
    PDF_CELL_OBJECT_CENTER = 2,
    PDF_CELL_IMAGE_BOTTOM = 0, /* images vertically */
    PDF_CELL_IMAGE_TOP = 1,
    PDF_CELL_IMAGE_MIDDLE = 2,
    PDF_CELL_TEMPLATE_TOP = 0, /* templates vertically */
    PDF_CELL_TEMPLATE_BOTTOM = 1,
    PDF_CELL_TEMPLATE_MIDDLE = 2
};

/* Put an image into a cell, from a file or (Ex) from an image file in memory, which is copied. With foreground it is
 * the content, otherwise the background. The table can have a background too, and a row, where it shows in the columns
 * behind its last cell; that of a column is never drawn. Without a width or height (0) it is fitted to the cell.
 * imageIndex counts the images of a file from 1. The A form replaces everything in the foreground or background, also
 * in the cells of a row or table; the others replace only an image, and stay hidden behind a text that is there. */
CORVANE_API int32_t tblSetCellImageA(ITable* table, int32_t row, int32_t column, int32_t foreground, int32_t horzAlign,
                                     int32_t vertAlign, float width, float height, const char* imagePath,
                                     int32_t imageIndex);
CORVANE_API int32_t tblSetCellImageW(ITable* table, int32_t row, int32_t column, int32_t foreground, int32_t horzAlign,
                                     int32_t vertAlign, float width, float height, const char16_t* imagePath,
                                     int32_t imageIndex);
CORVANE_API int32_t tblSetCellImageEx(ITable* table, int32_t row, int32_t column, int32_t foreground, int32_t horzAlign,
                                      int32_t vertAlign, float width, float height, const void* buffer,
                                      uint32_t bufferSize, int32_t imageIndex);

/* Puts a template into a cell, in the same way as tblSetCellImageEx puts an image. */
CORVANE_API int32_t tblSetCellTemplate(ITable* table, int32_t row, int32_t column, int32_t foreground,
                                       int32_t horzAlign, int32_t vertAlign, int32_t templateHandle, float width,
                                       float height);

/* Puts another table into a cell. It must not be deleted before the table that shows it. Tables are shown up to 100
 * levels deep. */
CORVANE_API int32_t tblSetCellTable(ITable* table, int32_t row, int32_t column, int32_t horzAlign, int32_t vertAlign,
                                    ITable* subTable);

/* Turns the contents of cells by a multiple of 90 degrees. */
CORVANE_API int32_t tblSetCellOrientation(ITable* table, int32_t row, int32_t column, int32_t orientation);

/* Properties of cells, added up: flags of tblSetFlags. */
enum {
    PDF_CELL_FLAG_KEEP = 1,        /* a cell keeps what it shows; tblClearRow spares a row, tblClearContent a column */
    PDF_CELL_FLAG_HEADER = 2,      /* a row that is repeated at the top of every page */
    PDF_CELL_FLAG_SINGLE_LINE = 4, /* text isn't wrapped, and format commands show as they are typed */
    PDF_CELL_FLAG_FIT = 8          /* images and templates without a height are no higher than the row, which then only
                                      grows by the margin, border and padding around them */
};

/* Add properties such as PDF_CELL_FLAG_HEADER. They can't be taken back. */
CORVANE_API int32_t tblSetFlags(ITable* table, int32_t row, int32_t column, uint32_t flags);

/* Colours of a table: colorType of tblSetColor and tblSetColorEx. */
enum {
    PDF_CELL_COLOR_BACKGROUND = 0,
    PDF_CELL_COLOR_BORDER = 1,
    PDF_CELL_COLOR_ROW_LINES = 2,    /* set on rows or the table; elsewhere it does nothing */
    PDF_CELL_COLOR_COLUMN_LINES = 3, /* set on columns or the table; elsewhere it does nothing */
    PDF_CELL_COLOR_IMAGE = 4,        /* does nothing: images in tables are never masks */
    PDF_CELL_COLOR_TEXT = 5
};

/* Set a colour (PDF_CELL_COLOR_...): a packed one of a device colour space, or the components of one of any kind.
 * handle is that of the colour space, -1 for a device colour space. */
CORVANE_API int32_t tblSetColor(ITable* table, int32_t row, int32_t column, int32_t colorType, int32_t colorSpace,
                                uint32_t color);
CORVANE_API int32_t tblSetColorEx(ITable* table, int32_t row, int32_t column, int32_t colorType,
                                  const float* components, int32_t numComponents, int32_t colorSpace, int32_t handle);

/* The space around the contents of a cell: boxType of tblSetBoxProperty. */
enum {
    PDF_CELL_BOX_BORDER = 0, /* the width of the border lines */
    PDF_CELL_BOX_MARGIN = 1, /* outside of the border */
    PDF_CELL_BOX_PADDING = 2 /* between background and content */
};

/* Sets the border widths, margins or paddings of cells. The border of the table is its frame, not that of its cells. */
CORVANE_API int32_t tblSetBoxProperty(ITable* table, int32_t row, int32_t column, int32_t boxType, float left,
                                      float right, float top, float bottom);

/* Sets the widths of the lines between the rows (horz) and between the columns (vert) of a table. */
CORVANE_API int32_t tblSetGridWidth(ITable* table, float horz, float vert);

/* Which contents are removed, at least one of each group added up: flags of tblClearContent, tblClearRow and
 * tblClearColumn. */
enum {
    PDF_TABLE_CLEAR_TEXT = 0x00000001,
    PDF_TABLE_CLEAR_IMAGES = 0x00000002,
    PDF_TABLE_CLEAR_TEMPLATES = 0x00000004,
    PDF_TABLE_CLEAR_TABLES = 0x00000008,
    PDF_TABLE_CLEAR_FOREGROUND = 0x10000000,
    PDF_TABLE_CLEAR_BACKGROUND = 0x20000000
};

/* Remove contents from the table, a row or a column, and let drawing begin again with the first row. Properties stay.
 * The answer has no meaning. */
CORVANE_API int32_t tblClearContent(ITable* table, uint32_t flags);
CORVANE_API int32_t tblClearRow(ITable* table, int32_t row, uint32_t flags);
CORVANE_API int32_t tblClearColumn(ITable* table, int32_t column, uint32_t flags);

/* The size of the whole table, -1 when no page or template is open. */
CORVANE_API float tblGetTableWidth(ITable* table);
CORVANE_API float tblGetTableHeight(ITable* table);

/* Draws the rows that fit into maxHeight, with x and y as the upper left corner, and answers their height, or -1 after
 * an error and 0 when no page or template is open. Call it again on the next page while tblHaveMore answers 1. A row
 * that is higher than maxHeight gets a page of its own and isn't split: what has no room there is lost, which an answer
 * above maxHeight tells. With maxHeight 0 it draws all rows. After an error, and when the document was dropped, no rows
 * are left to draw. */
CORVANE_API float tblDrawTable(ITable* table, float x, float y, float maxHeight);
CORVANE_API int32_t tblHaveMore(ITable* table);

/* Answers the height that the next tblDrawTable with the same maxHeight will draw, or 0 once all rows are drawn,
 * although tblDrawTable would then begin again. nextRow receives the first row that is left for the page after it; it
 * may be null. */
CORVANE_API float tblGetNextHeight(ITable* table, float maxHeight, int32_t* nextRow);

/* The first row of the page drawn last, and the first row that isn't drawn yet. Rows that tblGetNextHeight has chosen
 * count as drawn here and for tblHaveMore. */
CORVANE_API int32_t tblGetFirstRow(ITable* table);
CORVANE_API int32_t tblGetNextRow(ITable* table);

/* The document on which a table is drawn. A table can go on in another one. */
CORVANE_API IPDF* tblGetPDFInstance(ITable* table);
CORVANE_API ITable* tblSetPDFInstance(ITable* table, IPDF* pdf);

/* Clipping polygons
 *
 *     IClipper* clipper = gpcNewGPC();
 *     for (int i = 0; i < 4; ++i) {
 *         gpcAddVertex(clipper, 0, i == 0, first[i].x, first[i].y);
 *         gpcAddVertex(clipper, 1, i == 0, second[i].x, second[i].y);
 *     }
 *     TPolygon overlap;
 *     if (gpcClipPoly(clipper, PDF_POLYGON_INTERSECTION, &overlap) == 0) printf("%d contours\n", overlap.ContourCount);
 *     gpcDeleteGPC(clipper);
 */

/* A clipper holds two polygons, each of any number of closed contours, and combines them. These functions answer 0, or
 * a negative error code. */

/* Creates an empty clipper. */
CORVANE_API IClipper* gpcNewGPC(void);

/* Deletes a clipper with its polygons. */
CORVANE_API void gpcDeleteGPC(IClipper* clipper);

/* Empties the clipper for new polygons. */
CORVANE_API void gpcReset(IClipper* clipper);

/* Adds a vertex to a polygon: 0 the first, 1 the second. With newContour it begins a further contour. Fails for
 * a coordinate that is no number or beyond 1e100. */
CORVANE_API int32_t gpcAddVertex(IClipper* clipper, int32_t polygon, int32_t newContour, double x, double y);

typedef struct TPolygonVertex {
    double x, y;
} TPolygonVertex;

typedef struct TPolygonContour {
    int32_t VertexCount;
    const TPolygonVertex* Vertices;
} TPolygonContour;

typedef struct TPolygon {
    int32_t ContourCount;
    const TPolygonContour* Contours;
} TPolygon;

/* What is left of the two polygons: operation of gpcClipPoly. */
enum {
    PDF_POLYGON_DIFFERENCE = 0, /* the first without the second */
    PDF_POLYGON_INTERSECTION = 1,
    PDF_POLYGON_XOR = 2, /* what belongs to only one of them */
    PDF_POLYGON_UNION = 3
};

/* Combines the two polygons, whose insides follow the even-odd rule. The contours of the result run counter-clockwise,
 * those of its holes clockwise. It is valid until the clipper is used again. */
CORVANE_API int32_t gpcClipPoly(IClipper* clipper, int32_t operation, TPolygon* result);

/* Text conversions
 *
 *     const char16_t* price = pdfConvToUnicode(pdf, "12 \x80", PDF_CP_1252); // the last byte is the euro sign
 *     const char32_t* characters = pdfUTF16ToUTF32(pdf, price);
 */

/* Turns 8-bit text of a code page into UTF-16; null for an empty text or an unknown code page. */
CORVANE_API const char16_t* pdfConvToUnicode(IPDF* pdf, const char* text, int32_t codePage);

/* Convert between UTF-16 and UTF-32. The Ex forms take the length of the text in *length and hand back that of the
 * result. Half a surrogate pair at the end is dropped. Null when they fail; UTF-32 is valid until the next such
 * call. */
CORVANE_API const char32_t* pdfUTF16ToUTF32(IPDF* pdf, const char16_t* text);
CORVANE_API const char32_t* pdfUTF16ToUTF32Ex(IPDF* pdf, const char16_t* text, uint32_t* length);
CORVANE_API const char16_t* pdfUTF32ToUTF16(IPDF* pdf, const char32_t* text);
CORVANE_API const char16_t* pdfUTF32ToUTF16Ex(IPDF* pdf, const char32_t* text, uint32_t* length);

/* Frees the texts that were converted for the caller. */
CORVANE_API int32_t pdfFreeUniBuf(IPDF* pdf);

/* The length of a text in bytes or UTF-16 units; 0 for null. */
CORVANE_API int32_t pdfStrLenA(const char* text);
CORVANE_API int32_t pdfStrLenW(const char16_t* text);

/* Without a use on this platform */

/* Put a metafile on the open page. This build has no converter for metafiles: all of them fail. view is the part of
 * the metafile to show, null for all of it. */
CORVANE_API int32_t pdfInsertMetafile(IPDF* pdf, double x, double y, double width, double height, const char* path);
CORVANE_API int32_t pdfInsertMetafileA(IPDF* pdf, double x, double y, double width, double height, const char* path);
CORVANE_API int32_t pdfInsertMetafileW(IPDF* pdf, double x, double y, double width, double height,
                                       const char16_t* path);
CORVANE_API int32_t pdfInsertMetafileEx(IPDF* pdf, double x, double y, double width, double height, const void* buffer,
                                        uint32_t bufferSize);
CORVANE_API int32_t pdfInsertMetafileExt(IPDF* pdf, double x, double y, double width, double height, const char* path,
                                         const TRect* view);
CORVANE_API int32_t pdfInsertMetafileExtA(IPDF* pdf, double x, double y, double width, double height, const char* path,
                                          const TRect* view);
CORVANE_API int32_t pdfInsertMetafileExtW(IPDF* pdf, double x, double y, double width, double height,
                                          const char16_t* path, const TRect* view);
CORVANE_API int32_t pdfInsertMetafileExtEx(IPDF* pdf, double x, double y, double width, double height,
                                           const void* buffer, uint32_t bufferSize, const TRect* view);
CORVANE_API int32_t pdfInsertMetafileFromHandle(IPDF* pdf, double x, double y, double width, double height,
                                                const void* metafile);
CORVANE_API int32_t pdfInsertMetafileFromHandleEx(IPDF* pdf, double x, double y, double width, double height,
                                                  const void* metafile, const TRect* view);

/* Tell the logical size of a metafile. This build has no converter for metafiles: all of them fail. */
CORVANE_API int32_t pdfGetLogMetafileSize(IPDF* pdf, const char* path, TRect* size);
CORVANE_API int32_t pdfGetLogMetafileSizeA(IPDF* pdf, const char* path, TRect* size);
CORVANE_API int32_t pdfGetLogMetafileSizeW(IPDF* pdf, const char16_t* path, TRect* size);
CORVANE_API int32_t pdfGetLogMetafileSizeEx(IPDF* pdf, const void* buffer, uint32_t bufferSize, TRect* size);

/* Converts a print-spool file of metafiles into pages. This build has no converter for metafiles: both fail. */
CORVANE_API int32_t pdfConvertEMFSpoolA(IPDF* pdf, const char* spoolFile, int32_t flags);
CORVANE_API int32_t pdfConvertEMFSpoolW(IPDF* pdf, const char16_t* spoolFile, int32_t flags);

/* Settings for metafiles, which are kept and read back but change nothing: flags of the conversion, the size of a
 * metafile that tells none, the resolution of its frame (not 0), the distance of pattern lines (above 1) and the
 * resolution of WMF files (2000 to 3000). */
CORVANE_API int32_t pdfSetMetaConvFlags(IPDF* pdf, int32_t flags);
CORVANE_API int32_t pdfGetMetaConvFlags(IPDF* pdf);
CORVANE_API int32_t pdfSetWMFDefExtent(IPDF* pdf, int32_t width, int32_t height);
CORVANE_API int32_t pdfGetWMFDefExtent(IPDF* pdf, int32_t* width, int32_t* height);
CORVANE_API int32_t pdfSetEMFFrameDPI(IPDF* pdf, int32_t resolutionX, int32_t resolutionY);
CORVANE_API int32_t pdfSetEMFPatternDistance(IPDF* pdf, double distance);
CORVANE_API double pdfGetEMFPatternDistance(IPDF* pdf);
CORVANE_API int32_t pdfSetWMFPixelPerInch(IPDF* pdf, int32_t resolution);
CORVANE_API int32_t pdfGetWMFPixelPerInch(IPDF* pdf);

/* Creates a rasterizer for a device context of the window system. Always answers null. */
CORVANE_API IRasterizer* rasCreateRasterizerEx(IPDF* pdf, void* deviceContext, int32_t width, int32_t height,
                                               int32_t pixelFormat);

/* Belong to bitmaps of the window system. They do nothing and answer 0. */
CORVANE_API int32_t rasResizeBitmap(IRasterizer* rasterizer, void* deviceContext, int32_t width, int32_t height);
CORVANE_API int32_t rasRedraw(IRasterizer* rasterizer, void* deviceContext);

/* Renders a page as pdfRenderPage does. There are no windows to draw in: deviceContext and window aren't used. */
CORVANE_API int32_t pdfRenderPageEx(IPDF* pdf, void* deviceContext, void* window, IPage* page, IRasterizer* rasterizer,
                                    TRasterParams* params);

/* For other languages and old programs */

/* For languages without pointers: copy length bytes and answer length, or store a pointer where target points. */
CORVANE_API uint32_t pdfCopyMem(const void* source, void* dest, uint32_t length);
CORVANE_API int32_t pdfCopyPtr(const void* pointer, const void** target);

/* Do nothing and answer 0. They are kept for programs that still call them. */
CORVANE_API int32_t pdfDebugPDFFile(IPDF* pdf);
CORVANE_API int32_t pdfGetAllocCount(IPDF* pdf);
CORVANE_API int32_t pdfGetDenyCount(IPDF* pdf);
CORVANE_API int32_t pdfGetDenyAllocAt(IPDF* pdf);
CORVANE_API int32_t pdfSetDenyAllocAt(IPDF* pdf, int32_t value);

#ifdef __cplusplus
}
#endif

#endif
