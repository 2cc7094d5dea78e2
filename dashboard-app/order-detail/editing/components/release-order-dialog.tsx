/*
 * Asks for confirmation before an order is given back, and shows the fee, warning or free period
 * that goes with it at that moment. The outer dialog mounts the form just while it is open, so
 * each opening starts with fresh form state. The form loads the consequence, turns it into a view
 * for display, and passes the loaded consequence itself to onRelease, so that the caller knows
 * what the user accepted. If the release fails because the consequence has changed, the form stays
 * open, loads it again and waits for a new confirmation. Success and other failures close the
 * dialog.
 */
import { useRef, useState } from "react";
import { useUnsavedChanges } from "#app/runtime/records";
import type { ReleaseConsequence } from "#sdk/gen/orders/v1/order_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { Button, Spinner } from "#ui/foundation";
import {
  AlertDialog,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
  InfoPopover,
} from "#ui/overlays";
import { LoadFailure } from "#ui/tables";
import { useReleaseConsequence } from "../data/use-release-order";
import { isReleaseConsequenceChanged, type ReleaseFeeView, releaseFeeView } from "../rules/release-fee";

type ReleaseOrderDialogProps = {
  orderId: string;
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /** Gives the order back for the consequence that was shown. */
  onRelease: (accepted: ReleaseConsequence | undefined) => Promise<unknown>;
};

/** Gives an order back to the marketplace. What that means for the fleet is said before. */
export function ReleaseOrderDialog({ open, onOpenChange, ...form }: ReleaseOrderDialogProps) {
  const t = useTranslations("fleetDispatch.releaseDialog");
  return (
    <AlertDialog open={open} onOpenChange={onOpenChange}>
      <AlertDialogContent className="max-w-md">
        <AlertDialogHeader>
          <AlertDialogTitle>{t("title")}</AlertDialogTitle>
          <AlertDialogDescription>{t("description")}</AlertDialogDescription>
        </AlertDialogHeader>
        {open && <ReleaseForm {...form} onClose={() => onOpenChange(false)} />}
      </AlertDialogContent>
    </AlertDialog>
  );
}

type ReleaseFormProps = Pick<ReleaseOrderDialogProps, "orderId" | "onRelease"> & { onClose: () => void };

function ReleaseForm({ orderId, onRelease, onClose }: ReleaseFormProps) {
  const t = useTranslations("fleetDispatch.releaseDialog");
  const locale = useLocale();
  // Undefined means that no answer has come yet, while null counts as an answer: isReady tests for
  // undefined alone, and confirm turns null into undefined for onRelease.
  const { data: consequence, error, isFetching, refetch } = useReleaseConsequence(orderId);
  const [hasChanged, setChanged] = useState(false);
  const [isConfirming, setConfirming] = useState(false);
  // There is no typed input to lose here, so the first flag stays false and just the running
  // release is reported.
  useUnsavedChanges(false, isConfirming);
  // A second press can come before the disabled button is on the screen.
  const inFlight = useRef(false);
  // What giving it back cost a while ago says nothing about now.
  const isReady = consequence !== undefined && !error && !isFetching;
  const view = releaseFeeView(consequence, locale);

  async function confirm(): Promise<void> {
    // State set by an earlier press may not be rendered yet, so the ref decides. It changes at
    // once, where isConfirming would still read false in this closure.
    if (!isReady || inFlight.current) return;
    inFlight.current = true;
    setConfirming(true);
    try {
      await onRelease(consequence ?? undefined);
      onClose();
    } catch (error) {
      // A changed consequence keeps the form open. The refetch also makes isReady false while it
      // runs, so the old terms cannot be confirmed a second time.
      const isOther = isReleaseConsequenceChanged(error);
      setChanged(isOther);
      if (isOther) void refetch();
      else onClose();
    } finally {
      // Runs on both outcomes. After a changed consequence the form is still there, and without
      // this reset it could not be confirmed again.
      inFlight.current = false;
      setConfirming(false);
    }
  }

  // A failed load offers a retry and gives way while that retry runs. The spinner stands until
  // there is a first answer. During a later refetch an answer still held stays on the screen, but
  // the button is locked.
  return (
    <>
      {hasChanged && (
        <p role="status" className="text-amber-text text-sm">
          {t("changed")}
        </p>
      )}
      {error && !isFetching ? (
        <LoadFailure inline message={t("quoteError")} onRetry={refetch} />
      ) : consequence === undefined ? (
        <p role="status" className="flex items-center gap-2 text-sm text-trovela-grey">
          <Spinner className="size-4" />
          {t("loading")}
        </p>
      ) : (
        <Consequence view={view} />
      )}
      <AlertDialogFooter>
        <Button variant="outline" size="sm" disabled={isConfirming} onClick={onClose}>
          {t("cancel")}
        </Button>
        <Button variant="destructive" size="sm" disabled={!isReady || isConfirming} onClick={confirm}>
          {isConfirming && <Spinner className="size-4" />}
          {view.kind === "fee" ? t("confirmWithFee", { fee: view.fee }) : t("confirm")}
        </Button>
      </AlertDialogFooter>
    </>
  );
}

function Consequence({ view }: { view: ReleaseFeeView }) {
  const t = useTranslations("fleetDispatch.releaseDialog");
  if (view.kind === "none") return null;
  if (view.kind === "fee") {
    const { fee, share, basis, minimum, maximum } = view;
    // The amount is a phrase of its own, chosen by the basis of the fee, and is then set into the
    // sentence that gives the reason.
    const amount = t(`feeAmount.${view.feeBasis}`, { share, basis });
    return (
      <div className="rounded-lg border p-3 text-sm">
        <p className="flex items-center font-semibold">
          {t("fee")}
          <InfoPopover label={t("feeInfo.label")} title={t("fee")}>
            {t("feeInfo.rule", { share, minimum, maximum })}
          </InfoPopover>
          <span className="ms-auto tabular-nums">{fee}</span>
        </p>
        <p className="text-trovela-grey">
          {t(`feeReason.${view.reason}`, { amount })} {t("feeSettlement")}
        </p>
      </div>
    );
  }
  if (view.kind === "warning") {
    return (
      <div className="rounded-lg border border-amber-border bg-amber-bg p-3 text-sm">
        <p className="font-semibold">{t("warning")}</p>
        <p>{view.nextTimeFee ? t("warningCaption", { fee: view.nextTimeFee }) : t("warningCaptionNoFee")}</p>
      </div>
    );
  }
  // What remains is the free case. Without freeUntil it is free with no end named. The second line
  // needs feeFrom: if feeWhenFreeEnds is set, the fee follows directly and no second time is
  // printed, otherwise feeFrom is named.
  const { freeUntil, feeFrom, feeWhenFreeEnds } = view;
  return (
    <div className="rounded-lg border border-green-border bg-green-bg p-3 text-sm">
      <p className="font-semibold">{freeUntil ? t("freeUntil", { time: freeUntil }) : t("free")}</p>
      {feeFrom && <p>{feeWhenFreeEnds ? t("feeAfter") : t("feeFrom", { time: feeFrom })}</p>}
    </div>
  );
}
