package android.graphics;

import java.nio.ByteBuffer;

/** Stands in for Android's class of this name on other systems: rows of red, green, blue and alpha bytes, from the top. */
public final class Bitmap {
    public static final int RGBA_8888 = 1;

    public int width;
    public int height;
    /** The bytes of a row. */
    public int stride;
    public int format = RGBA_8888;
    /** A direct buffer. */
    public ByteBuffer pixels;

    public Bitmap(int width, int height) {
        this.width = width;
        this.height = height;
        stride = Math.multiplyExact(width, 4);
        pixels = ByteBuffer.allocateDirect(Math.multiplyExact(stride, height));
    }
}
