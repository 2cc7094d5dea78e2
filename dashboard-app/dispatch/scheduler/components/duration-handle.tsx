/*
 * Lets a mouse pull the edge of an order and turns the distance into a duration. Pressing stores a
 * pull in a ref, moving updates it and reports a preview, and letting go commits the last
 * duration. Escape or a cancelled pointer drops the pull instead.
 */
import { type PointerEvent, useEffect, useRef, useState } from "react";
import { cn } from "#ui/foundation";
import { resizedDuration } from "../rules/scheduler-time";

type DurationHandleProps = {
  /** Minutes of the day. */
  start: number;
  latestEnd: number;
  duration: number;
  /** Pixels. */
  minuteWidth: number;
  onPreview: (duration: number) => void;
  onCommit: (duration: number) => void;
  onCancel: () => void;
};

/**
 * "before" stays as it was at the press; "duration" follows the pointer.
 */
type Pull = { pointerX: number; before: number; duration: number };

/** The right edge of an order, by which a mouse makes it longer or shorter. Everyone else uses the order's card. */
export function DurationHandle({
  start,
  latestEnd,
  duration,
  minuteWidth,
  onPreview,
  onCommit,
  onCancel,
}: DurationHandleProps) {
  const pull = useRef<Pull | undefined>(undefined);
  const [isHeld, setHeld] = useState(false);
  const cancel = useRef(() => {});
  // Renewed on each render, so the key listener, bound once per pull, reaches the latest onCancel.
  cancel.current = () => {
    pull.current = undefined;
    setHeld(false);
    onCancel();
  };

  useEffect(() => {
    if (!isHeld) return;
    const onKeyDown = (event: KeyboardEvent) => {
      if (event.key === "Escape") cancel.current();
    };
    window.addEventListener("keydown", onKeyDown);
    return () => window.removeEventListener("keydown", onKeyDown);
  }, [isHeld]);

  function begin(event: PointerEvent<HTMLDivElement>): void {
    if (event.button !== 0) return;
    event.preventDefault();
    // Keeps the pointer's events coming here after it has left the narrow edge.
    event.currentTarget.setPointerCapture(event.pointerId);
    pull.current = { pointerX: event.clientX, before: duration, duration };
    setHeld(true);
  }
  function move({ clientX }: PointerEvent): void {
    const held = pull.current;
    if (!held || minuteWidth <= 0) return;
    // Measured from the press, not from the last move. With start 540, before 60 and 2 pixels a
    // minute, 30 pixels to the right want the end at 615.
    const wantedEnd = start + held.before + (clientX - held.pointerX) / minuteWidth;
    held.duration = resizedDuration(start, wantedEnd, latestEnd, held.before);
    onPreview(held.duration);
  }
  function release(): void {
    const held = pull.current;
    if (!held) return;
    // After Escape the pull is already gone, so letting go commits nothing.
    pull.current = undefined;
    setHeld(false);
    onCommit(held.duration);
  }

  return (
    <div
      aria-hidden="true"
      data-testid="duration-handle"
      className={cn(
        "absolute inset-y-0 -end-1 hidden w-2.5 cursor-ew-resize touch-none items-center justify-center pointer-fine:flex",
        "opacity-0 group-hover:opacity-100",
        isHeld && "opacity-100",
      )}
      onPointerDown={begin}
      onPointerMove={move}
      onPointerUp={release}
      onPointerCancel={() => pull.current && cancel.current()}
    >
      <span className="h-5 w-1 rounded-full bg-trovela-navy" />
    </div>
  );
}
