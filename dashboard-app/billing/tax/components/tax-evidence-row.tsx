/*
 * Shows one tax letter as a row with its state and the actions open to it. There are two modes:
 * with a draft, the picked file stays with the parent form; without one, the row reads the stored
 * letter and uploads, finishes or previews it through the mutations in the evidence object. Both
 * modes share the file button and the row layout. The stored mode derives status, subtitle and
 * button label from the same few facts, so a change to one usually concerns the others.
 */
import { Code, ConnectError } from "@connectrpc/connect";
import { type ReactNode, type Ref, useRef } from "react";
import {
  classifyPayoutConflictError,
  type TaxEvidenceViewStatus,
  taxEvidencePurposeSlug,
} from "#app/billing/payout-destinations";
import { hasFailedToLoad } from "#app/runtime/queries";
import {
  DocumentReadingNotice,
  toVerificationDocumentReading,
  type VerificationDocumentReading,
} from "#app/verification/identity";
import { ReadinessFieldError, type ReadinessItemStatus, ReadinessRowContent } from "#app/verification/readiness";
import type { TaxIdentifierType } from "#sdk/gen/payments/v1/tax_evidence_pb";
import { joinFacts } from "#sdk/locale";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { LoadFailure } from "#ui/tables";
import { type OrganizationTaxEvidence, taxEvidenceDocumentForPurpose } from "../data/use-organization-tax-evidence";

/**
 * Typed over all view statuses, so a new one does not compile until it is given a state here. A
 * failed scan and requested changes both call for action, an outdated letter counts as missing,
 * and an unknown status is shown as pending.
 */
export const TAX_EVIDENCE_ROW_STATUS: Record<TaxEvidenceViewStatus, ReadinessItemStatus> = {
  upload_pending: "action_required",
  scan_pending: "scanning",
  scan_failed: "action_required",
  pending_review: "pending",
  approved: "complete",
  changes_requested: "action_required",
  outdated: "missing",
  unknown: "pending",
};

/**
 * Limits what the browser's file dialog offers.
 */
const ACCEPT = "application/pdf,image/jpeg,image/png";

/** Why a letter could not be handed in, in the words of `taxEvidence.errors`. */
export const taxEvidenceFailure = (error: unknown) =>
  ConnectError.from(error).code === Code.Unauthenticated ? "reauthenticate" : classifyPayoutConflictError(error);

/** A file that is handed in only when the form is saved. */
export type TaxEvidenceDraft = {
  file: File | null;
  onFileChange: (file: File) => void;
  /**
   * Shown after the file name in the subtitle, once there is a file.
   */
  note: string;
  /**
   * What was read from the held file; it is displayed only while a file is present.
   */
  reading: { pending: boolean; view: VerificationDocumentReading | null; prefilled: boolean };
};

type TaxEvidenceRowProps = {
  evidence: OrganizationTaxEvidence;
  purpose: TaxIdentifierType;
  /**
   * Its presence alone selects the mode in which nothing is uploaded from here.
   */
  draft?: TaxEvidenceDraft | undefined;
  /**
   * A message from the surrounding form, shown below the row. It also turns a missing letter into
   * one that needs action.
   */
  error?: string | undefined;
  /**
   * Gives the parent access to the upload button, for instance to focus it.
   */
  uploadRef?: Ref<HTMLButtonElement> | undefined;
};

/** The letter that proves a tax number or a VAT ID: its state, and a way to hand it in. */
export function TaxEvidenceRow({ evidence, purpose, draft, error, uploadRef }: TaxEvidenceRowProps) {
  return draft ? (
    <HeldFile draft={draft} isSupported={evidence.supported} purpose={purpose} error={error} uploadRef={uploadRef} />
  ) : (
    <StoredLetter evidence={evidence} purpose={purpose} error={error} uploadRef={uploadRef} />
  );
}

type PickButtonProps = {
  label: string;
  title: string;
  disabled?: boolean;
  uploadRef: Ref<HTMLButtonElement> | undefined;
  onPick: (file: File) => void;
};

/**
 * A visible button forwards its click to a hidden file input, so the control has the look of the
 * other buttons. The accessible label adds the document's title, which tells several upload
 * buttons on one page apart.
 */
function PickButton({ label, title, disabled, uploadRef, onPick }: PickButtonProps) {
  const input = useRef<HTMLInputElement>(null);
  return (
    <>
      <Button
        ref={uploadRef}
        variant="outline"
        size="chat"
        disabled={disabled}
        aria-label={`${label}: ${title}`}
        onClick={() => input.current?.click()}
      >
        {label}
      </Button>
      <input
        ref={input}
        type="file"
        hidden
        accept={ACCEPT}
        onChange={({ currentTarget }) => {
          // The file has to be taken out before the value is cleared, because clearing also
          // empties the input's file list.
          const [file] = currentTarget.files ?? [];
          // The same file can be picked again.
          currentTarget.value = "";
          // With no file selected there is nothing to report.
          if (file) onPick(file);
        }}
      />
    </>
  );
}

function Row({ content, actions, children }: { content: ReactNode; actions: ReactNode; children: ReactNode }) {
  return (
    <div className="flex flex-col gap-2 rounded-xl border border-trovela-creme-dark bg-white p-3">
      <div className="flex flex-wrap items-center gap-3">
        {content}
        <span className="flex shrink-0 gap-2">{actions}</span>
      </div>
      {children}
    </div>
  );
}

type HeldFileProps = {
  draft: TaxEvidenceDraft;
  isSupported: boolean;
  purpose: TaxIdentifierType;
  error: string | undefined;
  uploadRef: Ref<HTMLButtonElement> | undefined;
};

/**
 * Presents a file that the form still holds. Picking hands it to onFileChange and sends nothing;
 * the reading notice appears once there is a file.
 */
