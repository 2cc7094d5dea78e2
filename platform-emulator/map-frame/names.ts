/*
 * Writes town names, motorway signs, river names and street names so that none covers a marker or
 * another name. All of them share one list of taken rooms, which starts with the markers' rooms,
 * so the markers have to be placed first. Each name claims its room from that list, and whatever
 * comes later must fit around it; the order of the passes is therefore the order of importance.
 * Places come from the scenery in kilometres and are turned into pixels by the view.
 */
import { between, distance, type Spot } from "./plane";
import type { Scenery } from "./scenery";
import type { MapView, Pixel } from "./view";

/** A part of the map that is taken: its middle and how far it reaches to each side. */
export type Room = Pixel & { width: number; height: number };

type Style = { font: string; color: string };

/** Towns are written larger, the further their streets reach. */
const TOWN_STYLES: readonly (Style & { radiusKm: number; size: number })[] = [
  { radiusKm: 8, size: 25, font: "600 25px Inter", color: "#39424f" },
  { radiusKm: 5, size: 21, font: "600 21px Inter", color: "#39424f" },
  { radiusKm: 3, size: 16, font: "500 16px Inter", color: "#4f5968" },
  { radiusKm: 0, size: 14, font: "500 14px Inter", color: "#4f5968" },
];
const RIVER: Style = { font: "italic 12px Inter", color: "#6f93ad" };
const STREET: Style = { font: "500 11px Inter", color: "#6b7482" };
const SIGN = { font: "600 11px Inter", color: "#5b7aa8", width: 30, height: 17, radius: 4 };

const STREET_ZOOM = 14.5;
const SMALL_TOWN_ZOOM = 8;
const RIVER_ZOOM = 8;
const SIGN_ZOOM = 7.5;

