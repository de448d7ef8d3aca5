import static io.veltrix.quinwrap.Corvane.*;

import android.graphics.Bitmap;
import io.veltrix.quinwrap.AnnotationType;
import java.awt.image.BufferedImage;
import java.io.File;
import java.nio.ByteBuffer;
import java.nio.charset.StandardCharsets;
import java.nio.file.Files;
import java.nio.file.Path;
import java.util.ArrayList;
import java.util.List;
import javax.imageio.ImageIO;

/** Calls every native method in the current folder, and looks at the results with other programs. */
public class CorvaneTest {
    static final String FONTS = "/usr/share/fonts/truetype/dejavu";
    static final int FIT_FRAME = 2;

    public static void main(String[] arguments) throws Exception {
        build();
        render();
        refuse();
        abort();
        rewrite();
        keepImages();
        copyText();
        takeNoInstance();
        giveMemoryBack();
        System.out.println("All is well.");
    }

    static void build() throws Exception {
        BufferedImage red = new BufferedImage(4, 2, BufferedImage.TYPE_INT_RGB);
        for (int i = 0; i < 8; i++) red.setRGB(i % 4, i / 4, 0xFF0000);
        ImageIO.write(red, "png", new File("red.png"));

        long pdf = CreateInstance();
        assert CreateNewPdf(pdf, "a.pdf") && SetDocInfo(pdf, 5, "\u00C4rger \u00FCber \u20AC \uD83D\uDE00");
        assert Append(pdf) && SetBBox(pdf, 4, 0, 0, 400, 300);
        assert SaveGraphicsState(pdf) && SetMatrix(pdf, 1, 0, 0, 1, 10, 20);
        assert InsertImageEx(pdf, 0, 0, 100, 50, "red.png") && RestoreGraphicsState(pdf);
        assert !InsertImageEx(pdf, 0, 0, 100, 50, null);
        assert TextAnnot(pdf, 50, 200, 100, 60, "Ich", "Gr\u00FC\u00DFe", 5, true) >= 0;
        List<AnnotationType> types = new ArrayList<>();
        assert GetAnnotations(pdf, types) == types && types.equals(List.of(AnnotationType.TEXT, AnnotationType.UNKNOWN));
        for (int i = 0; i < 100; i++) assert TextAnnot(pdf, 300, 200, 50, 50, null, null, 5, false) >= 0;
        assert ((List<?>) GetAnnotations(pdf, types)).size() == 204;
        try {
            GetAnnotations(pdf, List.of());
            assert false;
        } catch (UnsupportedOperationException expected) {
        }
        assert EndPage(pdf) && CloseFile(pdf);
        DeleteInstance(pdf);

        run("qpdf --check a.pdf");
        String info = run("pdfinfo a.pdf");
        assert info.contains("\u00C4rger \u00FCber \u20AC \uD83D\uDE00") && info.contains("400 x 300") : info;
        BufferedImage page = picture("a.pdf", "-r 72");
        assert page.getRGB(10, 279) == 0xFFFF0000 && page.getRGB(109, 230) == 0xFFFF0000;
        assert page.getRGB(8, 279) == -1 && page.getRGB(112, 230) == -1 && page.getRGB(50, 228) == -1;
    }

    static void render() throws Exception {
        write("text.pdf", "1 0 0 rg 20 20 100 60 re f 0 g BT /F 24 Tf 20 200 Td [(Plain) -280 (wor) 10 (ds)] TJ ET",
                "BT /F 12 Tf 1 0 0 -1 20 100 Tm (upside) Tj ET");
        long pdf = CreateInstance();
        assert OpenPDFFile(pdf, "text.pdf", 0, null) == 2;
        int[] size = new int[2];
        for (int width : new int[] {600, 300}) {
            assert PrepareForRender(pdf, 1, FIT_FRAME, 1, width, 800, 0, size) && size[0] == width;
            Bitmap bitmap = new Bitmap(size[0], size[1]);
            assert RenderPage(pdf, 1, 0, 0, 1, FIT_FRAME, bitmap);
            BufferedImage expected = picture("text.pdf", "-scale-to-x " + size[0] + " -scale-to-y " + size[1]);
            long difference = 0;
            for (int i = 0; i < size[0] * size[1]; i++) {
                int rgba = bitmap.pixels.getInt(4 * i);
                int rgb = expected.getRGB(i % size[0], i / size[0]);
                assert (rgba & 255) == 255;
                for (int shift = 0; shift < 24; shift += 8)
                    difference += Math.abs((rgba >> shift + 8 & 255) - (rgb >> shift & 255));
            }
            assert difference < 3L * size[0] * size[1] : difference;
        }
        DeleteInstance(pdf);
    }

