/*
 * Uploads a PDF to the order intake service and polls until it is known whether an order was made
 * or a conversation needs review. A file goes up once to a presigned URL, then the service is
 * asked about the same upload id every two seconds while the outcome is SCAN_PENDING. A map at
 * module level keeps the ids whose outcome is still open, keyed by organization and content hash,
 * so a later call resumes the earlier upload. Clock, waiting and network calls come in as a
 * parameter, which lets tests run the loop without real time.
 */
import { createClient } from "@connectrpc/connect";
import { communicationsTransport, registerSessionCache, sha256Hex, uploadToPresignedUrl } from "#app/runtime";
import { isUnanswered } from "#app/runtime/queries";
import {
  ConversationIntakeStatus,
  type ProcessPdfOrderIntakeResponse,
} from "#sdk/gen/communications/v1/chat_service_pb";
import { OrderIntakeService } from "#sdk/gen/communications/v1/chat_services_pb";
import { isRefusal } from "../payment/submission-error";

export type PdfIntakeResult = { kind: "created"; orderId: string } | { kind: "needs_review"; conversationId: string };

export const PDF_ACCEPT = "application/pdf,.pdf";

/** The check for viruses takes some seconds. */
const POLL_MS = 2_000;
/**
 * Looked at only between calls, so a call begun shortly before the limit may still use up its own
 * timeout. If each call answers at once, the questions at 0, 2, 4 and so on up to 60 seconds make
 * 31 before the loop gives up.
 */
const DEADLINE_MS = 60_000;
const CALL_TIMEOUT_MS = 30_000;

const intake = createClient(OrderIntakeService, communicationsTransport);

type IntakeServices = Pick<typeof intake, "preparePdfOrderIntakeUpload" | "processPdfOrderIntake"> & {
  upload: typeof uploadToPresignedUrl;
  wait: (milliseconds: number) => Promise<unknown>;
  now: () => number;
};

const services: IntakeServices = {
  preparePdfOrderIntakeUpload: intake.preparePdfOrderIntakeUpload,
  processPdfOrderIntake: intake.processPdfOrderIntake,
  upload: uploadToPresignedUrl,
  wait: (milliseconds) => new Promise((resolve) => setTimeout(resolve, milliseconds)),
  now: Date.now,
};

/** Files of which nobody knows yet what became of them. Chosen again, they make no second order. */
const uploads = new Map<string, string>();
registerSessionCache(() => uploads.clear());

/** Hands a transport order to the platform, which makes an order of it or asks for what is missing. */
export async function submitPdfOrderIntake(
  organizationId: string,
  file: File,
  { preparePdfOrderIntakeUpload, processPdfOrderIntake, upload, wait, now } = services,
): Promise<PdfIntakeResult> {
  if (file.type !== "application/pdf" && !file.name.toLowerCase().endsWith(".pdf")) {
    throw new Error("Select a PDF file.");
  }
  const checksumSha256 = await sha256Hex(file);
  const key = `${organizationId} ${checksumSha256}`;
  const uploadId = uploads.get(key) ?? (await uploadFile());
  // Stored only after the upload has succeeded, and before the first question, so that a failure
  // while polling keeps the id for the next try.
  uploads.set(key, uploadId);

  async function uploadFile(): Promise<string> {
    const { uploadId, uploadUrl, headers } = await preparePdfOrderIntakeUpload({
      organizationId,
      fileName: file.name,
      sizeBytes: BigInt(file.size),
      checksumSha256,
    });
    const { ok } = await upload({ url: uploadUrl, headers, body: file });
    if (!ok) throw new Error("PDF upload failed.");
    return uploadId;
  }

  const deadline = now() + DEADLINE_MS;
  for (;;) {
    const answer = await processPdfOrderIntake({ organizationId, uploadId }, { timeoutMs: CALL_TIMEOUT_MS }).catch(
      (failure) => {
        // It may have become an order already; asked again, the platform tells of the same one.
        if (isUnanswered(failure) && now() < deadline) return undefined;
        // After a refusal the same file is uploaded afresh next time; other failures leave the id
        // in place.
        if (isRefusal(failure)) uploads.delete(key);
        throw failure;
      },
    );
    if (answer && answer.outcome !== ConversationIntakeStatus.SCAN_PENDING) {
      // The outcome is settled, so the entry goes even if resultOf throws below because an id is
      // missing.
      uploads.delete(key);
      return resultOf(answer);
    }
    if (now() >= deadline) throw new Error("PDF security check is taking too long.");
    await wait(POLL_MS);
  }
}

function resultOf({
  outcome,
  orderId,
  conversationId,
}: Pick<ProcessPdfOrderIntakeResponse, "outcome" | "orderId" | "conversationId">): PdfIntakeResult {
  switch (outcome) {
    case ConversationIntakeStatus.ORDER_CREATED:
      if (!orderId) throw new Error("Created order identity is missing.");
      return { kind: "created", orderId };
    case ConversationIntakeStatus.NEEDS_REVIEW:
      if (!conversationId) throw new Error("Review conversation identity is missing.");
      return { kind: "needs_review", conversationId };
    default:
      throw new Error("PDF intake returned no result.");
  }
}
