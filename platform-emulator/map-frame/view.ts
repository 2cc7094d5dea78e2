import type { DesktopMapPosition } from "#sdk/map-frame";

export type Pixel = { x: number; y: number };

const TILE_SIZE = 256;
const MIN_ZOOM = 4;
const MAX_ZOOM = 18;
const FIT_MARGIN = 56;
/** A single point is shown with the streets around it. */
const MAX_FIT_ZOOM = 15;

/** The world as a flat square, from 0 to 1 in both directions. */
function toWorld({ lat, lng }: DesktopMapPosition): Pixel {
  const sine = Math.min(Math.max(Math.sin((lat * Math.PI) / 180), -0.9999), 0.9999);
  return { x: lng / 360 + 0.5, y: 0.5 - Math.log((1 + sine) / (1 - sine)) / (4 * Math.PI) };
}

function fromWorld({ x, y }: Pixel): DesktopMapPosition {
  const lat = (Math.atan(Math.sinh(Math.PI * (1 - 2 * y))) * 180) / Math.PI;
  return { lat, lng: (x - 0.5) * 360 };
}

/** The part of the map that is in sight. */
export class MapView {
  #center: Pixel = toWorld({ lat: 51.1, lng: 9.8 });
  zoom = 6;
  width = 1;
  height = 1;

  get #scale(): number {
    return TILE_SIZE * 2 ** this.zoom;
  }

  get center(): DesktopMapPosition {
    return fromWorld(this.#center);
  }

  toPixel(position: DesktopMapPosition): Pixel {
    const { x, y } = toWorld(position);
    return {
      x: (x - this.#center.x) * this.#scale + this.width / 2,
      y: (y - this.#center.y) * this.#scale + this.height / 2,
    };
  }

  toPosition({ x, y }: Pixel): DesktopMapPosition {
    return fromWorld({
      x: this.#center.x + (x - this.width / 2) / this.#scale,
      y: this.#center.y + (y - this.height / 2) / this.#scale,
    });
  }

  show(center: DesktopMapPosition, zoom = this.zoom): void {
    this.#center = toWorld(center);
    this.zoom = Math.min(Math.max(zoom, MIN_ZOOM), MAX_ZOOM);
  }

  pan(x: number, y: number): void {
    this.#center = { x: this.#center.x + x / this.#scale, y: this.#center.y + y / this.#scale };
  }

  /** Comes nearer or goes away; what lies under the point stays there. */
  zoomAt(point: Pixel, steps: number): void {
    const before = toWorld(this.toPosition(point));
    this.zoom = Math.min(Math.max(this.zoom + steps, MIN_ZOOM), MAX_ZOOM);
    const after = toWorld(this.toPosition(point));
    this.#center = { x: this.#center.x + before.x - after.x, y: this.#center.y + before.y - after.y };
  }

  fit(positions: readonly DesktopMapPosition[]): void {
    if (positions.length === 0) return;
    const points = positions.map(toWorld);
    const [left, right] = [Math.min(...points.map(({ x }) => x)), Math.max(...points.map(({ x }) => x))];
    const [top, bottom] = [Math.min(...points.map(({ y }) => y)), Math.max(...points.map(({ y }) => y))];
    const room = (size: number) => Math.max(size - 2 * FIT_MARGIN, 32);
    const scale = Math.min(room(this.width) / (right - left || 1e-9), room(this.height) / (bottom - top || 1e-9));
    this.#center = { x: (left + right) / 2, y: (top + bottom) / 2 };
    this.zoom = Math.min(Math.max(Math.log2(scale / TILE_SIZE), MIN_ZOOM), MAX_FIT_ZOOM);
  }
}
