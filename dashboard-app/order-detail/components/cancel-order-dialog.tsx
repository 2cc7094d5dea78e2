/*
 * Asks for confirmation and cancels an order, with one of two forms inside the same alert dialog.
 * An internal order gets a short form with an optional note; other orders go through
 * OrderCancellationFlow, which is given the fee from the order's cancellation terms. That fee is
 * sent along with the cancellation. If it turns out to have changed, the terms are loaded again
 * and the flow gets the error, so the order is not reported as cancelled.
 */
import { useState } from "react";
import {
  cancellationFeeNotice,
  isCancellationFeeChangedError,
  recordCancellationAlternative,
  useCancelOrder,
  useOrderCancellationTerms,
} from "#app/orders";
import { formatMoneyValue } from "#app/runtime";
import { useUnsavedChanges } from "#app/runtime/records";
import { CancellationReason } from "#sdk/gen/orders/v1/order_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { Button, cn, Textarea } from "#ui/foundation";
import { OrderCancellationFlow } from "#ui/logistics";
import { AlertDialog, AlertDialogContent, AlertDialogFooter, AlertDialogTitle } from "#ui/overlays";

/**
 * Limits what can be typed; trimming before sending can only make the note shorter.
 */
const MAX_NOTE_LENGTH = 2_000;

export type CancelOrderDialogProps = {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  orderId: string;
  isInternalOrder: boolean;
  /** How far the order is: nobody looks for a driver, somebody does, or there is one. */
  variant?: "generic" | "matching" | "assigned";
  onSuccess: () => void;
  /**
   * Both ways out reach only the customer's form, and the flow gets them only if the caller offers
   * them.
   */
  onPriorityFee?: (() => void) | undefined;
  onEdit?: (() => void) | undefined;
};

/** Cancels an order. Whoever has to pay for that learns it first. */
export function CancelOrderDialog({ open, onOpenChange, orderId, isInternalOrder, ...order }: CancelOrderDialogProps) {
  const t = useTranslations("orderCancellation");
  // Reported by the customer's form and handed to the dialog as isSaving; the internal form tells
  // useUnsavedChanges about its own request.
  const [pending, setPending] = useState(false);
  const form = { orderId, onClose: () => onOpenChange(false) };
  // The form is mounted only while the dialog is open and is keyed by order, so a note or a fee
  // message does not survive closing or a change of order.
  return (
    <AlertDialog open={open} onOpenChange={onOpenChange} isSaving={pending}>
      <AlertDialogContent className="max-w-md">
        <AlertDialogTitle className={cn(!isInternalOrder && "sr-only")}>{t("confirmTitle")}</AlertDialogTitle>
        {open &&
          (isInternalOrder ? (
            <InternalCancellation key={orderId} {...form} onSuccess={order.onSuccess} />
          ) : (
            <CustomerCancellation key={orderId} {...form} {...order} onPendingChange={setPending} />
          ))}
      </AlertDialogContent>
    </AlertDialog>
  );
}

type CancellationFormProps = {
  orderId: string;
  onClose: () => void;
  onSuccess: () => void;
};

