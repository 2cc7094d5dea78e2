import { base64Decode } from "@bufbuild/protobuf/wire";
import { ConnectError } from "@connectrpc/connect";
import { codeFromString } from "@connectrpc/connect/protocol-connect";
import { isRecord } from "./common-values";

/**
 * What the platform says when it refuses a call, or `unread` where nobody can make it out. The library's own reader shares a
 * module with its writer, which would bring the JSON of all messages into the first script.
 */
export function readRefusal(answer: unknown, metadata: Headers, unread: ConnectError): ConnectError {
  for (const [name, value] of metadata) unread.metadata.append(name, value);
  if (!isRecord(answer) || Array.isArray(answer)) return unread;
  const { code, message } = answer;
  const details: unknown[] = Array.isArray(answer.details) ? answer.details : [];
  if ((message != null && typeof message !== "string") || !details.every(isDetail)) return unread;
  const known = typeof code === "string" ? codeFromString(code) : undefined;
  const refusal = new ConnectError(message ?? "", known ?? unread.code, metadata);
  try {
    refusal.details = details.map((detail) => ({ ...detail, value: base64Decode(detail.value) }));
  } catch {
    return unread;
  }
  return refusal;
}

const isDetail = (detail: unknown): detail is { type: string; value: string } =>
  isRecord(detail) && typeof detail.type === "string" && typeof detail.value === "string";
