import { readFileSync } from "node:fs";
import { resolve } from "node:path";
import { type Color, encodePng } from "../documents/png";

/** Pictures that the platform begins with. They are drawn when somebody looks. */
const DRAWN = /^drawn-(?<what>side|rear|banner)-(?<of>[\w-]+)$/;

/** From the side, all vehicles of a type look alike. */
export const drawnPhotoUrl = (what: "side" | "rear" | "banner", of: string) => `/storage/drawn-${what}-${of}`;

const TYPE_PICTURES = resolve(import.meta.dirname, "../../renderer/public/vehicle-types");

/** The picture of the vehicle's type, in the shape and on the ground of photos in lists. */
function drawSide(vehicleTypeId: string): Uint8Array {
  const drawing = readFileSync(resolve(TYPE_PICTURES, `${vehicleTypeId}.svg`), "utf8");
  const ground = '<rect x="-8" y="-21" width="176" height="121" fill="#f5f6f7"/>';
  const size = 'viewBox="-8 -21 176 121" width="704" height="484"';
  return Buffer.from(drawing.replace(/viewBox[^>]*>/, `${size}>${ground}`));
}

const BODIES: Color[] = [
  [232, 234, 236],
  [196, 200, 206],
  [58, 82, 118],
];

/** A vehicle from its side or, in the yard, from behind or with the banner. */
export function drawVehiclePhoto(fileId: string): { contentType: string; bytes: Uint8Array } | undefined {
  const { what, of = "" } = DRAWN.exec(fileId)?.groups ?? {};
  if (!what) return undefined;
  if (what === "side") return { contentType: "image/svg+xml", bytes: drawSide(of) };
  return { contentType: "image/png", bytes: drawInYard(what === "banner", of) };
}

function drawInYard(hasBanner: boolean, of: string): Uint8Array {
  const seed = [...of].reduce((sum, letter) => sum + letter.charCodeAt(0), 0);
  const body = BODIES[seed % BODIES.length] as Color;
  const left = hasBanner ? 60 : 130;
  const within = (x: number, y: number, box: readonly [number, number, number, number]) =>
    x >= box[0] && x < box[2] && y >= box[1] && y < box[3];
  return encodePng(480, 360, (x, y) => {
    const grain = ((x * 31 + y * 17) % 7) - 3;
    const wheels = hasBanner ? [130, 350] : [160, 320];
    if (wheels.some((middle) => (x - middle) ** 2 + (y - 292) ** 2 < 30 ** 2)) return [40, 42, 46];
    if (within(x, y, [left, 90, 480 - left, 290])) {
      if (hasBanner && within(x, y, [100, 130, 330, 220])) {
        return (x + y) % 90 < 12 ? [246, 240, 226] : [25, 35, 56];
      }
      const glass = hasBanner ? within(x, y, [350, 110, 410, 170]) : within(x, y, [150, 110, 330, 180]);
      if (glass) return !hasBanner && Math.abs(x - 240) < 3 ? body : [92, 112, 128];
      if (!hasBanner && within(x, y, [205, 245, 275, 262])) return [250, 250, 246];
      const lamps = !hasBanner && y > 212 && y < 236 && (x < left + 30 || x > 450 - left);
      if (lamps) return [188, 44, 40];
      return [body[0] + grain, body[1] + grain, body[2] + grain];
    }
    return y > 280 ? [132 + grain, 132 + grain, 130 + grain] : [186 - y / 8, 204 - y / 10, 220 - y / 12];
  });
}
