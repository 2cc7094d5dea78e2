/*
 * Shows a tooltip for the focused point in one element that is made at the first paint and reused
 * until it is destroyed. A paint stores the request, derives sorted points and content, lets the
 * host or the default writer fill the element, then computes the anchor and places it. The current
 * request and anchor are shared state: hiding clears them, which also turns a pending reposition
 * into nothing. Portal, custom body and motion are optional partners, each told when the tooltip
 * goes away.
 */
import { placeTooltip, sortFocusRows } from "../focus/tooltip-placement";
import type { FocusPoint, ScenePointer } from "../scene/scene";
import { tooltipAnchor } from "./tooltip-anchor";
import { writeTooltipBody } from "./tooltip-body";
import { contentText, tooltipContent } from "./tooltip-content";
import type {
  TooltipBodyChange,
  TooltipContent,
  TooltipExtension,
  TooltipOptions,
  TooltipPortalFactory,
  TooltipRequest,
} from "./tooltip-types";

const PORTAL_MARK = "data-ts-chart-tooltip-portal";

/** The box beside the focused point that tells its values. */
export const ChartTooltip: TooltipExtension = {
  create({ container, motion, dismiss, bodyChange }) {
    const document = container.ownerDocument;
    const window = document.defaultView;
    let options: TooltipOptions = {};
    let element: HTMLElement | undefined;
    let observer: ResizeObserver | undefined;
    let request: TooltipRequest | undefined;
    // Compared by identity, so a new point object counts as another point even when its values are
    // equal.
    let lastPoint: FocusPoint | undefined;
    let anchor: ScenePointer | undefined;
    // The pending animation frame, or 0 when none is waiting.
    let frame = 0;
    /** The text must be written again. */
    let stale = true;
    let portal: { factory: TooltipPortalFactory; instance: ReturnType<TooltipPortalFactory["create"]> } | undefined;
    let custom: { change: TooltipBodyChange; body: HTMLElement; drawn?: TooltipRequest } | undefined;

    const schedulePosition = () => {
      // However many calls come before the next frame, they lead to one placement.
      if (!request || !anchor || frame) return;
      if (!window?.requestAnimationFrame) return position();
      frame = window.requestAnimationFrame(() => {
        // Cleared before placing, so that a size change caused by the placement can ask for
        // another frame.
        frame = 0;
        position();
      });
    };

    const makeElement = (): HTMLElement => {
      if (element) return element;
      const made = document.createElement("div");
      made.hidden = true;
      Object.assign(made.style, { position: "absolute", width: "max-content" });
      made.addEventListener("keydown", (event) => {
        // Escape is taken only while the tooltip is held; otherwise the key goes on to whoever
        // else listens.
        if (event.key !== "Escape" || !request?.pinned) return;
        event.preventDefault();
        event.stopPropagation();
        dismiss();
      });
      if (typeof ResizeObserver === "function") {
        // Content drawn later by a host can change the size after the paint, and the place depends
        // on the size.
        observer = new ResizeObserver(schedulePosition);
        observer.observe(made);
      }
      container.append(made);
      element = made;
      return made;
    };

    const syncPortal = (own: HTMLElement) => {
      const given = options.portal;
      // A portal is given either as the factory itself or as an object with `use`, whose whole
      // content is then passed on as the portal's options.
      const factory = given && ("create" in given ? (given as TooltipPortalFactory) : given.use);
      const portalOptions = given && "use" in given ? (given as Record<string, unknown>) : {};
      // The same factory keeps its instance and gets the new options only. Another factory means
      // destroying the old instance before the new one is created.
      if (factory && portal?.factory === factory) return portal.instance.update(portalOptions);
      if (!factory && !portal) return;
      portal?.instance.destroy();
      portal = undefined;
      if (factory) {
        portal = { factory, instance: factory.create({ container, element: own, schedulePosition }, portalOptions) };
        return;
      }
      // Without a portal any longer, the element goes back into the container and loses the
      // attributes and styles that placement elsewhere may have left on it.
      if (own.parentElement !== container) container.append(own);
      own.removeAttribute("popover");
      own.removeAttribute(PORTAL_MARK);
      Object.assign(own.style, { position: "absolute", zIndex: "1", right: "auto", bottom: "auto", margin: "0" });
    };

    const position = () => {
      if (!element || !request || !anchor) return;
      const { scene, surface } = request;
      const { placement, offset } = options;
      if (portal) {
        // The portal's answer decides visibility: if it could not place the element, the element
        // stays hidden.
        element.hidden = !portal.instance.position({ scene, surface, anchor, placement, offset });
        return;
      }
      // The element must be displayed at this point, as a hidden one has an offset width and
      // height of 0.
      const place = placeTooltip({
        anchor,
        width: element.offsetWidth,
        height: element.offsetHeight,
        bounds: { left: 0, top: 0, right: scene.width, bottom: scene.height },
        placement,
        offset,
      });
      element.style.left = `${place.left}px`;
      element.style.top = `${place.top}px`;
    };

    const takeDownCustomBody = () => {
      // Null tells the host to take down what it drew; forgetting the body makes the next custom
      // paint create a fresh one.
      custom?.change(null);
      custom = undefined;
    };

    /** Lets the host draw the body. False when it does not want to. */
    const drawCustomBody = (
      own: HTMLElement,
      current: TooltipRequest,
      points: readonly FocusPoint[],
      content: TooltipContent,
    ) => {
      // Asked for at each paint, because the host may come, go or be replaced in between. A
      // replaced callback gets its null before the new one draws.
      const change = bodyChange();
      if (custom && custom.change !== change) takeDownCustomBody();
      if (!change) return false;
      if (!custom) {
        const body = document.createElement("div");
        body.className = "ts-chart-tooltip__body";
        own.replaceChildren(body);
        custom = { change, body };
      }
      const { body, drawn } = custom;
      const { point, pinned, scene } = current;
      // Controls in the body can be reached only while the tooltip is held.
      body.inert = !pinned;
      own.setAttribute("aria-label", contentText(content));
      // Compares the members rather than the arrays, and ignores their order: [a, b] matches [b,
      // a].
      const samePoints = drawn?.points.length === points.length && points.every((one) => drawn.points.includes(one));
      if (stale || drawn?.scene !== scene || drawn.pinned !== pinned || !samePoints) {
        change({ element: body, primaryPoint: point, points, content, pinned, dismiss });
        // Keeps the sorted points that were really drawn, as the next comparison needs those and
        // not the ones of the raw request.
        custom.drawn = { ...current, points };
      }
      return true;
    };

    const finishHiding = () => {
      portal?.instance.hide();
      if (element) element.hidden = true;
      takeDownCustomBody();
    };

    const hide = () => {
      // Cleared before any fade starts. A paint during the fade sets a request again, and that is
      // how the callback below knows that it must not hide.
      request = undefined;
      anchor = undefined;
      // With nothing visible there is nothing to fade, but portal and custom body are still taken
      // down.
      if (!element || element.hidden) return finishHiding();
      const hidden = () => {
        // The focus may have come back while the tooltip faded.
        if (!request) finishHiding();
      };
      // Hides at once when there is no motion or when it declines.
      if (!motion?.hide(element, options.motion, hidden)) finishHiding();
    };

    return {
      update(next) {
        // Identity decides here: a new options object makes a custom body redraw even if its
        // entries are equal.
        if (next !== options) stale = true;
        options = next;
        if (element) syncPortal(element);
      },
      paint(next) {
        const { point, scene, pinned } = next;
        if (point !== lastPoint) stale = true;
        lastPoint = point;
        request = next;
        // Leaves before an element is made, so a tooltip shown only when held costs nothing until
        // then.
        if (options.visibility === "pinned" && !pinned) return hide();

        const own = makeElement();
        syncPortal(own);
        // Taken before anything changes, so that motion can compare the former state with the
        // painted one.
        const snapshot = motion?.beforePaint(own);
        // Invisible but laid out: the element can be measured, yet is not seen at its former place
        // with its new content.
        own.style.visibility = "hidden";
        own.hidden = false;
        own.className = options.className ? `ts-chart-tooltip ${options.className}` : "ts-chart-tooltip";

        const points = sortFocusRows(next.points, scene, options.sort);
        const content = tooltipContent(point, points, scene, options);
        const isCustom = drawCustomBody(own, next, points, content);
        // Line breaks in a formatted string are kept, whereas a host's body gets ordinary wrapping
        // and sets its own padding.
        own.style.whiteSpace = isCustom ? "normal" : "pre-line";
        own.style.padding = isCustom ? "0" : "0.5rem 0.65rem";
        if (!isCustom) writeTooltipBody(own, content);
        // Reset only after the custom body had its chance to see it. The default body is written
        // at every paint regardless.
        stale = false;
        describe(own, content, isCustom, pinned);
        own.style.pointerEvents = pinned ? "auto" : "none";
        own.style.userSelect = pinned ? "text" : "none";
        own.dataset.sticky = String(pinned);

        anchor = tooltipAnchor(points, next, options.anchor);
        // Placed directly instead of through a frame, so that the place is right before the
        // element becomes visible.
        position();
        own.style.removeProperty("visibility");
        motion?.afterPaint(own, snapshot, options.motion);
      },
      hide,
      contains: (node) => element?.contains(node) ?? false,
      destroy() {
        hide();
        // Hiding may have started a fade that ends later; this finishes it now, while portal and
        // element still exist.
        finishHiding();
        portal?.instance.destroy();
        portal = undefined;
        if (frame) window?.cancelAnimationFrame(frame);
        if (element) motion?.destroy(element);
        observer?.disconnect();
        element?.remove();
        element = undefined;
      },
    };
  },
};

/** A held tooltip with a body of its own is a small dialog; any other one is told when it changes. */
function describe(element: HTMLElement, content: TooltipContent, isCustom: boolean, pinned: boolean): void {
  // Plain text speaks for itself. Rows are hidden from assistive technology, and a host's body can
  // hold anything, so both need the label.
  if (isCustom || typeof content !== "string") element.setAttribute("aria-label", contentText(content));
  else element.removeAttribute("aria-label");
  const isDialog = isCustom && pinned;
  element.setAttribute("role", isDialog ? "dialog" : "status");
  if (isDialog) {
    element.setAttribute("aria-modal", "false");
    element.removeAttribute("aria-live");
  } else {
    element.removeAttribute("aria-modal");
    element.setAttribute("aria-live", "polite");
  }
}
