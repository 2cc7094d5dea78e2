import type { StripeExpressCheckoutElementOptions } from "@stripe/stripe-js";
import { useEffect, useEffectEvent, useRef } from "react";
import { cn } from "#ui/foundation";
import { type CardForm, createCardForm } from "./card-form";
import { type PaymentTerms, usePaymentElements } from "./payment-elements";

/** Ways to pay that the payer's own device offers. */
export const EXPRESS_WALLETS = ["apple_pay", "google_pay"] as const;
export type ExpressWallet = (typeof EXPRESS_WALLETS)[number];

export function expressCheckoutOptions(
  shown: ExpressWallet | undefined,
  buttonHeight: number,
): StripeExpressCheckoutElementOptions {
  const display = (wallet: ExpressWallet) => (shown === undefined || shown === wallet ? "always" : "never");
  return {
    buttonHeight,
    buttonTheme: { applePay: "black", googlePay: "black" },
    buttonType: { applePay: "buy", googlePay: "buy" },
    paymentMethodOrder: shown ? [shown] : [...EXPRESS_WALLETS],
    paymentMethods: {
      applePay: display("apple_pay"),
      googlePay: display("google_pay"),
      amazonPay: "never",
      link: "never",
      paypal: "never",
      klarna: "never",
    },
  };
}

type ExpressCheckoutSlotProps = PaymentTerms & {
  /** The wallet whose button is shown; without one the provider is only asked which wallets there are. */
  shown: ExpressWallet | undefined;
  buttonHeight: number;
  onAvailability: (wallets: Record<ExpressWallet, boolean>) => void;
  /** Whether the wallet may open. */
  onPress: () => boolean;
  /** The payer has agreed. Answers whether he has paid; if not, the wallet tells him. */
  onConfirm: (form: CardForm) => Promise<boolean>;
};

/** The provider's button for a wallet. It takes the place of the button that sends the order. */
export function ExpressCheckoutSlot({
  shown,
  buttonHeight,
  onAvailability,
  onPress,
  onConfirm,
  ...terms
}: ExpressCheckoutSlotProps) {
  const container = useRef<HTMLDivElement>(null);
  const payment = usePaymentElements(terms);
  const opened = typeof payment === "object" ? payment : undefined;
  const report = useEffectEvent(onAvailability);
  const press = useEffectEvent(onPress);
  const confirm = useEffectEvent(onConfirm);

  useEffect(() => {
    if (!opened || !container.current) return;
    const { provider, elements } = opened;
    const element = elements.create("expressCheckout", expressCheckoutOptions(shown, buttonHeight));
    element.on("ready", ({ availablePaymentMethods: offered }) => {
      if (!shown) report({ apple_pay: offered?.applePay ?? false, google_pay: offered?.googlePay ?? false });
    });
    element.on("click", (event) => (press() ? event.resolve() : event.reject()));
    element.on("confirm", async (event) => {
      if (!(await confirm(createCardForm(provider, elements)))) event.paymentFailed({ reason: "fail" });
    });
    element.mount(container.current);
    return () => element.destroy();
  }, [opened, shown, buttonHeight]);

  return (
    <div
      ref={container}
      inert={!shown}
      className={cn(!shown && "pointer-events-none absolute inset-x-0 top-0 opacity-0")}
    />
  );
}
