/*
 * Shows one place for a file: its title, an example picture and then one of three things. An
 * uploaded document comes first, with a button to replace it; without one, a note explains why
 * uploading must wait; without a note, there is a drop zone. The picked file goes to `onPick` as
 * it is, and the parent reports progress through `isUploading` and the result through
 * `compliance`.
 */
import { useRef } from "react";
import { dateFormats } from "#app/runtime";
import type { UploadedDocument } from "#sdk/forms";
import { useLocale, useTranslations } from "#ui/environment";
import { FileDropZone } from "#ui/fields";
import { Button, cn, Spinner } from "#ui/foundation";
import { MAX_DOCUMENT_MIB } from "../data/driver-onboarding-client";
import {
  type ComplianceSlotType,
  complianceSlotLabelKey,
  documentInSlot,
  documentStatusKey,
  identityDocumentTypeOf,
} from "../rules/driver-documents";
import type { DriverCompliance } from "../rules/driver-onboarding-draft";
import { complianceExample } from "./compliance-categories";

/**
 * Shared by the drop zone and the hidden input, so a replacement is offered the same types as a
 * first upload.
 */
const ACCEPTED_TYPES = "image/jpeg,image/png,application/pdf";

type ComplianceDocumentSlotProps = {
  slot: ComplianceSlotType;
  /**
   * Counts from 0, so the second page of a trade license is 1.
   */
  pageIndex?: number;
  compliance: DriverCompliance | undefined;
  isUploading: boolean;
  disabled?: boolean;
  /** In place of the slot's own name. */
  label?: string;
  caption: string;
  /** Why nothing can be uploaded here yet. */
  disabledNote?: string | undefined;
  onPick: (file: File) => void;
};

/** One side or page of a document: an example, and below it the upload or what was uploaded. */
export function ComplianceDocumentSlot({
  slot,
  pageIndex = 0,
  compliance,
  isUploading,
  disabled,
  label,
  caption,
  disabledNote,
  onPick,
}: ComplianceDocumentSlotProps) {
  const t = useTranslations("driverOnboarding");
  // Steers both the picture and the title, so the same slot looks different for a passport than
  // for an identity card.
  const identityType = identityDocumentTypeOf(compliance);
  // Inside this component the name hides the browser's global `document`; it means the uploaded
  // paper.
  const document = documentInSlot(compliance, slot, pageIndex);
  const example = complianceExample(slot, identityType);
  const title = label ?? t(complianceSlotLabelKey(slot, identityType));
  return (
    <section aria-label={title} className="flex flex-col gap-3">
      <h3 className="font-semibold">{title}</h3>
      <figure className="flex flex-col items-center gap-2 rounded-xl bg-trovela-surface p-4">
        {example && <img src={example} alt="" className={cn("w-auto", slot === "trade_license" ? "h-56" : "h-32")} />}
        <figcaption className="text-center text-trovela-grey text-xs">{caption}</figcaption>
      </figure>
      {document ? (
        <UploadedComplianceDocument document={document} isUploading={isUploading} disabled={disabled} onPick={onPick} />
      ) : disabledNote ? (
        <p className="text-sm text-trovela-grey">{disabledNote}</p>
      ) : (
        <FileDropZone
          accept={ACCEPTED_TYPES}
          hint={t("compliance.fileRequirements", { maxMiB: MAX_DOCUMENT_MIB })}
          isUploading={isUploading}
          disabled={disabled ?? false}
          onFileSelect={onPick}
        />
      )}
    </section>
  );
}

type UploadedComplianceDocumentProps = {
  document: UploadedDocument;
  isUploading: boolean;
  disabled: boolean | undefined;
  onPick: (file: File) => void;
};

/**
 * Names the uploaded file with its date and status, and lets it be replaced. During an upload the
 * spinner takes the button's place, so no second file can be picked through it.
 */
function UploadedComplianceDocument({ document, isUploading, disabled, onPick }: UploadedComplianceDocumentProps) {
  const t = useTranslations("driverOnboarding");
  const locale = useLocale();
  // The visible button opens the file chooser by clicking this hidden input, which therefore has
  // to stay mounted even while the spinner shows.
  const input = useRef<HTMLInputElement>(null);
  // Not every status needs to have a text; without one the line ends after the date.
  const status = documentStatusKey(document.status);
  const date = dateFormats(locale).date(new Date(document.uploadedAt));
  return (
    <div className="flex items-center gap-3 rounded-lg border border-trovela-creme-dark p-3 text-sm">
      <div className="min-w-0 flex-1">
        {document.name && <p className="truncate font-medium">{document.name}</p>}
        <p className="text-trovela-grey">
          {t("compliance.uploadedAt", { date })}
          {status && ` · ${t(status)}`}
        </p>
      </div>
      {isUploading ? (
        <Spinner />
      ) : (
        <Button variant="outline" size="chat" disabled={disabled} onClick={() => input.current?.click()}>
          {t("compliance.replace")}
        </Button>
      )}
      <input
        ref={input}
        type="file"
        hidden
        accept={ACCEPTED_TYPES}
        onChange={({ currentTarget }) => {
          // The file has to be taken out before the value is cleared, since clearing also empties
          // the input's list. The file itself stays usable.
          const [file] = currentTarget.files ?? [];
          // Else choosing the same file again would change nothing.
          currentTarget.value = "";
          // Nothing is passed on when the chooser gave no file.
          if (file) onPick(file);
        }}
      />
    </div>
  );
}
