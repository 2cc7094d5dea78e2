/*
 * Asks the client for the download URL of one revision in the wished format and opens it under a
 * file name built from the note's document number. The URL is fetched on each call and not kept.
 */
import { useChange } from "#app/runtime/changes";
import { openDocumentDownload } from "#app/transport-documents";
import type { Consignment } from "#sdk/gen/documents/v1/consignments_pb";
import { DocumentFormat } from "#sdk/gen/documents/v1/documents_pb";
import type { ConsignmentClient } from "../data/consignment-clients";
import { consignmentDocumentNumber } from "../rules/note-facts";

type Wish = { revisionId: string; format: DocumentFormat.PDF | DocumentFormat.JSON };

/** Hands a version of a note, or the evidence of its signatures, to the system. */
export const useNoteDownload = (client: ConsignmentClient, note: Consignment) =>
  useChange({
    send: async ({ revisionId, format }: Wish) => {
      const { url } = await client.downloadConsignment({ consignmentId: note.id, revisionId, format });
      const ending = format === DocumentFormat.JSON ? "json" : "pdf";
      // The name depends on the note and the format only, so two revisions saved as PDF get the
      // same name.
      openDocumentDownload(url, `${consignmentDocumentNumber(note)}.${ending}`);
    },
    ifUnanswered: "again",
  });
