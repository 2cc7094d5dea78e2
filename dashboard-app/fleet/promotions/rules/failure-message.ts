import { Code, ConnectError } from "@connectrpc/connect";

/** A failure whose message is a text of the catalogs. */
export class BannerProofError extends Error {
  override readonly name = "BannerProofError";
}

/** Failures of the way to the platform. What they say is not meant for people. */
const TECHNICAL: readonly Code[] = [
  Code.Unknown,
  Code.Unavailable,
  Code.Internal,
  Code.DeadlineExceeded,
  Code.Canceled,
];

/** What a failure says to people; the other text when it says nothing that they could use. */
export function failureMessage(error: unknown, otherwise: string): string {
  if (error instanceof ConnectError) return (!TECHNICAL.includes(error.code) && error.rawMessage.trim()) || otherwise;
  return error instanceof BannerProofError ? error.message : otherwise;
}
