import { ConnectError } from "@connectrpc/connect";
import { ErrorInfoSchema } from "#sdk/gen/google/rpc/error_details_pb";

export type TmsErrorInfo = { reason: string; missing: string[]; maxCents: number | undefined };

/** Why the platform refused a change of the contract. */
export function readTmsErrorInfo(error: unknown): TmsErrorInfo | undefined {
  const [info] = error instanceof ConnectError ? error.findDetails(ErrorInfoSchema) : [];
  if (!info?.reason) return undefined;
  const { missing = "", max_cents: maxCents } = info.metadata;
  return {
    reason: info.reason,
    missing: missing.split(",").filter(Boolean),
    maxCents: maxCents && Number.isSafeInteger(Number(maxCents)) ? Number(maxCents) : undefined,
  };
}
