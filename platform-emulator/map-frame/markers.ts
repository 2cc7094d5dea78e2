import type { DesktopMapMarker, DesktopMapMarkerKind } from "#sdk/map-frame";
import type { Room } from "./names";
import type { MapView, Pixel } from "./view";

/** Numbered stops are as large as in the dashboard's lists. */
const SIZE = { numbered: 26, plain: 18, group: 26 };
const NUMBER_FONT = "13px";
/** Small markers that would lie on each other are shown as one, until the map is near enough to tell houses apart. */
const PARTED_ZOOM = 15;

const KIND_COLORS: Record<DesktopMapMarkerKind, string> = {
  pickup: "#192338",
  dropoff: "#192338",
  stop: "#192338",
  driver: "#ffffff",
  vehicle: "#ffffff",
};

/** What assistive technology reads; the frame is named after the dashboard's language. */
const words = window.name.startsWith("de")
  ? { pickup: "Abholung", dropoff: "Zustellung", stop: "Stopp", driver: "Fahrer", vehicle: "Fahrzeug", stops: "Stopps" }
  : { pickup: "pickup", dropoff: "dropoff", stop: "stop", driver: "driver", vehicle: "vehicle", stops: "stops" };

const sizeOf = ({ circle }: DesktopMapMarker) => circle?.size ?? (circle?.label ? SIZE.numbered : SIZE.plain);

type MarkerListeners = {
  onSelect: (markerId: string) => void;
  onApproach: () => void;
  /** Tells markers without a number apart. */
  townAt: (position: DesktopMapMarker["position"]) => string;
};

type Group = { first: DesktopMapMarker; others: DesktopMapMarker[]; at: Pixel; size: number; isOpen: boolean };

/** Each marker with those that it hides. */
function groupMarkers(markers: readonly DesktopMapMarker[], view: MapView): Group[] {
  const groups: Group[] = [];
  for (const marker of markers) {
    const at = view.toPixel(marker.position);
    const size = sizeOf(marker);
    const isMoving = marker.kind === "driver" || marker.kind === "vehicle";
    const isOpen = view.zoom < PARTED_ZOOM && size <= SIZE.plain && !isMoving;
    const near = groups.find((group) => group.isOpen && Math.hypot(group.at.x - at.x, group.at.y - at.y) < SIZE.plain);
    if (isOpen && near) {
      near.others.push(marker);
      near.size = SIZE.group;
    } else groups.push({ first: marker, others: [], at, size, isOpen });
  }
  // Near enough, what lies at one address stands in a row. From further away only small ones move aside, to be seen at all.
  const ends = new Map<string, number>();
  for (const { first, at, size, isOpen } of groups) {
    const address = `${first.position.lat} ${first.position.lng}`;
    const end = ends.get(address);
    if (end !== undefined && (isOpen || view.zoom >= PARTED_ZOOM)) at.x = end + size / 2;
    ends.set(address, Math.max(end ?? Number.NEGATIVE_INFINITY, at.x + size / 2));
  }
  return groups;
}

/** The nearest marker in a direction, for whoever goes through them by keyboard. */
export function markerBeside(from: HTMLElement, [right, down]: [x: number, y: number]): HTMLElement | undefined {
  if (!from.matches(".marker")) return undefined;
  const start = from.getBoundingClientRect();
  const others = [...document.querySelectorAll<HTMLElement>(".marker")].flatMap((marker) => {
    const { x, y } = marker.getBoundingClientRect();
    const [ahead, aside] = right
      ? [(x - start.x) * Math.sign(right), y - start.y]
      : [(y - start.y) * Math.sign(down), x - start.x];
    return ahead > 0 && Math.abs(aside) <= ahead ? [{ marker, away: Math.hypot(ahead, aside) }] : [];
  });
  return others.sort((one, other) => one.away - other.away)[0]?.marker;
}

/**
 * Shows markers as buttons, so that they can be reached by keyboard too: one by Tab, the others from there by arrows. Returns
 * the room that they take.
 */
export function showMarkers(
  layer: HTMLElement,
  markers: readonly DesktopMapMarker[],
  view: MapView,
  { onSelect, onApproach, townAt }: MarkerListeners,
): Room[] {
  // Markers that stay keep their buttons, and with them the focus.
  const known = new Map([...(layer.children as HTMLCollectionOf<HTMLElement>)].map((button) => [button.id, button]));
  const rooms: Room[] = [];
  const buttons = groupMarkers(markers, view).map(({ first, others, size, at: { x, y } }) => {
    const button = known.get(first.id) ?? document.createElement("button");
    const { circle, kind = "stop" } = first;
    const isGroup = others.length > 0;
    const label = isGroup ? String(others.length + 1) : (circle?.label ?? "");
    const fontSize = isGroup ? "12px" : (circle?.fontSize ?? NUMBER_FONT);
    button.id = first.id;
    button.className = isGroup ? "marker group" : "marker";
    button.dataset.kind = kind;
    button.textContent = label;
    button.ariaLabel = isGroup
      ? `${label} ${words.stops}`
      : label
        ? `${words[kind]} ${label}`
        : `${words[kind]}, ${townAt(first.position)}`;
    Object.assign(button.style, {
      width: `${size}px`,
      height: `${size}px`,
      background: isGroup ? "" : (circle?.bgColor ?? KIND_COLORS[kind]),
      fontSize,
      transform: `translate(-50%, -50%) translate(${x}px, ${y}px)`,
      // The picked order's stops are the largest or have the largest numbers; no group and no driver may hide them.
      zIndex: size + 3 * Number.parseInt(circle?.fontSize ?? NUMBER_FONT, 10),
    });
    button.onclick = () => {
      if (!isGroup) return onSelect(first.id);
      view.fit(
        [first, ...others].map(({ position }) => position),
        PARTED_ZOOM,
      );
      onApproach();
    };
    rooms.push({ x, y, width: size, height: size });
    return button;
  });
  const stop = buttons.find((button) => button.matches(":focus")) ?? buttons[0];
  for (const button of buttons) button.tabIndex = button === stop ? 0 : -1;
  const isSame =
    buttons.length === layer.children.length && buttons.every((button, index) => button === layer.children[index]);
  if (!isSame) {
    const focused = layer.querySelector<HTMLElement>(":focus");
    layer.replaceChildren(...buttons);
    focused?.focus();
  }
  return rooms;
}
