/*
 * Parses the body as JSON, then checks its shape and its fields, and throws at the first rule that
 * is broken. Nothing is returned.
 */
import { hasOnlyKeys, isRecord } from "#sdk/bridge";
import { parseJsonBody } from "./json-body";

const MAX_TITLE_CHARACTERS = 80;
const LABEL = "Dispatch-agent thread update";

/** A thread of the dispatch agent can be pinned and renamed, and nothing else. */
export function validateAgentThreadUpdate(body: ArrayBuffer): void {
  const update = parseJsonBody(body, LABEL);
  if (!isRecord(update)) throw new Error(`${LABEL} must be an object`);
  if (!hasOnlyKeys(update, ["pinned", "title"])) throw new Error(`${LABEL} has an unsupported field`);
  const { pinned, title } = update;
  // An empty object passes the key check above and is refused here; null is not undefined, so it
  // falls to the type checks below.
  if (pinned === undefined && title === undefined) throw new Error(`${LABEL} needs a title or a pinned flag`);
  if (pinned !== undefined && typeof pinned !== "boolean") {
    throw new Error("Dispatch-agent thread pinned flag must be a boolean");
  }
  if (title !== undefined && !isTitle(title)) {
    throw new Error("Dispatch-agent thread title must have 1 to 80 characters");
  }
}

function isTitle(title: unknown): boolean {
  if (typeof title !== "string") return false;
  // Spreading counts code points: 80 emoji of two UTF-16 units each still pass.
  const length = [...title.trim()].length;
  return length >= 1 && length <= MAX_TITLE_CHARACTERS;
}
