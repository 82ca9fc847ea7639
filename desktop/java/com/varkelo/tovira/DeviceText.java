package com.varkelo.tovira;

import android.graphics.Bitmap;
import java.awt.Font;
import java.awt.FontMetrics;
import java.awt.Graphics2D;
import java.awt.RenderingHints;
import java.awt.font.TextAttribute;
import java.awt.image.BufferedImage;
import java.util.Map;

/** Measures and draws text in the fonts of this machine. */
final class DeviceText {
    private static final int ITALIC = 1;
    private static final int BOLD = 2;
    private static final int UNDERLINED = 4;

    private final Graphics2D scratch = graphicsOf(new BufferedImage(1, 1, BufferedImage.TYPE_INT_ARGB));
    private Font font = scratch.getFont();
    private Bitmap bitmap = Bitmap.createBitmap(1, 1);

    void chooseFont(int size, int style) {
        int javaStyle = ((style & BOLD) != 0 ? Font.BOLD : 0) | ((style & ITALIC) != 0 ? Font.ITALIC : 0);
        font = new Font(Font.SANS_SERIF, javaStyle, size);
        if ((style & UNDERLINED) != 0) {
            font = font.deriveFont(Map.of(TextAttribute.UNDERLINE, TextAttribute.UNDERLINE_ON));
        }
    }

    /** The number of characters that fit into the limit, their width and their height. */
    int[] measure(String text, int limit) {
        FontMetrics metrics = scratch.getFontMetrics(font);
        int fitting = 0;
        int width = 0;
        while (fitting < text.length()) {
            int character = text.codePointAt(fitting);
            int widthWithCharacter = width + metrics.charWidth(character);
            if (widthWithCharacter > limit) break;
            width = widthWithCharacter;
            fitting += Character.charCount(character);
        }
        return new int[] {fitting, width, metrics.getHeight()};
    }

    /** A bitmap at least this large, with the text in its upper left corner. It is used again and again. */
    Bitmap draw(String text, int width, int height) {
        BufferedImage image = new BufferedImage(width, height, BufferedImage.TYPE_INT_ARGB);
        Graphics2D graphics = graphicsOf(image);
        graphics.setFont(font);
        graphics.drawString(text, 0, graphics.getFontMetrics().getAscent());
        graphics.dispose();

        if (bitmap.getWidth() < width || bitmap.getHeight() < height) {
            bitmap = Bitmap.createBitmap(
                    Math.max(width, bitmap.getWidth()), Math.max(height, bitmap.getHeight()));
        }
        int[] pixels = image.getRGB(0, 0, width, height, null, 0, width);
        bitmap.setPixels(pixels, 0, width, 0, 0, width, height);
        return bitmap;
    }

    static Graphics2D graphicsOf(BufferedImage image) {
        Graphics2D graphics = image.createGraphics();
        graphics.setRenderingHint(
                RenderingHints.KEY_TEXT_ANTIALIASING, RenderingHints.VALUE_TEXT_ANTIALIAS_ON);
        return graphics;
    }
}
