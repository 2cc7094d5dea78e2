/**
 * Stands in for the maps service in the browser with plain DOM: a div as the map, custom elements
 * as markers and an SVG with polylines as lines. A map keeps a center and a zoom, and from these
 * toPixel turns places into pixels while a click is turned back into a place. Markers enter
 * through their map setter and lines through setMap, and each change of center or zoom places them
 * anew, then emits "idle". The installer puts the classes on the global object and has to run
 * before a marker is created.
 */
type Listener = (...args: unknown[]) => void;
type Place = { lat: number; lng: number };

const TILE_SIZE = 256;

/** As much of the maps service as the dashboard uses: an empty map with markers and lines. */
class FakeMap {
  readonly markers = new Set<FakeMarker>();
  readonly #listeners = new Map<string, Set<Listener>>();
  /**
   * Holds the polylines on the map as its children, so it is also the list that draw goes through.
   */
  readonly #lines = document.createElementNS("http://www.w3.org/2000/svg", "svg");
  center: Place = { lat: 0, lng: 0 };
  zoom = 0;

  constructor(
    readonly div: HTMLElement,
    { center, zoom }: { center: Place; zoom: number },
  ) {
    this.center = center;
    this.zoom = zoom;
    Object.assign(div.style, { position: "relative", overflow: "hidden", background: "#e9e9e7" });
    Object.assign(this.#lines.style, { position: "absolute", inset: "0", width: "100%", height: "100%" });
    div.append(this.#lines);
    div.addEventListener("click", ({ offsetX, offsetY }) => {
      const { lat, lng } = this.#toPlace(offsetX, offsetY);
      this.#emit("click", { latLng: { lat: () => lat, lng: () => lng } });
    });
  }

  addListener(event: string, listener: Listener) {
    // A set takes the same function once per event, so a single remove is enough to drop it.
    const listeners = this.#listeners.get(event) ?? new Set();
    this.#listeners.set(event, listeners.add(listener));
    return { remove: () => listeners.delete(listener) };
  }
  #emit(event: string, ...args: unknown[]) {
    // The loop runs over a copy, so a listener added during the event waits for the next one.
    for (const listener of [...(this.#listeners.get(event) ?? [])]) listener(...args);
  }

  getDiv = () => this.div;
  getZoom = () => this.zoom;
  getCenter = () => ({ lat: () => this.center.lat, lng: () => this.center.lng });
  setOptions() {}
  moveCamera() {}
  setZoom(zoom: number) {
    this.zoom = zoom;
    this.#moved();
  }
  setCenter({ lat, lng }: { lat: number | (() => number); lng: number | (() => number) }) {
    this.center = { lat: typeof lat === "function" ? lat() : lat, lng: typeof lng === "function" ? lng() : lng };
    this.#moved();
  }
  fitBounds({ south, north, west, east }: Record<"south" | "north" | "west" | "east", number>, margin = 0) {
    this.center = { lat: (south + north) / 2, lng: (west + east) / 2 };
    const room = Math.min(this.div.clientWidth, this.div.clientHeight) - 2 * margin;
    // The larger span decides, so that both fit. With 256 pixels of room and 2.8125° from west to
    // east, log2(360 / 2.8125) = log2(128) gives zoom 7.
    this.zoom = Math.log2((room * 360) / TILE_SIZE / Math.max((north - south) * 1.6, east - west));
    this.#moved();
  }
  #moved() {
    this.draw();
    // "idle" comes after the running code, so a listener added right after the move still hears
    // it.
    setTimeout(() => this.#emit("idle"));
  }

  get #scale() {
    // Pixels per degree of longitude: at zoom 12 it is 256 * 4096 / 360, about 2913, so 0.01° is
    // some 29 pixels.
    return (TILE_SIZE * 2 ** this.zoom) / 360;
  }
  toPixel({ lat, lng }: Place) {
    const x = this.div.clientWidth / 2 + (lng - this.center.lng) * this.#scale;
    // North is up but y grows downwards, hence the minus. The factor 1.6 has to be the same here,
    // in #toPlace and in fitBounds, or clicks and markers no longer meet.
    return { x, y: this.div.clientHeight / 2 - (lat - this.center.lat) * this.#scale * 1.6 };
  }
  #toPlace(x: number, y: number): Place {
    const lat = this.center.lat - (y - this.div.clientHeight / 2) / this.#scale / 1.6;
    return { lat, lng: this.center.lng + (x - this.div.clientWidth / 2) / this.#scale };
  }
  draw() {
    for (const marker of this.markers) marker.place();
    for (const line of this.#lines.children) this.#drawLine(line as SVGElement);
  }
  addLine(line: SVGElement) {
    this.#lines.append(line);
    this.#drawLine(line);
  }
  #drawLine(line: SVGElement) {
    const places: Place[] = JSON.parse(line.dataset.path ?? "[]");
    const points = places.map((place) => this.toPixel(place)).map(({ x, y }) => `${x},${y}`);
    line.setAttribute("points", points.join(" "));
  }
}

class FakeMarker extends HTMLElement {
  #map: FakeMap | null = null;
  #position: Place = { lat: 0, lng: 0 };
  zIndex = 0;
  gmpClickable = false;

  constructor(options: object) {
    super();
    this.style.position = "absolute";
    this.style.translate = "-50% -100%";
    // This runs the setters below. Both map and position end in place(), so their order in the
    // options does not matter.
    Object.assign(this, options);
  }
  get map() {
    return this.#map;
  }
  set map(map) {
    // The old map lets go of the marker before the new one takes it; null just takes it off.
    this.#map?.markers.delete(this);
    this.remove();
    this.#map = map;
    map?.markers.add(this);
    map?.div.append(this);
    this.place();
  }
  get position() {
    return this.#position;
  }
  set position(position: Place) {
    this.#position = position;
    this.place();
  }
  set content(content: HTMLElement) {
    this.replaceChildren(content);
  }
  addListener(event: string, listener: () => void) {
    this.addEventListener(event, listener);
    return { remove: () => this.removeEventListener(event, listener) };
  }
  place() {
    const { x, y } = this.#map?.toPixel(this.#position) ?? { x: 0, y: 0 };
    this.style.left = `${x}px`;
    this.style.top = `${y}px`;
  }
}

class FakeLine {
  readonly #element = document.createElementNS("http://www.w3.org/2000/svg", "polyline");
  constructor(path?: Place[]) {
    // The path is kept as places, not pixels, because the map works out the points again after
    // each move.
    this.#element.dataset.path = JSON.stringify(Array.isArray(path) ? path : []);
    this.#element.setAttribute("fill", "none");
  }
  setOptions({ strokeColor, strokeWeight, path }: { strokeColor: string; strokeWeight: number; path?: Place[] }) {
    // Without a path the line keeps the one it has.
    if (path) this.#element.dataset.path = JSON.stringify(path);
    this.#element.setAttribute("stroke", strokeColor);
    this.#element.setAttribute("stroke-width", String(strokeWeight));
  }
  setMap(map: FakeMap | null) {
    if (map) map.addLine(this.#element);
    else this.#element.remove();
  }
}

type RouteRequest = { origin: Place; destination: Place; intermediates?: { location: Place }[] };

/** Puts it where the maps service would be, so that nothing is loaded. */
export function installFakeGoogleMaps(): void {
  // The browser refuses to construct an element class that is not registered, and a name can be
  // registered once per page.
  customElements.define("fake-marker", FakeMarker);
  const computeRoutes = async ({ origin, destination, intermediates = [] }: RouteRequest) => {
    // The route is a straight line from place to place, in the order of the request.
    const path = [origin, ...intermediates.map(({ location }) => location), destination];
    return { routes: [{ createPolylines: () => [new FakeLine(path)] }] };
  };
  const maps = {
    version: "3.62.0",
    Settings: { getInstance: () => ({}) },
    Map: FakeMap,
    AdvancedMarkerElement: FakeMarker,
    Route: { computeRoutes },
    Polyline: FakeLine,
    event: {
      addListener: (target: FakeMap, event: string, listener: Listener) => target.addListener(event, listener),
      clearInstanceListeners: () => {},
    },
    // Whatever library is asked for, the answer is the whole object.
    importLibrary: async () => maps,
  };
  Object.assign(globalThis, { google: { maps } });
}
