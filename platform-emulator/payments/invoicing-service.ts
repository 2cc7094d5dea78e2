import { randomUUID } from "node:crypto";
import { create, type MessageInitShape } from "@bufbuild/protobuf";
import type { ServiceImpl } from "@connectrpc/connect";
import { type InvoicingService, OrganizationBillingConfigSchema } from "#sdk/gen/payments/v1/invoicing_pb";
import { BillingReadinessStatus, BuyerKind } from "#sdk/gen/payments/v1/payments_common_pb";
import type { Caller } from "../auth/caller";
import type { Backend } from "../backend";
import { callerIn, callerWith } from "../rpc/caller-context";
import { invalid } from "../rpc/refusal";
import { fieldsOf } from "../store/fields-of";

/** How an organization is billed: when, with what, and how it pays. */
export function invoicingMethods({ store }: Backend): Partial<ServiceImpl<typeof InvoicingService>> {
  const configOf = ({ organizationId }: Caller) =>
    store.billingConfigs.get(organizationId) ??
    create(OrganizationBillingConfigSchema, {
      organizationId,
      defaultBillingMode: "pay_per_order",
      allowedBillingModes: ["pay_per_order"],
    });

  function changeConfig(caller: Caller, change: MessageInitShape<typeof OrganizationBillingConfigSchema>) {
    const config = create(OrganizationBillingConfigSchema, { ...fieldsOf(configOf(caller)), ...change });
    return { config: store.billingConfigs.put(caller.organizationId, config, caller.organizationId) };
  }

  return {
    getBuyerBillingReadiness: ({ organizationId }, context) => {
      const isBusiness = callerIn(context, organizationId).organizationType !== "personal";
      return {
        buyerKind: isBusiness ? BuyerKind.BUSINESS : BuyerKind.PERSONAL,
        state: isBusiness ? BillingReadinessStatus.READY : BillingReadinessStatus.NOT_APPLICABLE,
      };
    },

    getOrganizationBillingConfig: ({ organizationId }, context) => ({
      config: configOf(callerIn(context, organizationId)),
    }),

    setOrganizationInvoiceCadence: ({ organizationId, invoiceCadence }, context) =>
      changeConfig(callerWith(context, "businessManagement", organizationId), { invoiceCadence }),

    setOrganizationStatementAttachments: (request, context) => {
      const { organizationId, statementAttachments, statementDeliveryNotes } = request;
      const caller = callerWith(context, "businessManagement", organizationId);
      return changeConfig(caller, { statementAttachments, statementDeliveryNotes });
    },

    createBillingStatementPaymentMethodSetup: (_request, context) => {
      callerWith(context, "businessManagement");
      return { clientSecret: `seti_sepa_${randomUUID().replaceAll("-", "")}_secret` };
    },

    setBillingStatementPaymentMethod: ({ setupIntentId }, context) => {
      const caller = callerWith(context, "businessManagement");
      if (!setupIntentId.startsWith("seti_sepa_")) throw invalid("the mandate is not confirmed");
      return changeConfig(caller, { statementSepaEnabled: true, statementPaymentLast4: "3000" });
    },

    clearBillingStatementPaymentMethod: (_request, context) => {
      const caller = callerWith(context, "businessManagement");
      return changeConfig(caller, { statementSepaEnabled: false, statementPaymentLast4: "" });
    },
  };
}
