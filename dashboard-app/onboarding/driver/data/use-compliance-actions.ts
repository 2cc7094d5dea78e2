/*
 * Gives the compliance step its three actions: choosing the type of identity document, uploading a
 * document and moving on. Each takes the papers from wizard.latestValues and saves them with
 * persistDraft, so a change builds on the latest papers. Moving on then differs: an independent
 * driver needs a payout channel and goes to the next step, while for others the application is
 * submitted as well.
 */
import { useState } from "react";
import { platformDate } from "#app/runtime";
import type { UploadedDocument } from "#sdk/forms";
import { toast } from "#ui/toast";
import {
  type ComplianceSlotType,
  driverDocumentMimeType,
  type IdentityDocumentType,
  identityDocumentTypeOf,
  withDocumentInSlot,
  withIdentityDocumentType,
  withTradeLicensePage,
} from "../rules/driver-documents";
import { normalizeDriverOnboardingDraft } from "../rules/driver-onboarding-draft";
import {
  driverOnboardingClient,
  MAX_DOCUMENT_MIB,
  onboardingFailureText,
  uploadDriverOnboardingDocument,
} from "./driver-onboarding-client";
import type { DriverWizard } from "./use-driver-wizard";

export type ComplianceActions = ReturnType<typeof useComplianceActions>;

/** What the step of the papers does: each change is saved at once, so nobody loses a document by leaving. */
export function useComplianceActions(wizard: DriverWizard) {
  const { t, form, session, organizationId } = wizard;
  // Null while nothing is being uploaded. The page index tells the pages of a trade licence apart;
  // it is 0 unless the caller gives another.
  const [uploadingSlot, setUploadingSlot] = useState<{ type: ComplianceSlotType; pageIndex: number } | null>(null);
  // It is saved at once: nobody is asked about it as about a change.
  const showIdentityDocumentType = (type: IdentityDocumentType) =>
    form.fillIn((values) => ({ ...values, compliance: withIdentityDocumentType(values.compliance, type) }));

  return {
    uploadingSlot,

    async confirmIdentityDocumentType(type: IdentityDocumentType): Promise<void> {
      // Shown before the save has answered, so the choice is visible at once.
      showIdentityDocumentType(type);
      try {
        const { compliance } = await wizard.latestValues();
        await wizard.persistDraft({ compliance: withIdentityDocumentType(compliance, type) });
      } catch (error) {
        showIdentityDocumentType(identityDocumentTypeOf(form.values.compliance));
        toast.error(onboardingFailureText(error, t("errors.compliance")));
      }
    },

    /** Uploads a document; a page of the trade registration has its place among the others. */
    async uploadComplianceDocument(type: ComplianceSlotType, file: File, pageIndex = 0): Promise<void> {
      if (uploadingSlot) return;
      // The size limit is the one uploadDriverOnboardingDocument applies. An empty file of an
      // accepted type passes here but is refused there, and ends in the upload error below.
      if (!driverDocumentMimeType(file) || file.size > MAX_DOCUMENT_MIB * 1_048_576) {
        toast.error(t("compliance.fileRequirements", { maxMiB: MAX_DOCUMENT_MIB }));
        return;
      }
      setUploadingSlot({ type, pageIndex });
      try {
        const id = await uploadDriverOnboardingDocument(type, file);
        // Without an id the draft would point to no document, so this goes the way of a failed
        // upload.
        if (!id) throw new Error("Unable to upload driver document.");
        const document: UploadedDocument = {
          id,
          name: file.name,
          size: file.size,
          ...(file.type && { mimeType: file.type }),
          uploadedAt: platformDate().toISOString(),
          status: "pending",
        };
        // Read after the upload and not before it, because the papers may have changed while the
        // file was on its way.
        const { compliance } = await wizard.latestValues();
        // Only the trade licence has pages, so the page index plays no part for the other types.
        const changed =
          type === "trade_license"
            ? withTradeLicensePage(compliance, pageIndex, document)
            : withDocumentInSlot(compliance, type, document);
        await wizard.persistDraft({ compliance: changed });
        toast.success(t("identity.cta"));
      } catch (error) {
        toast.error(onboardingFailureText(error, t("errors.documentUpload")));
      } finally {
        // Frees the slot after a failure too; otherwise the check at the top would turn away every
        // later upload.
        setUploadingSlot(null);
      }
    },

    continueFromCompliance: () =>
      wizard.run(t("errors.compliance"), async () => {
        const isIndependent = session?.draft.accountType === "independent";
        const { compliance } = await wizard.latestValues();
        // Writes the type read from the papers back into them, so it is saved explicitly.
        const papers = withIdentityDocumentType(compliance, identityDocumentTypeOf(compliance));
        if (isIndependent) {
          // Checked before anything is saved: without a workspace or a payout channel the driver
          // gets a message, and neither the draft nor the step changes.
          const setup = organizationId ? await driverOnboardingClient.getPayoutSetup(organizationId) : undefined;
          if (!setup?.channel) return void toast.error(t("errors.payoutPreparation"));
        }
        const saved = await wizard.persistDraft({ compliance: papers, _clearSmartInvalidation: { compliance: true } });
        if (isIndependent) {
          const { data, error } = await wizard.refetchDraft();
          // refetchDraft hands its error back here, so it is thrown on for wizard.run to deal
          // with.
          if (error) throw error;
          if (!data) return void toast.error(t("errors.payoutPreparation"));
          wizard.syncUpdatedDraftStep(data);
        } else {
          wizard.syncUpdatedDraftStep(saved);
          // The papers just sent are laid over the saved draft, so the submission holds them
          // whatever the answer contained.
          const draft = normalizeDriverOnboardingDraft({ ...saved.draft, compliance: papers });
          await wizard.submitDraft(draft);
          await wizard.refetchDraft();
        }
        toast.success(t("identity.cta"));
      }),
  };
}
