import { createRandom } from "../seed/random";
import { type Color, encodePng } from "./png";

type Box = { left: number; right: number; top: number; bottom: number; tone: number };

const FLOOR = 250;

/** A photo of cartons on the floor of a loading bay, as drivers take them. */
export function drawGoodsPhoto(seed: number): Uint8Array {
  const random = createRandom(seed);
  const boxes: Box[] = Array.from({ length: random.int(2, 4) }, (_, index) => {
    // Cartons start about 95 points apart but can be wider, so neighbours may overlap.
    const left = 50 + index * 95 + random.int(0, 20);
    const bottom = FLOOR + random.int(20, 60);
    return {
      left,
      right: left + random.int(80, 120),
      bottom,
      top: bottom - random.int(70, 150),
      tone: random.int(-14, 14),
    };
  });
  return encodePng(480, 360, (x, y) => {
    // Noise from -4 to 4 that depends on the position alone.
    const grain = ((x * 31 + y * 17 + ((x * y) % 23)) % 9) - 4;
    // Where cartons overlap, the later one is in front.
    const box = boxes.findLast(({ left, right, top, bottom }) => x >= left && x < right && y >= top && y < bottom);
    const shade = (color: Color): Color => [color[0] + grain, color[1] + grain, color[2] + grain];
    if (!box)
      return shade(y > FLOOR ? [136 - (y - FLOOR) / 5, 134 - (y - FLOOR) / 5, 130] : [206 - y / 12, 209 - y / 12, 212]);
    const [middle, height] = [(box.left + box.right) / 2, y - box.top];
    const isLabel = x > box.left + 10 && x < box.left + 42 && height > 24 && height < 48;
    // Dark bars on a light label: heights 36 and 37 are dark, 38 to 41 light.
    if (isLabel) return height % 6 < 2 && height > 30 ? [70, 70, 74] : [242, 242, 238];
    if (Math.abs(x - middle) < 5) return shade([188, 158, 112]);
    const edge = Math.min(x - box.left, box.right - x, height, box.bottom - y) < 2 ? -36 : 0;
    // Cartons darken downwards, by 10 at a height of 140.
    const light = box.tone + edge - height / 14;
    return shade([192 + light, 150 + light, 102 + light]);
  });
}

/** A signed page, photographed straight from above. */
export function drawSignedPage(seed: number): Uint8Array {
  const random = createRandom(seed);
  const lengths = Array.from({ length: 26 }, () => random.int(120, 400));
  const tilt = random.int(6, 12);
  return encodePng(496, 702, (x, y) => {
    const [line, within] = [Math.floor((y - 70) / 18), (y - 70) % 18];
    const isText = line >= 0 && line < 26 && within >= 0 && within < (line === 0 ? 9 : 4);
    // The remainder leaves a gap every 23 points, which breaks the line into words.
    if (isText && x > 50 && x < 50 + (lengths[line] ?? 0) && x % 23 > 2) return [96, 98, 104];
    if (y === 640 && x > 270 && x < 440) return [120, 120, 126];
    // Two overlaid sine waves make the pen stroke; points within 2.4 of the curve are inked.
    const pen = 622 + Math.sin(x / 6) * tilt + Math.sin(x / 17) * 6;
    if (x > 285 && x < 420 && Math.abs(y - pen) < 2.4) return [34, 52, 128];
    return [250 - y / 90, 250 - y / 90, 246 - y / 90];
  });
}

/** What somebody writes with a finger on a screen. */
export function drawSignature(seed: number): Uint8Array {
  const random = createRandom(seed);
  let path = `M 60 ${random.int(100, 140)}`;
  // The path uses relative steps, so x does not place anything; it only decides how many strokes
  // are added.
  for (let x = 60; x < 500; x += random.int(34, 60)) {
    path += ` q ${random.int(4, 22)} ${random.int(-90, -30)} ${random.int(20, 40)} 0 t ${random.int(8, 20)} ${random.int(-20, 20)}`;
  }
  const pen = `fill="none" stroke="#192338" stroke-width="4" stroke-linecap="round" stroke-linejoin="round"`;
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 600 220"><path d="${path}" ${pen}/></svg>`;
  return Buffer.from(svg);
}