    static void refuse() throws Exception {
        long pdf = CreateInstance();
        assert OpenPDFFile(pdf, "missing.pdf", 0, null) < 0 && OpenPDFFile(pdf, null, 0, null) < 0;
        run("qpdf --encrypt secret owner 128 --use-aes=y -- text.pdf locked.pdf");
        assert OpenPDFFile(pdf, "locked.pdf", 0, "guess") < 0 && OpenPDFFile(pdf, "locked.pdf", 0, "secret") == 2;

        Bitmap bitmap = new Bitmap(40, 30);
        for (int page : new int[] {0, 3}) assert !prepare(pdf, page) && !RenderPage(pdf, page, 0, 0, 1, 2, bitmap);
        assert !PrepareForRender(pdf, 2, 2, 1, 40, 30, 0, new int[1]) && !PrepareForRender(pdf, 2, 2, 1, 40, 30, 0, null);
        assert !RenderPage(pdf, 1, 0, 0, 1, 2, bitmap) && RenderPage(pdf, 2, 0, 0, 1, 2, bitmap);
        assert !RenderPage(pdf, 2, 0, 0, 1, 2, null);
        bitmap.format = 4;
        assert !RenderPage(pdf, 2, 0, 0, 1, 2, bitmap);
        bitmap.format = Bitmap.RGBA_8888;
        bitmap.pixels = ByteBuffer.allocateDirect(40 * 30 * 4 - 1);
        assert !RenderPage(pdf, 2, 0, 0, 1, 2, bitmap);
        DeleteInstance(pdf);
    }

    static void abort() throws Exception {
        write("heavy.pdf", "0 0 m 800 0 -400 300 400 300 c 400 0 0 600 0 0 c f\n".repeat(200_000), "");
        long pdf = CreateInstance();
        assert OpenPDFFile(pdf, "heavy.pdf", 0, null) == 2 && prepare(pdf, 1);
        Bitmap bitmap = new Bitmap(2000, 1500);
        Thread renderer = new Thread(() -> isRendered = RenderPage(pdf, 1, 0, 0, 1, FIT_FRAME, bitmap));
        renderer.start();
        Thread.sleep(300);
        Abort(pdf);
        renderer.join(10_000);
        assert !renderer.isAlive() && !isRendered;
        assert prepare(pdf, 2) && RenderPage(pdf, 2, 0, 0, 1, FIT_FRAME, bitmap);
        DeleteInstance(pdf);
    }

    static volatile boolean isRendered = true;

    static void rewrite() throws Exception {
        long pdf = open("text.pdf", "b.pdf");
        assert EditPage(pdf, 2) && GetPageWidth(pdf) == 400 && GetPageHeight(pdf) == 300;
        assert InsertImageEx(pdf, 0, 0, 100, 50, "red.png") && EndPage(pdf);
        assert prepare(pdf, 1) && CloseImportFile(pdf) == 1 && CloseFile(pdf);
        assert !RenderPage(pdf, 1, 0, 0, 1, FIT_FRAME, new Bitmap(40, 30)) && !prepare(pdf, 1);
        assert !ImportPDFFile(pdf, 1, 1, 1);
        // A page that can't be had leaves no empty ones behind.
        assert OpenPDFFile(pdf, "text.pdf", 0, null) == 2 && OpenOutputFile(pdf, "e.pdf") && prepare(pdf, 1);
        assert CloseImportFile(pdf) == 1 && !prepare(pdf, 2) && CloseFile(pdf);
        assert run("pdfinfo e.pdf").matches("(?s).*Pages: +1\\s.*");
        DeleteInstance(pdf);
        assert run("pdftotext b.pdf -").equals(run("pdftotext text.pdf -"));
        assert run("pdfimages -list b.pdf").lines().count() == 3;
    }

    /** Images finer than 150 pixels per inch, in the first document of an instance and in later ones. */
    static void keepImages() throws Exception {
        ImageIO.write(new BufferedImage(400, 200, BufferedImage.TYPE_INT_RGB), "jpg", new File("fine.jpg"));
        long pdf = CreateInstance();
        for (int i = 0; i < 3; i++) {
            assert i < 2 ? CreateNewPdf(pdf, "e.pdf") : OpenPDFFile(pdf, "a.pdf", 0, null) > 0 && OpenOutputFile(pdf, "e.pdf");
            assert Append(pdf) && InsertImageEx(pdf, 0, 0, 40, 20, "fine.jpg") && EndPage(pdf) && CloseFile(pdf);
            assert run("pdfimages -list e.pdf").matches("(?s).* 400 +200 .*jpeg.*") : i;
        }
        DeleteInstance(pdf);
    }

