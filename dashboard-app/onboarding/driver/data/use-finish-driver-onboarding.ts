/*
 * Runs the last step of an independent driver's application from fresh server data instead of what
 * is on the screen. The order matters: the payout is noted first, then missing items stop the run,
 * then an approved driver leaves for the workspace, and only otherwise are the tax profile and the
 * draft submitted. Failures end as a text in error, except a required identity check, which leads
 * back to the compliance step.
 */
import { useState } from "react";
import { fetchTaxProfileCase, submitTaxProfileCase, versionsOf } from "#app/billing/tax";
import { useChange } from "#app/runtime/changes";
import { workspaceEntryPath } from "#app/session";
import { normalizeDriverOnboardingDraft } from "../rules/driver-onboarding-draft";
import { isTaxProfileSubmitted, missingPayoutItems } from "../rules/driver-payout-activation";
import { driverOnboardingClient, onboardingFailureCode, onboardingFailureText } from "./driver-onboarding-client";
import type { DriverIdentityCheck } from "./use-driver-identity-check";
import type { useDriverPayoutActivation } from "./use-driver-payout-activation";
import { type DriverWizard, isPayoutNoted } from "./use-driver-wizard";

const FAILURE_KEYS = {
  bank_details_required: "payout.bankDetailsRequired",
  tax_evidence_required: "payout.taxEvidenceRequired",
  tax_profile_incomplete: "payout.taxDetailsRequired",
  tax_mandate_acceptance_required: "payout.termsRequired",
  payout_channel_unavailable: "errors.payoutPreparation",
  payout_setup_unavailable: "errors.payoutPreparation",
} as const;

type Finishing = {
  wizard: DriverWizard;
  check: DriverIdentityCheck;
  payout: ReturnType<typeof useDriverPayoutActivation>;
};

/** Hands an independent driver's application in; once it is approved, opens the driver's workspace. */
export function useFinishDriverOnboarding({ wizard, check, payout }: Finishing) {
  const { t, locale, isBusy } = wizard;
  const [error, setError] = useState("");

  function explain(failure: unknown): void {
    const code = onboardingFailureCode(failure);
    // Only a check the driver can still do leads to the compliance step; with any other
    // requirement this code falls through to the general text below.
    if (code === "identity_check_required" && check.requirement === "check") {
      check.setAttention("submit");
      wizard.chooseStep("compliance");
      check.refresh();
      return;
    }
    const known = FAILURE_KEYS[code as keyof typeof FAILURE_KEYS] ?? "payout.submitFailed";
    // A failure with a code gets a translated text, so "bank_details_required" shows
    // payout.bankDetailsRequired and an unlisted code payout.submitFailed. Without a code the text
    // is derived from the failure itself.
    setError(code ? t(known) : onboardingFailureText(failure, t("errors.payout")));
  }

  const taxReview = useChange({
    async send(organizationId: string) {
      const taxCase = await fetchTaxProfileCase(organizationId);
      // Thrown before anything is submitted, and given its own class so that the handler below can
      // tell it from failures of the platform.
      if (!taxCase.profile) throw new MissingTaxProfileError();
      return submitTaxProfileCase(versionsOf(taxCase));
    },
    async ifUnanswered(organizationId) {
      const taxCase = await fetchTaxProfileCase(organizationId);
      return isTaxProfileSubmitted(taxCase) ? taxCase : undefined;
    },
  });

  async function finish(): Promise<void> {
    const [activation, latest] = await Promise.all([payout.refetch(), driverOnboardingClient.getSession()]);
    let session = latest;
    // The bank account was saved, but the application has not heard of it.
    if (activation.payoutAccountSaved && !isPayoutNoted(session)) {
      session = await wizard.notePayout({ channel: activation.payoutChannel });
    }
    // The note is checked again on the session that notePayout returned, so an application that
    // still lacks it is not submitted.
    if (missingPayoutItems(activation).length > 0 || !isPayoutNoted(session)) {
      return setError(t("payout.finishRequirementsMissing"));
    }
    if (session.status === "approved") return wizard.leaveFor(workspaceEntryPath(locale, "driver"));

    // The tax profile goes first: if it is refused, the draft is not submitted. A second try skips
    // this once the profile counts as submitted.
    if (!activation.taxProfileSubmitted) await taxReview.mutateAsync(wizard.organizationId ?? "");
    await wizard.submitDraft(normalizeDriverOnboardingDraft(session.draft));
    // The application is already handed in by now, so a refresh that fails must not be shown as a
    // failed submission.
    await Promise.allSettled([
      wizard.refetchDraft(),
      wizard.refetchOnboardingStatus(),
      wizard.invalidateOnboardingStatus(),
    ]);
  }

  return {
    error,
    finishDriverOnboarding: () => {
      if (isBusy) return;
      setError("");
      // Failures are caught inside the work, so wizard.run shows no toast for them and only guards
      // against a second run and keeps the busy state.
      wizard.run(t("errors.payout"), () =>
        finish().catch((failure: unknown) =>
          failure instanceof MissingTaxProfileError ? setError(t("payout.taxProfileMissing")) : explain(failure),
        ),
      );
    },
  };
}

/**
 * Declared below its uses, which works because they run only after the whole module has been
 * evaluated.
 */
class MissingTaxProfileError extends Error {}
