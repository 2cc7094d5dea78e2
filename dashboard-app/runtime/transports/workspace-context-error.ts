/*
 * Turns a failure of unknown shape into a `WorkspaceContextError`, or null if it is about
 * something else. `toWorkspaceContextError` lays the nested failure out as a list of links,
 * outermost first, and searches it separately for message, reason, code and status, so these can
 * come from different links. A structured reason counts before a code, and a code before a known
 * phrase in the message.
 */
import type { RefusalReason } from "#sdk/errors";
import { isRecord } from "./common-values";

export type WorkspaceContextCode = "organization_required" | "organization_context_required" | "organization_mismatch";

/**
 * The same values as `WorkspaceContextCode`, for use at run time. `toCode` casts by this list, so
 * the two have to change together.
 */
const CODES: readonly string[] = ["organization_required", "organization_context_required", "organization_mismatch"];

const REASONS: Partial<Record<RefusalReason, WorkspaceContextCode>> = {
  ORGANIZATION_CONTEXT_MISMATCH: "organization_mismatch",
  ORGANIZATION_CONTEXT_REQUIRED: "organization_context_required",
};

/** What older answers say instead of a code. */
const PHRASES: [phrase: string, code: WorkspaceContextCode][] = [
  ["active organization does not match this independent driver workspace", "organization_mismatch"],
  ["organization mismatch", "organization_mismatch"],
  ["organization context mismatch", "organization_mismatch"],
  ["active organization context is required", "organization_required"],
  ["organization context is required", "organization_required"],
  ["select a workspace before continuing onboarding", "organization_required"],
];

/** The platform needs another organization than the session has, or one at all. */
export class WorkspaceContextError extends Error {
  override readonly name = "WorkspaceContextError";
  readonly code: WorkspaceContextCode;
  readonly status: number;

  constructor(code: WorkspaceContextCode, { message, status }: { message?: string; status?: number } = {}) {
    // A mismatch defaults to 403, a missing organization to 412. A blank message gives way to the
    // default text, but any other is kept untrimmed.
    const isMismatch = code === "organization_mismatch";
    super(
      message?.trim()
        ? message
        : isMismatch
          ? "Active organization does not match this independent driver workspace."
          : "Select a workspace before continuing onboarding.",
    );
    this.code = code;
    this.status = status ?? (isMismatch ? 403 : 412);
  }
}

/** Recognises that failure in whatever an answer was wrapped into; null for every other failure. */
export function toWorkspaceContextError(error: unknown): WorkspaceContextError | null {
  if (error instanceof WorkspaceContextError) return error;
  // Spread into an array because it is searched several times, and a generator can be run through
  // just once.
  const links = [...walk(error)];
  const message = find(links, readMessage);
  // `{ status: 409, error: "organization context is required" }` has neither reason nor code; its
  // inner text matches a phrase and gives "organization_required", while the 409 comes from the
  // outer object.
  const code = find(links, readReason) ?? toCode(find(links, readCode), message);
  if (!code) return null;
  const status = find(links, (link) => {
    const value = field(link, "status");
    return typeof value === "number" && Number.isFinite(value) ? value : undefined;
  });
  return new WorkspaceContextError(code, { message, status });
}

function toCode(code: string | undefined, message = ""): WorkspaceContextCode | undefined {
  // An unknown code does not end the matter: the message is still compared with the phrases.
  if (code && CODES.includes(code)) return code as WorkspaceContextCode;
  const text = message.toLowerCase();
  return PHRASES.find(([phrase]) => text.includes(phrase))?.[1];
}

/** The error and everything that it was made of. */
function* walk(value: unknown, seen = new Set<unknown>()): Generator<unknown> {
  // `seen` is shared by the whole recursion, so a cyclic cause ends it and a link reached twice is
  // yielded once.
  if (value === undefined || value === null || seen.has(value)) return;
  seen.add(value);
  yield value;
  for (const name of ["value", "error", "cause", "data"]) yield* walk(field(value, name), seen);
}

function readMessage(link: unknown): string | undefined {
  if (typeof link === "string") return link;
  const message = field(link, "message");
  if (typeof message !== "string") return undefined;
  // An `Error` with an empty message still ends the search, and the constructor then uses its
  // default text. A plain object with a blank message is passed over.
  return link instanceof Error ? message : message.trim() || undefined;
}

function readReason(link: unknown): WorkspaceContextCode | undefined {
  const details = field(link, "details");
  if (!Array.isArray(details)) return undefined;
  return find(details, (detail) => {
    const reason = field(field(detail, "debug"), "reason");
    const isInfo = field(detail, "type") === "google.rpc.ErrorInfo";
    return isInfo && typeof reason === "string" ? REASONS[reason as RefusalReason] : undefined;
  });
}

function readCode(link: unknown): string | undefined {
  const code = field(link, "code");
  return typeof code === "string" ? code.trim().toLowerCase() || undefined : undefined;
}

function field(value: unknown, name: string): unknown {
  return isRecord(value) ? value[name] : undefined;
}

/**
 * Only undefined means "not here"; 0 and an empty text count as found.
 */
function find<Item, Found>(items: Item[], read: (item: Item) => Found | undefined): Found | undefined {
  for (const item of items) {
    const found = read(item);
    if (found !== undefined) return found;
  }
  return undefined;
}
