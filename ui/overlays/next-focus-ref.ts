import { SWITCHED_OFF } from "#ui/foundation";
import { CONTROLS, canFocus, controlsIn, isPressable } from "./controls";
import { nextPlace } from "./next-place";

const OVERLAYS = "[role=dialog], [role=alertdialog], [role=menu]";

const nameOf = (control: Element) => control.getAttribute("aria-label") ?? control.textContent;
/** The place in the whole list, of which only the entries in sight may be drawn. */
const positionOf = (entry: Element | undefined) =>
  entry?.getAttribute("aria-rowindex") ?? entry?.getAttribute("aria-posinset");

/** What can be pressed around a list in which nothing is left: what comes after it, then what came before. */
function controlsAround(list: HTMLElement): HTMLElement[] {
  const frame = list.closest("[role=dialog], main") ?? document.body;
  const controls = [...frame.querySelectorAll<HTMLElement>(CONTROLS)].filter((control) => !list.contains(control));
  const after = controls.findIndex(
    (control) => list.compareDocumentPosition(control) & Node.DOCUMENT_POSITION_FOLLOWING,
  );
  if (after < 0) return controls.reverse();
  return [...controls.slice(after), ...controls.slice(0, after).reverse()];
}

/**
 * For a list that is worked through entry by entry. When the control that was pressed is gone, by itself or once the overlay
 * that it opened has closed, the next such control gets the keyboard's focus; after the last entry, the next one on the page. This
 * is the ref of the element around the entries.
 */
export function nextFocusRef(element: HTMLElement | null): (() => void) | undefined {
  // React calls it with nothing only where no cleanup was given back.
  if (!element) return undefined;
  const list = element;
  let last:
    | {
        control: HTMLElement;
        name: string | null;
        entry: number;
        children: Element[];
        place: number;
        position: string | null | undefined;
      }
    | undefined;
  const isOverList = (element: Element | null) => {
    const overlay = element?.closest(OVERLAYS);
    return overlay != null && !overlay.contains(list);
  };
  const isInOverlay = () => isOverList(document.activeElement);

  function remember(control: HTMLElement): void {
    const children = [...list.children];
    const entry = children.findIndex((child) => child.contains(control));
    const place = controlsIn(children[entry]).indexOf(control);
    last = { control, name: nameOf(control), entry, children, place, position: positionOf(children[entry]) };
  }

  function goOn(): void {
    if (!last || last.control.isConnected || isInOverlay()) return;
    const { name, place, position } = last;
    const children = [...list.children];
    const entry = nextPlace(last.children, last.entry, children);
    last = undefined;
    // It has only been scrolled out of sight.
    if (position && !children.some((child) => positionOf(child) === position)) return;
    const entries = children.map(controlsIn);
    const following = entries.slice(entry).flat();
    const nearest = following.length > 0 ? following : entries.flat().reverse();
    const counterpart = (entries[entry] ?? entries.at(-1))?.[place];
    const next =
      nearest.find((one) => nameOf(one) === name && canFocus(one)) ??
      (counterpart && canFocus(counterpart) ? counterpart : undefined) ??
      nearest.find(isPressable) ??
      controlsAround(list).find(isPressable);
    next?.focus({ preventScroll: true });
    // A dialog around the list then takes the focus itself, in the next frame once more.
    const keep = () => document.activeElement?.contains(list) && next?.focus({ preventScroll: true });
    requestAnimationFrame(() => requestAnimationFrame(keep));
  }

  const observer = new MutationObserver(() => {
    if (last?.control.isConnected) remember(last.control);
    else if (document.activeElement === document.body) goOn();
  });
  const follow = ({ target }: FocusEvent) => {
    if (target instanceof HTMLElement && list.contains(target)) remember(target);
    else if (!last?.control.isConnected) goOn();
    else if (!isInOverlay()) last = undefined;
  };
  // An overlay may leave the focus nowhere. Who presses beside the list has left it.
  const lose = () =>
    requestAnimationFrame(() => {
      if (document.activeElement !== document.body) return;
      if (!last?.control.isConnected) goOn();
      else if (!last.control.matches(SWITCHED_OFF)) last = undefined;
    });
  // Whoever presses something else on the page has left the list, also while an overlay beside it stays open.
  const leave = ({ target, defaultPrevented }: MouseEvent) => {
    if (defaultPrevented || !(target instanceof Element) || list.contains(target) || isOverList(target)) return;
    if (target.closest(`label, ${CONTROLS}`)) last = undefined;
  };
  observer.observe(list, { childList: true, subtree: true });
  document.addEventListener("mousedown", leave);
  document.addEventListener("focusin", follow);
  document.addEventListener("focusout", lose);
  return () => {
    const { parentElement: page } = list;
    if (last && page) {
      // With its last entry, the list itself may go. The page around it is still there.
      const around = controlsAround(list);
      requestAnimationFrame(() => {
        if (page.isConnected && document.activeElement === document.body) {
          around.find(isPressable)?.focus({ preventScroll: true });
        }
      });
    }
    observer.disconnect();
    document.removeEventListener("mousedown", leave);
    document.removeEventListener("focusin", follow);
    document.removeEventListener("focusout", lose);
  };
}
