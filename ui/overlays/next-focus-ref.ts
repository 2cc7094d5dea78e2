const CONTROLS = "a[href], button, input, select, textarea, [tabindex='0']";

const nameOf = (control: Element) => control.getAttribute("aria-label") ?? control.textContent;

/**
 * For a list that is worked through entry by entry. When the control that was pressed is gone, by itself or once the overlay
 * that it opened has closed, the next such control gets the keyboard's focus. This is the ref of the element around the entries.
 */
export function nextFocusRef(element: HTMLElement | null): (() => void) | undefined {
  // React calls it with nothing only where no cleanup was given back.
  if (!element) return undefined;
  const list = element;
  let last: { control: HTMLElement; name: string | null; entry: number; place: number } | undefined;
  const isInOverlay = () => {
    const overlay = document.activeElement?.closest("[role=dialog], [role=alertdialog], [role=menu]");
    return overlay != null && !overlay.contains(list);
  };

  function remember(control: HTMLElement): void {
    const entry = [...list.children].findIndex((child) => child.contains(control));
    const place = [...(list.children[entry]?.querySelectorAll(CONTROLS) ?? [])].indexOf(control);
    last = { control, name: nameOf(control), entry, place };
  }

  function goOn(): void {
    if (!last || last.control.isConnected || isInOverlay()) return;
    const { name, entry, place } = last;
    last = undefined;
    const entries = [...list.children].map((child) => [...child.querySelectorAll<HTMLElement>(CONTROLS)]);
    const following = entries.slice(entry).flat();
    const alike = (following.length > 0 ? following : entries.flat().reverse()).find((one) => nameOf(one) === name);
    const next = alike ?? (entries[entry] ?? entries.at(-1))?.[place];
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
      else if (!last.control.matches(":disabled")) last = undefined;
    });
  observer.observe(list, { childList: true, subtree: true });
  document.addEventListener("focusin", follow);
  document.addEventListener("focusout", lose);
  return () => {
    observer.disconnect();
    document.removeEventListener("focusin", follow);
    document.removeEventListener("focusout", lose);
  };
}
