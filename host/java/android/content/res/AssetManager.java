package android.content.res;

import static java.nio.charset.StandardCharsets.UTF_8;

/** Stands in for Android's asset manager where there is none: the assets are a folder's files. */
public final class AssetManager {
  // Read by the engine.
  private final byte[] root;

  public AssetManager(String root) {
    this.root = root.getBytes(UTF_8);
  }
}