/** Writes what towns, roads and rivers are called, where it hides neither a marker nor another name. */
export function drawNames(
  pen: CanvasRenderingContext2D,
  view: MapView,
  scenery: Scenery,
  markers: readonly Room[],
): void {
  const density = window.devicePixelRatio || 1;
  // A copy, because names are added to it and the caller's list must stay as it is.
  const taken = [...markers];
  pen.setTransform(density, 0, 0, density, 0, 0);
  pen.textAlign = "center";
  pen.textBaseline = "middle";

  const isInSight = ({ x, y }: Pixel) => x > -100 && y > -50 && x < view.width + 100 && y < view.height + 50;
  // Claims the room as well as testing it, so it comes last, after every other reason to leave a
  // name out. Rooms that just touch count as overlapping: two that are 20 wide need middles more
  // than 20 apart, unless their heights keep them apart.
  const take = (room: Room) => {
    const isFree = taken.every(
      ({ x, y, width, height }) =>
        Math.abs(x - room.x) > (width + room.width) / 2 || Math.abs(y - room.y) > (height + room.height) / 2,
    );
    if (isFree) taken.push(room);
    return isFree;
  };
  const write = (text: string, { x, y }: Pixel, { color }: Style, angle = 0) => {
    pen.save();
    pen.translate(x, y);
    pen.rotate(angle);
    pen.strokeStyle = "rgb(255 255 255 / .85)";
    pen.lineWidth = 3.2;
    pen.strokeText(text, 0, 0);
    pen.fillStyle = color;
    pen.fillText(text, 0, 0);
    pen.restore();
  };
  /** Along a line that is long enough. */
  const writeAlong = (text: string, from: Pixel, to: Pixel, style: Style) => {
    const middle = { x: (from.x + to.x) / 2, y: (from.y + to.y) / 2 };
    if (!isInSight(middle)) return;
    pen.font = style.font;
    const { width } = pen.measureText(text);
    // Never upside down.
    const [left, right] = from.x < to.x ? [from, to] : [to, from];
    const angle = Math.atan2(right.y - left.y, right.x - left.x);
    const [wide, high] = [Math.abs(Math.cos(angle)), Math.abs(Math.sin(angle))];
    // The upright box around the turned text, taken as 14 pixels high. A name 50 wide takes 50 by
    // 14 when level and 14 by 50 when it runs straight down.
    const room = { ...middle, width: width * wide + 14 * high, height: width * high + 14 * wide };
    if (width < Math.hypot(to.x - from.x, to.y - from.y) && take(room)) write(text, middle, style, angle);
  };

  for (const { name, spot, radiusKm } of scenery.towns) {
    const middle = view.pixelOf(spot);
    const style = TOWN_STYLES.find((entry) => radiusKm >= entry.radiusKm);
    // The last style has radius 0, which counts as false, so its towns wait for the zoom while
    // larger ones show at any.
    const isShown = style?.radiusKm || view.zoom >= SMALL_TOWN_ZOOM;
    if (!style || !isShown || !isInSight(middle)) continue;
    pen.font = style.font;
    const [width, height] = [pen.measureText(name).width + 8, style.size + 4];
    const places = [
      [0, 0],
      [0, -height],
      [0, height],
      [width / 2 + 14, 0],
      [-width / 2 - 14, 0],
    ];
    // The search ends at the first free place, so a town claims one room at most.
    const room = places
      .map(([aside = 0, below = 0]) => ({ x: middle.x + aside, y: middle.y + below, width, height }))
      .find(take);
    if (room) write(name, room, style);
  }

  if (view.zoom >= SIGN_ZOOM) {
    pen.font = SIGN.font;
    for (const { name, spots } of scenery.motorways) {
      for (const { spot } of marksAlong(spots, view, 360)) {
        const { x, y } = view.pixelOf(spot);
        const width = Math.max(SIGN.width, pen.measureText(name).width + 8);
        // Claims 30 pixels more to each side and 20 more above and below than the sign covers,
        // which keeps other names away from it.
        if (!isInSight({ x, y }) || !take({ x, y, width: width + 60, height: SIGN.height + 40 })) continue;
        pen.fillStyle = SIGN.color;
        pen.beginPath();
        pen.roundRect(x - width / 2, y - SIGN.height / 2, width, SIGN.height, SIGN.radius);
        pen.fill();
        pen.fillStyle = "#ffffff";
        pen.fillText(name, x, y + 0.5);
      }
    }
  }
  if (view.zoom >= RIVER_ZOOM) {
    for (const { name, spots } of scenery.rivers) {
      for (const { spot, next } of marksAlong(spots, view, 500)) {
        const [from, to] = [view.pixelOf(spot), view.pixelOf(next)];
        // The name gets a line of 60 pixels towards the next spot, however short that piece of
        // river is; wider names are left out. The 1 avoids a division by zero where the mark lies
        // on the next spot.
        const scale = 60 / (Math.hypot(to.x - from.x, to.y - from.y) || 1);
        const end = { x: from.x + (to.x - from.x) * scale, y: from.y + (to.y - from.y) * scale };
        writeAlong(name, from, end, RIVER);
      }
    }
  }
  if (view.zoom >= STREET_ZOOM) {
    for (const { name, spots } of scenery.streets) {
      const middle = Math.floor(spots.length / 2);
      const [from, to] = [spots[middle - 1], spots[middle]];
      if (from && to) writeAlong(name, view.pixelOf(from), view.pixelOf(to), STREET);
    }
  }
}

/** Spots on a line, about so many pixels from each other. They stay where they are while the map moves. */
function* marksAlong(spots: readonly Spot[], view: MapView, pixels: number): Generator<{ spot: Spot; next: Spot }> {
  // Rounded to a power of two, so that small changes of zoom leave the marks in place. For 360
  // pixels at 10 per kilometre, 36 km becomes 32 km.
  const stepKm = 2 ** Math.round(Math.log2(pixels / view.pixelsPerKm));
  let rest = stepKm / 2;
  for (const [index, next] of spots.entries()) {
    const from = spots[index - 1] ?? next;
    const length = distance(from, next);
    // The rest is how far the next mark lies from the start of this piece, and it carries over.
    // With steps of 32 km it begins at 16: a first piece of 20 km gets a mark at share 0.8, and
    // the next mark lies 28 km into what follows.
    for (; rest <= length; rest += stepKm) yield { spot: between(from, next, rest / length), next };
    rest -= length;
  }
}
