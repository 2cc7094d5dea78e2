import { useTranslations } from "#ui/environment";

/** Two places speak of recommendations in words of their own, with the same keys. */
export type ReferralNamespace = "fleetManagement.referrals" | "promotionsDashboard.driver.referrals";

export const useReferralTranslations = (namespace: ReferralNamespace) =>
  useTranslations(namespace as "fleetManagement.referrals");

export type ReferralTranslator = ReturnType<typeof useReferralTranslations>;
