import { ConnectError } from "@connectrpc/connect";
import { ErrorInfoSchema } from "#sdk/gen/google/rpc/error_details_pb";
import { isRecord } from "../transports/common-values";

export type ErrorReason = { reason: string; metadata: Record<string, unknown> };

const ERROR_INFO_TYPES: readonly string[] = [
  ErrorInfoSchema.typeName,
  `type.googleapis.com/${ErrorInfoSchema.typeName}`,
];

/** Why the platform refused a call, in its own fixed words. */
export function quoteErrorReason(error: unknown): ErrorReason | undefined {
  if (!(error instanceof ConnectError)) return undefined;
  for (const { reason, metadata } of error.findDetails(ErrorInfoSchema)) {
    if (reason.trim()) return { reason: reason.trim().toUpperCase(), metadata };
  }
  // Some answers carry their details only in readable form.
  for (const detail of error.details) {
    if (!("type" in detail) || typeof detail.type !== "string" || !ERROR_INFO_TYPES.includes(detail.type)) continue;
    const { reason, metadata } = isRecord(detail.debug) ? detail.debug : {};
    if (typeof reason === "string" && reason.trim()) {
      return { reason: reason.trim().toUpperCase(), metadata: isRecord(metadata) ? metadata : {} };
    }
  }
  return undefined;
}
