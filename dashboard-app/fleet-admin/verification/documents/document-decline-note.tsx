/*
 * Shows the reason for a declined document, or nothing if it was not rejected or no explanation
 * was given.
 */
import type { VerificationDocument } from "#app/verification/readiness";
import { useTranslations } from "#ui/environment";
import { cn } from "#ui/foundation";

type DocumentDeclineNoteProps = {
  document: Pick<VerificationDocument, "reviewStatus" | "reviewReason" | "reviewNote"> | null;
  className?: string;
};

/** Says why the reviewers declined a paper. */
export function DocumentDeclineNote({ document, className }: DocumentDeclineNoteProps) {
  const t = useTranslations("fleetChecks.documents");
  if (document?.reviewStatus !== "rejected") return null;
  const { reviewReason: reason, reviewNote: note } = document;
  // `other` and an empty reason have no text of their own, so the reviewer's note is used. A
  // specific reason wins over the note.
  const hasText = reason !== "" && reason !== "other";
  if (!hasText && !note) return null;
  return (
    <p className={cn("text-amber-text text-sm", className)}>
      {hasText ? t(`declineReasons.${reason}`) : t("declinedNote", { note })}
    </p>
  );
}
