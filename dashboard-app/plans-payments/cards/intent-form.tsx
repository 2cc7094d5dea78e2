import type { StripeElementLocale, StripeElements, StripePaymentElementOptions } from "@stripe/stripe-js";
import { type Ref, useEffect, useImperativeHandle, useRef, useState } from "react";
import { useLocale, useTranslations } from "#ui/environment";
import { Skeleton } from "#ui/foundation";
import { LoadFailure } from "#ui/tables";
import { CardFormError, confirmedStatus } from "./card-form";
import { type CardProvider, loadCardProvider } from "./card-provider";
import { cardFormLocale } from "./payment-elements";
import { STRIPE_APPEARANCE } from "./stripe-appearance";

/** The form for a payment or a saved payment method that the platform has begun. */
export type IntentForm = {
  /** Saves the payment method and answers with the setup's id; the provider's refusal is a `CardFormError`. */
  confirmSetup(options: { returnUrl: string; allowRedisplay?: "always" }): Promise<string>;
  /** Has the payer confirm the payment. */
  confirmPayment(options: { returnUrl: string }): Promise<void>;
};

type IntentPaymentFormProps = {
  clientSecret: string;
  /** Opens what the customer has saved before. */
  customerSessionClientSecret?: string | undefined;
  options: StripePaymentElementOptions;
  /** Unless it is to be the user's own. */
  language?: StripeElementLocale;
  onReadyChange: (isReady: boolean) => void;
  /** Takes the provider's word for why its fields did not load; without it they can be tried again here. */
  onLoadError?: (event: unknown) => void;
  ref: Ref<IntentForm | null>;
};

type Opened = { provider: CardProvider; elements: StripeElements; clientSecret: string };

/** Shows the provider's own fields for something that the platform has begun and the payer completes. */
export function IntentPaymentForm({ clientSecret, options, onReadyChange, ref, ...props }: IntentPaymentFormProps) {
  const { customerSessionClientSecret, language, onLoadError } = props;
  const t = useTranslations("dashboardOrderConfirm.payment");
  const locale = useLocale();
  const container = useRef<HTMLDivElement>(null);
  const [attempt, setAttempt] = useState(0);
  const [state, setState] = useState<"loading" | "ready" | "failed">("loading");
  const [opened, setOpened] = useState<Opened>();
  useImperativeHandle<IntentForm | null, IntentForm | null>(ref, () => (opened ? intentForm(opened) : null), [opened]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a form stays as it was opened; another attempt opens it anew.
  useEffect(() => {
    let close: (() => void) | undefined;
    let isOver = false;
    const change = (next: typeof state) => {
      if (isOver) return;
      setState(next);
      onReadyChange(next === "ready");
    };
    const open = async () => {
      const provider = await loadCardProvider();
      if (!provider) throw new Error("No card provider");
      if (isOver || !container.current) return;
      const elements = provider.elements({
        clientSecret,
        ...(customerSessionClientSecret && { customerSessionClientSecret }),
        locale: language ?? cardFormLocale(locale),
        appearance: STRIPE_APPEARANCE,
      });
      const element = elements.create("payment", options);
      element.on("ready", () => change("ready"));
      element.on("loaderror", fail);
      element.mount(container.current);
      close = () => element.destroy();
      setOpened({ provider, elements, clientSecret });
    };
    const fail = (event: unknown) => {
      change("failed");
      if (!isOver) onLoadError?.(event);
    };
    change("loading");
    open().catch(fail);
    return () => {
      isOver = true;
      close?.();
    };
  }, [clientSecret, attempt]);

  return (
    <div>
      {state === "loading" && <Skeleton className="h-24" />}
      {state === "failed" && (
        <LoadFailure inline message={t("cardUnavailable")} onRetry={() => setAttempt(attempt + 1)} />
      )}
      <div ref={container} data-card-form hidden={state === "failed"} />
    </div>
  );
}

function intentForm({ provider, elements, clientSecret }: Opened): IntentForm {
  return {
    async confirmSetup({ returnUrl, allowRedisplay }) {
      const entered = await elements.submit();
      if (entered.error) throw new CardFormError(entered.error.message ?? "");
      const { setupIntent, error } = await provider.confirmSetup({
        elements,
        confirmParams: {
          return_url: returnUrl,
          ...(allowRedisplay && { payment_method_data: { allow_redisplay: allowRedisplay } }),
        },
        redirect: "if_required",
      });
      if (error) throw new CardFormError(error.message ?? "");
      return setupIntent?.id ?? "";
    },
    async confirmPayment({ returnUrl }) {
      const confirmParams = { return_url: returnUrl };
      const confirmation = provider.confirmPayment({ elements, confirmParams, redirect: "if_required" });
      await confirmedStatus(provider, clientSecret, confirmation);
    },
  };
}
