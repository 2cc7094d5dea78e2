/*
 * Lists a tender's attachments as buttons and opens the chosen one in a preview. A click asks the
 * client for a download address, and the answer becomes the state that `DocumentPreview` shows.
 * One loading id and one failure flag serve the whole list, so the files are fetched one at a time
 * and a failure is told below the list, not at the file it concerns.
 */
import { FileText } from "lucide-react";
import { useState } from "react";
import { DocumentPreview, type PreviewedDocument } from "#app/transport-documents";
import { type TenderAttachment, TenderDocumentType } from "#sdk/gen/orders/v1/tender_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { Spinner } from "#ui/foundation";
import type { TenderActions } from "../data/use-tender-invitation";
import { formatTenderFileSize } from "../rules/calendar-date";
import { TenderSection } from "./tender-section";

/** Last parts of the keys `documents.type`. */
export const TENDER_DOCUMENT_TYPE_KEYS = {
  [TenderDocumentType.UNSPECIFIED]: "other",
  [TenderDocumentType.SPECIFICATION]: "specification",
  [TenderDocumentType.FRAMEWORK_CONTRACT]: "frameworkContract",
  [TenderDocumentType.NDA]: "nda",
  [TenderDocumentType.TERMS]: "terms",
  [TenderDocumentType.SAFETY_QUALITY]: "safetyQuality",
  [TenderDocumentType.VOLUME_DATA]: "volumeData",
  [TenderDocumentType.OTHER]: "other",
} as const satisfies Record<TenderDocumentType, string>;

type TenderDocumentsSectionProps = { attachments: readonly TenderAttachment[]; client: TenderActions | undefined };

/** The papers of a tender, to be read here or saved. */
export function TenderDocumentsSection({ attachments, client }: TenderDocumentsSectionProps) {
  const t = useTranslations("tenders.invitation.documents");
  const locale = useLocale();
  // Id of the attachment being fetched. While it is set every button is disabled, but only the
  // matching one shows the spinner and `aria-busy`.
  const [loadingId, setLoadingId] = useState<string>();
  const [hasFailed, setHasFailed] = useState(false);
  const [preview, setPreview] = useState<PreviewedDocument | null>(null);

  async function open({ id, fileName: title }: TenderAttachment): Promise<void> {
    // Without a client a click does nothing: no spinner and no error text.
    if (!client) return;
    setLoadingId(id);
    setHasFailed(false);
    try {
      const { downloadUrl, fileName } = await client.downloadAttachment(id);
      // An answer without an address is thrown into the `catch` below, so it ends in the same
      // alert as a failed call and the preview state stays as it was.
      if (!downloadUrl) throw new Error("The file has no address");
      // The file name from the answer wins; if it is empty, the name on the attachment is used,
      // which is the title in either case.
      setPreview({ title, fileName: fileName || title, kind: "pdf", sourceUrl: downloadUrl });
    } catch {
      setHasFailed(true);
    } finally {
      // Runs after success and failure alike; otherwise the buttons would stay disabled.
      setLoadingId(undefined);
    }
  }

  return (
    <TenderSection title={t("title")} note={t("count", { count: attachments.length })}>
      <ul className="grid gap-2 sm:grid-cols-2">
        {attachments.map((attachment) => {
          // A type that the key table does not hold is labelled with `type.other`.
          const { id, fileName, documentType, sizeBytes } = attachment;
          return (
            <li key={id}>
              <button
                type="button"
                disabled={loadingId !== undefined}
                aria-busy={loadingId === id}
                onClick={() => open(attachment)}
                className="flex w-full items-center gap-3 rounded-lg border border-trovela-creme p-3 text-start outline-none hover:bg-trovela-surface focus-visible:ring-2 focus-visible:ring-trovela-blue disabled:opacity-60"
              >
                {loadingId === id ? (
                  <Spinner className="size-4 shrink-0" />
                ) : (
                  <FileText aria-hidden="true" className="size-4 shrink-0 text-trovela-grey" />
                )}
                <span className="min-w-0">
                  <span className="block truncate font-medium">{fileName}</span>
                  <span className="block text-trovela-grey text-xs">
                    {t(`type.${TENDER_DOCUMENT_TYPE_KEYS[documentType] ?? "other"}`)} ·{" "}
                    {formatTenderFileSize(sizeBytes, locale)}
                  </span>
                </span>
              </button>
            </li>
          );
        })}
      </ul>
      {hasFailed && (
        <p role="alert" className="mt-2 text-destructive">
          {t("downloadFailed")}
        </p>
      )}
      <DocumentPreview document={preview} onClose={() => setPreview(null)} />
    </TenderSection>
  );
}
