const TEXTS = {
  en: "No connection. You can go on as soon as you are online again.",
  de: "Keine Verbindung. Sobald Sie wieder online sind, geht es weiter.",
};

/** The page goes on changing below the notice. */
const LOOK_AGAIN_MS = 500;
const EDGE = 8;
const STEP = 12;

/** In one line it fits into the foot of a list, in two beside a dialog's buttons. */
const WIDTHS = ["calc(100vw - 1rem)", "18rem"];

/** It needs no code or texts that may themselves be missing. Returns the function that takes it away. */
export function sayThatLineIsGone(): () => void {
  const notice = Object.assign(document.createElement("p"), {
    role: "status",
    className:
      "pointer-events-none fixed z-(--layer-toast) w-max rounded-md border border-amber-border " +
      "bg-amber-bg px-4 py-2 text-amber-text text-sm shadow-float",
    textContent: document.documentElement.lang.startsWith("en") ? TEXTS.en : TEXTS.de,
  });
  document.body.append(notice);
  placeFreely(notice);
  const timer = setInterval(() => coversControl(notice.getBoundingClientRect()) && placeFreely(notice), LOOK_AGAIN_MS);
  return () => {
    clearInterval(timer);
    notice.remove();
  };
}

/** Puts the notice as low as it covers nothing that can be pressed. Where there is no such place, it stands at the bottom. */
function placeFreely(notice: HTMLElement): void {
  const put = (left: number, top: number) => Object.assign(notice.style, { left: `${left}px`, top: `${top}px` });
  for (const maxWidth of WIDTHS) {
    notice.style.maxWidth = maxWidth;
    const { offsetWidth: width, offsetHeight: height } = notice;
    const end = window.innerWidth - width - EDGE;
    for (let top = window.innerHeight - height - EDGE; top >= 0; top -= STEP) {
      const left = [(end + EDGE) / 2, EDGE, end].find((x) => !coversControl(new DOMRect(x, top, width, height)));
      if (left !== undefined) return void put(left, top);
    }
  }
  put((window.innerWidth - notice.offsetWidth) / 2, window.innerHeight - notice.offsetHeight - EDGE);
}

function coversControl({ left, top, right, bottom }: DOMRect): boolean {
  for (let y = top; y < bottom + STEP; y += STEP) {
    for (let x = left; x < right + STEP; x += STEP) {
      // The notice lets it through to what lies below. Outside of the window there is nothing.
      const point = [Math.min(x, right), Math.min(y, bottom)] as const;
      const below = document.elementFromPoint(...point);
      if (!below || below.closest("a, button, input, select, textarea, label")) return true;
      if (getComputedStyle(below).cursor === "pointer") return true;
      // A locked button lets it through too, and may be free in a moment.
      if (
        [...below.querySelectorAll(":scope > :is(:disabled, [aria-disabled=true])")].some((locked) =>
          isIn(locked, ...point),
        )
      )
        return true;
    }
  }
  return false;
}

function isIn(element: Element, x: number, y: number): boolean {
  const { left, top, right, bottom } = element.getBoundingClientRect();
  return left <= x && x <= right && top <= y && y <= bottom;
}
