/*
 * Leads through two steps that share one heading: choosing a reason, then confirming. `reason`
 * alone says which step is shown, and going back clears it. On confirmation `cancel` awaits the
 * caller's `onCancel` and closes only if that succeeds; a failure keeps the second step open with
 * an error. The offers that avoid cancelling go through `recordAlternativeThen`, which reports the
 * choice and moves on without waiting.
 */
import { type ReactNode, useRef, useState } from "react";
import { CancellationAlternative, CancellationReason } from "#sdk/gen/orders/v1/order_pb";
import { Button } from "#ui/foundation";

/** Why customers cancel, in the order in which they are asked. */
export const CANCELLATION_REASON_OPTIONS = [
  { reason: CancellationReason.NO_LONGER_NEEDED, textKey: "noLongerNeeded" },
  { reason: CancellationReason.WAITED_TOO_LONG, textKey: "waitedTooLong" },
  { reason: CancellationReason.FOUND_ANOTHER_SERVICE, textKey: "foundAnotherService" },
  { reason: CancellationReason.BOOKED_BY_MISTAKE, textKey: "bookedByMistake" },
  { reason: CancellationReason.OTHER, textKey: "other" },
] as const;

/**
 * The reasons' keys are taken from the list above, so an option added there also asks the
 * translator for its text.
 */
export type OrderCancellationTextKey =
  | (typeof CANCELLATION_REASON_OPTIONS)[number]["textKey"]
  | "title"
  | "confirmTitle"
  | "feeLabel"
  | "priorityBody"
  | "priority"
  | "changeDetails"
  | "feeChecking"
  | "error"
  | "cancelling"
  | "confirm"
  | "back"
  | "keep";

type RecordAlternative = (alternative: CancellationAlternative) => Promise<unknown>;

export type OrderCancellationFlowProps = {
  /** The translator of `orderCancellation`. */
  t: (key: OrderCancellationTextKey) => string;
  /** What cancelling brings about in the order's present state. */
  description: ReactNode;
  /** The formatted fee, when there is one. */
  fee?: string | undefined;
  confirmLabel?: string | undefined;
  /**
   * While this is true, the confirm button is disabled and a notice stands in place of the
   * description, so that nobody agrees to a fee still being worked out.
   */
  feePending?: boolean;
  errorMessage?: string | undefined;
  /** Cancels the order; it rejects when that failed. */
  onCancel: (reason: CancellationReason) => Promise<unknown>;
  onClose: () => void;
  onPriorityFee?: (() => void) | undefined;
  onEdit?: (() => void) | undefined;
  onAlternative?: RecordAlternative | undefined;
  /**
   * Hears true when the cancelling starts and false when it has ended, whether it worked or not.
   */
  onPendingChange?: ((pending: boolean) => void) | undefined;
};

