import type { StripeElementLocale } from "@stripe/stripe-js";
import { type Ref, useEffect, useImperativeHandle, useRef, useState } from "react";
import { useLocale, useTranslations } from "#ui/environment";
import { Button, Skeleton } from "#ui/foundation";
import { type CardForm, createCardForm } from "./card-form";
import { loadCardProvider } from "./card-provider";
import { STRIPE_APPEARANCE } from "./stripe-appearance";

/** Languages of the dashboard that the provider's forms speak; the others are shown in English. */
const FORM_LOCALES: readonly string[] = ["ar", "bg", "de", "en", "et", "hr", "lt", "lv", "pl", "ro", "ru", "tr"];

export const cardFormLocale = (locale: string): StripeElementLocale =>
  (FORM_LOCALES.includes(locale) ? locale : "en") as StripeElementLocale;

type CardPaymentFormProps = {
  amountCents: number;
  currency: string;
  captureMethod: "manual" | "automatic";
  /** Whether everything that the provider asks for is entered. */
  onCompleteChange: (isComplete: boolean) => void;
  ref: Ref<CardForm | null>;
};

/** Takes a card for a payment that begins when the order is sent. */
export function CardPaymentForm({ amountCents, currency, captureMethod, onCompleteChange, ref }: CardPaymentFormProps) {
  const t = useTranslations("dashboardOrderConfirm.payment");
  const tCommon = useTranslations("common");
  const locale = useLocale();
  const container = useRef<HTMLDivElement>(null);
  const [attempt, setAttempt] = useState(0);
  const [state, setState] = useState<"loading" | "ready" | "failed">("loading");
  const [form, setForm] = useState<{ card: CardForm; update: (amount: number) => void } | null>(null);
  const report = useRef(onCompleteChange);
  report.current = onCompleteChange;
  const firstAmount = useRef(amountCents);
  useImperativeHandle<CardForm | null, CardForm | null>(ref, () => form?.card ?? null, [form]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: another attempt loads the form anew.
  useEffect(() => {
    let end = () => {};
    let isOver = false;
    setState("loading");
    const begin = async () => {
      const provider = await loadCardProvider();
      if (isOver || !container.current) return;
      if (!provider) throw new Error("No card provider");
      const elements = provider.elements({
        mode: "payment",
        amount: firstAmount.current,
        currency: currency.toLowerCase(),
        captureMethod,
        locale: cardFormLocale(locale),
        appearance: STRIPE_APPEARANCE,
      });
      const element = elements.create("payment", { layout: "tabs" });
      element.on("ready", () => setState("ready"));
      element.on("change", ({ complete }) => report.current(complete));
      element.on("loaderror", () => setState("failed"));
      element.mount(container.current);
      setForm({
        card: createCardForm(provider, elements),
        update: (amount) => elements.update({ amount }),
      });
      end = () => element.destroy();
    };
    begin().catch(() => !isOver && setState("failed"));
    return () => {
      isOver = true;
      end();
      setForm(null);
      report.current(false);
    };
    // The amount changes in place, see below.
  }, [attempt, currency, captureMethod, locale]);

  useEffect(() => form?.update(amountCents), [form, amountCents]);

  return (
    <div>
      {state === "loading" && <Skeleton className="h-24" />}
      {state === "failed" && (
        <p role="alert" className="flex flex-wrap items-center gap-3 text-destructive text-sm">
          {t("cardUnavailable")}
          <Button variant="outline" size="chat" onClick={() => setAttempt(attempt + 1)}>
            {tCommon("retry")}
          </Button>
        </p>
      )}
      <div ref={container} data-card-form hidden={state === "failed"} />
    </div>
  );
}
