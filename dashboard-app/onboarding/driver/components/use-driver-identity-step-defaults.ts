import { useEffect, useRef } from "react";
import { readAuthSession } from "#app/runtime";
import { registerReferral } from "#app/session";
import { useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";
import type { DriverWizard } from "../data/use-driver-wizard";

/** Fills in what the account knows already, and counts the recommendation that brought somebody here. */
export function useDriverIdentityStepDefaults({ form, user, organizationId }: DriverWizard): void {
  const t = useTranslations("referralApply");
  const isDone = useRef(false);

  useEffect(() => {
    // Before there is a workspace, nothing can be credited to it.
    if (isDone.current || !organizationId) return;
    isDone.current = true;
    const failureMessage = t("failed");
    readAuthSession()
      .catch((error: unknown) => ({ error }))
      .then(({ error }) => {
        if (error) toast.error(failureMessage, { id: "referral-session-refresh-failed" });
        else registerReferral({ failureMessage });
      });
  }, [t, organizationId]);

  const { identity = {}, profile = {} } = form.values;
  const known = {
    email: identity.email || user?.email,
    phone: identity.phone || user?.phoneNumber || undefined,
    firstName: identity.firstName ?? user?.firstName ?? undefined,
    lastName: identity.lastName ?? user?.lastName ?? undefined,
  };
  const country = profile.address?.country ?? "DE";
  const isKnown =
    Object.entries(known).every(([field, value]) => identity[field as keyof typeof known] === value) &&
    country === profile.address?.country;

  const { change } = form;
  // biome-ignore lint/correctness/useExhaustiveDependencies: only what is missing is filled in.
  useEffect(() => {
    if (isKnown) return;
    change((values) => ({
      ...values,
      identity: { ...values.identity, ...known },
      profile: { ...values.profile, address: { ...values.profile?.address, country } },
    }));
  }, [isKnown]);
}
