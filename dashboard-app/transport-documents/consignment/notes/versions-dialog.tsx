/*
 * Lists the revisions of a note in a dialog, each with its time, the reason for its amendment and
 * the signatures it received. Revisions whose archive state is final also get links for the PDF
 * and the JSON evidence. The links share one download change, so one runs at a time and its
 * failure appears above the list.
 */
import type { Consignment, ConsignmentRevision } from "#sdk/gen/documents/v1/consignments_pb";
import { DocumentFormat, DocumentRenderStatus } from "#sdk/gen/documents/v1/documents_pb";
import { useTranslations } from "#ui/environment";
import { Spinner } from "#ui/foundation";
import { ConsignmentDialog, ConsignmentFailure } from "../components/consignment-dialog";
import { PartySignatures, signatureOfAcceptance } from "../components/signature-list";
import { useConsignmentFormat } from "../components/use-consignment-format";
import type { ConsignmentClient } from "../data/consignment-clients";
import { useNoteDownload } from "./use-note-download";

type VersionsDialogProps = {
  client: ConsignmentClient;
  note: Consignment;
  /**
   * May come in whatever order. The list sorts a copy, because sort works in place and would
   * reorder the caller's array: numbers 1, 3, 2 are shown as 3, 2, 1.
   */
  revisions: readonly ConsignmentRevision[];
  onClose: () => void;
};

/**
 * Takes just the archive state, so a caller needs no whole revision. States other than FINAL give
 * neither of the two links.
 */
export const isDownloadable = ({ archiveState }: Pick<ConsignmentRevision, "archiveState">) =>
  archiveState === DocumentRenderStatus.FINAL;

/** Every version of a note, the newest first. */
export function VersionsDialog({ client, note, revisions, onClose }: VersionsDialogProps) {
  const t = useTranslations("consignments");
  const { time } = useConsignmentFormat();
  // Made once for the dialog rather than per link, which is what lets a running download disable
  // the others.
  const download = useNoteDownload(client, note);
  const link = (revisionId: string, format: DocumentFormat.PDF | DocumentFormat.JSON) => {
    // Both id and format must match, since each revision has two links: fetching the PDF of one
    // shows no spinner at its evidence. The pending check comes first because variables is
    // undefined until something was started.
    const isRunning =
      download.isPending && download.variables.revisionId === revisionId && download.variables.format === format;
    return (
      <button
        type="button"
        disabled={download.isPending}
        onClick={() => download.mutate({ revisionId, format })}
        className="inline-flex items-center gap-1 rounded-sm underline underline-offset-4 outline-none focus-visible:ring-2 focus-visible:ring-trovela-blue disabled:opacity-50"
      >
        {isRunning && <Spinner className="size-3" />}
        {t(format === DocumentFormat.PDF ? "pdf" : "evidence")}
      </button>
    );
  };
  // The error sits outside the list because it belongs to the shared download and doesn't say
  // which link failed.
  return (
    <ConsignmentDialog title={t("versions")} onClose={onClose}>
      <ConsignmentFailure error={download.error} />
      <ol className="flex flex-col divide-y text-sm">
        {[...revisions]
          .sort((a, b) => b.number - a.number)
          .map((revision) => (
            <li key={revision.id} className="flex flex-col gap-2 py-3">
              <div className="flex flex-wrap items-baseline gap-x-3">
                <b className="font-semibold">{t("version", { number: revision.number })}</b>
                <span className="me-auto text-trovela-grey">{time(revision.createdAt)}</span>
                {isDownloadable(revision) && (
                  <>
                    {link(revision.id, DocumentFormat.PDF)}
                    {link(revision.id, DocumentFormat.JSON)}
                  </>
                )}
              </div>
              {revision.amendmentReason && (
                <p className="whitespace-pre-line break-words">{revision.amendmentReason}</p>
              )}
              {revision.acceptances.length > 0 && (
                <PartySignatures
                  signatures={revision.acceptances.map(signatureOfAcceptance)}
                  goods={revision.contents?.goods ?? []}
                />
              )}
            </li>
          ))}
      </ol>
    </ConsignmentDialog>
  );
}
