import { ChevronsRight } from "lucide-react";
import { type CSSProperties, type MouseEvent, type PointerEvent, useEffect, useRef, useState } from "react";
import { cn, isRightToLeft } from "#ui/foundation";

/** The thumb with the space around it, which it cannot travel. */
const THUMB_ALLOWANCE_PX = 56;
const CONFIRMED_FROM = 0.9;
/** Nobody reads the next step so quickly: the press still meant the one before. */
const READING_MS = 500;

type SwipeConfirmButtonProps = { label: string; disabled?: boolean; onConfirm: () => void };

/** A button that is drawn across its whole width, so that nobody confirms a stop in passing. The keyboard just presses it. */
export function SwipeConfirmButton({ label, disabled = false, onConfirm }: SwipeConfirmButtonProps) {
  // Another step has another label; a drag that began before it confirms nothing there.
  const start = useRef<{ x: number; label: string }>(undefined);
  const shownAt = useRef(0);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another label is another step.
  useEffect(() => {
    shownAt.current = performance.now();
  }, [label]);
  const [progress, setProgress] = useState(0);
  const progressAt = (event: PointerEvent<HTMLButtonElement>) => {
    if (start.current?.label !== label) return 0;
    const way = Math.max(1, event.currentTarget.clientWidth - THUMB_ALLOWANCE_PX);
    const moved = (event.clientX - start.current.x) * (isRightToLeft(event) ? -1 : 1);
    return Math.min(1, Math.max(0, moved / way));
  };
  const end = () => {
    start.current = undefined;
    setProgress(0);
  };
  const press = ({ detail }: MouseEvent) => {
    if (detail === 0 && !disabled && performance.now() - shownAt.current > READING_MS) onConfirm();
  };
  const isDragging = progress > 0;
  const travel = { "--swipe": progress } as CSSProperties;

  return (
    <button
      type="button"
      aria-label={label}
      // Stays focusable while a step is on its way, so that the keyboard goes on from here.
      aria-disabled={disabled}
      // The drawer around it would follow the pointer.
      data-base-ui-swipe-ignore
      style={travel}
      onPointerDown={(event) => {
        if (disabled || event.button !== 0) return;
        event.currentTarget.setPointerCapture(event.pointerId);
        start.current = { x: event.clientX, label };
      }}
      onPointerMove={(event) => start.current !== undefined && setProgress(progressAt(event))}
      onPointerUp={(event) => {
        const isConfirmed = start.current !== undefined && progressAt(event) >= CONFIRMED_FROM;
        end();
        if (isConfirmed && !disabled) onConfirm();
      }}
      onPointerCancel={end}
      onLostPointerCapture={end}
      // A key that is held down confirms one step, not the next one too.
      onKeyDown={(event) => event.repeat && event.preventDefault()}
      // Keyboards and screen readers press without a pointer.
      onClick={press}
      className="relative min-h-14 w-full touch-none select-none overflow-hidden rounded-xl bg-trovela-navy font-semibold text-white outline-none focus-visible:ring-2 focus-visible:ring-trovela-blue focus-visible:ring-offset-2 aria-disabled:opacity-50"
    >
      <span aria-hidden="true" className="absolute inset-y-0 start-0 w-[calc(var(--swipe)*100%)] bg-trovela-blue" />
      <span
        aria-hidden="true"
        className={cn(
          "absolute start-[calc(0.25rem+var(--swipe)*(100%-3.5rem))] inset-y-1 flex w-12 items-center justify-center",
          "rounded-lg bg-white text-trovela-navy",
          !isDragging && "transition-[left,right] duration-(--motion-panel)",
        )}
      >
        <ChevronsRight className="size-6" />
      </span>
      <span className="relative block text-balance py-2 ps-16 pe-4 text-center leading-tight max-sm:text-sm">
        {label}
      </span>
    </button>
  );
}
