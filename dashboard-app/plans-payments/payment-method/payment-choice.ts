import type { Ref } from "react";
import { type TmsContract, type TmsPaymentMethod, TmsPaymentMethodType } from "#sdk/gen/payments/v1/tms_contract_pb";

export type TmsPaymentChoice = "sepa_debit" | "card";

export const TMS_COLLECTION_BY_CHOICE: Record<TmsPaymentChoice, TmsPaymentMethodType> = {
  sepa_debit: TmsPaymentMethodType.SEPA_DEBIT,
  card: TmsPaymentMethodType.CARD,
};

export const tmsPaymentChoiceOf = (method: TmsPaymentMethodType): TmsPaymentChoice | undefined =>
  (["sepa_debit", "card"] as const).find((choice) => TMS_COLLECTION_BY_CHOICE[choice] === method);

/** The saved account or card, if it still works and is of the chosen kind. */
export function activeTmsPaymentMethodOf(
  { paymentMethod }: Pick<TmsContract, "paymentMethod">,
  choice: TmsPaymentChoice,
): TmsPaymentMethod | undefined {
  return paymentMethod?.active && paymentMethod.method === TMS_COLLECTION_BY_CHOICE[choice] ? paymentMethod : undefined;
}

/** Through which a larger form has the payment method set up before it goes on. */
export type TmsPaymentHandle = {
  /** Answers whether a payment method of the chosen kind is in place. Never fails. */
  prepare(): Promise<boolean>;
};
export type TmsPaymentHandleRef = Ref<TmsPaymentHandle | null> | undefined;

/** Where the company's details are edited. */
export const organizationOverviewSettingsHref = "/fleet/settings?section=organization-overview";
