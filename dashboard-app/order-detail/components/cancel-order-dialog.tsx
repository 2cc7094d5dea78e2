import { useRef, useState } from "react";
import {
  cancellationFeeNotice,
  isCancellationFeeChangedError,
  recordCancellationAlternative,
  useCancelOrder,
  useOrderCancellationTerms,
} from "#app/orders";
import { formatMoneyValue } from "#app/runtime";
import { CancellationReason } from "#sdk/gen/orders/v1/order_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { Button, cn, Textarea } from "#ui/foundation";
import { OrderCancellationFlow } from "#ui/logistics";
import { AlertDialog, AlertDialogContent, AlertDialogFooter, AlertDialogTitle } from "#ui/overlays";

const MAX_NOTE_LENGTH = 2_000;

export type CancelOrderDialogProps = {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  orderId: string;
  isInternalOrder: boolean;
  /** How far the order is: nobody looks for a driver, somebody does, or there is one. */
  variant?: "generic" | "matching" | "assigned";
  onSuccess: () => void;
  onPriorityFee?: (() => void) | undefined;
  onEdit?: (() => void) | undefined;
};

/** Cancels an order. Whoever has to pay for that learns it first. */
export function CancelOrderDialog({ open, onOpenChange, orderId, isInternalOrder, ...order }: CancelOrderDialogProps) {
  const t = useTranslations("orderCancellation");
  const [pending, setPending] = useState(false);
  const form = { orderId, onPendingChange: setPending, onClose: () => onOpenChange(false) };
  return (
    <AlertDialog open={open} onOpenChange={(isOpen) => (isOpen || !pending) && onOpenChange(isOpen)}>
      <AlertDialogContent className="max-w-md">
        <AlertDialogTitle className={cn(!isInternalOrder && "sr-only")}>{t("confirmTitle")}</AlertDialogTitle>
        {open &&
          (isInternalOrder ? (
            <InternalCancellation key={orderId} {...form} onSuccess={order.onSuccess} />
          ) : (
            <CustomerCancellation key={orderId} {...form} {...order} />
          ))}
      </AlertDialogContent>
    </AlertDialog>
  );
}

type CancellationFormProps = {
  orderId: string;
  onPendingChange: (pending: boolean) => void;
  onClose: () => void;
  onSuccess: () => void;
};

/** A fleet's own order costs nothing to cancel; a word about it helps the colleagues. */
function InternalCancellation({ orderId, onPendingChange, onClose, onSuccess }: CancellationFormProps) {
  const t = useTranslations("orderCancellation");
  const tDispatch = useTranslations("fleetDispatch");
  const { mutateAsync: cancelOrder } = useCancelOrder();
  const [note, setNote] = useState("");
  const [state, setState] = useState<"idle" | "busy" | "failed">("idle");
  // A second press can come before the disabled button is on the screen.
  const inFlight = useRef(false);
  const busy = state === "busy";

  const submit = async () => {
    if (inFlight.current) return;
    inFlight.current = true;
    setState("busy");
    onPendingChange(true);
    const cancellationNote = note.trim();
    const reason = cancellationNote ? CancellationReason.OTHER : CancellationReason.UNSPECIFIED;
    try {
      await cancelOrder({ id: orderId, reason, cancellationNote });
      onSuccess();
      onClose();
      setState("idle");
    } catch {
      setState("failed");
    } finally {
      inFlight.current = false;
      onPendingChange(false);
    }
  };

  return (
    <form
      className="flex flex-col gap-4"
      onSubmit={(event) => {
        event.preventDefault();
        submit();
      }}
    >
      {/* biome-ignore lint/a11y/noLabelWithoutControl: it holds the field. */}
      <label className="flex flex-col gap-1.5 font-medium text-sm">
        {tDispatch("cancelReasonOptional")}
        <Textarea
          value={note}
          maxLength={MAX_NOTE_LENGTH}
          disabled={busy}
          className="min-h-20 font-normal text-sm"
          onChange={({ target }) => setNote(target.value)}
        />
      </label>
      {state === "failed" && (
        <p role="alert" className="text-destructive text-sm">
          {t("error")}
        </p>
      )}
      <AlertDialogFooter>
        <Button type="button" variant="secondary" size="sm" disabled={busy} onClick={onClose}>
          {t("keep")}
        </Button>
        <Button type="submit" variant="destructive" size="sm" disabled={busy}>
          {t(busy ? "cancelling" : "confirm")}
        </Button>
      </AlertDialogFooter>
    </form>
  );
}

type CustomerCancellationProps = CancellationFormProps &
  Pick<CancelOrderDialogProps, "variant" | "onPriorityFee" | "onEdit">;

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
  const fee = notice.fee && formatMoneyValue(notice.fee, locale);

  const cancel = async (reason: CancellationReason) => {
    setFeeChanged(false);
    try {
      await cancelOrder({ id: orderId, reason, cancellationFee: notice.fee });
    } catch (error) {
      if (isCancellationFeeChangedError(error)) {
        setFeeChanged(true);
        await refetch();
      }
      throw error;
    }
    onSuccess();
  };
  const instead = (follow: (() => void) | undefined) =>
    follow &&
    (() => {
      onClose();
      follow();
    });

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
