import { controlsIn, isPressable } from "./controls";

/** Notes where a control stands. Once it is gone, the function that is given back finds what can be pressed next to it. */
export function noteNeighbours(control: Element): () => HTMLElement | undefined {
  const places: { parent: Element; index: number }[] = [];
  for (let child = control; child.parentElement && child !== document.body; child = child.parentElement) {
    places.push({ parent: child.parentElement, index: [...child.parentElement.children].indexOf(child) });
  }
  return () => {
    for (const { parent, index } of places) {
      if (!parent.isConnected || parent === document.body) continue;
      const controls = [...parent.children].map(controlsIn);
      const next = [...controls.slice(index).flat(), ...controls.slice(0, index).flat().reverse()].find(isPressable);
      if (next) return next;
    }
    return undefined;
  };
}

/**
 * The keyboard's focus is back on a control that may be taken away by what it has begun: then its neighbour has it. A list that
 * leads the focus itself is asked first.
 */
export function followWhenGone(control: HTMLElement, neighbour: () => HTMLElement | undefined): void {
  const observer = new MutationObserver(check);
  function check(): void {
    if (control.isConnected) return;
    end();
    requestAnimationFrame(() =>
      requestAnimationFrame(() => {
        if (document.activeElement === document.body) neighbour()?.focus({ preventScroll: true });
      }),
    );
  }
  const goOn = ({ target }: Event) => target !== control && end();
  function end(): void {
    observer.disconnect();
    document.removeEventListener("focusin", goOn);
    document.removeEventListener("mousedown", goOn);
  }
  observer.observe(document.body, { childList: true, subtree: true });
  document.addEventListener("focusin", goOn);
  document.addEventListener("mousedown", goOn);
  check();
}
