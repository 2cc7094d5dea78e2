/*
 * Keeps each organization's billing settings and has invoices issued for completed orders.
 * Settings are read through configOf, which supplies defaults, and written through changeConfig,
 * which lays a change over what is there. Direct debit takes two calls with the provider's form
 * between them: one hands out a secret, the other stores the account's last digits once the form
 * has confirmed it. Reading needs membership as checked by callerIn, while changing settings needs
 * the "businessManagement" permission.
 */
import { create, type MessageInitShape } from "@bufbuild/protobuf";
import { Code, type ServiceImpl } from "@connectrpc/connect";
import type { RefusalReason } from "#sdk/errors";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import { type InvoicingService, OrganizationBillingConfigSchema } from "#sdk/gen/payments/v1/invoicing_pb";
import { BillingReadinessStatus, BuyerKind } from "#sdk/gen/payments/v1/payments_common_pb";
import type { Caller } from "../auth/caller";
import type { Backend } from "../backend";
import { canBeInvoiced, issueOrderInvoices } from "../documents/fee-invoices";
import { isOwnOrder } from "../orders/order-access";
import { findOrder } from "../orders/order-changes";
import { callerIn, callerWith } from "../rpc/caller-context";
import { forbidden, invalid, refusal } from "../rpc/refusal";
import { fieldsOf } from "../store/fields-of";
import { beginCardSetup, savedCard } from "./card-setups";

/** How an organization is billed: when, with what, and how it pays. */
export function invoicingMethods(backend: Backend): Partial<ServiceImpl<typeof InvoicingService>> {
  const { store } = backend;

  // The defaults are made for the answer and not stored; the first change stores them together
  // with itself.
  const configOf = ({ organizationId }: Caller) =>
    store.billingConfigs.get(organizationId) ??
    create(OrganizationBillingConfigSchema, {
      organizationId,
      defaultBillingMode: "pay_per_order",
      allowedBillingModes: ["pay_per_order"],
    });

  // Builds a new message from the present fields and the change, in that order, so the change wins
  // and fields it does not name keep their values.
  function changeConfig(caller: Caller, change: MessageInitShape<typeof OrganizationBillingConfigSchema>) {
    const config = create(OrganizationBillingConfigSchema, { ...fieldsOf(configOf(caller)), ...change });
    return { config: store.billingConfigs.put(caller.organizationId, config, caller.organizationId) };
  }

  return {
    getBuyerBillingReadiness: ({ organizationId }, context) => {
      const caller = callerIn(context, organizationId);
      // Personal accounts are answered before canBeInvoiced is asked, as readiness does not apply
      // to them.
      if (caller.organizationType === "personal") {
        return { buyerKind: BuyerKind.PERSONAL, state: BillingReadinessStatus.NOT_APPLICABLE };
      }
      const isReady = canBeInvoiced(backend, caller.organizationId);
      return {
        buyerKind: BuyerKind.BUSINESS,
        state: isReady ? BillingReadinessStatus.READY : BillingReadinessStatus.INCOMPLETE,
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

    requestOrderInvoice: ({ organizationId, orderId }, context) => {
      const caller = callerIn(context, organizationId);
      // Builds the refusal without throwing it; the throw stays with the checks below, where it
      // ends the method visibly.
      const refuse = (reason: RefusalReason) =>
        refusal(Code.FailedPrecondition, reason, "the order gets no invoice now");
      const order = findOrder(backend, caller, orderId);
      if (!isOwnOrder(order, caller)) throw forbidden();
      // The same test as in getBuyerBillingReadiness, so an organization shown there as INCOMPLETE
      // is refused here. It precedes the order's status: with both lacking, the billing details
      // are reported.
      if (!canBeInvoiced(backend, caller.organizationId)) throw refuse("BILLING_DETAILS_REQUIRED");
      if (order.status !== OrderStatus.COMPLETED) throw refuse("ORDER_NOT_COMPLETED");
      // A tax document kept under the order's id stops a second invoice. The check has to stand
      // before the issuing.
      if (store.documents.get(`tax-document-${order.id}`)) throw refuse("ALREADY_ISSUED");
      issueOrderInvoices(backend, order);
      return {};
    },

    createBillingStatementPaymentMethodSetup: (_request, context) => {
      const { organizationId } = callerWith(context, "businessManagement");
      // The kind "seti_sepa" goes into the setup's id, and the setup starts without an account.
      // Until the form confirms it, setBillingStatementPaymentMethod refuses it.
      return { clientSecret: beginCardSetup(backend, organizationId, "seti_sepa") };
    },

    setBillingStatementPaymentMethod: ({ setupIntentId }, context) => {
      const caller = callerWith(context, "businessManagement");
      // Gives undefined for an unknown setup, an unconfirmed one and one of another organization,
      // so all three get the same refusal. If the form confirmed "3000", that is what
      // statementPaymentLast4 becomes.
      const account = savedCard(backend, caller.organizationId, setupIntentId);
      if (!account) throw invalid("the mandate is not confirmed");
      return changeConfig(caller, { statementSepaEnabled: true, statementPaymentLast4: account.last4 });
    },

    clearBillingStatementPaymentMethod: (_request, context) => {
      const caller = callerWith(context, "businessManagement");
      // Both fields are named outright, because changeConfig would keep the old digits if they
      // were left out.
      return changeConfig(caller, { statementSepaEnabled: false, statementPaymentLast4: "" });
    },
  };
}
