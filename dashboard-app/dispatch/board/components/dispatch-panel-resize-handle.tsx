/*
 * Turns drags and arrow keys on a separator into widths for the list. Both measure the panel
 * afresh and report to onResize; nothing is stored or applied here.
 */
import type { KeyboardEvent, PointerEvent, RefObject } from "react";
import { useTranslations } from "#ui/environment";
import { arrowStep, cn, isRightToLeft } from "#ui/foundation";

type DispatchPanelResizeHandleProps = {
  /** The list at whose end the handle stands. */
  panel: RefObject<HTMLElement | null>;
  /**
   * Gets the raw width without limits. It can be negative when the pointer passes the far edge, so
   * the owner has to clamp it.
   */
  onResize: (widthPx: number) => void;
  className?: string;
  disabled?: boolean;
};

const KEY_STEP_PX = 24;

/** The line between a list and the map, by which the list gets wider. */
export function DispatchPanelResizeHandle({
  panel,
  onResize,
  className,
  disabled = false,
}: DispatchPanelResizeHandleProps) {
  const t = useTranslations("dispatchBoard");
  const box = () => panel.current?.getBoundingClientRect() ?? { left: 0, right: 0, width: 0 };
  const drag = (event: PointerEvent<HTMLHRElement>) => {
    // Capture marks a running drag; without this check mere hovering would resize.
    if (!event.currentTarget.hasPointerCapture(event.pointerId)) return;
    // Measured from the edge opposite the handle: left 100 and pointer 420 give 320.
    onResize(isRightToLeft(event) ? box().right - event.clientX : event.clientX - box().left);
  };
  const step = (event: KeyboardEvent) => {
    const direction = arrowStep(event);
    if (!direction) return;
    // Stands after the check, so that Tab and other keys keep their effect.
    event.preventDefault();
    onResize(box().width + direction * KEY_STEP_PX);
  };
  return (
    <hr
      aria-label={t("resizeList")}
      aria-orientation="vertical"
      tabIndex={disabled ? -1 : 0}
      onPointerDown={(event) => !disabled && event.currentTarget.setPointerCapture(event.pointerId)}
      onPointerMove={drag}
      onKeyDown={disabled ? undefined : step}
      className={cn(
        "relative z-1 h-full w-px shrink-0 cursor-col-resize touch-none border-0 bg-trovela-creme outline-none",
        "before:absolute before:inset-y-0 before:-inset-x-1 hover:bg-trovela-navy/40",
        "focus-visible:bg-trovela-blue focus-visible:ring-2 focus-visible:ring-trovela-blue",
        className,
      )}
    />
  );
}
