import { createClient } from "@connectrpc/connect";
import { communicationsTransport, sha256Hex, uploadToPresignedUrl } from "#app/runtime";
import { ConversationIntakeStatus } from "#sdk/gen/communications/v1/chat_service_pb";
import { OrderIntakeService } from "#sdk/gen/communications/v1/chat_services_pb";

export type PdfIntakeResult = { kind: "created"; orderId: string } | { kind: "needs_review"; conversationId: string };

export const PDF_ACCEPT = "application/pdf,.pdf";

/** The check for viruses takes some seconds. */
const POLL_MS = 2_000;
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

/** Hands a transport order to the platform, which makes an order of it or asks for what is missing. */
export async function submitPdfOrderIntake(
  organizationId: string,
  file: File,
  { preparePdfOrderIntakeUpload, processPdfOrderIntake, upload, wait, now } = services,
): Promise<PdfIntakeResult> {
  if (file.type !== "application/pdf" && !file.name.toLowerCase().endsWith(".pdf")) {
    throw new Error("Select a PDF file.");
  }
  const { uploadId, uploadUrl, headers } = await preparePdfOrderIntakeUpload({
    organizationId,
    fileName: file.name,
    sizeBytes: BigInt(file.size),
    checksumSha256: await sha256Hex(file),
  });
  const { ok } = await upload({ url: uploadUrl, headers, body: file });
  if (!ok) throw new Error("PDF upload failed.");

  const deadline = now() + DEADLINE_MS;
  for (;;) {
    const request = { organizationId, uploadId };
    const answer = await processPdfOrderIntake(request, { timeoutMs: CALL_TIMEOUT_MS });
    const { outcome, orderId, conversationId } = answer;
    switch (outcome) {
      case ConversationIntakeStatus.ORDER_CREATED:
        if (!orderId) throw new Error("Created order identity is missing.");
        return { kind: "created", orderId };
      case ConversationIntakeStatus.NEEDS_REVIEW:
        if (!conversationId) throw new Error("Review conversation identity is missing.");
        return { kind: "needs_review", conversationId };
      case ConversationIntakeStatus.SCAN_PENDING:
        if (now() >= deadline) throw new Error("PDF security check is taking too long.");
        await wait(POLL_MS);
        break;
      default:
        throw new Error("PDF intake returned no result.");
    }
  }
}
