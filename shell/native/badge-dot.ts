/** Blue, green and red, as bitmaps have them. */
type Colour = readonly [number, number, number];

const UNREAD: Colour = [0x30, 0x3b, 0xff];

/** The dot that marks the taskbar button while something is unread. */
export const drawBadgeDot = (size: number): Buffer => drawDot(size, UNREAD);

/** A round dot with soft edges: a square picture of four bytes a pixel. */
export function drawDot(size: number, colour: Colour): Buffer {
  const pixels = Buffer.alloc(size * size * 4);
  for (let y = 0; y < size; y++) {
    for (let x = 0; x < size; x++) {
      const coverage = coverageOf(x, y, size);
      pixels.set(
        [...colour, 255].map((channel) => Math.round(channel * coverage)),
        (y * size + x) * 4,
      );
    }
  }
  return pixels;
}

/** The share of a pixel's sixteen sample points that lies inside the circle. */
function coverageOf(x: number, y: number, size: number): number {
  const centre = size / 2;
  const radius = size / 2 - size / 16;
  let inside = 0;
  for (let sample = 0; sample < 16; sample++) {
    const sampleX = x + ((sample % 4) + 0.5) / 4;
    const sampleY = y + (Math.floor(sample / 4) + 0.5) / 4;
    if (Math.hypot(sampleX - centre, sampleY - centre) <= radius) inside++;
  }
  return inside / 16;
}
