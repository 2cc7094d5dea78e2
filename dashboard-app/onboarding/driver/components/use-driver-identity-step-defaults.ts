import { useEffect, useRef } from "react";
import { readAuthSession } from "#app/runtime";
import { registerReferral } from "#app/session";
import { useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";
import type { EditedDraft } from "../data/use-driver-onboarding-draft-form";
import type { DriverWizard } from "../data/use-driver-wizard";
import { canonicalDraftText } from "../rules/driver-onboarding-draft";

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

  /** The draft with what is missing in it, as far as the account has it. */
  const withKnown = ({ identity, profile, ...draft }: EditedDraft): EditedDraft => ({
    ...draft,
    identity: {
      ...identity,
      email: identity?.email || user?.email,
      phone: identity?.phone || user?.phoneNumber || undefined,
      firstName: identity?.firstName ?? user?.firstName ?? undefined,
      lastName: identity?.lastName ?? user?.lastName ?? undefined,
    },
    profile: { ...profile, address: { ...profile?.address, country: profile?.address?.country ?? "DE" } },
  });
  const { fillIn, values } = form;
  const isFilledIn = canonicalDraftText(withKnown(values)) === canonicalDraftText(values);
  // biome-ignore lint/correctness/useExhaustiveDependencies: only what is missing is filled in.
  useEffect(() => {
    if (!isFilledIn) fillIn(withKnown);
  }, [isFilledIn]);
}
