/*
 * Renders the state of a document reading in one of three ways: a spinner while it runs, a list of
 * hints once it is done, or nothing. Waiting takes precedence, so older findings are hidden during
 * a new reading. The texts come from translations, with each finding's key choosing its sentence.
 */
import { Check, TriangleAlert } from "lucide-react";
import { useTranslations } from "#ui/environment";
import { cn, Spinner } from "#ui/foundation";
import {
  documentReadingFindingKey,
  isDocumentReadingPending,
  type VerificationDocumentReading,
} from "./verification-document-reading";

type DocumentReadingNoticeProps = {
  /**
   * Lets the form show the spinner before there is any reading whose status could be asked.
   */
  pending?: boolean;
  reading: VerificationDocumentReading | null | undefined;
  /** The form took something over from the document. */
  prefilled?: boolean;
  className?: string;
};

/** Says beside an upload what the platform read: that it is reading, what it filled in, and what does not fit. */
export function DocumentReadingNotice({
  pending = false,
  reading,
  prefilled = false,
  className,
}: DocumentReadingNoticeProps) {
  const t = useTranslations("documentReading");
  if (pending || (reading && isDocumentReadingPending(reading))) {
    return (
      <p role="status" className={cn("flex items-center gap-2 text-sm text-trovela-grey", className)}>
        <Spinner className="size-4" />
        {t("reading")}
      </p>
    );
  }
  // Findings that share a key are shown once: three with the keys a, b, a give two lines. Without
  // a reading the set is empty.
  const findings = new Set(reading?.findings.map(documentReadingFindingKey));
  // `prefilled` alone is not enough; without a reading nothing is shown.
  if (!reading || (!prefilled && findings.size === 0)) return null;
  return (
    <div role="status" className={cn("flex flex-col gap-1.5 text-sm", className)}>
      {prefilled && (
        <p className="flex items-center gap-2 text-trovela-grey">
          <Check aria-hidden="true" className="size-4 shrink-0" />
          {t("prefilled")}
        </p>
      )}
      {findings.size > 0 && (
        <ul aria-label={t("findingsLabel")} className="flex flex-col gap-1.5">
          {[...findings].map((key) => (
            <li key={key} className="flex items-start gap-2">
              <TriangleAlert aria-hidden="true" className="mt-0.5 size-4 shrink-0 text-amber-text" />
              {t(`findings.${key}`)}
            </li>
          ))}
        </ul>
      )}
    </div>
  );
}
