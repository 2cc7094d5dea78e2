import type { FleetSubscriptionPlan } from "#sdk/gen/payments/v1/fleet_subscription_billing_pb";

/** A plan's texts in the user's language, else in English, else in German. */
export function localizedPlanCopy({ id, copy }: Pick<FleetSubscriptionPlan, "id" | "copy">, locale: string) {
  const [language = ""] = locale.toLowerCase().split("-");
  return copy[language] ?? copy.en ?? copy.de ?? { name: id, tagline: "", highlights: [] };
}
