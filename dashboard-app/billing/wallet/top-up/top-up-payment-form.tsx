/*
 * Shows the card form for one payment and leads it from the confirmation to the check that the
 * money has arrived. After the card is confirmed, pay awaits onPaymentConfirmed and ends either in
 * onSuccess or in a phase that locks both buttons. A failure before the confirmation went through
 * leaves the phase at idle, so the user can try again. Unmounting the form aborts a running check.
 */
import { useEffect, useRef, useState } from "react";
import { type IntentForm, IntentPaymentForm } from "#app/plans-payments/cards";
import { refusalText } from "#app/runtime";
import { useUnsavedChanges } from "#app/runtime/records";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { DrawerPanelBody, DrawerPanelFooter } from "#ui/overlays";
import { toast } from "#ui/toast";

type TopUpPaymentFormProps = {
  /** Of the payment; mount the form anew for another one. */
  clientSecret: string;
  /** What will be charged. */
  amount: string;
  onBack: () => void;
  onSuccess: () => void;
  /** Waits until the money has arrived, or says that it takes longer. */
  onPaymentConfirmed: (signal: AbortSignal) => Promise<"verified" | "processing">;
  /**
   * Runs when the check fails after the card was confirmed, also when it failed because the form
   * was closed.
   */
  onVerificationUnavailable: () => void;
  onPaymentElementLoadError: (event: unknown) => void;
};

/**
 * Once it has left idle, the phase never goes back while the form stays mounted.
 */
type Phase = "idle" | "processing" | "verification-unavailable";

/** Takes the card for a top-up. Once it is charged, it cannot be charged again from here. */
export function TopUpPaymentForm(props: TopUpPaymentFormProps) {
  const { clientSecret, amount, onBack, onSuccess, onPaymentConfirmed, onVerificationUnavailable } = props;
  const t = useTranslations("walletPage.topUp");
  const form = useRef<IntentForm>(null);
  const [isReady, setReady] = useState(false);
  const [isSubmitting, setSubmitting] = useState(false);
  // True only while the card is being confirmed, not during the wait for the money that follows.
  const [isCharging, setCharging] = useState(false);
  useUnsavedChanges(false, isCharging);
  const [phase, setPhase] = useState<Phase>("idle");
  const verification = useRef<AbortController | null>(null);

  // The ref is read at unmount, so this aborts the latest check; without it the polling would run
  // on after the drawer has closed.
  useEffect(() => () => verification.current?.abort(), []);

  async function pay(): Promise<void> {
    if (!form.current || isSubmitting || phase !== "idle") return;
    setSubmitting(true);
    // Tells the catch on which side of the confirmation an error fell: before it the form opens up
    // again, after it the form stays locked.
    let isCharged = false;
    const running = new AbortController();
    verification.current = running;
    try {
      setCharging(true);
      // The finally hangs on this call alone, so isCharging falls before the check begins, whether
      // the card was accepted or not.
      await form.current.confirmPayment({ returnUrl: window.location.href }).finally(() => setCharging(false));
      isCharged = true;
      const result = await onPaymentConfirmed(running.signal);
      if (result === "processing") {
        setPhase("processing");
        return;
      }
      toast.success(t("completed"));
      onSuccess();
    } catch (error) {
      // Stands before the look at the signal, because a confirmed payment may change the balance
      // even when nobody sees this form any more.
      if (isCharged) onVerificationUnavailable();
      // An abort comes from unmounting, so there is no one left to show a notice or toast to.
      if (running.signal.aborted) return;
      if (isCharged) setPhase("verification-unavailable");
      else toast.error(refusalText(error) ?? t("failed"));
    } finally {
      setSubmitting(false);
    }
  }

  // Covers the Back button too, so a confirmed payment cannot be swapped for a new one from within
  // this form.
  const isLocked = isSubmitting || phase !== "idle";
  return (
    <>
      <DrawerPanelBody className="flex flex-col gap-4">
        <p className="flex items-baseline justify-between gap-4 text-sm">
          {t("amount")}
          <span className="font-semibold text-lg tabular-nums">{amount}</span>
        </p>
        <IntentPaymentForm
          ref={form}
          clientSecret={clientSecret}
          options={{ layout: "tabs" }}
          onReadyChange={setReady}
          onLoadError={props.onPaymentElementLoadError}
        />
        {phase !== "idle" && (
          <p role="status" aria-live="polite" className="rounded-lg bg-trovela-surface p-3 text-sm">
            {t("processingNotice")}
          </p>
        )}
      </DrawerPanelBody>
      <DrawerPanelFooter>
        <Button size="sm" disabled={!isReady || isLocked} onClick={() => void pay()}>
          {isSubmitting ? t("paying") : phase === "idle" ? t("payNow") : t("paymentProcessing")}
        </Button>
        <Button variant="outline" size="sm" disabled={isLocked} onClick={onBack}>
          {t("back")}
        </Button>
      </DrawerPanelFooter>
    </>
  );
}
