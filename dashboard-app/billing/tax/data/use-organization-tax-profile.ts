/*
 * Loads the tax case of one organization and keeps an editable copy of its details in `owned`. The
 * query seeds that copy once per organization, and later fetches leave it alone, so typing
 * survives them. Saves are sent on the versions in `found`, and each answer goes through `store`
 * into both the query cache and `found`, which readies the next save. A version conflict instead
 * refetches the case and merges the typed fields over it.
 */
import { useQuery, useQueryClient } from "@tanstack/react-query";
import { useEffect, useState } from "react";
import { taxEvidenceQueryKey } from "#app/billing/payout-destinations";
import {
  getOptionalDashboardPlatform,
  ONBOARDING_STATUS_QUERY_KEY,
  useListOrganizations,
  useOnboardingStatus,
} from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { type FieldGroups, hasChanges, laidOver } from "#app/runtime/records";
import { canManageFleetBillingFromRoles, useActiveMemberRoles } from "#app/session";
import { fleetMarketplaceReadinessQueryKey } from "#app/verification/readiness";
import { useLocale, useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";
import { smallBusinessTurnoverNotice } from "../rules/small-business-notice";
import type { TaxProfileCase } from "../rules/tax-profile";
import {
  EMPTY_TAX_PROFILE_FORM,
  formOfTaxProfile,
  isStored,
  resolveInitialTaxIdentifiers,
  type TaxProfileForm,
  type TaxProfileIssue,
  validateTaxProfileForm,
} from "../rules/tax-profile-form";
import {
  fetchTaxProfileCase,
  saveSmallBusinessDetails,
  submitTaxProfileCase,
  submitTaxProfileWithMandate,
  switchToStandardVat,
  TaxProfileConflictError,
  TaxProfileFormIssueError,
  taxProfileCaseQueryKey,
  taxProfileCaseQueryOptions,
  versionsOf,
} from "./tax-profile-client";

type TaxProfileInput = {
  enabled?: boolean;
  /** A VAT ID that is known from elsewhere. */
  fallbackVatId?: string;
  /** By default the workspace that is open. */
  organizationId?: string | null;
};

/**
 * `found` is the state that the form was filled in on; it is saved on that one's version. `opened` is what stood in the form before
 * anything was typed.
 */
type OwnedForm = {
  /**
   * The held form counts only while this equals the organization in view. After a switch it is
   * ignored until the effect below replaces it.
   */
  organizationId: string;
  found: TaxProfileCase;
  /**
   * The baseline for `isTyped`; it moves forward whenever something is stored or merged.
   */
  opened: TaxProfileForm;
  form: TaxProfileForm;
  /**
   * Starts false, so an untouched form shows no errors until `validate` has run.
   */
  areIssuesShown: boolean;
};

/**
 * Fields that only make sense together, for the merge after a conflict. A ticked `hasVatId` beside
 * a `vatId` from another version would be a mixture that nobody entered.
 */
const FIELD_GROUPS: FieldGroups<TaxProfileForm> = [
  ["hasTaxNumber", "taxNumber"],
  ["hasVatId", "vatId"],
  ["taxTreatment", "taxExemptionReason"],
];
/**
 * Used in two ways: a case in one of these states may be edited, and a case that has left them
 * counts as handed in when `review` got no answer.
 */
const EDITABLE = ["draft", "changes_requested"];

/** The tax details of an organization, as they are stored and as they are being changed. */
export function useOrganizationTaxProfile({
  enabled = true,
  fallbackVatId,
  organizationId: given,
}: TaxProfileInput = {}) {
  const { data: status } = useOnboardingStatus({ enabled });
  // An empty id means that no workspace is known yet; it keeps both the query and the seeding of
  // the form switched off.
  const organizationId = given ?? status?.activeOrganizationId ?? "";
  const locale = useLocale();
  const queryClient = useQueryClient();
  const issueMessage = useTaxIssueMessage();
  const t = useTranslations("fleetMarketplaceReadiness.taxProfile");
  const tCase = useTranslations("documentCase");
  const { roles } = useActiveMemberRoles(enabled);
  const organizations = useListOrganizations();
  const caseQuery = useQuery({
    ...taxProfileCaseQueryOptions(organizationId),
    enabled: enabled && organizationId !== "",
    // A form that begins with what the cache remembers would save old numbers over newer ones.
    staleTime: 0,
    refetchOnMount: "always",
  });
  const taxProfileCase = caseQuery.data ?? null;
  const canManageBilling = canManageFleetBillingFromRoles(roles);

  const [owned, setOwned] = useState<OwnedForm | null>(null);
  const isInitialized = owned?.organizationId === organizationId;
  // Success alone is not enough: cached data counts as success while a refetch still runs, and the
  // form would begin with the older details. The organizations must have settled too, because
  // their metadata can supply the first numbers.
  const canInitialize =
    enabled && organizationId !== "" && caseQuery.isSuccess && !caseQuery.isFetching && !organizations.isPending;
  useEffect(() => {
    // Without the `isInitialized` check, every refetch would overwrite what is being typed.
    if (!canInitialize || isInitialized || !taxProfileCase) return;
    const metadata = organizations.data?.find(({ id }) => id === organizationId)?.metadata;
    const profile = taxProfileCase?.profile ?? null;
    const form = resolveInitialTaxIdentifiers({ profile, metadata, fallbackVatId });
    // `opened` and `form` begin as the same object, so prefilled numbers do not count as typed,
    // even when they came from the metadata and are not stored yet.
    setOwned({ organizationId, found: taxProfileCase, opened: form, form, areIssuesShown: false });
  }, [canInitialize, isInitialized, organizations.data, organizationId, taxProfileCase, fallbackVatId]);

  const form = isInitialized ? owned.form : EMPTY_TAX_PROFILE_FORM;
  const found = isInitialized ? owned.found : taxProfileCase;
  // Works on the state held at that moment, not on the one of the render, and drops the change
  // when the form of another organization has taken its place.
  const change = (changed: (held: OwnedForm) => Partial<OwnedForm>) =>
    setOwned((held) => (held?.organizationId === organizationId ? { ...held, ...changed(held) } : held));

  // Takes over the answer of a change. `found` must move along with the cache, or the next save
  // would go out on the old version and conflict with the user's own save. The typed text stays as
  // it is.
  const store = (next: TaxProfileCase) => {
    queryClient.setQueryData(taxProfileCaseQueryKey(organizationId), next);
    change(({ form }) => ({ found: next, opened: form }));
  };
  /** Lays what was typed over the details that somebody else has saved. */
  async function readAfterConflict(): Promise<void> {
    const { data: latest } = await caseQuery.refetch();
    if (!latest) return;
    const formOf = (profile: TaxProfileCase["profile"]) =>
      profile ? formOfTaxProfile(profile) : EMPTY_TAX_PROFILE_FORM;
    // A merge of three: the details the form was based on, what is typed now, and the latest
    // details. Comparing with the base tells typed fields from untouched ones. `found` becomes the
    // latest case, so that the next save is sent on its version.
    change((held) => ({
      found: latest,
      opened: formOf(latest.profile),
      form: laidOver(formOf(held.found.profile), held.form, formOf(latest.profile), FIELD_GROUPS),
    }));
  }
  // Resolves when the active queries have been fetched again. Readiness is also refetched where no
  // mounted component is using it, because of `refetchType: "all"`.
  const refreshAfterSuccess = () =>
    Promise.all([
      queryClient.invalidateQueries({ queryKey: ONBOARDING_STATUS_QUERY_KEY }),
      queryClient.invalidateQueries({
        queryKey: fleetMarketplaceReadinessQueryKey(organizationId),
        refetchType: "all",
      }),
      queryClient.invalidateQueries({ queryKey: taxEvidenceQueryKey(organizationId) }),
    ]);

  // Only errors that match none of the known kinds are reported to telemetry. A conflict starts
  // the merge without waiting for it, so the toast appears at once.
  function onError(error: Error) {
    if (error instanceof TaxProfileConflictError) {
      void readAfterConflict();
      toast.error(t("conflict"));
    } else if (error instanceof TaxProfileFormIssueError) toast.error(issueMessage(error.issue));
    else if (error.name === "TaxProfilePermissionError") toast.error(t("readOnly"));
    else if (error.name === "TaxProfileCompanyDetailsError") {
      toast.error(t("companyFirst.title"));
      queryClient.invalidateQueries({ queryKey: ["business-profile", organizationId] });
    } else {
      const operation = "organization-tax-profile";
      getOptionalDashboardPlatform()?.telemetry.captureError(error, { operation });
      toast.error(tCase("failed"));
    }
  }
  // Builds the `ifUnanswered` checks: reads the case again and returns it only if it already shows
  // the wanted result, otherwise undefined.
  const caseIf = (isIt: (latest: TaxProfileCase) => boolean) => async () => {
    const latest = await fetchTaxProfileCase(organizationId);
    return isIt(latest) ? latest : undefined;
  };

  const draft = useChange({
    send: (sent: TaxProfileForm, requestId) =>
      submitTaxProfileWithMandate({
        form: sent,
        current: found,
        mandate: null,
        mandateAccepted: false,
        requireMandate: false,
        locale: locale.startsWith("de") ? "de" : "en",
        requestId,
        hasCurrentMandateAcceptance: () => false,
      }),
    // Both sides are normalized before they are compared: a typed "de 123 456 789" matches a
    // stored "DE123456789".
    ifUnanswered: (sent) => caseIf(({ profile }) => isStored(sent, profile))(),
    onSuccess: store,
    onError,
  });
  const review = useChange({
    send: (saved: TaxProfileCase) => submitTaxProfileCase(versionsOf(saved)),
    ifUnanswered: caseIf(({ status: now }) => !EDITABLE.includes(now)),
    onSuccess: store,
    onError,
  });
  const smallBusinessDetailsMutation = useChange({
    send: (businessStartedOn: string) => saveSmallBusinessDetails(businessStartedOn, versionsOf(found)),
    // Without turnover data the left side is undefined, which never equals the day that was sent.
    ifUnanswered: (sent) => caseIf((latest) => latest.smallBusinessTurnover?.businessStartedOn === sent)(),
    onSuccess: store,
    onError,
  });
  const switchToStandardMutation = useChange({
    send: () => switchToStandardVat(versionsOf(found)),
    ifUnanswered: caseIf(({ profile }) => profile?.taxTreatment === "standard"),
    onSuccess: async (saved) => {
      store(saved);
      // Unlike the other changes, this one rebuilds the form from the saved profile, as the
      // treatment in it is now another. It has to follow `store`, which keeps the old form.
      const form = resolveInitialTaxIdentifiers({ profile: saved.profile, metadata: null });
      change(() => ({ form, opened: form, areIssuesShown: false }));
      toast.success(t("smallBusinessTurnover.switchedToast"));
      await refreshAfterSuccess();
    },
    onError,
  });

  const isSaving = draft.isPending || review.isPending;
  const statusKey = taxProfileCase?.status ?? null;
  const verified = statusKey === "verified";
  // A case in review, verified or of unknown status is locked, even for somebody who may manage
  // billing.
  const canEdit = canManageBilling && isInitialized && (!statusKey || EDITABLE.includes(statusKey));
  const issues = validateTaxProfileForm(form);
  // Returns the issues of the form in this render and makes them visible from now on.
  const validate = (): TaxProfileIssue[] => {
    change(() => ({ areIssuesShown: true }));
    return issues;
  };
  /** Saves what is typed, and hands it in for review when that is wanted. */
  async function save(isForReview: boolean, onSuccess?: (saved: TaxProfileCase) => void): Promise<void> {
    // With issues nothing is sent; they now show in the form.
    if (validate().length > 0) return;
    try {
      const stored = await draft.mutateAsync(form);
      // The review takes the stored case as an argument, because `found` in this closure is still
      // the one from before the draft was saved. If the draft fails, this line is not reached; if
      // only the review fails, the draft stays stored.
      const saved = isForReview ? await review.mutateAsync(stored) : stored;
      toast.success(t(isForReview ? "submittedTitle" : "savedTitle"));
      await refreshAfterSuccess();
      onSuccess?.(saved);
    } catch {
      // `onError` has told it.
    }
  }

  return {
    organizationId,
    canManageBilling,
    caseQuery,
    taxProfileCase,
    /** The details on which the form stands. */
    found,
    isInitialized,
    statusKey,
    verified,
    canEdit,
    canSubmit: canEdit && !isSaving,
    form,
    // Merges into the held form, so two calls before the next render both keep their fields.
    setForm: (next: Partial<TaxProfileForm>) => change((held) => ({ form: { ...held.form, ...next } })),
    formIssues: isInitialized && owned.areIssuesShown ? issues : [],
    issueMessage,
    validate,
    save,
    isSaving,
    /** Something has been typed that is not stored. */
    isTyped: isInitialized && hasChanges(owned.opened, owned.form),
    smallBusinessNotice: smallBusinessTurnoverNotice(
      taxProfileCase?.smallBusinessTurnover ?? null,
      verified && canManageBilling,
    ),
    smallBusinessDetailsMutation,
    switchToStandardMutation,
  };
}

/** Says what is wrong with the form. */
function useTaxIssueMessage() {
  const tIdentifiers = useTranslations("taxEvidence.identifiers");
  const t = useTranslations("fleetMarketplaceReadiness.taxProfile");
  return (issue: TaxProfileIssue): string => {
    // There is no default on purpose of the types: under strict checks, a new issue without a case
    // here fails to compile.
    switch (issue) {
      case "identifier_choice_required":
        return tIdentifiers("choiceRequired");
      case "tax_number_required":
        return tIdentifiers("taxNumberRequired");
      case "vat_id_required":
        return tIdentifiers("vatIdRequired");
      case "vat_id_format":
        return tIdentifiers("vatIdFormat");
      case "exemption_reason_required":
        return t("validation.exemptionReason");
      // `validateTaxProfileForm` does not yield this issue or the next one; `onError` passes on
      // whatever issue a `TaxProfileFormIssueError` carries.
      case "mandate_required":
        return t("validation.mandate");
      case "mandate_unavailable":
        return t("mandate.missing");
    }
  };
}
