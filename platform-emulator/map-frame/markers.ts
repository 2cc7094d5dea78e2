import type { DesktopMapMarker, DesktopMapMarkerKind } from "#sdk/map-frame";
import type { MapView } from "./view";

/** Numbered stops are as large as in the dashboard's lists. */
const SIZE = { numbered: 26, plain: 18 };

const KIND_COLORS: Record<DesktopMapMarkerKind, string> = {
  pickup: "#192338",
  dropoff: "#192338",
  stop: "#192338",
  driver: "#ffffff",
  vehicle: "#ffffff",
};

/** Shows markers as buttons, so that they can be reached by keyboard too. */
export function showMarkers(
  layer: HTMLElement,
  markers: readonly DesktopMapMarker[],
  onSelect: (markerId: string) => void,
): void {
  // Markers that stay keep their buttons, and with them the focus.
  const known = new Map(
    [...(layer.children as HTMLCollectionOf<HTMLElement>)].map((button) => [button.dataset.markerId, button]),
  );
  const buttons = markers.map(({ id, kind = "stop", circle }) => {
    const button = known.get(id) ?? createMarker(id, onSelect);
    button.dataset.kind = kind;
    button.textContent = circle?.label ?? "";
    button.setAttribute("aria-label", [kind, circle?.label].filter(Boolean).join(" "));
    const size = `${circle?.size ?? (circle?.label ? SIZE.numbered : SIZE.plain)}px`;
    Object.assign(button.style, {
      width: size,
      height: size,
      background: circle?.bgColor ?? KIND_COLORS[kind],
      fontSize: circle?.fontSize ?? "13px",
    });
    return button;
  });
  const isSame =
    buttons.length === layer.children.length && buttons.every((button, index) => button === layer.children[index]);
  if (!isSame) layer.replaceChildren(...buttons);
}

function createMarker(id: string, onSelect: (markerId: string) => void): HTMLButtonElement {
  const button = document.createElement("button");
  button.type = "button";
  button.className = "marker";
  button.dataset.markerId = id;
  button.addEventListener("click", () => onSelect(id));
  return button;
}

export function placeMarkers(layer: HTMLElement, markers: readonly DesktopMapMarker[], view: MapView): void {
  for (const [index, { position }] of markers.entries()) {
    const { x, y } = view.toPixel(position);
    const button = layer.children[index] as HTMLElement;
    button.style.transform = `translate(-50%, -50%) translate(${x}px, ${y}px)`;
  }
}
