import { Toast } from "@base-ui/react/toast";
import { type RefObject, useEffect, useLayoutEffect, useRef } from "react";
import { beginToShowToasts, type ToastData, toastManager } from "./toast";
import { ToastItem } from "./toast-item";

const POSITIONS = {
  "top-left": "start-0 top-4 sm:start-4",
  "top-right": "end-0 top-4 sm:end-4",
  "bottom-left": "start-0 bottom-(--toast-inset) sm:start-4",
  "bottom-right": "end-0 bottom-(--toast-inset) sm:end-4",
  "top-center": "top-4 left-1/2 -translate-x-1/2",
  "bottom-center": "bottom-(--toast-inset) left-1/2 -translate-x-1/2",
};

export type ToastPosition = keyof typeof POSITIONS;
export type ToastListProps = { position?: ToastPosition; timeout?: number; limit?: number };

/** The toasts in a corner of the window. */
export function ToastList({ position = "bottom-right", timeout = 5000, limit = 3 }: ToastListProps) {
  const viewport = useRef<HTMLDivElement>(null);
  useEffect(beginToShowToasts, []);
  return (
    <Toast.Provider toastManager={toastManager} timeout={timeout} limit={limit}>
      <Toast.Portal>
        <Toast.Viewport
          ref={viewport}
          data-edge={position.startsWith("top") ? "top" : "bottom"}
          className={`toast-viewport pointer-events-none fixed z-(--layer-toast) flex w-full max-w-100 px-4 outline-none ${POSITIONS[position]}`}
        >
          <ToastItems viewport={viewport} />
        </Toast.Viewport>
      </Toast.Portal>
    </Toast.Provider>
  );
}

const MARGIN = 16;

/** A foot that ends higher than this above the window's lower edge has the toasts below it. */
const TOAST_HEIGHT = 80;

/** How high the feet of pages and drawers reach up where toasts come, so that their buttons stay in reach. */
function heightOfFeet(place: HTMLElement): number {
  const { left, right } = place.getBoundingClientRect();
  const feet = [...document.querySelectorAll("[data-page-foot]")].map((foot) => foot.getBoundingClientRect());
  const covered = feet.filter(
    (foot) =>
      foot.left < right &&
      foot.right > left &&
      foot.top < window.innerHeight &&
      foot.bottom > window.innerHeight - TOAST_HEIGHT,
  );
  return Math.max(0, ...covered.map(({ top }) => window.innerHeight - top));
}

function ToastItems({ viewport }: { viewport: RefObject<HTMLDivElement | null> }) {
  const { toasts } = Toast.useToastManager<ToastData>();
  const newestId = toasts[0]?.id;
  useLayoutEffect(() => {
    const place = viewport.current;
    if (!place || !newestId) return;
    const makeWay = () => place.style.setProperty("--toast-inset", `${heightOfFeet(place) + MARGIN}px`);
    makeWay();
    // A foot may come while a toast stands there: the next change brings the bar that saves it.
    const timer = setInterval(makeWay, 200);
    return () => clearInterval(timer);
  }, [viewport, newestId]);
  return toasts.map((toast) => <ToastItem key={toast.id} toast={toast} />);
}
