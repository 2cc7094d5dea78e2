/*
 * Mounts Stripe's payment element for one client secret, confirms the payment and then waits for
 * the caller to verify it. The effect loads the provider and keeps it with its elements in state,
 * where pay picks them up. An abort controller ends the verification when the form unmounts. The
 * phase leaves "idle" only after a charge, which locks both buttons for good.
 */
import type { StripeElements } from "@stripe/stripe-js";
import { useEffect, useEffectEvent, useRef, useState } from "react";
import { type CardProvider, cardFormLocale, loadCardProvider, STRIPE_APPEARANCE } from "#app/plans-payments/cards";
import { useLocale, useTranslations } from "#ui/environment";
import { Button, Skeleton } from "#ui/foundation";
import { DrawerPanelBody, DrawerPanelFooter } from "#ui/overlays";
import { toast } from "#ui/toast";
import { failureText } from "./failure-text";

type TopUpPaymentFormProps = {
  /** Of the payment; mount the form anew for another one. */
  clientSecret: string;
  onBack: () => void;
  onSuccess: () => void;
  /** Waits until the money has arrived, or says that it takes longer. */
  onPaymentConfirmed: (signal: AbortSignal) => Promise<"verified" | "processing">;
  onVerificationUnavailable: () => void;
  onPaymentElementLoadError: (event: unknown) => void;
};

/**
 * Submitting is tracked separately, so a payment being confirmed is still "idle" here.
 */
type Phase = "idle" | "processing" | "verification-unavailable";

/** Takes the card for a top-up. Once it is charged, it cannot be charged again from here. */
export function TopUpPaymentForm(props: TopUpPaymentFormProps) {
  const { clientSecret, onBack, onSuccess, onPaymentConfirmed, onVerificationUnavailable } = props;
  const t = useTranslations("walletPage.topUp");
  const locale = useLocale();
  const container = useRef<HTMLDivElement>(null);
  const [opened, setOpened] = useState<{ provider: CardProvider; elements: StripeElements }>();
  const [isReady, setReady] = useState(false);
  const [isSubmitting, setSubmitting] = useState(false);
  const [phase, setPhase] = useState<Phase>("idle");
  const verification = useRef<AbortController | null>(null);
  // Calls the latest callback without being a dependency of the effect, so a new function from the
  // parent doesn't tear down the card fields.
  const reportLoadError = useEffectEvent(props.onPaymentElementLoadError);

  useEffect(() => () => verification.current?.abort(), []);

  useEffect(() => {
    let isOver = false;
    let destroy = () => {};
    async function open() {
      const provider = await loadCardProvider();
      // The form may have closed, or the secret or locale changed, while the provider was loading.
      // Checked before the missing provider, so an abandoned load reports no error.
      if (isOver || !container.current) return;
      if (!provider) throw new Error();
      const appearance = STRIPE_APPEARANCE;
      const elements = provider.elements({ clientSecret, appearance, locale: cardFormLocale(locale) });
      const element = elements.create("payment", { layout: "tabs" });
      // Until this point destroy does nothing, so the cleanup can run at any stage of loading.
      destroy = () => element.destroy();
      element.on("ready", () => setReady(true));
      element.on("loaderror", (event) => reportLoadError(event));
      element.mount(container.current);
      setOpened({ provider, elements });
    }
    open().catch((error) => !isOver && reportLoadError(error));
    return () => {
      isOver = true;
      destroy();
    };
  }, [clientSecret, locale]);

  async function pay(): Promise<void> {
    // Guards against a second payment independently of the disabled button.
    if (!opened || isSubmitting || phase !== "idle") return;
    setSubmitting(true);
    let isCharged = false;
    const running = new AbortController();
    verification.current = running;
    try {
      const { error } = await opened.provider.confirmPayment({
        elements: opened.elements,
        confirmParams: { return_url: window.location.href },
        redirect: "if_required",
      });
      if (error) throw new Error(error.message);
      // From here on, the catch block treats an error as a failed verification and not as a failed
      // payment. A declined card throws earlier, so the phase stays idle and the person can try
      // again.
      isCharged = true;
      if (running.signal.aborted) return;
      const result = await onPaymentConfirmed(running.signal);
      // The money is still on its way: the notice appears, the form stays locked and onSuccess
      // isn't called. The finally block still ends the submitting state.
      if (result === "processing") {
        setPhase("processing");
        return;
      }
      toast.success(t("completed"));
      onSuccess();
    } catch (error) {
      // Comes before the abort check, so the parent hears of an unverified charge even if the form
      // closed during verification.
      if (isCharged) onVerificationUnavailable();
      if (running.signal.aborted) return;
      if (isCharged) setPhase("verification-unavailable");
      else toast.error(failureText(error) || t("failed"));
    } finally {
      setSubmitting(false);
    }
  }

  const isLocked = isSubmitting || phase !== "idle";
  return (
    <>
      <DrawerPanelBody className="flex flex-col gap-4">
        {!isReady && <Skeleton className="h-24" />}
        <div ref={container} data-card-form />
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
