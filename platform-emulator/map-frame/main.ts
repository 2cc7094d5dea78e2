import {
  DESKTOP_MAP_CAPABILITIES,
  DESKTOP_MAP_CHANNEL,
  DESKTOP_MAP_VERSION,
  type DesktopMapFrameMessage,
  type DesktopMapRenderPayload,
  isDesktopMapHostMessage,
} from "#sdk/map-frame";
import { drawMap } from "./draw-map";
import { followGestures } from "./gestures";
import type { MapData } from "./map-data";
import { showMarkers } from "./markers";
import { drawNames } from "./names";
import { buildScenery } from "./scenery";
import { MapView } from "./view";
import { createWays } from "./ways";

const PIN_ZOOM = 16;

type Body<Message> = Message extends unknown ? Omit<Message, "channel" | "version" | "source"> : never;

/** The dashboard's map: shows each state that it is told and reports what the user does. */
async function startMap(): Promise<void> {
  const canvas = document.querySelector("canvas") as HTMLCanvasElement;
  const pen = canvas.getContext("2d") as CanvasRenderingContext2D;
  const layer = document.querySelector("#markers") as HTMLElement;
  const view = new MapView();
  let state: DesktopMapRenderPayload = {};
  /** The last state that said what is to be in sight. Others leave the map where the user has moved it. */
  let framing: DesktopMapRenderPayload = {};
  let isMovedByUser = false;

  // Whoever embeds the frame is not known beforehand; the messages hold nothing but positions on the map.
  const tell = (message: Body<DesktopMapFrameMessage>) =>
    window.parent.postMessage(
      { channel: DESKTOP_MAP_CHANNEL, version: DESKTOP_MAP_VERSION, source: "frame", ...message },
      "*",
    );
  const draw = () => {
    const { markers = [], routePath = [] } = state;
    const rooms = showMarkers(layer, markers, view, {
      onSelect: (markerId) => tell({ type: "map.marker-selected", payload: { markerId } }),
      onApproach: drawMoved,
      townAt,
    });
    // Past the map in one step: by its markers, or by the map itself where it is to be moved.
    document.body.tabIndex = state.pin || markers.length === 0 ? 0 : -1;
    drawMap(pen, view, scenery, followRoads(routePath, markers));
    drawNames(pen, view, scenery, rooms);
  };
  const drawMoved = () => {
    isMovedByUser = true;
    draw();
  };
  const followRoads = createWays(() => {
    // The road may lead out of what the straight line needed.
    if (framing.fitToContent && !framing.pin && !isMovedByUser) frameContent();
    draw();
  });
  const frameContent = () => {
    const { center, zoom, markers = [], routePath = [], fitToContent, pin } = framing;
    isMovedByUser = false;
    if (pin) view.show(pin.position, Math.max(view.zoom, PIN_ZOOM));
    else if (fitToContent) {
      view.fit([...markers.map(({ position }) => position), ...followRoads(routePath, markers)]);
    } else if (center) view.show(center, zoom);
    else if (zoom) view.show(view.center, zoom);
  };

  function render(payload: DesktopMapRenderPayload, requestId?: string): void {
    // The pin follows the map; a state that only repeats where it is must not move the map again.
    const isSamePin = payload.pin !== undefined && payload.pin.id === state.pin?.id;
    state = payload;
    const saysView = payload.fitToContent || payload.center || payload.zoom || payload.pin;
    if (saysView) framing = payload;
    if (saysView && !isSamePin) frameContent();
    draw();
    tell({ type: "map.rendered", ...(requestId ? { requestId } : {}) });
  }

  window.addEventListener("message", ({ data: message, source }) => {
    if (source !== window.parent) return;
    if (!isDesktopMapHostMessage(message)) {
      tell({ type: "map.error", payload: { code: "invalid_message", message: "The message is not understood" } });
      return;
    }
    try {
      render(message.type === "map.render" ? message.payload : {}, message.requestId);
    } catch (error) {
      tell({ type: "map.error", payload: { code: "render_failed", message: String(error).slice(0, 500) } });
    }
  });

  const answer = await fetch(`/v1/map.json?language=${encodeURIComponent(window.name)}`).catch(() => undefined);
  if (!answer?.ok) {
    const message = "The map can't be loaded";
    const notice = document.createElement("p");
    notice.role = "alert";
    notice.textContent = message;
    document.body.replaceChildren(notice);
    tell({ type: "map.error", payload: { code: "maps_unavailable", message } });
    return;
  }
  const data = (await answer.json()) as MapData;
  const scenery = buildScenery(data);
  const townAt = ({ lat, lng }: { lat: number; lng: number }) => {
    const wayTo = ({ at }: (typeof data.towns)[number]) => Math.hypot((at[0] - lng) * 0.63, at[1] - lat);
    return data.towns.reduce((near, town) => (wayTo(town) < wayTo(near) ? town : near)).name;
  };
  await Promise.allSettled(["500 14px Inter", "600 14px Inter"].map((font) => document.fonts.load(font)));

  new ResizeObserver(([entry]) => {
    // A hidden map has no size.
    if (!entry?.contentRect.width) return;
    const isFirst = view.width === 1;
    view.resize(entry.contentRect.width, entry.contentRect.height);
    const density = window.devicePixelRatio || 1;
    Object.assign(canvas, { width: view.width * density, height: view.height * density });
    if (isFirst || state.fitToContent) frameContent();
    draw();
  }).observe(document.body);

  followGestures(document.body, view, {
    onMove: drawMoved,
    onSelect: (position) => tell({ type: "map.background-selected", payload: { position } }),
    onRest: () => {
      if (!state.pin) return;
      tell({ type: "map.pin-moved", payload: { pinId: state.pin.id, position: view.center } });
    },
  });
  tell({ type: "map.ready", payload: { capabilities: [...DESKTOP_MAP_CAPABILITIES] } });
}

startMap();