function HeldFile({
  draft: { file, onFileChange, note, reading },
  isSupported,
  purpose,
  error,
  uploadRef,
}: HeldFileProps) {
  const t = useTranslations("taxEvidence");
  const slug = taxEvidencePurposeSlug(purpose);
  const title = t(`documentTitle.${slug}`);
  const label = file ? t("rowAction.replace") : t("rowAction.upload");
  // A held file outranks an error in the status: the row reads "ready" while the error text still
  // stands below it. Without support for uploads, a hint replaces the button.
  return (
    <Row
      content={
        <ReadinessRowContent
          actionable={false}
          status={file ? "ready" : error ? "action_required" : "missing"}
          title={title}
          subtitle={file ? joinFacts([file.name, note]) : t(`purposeHint.${slug}`)}
        />
      }
      actions={isSupported && <PickButton label={label} title={title} uploadRef={uploadRef} onPick={onFileChange} />}
    >
      {error && <ReadinessFieldError>{error}</ReadinessFieldError>}
      {file && <DocumentReadingNotice pending={reading.pending} reading={reading.view} prefilled={reading.prefilled} />}
      {!isSupported && <p className="text-sm text-trovela-grey">{t("webOnly")}</p>}
    </Row>
  );
}

type StoredLetterProps = Omit<HeldFileProps, "draft" | "isSupported"> & { evidence: OrganizationTaxEvidence };

/**
 * Presents the letter known to the server. The hooks behind its actions live in the evidence
 * object, so this component keeps no state of its own.
 */
function StoredLetter({ evidence, purpose, error, uploadRef }: StoredLetterProps) {
  const t = useTranslations("taxEvidence");
  const { query, upload, complete, preview, supported } = evidence;
  // Tests for data before failure, so a failed refetch does not hide a letter that is already
  // loaded. While the first load is running, nothing is rendered.
  if (!query.data) {
    if (!hasFailedToLoad(query)) return null;
    return <LoadFailure inline message={t(`errors.${taxEvidenceFailure(query.error)}`)} onRetry={query.refetch} />;
  }

  const slug = taxEvidencePurposeSlug(purpose);
  const title = t(`documentTitle.${slug}`);
  const letter = taxEvidenceDocumentForPurpose(evidence.documents, slug);
  // The reading is taken from the query's own record, found by id. With no letter the search finds
  // nothing and the notice gets an undefined reading.
  const stored = query.data.documents.find(({ id }) => id === letter?.id);
  const needsNewFile = letter?.status === "changes_requested" || letter?.status === "scan_failed";
  // Both conditions are required. A confirmed letter offers no replacement and has its own
  // subtitle.
  const isConfirmed = letter?.confirmedByVies === true && letter.status === "approved";
  // Uploading and finishing block each other; viewing is blocked only by its own request.
  const isBusy = upload.isPending || complete.isPending;
  // One failure is shown at a time, with upload before finish and finish before preview.
  const failure = upload.error ?? complete.error ?? preview.error;

  // The order sets the priority: a running upload hides the old state, and a letter's own status
  // outranks the form's error. An approved letter stays "complete" even when an error is passed
  // in, while the same error without a letter gives "action_required".
  const status = upload.isPending
    ? "scanning"
    : letter
      ? TAX_EVIDENCE_ROW_STATUS[letter.status]
      : error
        ? "action_required"
        : "missing";
  // Follows the same priority as the status, with the confirmation placed ahead of the general
  // text for an approved letter.
  const subtitle = upload.isPending
    ? t("uploading")
    : isConfirmed
      ? t("vies.confirmed")
      : letter
        ? t(`status.${letter.status}`)
        : t(`purposeHint.${slug}`);
  // A rejected or unscannable letter asks for a new file; any other existing letter can be
  // replaced, and with none the label is a plain upload.
  const uploadLabel = needsNewFile ? t("uploadNew") : letter ? t("rowAction.replace") : t("rowAction.upload");

  // Finishing takes the place of picking when the letter can be completed. Otherwise the file
  // button appears, except while a scan is pending or once the letter is confirmed.
  return (
    <Row
      content={<ReadinessRowContent actionable={false} status={status} title={title} subtitle={subtitle} />}
      actions={
        supported && (
          <>
            {letter?.canPreview && (
              <Button
                variant="outline"
                size="chat"
                aria-label={`${t("rowAction.view")}: ${title}`}
                disabled={preview.isPending}
                onClick={() => preview.mutate(letter.id)}
              >
                {t("rowAction.view")}
              </Button>
            )}
            {letter?.canComplete ? (
              <Button
                variant="outline"
                size="chat"
                aria-label={`${t("rowAction.finish")}: ${title}`}
                disabled={isBusy}
                onClick={() => complete.mutate(letter.id)}
              >
                {t("rowAction.finish")}
              </Button>
            ) : (
              letter?.status !== "scan_pending" &&
              !isConfirmed && (
                <PickButton
                  label={uploadLabel}
                  title={title}
                  disabled={isBusy}
                  uploadRef={uploadRef}
                  onPick={(file) => upload.mutate({ file, purpose })}
                />
              )
            )}
          </>
        )
      }
    >
      {error && <ReadinessFieldError>{error}</ReadinessFieldError>}
      <DocumentReadingNotice reading={toVerificationDocumentReading(stored?.reading)} />
      {letter?.status === "changes_requested" && letter.reviewReason && (
        <p className="text-amber-text text-sm">{letter.reviewReason}</p>
      )}
      {!supported && <p className="text-sm text-trovela-grey">{t("webOnly")}</p>}
      {failure && <ReadinessFieldError>{t(`errors.${taxEvidenceFailure(failure)}`)}</ReadinessFieldError>}
    </Row>
  );
}
