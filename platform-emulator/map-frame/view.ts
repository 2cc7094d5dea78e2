import type { DesktopMapPosition } from "#sdk/map-frame";
import { EQUATOR_KM, type Spot, toPosition, toSpot } from "./plane";

export type Pixel = { x: number; y: number };

const TILE_SIZE = 256;
const MAX_ZOOM = 18;
/** So far around the middle of the country there is something to see, in kilometres. */
const WORLD = { left: -690, right: 690, top: -900, bottom: 710 };
const FIT_MARGIN = 56;
/** Small maps need their room for what they show, but on the right, where the zoom buttons lie. */
const FIT_MARGIN_SHARE = 1 / 8;
/** A single point is shown with the streets around it. */
const MAX_FIT_ZOOM = 15;

const zoomFor = (pixelsPerKm: number) => Math.log2((pixelsPerKm * EQUATOR_KM) / TILE_SIZE);
const clamp = (value: number, least: number, most: number) => Math.min(Math.max(value, least), most);

/** The part of the map that is in sight. */
export class MapView {
  /** The spot in the middle. */
  middle: Spot = toSpot({ lat: 51.1, lng: 9.8 });
  zoom = 6;
  width = 1;
  height = 1;

  get pixelsPerKm(): number {
    return (TILE_SIZE * 2 ** this.zoom) / EQUATOR_KM;
  }

  get center(): DesktopMapPosition {
    return toPosition(this.middle);
  }

  pixelOf({ x, y }: Spot): Pixel {
    return {
      x: (x - this.middle.x) * this.pixelsPerKm + this.width / 2,
      y: (y - this.middle.y) * this.pixelsPerKm + this.height / 2,
    };
  }

  spotAt({ x, y }: Pixel): Spot {
    return {
      x: this.middle.x + (x - this.width / 2) / this.pixelsPerKm,
      y: this.middle.y + (y - this.height / 2) / this.pixelsPerKm,
    };
  }

  toPixel = (position: DesktopMapPosition): Pixel => this.pixelOf(toSpot(position));

  toPosition = (pixel: Pixel): DesktopMapPosition => toPosition(this.spotAt(pixel));

  /** Goes there, as far as the map reaches. */
  #goTo({ x, y }: Spot, zoom = this.zoom): void {
    const { width, height } = this;
    const { left, right, top, bottom } = WORLD;
    this.zoom = clamp(zoom, zoomFor(Math.max(width / (right - left), height / (bottom - top))), MAX_ZOOM);
    const [wide, high] = [width / 2 / this.pixelsPerKm, height / 2 / this.pixelsPerKm];
    this.middle = { x: clamp(x, left + wide, right - wide), y: clamp(y, top + high, bottom - high) };
  }

  resize(width: number, height: number): void {
    Object.assign(this, { width, height });
    this.#goTo(this.middle);
  }

  show(center: DesktopMapPosition, zoom?: number): void {
    this.#goTo(toSpot(center), zoom);
  }

  pan(x: number, y: number): void {
    this.#goTo({ x: this.middle.x + x / this.pixelsPerKm, y: this.middle.y + y / this.pixelsPerKm });
  }

  /** Comes nearer or goes away; what lies under the point stays there. */
  zoomAt(point: Pixel, steps: number): void {
    const before = this.spotAt(point);
    this.#goTo(this.middle, this.zoom + steps);
    const after = this.spotAt(point);
    this.#goTo({ x: this.middle.x + before.x - after.x, y: this.middle.y + before.y - after.y });
  }

  fit(positions: readonly DesktopMapPosition[], maxZoom = MAX_FIT_ZOOM): void {
    if (positions.length === 0) return;
    const spots = positions.map(toSpot);
    const [left, right] = [Math.min(...spots.map(({ x }) => x)), Math.max(...spots.map(({ x }) => x))];
    const [top, bottom] = [Math.min(...spots.map(({ y }) => y)), Math.max(...spots.map(({ y }) => y))];
    const marginOf = (side: number) => Math.min(FIT_MARGIN, side * FIT_MARGIN_SHARE);
    const width = this.width - marginOf(this.width) - FIT_MARGIN;
    const height = this.height - 2 * marginOf(this.height);
    const scale = Math.min(width / (right - left || 1e-6), height / (bottom - top || 1e-6));
    this.#goTo({ x: (left + right) / 2, y: (top + bottom) / 2 }, Math.min(zoomFor(scale), maxZoom));
    this.pan((FIT_MARGIN - marginOf(this.width)) / 2, 0);
  }
}
