package com.varkelo.tovira;

import java.awt.Color;
import java.awt.Font;
import java.awt.Graphics2D;
import java.awt.image.BufferedImage;
import java.io.IOException;
import java.nio.file.Files;
import java.nio.file.Path;
import javax.imageio.ImageIO;

/** What movies load from "memmovie://" addresses, as the files of a folder. A missing file is no picture. */
record Pictures(Path folder) {
    private static final Font LABEL_FONT = new Font(Font.SANS_SERIF, Font.PLAIN, 15);
    private static final int LABEL_HEIGHT = 24;
    private static final int LABEL_BASELINE = 17;

    BufferedImage picture(int number) {
        return read(number + ".png");
    }

    BufferedImage icon(int number) {
        return read("icon-" + number + ".png");
    }

    /** The text of "icon-N.txt", or the number, in white over a shadow. */
    BufferedImage label(int number, int width) {
        String text = textOf(number);
        BufferedImage label = new BufferedImage(width, LABEL_HEIGHT, BufferedImage.TYPE_INT_ARGB);
        Graphics2D graphics = DeviceText.graphicsOf(label);
        graphics.setFont(LABEL_FONT);
        int x = Math.max(0, (width - graphics.getFontMetrics().stringWidth(text)) / 2);
        graphics.setColor(new Color(0, 0, 0, 160));
        graphics.drawString(text, x + 1, LABEL_BASELINE + 1);
        graphics.setColor(Color.WHITE);
        graphics.drawString(text, x, LABEL_BASELINE);
        graphics.dispose();
        return label;
    }

    static int[] pixelsOf(BufferedImage image) {
        return image.getRGB(0, 0, image.getWidth(), image.getHeight(), null, 0, image.getWidth());
    }

    private BufferedImage read(String name) {
        try {
            return ImageIO.read(folder.resolve(name).toFile());
        } catch (IOException noPicture) {
            return null;
        }
    }

    private String textOf(int number) {
        try {
            return Files.readString(folder.resolve("icon-" + number + ".txt")).strip();
        } catch (IOException noText) {
            return "Icon " + number;
        }
    }
}
