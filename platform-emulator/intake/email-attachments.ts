/*
 * Hands out download links for the files that an intake conversation lists. The conversation's
 * attributes decide which keys are accepted and what the files are called. The link then comes
 * from storage, which first gets a one-page PDF if it holds nothing for the key.
 */
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import type { ServiceImpl } from "@connectrpc/connect";
import { PDFDocument, StandardFonts } from "pdf-lib";
import type { OrderIntakeService } from "#sdk/gen/communications/v1/chat_services_pb";
import type { Conversation } from "#sdk/gen/communications/v1/conversations_pb";
import type { Backend } from "../backend";
import { findConversation } from "../chat/chat-people";
import { callerIn } from "../rpc/caller-context";
import { notFound } from "../rpc/refusal";

/** Where the storage keeps a file of an e-mail. */
export const emailFileId = (storageKey: string): string => storageKey.replaceAll("/", "-");

/** The names of an e-mail's files, by their storage keys. */
export function emailFiles({ attributes }: Pick<Conversation, "attributes">): Map<string, string> {
  // Attributes are strings, so lists are kept as JSON; a missing one counts as empty. Keys and
  // names belong together by position, and a key without a name gets "".
  const listed = (name: string) => JSON.parse(attributes[`email_intake.${name}`] ?? "[]") as string[];
  return new Map(listed("attachment_keys").map((key, index) => [key, listed("attachments")[index] ?? ""]));
}

/** The files of order e-mails, to be opened for a short time. */
export function emailAttachmentMethods(backend: Backend): Partial<ServiceImpl<typeof OrderIntakeService>> {
  const { storage } = backend;

  async function link(storageKey: string, fileName: string) {
    const id = emailFileId(storageKey);
    // A file that is already stored stays as it is, so a second request finds the page written by
    // the first.
    if (!storage.read(id)) {
      const pdf = await PDFDocument.create();
      const font = await pdf.embedFont(StandardFonts.Helvetica);
      // The page is A4 in points, and y counts from its lower edge, so 770 is near the top.
      pdf.addPage([595, 842]).drawText(fileName, { x: 56, y: 770, size: 18, font });
      storage.write({ id, fileName, contentType: "application/pdf" }, await pdf.save());
    }
    const file = storage.download(id);
    return {
      storageKey,
      downloadUrl: file?.url ?? "",
      ...(file && { downloadUrlExpiresAt: timestampFromDate(file.expiresAt) }),
    };
  }

  return {
    presignEmailIntakeAttachments: async ({ conversationId, storageKeys }, context) => {
      const names = emailFiles(findConversation(backend, callerIn(context), conversationId));
      const links = storageKeys.map((storageKey) => {
        const fileName = names.get(storageKey);
        // A key that the conversation doesn't list, or lists without a name, is refused before
        // link could write a page for it.
        if (!fileName) throw notFound("attachment");
        return link(storageKey, fileName);
      });
      // The links keep the order of the requested keys, and one failure fails the whole call.
      return { attachments: await Promise.all(links) };
    },
  };
}
