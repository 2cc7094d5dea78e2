import type { BillingMode, OrganizationBillingConfig } from "#app/billing";
import type { OrderDraft, PaymentMethod } from "../rules/order-draft";

/** What a customer picks. The order of this list is that of the screen. */
export const PAYMENT_CHOICES = ["invoice", "online", "balance", "cash"] as const;
export type PaymentChoice = (typeof PAYMENT_CHOICES)[number];

export type PaymentPlan = {
  billingMode: BillingMode;
  draftPaymentMethod: PaymentMethod;
  /** With which an order is created; empty on the monthly invoice. */
  createPaymentMethod: PaymentMethod | "";
  /** For which a price is asked. */
  quotePaymentMethod: "card" | "cash" | "ledger" | "invoice";
  choice: PaymentChoice;
  requiresOnlinePayment: boolean;
};

/** How an order is priced, created and paid, from what its draft says. */
export function paymentPlanFor(draftPaymentMethod: PaymentMethod, billingMode: BillingMode): PaymentPlan {
  const plan = { billingMode, draftPaymentMethod, requiresOnlinePayment: false };
  if (billingMode === "monthly_invoice") {
    return { ...plan, createPaymentMethod: "", quotePaymentMethod: "invoice", choice: "invoice" };
  }
  if (billingMode === "wallet" || draftPaymentMethod === "ledger") {
    const method = {
      draftPaymentMethod: "ledger",
      createPaymentMethod: "ledger",
      quotePaymentMethod: "ledger",
    } as const;
    return { ...plan, ...method, choice: "balance" };
  }
  if (draftPaymentMethod === "stripe") {
    const method = { createPaymentMethod: "stripe", quotePaymentMethod: "card" } as const;
    return { ...plan, ...method, choice: "online", requiresOnlinePayment: true };
  }
  return { ...plan, createPaymentMethod: draftPaymentMethod, quotePaymentMethod: "cash", choice: "cash" };
}

type PayingTerms = Pick<OrganizationBillingConfig, "allowedBillingModes" | "walletEnabled">;

const hasWallet = ({ walletEnabled, allowedBillingModes }: PayingTerms) =>
  walletEnabled && allowedBillingModes.includes("wallet");

export function isPaymentOffered(choice: PaymentChoice, terms: PayingTerms): boolean {
  const payEach = terms.allowedBillingModes.includes("pay_per_order");
  if (choice === "invoice") return terms.allowedBillingModes.includes("monthly_invoice");
  return choice === "balance" ? payEach || hasWallet(terms) : payEach;
}

/** What the draft keeps of a choice; nothing for one that the organization does not have. */
export function paymentDraftForChoice(
  choice: PaymentChoice,
  terms: PayingTerms,
): Required<Pick<OrderDraft, "paymentMethod" | "billingMode">> | undefined {
  if (!isPaymentOffered(choice, terms)) return undefined;
  switch (choice) {
    case "invoice":
      return { paymentMethod: "stripe", billingMode: "monthly_invoice" };
    case "balance":
      return { paymentMethod: "ledger", billingMode: hasWallet(terms) ? "wallet" : "pay_per_order" };
    case "cash":
      return { paymentMethod: "cash", billingMode: "pay_per_order" };
    case "online":
      return { paymentMethod: "stripe", billingMode: "pay_per_order" };
  }
}

const FIRST_CHOICES: Record<BillingMode, PaymentChoice> = {
  monthly_invoice: "invoice",
  wallet: "balance",
  pay_per_order: "online",
};

/** How an order is paid: as the user chose, else as his organization usually pays. */
export function draftPaymentPlan(
  draft: Pick<OrderDraft, "paymentMethod" | "billingMode" | "isPaymentChosen"> | null,
  terms: PayingTerms & Pick<OrganizationBillingConfig, "defaultBillingMode">,
): PaymentPlan {
  const chosen = paymentPlanFor(draft?.paymentMethod ?? "cash", draft?.billingMode ?? "pay_per_order");
  if (draft?.isPaymentChosen && isPaymentOffered(chosen.choice, terms)) return chosen;
  const usual = paymentDraftForChoice(FIRST_CHOICES[terms.defaultBillingMode], terms);
  return usual ? paymentPlanFor(usual.paymentMethod, usual.billingMode) : chosen;
}
