import { ConnectError } from "@connectrpc/connect";
import type { RefusalReason } from "#sdk/errors";
import { ErrorInfoSchema } from "#sdk/gen/google/rpc/error_details_pb";
import { isRecord } from "../transports/common-values";

export type ErrorReason = { reason: RefusalReason; domain: string; metadata: Partial<Record<string, string>> };

const ERROR_INFO_TYPES: readonly string[] = [
  ErrorInfoSchema.typeName,
  `type.googleapis.com/${ErrorInfoSchema.typeName}`,
];

const isText = (entry: [string, unknown]): entry is [string, string] => typeof entry[1] === "string";

/**
 * Why the platform refused a call, in its own fixed words. Screens look among them for those they have an answer to; one
 * that a newer platform has added equals none of these.
 */
export function errorReasons(error: unknown): ErrorReason[] {
  if (!(error instanceof ConnectError)) return [];
  const reasons = error.findDetails(ErrorInfoSchema) as ErrorReason[];
  // Some answers carry their details only in readable form.
  const readable = error.details.flatMap((detail) => {
    const isInfo = "type" in detail && ERROR_INFO_TYPES.includes(String(detail.type));
    const { reason, domain, metadata } = isInfo && isRecord(detail.debug) ? detail.debug : {};
    if (typeof reason !== "string") return [];
    const texts = Object.entries(isRecord(metadata) ? metadata : {}).filter(isText);
    const metadataTexts = Object.fromEntries(texts);
    return [{ reason: reason as RefusalReason, domain: String(domain ?? ""), metadata: metadataTexts }];
  });
  return [...reasons, ...readable];
}

/** The first reason, for screens to which the others say nothing more. */
export function quoteErrorReason(error: unknown): ErrorReason | undefined {
  const first = errorReasons(error).find(({ reason }) => reason.trim());
  return first && { ...first, reason: first.reason.trim().toUpperCase() as RefusalReason };
}
