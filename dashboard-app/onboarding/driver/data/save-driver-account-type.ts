/*
 * Checks and saves whether somebody drives independently or for a fleet. Past the checks, both
 * ways run inside wizard.run: they build a patch, show the choice in the form and save it. An
 * independent driver needs his own workspace before that and then moves on in the wizard, while
 * the application of a fleet driver is submitted right after saving.
 */
import { toast } from "#ui/toast";
import {
  type DriverAccountType,
  type DriverOnboardingPatch,
  normalizeDriverOnboardingDraft,
} from "../rules/driver-onboarding-draft";
import { ensureIndependentOrganizationContext } from "./ensure-independent-organization";
import type { EditedDraft } from "./use-driver-onboarding-draft-form";
import type { DriverWizard } from "./use-driver-wizard";

const FLEET_EMPLOYMENT_TYPES: readonly string[] = ["minijob", "part_time", "full_time"];

/**
 * Types outside the list are dropped and a missing list gives an empty one: minijob together with
 * an unlisted type leaves just minijob.
 */
const employmentTypesOf = ({ profile }: EditedDraft) =>
  (profile?.fleetEmploymentTypes ?? []).filter((type) => FLEET_EMPLOYMENT_TYPES.includes(type));

/** What the choice changes in an application: a fleet pays its drivers itself. */
export function buildAccountTypeDraftPatch(accountType: DriverAccountType, values: EditedDraft): DriverOnboardingPatch {
  if (accountType === "independent") return { accountType };
  const { profile } = normalizeDriverOnboardingDraft({ profile: values.profile });
  return {
    accountType,
    payout: { skipForNow: true },
    ...(profile && { profile: { ...profile, fleetEmploymentTypes: employmentTypesOf(values) } }),
  };
}

/** Saves how somebody wants to drive. Whoever looks for a fleet is shown to fleets at once. */
export async function saveDriverAccountType(
  wizard: DriverWizard,
  chosen: DriverAccountType | undefined,
): Promise<void> {
  const { t, form } = wizard;
  // Takes away the message of an earlier try before the checks below can set a new one.
  form.setErrors({ accountType: undefined });
  if (!chosen) return form.setErrors({ accountType: t("accountType.missingSelectionMessage") });
  // Uses the same filter as the patch, so a form that holds only unlisted types is refused here
  // and never saved with an empty list.
  if (chosen === "fleet" && employmentTypesOf(form.values).length === 0) {
    return form.setErrors({ "profile.fleetEmploymentTypes": t("accountType.fleet.employmentTypesRequired") });
  }
  await wizard.run(t("errors.accountType"), async () => {
    if (chosen === "independent" && !(await ensureIndependentOrganizationContext(form.values))) return;
    const patch = buildAccountTypeDraftPatch(chosen, await wizard.latestValues());
    form.change((values) => ({
      ...values,
      accountType: chosen,
      ...(patch.payout && { payout: { skipForNow: true } }),
    }));
    const session = await wizard.persistDraft(patch);
    if (chosen === "independent") {
      wizard.syncUpdatedDraftStep(session);
      toast.success(t("accountType.independent.success"));
      return;
    }
    toast.success(t("accountType.fleet.success"));
    try {
      // The identity is complete: the platform let nobody come this far without.
      await wizard.submitDraft(normalizeDriverOnboardingDraft({ ...session.draft, ...patch }));
    } finally {
      // Runs after a failed submission too, because the draft has been saved by then. allSettled
      // keeps a failed reload from replacing the submission's own error.
      await Promise.allSettled([wizard.refetchDraft(), wizard.invalidateOnboardingStatus()]);
    }
  });
}
