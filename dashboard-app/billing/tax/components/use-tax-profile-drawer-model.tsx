/*
 * Runs the tax details form and returns what a drawer or page needs to show it: the body, the main
 * button and flags about its state. It joins the saved profile, the letter picked but not yet
 * sent, the letters already handed in and the VAT ID check. A press validates first, then saves or
 * submits, and `finish` hands in the letter with the case that was saved; `onSuccess` runs only
 * once that is complete. The order matters because a letter is handed in for one saved version of
 * the details.
 */
import { type ReactNode, useEffect, useRef, useState } from "react";
import { isProofUploadAllowed } from "#app/billing/payout-destinations";
import { hasFailedToLoad } from "#app/runtime/queries";
import {
  focusFirstInvalidField,
  type ReadinessFormAction,
  ReadinessNotice,
  type ReadinessNoticeTone,
  ReadinessPendingStatus,
  useVatRetry,
} from "#app/verification/readiness";
import { TaxIdentifierType } from "#sdk/gen/payments/v1/tax_evidence_pb";
import { useTranslations } from "#ui/environment";
import { LoadFailure } from "#ui/tables";
import { toast } from "#ui/toast";
import { useOrganizationTaxEvidence } from "../data/use-organization-tax-evidence";
import { useOrganizationTaxProfile } from "../data/use-organization-tax-profile";
import { isProofSubmitted, useTaxProof } from "../data/use-tax-proof";
import type { TaxProfileStatus } from "../rules/tax-profile";
import { isStored, type TaxProfileIssue } from "../rules/tax-profile-form";
import { SmallBusinessTurnoverNotice } from "./small-business-turnover-notice";
import { TaxEvidenceRow, taxEvidenceFailure } from "./tax-evidence-row";
import { TaxProfileFields } from "./tax-profile-fields";
import { ViesCheckStatus } from "./vies-check-status";

const { TAX_NUMBER, VAT_ID } = TaxIdentifierType;

/**
 * Statuses that have a notice of their own. One that is not listed falls back to `setup`, which
 * shows no notice.
 */
export const TAX_PROFILE_STATUS_KEYS = {
  pending_verification: "pending",
  changes_requested: "changesRequested",
  verified: "verified",
  rejected: "rejected",
  suspended: "suspended",
} as const satisfies Partial<Record<TaxProfileStatus, string>>;

/**
 * Keyed by the translated status names above plus `setup`, so each result of `statusKeyOf` has a
 * tone.
 */
export const TAX_PROFILE_STATUS_TONES = {
  pending: "info",
  changesRequested: "warning",
  verified: "success",
  rejected: "warning",
  suspended: "warning",
  setup: "neutral",
} as const satisfies Record<string, ReadinessNoticeTone>;

/**
 * Turns `changes_requested` into `changesRequested`, and null or an unlisted status into `setup`.
 * The `in` test has to come before the cast, which by itself checks nothing.
 */
const statusKeyOf = (status: TaxProfileStatus | null): keyof typeof TAX_PROFILE_STATUS_TONES =>
  status && status in TAX_PROFILE_STATUS_KEYS
    ? TAX_PROFILE_STATUS_KEYS[status as keyof typeof TAX_PROFILE_STATUS_KEYS]
    : "setup";

/**
 * Where to put the focus for each issue. Both VAT ID issues lead to the same field. An issue
 * without an entry, such as `mandate_required`, still stops the press but gives no field to focus.
 */
const FIELDS: Partial<Record<TaxProfileIssue, string>> = {
  identifier_choice_required: "identifier_choice",
  tax_number_required: "tax_number",
  vat_id_required: "vat_id",
  vat_id_format: "vat_id",
  exemption_reason_required: "exemption_reason",
};

export type TaxProfileDrawerOptions = {
  enabled: boolean;
  /** `save` keeps the details as a draft, `submit` hands them in for review at once. */
  mode: "save" | "submit";
  title: string;
  primaryActionLabel: string;
  /** The field to begin with. */
  focus?: "tax_number" | "vat_id" | undefined;
  /** The letter is chosen along with the details; `note` says when it is sent. */
  proofBeforeSave?: { note: string } | undefined;
  organizationId?: string | null | undefined;
  onSuccess: () => void;
};

export type TaxProfileDrawerModel = {
  title: string;
  description: string | undefined;
  body: ReactNode;
  primaryAction: ReadinessFormAction | undefined;
  /** The details are not stored as they stand here; some may come from elsewhere. */
  dirty: boolean;
  /** Somebody has changed something. */
  typed: boolean;
  saving: boolean;
  /** The organization has saved its tax details. */
  stored: boolean;
  editable: boolean;
  /** The platform still wants a letter for the saved details. */
  proofMissing: boolean;
};

