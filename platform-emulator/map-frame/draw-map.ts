import type { DesktopMapPosition } from "#sdk/map-frame";
import type { LngLat, MapData } from "./map-data";
import { buildStreetMesh, type StreetMesh } from "./street-mesh";
import type { MapView, Pixel } from "./view";

const colors = {
  abroad: "#e4e8ea",
  land: "#f1f2ee",
  border: "#b4bac4",
  water: "#bcd2e2",
  built: "#e9e9e7",
  park: "#d5e5cd",
  road: "#ffffff",
  roadEdge: "#d3d6d8",
  motorway: "#f8e7b8",
  motorwayEdge: "#d9c48b",
  text: "#4f5968",
  route: "#192338",
};

const MESH_ZOOM = 10;
const STREET_ZOOM = 13.5;
const STREET_NAME_ZOOM = 14.5;
const RIVER_METERS = 420;

const meshes = new Map<string, StreetMesh>();

function meshOf(town: MapData["towns"][number]): StreetMesh {
  const mesh = meshes.get(town.name) ?? buildStreetMesh(town);
  meshes.set(town.name, mesh);
  return mesh;
}

type Line = { color: string; width: number; edge?: string };

/** Draws the map in sight, and the route above it. */
export function drawMap(
  canvas: HTMLCanvasElement,
  view: MapView,
  data: MapData,
  route: readonly DesktopMapPosition[],
): void {
  const pen = canvas.getContext("2d");
  if (!pen) throw new Error("The browser can't draw");
  const density = window.devicePixelRatio || 1;
  canvas.width = view.width * density;
  canvas.height = view.height * density;
  pen.scale(density, density);
  pen.lineCap = pen.lineJoin = "round";
  pen.textAlign = "center";

  const at = ([lng, lat]: LngLat) => view.toPixel({ lat, lng });
  const trace = (path: readonly LngLat[]) => {
    pen.beginPath();
    for (const { x, y } of path.map(at)) pen.lineTo(x, y);
  };
  /** Through the middle of each piece, so that the line has no corners. */
  const traceCurve = (path: readonly LngLat[]) => {
    const points = path.map(at);
    const [first, last] = [points[0], points.at(-1)];
    if (!first || !last) return;
    pen.beginPath();
    pen.moveTo(first.x, first.y);
    for (const [index, { x, y }] of points.entries()) {
      const next = points[index + 1];
      if (next && index > 0) pen.quadraticCurveTo(x, y, (x + next.x) / 2, (y + next.y) / 2);
    }
    pen.lineTo(last.x, last.y);
  };
  /** A block with the streets around it. */
  const outline = (corners: readonly LngLat[], color: string, width: number) => {
    trace(corners);
    pen.closePath();
    pen.fillStyle = color;
    pen.fill();
    pen.strokeStyle = colors.road;
    pen.lineWidth = width;
    pen.stroke();
  };
  const stroke = (path: readonly LngLat[], { color, width, edge }: Line) => {
    trace(path);
    if (edge) {
      pen.strokeStyle = edge;
      pen.lineWidth = width + 1.5;
      pen.stroke();
    }
    pen.strokeStyle = color;
    pen.lineWidth = width;
    pen.stroke();
  };
  const write = (text: string, x: number, y: number) => {
    pen.strokeStyle = colors.land;
    pen.lineWidth = 3;
    pen.strokeText(text, x, y);
    pen.fillStyle = colors.text;
    pen.fillText(text, x, y);
  };

  pen.fillStyle = colors.abroad;
  pen.fillRect(0, 0, view.width, view.height);
  trace(data.border);
  pen.closePath();
  pen.fillStyle = colors.land;
  pen.fill();
  pen.strokeStyle = colors.border;
  pen.stroke();

  const metersPerPixel = (156_543 * Math.cos((view.center.lat * Math.PI) / 180)) / 2 ** view.zoom;
  for (const town of data.towns) {
    const { x, y } = at(town.at);
    const radius = (town.radiusKm * 1000) / metersPerPixel;
    if (x + radius < 0 || y + radius < 0 || x - radius > view.width || y - radius > view.height) continue;
    if (view.zoom < MESH_ZOOM) {
      pen.beginPath();
      pen.arc(x, y, radius * 0.8, 0, 2 * Math.PI);
      pen.fillStyle = colors.built;
      pen.fill();
      continue;
    }
    const { blocks, parks } = meshOf(town);
    const width = Math.max(0.8, (view.zoom - MESH_ZOOM) * 1.5);
    for (const block of blocks.filter((corners) => isInSight(corners.map(at), view))) {
      outline(block, parks.has(block) ? colors.park : colors.built, width);
    }
  }
  pen.strokeStyle = colors.water;
  pen.lineWidth = Math.max(1.5, RIVER_METERS / metersPerPixel);
  for (const { path } of data.rivers) {
    traceCurve(path);
    pen.stroke();
  }

  if (view.zoom >= STREET_ZOOM) {
    const width = (view.zoom - STREET_ZOOM + 1) * 3;
    const inSight = data.streets.filter(({ path }) => isInSight(path.map(at), view));
    for (const { path } of inSight) stroke(path, { color: colors.road, width, edge: colors.roadEdge });
    pen.font = "11px system-ui, sans-serif";
    for (const { name, path } of view.zoom >= STREET_NAME_ZOOM ? inSight : []) {
      const [start, end] = path.map(at);
      if (start && end) write(name, (start.x + end.x) / 2, (start.y + end.y) / 2 + 4);
    }
  }

  const motorway = { color: colors.motorway, width: Math.max(1, (view.zoom - 5) * 0.7), edge: colors.motorwayEdge };
  for (const path of data.motorways) stroke(path, motorway);

  // The bigger towns come first in the data and keep their room.
  const taken: { x: number; y: number }[] = [];
  pen.font = "600 12px system-ui, sans-serif";
  for (const { name, at: point } of data.towns) {
    const { x, y } = at(point);
    if (taken.some((other) => Math.abs(other.x - x) < 70 && Math.abs(other.y - y) < 18)) continue;
    taken.push({ x, y });
    write(name, x, y + 4);
  }

  const line = route.map(({ lat, lng }): LngLat => [lng, lat]);
  if (line.length > 1) stroke(line, { color: colors.route, width: 4, edge: colors.road });
}

/** Whether a line may cross the part in sight. */
function isInSight(points: readonly Pixel[], { width, height }: MapView): boolean {
  const [xs, ys] = [points.map(({ x }) => x), points.map(({ y }) => y)];
  return Math.max(...xs) > 0 && Math.min(...xs) < width && Math.max(...ys) > 0 && Math.min(...ys) < height;
}