    // The second round reads the first one's result, whose font has codes of two bytes.
    static void copyText() throws Exception {
        write("scan.pdf", "0.5 g 10 10 200 200 re f", "");
        for (String[] files : new String[][] {{"text.pdf", "c.pdf"}, {"c.pdf", "d.pdf"}}) {
            long source = open(files[0], null);
            long destination = open("scan.pdf", files[1]);
            assert !CopyText(source, destination, FONTS, "No such font");
            assert CopyText(source, destination, FONTS, "DejaVu Sans") && CloseFile(destination);
            assert OpenPDFFile(destination, "a.pdf", 0, null) == 1 && !CopyText(source, destination, FONTS, "DejaVu Sans");
            DeleteInstance(source);
            DeleteInstance(destination);
            String words = run("pdftotext " + files[1] + " -").replaceAll("\\s+", " ").trim();
            assert words.equals("Plain words upside") : words;
            assert run("pdftoppm -r 30 " + files[1] + " | cksum").equals(run("pdftoppm -r 30 scan.pdf | cksum"));
        }
    }

    static void takeNoInstance() {
        Abort(0);
        DeleteInstance(0);
        assert OpenPDFFile(0, "a.pdf", 0, null) == -1 && GetAnnotations(0, null) == null;
        assert (GetPageWidth(0) | GetPageHeight(0) | CloseImportFile(0) | TextAnnot(0, 0, 0, 1, 1, "", "", 0, true)) == 0;
        assert !(prepare(0, 1) | RenderPage(0, 1, 0, 0, 1, 0, null) | CreateNewPdf(0, null) | OpenOutputFile(0, null)
                | SetDocInfo(0, 5, null) | Append(0) | EditPage(0, 1) | EndPage(0) | CloseFile(0)
                | SetBBox(0, 4, 0, 0, 1, 1) | SetMatrix(0, 1, 0, 0, 1, 0, 0) | SaveGraphicsState(0)
                | RestoreGraphicsState(0) | InsertImageEx(0, 0, 0, 1, 1, null) | ImportPDFFile(0, 1, 1, 1)
                | CopyText(0, 0, null, null));
    }

    static void giveMemoryBack() throws Exception {
        Bitmap bitmap = new Bitmap(400, 300);
        long before = 0;
        for (int i = 0; i < 250; i++) {
            if (i == 50) before = residentPages();
            long pdf = CreateInstance();
            assert OpenPDFFile(pdf, "text.pdf", 0, null) == 2 && prepare(pdf, 1);
            assert RenderPage(pdf, 1, 0, 0, 1, FIT_FRAME, bitmap);
            DeleteInstance(pdf);
        }
        assert residentPages() - before < 2500 : "grown by " + (residentPages() - before) + " pages";
    }

    static long residentPages() throws Exception {
        return Long.parseLong(Files.readAllLines(Path.of("/proc/self/statm")).get(0).split(" ")[1]);
    }

    static boolean prepare(long pdf, int page) {
        return PrepareForRender(pdf, page, FIT_FRAME, 1, -1, -1, 0, new int[2]);
    }

    static long open(String in, String out) {
        long pdf = CreateInstance();
        assert OpenPDFFile(pdf, in, 0, null) > 0 && (out == null || OpenOutputFile(pdf, out));
        assert ImportPDFFile(pdf, 1, 1, 1);
        return pdf;
    }

    /** A file of two pages with these contents. */
    static void write(String path, String first, String second) throws Exception {
        String page = "<</Type/Page/Parent 2 0 R/MediaBox[0 0 400 300]/Resources<</Font<</F 7 0 R>>>>/Contents %d 0 R>>";
        String stream = "<</Length %d>>\nstream\n%s\nendstream";
        String[] objects = {"<</Type/Catalog/Pages 2 0 R>>", "<</Type/Pages/Count 2/Kids[3 0 R 4 0 R]>>",
            page.formatted(5), page.formatted(6), stream.formatted(first.length(), first),
            stream.formatted(second.length(), second), "<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>"};
        StringBuilder file = new StringBuilder("%PDF-1.4\n");
        StringBuilder table = new StringBuilder("xref\n0 8\n0000000000 65535 f \n");
        for (int i = 0; i < objects.length; i++) {
            table.append("%010d 00000 n \n".formatted(file.length()));
            file.append(i + 1).append(" 0 obj\n").append(objects[i]).append("\nendobj\n");
        }
        table.append("trailer\n<</Size 8/Root 1 0 R>>\nstartxref\n").append(file.length()).append("\n%%EOF\n");
        Files.writeString(Path.of(path), file.append(table));
    }

    static BufferedImage picture(String path, String options) throws Exception {
        run("pdftoppm -png -singlefile " + options + " " + path + " picture");
        return ImageIO.read(new File("picture.png"));
    }

    static String run(String command) throws Exception {
        Process process = new ProcessBuilder("sh", "-c", command).redirectErrorStream(true).start();
        String output = new String(process.getInputStream().readAllBytes(), StandardCharsets.UTF_8);
        assert process.waitFor() == 0 : command + ": " + output;
        return output;
    }
}
