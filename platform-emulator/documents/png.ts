/*
 * Encodes a picture as PNG by asking a callback for the color of each point, then packing the rows
 * into checksummed chunks.
 */
import { crc32, deflateSync } from "node:zlib";

const SIGNATURE = Buffer.from([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a]);

export type Color = readonly [red: number, green: number, blue: number];

/** A picture file from the color of each of its points. */
export function encodePng(width: number, height: number, colorAt: (x: number, y: number) => Color): Uint8Array {
  // Three bytes a point plus one leading filter byte a row: 2 by 2 points take 14 bytes.
  const rows = Buffer.alloc((width * 3 + 1) * height);
  let offset = 0;
  for (let y = 0; y < height; y += 1) {
    // Filter type zero: the row is stored unfiltered.
    rows[offset++] = 0;
    for (let x = 0; x < width; x += 1) {
      // Clamped because a Buffer would wrap 260 round to 4.
      for (const part of colorAt(x, y)) rows[offset++] = Math.max(0, Math.min(255, part));
    }
  }
  const header = Buffer.alloc(13);
  header.writeUInt32BE(width, 0);
  header.writeUInt32BE(height, 4);
  // Eight bits for each of red, green and blue.
  header.set([8, 2], 8);
  const parts = [chunk("IHDR", header), chunk("IDAT", deflateSync(rows)), chunk("IEND", Buffer.alloc(0))];
  return Buffer.concat([SIGNATURE, ...parts]);
}

function chunk(type: string, data: Buffer): Buffer {
  // The checksum covers type and data, the length only the data.
  const body = Buffer.concat([Buffer.from(type, "latin1"), data]);
  const [length, sum] = [Buffer.alloc(4), Buffer.alloc(4)];
  length.writeUInt32BE(data.length);
  sum.writeUInt32BE(crc32(body));
  return Buffer.concat([length, body, sum]);
}