/** The form for a company's tax details, to be shown in a drawer or as a page. */
export function useTaxProfileDrawerModel({
  enabled,
  mode,
  title,
  primaryActionLabel,
  focus,
  proofBeforeSave,
  organizationId: given,
  onSuccess,
}: TaxProfileDrawerOptions): TaxProfileDrawerModel {
  const t = useTranslations("taxProfileForm");
  const tEvidence = useTranslations("taxEvidence");
  // A null or empty `organizationId` is left out altogether instead of being passed on as a value.
  const tax = useOrganizationTaxProfile({ enabled, ...(given && { organizationId: given }) });
  const { organizationId, taxProfileCase, form, setForm, canEdit, canSubmit, caseQuery } = tax;
  const profile = taxProfileCase?.profile ?? null;
  const stored = profile !== null;
  // Compares the form with the profile that was found. Somebody who may not edit never counts as
  // having unsaved details.
  const dirty = canEdit && !isStored(form, tax.found?.profile);

  const [isProofErrorShown, setProofErrorShown] = useState(false);
  // Covers the time in which the letter is handed in after the save, when fields and button have
  // to stay disabled.
  const [isFinishing, setFinishing] = useState(false);
  // Holds the form of the latest render for `useTaxProof`, which reads it through a callback. The
  // effect below has no dependency list, so it runs after each render; a callback that closed over
  // `form` could return an older one.
  const latestForm = useRef(form);
  useEffect(() => {
    latestForm.current = form;
  });
  const proof = useTaxProof({ organizationId, readForm: () => latestForm.current, onPrefill: setForm });
  // Letters belong to a version of the profile, so nothing is fetched until one is stored. The
  // version 0 only fills the key while the query is off.
  const evidence = useOrganizationTaxEvidence({
    organizationId: organizationId || null,
    profileVersion: BigInt(profile?.version ?? 0),
    enabled: enabled && stored,
  });
  const isSubmitted = evidence.query.data ? isProofSubmitted(evidence.query.data) : false;
  // Stays false while the letters are loading, because `evidence.proof` is null until then.
  const proofMissing = stored && evidence.proof !== null && !isSubmitted;

  const vat = useVatRetry({ enabled: enabled && Boolean(profile?.vatId) });

  const isReady = enabled && tax.isInitialized;
  // Waits for the form to be initialized, since the field to focus is not rendered before that.
  useEffect(() => {
    if (isReady && focus) focusFirstInvalidField(new Set([focus]));
  }, [isReady, focus]);

  /** A VAT ID is confirmed by the European register; a tax number needs its letter. */
  const holdsFile = Boolean(proofBeforeSave) && (dirty || !stored);
  // True only where the tax number stands alone and no letter is picked. With `proofBeforeSave`
  // set, nothing stored and just the tax number ticked, the press is held back; ticking the VAT ID
  // as well lifts this.
  const lacksFile = holdsFile && form.hasTaxNumber && !form.hasVatId && !proof.held;

  // Hands in the picked letter for the case just saved. If the proof is still incomplete, the form
  // stays open with the error and focus moves to the letter, one frame later so that the message
  // is rendered. A failure becomes a toast and the details stay saved.
  async function finish(saved: NonNullable<typeof taxProfileCase>) {
    setFinishing(true);
    try {
      const isComplete = await proof.handIn(saved);
      setProofErrorShown(!isComplete);
      if (isComplete) onSuccess();
      else requestAnimationFrame(() => focusFirstInvalidField(new Set(["tax_proof"])));
    } catch (error) {
      toast.error(tEvidence(`errors.${taxEvidenceFailure(error)}`));
    } finally {
      // Runs on failure too; otherwise the form would stay disabled after an error.
      setFinishing(false);
    }
  }

  // Checks the form and the letter together, so both kinds of error show after one press. Nothing
  // is sent while either is wanting.
  function press() {
    const issues = tax.validate();
    setProofErrorShown(lacksFile);
    if (issues.length > 0 || lacksFile) {
      const fields = issues.flatMap((issue) => FIELDS[issue] ?? []);
      // The messages have to stand before the first of them is looked for.
      requestAnimationFrame(() => focusFirstInvalidField(new Set([...fields, ...(lacksFile ? ["tax_proof"] : [])])));
      return;
    }
    // Unchanged details in `save` mode skip the save and go straight to the letter, so that a
    // failed handover can be tried again without saving once more. In `submit` mode the details
    // are handed in even when nothing changed.
    if (taxProfileCase && stored && !dirty && mode === "save") finish(taxProfileCase);
    else tax.save(mode === "submit", finish);
  }

  // Gives the letter row for one kind of number, or null. While a letter is chosen along with the
  // details, the row works on a local draft; otherwise it needs saved, unchanged details and a
  // requirement that accepts this purpose.
  const proofRow = (purpose: TaxIdentifierType) => {
    const isShown = holdsFile || (stored && !dirty && evidence.proof?.acceptedPurposes.includes(purpose));
    if (!isShown) return null;
    // The register answers for a VAT ID by itself; a letter is wanted only where it does not know the number.
    if (purpose === VAT_ID && holdsFile)
      return <p className="text-sm text-trovela-grey">{tEvidence("vies.willCheck")}</p>;
    // Marks the one row that carries the error and the focus target. With both numbers ticked it
    // is the tax number's row; the VAT ID's row takes over only when no tax number is ticked.
    const isWanted = purpose === TAX_NUMBER || !form.hasTaxNumber;
    return (
      <div data-field={isWanted ? "tax_proof" : undefined}>
        <TaxEvidenceRow
          evidence={evidence}
          purpose={purpose}
          error={isProofErrorShown && isWanted ? t("proofMissing") : undefined}
          draft={
            holdsFile
              ? {
                  file: proof.held?.purpose === purpose ? proof.held.file : null,
                  // Type and size are checked before the file is kept, so a refused file leaves
                  // the earlier choice in place. A good one clears the error left by the last
                  // press.
                  onFileChange: (file) => {
                    if (!isProofUploadAllowed(file.type, file.size)) {
                      toast.error(tEvidence("errors.invalid"));
                      return;
                    }
                    setProofErrorShown(false);
                    proof.pick({ file, purpose });
                  },
                  note: proofBeforeSave?.note ?? "",
                  reading: {
                    pending: proof.reading.pending,
                    view: proof.reading.reading,
                    prefilled: proof.reading.prefilled,
                  },
                }
              : undefined
          }
        />
      </div>
    );
  };

  const statusKey = statusKeyOf(tax.statusKey);
  // The load failure replaces the form only while nothing has been initialized. When a later
  // refetch fails, the form stays with what the user has typed.
  const body =
    (caseQuery.isError || hasFailedToLoad(caseQuery)) && !tax.isInitialized ? (
      <LoadFailure inline message={t("loadFailed")} onRetry={caseQuery.refetch} />
    ) : !tax.isInitialized ? (
      <ReadinessPendingStatus label={t("loading")} />
    ) : (
      <div className="flex flex-col gap-6">
        {statusKey !== "setup" && (
          <ReadinessNotice
            tone={TAX_PROFILE_STATUS_TONES[statusKey]}
            title={t(`status.${statusKey}.title`)}
            body={t(`status.${statusKey}.body`)}
            note={taxProfileCase?.reviewReason}
          />
        )}
        {!tax.canManageBilling && <ReadinessNotice tone="neutral" title={t("readOnly")} />}
        {tax.smallBusinessNotice && (
          <SmallBusinessTurnoverNotice
            notice={tax.smallBusinessNotice}
            switching={tax.switchToStandardMutation.isPending}
            onSwitch={() => tax.switchToStandardMutation.mutate()}
            savingDetails={tax.smallBusinessDetailsMutation.isPending}
            {...(tax.canManageBilling && { onSaveDetails: (day) => tax.smallBusinessDetailsMutation.mutate(day) })}
          />
        )}
        <TaxProfileFields
          form={form}
          onChange={setForm}
          disabled={!canSubmit || isFinishing}
          issues={tax.formIssues}
          issueMessage={tax.issueMessage}
          taxNumberProof={proofRow(TAX_NUMBER)}
          vatIdProof={
            <>
              {profile?.vatId && !dirty && vat.isKnown && (
                <ViesCheckStatus status={vat.vatCheck?.status} retrying={vat.isPending} onRetry={vat.run} />
              )}
              {proofRow(VAT_ID)}
            </>
          }
        />
      </div>
    );

  // Without the right to edit there is no button at all; with it, the button is only disabled
  // while submitting is not possible or a letter is being handed in. A picked letter counts as
  // `dirty` and `typed` even if no field has changed.
  return {
    title,
    description: undefined,
    body,
    primaryAction: canEdit
      ? { label: primaryActionLabel, disabled: !canSubmit || isFinishing, onClick: press }
      : undefined,
    dirty: dirty || proof.held !== null,
    typed: (canEdit && tax.isTyped) || proof.held !== null,
    saving: tax.isSaving || isFinishing,
    stored,
    editable: canEdit,
    proofMissing,
  };
}
