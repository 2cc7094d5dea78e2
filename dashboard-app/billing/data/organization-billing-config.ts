import { createClient } from "@connectrpc/connect";
import { queryOptions, useQuery } from "@tanstack/react-query";
import { paymentsTransport } from "#app/runtime";
import { InvoicingService, type OrganizationBillingConfig } from "#sdk/gen/payments/v1/invoicing_pb";
import {
  DEFAULT_ORGANIZATION_BILLING_CONFIG,
  type InvoiceCadence,
  normalizeOrganizationBillingConfig,
  type StatementAttachments,
} from "../rules/organization-billing-config";

const invoicing = createClient(InvoicingService, paymentsTransport);

type Config = OrganizationBillingConfig | undefined;

export async function getOrganizationBillingConfig(organizationId: string, signal?: AbortSignal): Promise<Config> {
  return (await invoicing.getOrganizationBillingConfig({ organizationId }, { signal })).config;
}

export async function setOrganizationInvoiceCadence(
  organizationId: string,
  invoiceCadence: InvoiceCadence,
): Promise<Config> {
  return (await invoicing.setOrganizationInvoiceCadence({ organizationId, invoiceCadence })).config;
}

export async function setOrganizationStatementAttachments(
  organizationId: string,
  statementAttachments: StatementAttachments,
  statementDeliveryNotes: boolean,
): Promise<Config> {
  const request = { organizationId, statementAttachments, statementDeliveryNotes };
  return (await invoicing.setOrganizationStatementAttachments(request)).config;
}

/** Begins a mandate for direct debit; the same request id begins the same one. */
export async function createStatementPaymentMethodSetup(idempotencyKey: string): Promise<string> {
  return (await invoicing.createBillingStatementPaymentMethodSetup({ idempotencyKey })).clientSecret;
}

/** Statements are collected by the mandate that was given. */
export const setStatementPaymentMethod = (setupIntentId: string) =>
  invoicing.setBillingStatementPaymentMethod({ setupIntentId });

/** Statements are paid by bank transfer again. */
export const clearStatementPaymentMethod = () => invoicing.clearBillingStatementPaymentMethod({});

/** How an organization pays. Screens that save settings put the normalized answer under the same key. */
export const organizationBillingConfigQuery = (organizationId: string | null | undefined) =>
  queryOptions({
    queryKey: ["organization-billing-config", organizationId || "none"],
    queryFn: async ({ signal }) => {
      const config = await getOrganizationBillingConfig(organizationId ?? "", signal);
      // Nobody pays by another company's settings.
      if (!config || config.organizationId !== organizationId) {
        throw new Error("Billing configuration does not match the active workspace");
      }
      return normalizeOrganizationBillingConfig(config);
    },
    placeholderData: DEFAULT_ORGANIZATION_BILLING_CONFIG,
  });

/** `silent` where the screen itself says that they could not be loaded. */
export function useOrganizationBillingConfig(
  organizationId: string | null | undefined,
  meta: { silent?: boolean } = {},
) {
  return useQuery({
    ...organizationBillingConfigQuery(organizationId),
    enabled: Boolean(organizationId),
    staleTime: 0,
    refetchOnWindowFocus: true,
    meta,
  });
}
