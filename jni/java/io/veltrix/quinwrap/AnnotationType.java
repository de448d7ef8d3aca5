package io.veltrix.quinwrap;

/** The kinds of annotation that {@link Corvane#GetAnnotations} tells apart. */
public enum AnnotationType {
    FREE_TEXT,
    TEXT,
    UNKNOWN;

    /** The kind of a name as PDF files have it. The library calls this. */
    public static AnnotationType selectForString(String name) {
        if ("FreeText".equals(name)) return FREE_TEXT;
        return "Text".equals(name) ? TEXT : UNKNOWN;
    }
}