/** Asks why an order is to be cancelled, offers what may save it, and cancels it on confirmation. */
export function OrderCancellationFlow({
  t,
  description,
  fee,
  confirmLabel,
  feePending = false,
  errorMessage,
  onCancel,
  onClose,
  onPriorityFee,
  onEdit,
  onAlternative,
  onPendingChange,
}: OrderCancellationFlowProps) {
  // Undefined means that the first question is still open.
  const [reason, setReason] = useState<CancellationReason>();
  const [cancelling, setCancelling] = useState(false);
  const [failed, setFailed] = useState(false);
  // A second press can come before the disabled button is on the screen.
  const inFlight = useRef(false);
  // Both steps use the same heading element, with `tabIndex` -1 so that code can focus it and the
  // Tab key passes it by.
  const heading = useRef<HTMLHeadingElement>(null);

  /** The button that leads to the other question goes with its own. */
  const goOn = (chosen: CancellationReason | undefined) => {
    setReason(chosen);
    // The pressed button is about to be removed, and the focus would be lost with it. The heading
    // stays, so it can take the focus before the next step is rendered.
    heading.current?.focus();
  };

  const cancel = async () => {
    // The ref changes at once, whereas `cancelling` keeps its old value until the next render: of
    // two quick presses, the second one returns here.
    if (reason === undefined || inFlight.current) return;
    inFlight.current = true;
    setCancelling(true);
    onPendingChange?.(true);
    // An error from an earlier try goes away while the new one runs.
    setFailed(false);
    try {
      await onCancel(reason);
      // Reached only when `onCancel` has resolved. After a rejection the reason is kept, so that
      // the same button can try again.
      onClose();
    } catch {
      setFailed(true);
    } finally {
      // Runs after success too, so the caller hears of the end only after `onClose` has been
      // called.
      inFlight.current = false;
      setCancelling(false);
      onPendingChange?.(false);
    }
  };

  const changeDetails = () => {
    // With an editor at hand the customer is sent there and nothing is cancelled. Without one, the
    // wish to change details becomes a reason like the others, which is why it is missing from the
    // list of options.
    if (onEdit) recordAlternativeThen(CancellationAlternative.EDIT, onAlternative, onEdit);
    else goOn(CancellationReason.CHANGE_DETAILS);
  };

  // Shown in both steps; an undefined or empty fee leaves the row out.
  const feeRow = fee && (
    <div className="flex items-center justify-between gap-4 rounded-lg border border-trovela-creme px-4 py-3">
      <span>{t("feeLabel")}</span>
      <span className="whitespace-nowrap font-semibold tabular-nums">{fee}</span>
    </div>
  );

  return (
    <div className="flex flex-col gap-4 text-trovela-navy">
      <h2 ref={heading} tabIndex={-1} className="font-semibold text-xl outline-none">
        {t(reason === undefined ? "title" : "confirmTitle")}
      </h2>
      {feeRow}
      {reason === undefined ? (
        <>
          {onPriorityFee && (
            <div className="flex flex-col gap-3 rounded-lg bg-trovela-surface p-4">
              <p>{t("priorityBody")}</p>
              <Button
                size="sm"
                className="w-full"
                onClick={() =>
                  recordAlternativeThen(CancellationAlternative.PRIORITY_FEE, onAlternative, onPriorityFee)
                }
              >
                {t("priority")}
              </Button>
            </div>
          )}
          <div className="flex flex-col gap-2">
            <ReasonButton onClick={changeDetails}>{t("changeDetails")}</ReasonButton>
            {CANCELLATION_REASON_OPTIONS.map((option) => (
              <ReasonButton key={option.reason} onClick={() => goOn(option.reason)}>
                {t(option.textKey)}
              </ReasonButton>
            ))}
          </div>
        </>
      ) : (
        <>
          <p aria-live="polite">{feePending ? t("feeChecking") : description}</p>
          {failed && (
            <p role="alert" className="text-destructive">
              {errorMessage || t("error")}
            </p>
          )}
          <Button
            size="sm"
            className="w-full bg-red-text text-white hover:bg-red-strong"
            disabled={cancelling || feePending}
            onClick={cancel}
          >
            {cancelling ? t("cancelling") : (confirmLabel ?? t("confirm"))}
          </Button>
        </>
      )}
      <div className="flex items-center justify-between gap-2">
        {reason !== undefined && (
          <Button
            variant="ghost"
            size="sm"
            disabled={cancelling}
            onClick={() => {
              // Otherwise the old error would greet the customer at the next reason chosen.
              setFailed(false);
              goOn(undefined);
            }}
          >
            {t("back")}
          </Button>
        )}
        <Button variant="secondary" size="sm" className="ms-auto" disabled={cancelling} onClick={onClose}>
          {t("keep")}
        </Button>
      </div>
    </div>
  );
}

function ReasonButton({ onClick, children }: { onClick: () => void; children: ReactNode }) {
  // `type="button"` keeps a press from submitting a form that may surround the flow.
  return (
    <button
      type="button"
      onClick={onClick}
      className="w-full rounded-lg border border-trovela-creme p-4 text-start font-medium outline-none transition-colors hover:border-trovela-navy focus-visible:ring-2 focus-visible:ring-trovela-blue"
    >
      {children}
    </button>
  );
}

/** Notes what a customer took instead of cancelling. Nobody waits for that, and nobody is held up when it fails. */
export function recordAlternativeThen(
  alternative: CancellationAlternative,
  onAlternative: RecordAlternative | undefined,
  next: () => void,
): void {
  // The callback can fail in two ways: `catch` on the promise takes a later rejection, the `try`
  // block an error thrown at once. Without the first, a rejection would go unhandled; without the
  // second, `next` would not run.
  try {
    onAlternative?.(alternative)?.catch(() => {});
  } catch {
    // The order itself is not touched by a missing note.
  }
  // Runs in the same turn as the press, while the note may still be on its way.
  next();
}
