/*
 * Shows the provider's payment fields and hands the parent a form handle through the ref. The hook
 * delivers the provider and its elements, the effect mounts the fields into the container, and
 * their events drive the skeleton, the failure notice and the parent's completeness flag. A retry
 * raises the attempt, which makes the hook build new elements and the effect mount again.
 */
import { type Ref, useEffect, useEffectEvent, useImperativeHandle, useRef, useState } from "react";
import { useTranslations } from "#ui/environment";
import { Skeleton } from "#ui/foundation";
import { LoadFailure } from "#ui/tables";
import { type CardForm, createCardForm } from "./card-form";
import { type PaymentTerms, usePaymentElements } from "./payment-elements";

type CardPaymentFormProps = PaymentTerms & {
  /** Whether everything that the provider asks for is entered. */
  onCompleteChange: (isComplete: boolean) => void;
  ref: Ref<CardForm | null>;
};

/** Takes a card for a payment that begins when the order is sent. */
export function CardPaymentForm({ onCompleteChange, ref, ...terms }: CardPaymentFormProps) {
  const t = useTranslations("dashboardOrderConfirm.payment");
  const container = useRef<HTMLDivElement>(null);
  const [attempt, setAttempt] = useState(0);
  const payment = usePaymentElements(terms, attempt);
  const opened = typeof payment === "object" ? payment : undefined;
  const [form, setForm] = useState<"loading" | "ready" | "failed">("loading");
  const hasFailed = payment === "failed" || form === "failed";
  // The handle is null until the elements exist, so a parent has to check it before submitting.
  useImperativeHandle<CardForm | null, CardForm | null>(
    ref,
    () => (opened ? createCardForm(opened.provider, opened.elements) : null),
    [opened],
  );

  // Reads the latest callback without being a dependency of the effect; otherwise a new function
  // from the parent would destroy the fields and what was typed.
  const report = useEffectEvent(onCompleteChange);
  useEffect(() => {
    if (!opened || !container.current) return;
    // Wallets have a button of their own.
    const wallets = { applePay: "never", googlePay: "never" } as const;
    const element = opened.elements.create("payment", { layout: "tabs", wallets });
    // Clears a "failed" left by an earlier attempt, which would keep the container hidden while
    // the new fields load.
    setForm("loading");
    element.on("ready", () => setForm("ready"));
    element.on("change", ({ complete }) => report(complete));
    element.on("loaderror", () => setForm("failed"));
    element.mount(container.current);
    // New fields start empty, so the parent must not keep a true from the old ones.
    return () => {
      element.destroy();
      report(false);
    };
  }, [opened]);

  return (
    <div>
      {!hasFailed && form === "loading" && <Skeleton className="h-24" />}
      {hasFailed && <LoadFailure inline message={t("cardUnavailable")} onRetry={() => setAttempt(attempt + 1)} />}
      <div ref={container} data-card-form hidden={hasFailed} />
    </div>
  );
}
