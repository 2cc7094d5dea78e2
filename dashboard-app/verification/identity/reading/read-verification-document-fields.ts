import type { MessageInitShape } from "@bufbuild/protobuf";
import { type Client, createClient } from "@connectrpc/connect";
import { paymentsTransport } from "#app/runtime";
import {
  OnboardingService,
  type ReadVerificationDocumentResponse,
  type TypedCompanyDetailsSchema,
} from "#sdk/gen/payments/v1/onboarding_pb";
import {
  DocumentReadingStatus,
  type VerificationDocumentKind,
} from "#sdk/gen/payments/v1/verification_document_reading_pb";
import { abortableDelay } from "../data/run-identity-verification";
import { toVerificationDocumentReading, type VerificationDocumentReading } from "./verification-document-reading";

const REQUEST_TIMEOUT_MS = 30_000;
const POLL_WAIT_MS = 2_000;
const MAX_POLLS = 15;

/** Photos are read by another reader than PDFs, and it takes less. */
const MAX_BYTES: Readonly<Record<string, number>> = {
  "application/pdf": 10_485_760,
  "image/jpeg": 3_750_000,
  "image/png": 3_750_000,
};

type Wait = typeof abortableDelay;
type PollOptions = { signal: AbortSignal; wait?: Wait };

/**
 * Asks for a reading until it is finished. The first request brings the document, the next ones only the reading's id.
 * Nothing when it takes too long or nobody waits any more.
 */
export async function pollVerificationDocumentReading<Answer extends Pick<ReadVerificationDocumentResponse, "reading">>(
  request: (readingId?: string) => Promise<Answer>,
  { signal, wait = abortableDelay }: PollOptions,
): Promise<Answer | undefined> {
  if (signal.aborted) return undefined;
  let answer = await request();
  for (let poll = 0; answer.reading?.status === DocumentReadingStatus.PENDING; poll += 1) {
    const { readingId } = answer.reading;
    if (poll === MAX_POLLS || !readingId) return undefined;
    await wait(POLL_WAIT_MS, signal);
    answer = await request(readingId);
  }
  return signal.aborted ? undefined : answer;
}

export type VerificationDocumentToRead = {
  organizationId: string;
  kind: VerificationDocumentKind;
  file: File;
  /** What stands in the form, to be compared with the document. */
  typed?: MessageInitShape<typeof TypedCompanyDetailsSchema>;
  signal: AbortSignal;
};

/** What was read; `iban` only from a bank proof. */
export type DocumentReadingResult = { reading: VerificationDocumentReading; iban: string };

let client: Client<typeof OnboardingService> | undefined;

/** Has a document read that is not uploaded yet. Null when it can't be: a form works without. */
export async function readVerificationDocumentFields({
  organizationId,
  kind,
  file,
  typed = {},
  signal,
}: VerificationDocumentToRead): Promise<DocumentReadingResult | null> {
  if (file.size === 0 || file.size > (MAX_BYTES[file.type] ?? 0)) return null;
  client ??= createClient(OnboardingService, paymentsTransport);
  const { readVerificationDocument } = client;
  try {
    const content = new Uint8Array(await file.arrayBuffer());
    const answer = await pollVerificationDocumentReading(
      (readingId) =>
        readVerificationDocument(
          { organizationId, kind, contentType: file.type, typed, ...(readingId ? { readingId } : { content }) },
          { signal, timeoutMs: REQUEST_TIMEOUT_MS },
        ),
      { signal },
    );
    const reading = toVerificationDocumentReading(answer?.reading);
    return reading && answer ? { reading, iban: answer.iban } : null;
  } catch {
    return null;
  }
}
