/*
 * Draws a pin fixed at the centre of the area it lies on, and a panel at the bottom with the
 * address found there. It keeps no state: number, address and state come in as props, and the two
 * callbacks report what the user decides. The pin layer lets pointer events through, so the
 * surface below it can still be dragged. Both parts are placed absolutely, so the parent has to be
 * a positioned element.
 */
import { ChevronRight, X } from "lucide-react";
import { cn } from "#ui/foundation";

type StopPinConfirmationProps = {
  /**
   * Drawn on the pin and again in the panel, both hidden from screen readers, so labels.stop is
   * what has to tell them which stop this is.
   */
  number: string;
  /** Of the place below the pin; missing while it is looked up. */
  address?: string | null | undefined;
  /** "idle" once the place is known; anything else but "failed" counts as still working. */
  state: "idle" | "failed" | (string & {});
  labels: { stop: string; loading: string; unavailable: string; hint: string; confirm: string; cancel: string };
  /**
   * Gets no position passed in, so the caller has to know which place lies under the pin.
   */
  onConfirm: () => void;
  /**
   * Without it no cancel button is drawn.
   */
  onCancel?: (() => void) | undefined;
};

/** Lies over a map while a stop is placed: the pin in its centre, the address and a button below. */
export function StopPinConfirmation({ number, address, state, labels, onConfirm, onCancel }: StopPinConfirmationProps) {
  // A failure wins over an address in the visible line. An address that arrives with a state such
  // as "loading" is shown, but the button stays disabled until the state is "idle".
  const failed = state === "failed";
  // The outer pin box has no size, so its origin is the exact centre. The marker stands with its
  // lower end on that point and the dot is centred on it; other offsets would make the pin point
  // beside the place.
  return (
    <>
      <div aria-hidden="true" className="pointer-events-none absolute top-1/2 left-1/2">
        <div className="absolute bottom-0 left-0 flex -translate-x-1/2 flex-col items-center">
          <span className="flex size-9 items-center justify-center rounded-full bg-trovela-navy font-semibold text-sm text-white shadow-md ring-4 ring-white">
            {number}
          </span>
          <span className="h-3.5 w-0.5 bg-trovela-navy" />
        </div>
        <span className="absolute top-0 left-0 size-2 -translate-x-1/2 -translate-y-1/2 rounded-full bg-trovela-navy/30" />
      </div>
      <div className="absolute inset-x-2 bottom-2 rounded-lg bg-white p-3 shadow-float">
        <div className="flex items-start gap-3">
          <span
            aria-hidden="true"
            className="flex size-6 shrink-0 items-center justify-center rounded-full bg-trovela-navy font-semibold text-white text-xs"
          >
            {number}
          </span>
          <div className="min-w-0 flex-1">
            <span className="sr-only">{labels.stop}</span>
            <p
              role="status"
              title={address || undefined}
              className={cn("truncate font-semibold text-sm", failed ? "text-red-text" : "text-trovela-navy")}
            >
              {failed ? labels.unavailable : address || labels.loading}
            </p>
            <p className="text-trovela-grey text-xs">{labels.hint}</p>
          </div>
          {onCancel && (
            <button
              type="button"
              aria-label={labels.cancel}
              onClick={onCancel}
              className="flex size-7 shrink-0 items-center justify-center rounded-full outline-none hover:bg-trovela-creme focus-visible:ring-2 focus-visible:ring-trovela-blue"
            >
              <X aria-hidden="true" className="size-4" />
            </button>
          )}
        </div>
        <button
          type="button"
          disabled={!address || state !== "idle"}
          onClick={onConfirm}
          className="mt-3 flex h-(--control-dense) w-full items-center justify-center gap-1 rounded-lg bg-trovela-navy font-semibold text-sm text-white outline-none transition-colors hover:bg-trovela-blue focus-visible:ring-2 focus-visible:ring-trovela-blue focus-visible:ring-offset-2 disabled:pointer-events-none disabled:opacity-50"
        >
          {labels.confirm}
          <ChevronRight aria-hidden="true" className="size-4" />
        </button>
      </div>
    </>
  );
}
