import { create } from "@bufbuild/protobuf";
import type { ServiceImpl } from "@connectrpc/connect";
import { type InvoicingService, OrganizationBillingConfigSchema } from "#sdk/gen/payments/v1/invoicing_pb";
import { BillingReadinessStatus, BuyerKind } from "#sdk/gen/payments/v1/payments_common_pb";
import type { Backend } from "../backend";
import { callerIn } from "../rpc/caller-context";

/** How an organization is billed, as far as placing an order needs it. */
export function invoicingMethods({ store }: Backend): Partial<ServiceImpl<typeof InvoicingService>> {
  return {
    getBuyerBillingReadiness: ({ organizationId }, context) => {
      const isBusiness = callerIn(context, organizationId).organizationType !== "personal";
      return {
        buyerKind: isBusiness ? BuyerKind.BUSINESS : BuyerKind.PERSONAL,
        state: isBusiness ? BillingReadinessStatus.READY : BillingReadinessStatus.NOT_APPLICABLE,
      };
    },

    getOrganizationBillingConfig: (request, context) => {
      const { organizationId } = callerIn(context, request.organizationId);
      const usual = { organizationId, defaultBillingMode: "pay_per_order", allowedBillingModes: ["pay_per_order"] };
      return { config: store.billingConfigs.get(organizationId) ?? create(OrganizationBillingConfigSchema, usual) };
    },
  };
}
