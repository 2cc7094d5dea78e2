const SOON_MS = 500;
const TEXT_FIELDS = "input, textarea, [contenteditable]";
const CONTROLS = `button, a, label, [role], ${TEXT_FIELDS}`;

let pressedAt = Number.NEGATIVE_INFINITY;
let repeatedAt = Number.NEGATIVE_INFINITY;

/** When the double click began that somebody has just made, if he has: what began since then was meant once. */
export const doubleClickSince = (): number | undefined =>
  performance.now() - repeatedAt < SOON_MS ? pressedAt : undefined;

let release: PromiseWithResolvers<void> | undefined;

/** While the mouse is down: resolves when it is let go. Until then, nothing should move away from under it. */
export const mouseRelease = (): Promise<void> | undefined => release?.promise;

/**
 * A double click means the control that it began on. The first click may be answered in between: what stands there by then,
 * another row or another word, is not pressed. Nor is anything by a key that is held down. Ends with the function that is given
 * back.
 */
export function holdStrayPresses(document: Document): () => void {
  let first: { control: Element; words: string | null } | undefined;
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
    first = { control, words: control.textContent };
  }

  function click(event: MouseEvent): void {
    // Keys and scripts click without a press of the mouse.
    if (isStray && event.detail > 1) stop(event);
  }

  function pressKey(event: KeyboardEvent): void {
    const isPress = event.key === "Enter" || event.key === " ";
    if (isPress && event.repeat && !controlOf(event.target)?.matches(TEXT_FIELDS)) stop(event);
  }

  function hold({ button }: PointerEvent): void {
    // Where another button opens a menu of the system, nobody hears that it was let go.
    if (button === 0) release ??= Promise.withResolvers();
  }

  function letGo(): void {
    const ended = release;
    release = undefined;
    // The click comes first.
    setTimeout(() => ended?.resolve());
  }

  const ending = new AbortController();
  const options = { capture: true, signal: ending.signal };
  document.addEventListener("pointerdown", hold, options);
  document.addEventListener("pointerup", letGo, options);
  document.addEventListener("pointercancel", letGo, options);
  document.addEventListener("mousedown", pressMouse, options);
  document.addEventListener("click", click, options);
  document.addEventListener("keydown", pressKey, options);
  return () => ending.abort();
}

const controlOf = (target: EventTarget | null): Element | null =>
  target instanceof Element ? (target.closest(CONTROLS) ?? target) : null;

/** A star says something else once it is pressed, and may be taken back at once. */
const isSame = (first: { control: Element; words: string | null }, next: Element): boolean =>
  next === first.control && (next.textContent === first.words || next.hasAttribute("aria-pressed"));

function stop(event: Event): void {
  event.preventDefault();
  event.stopImmediatePropagation();
}
