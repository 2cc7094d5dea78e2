/*
 * Turns pointer, wheel, key and button input into changes of the shared view. Each change reports
 * onMove at once and onRest after a pause, while a press that hardly moves becomes onSelect. The
 * press in progress is kept in one variable from pointerdown until the pointer is released or
 * cancelled.
 */
import type { DesktopMapPosition } from "#sdk/map-frame";
import { markerBeside } from "./markers";
import type { MapView, Pixel } from "./view";

type Listeners = {
  /** The view has changed. */
  onMove: () => void;
  /** The user let go after a change. */
  onRest: () => void;
  /** The user pointed at the map beside the markers. */
  onSelect: (position: DesktopMapPosition) => void;
};

const CLICK_TOLERANCE = 4;
const REST_MS = 200;
const KEY_STEP = 80;
/** Lower maps lie in a page or drawer that the wheel moves. */
const WHEEL_HEIGHT = 320;

const KEY_MOVES: Record<string, [x: number, y: number]> = {
  ArrowLeft: [-KEY_STEP, 0],
  ArrowRight: [KEY_STEP, 0],
  ArrowUp: [0, -KEY_STEP],
  ArrowDown: [0, KEY_STEP],
};

/** Lets the user move the map with pointer, wheel, keys and the two buttons, and go from marker to marker. */
export function followGestures(body: HTMLElement, view: MapView, { onMove, onRest, onSelect }: Listeners): void {
  let held: { start: Pixel; last: Pixel; isDrag: boolean } | undefined;
  let rest: number | undefined;

  const moved = () => {
    onMove();
    // Each change restarts the wait, so onRest runs once, 200 ms after the last of a series.
    window.clearTimeout(rest);
    rest = window.setTimeout(onRest, REST_MS);
  };
  const zoom = (steps: number, point: Pixel = { x: view.width / 2, y: view.height / 2 }) => {
    view.zoomAt(point, steps);
    moved();
  };

  body.addEventListener("pointerdown", ({ clientX: x, clientY: y, target, pointerId }) => {
    // Presses on buttons, markers included, start no drag and keep their own click.
    if ((target as Element).closest("button")) return;
    held = { start: { x, y }, last: { x, y }, isDrag: false };
    // Moves keep arriving here even when the pointer leaves the element.
    body.setPointerCapture(pointerId);
  });
  body.addEventListener("pointermove", ({ clientX: x, clientY: y }) => {
    if (!held) return;
    // Once a drag, it stays one, even back at the start. A shift of 3 by 3 pixels is 4.24 and
    // counts; 2 by 3 is 3.6 and does not.
    held.isDrag ||= Math.hypot(x - held.start.x, y - held.start.y) > CLICK_TOLERANCE;
    if (!held.isDrag) return;
    // Old minus new, so the land follows the pointer: 10 pixels to the right move the view 10 to
    // the left.
    view.pan(held.last.x - x, held.last.y - y);
    held.last = { x, y };
    moved();
  });
  body.addEventListener("pointerup", ({ clientX: x, clientY: y }) => {
    if (held && !held.isDrag) onSelect(view.toPosition({ x, y }));
    held = undefined;
  });
  body.addEventListener("pointercancel", () => {
    held = undefined;
  });
  body.addEventListener(
    "wheel",
    (event) => {
      // With Ctrl, which browsers also report for a pinch on a touchpad, low maps zoom as well.
      if (view.height < WHEEL_HEIGHT && !event.ctrlKey) return;
      event.preventDefault();
      // Scrolling up by 300 zooms in one step and keeps to the point under the pointer. Stopping
      // the page from scrolling requires the listener not to be passive.
      zoom(-event.deltaY / 300, { x: event.clientX, y: event.clientY });
    },
    { passive: false },
  );
  body.addEventListener("keydown", ({ key, target }) => {
    const move = KEY_MOVES[key];
    // An arrow key goes to a marker in that direction if there is one, and otherwise moves the map
    // by 80 pixels.
    const marker = move && markerBeside(target as HTMLElement, move);
    if (marker) {
      marker.focus({ preventScroll: true });
      const { x, y } = marker.getBoundingClientRect();
      // A marker out of sight is brought to the middle: at x 900 in a view 800 wide the map pans
      // by 500. Focus must not scroll by itself, or the position would be off.
      if (x < 0 || y < 0 || x > view.width || y > view.height) view.pan(x - view.width / 2, y - view.height / 2);
      moved();
    } else if (move) {
      view.pan(...move);
      moved();
    } else if (key === "+" || key === "-") zoom(key === "+" ? 1 : -1);
  });
  for (const button of document.querySelectorAll<HTMLElement>("[data-zoom]")) {
    button.addEventListener("click", () => zoom(Number(button.dataset.zoom)));
  }
}
