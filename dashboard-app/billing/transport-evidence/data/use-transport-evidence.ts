import { createClient } from "@connectrpc/connect";
import { useMutation } from "@tanstack/react-query";
import { openWorkspaceWork } from "#app/billing/earnings";
import { documentTransport } from "#app/runtime";
import { saveDownload } from "#app/transport-documents";
import { DocumentService } from "#sdk/gen/documents/v1/documents_pb";
import type { EvidencePeriod } from "../rules/evidence-period";
import { runTransportEvidenceExport, type TransportEvidenceFile } from "./run-transport-evidence-export";

const documents = createClient(DocumentService, documentTransport);

/** Has the proofs of a period bundled. */
export const useTransportEvidenceExport = () =>
  useMutation({
    mutationFn: async (period: EvidencePeriod) => {
      const { organizationId, options } = await openWorkspaceWork();
      return { period, ...(await runTransportEvidenceExport(documents, { organizationId, ...period }, options)) };
    },
    meta: { silent: true },
  });

/** Saves one file of an export, unless nobody waits for it any more. */
export const useTransportEvidenceDownload = (isShown: () => boolean) =>
  useMutation({
    mutationFn: async (file: TransportEvidenceFile) => {
      const { organizationId, options } = await openWorkspaceWork(file.organizationId);
      const request = { organizationId, exportId: file.exportId, partNumber: file.part };
      const download = await documents.createTransportEvidenceExportDownload(request, options);
      if (isShown()) await saveDownload(download);
    },
    meta: { silent: true },
  });
