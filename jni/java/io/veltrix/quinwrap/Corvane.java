package io.veltrix.quinwrap;

import android.graphics.Bitmap;
import java.util.List;

/**
 * Opens, renders and builds PDF files.
 *
 * <pre>
 * long pdf = Corvane.CreateInstance();
 * int[] size = new int[2];
 * if (Corvane.OpenPDFFile(pdf, "in.pdf", 0, null) > 0 &amp;&amp; Corvane.PrepareForRender(pdf, 1, 2, 1, 600, 800, 0, size)) {
 *     Bitmap bitmap = ...; // of size[0] by size[1] pixels
 *     Corvane.RenderPage(pdf, 1, 0, 0, 1, 2, bitmap);
 * }
 * Corvane.DeleteInstance(pdf);
 * </pre>
 *
 * To change a file, call OpenPDFFile, OpenOutputFile and ImportPDFFile, edit its pages, and end with CloseFile.
 * A file of which a page was prepared for rendering must be opened again before that.
 *
 * <p>Pages count from 1. Numbers named PDF_... are the constants of corvane.h. Why a method failed stands in the log,
 * under the tag "corvane"; the same kind of error stands there again only after a different one or in a new document.
 * Only Abort may be called while another thread works with the same instance.
 */
public final class Corvane {
    static {
        System.loadLibrary("corvane");
    }

    private Corvane() {}

    /** Answers the handle of a new instance, or 0. */
    public static native long CreateInstance();

    /** Deletes an instance with its document. */
    public static native void DeleteInstance(long pdf);

    /** Stops the page that is being rendered, and all others until the next PrepareForRender. */
    public static native void Abort(long pdf);

    /**
     * Drops the document, opens a file for a new one in memory, and answers the number of its pages or a negative code.
     * The password may be null; its kind is 0 for the one that opens the file and 1 for the owner's.
     */
    public static native int OpenPDFFile(long pdf, String path, int passwordKind, String password);

    /**
     * Brings a page of the open file into the document, and puts its width and height in pixels into size. The mode is
     * one of PDF_FIT_...: 0, 1 and 2 fit it to the width, the height or the whole of the frame, and 3 takes the scale. A
     * negative side of the frame is that of new pages. The flags are those of rasCalcPagePixelSize.
     */
    public static native boolean PrepareForRender(
            long pdf, int page, int mode, float scale, int frameWidth, int frameHeight, int flags, int[] size);

    /**
     * Renders a prepared page into a bitmap of the format RGBA_8888, opaque on white. It is fitted to the bitmap as the
     * mode says, scaled, and moved by x and y pixels, but never turned, whatever the flags of PrepareForRender said.
     */
    public static native boolean RenderPage(long pdf, int page, int x, int y, float scale, int mode, Bitmap bitmap);

    /** The width of the open page in whole units of 1/72 inch; while none is open, that of new pages. */
    public static native int GetPageWidth(long pdf);

    /** The same for the height. */
    public static native int GetPageHeight(long pdf);

    /** Begins an empty document, in memory when the path is null. */
    public static native boolean CreateNewPdf(long pdf, String path);

    /** Says into which file CloseFile is to write a document that is in memory. */
    public static native boolean OpenOutputFile(long pdf, String path);

    /** Sets the author (0), the title (5) or another of PDF_INFO_... */
    public static native boolean SetDocInfo(long pdf, int key, String value);

    /** Adds a page and opens it. */
    public static native boolean Append(long pdf);

    /** Opens a page of the document; one of the open file must have been imported or prepared. */
    public static native boolean EditPage(long pdf, int page);

    /** Ends the open page. */
    public static native boolean EndPage(long pdf);

    /** Writes the document. */
    public static native boolean CloseFile(long pdf);

    /** Sets a box of the open page: its size (4), its visible part (2) or another of PDF_BOX_... */
    public static native boolean SetBBox(long pdf, int box, double x1, double y1, double x2, double y2);

    /** Transforms the coordinates of what is drawn next. */
    public static native boolean SetMatrix(long pdf, double a, double b, double c, double d, double e, double f);

    /** Remembers the graphics state, to which the coordinates belong. */
    public static native boolean SaveGraphicsState(long pdf);

    /** Goes back to the state that was remembered last. */
    public static native boolean RestoreGraphicsState(long pdf);

    /** Draws an image file on the open page, with its lower left corner at x and y. */
    public static native boolean InsertImageEx(long pdf, double x, double y, double width, double height, String path);

    /** Puts a note on the open page and answers its handle or a negative code. The rectangle is that of its window. */
    public static native int TextAnnot(long pdf, double x, double y, double width, double height, String author,
            String text, int icon, boolean open);

    /** Adds the kind of every annotation of the document to the list, and answers that. A note's window is one too. */
    public static native Object GetAnnotations(long pdf, List<? super AnnotationType> list);

    /** Brings all pages of the open file into the document, the first as that page, scaled by these factors. */
    public static native boolean ImportPDFFile(long pdf, int firstPage, double scaleX, double scaleY);

    /** Closes the open file and answers 1, or 0 when there is none. What was imported stays. */
    public static native int CloseImportFile(long pdf);

    /**
     * Writes the text of each page of the source invisibly onto the same page of the destination, so that a scan can be
     * searched. Both must have imported as many pages. The font is looked for in the folder and those below it. Turned
     * text is laid flat, so that its words are found beside their place.
     */
    public static native boolean CopyText(long source, long destination, String fontFolder, String fontName);
}
