/*
 * Shows the card provider's form for a payment whose client secret is already known, and reports
 * how it ended through onResult. An effect loads the provider, mounts its element into the
 * container and keeps a CardForm in state, which the pay step then submits and confirms. The pay
 * button stays locked until the element says that it is ready. Canceling only reports to the
 * caller, who decides what becomes of the payment.
 */
import { useEffect, useRef, useState } from "react";
import {
  type CardForm,
  CardFormError,
  cardFormLocale,
  createCardForm,
  loadCardProvider,
  STRIPE_APPEARANCE,
} from "#app/plans-payments/cards";
import { formatMoney } from "#app/runtime";
import { useLocale, useTranslations } from "#ui/environment";
import { Button, Skeleton } from "#ui/foundation";
import type { CardOutcome, PayableAction } from "./payment-loops";

type EmbeddedCardPaymentFormProps = {
  action: PayableAction;
  returnUrl: string;
  onResult: (outcome: CardOutcome) => void;
  busyLabel?: string;
};

/** Takes a card for a payment that has already begun. */
export function EmbeddedCardPaymentForm({ action, returnUrl, onResult, busyLabel }: EmbeddedCardPaymentFormProps) {
  const t = useTranslations("fleetDispatch.boost");
  const locale = useLocale();
  const container = useRef<HTMLDivElement>(null);
  const [form, setForm] = useState<CardForm | null>(null);
  const [isReady, setReady] = useState(false);
  const [isBusy, setBusy] = useState(false);
  const [error, setError] = useState("");
  const { clientSecret, customerSession, amount } = action;
  const failureText = t("payment.error");

  useEffect(() => {
    // Loading takes time, and the component may be gone before it ends. This flag then keeps the
    // late answer from mounting an element or showing an error.
    let isOver = false;
    // Does nothing until an element is mounted, so the cleanup can call it at any stage.
    let end = () => {};
    const begin = async () => {
      const provider = await loadCardProvider();
      // Stands before the provider check, so that leaving early is not treated as a missing
      // provider.
      if (isOver || !container.current) return;
      if (!provider) throw new Error("No card provider");
      const elements = provider.elements({
        clientSecret,
        customerSessionClientSecret: customerSession,
        locale: cardFormLocale(locale),
        appearance: STRIPE_APPEARANCE,
      });
      const element = elements.create("payment", { layout: "tabs" });
      element.on("ready", () => setReady(true));
      element.on("change", () => setError(""));
      element.mount(container.current);
      end = () => element.destroy();
      setForm(createCardForm(provider, elements));
    };
    begin().catch(() => !isOver && setError(failureText));
    return () => {
      isOver = true;
      end();
    };
  }, [clientSecret, customerSession, locale, failureText]);

  const pay = async () => {
    if (!form) return;
    setBusy(true);
    setError("");
    try {
      // A failure here skips the confirmation and lands in the catch below.
      await form.submit();
      await form.confirm(clientSecret, returnUrl);
      // The form stays busy after success, which prevents a second press until the caller takes it
      // away. Only a failure frees the button again.
      onResult("confirmed");
    } catch (problem) {
      // Only a CardFormError brings words meant for the payer. Other problems, and one with an
      // empty message, get the general text.
      setError((problem instanceof CardFormError && problem.message) || failureText);
      setBusy(false);
    }
  };

  // Without an amount the button shows zero, and without a currency it counts in EUR.
  const price = formatMoney(amount?.amountCents ?? 0, amount?.currency || "EUR", locale);
  return (
    <form
      className="flex flex-col gap-4"
      onSubmit={(event) => {
        event.preventDefault();
        pay();
      }}
    >
      {!isReady && !error && <Skeleton className="h-24" />}
      <div ref={container} data-card-form />
      {error && (
        <p role="alert" className="text-destructive text-sm">
          {error}
        </p>
      )}
      <div className="flex justify-end gap-2">
        <Button variant="secondary" size="sm" disabled={isBusy} onClick={() => onResult("canceled")}>
          {t("cancel")}
        </Button>
        <Button type="submit" size="sm" disabled={!isReady || isBusy}>
          {isBusy ? (busyLabel ?? t("pending")) : t("payment.pay", { amount: price })}
        </Button>
      </div>
    </form>
  );
}
