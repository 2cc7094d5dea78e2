import { useQuery, useQueryClient } from "@tanstack/react-query";
import {
  buildShippingPricePolicy,
  extraServicePolicyFromModes,
  type PolicyIssue,
  type WooCommerceConnection,
  type WooCommerceStatus,
} from "#sdk/shops";
import { useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";
import type { WooCommerceForm } from "../rules/woocommerce-form";
import { fetchWooCommerceStatus, saveWooCommerceConnection } from "./woocommerce";

const queryKey = ["woocommerce-status"];

/** Something typed cannot be a price. */
class PricingIssueError extends Error {
  override readonly name = "PricingIssueError";
  constructor(readonly issue: PolicyIssue) {
    super(issue);
  }
}

/** The merchant's store, as the platform knows it. */
export const useWooCommerceStatus = (enabled: boolean) =>
  useQuery({
    queryKey,
    queryFn: ({ signal }) => fetchWooCommerceStatus(signal),
    enabled,
    staleTime: 0,
    gcTime: 0,
    // What is being typed is not to be replaced.
    refetchOnWindowFocus: false,
    meta: { silent: true },
  });

/** Takes the settings of the store as they have been typed. */
export async function saveWooCommerceForm(form: WooCommerceForm): Promise<WooCommerceConnection> {
  const { policy, issue } = buildShippingPricePolicy(form);
  if (!policy) throw new PricingIssueError(issue);
  const { storeUrl, defaultVehicleTypeId, autoSyncOrders, requirePaidOrders, extraServiceModes } = form;
  return saveWooCommerceConnection({
    storeUrl,
    defaultVehicleTypeId,
    autoSyncOrders,
    requirePaidOrders,
    storefrontPricingPolicy: policy,
    extraServicePolicy: extraServicePolicyFromModes(extraServiceModes),
  });
}

/** What follows a save of these settings, and says how it went. */
export function useWooCommerceSaved() {
  const t = useTranslations("settingsPage.woocommerce");
  const queryClient = useQueryClient();
  return {
    onSuccess(connection: WooCommerceConnection | null) {
      queryClient.setQueryData<WooCommerceStatus>(
        queryKey,
        (status) => status && { ...status, connected: connection?.status === "connected", connection },
      );
      toast.success(t("toast.saved"));
    },
    onError(error: Error) {
      console.error("Failed to save WooCommerce settings", error);
      toast.error(error instanceof PricingIssueError ? t(`validation.${error.issue}`) : t("errors.save"));
    },
  };
}
