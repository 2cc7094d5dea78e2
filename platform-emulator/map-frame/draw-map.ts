import type { DesktopMapPosition } from "#sdk/map-frame";
import type { LngLat, MapData } from "./map-data";
import type { MapView, Pixel } from "./view";

const colors = {
  abroad: "#e4e8ea",
  land: "#f1f2ee",
  border: "#b4bac4",
  water: "#bcd2e2",
  built: "#e9e9e7",
  road: "#ffffff",
  roadEdge: "#d3d6d8",
  motorway: "#f8e7b8",
  motorwayEdge: "#d9c48b",
  text: "#4f5968",
  route: "#192338",
};

const STREET_ZOOM = 11;
const STREET_NAME_ZOOM = 14.5;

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
    for (const point of path) {
      const { x, y } = at(point);
      pen.lineTo(x, y);
    }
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
    pen.beginPath();
    pen.arc(x, y, (town.radiusKm * 900) / metersPerPixel, 0, 2 * Math.PI);
    pen.fillStyle = colors.built;
    pen.fill();
  }
  for (const { path } of data.rivers)
    stroke(path, { color: colors.water, width: Math.max(1.5, (view.zoom - 6) * 1.6) });

  if (view.zoom >= STREET_ZOOM) {
    const width = Math.max(0.8, (view.zoom - STREET_ZOOM) * 1.4);
    const inSight = data.streets.filter(
      ({ path, isMain }) => (isMain || view.zoom >= STREET_ZOOM + 1.5) && isInSight(path.map(at), view),
    );
    for (const { path, isMain } of inSight) {
      stroke(path, { color: colors.road, width: isMain ? width * 1.5 : width, edge: colors.roadEdge });
    }
    pen.font = "11px system-ui, sans-serif";
    for (const { name, path } of view.zoom >= STREET_NAME_ZOOM ? inSight : []) {
      const [start, end] = path.map(at);
      if (name && start && end) write(name, (start.x + end.x) / 2, (start.y + end.y) / 2 + 4);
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
