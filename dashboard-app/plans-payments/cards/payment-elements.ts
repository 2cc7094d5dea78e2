import type { StripeElementLocale, StripeElements } from "@stripe/stripe-js";
import { useEffect, useRef, useState } from "react";
import { useLocale } from "#ui/environment";
import { type CardProvider, loadCardProvider } from "./card-provider";
import { STRIPE_APPEARANCE } from "./stripe-appearance";

/** Languages of the dashboard that the provider's forms speak; the others are shown in English. */
const FORM_LOCALES: readonly string[] = ["ar", "bg", "de", "en", "et", "hr", "lt", "lv", "pl", "ro", "ru", "tr"];

export const cardFormLocale = (locale: string): StripeElementLocale =>
  (FORM_LOCALES.includes(locale) ? locale : "en") as StripeElementLocale;

/** A payment that begins when the order is sent. */
export type PaymentTerms = { amountCents: number; currency: string; captureMethod: "manual" | "automatic" };

type PaymentElements = { provider: CardProvider; elements: StripeElements };

/** Where the provider's forms for a payment come from. Another attempt asks for them anew. */
export function usePaymentElements({ amountCents, currency, captureMethod }: PaymentTerms, attempt = 0) {
  const locale = useLocale();
  const [state, setState] = useState<PaymentElements | "loading" | "failed">("loading");
  const firstAmount = useRef(amountCents);

  // biome-ignore lint/correctness/useExhaustiveDependencies: another attempt loads the forms anew.
  useEffect(() => {
    let isOver = false;
    setState("loading");
    const begin = async () => {
      const provider = await loadCardProvider();
      if (!provider) throw new Error("No card provider");
      if (isOver) return;
      const elements = provider.elements({
        mode: "payment",
        amount: firstAmount.current,
        currency: currency.toLowerCase(),
        captureMethod,
        locale: cardFormLocale(locale),
        appearance: STRIPE_APPEARANCE,
      });
      setState({ provider, elements });
    };
    begin().catch(() => !isOver && setState("failed"));
    return () => {
      isOver = true;
    };
    // The amount changes in place, see below.
  }, [attempt, currency, captureMethod, locale]);

  const elements = typeof state === "object" ? state.elements : undefined;
  useEffect(() => {
    void elements?.update({ amount: amountCents });
  }, [elements, amountCents]);
  return state;
}
