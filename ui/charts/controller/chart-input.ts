/*
 * Turns the events of a chart's container into calls on the focus keeper: pointer events become
 * positions in the scene, keys become steps, activation or dismissal. What ends a focus asks first
 * who drives it and whether it is pinned. The listeners share one abort signal, so the returned
 * function removes them together.
 */
import type { ScenePointer } from "../scene/scene";
import type { ChartFocusKeeper } from "./chart-focus";
import type { ChartOptions } from "./chart-options";

type InputRequest = {
  container: HTMLElement;
  options: () => ChartOptions;
  focus: ChartFocusKeeper;
  toScene: (event: MouseEvent) => ScenePointer | null;
  /** Whether an event comes from an element that a control put into the chart. */
  isControl: (node: Node) => boolean;
};

/** Listens to pointer and keys. Returns the function that ends it. */
export function listenToInput({ container, options, focus, toScene, isControl }: InputRequest): () => void {
  const ended = new AbortController();
  const { signal } = ended;
  const listen = <Name extends keyof HTMLElementEventMap>(
    name: Name,
    handle: (event: HTMLElementEventMap[Name]) => void,
  ) => container.addEventListener(name, handle, { signal });
  const target = (event: Event) => event.target as Node;
  // Asks the options at each event, so a changed definition counts without listening anew.
  const takesPointer = (event: Event) =>
    options().definition.pointer !== false && !isControl(target(event)) && !focus.tooltip.contains(target(event));

  const follow = (event: PointerEvent) => {
    if (!takesPointer(event)) return;
    const position = toScene(event);
    if (position) focus.pointAt(position);
  };
  const endPointer = () => {
    if (focus.isDrivenBy("pointer") && !focus.isPinned()) focus.leave();
  };

  listen("pointermove", follow);
  // A finger does not hover: it points where it touches.
  listen("pointerdown", (event) => event.pointerType !== "mouse" && follow(event));
  // The browser cancels a touch when it takes it over, for instance to scroll, and sends no more
  // moves for it.
  listen("pointercancel", endPointer);
  listen("mouseleave", endPointer);
  listen("click", (event) => {
    // The composed path is fixed when the event is dispatched. It still leads through the tooltip
    // if a handler has meanwhile removed the clicked element from it.
    if (
      !takesPointer(event) ||
      event.composedPath().some((node) => node instanceof Node && focus.tooltip.contains(node))
    )
      return;
    const position = toScene(event);
    if (position) focus.click(position);
  });

  listen("keydown", (event) => {
    if (isControl(target(event))) return;
    if (event.key === "Escape") {
      // With nothing to end, Escape is left to the page, for instance to a dialog around the
      // chart.
      if (!focus.canDismiss()) return;
      event.preventDefault();
      return focus.dismiss();
    }
    if (options().definition.keyboard === false || event.ctrlKey || event.metaKey || event.altKey) return;
    const isActivation = event.key === "Enter" || event.key === " ";
    // Only a key that was answered is withheld from the page, so other keys keep their usual
    // effect, such as scrolling.
    if (isActivation ? focus.activate() : focus.step(event.key)) event.preventDefault();
  });
  listen("focusin", (event) => {
    const { definition } = options();
    // Browsers do not as a rule match `:focus-visible` after a mouse click, so a click does not
    // jump to the first point.
    const byKeyboard = (event.target as Element).matches("svg.ts-chart:focus-visible");
    if (byKeyboard && definition.keyboard !== false && !focus.isPinned()) focus.step("Home");
  });
  listen("focusout", () => {
    if (focus.isDrivenBy("keyboard") && !focus.isPinned()) focus.leave();
  });

  const dismissOutside = (event: Event) => {
    const node = target(event);
    if (focus.isPinned() && !container.contains(node) && !focus.tooltip.contains(node)) focus.dismiss();
  };
  // Listens on the document in the capture phase, so an element of the page that stops the event
  // on its way cannot keep a pinned focus open.
  container.ownerDocument.addEventListener("pointerdown", dismissOutside, { capture: true, signal });
  return () => ended.abort();
}
