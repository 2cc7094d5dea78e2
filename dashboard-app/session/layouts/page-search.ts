import { choice, recordId, searchScheme, text, useSearchValues } from "#app/runtime/search";

/** What the card provider adds to the address when it leads back. */
export const cardReturn = {
  setup_intent: text(256),
  setup_intent_client_secret: text(512),
  redirect_status: text(64),
};
export const paymentReturn = {
  payment_intent: text(256),
  payment_intent_client_secret: text(512),
  redirect_status: text(64),
};

/** Invoices, balances and cards of customers. */
export const billingSearch = searchScheme({
  tab: choice("settings", "wallet", "invoices", "statements"),
  section: choice("organization-billing"),
  intent: choice("invoice-recipients", "invoice-format"),
  organizationId: recordId,
  paymentOrderId: recordId,
  ...cardReturn,
  ...paymentReturn,
});

/** What drivers and customers can earn. */
export const promotionsSearch = searchScheme({
  section: choice("banner", "referrals", "missions"),
  mission: recordId,
  participation: recordId,
});

export type PromotionsSection = "missions" | "referrals";

/** What a customer's page of rewards shows. */
export const usePromotionsSection = (): PromotionsSection =>
  useSearchValues(promotionsSearch).section === "referrals" ? "referrals" : "missions";

/** Which section a fleet's administration shows, and whom the directory opens. */
export const fleetAdministrationSearch = searchScheme({ tab: text(64), accountId: recordId });
