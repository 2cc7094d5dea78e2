/*
 * Paints the map onto a canvas in layers, each covering the one before: sea, land, forests, towns,
 * water, roads and at last the route. After the background the pen works in kilometres, and line
 * widths are converted back to pixels. The zoom decides how much is drawn: far out, towns are
 * plain circles, and closer in, the squares in sight bring fields, blocks and streets.
 */
import type { DesktopMapPosition } from "#sdk/map-frame";
import { toSpot } from "./plane";
import { type Scenery, SQUARE_KM } from "./scenery";
import type { MapView } from "./view";

const colors = {
  sea: "#bcd2e2",
  abroad: "#e7e8e6",
  land: "#f1f2ee",
  border: "#b4bac4",
  water: "#bcd2e2",
  forest: "#dde8d7",
  built: "#e9e9e7",
  park: "#d5e5cd",
  side: "#fafaf8",
  road: "#ffffff",
  roadEdge: "#d3d6d8",
  motorway: "#f8e7b8",
  motorwayEdge: "#d9c48b",
  route: "#192338",
};

/** Lines are as wide as planned at this zoom, where a city fills the window. */
const CITY_ZOOM = 12;
const FIELD_ZOOM = 9.5;
const STREET_ZOOM = 10.5;
const ROAD_ZOOM = 8.5;

/** Draws what is in sight, without names, and the route above it. */
export function drawMap(
  pen: CanvasRenderingContext2D,
  view: MapView,
  scenery: Scenery,
  route: readonly DesktopMapPosition[],
): void {
  const { pixelsPerKm, middle, zoom, width, height } = view;
  const density = window.devicePixelRatio || 1;
  // Two steps closer, widths grow by 2^1.1, about 2.1 times; two steps further out they shrink to
  // 2^-0.8, about 0.57.
  const away = zoom - CITY_ZOOM;
  /** Roads grow slower than the land around them. */
  const growth = 2 ** (away * (away > 0 ? 0.55 : 0.4));

  // Sets the transform outright, so repeated drawing does not add up the scale of high-density
  // screens.
  pen.setTransform(density, 0, 0, density, 0, 0);
  pen.lineCap = pen.lineJoin = "round";
  pen.fillStyle = colors.sea;
  pen.fillRect(0, 0, width, height);
  // From here on in kilometres, as the scenery is.
  const scale = density * pixelsPerKm;
  // The shift puts the middle of the view at the centre of the window: its scaled position cancels
  // out and half the width and height remain.
  pen.setTransform(
    scale,
    0,
    0,
    scale,
    (width / 2 - middle.x * pixelsPerKm) * density,
    (height / 2 - middle.y * pixelsPerKm) * density,
  );
  const fill = (path: Path2D, color: string) => {
    pen.fillStyle = color;
    pen.fill(path);
  };
  const stroke = (path: Path2D, color: string, pixels: number) => {
    pen.strokeStyle = color;
    // The transform also scales line widths, so pixels must be turned into kilometres first.
    pen.lineWidth = pixels / pixelsPerKm;
    pen.stroke(path);
  };

  fill(scenery.land, colors.abroad);
  fill(scenery.country, colors.land);
  // An empty list makes all loops over squares below do nothing.
  const squares = zoom < ROAD_ZOOM ? [] : squaresInSight(view, scenery);
  // Keeps forests and fields inside the country. Without the matching restore, the clip would also
  // cut rivers, roads and the route at the border.
  pen.save();
  pen.clip(scenery.country);
  if (zoom < FIELD_ZOOM) fill(scenery.forests, colors.forest);
  else {
    for (const { fields } of squares) stroke(fields, colors.side, 1.7 * growth);
    for (const { forests } of squares) {
      fill(forests, colors.forest);
      stroke(forests, colors.forest, 1.5);
    }
  }
  pen.restore();
  stroke(scenery.country, colors.border, 1);

  if (zoom < ROAD_ZOOM) {
    const towns = new Path2D();
    for (const { spot, radiusKm } of scenery.towns) {
      // Starts a new figure for each town; otherwise arc would join it to the previous circle by a
      // line.
      towns.moveTo(spot.x, spot.y);
      towns.arc(spot.x, spot.y, radiusKm * 0.85, 0, 2 * Math.PI);
    }
    fill(towns, "#dcdddb");
  }
  for (const { blocks, parks } of squares) {
    fill(blocks, colors.built);
    // Below the street zoom the outline has the colour of the blocks, so they merge into one area.
    stroke(blocks, zoom < STREET_ZOOM ? colors.built : colors.side, 1.7 * growth);
    fill(parks, colors.park);
    stroke(parks, colors.park, 1);
  }

  for (const { path, widthKm } of scenery.rivers) {
    pen.strokeStyle = colors.water;
    // Rivers have a real width in kilometres but never get thinner than 1.2 pixels.
    pen.lineWidth = Math.max(widthKm, 1.2 / pixelsPerKm);
    pen.stroke(path);
  }
  fill(scenery.lakes, colors.water);

  // All edges come before all surfaces, or the edge of one square's road would cross the surface
  // of its neighbour's.
  for (const { roads } of squares) stroke(roads, colors.roadEdge, 5.4 * growth);
  for (const { roads } of squares) stroke(roads, colors.road, 3.8 * growth);
  for (const { path } of scenery.motorways) stroke(path, colors.motorwayEdge, Math.max(8 * growth, 2));
  for (const { path } of scenery.motorways) stroke(path, colors.motorway, Math.max(5.6 * growth, 1.2));

  const line = new Path2D();
  for (const position of route) {
    // The first lineTo on an empty path only sets the starting point, so no moveTo is needed.
    const { x, y } = toSpot(position);
    line.lineTo(x, y);
  }
  // A light line of 7 pixels under a dark one of 4 leaves a rim of 1.5 on each side, at any zoom.
  stroke(line, colors.road, 7);
  stroke(line, colors.route, 4);
}

function squaresInSight(view: MapView, scenery: Scenery) {
  const [from, to] = [view.spotAt({ x: 0, y: 0 }), view.spotAt({ x: view.width, y: view.height })];
  const squares: ReturnType<Scenery["squareAt"]>[] = [];
  // What lies in one square may reach a little into the next.
  const reach = 2;
  // If squares were 10 km wide and the view ran from 21 to 38, floor(19 / 10) = 1 would be the
  // first and 3 the last, as 40 is no longer below 40.
  for (let row = Math.floor((from.y - reach) / SQUARE_KM); row * SQUARE_KM < to.y + reach; row++) {
    for (let column = Math.floor((from.x - reach) / SQUARE_KM); column * SQUARE_KM < to.x + reach; column++) {
      squares.push(scenery.squareAt(column, row));
    }
  }
  return squares;
}
