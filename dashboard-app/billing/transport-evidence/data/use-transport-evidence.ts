/*
 * Connects the export and download of transport proofs to the workspace and the document service.
 * Both changes first open workspace work, which supplies the organization and the call options,
 * and only then call the service. A file record from the export carries the ids that the download
 * needs.
 */
import { createClient } from "@connectrpc/connect";
import { openWorkspaceWork } from "#app/billing/earnings";
import { documentTransport } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { saveDownload } from "#app/transport-documents";
import { DocumentService } from "#sdk/gen/documents/v1/documents_pb";
import type { EvidencePeriod } from "../rules/evidence-period";
import { runTransportEvidenceExport, type TransportEvidenceFile } from "./run-transport-evidence-export";

const documents = createClient(DocumentService, documentTransport);

/** Has the proofs of a period bundled. */
export const useTransportEvidenceExport = () =>
  useChange({
    send: async (period: EvidencePeriod) => {
      const { organizationId, options } = await openWorkspaceWork();
      // The period travels with the result so that the caller can compare it with what is chosen
      // by then.
      return { period, ...(await runTransportEvidenceExport(documents, { organizationId, ...period }, options)) };
    },
    ifUnanswered: "again",
  });

/** Saves one file of an export, unless nobody waits for it any more. */
export const useTransportEvidenceDownload = (isShown: () => boolean) =>
  useChange({
    send: async (file: TransportEvidenceFile) => {
      // Names the organization the export was made for instead of relying on the current one.
      const { organizationId, options } = await openWorkspaceWork(file.organizationId);
      const request = { organizationId, exportId: file.exportId, partNumber: file.part };
      const download = await documents.createTransportEvidenceExportDownload(request, options);
      // Asked after the awaits, because the view may have gone while the download was being
      // prepared.
      if (isShown()) await saveDownload(download);
    },
    ifUnanswered: "again",
  });
