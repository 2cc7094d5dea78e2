const SOON_MS = 500;
const TEXT_FIELDS = "input, textarea, [contenteditable]";
const CONTROLS = `button, a, label, [role], ${TEXT_FIELDS}`;

let pressedAt = Number.NEGATIVE_INFINITY;
let repeatedAt = Number.NEGATIVE_INFINITY;

/** When the double click began that somebody has just made, if he has: what began since then was meant once. */
export const doubleClickSince = (): number | undefined =>
  performance.now() - repeatedAt < SOON_MS ? pressedAt : undefined;

type Press = { control: Element; words: string | null; place: DOMRect };

/**
 * A press means the control that it began on, also if that has moved away from under the mouse before it is let go: whoever leaves
 * a field may bring its error, and the button below slides. So does a double click. The first click may be answered in between:
 * what stands there by then, another row or another word, is not pressed. Nor is anything by a key that is held down. Ends with
 * the function that is given back.
 */
export function holdStrayPresses(document: Document): () => void {
  let first: Press | undefined;
  let isStray = false;

  function pressMouse(event: MouseEvent): void {
    const { target, detail } = event;
    const control = controlOf(target);
    if (!control) return;
    isStray = detail > 1 && first !== undefined && !isSame(first, control);
    if (isStray) {
      // Nor does it take the keyboard's focus.
      event.preventDefault();
      return;
    }
    if (detail > 1) repeatedAt = performance.now();
    else pressedAt = performance.now();
    first = { control, words: control.textContent, place: control.getBoundingClientRect() };
  }

  function click(event: MouseEvent): void {
    // Keys and scripts click without a press of the mouse.
    if (event.detail === 0) return;
    if (isStray) stop(event);
    else if (first && hasSlidAway(first, event)) {
      stop(event);
      // As the mouse would: `click()` is taken for a key, and forgets that Ctrl is held.
      first.control.dispatchEvent(new MouseEvent("click", event));
    }
  }

  function pressKey(event: KeyboardEvent): void {
    const isPress = event.key === "Enter" || event.key === " ";
    if (isPress && event.repeat && !controlOf(event.target)?.matches(TEXT_FIELDS)) stop(event);
  }

  const ending = new AbortController();
  const options = { capture: true, signal: ending.signal };
  document.addEventListener("mousedown", pressMouse, options);
  document.addEventListener("click", click, options);
  document.addEventListener("keydown", pressKey, options);
  return () => ending.abort();
}

const controlOf = (target: EventTarget | null): Element | null =>
  target instanceof Element ? (target.closest(CONTROLS) ?? target) : null;

/** Whether the mouse is let go where the control stood that it was pressed on, but no longer stands. */
function hasSlidAway({ control, place }: Press, event: MouseEvent): boolean {
  // The browser then clicks what is around both places. Any other click ends a later press, which some fields keep back.
  const target = event.target as Node;
  if (target === control || !target.contains(control) || control.matches(":disabled")) return false;
  // What has opened over the control, such as its menu, has not moved it.
  const now = control.getBoundingClientRect();
  return now.width > 0 && isIn(place, event) && !isIn(now, event);
}

const isIn = ({ left, right, top, bottom }: DOMRect, { clientX: x, clientY: y }: MouseEvent): boolean =>
  x >= left && x <= right && y >= top && y <= bottom;

/** A star says something else once it is pressed, and may be taken back at once. */
const isSame = (first: { control: Element; words: string | null }, next: Element): boolean =>
  next === first.control && (next.textContent === first.words || next.hasAttribute("aria-pressed"));

function stop(event: Event): void {
  event.preventDefault();
  event.stopImmediatePropagation();
}
