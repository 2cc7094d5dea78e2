import { ConnectError } from "@connectrpc/connect";
import type { RefusalReason } from "#sdk/errors";
import { ErrorInfoSchema } from "#sdk/gen/google/rpc/error_details_pb";
import { isRecord } from "../transports/common-values";
import { reasonsInWords } from "./worded-reasons";

export type ErrorReason = { reason: RefusalReason; domain: string; metadata: Partial<Record<string, string>> };

const ERROR_INFO_TYPES: readonly string[] = [
  ErrorInfoSchema.typeName,
  `type.googleapis.com/${ErrorInfoSchema.typeName}`,
];

const isText = (entry: [string, unknown]): entry is [string, string] => typeof entry[1] === "string";

type Info = { reason: string; domain: string; metadata: ErrorReason["metadata"] };

function statedReasons(error: ConnectError): Info[] {
  // Some answers carry their details only in readable form.
  const readable = error.details.flatMap((detail) => {
    const isInfo = "type" in detail && ERROR_INFO_TYPES.includes(String(detail.type));
    const { reason, domain, metadata } = isInfo && isRecord(detail.debug) ? detail.debug : {};
    if (typeof reason !== "string") return [];
    const texts = Object.entries(isRecord(metadata) ? metadata : {}).filter(isText);
    return [{ reason, domain: String(domain ?? ""), metadata: Object.fromEntries(texts) }];
  });
  return [...error.findDetails(ErrorInfoSchema), ...readable];
}

/**
 * Why the platform refused a call, in its own fixed words. Screens look among them for those they have an answer to; one
 * that a newer platform has added equals none of these.
 */
export function errorReasons(error: unknown): ErrorReason[] {
  if (!(error instanceof ConnectError)) return [];
  const stated = statedReasons(error);
  const infos =
    stated.length > 0
      ? stated
      : reasonsInWords(error.rawMessage).map((reason) => ({ reason, domain: "", metadata: {} }));
  return infos.flatMap(({ reason, domain, metadata }) => {
    const name = reason.trim().toUpperCase() as RefusalReason;
    return name ? [{ reason: name, domain, metadata }] : [];
  });
}

/** The first reason, for screens to which the others say nothing more. */
export const quoteErrorReason = (error: unknown): ErrorReason | undefined => errorReasons(error)[0];

/** Whether one of these is why the platform refused, with what it says of it. */
export const refusedFor = (error: unknown, ...reasons: RefusalReason[]): ErrorReason | undefined =>
  errorReasons(error).find(({ reason }) => reasons.includes(reason));

/** What a screen answers to a refusal, mostly the key of a text: `t(byReason(error, { TERMS_CHANGED: "changed" }) ?? "failed")`. */
export function byReason<const Answer>(
  error: unknown,
  answers: Partial<Record<RefusalReason, Answer>>,
): Answer | undefined {
  const known = errorReasons(error).find(({ reason }) => Object.hasOwn(answers, reason));
  return known && answers[known.reason];
}
