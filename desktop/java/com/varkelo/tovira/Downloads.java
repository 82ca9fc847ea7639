package com.varkelo.tovira;

import java.io.IOException;
import java.net.URI;
import java.net.http.HttpClient;
import java.net.http.HttpRequest;
import java.net.http.HttpResponse;
import java.nio.charset.StandardCharsets;
import java.nio.file.Files;
import java.nio.file.LinkOption;
import java.nio.file.Path;
import java.nio.file.StandardCopyOption;
import java.util.concurrent.ExecutionException;
import java.util.concurrent.Future;
import java.util.concurrent.TimeUnit;
import java.util.concurrent.TimeoutException;

/**
 * Fetches what movies load over HTTP. The engine looks only at the file afterwards: it must be whole,
 * or not there at all.
 */
final class Downloads {
    private static final int PATIENCE = 5; // seconds, for a whole download: touches wait for it, and so does the end
    private static final String URI_MARKS = "-._~:/?@!$&'()*+,;=";

    /** Made with the first download, since it brings threads of its own. */
    private static HttpClient client;

    private Downloads() {}

    /** True when the file is at the path. Otherwise one line has told why not. */
    static boolean fetch(String url, String path) {
        try {
            if (path.endsWith("/")) throw new IOException("it names no file");
            // The engine may have changed the working folder, which Java does not notice.
            fetch(uriOf(url), Path.of("/proc/self/cwd").toRealPath().resolve(path));
            return true;
        } catch (IOException | ExecutionException | TimeoutException | IllegalArgumentException e) {
            Throwable reason = e instanceof ExecutionException ? e.getCause() : e;
            System.err.println("Unable to download " + url + ": " + reason);
        } catch (InterruptedException e) {
            Thread.currentThread().interrupt();
        }
        return false;
    }

    private static void fetch(URI uri, Path file)
            throws IOException, ExecutionException, TimeoutException, InterruptedException {
        if (Files.isDirectory(file, LinkOption.NOFOLLOW_LINKS)) throw new IOException(file + " is a folder");
        Files.deleteIfExists(file);
        Path part = Files.createTempFile(Files.createDirectories(file.getParent()), ".part", null);
        try {
            int status = transfer(uri, part);
            if (status / 100 != 2) throw new IOException("status " + status);
            Files.move(part, file, StandardCopyOption.ATOMIC_MOVE);
        } finally {
            Files.deleteIfExists(part);
        }
    }

    private static int transfer(URI uri, Path file)
            throws ExecutionException, TimeoutException, InterruptedException {
        if (client == null) {
            client = HttpClient.newBuilder().followRedirects(HttpClient.Redirect.NORMAL).build();
        }
        Future<HttpResponse<Path>> answer =
                client.sendAsync(HttpRequest.newBuilder(uri).build(), HttpResponse.BodyHandlers.ofFile(file));
        try {
            return answer.get(PATIENCE, TimeUnit.SECONDS).statusCode();
        } finally {
            answer.cancel(true);
        }
    }

    /** Without its fragment, and with all escaped that {@link URI} refuses. Escapes stay as they are. */
    private static URI uriOf(String url) {
        byte[] bytes = url.split("#", 2)[0].getBytes(StandardCharsets.UTF_8);
        StringBuilder text = new StringBuilder();
        for (int i = 0; i < bytes.length; ++i) {
            int character = bytes[i] & 0xFF;
            boolean isEscape = character == '%' && isHexDigit(bytes, i + 1) && isHexDigit(bytes, i + 2);
            boolean isPlain = character < 0x80
                    && (Character.isLetterOrDigit(character) || URI_MARKS.indexOf(character) >= 0);
            text.append(isEscape || isPlain ? Character.toString(character) : "%%%02X".formatted(character));
        }
        return URI.create(text.toString());
    }

    private static boolean isHexDigit(byte[] bytes, int place) {
        return place < bytes.length && Character.digit(bytes[place], 16) >= 0;
    }
}