/** A fleet's own order costs nothing to cancel; a word about it helps the colleagues. */
function InternalCancellation({ orderId, onClose, onSuccess }: CancellationFormProps) {
  const t = useTranslations("orderCancellation");
  const tDispatch = useTranslations("fleetDispatch");
  const { mutate: cancelOrder, isPending, isError } = useCancelOrder();
  const [note, setNote] = useState("");
  // Spaces alone do not count as something to lose.
  useUnsavedChanges(note.trim() !== "", isPending);

  function submit(): void {
    const cancellationNote = note.trim();
    // " Truck broke down " goes out as "Truck broke down" with OTHER; a blank note goes out empty
    // with UNSPECIFIED.
    const reason = cancellationNote ? CancellationReason.OTHER : CancellationReason.UNSPECIFIED;
    cancelOrder(
      { id: orderId, reason, cancellationNote },
      {
        // Closes only after success. A failed try leaves the dialog open with the note in it, and
        // isError shows the alert.
        onSuccess() {
          onSuccess();
          onClose();
        },
      },
    );
  }

  return (
    <form
      className="flex flex-col gap-4"
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and load the page anew.
        event.preventDefault();
        submit();
      }}
    >
      <label className="flex flex-col gap-1.5 font-medium text-sm">
        {tDispatch("cancelReasonOptional")}
        <Textarea
          value={note}
          maxLength={MAX_NOTE_LENGTH}
          disabled={isPending}
          className="min-h-20 font-normal text-sm"
          onChange={({ target }) => setNote(target.value)}
        />
      </label>
      {isError && (
        <p role="alert" className="text-destructive text-sm">
          {t("error")}
        </p>
      )}
      <AlertDialogFooter>
        <Button type="button" variant="secondary" size="sm" disabled={isPending} onClick={onClose}>
          {t("keep")}
        </Button>
        <Button type="submit" variant="destructive" size="sm" disabled={isPending}>
          {t(isPending ? "cancelling" : "confirm")}
        </Button>
      </AlertDialogFooter>
    </form>
  );
}

type CustomerCancellationProps = CancellationFormProps &
  Pick<CancelOrderDialogProps, "variant" | "onPriorityFee" | "onEdit"> & {
    onPendingChange: (pending: boolean) => void;
  };

/**
 * Connects the flow to the order: terms and fee go in, while the chosen reason, the alternatives
 * and the pending state come out.
 */
function CustomerCancellation({
  orderId,
  variant = "generic",
  onPendingChange,
  onClose,
  onSuccess,
  onPriorityFee,
  onEdit,
}: CustomerCancellationProps) {
  const t = useTranslations("orderCancellation");
  const tSheet = useTranslations("orderSheet.footer");
  const locale = useLocale();
  const { mutateAsync: cancelOrder } = useCancelOrder();
  const { data: terms, isLoading, refetch } = useOrderCancellationTerms(orderId, variant === "assigned");
  const [feeChanged, setFeeChanged] = useState(false);
  const notice = cancellationFeeNotice(terms);
  // Without a fee this stays empty, and the confirm label with an amount is left out too.
  const fee = notice.fee && formatMoneyValue(notice.fee, locale);

  const cancel = async (reason: CancellationReason) => {
    // Takes away the message of an earlier try before the new one starts.
    setFeeChanged(false);
    try {
      // Sends the fee that the user was shown; if it no longer holds, the error below says so.
      await cancelOrder({ id: orderId, reason, cancellationFee: notice.fee });
    } catch (error) {
      if (isCancellationFeeChangedError(error)) {
        setFeeChanged(true);
        // Awaited so that the terms have been asked for again before the flow hears of the error.
        await refetch();
      }
      // Thrown on so that the flow sees the failure, and so that onSuccess is not reached for an
      // order that still stands.
      throw error;
    }
    onSuccess();
  };
  // Closes this dialog before the other path starts. A missing path stays undefined, so the flow
  // can tell that it is not offered.
  const instead = (follow: (() => void) | undefined) =>
    follow &&
    (() => {
      onClose();
      follow();
    });

  // If the notice names no text of its own, the variant chooses it: "assigned" reads assignedBody.
  return (
    <OrderCancellationFlow
      t={t}
      description={t(notice.bodyKey ?? `${variant}Body`)}
      fee={fee}
      confirmLabel={fee && tSheet("cancelWithFee", { amount: fee })}
      feePending={isLoading}
      errorMessage={feeChanged ? t("feeChanged") : undefined}
      onCancel={cancel}
      onClose={onClose}
      onPriorityFee={instead(onPriorityFee)}
      onEdit={instead(onEdit)}
      onAlternative={(alternative) => recordCancellationAlternative(orderId, alternative)}
      onPendingChange={onPendingChange}
    />
  );
}
