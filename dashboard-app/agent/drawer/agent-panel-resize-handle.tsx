/*
 * Resizes the panel by pointer or keyboard. While dragging, the width goes only to a CSS variable
 * and a ref, so moving does not render anew; the store gets it once on release. A key press writes
 * both at once.
 */
import { type KeyboardEvent, type PointerEvent, useRef } from "react";
import {
  clampAgentPanelWidth,
  MAX_AGENT_PANEL_WIDTH,
  MIN_AGENT_PANEL_WIDTH,
  useDispatchPanelStore,
} from "#app/session";
import { arrowStep, isRightToLeft } from "#ui/foundation";

const STEP_PX = 24;
const LARGE_STEP_PX = 80;

const publish = (width: number) => document.documentElement.style.setProperty("--ai-panel-width", `${width}px`);

/** The edge of the panel, by which it gets wider. */
export function AgentPanelResizeHandle({ label }: { label: string }) {
  const width = useDispatchPanelStore((state) => state.agentPanelWidth);
  const store = useDispatchPanelStore((state) => state.setAgentPanelWidth);
  // The width during a drag; null means that none is going on, so plain hovering changes nothing.
  const dragged = useRef<number | null>(null);

  const drag = (event: PointerEvent) => {
    if (dragged.current === null) return;
    // The width is the distance to the panel's outer edge: in a window of 1440 pixels, a pointer
    // at 1000 gives 440, or 1000 from right to left, before clamping.
    dragged.current = clampAgentPanelWidth(isRightToLeft(event) ? event.clientX : window.innerWidth - event.clientX);
    publish(dragged.current);
  };
  const release = () => {
    // Letting go can fire both pointer up and lost capture; the second call finds null and stores
    // nothing.
    if (dragged.current !== null) store(dragged.current);
    dragged.current = null;
  };
  const step = (event: KeyboardEvent) => {
    const size = event.shiftKey ? LARGE_STEP_PX : STEP_PX;
    // Both arrows share a formula, as arrowStep supplies the sign: at width 400, a step of 1 gives
    // 376, with Shift 320. Other keys yield undefined and keep their usual effect.
    const wanted = {
      ArrowLeft: width - arrowStep(event) * size,
      ArrowRight: width - arrowStep(event) * size,
      Home: MIN_AGENT_PANEL_WIDTH,
      End: MAX_AGENT_PANEL_WIDTH,
    }[event.key];
    if (wanted === undefined) return;
    event.preventDefault();
    publish(clampAgentPanelWidth(wanted));
    store(wanted);
  };

  return (
    <hr
      aria-label={label}
      aria-orientation="vertical"
      aria-valuemin={MIN_AGENT_PANEL_WIDTH}
      aria-valuemax={MAX_AGENT_PANEL_WIDTH}
      aria-valuenow={width}
      tabIndex={0}
      onPointerDown={(event) => {
        event.preventDefault();
        // With the capture, moves keep arriving here after the pointer has left the thin line.
        event.currentTarget.setPointerCapture(event.pointerId);
        dragged.current = width;
      }}
      onPointerMove={drag}
      onPointerUp={release}
      onPointerCancel={release}
      onLostPointerCapture={release}
      onKeyDown={step}
      // A swipe that begins here is no swipe.
      data-base-ui-swipe-ignore=""
      className="absolute inset-y-0 start-0 z-2 m-0 hidden h-full w-px cursor-col-resize touch-none border-0 bg-trovela-creme-dark outline-none before:absolute before:inset-y-0 before:-inset-x-1.5 hover:bg-trovela-navy/40 focus-visible:w-0.5 focus-visible:bg-trovela-blue lg:block"
    />
  );
}
