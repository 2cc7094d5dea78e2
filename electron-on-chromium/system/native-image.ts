/*
 * Wraps the bytes of a picture without decoding them, so `toPNG` and `toBitmap` both return what
 * was put in. The size is known only for a bitmap, where the caller states it; other pictures
 * report 0 by 0.
 */
import { existsSync, readFileSync } from "node:fs";

/** A picture for icons. It is kept, never drawn. */
export class NativeImage implements Pick<Electron.NativeImage, "getSize" | "isEmpty" | "toBitmap" | "toPNG"> {
  constructor(
    private readonly data: Buffer,
    private readonly size = { width: 0, height: 0 },
  ) {}

  getSize(): Electron.Size {
    return this.size;
  }

  isEmpty(): boolean {
    return this.data.length === 0;
  }

  toBitmap(): Buffer {
    return this.data;
  }

  toPNG(): Buffer {
    return this.data;
  }

  setTemplateImage(_isTemplate: boolean): void {}
}

export const nativeImage = {
  createEmpty: () => new NativeImage(Buffer.alloc(0)),
  // A missing file gives an empty picture instead of an error.
  createFromPath: (path: string) => new NativeImage(existsSync(path) ? readFileSync(path) : Buffer.alloc(0)),
  createFromBuffer: (data: Buffer) => new NativeImage(data),
  createFromDataURL: (url: string) => new NativeImage(Buffer.from(url.slice(url.indexOf(",") + 1), "base64")),
  createFromBitmap(data: Buffer, { width, height }: Electron.CreateFromBitmapOptions) {
    // A bitmap has four bytes for each pixel: 16 by 16 needs exactly 1024.
    if (data.length !== width * height * 4) throw new Error("invalid buffer size");
    return new NativeImage(data, { width, height });
  },
};
