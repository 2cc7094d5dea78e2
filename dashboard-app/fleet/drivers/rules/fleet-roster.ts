/*
 * Loads all members of an organization page by page and turns the raw answers into uniform roster
 * entries. The loop asks the injected `loadPage`, has the answer checked and unpacked, converts
 * each entry and gathers the results by membership id. A bad answer ends the loading with an
 * error, whereas a single unusable entry is just left out.
 */
import { isPlainObject, trimmedText } from "#app/runtime";

/** Somebody who belongs to a fleet. */
export type FleetRosterMember = {
  /** The membership's id. */
  id: string;
  userId: string;
  email: string | null;
  image: string | null;
  name: string;
  /** The list of members has no phone numbers. */
  phone: null;
  roles: string[];
};

type PageRequest = { limit: number; offset: number; organizationId: string };

export type FleetRosterSource = {
  /** Asks the auth service for a page of members; gives its answer as it came. */
  loadPage(page: PageRequest): Promise<unknown>;
  organizationId: string;
  pageSize?: number;
};

const MAX_PAGE_SIZE = 1_000;
const MAX_OFFSET = 100_000;
const LOAD_FAILED = "Failed to load organization members";
const MALFORMED = "Organization member response is malformed";

/** Everybody who belongs to an organization, page by page. */
export async function loadFleetRoster({
  loadPage,
  organizationId: givenId,
  pageSize = 500,
}: FleetRosterSource): Promise<FleetRosterMember[]> {
  const organizationId = givenId.trim();
  if (!organizationId) throw new Error("An organization identifier is required");
  // Fractions and NaN are refused along with sizes out of range.
  if (!Number.isSafeInteger(pageSize) || pageSize < 1 || pageSize > MAX_PAGE_SIZE) {
    throw new Error(`Fleet roster page size must be between 1 and ${MAX_PAGE_SIZE}`);
  }
  const members = new Map<string, FleetRosterMember>();
  for (let offset = 0; ; ) {
    const { entries, total } = readPage(await loadPage({ limit: pageSize, offset, organizationId }));
    // A member who appears on two pages, as can happen when the list shifts in between, is kept
    // once, with the later data in the earlier place.
    for (const member of entries.map(toRosterMember)) if (member) members.set(member.id, member);
    // Counts the entries received, skipped ones included, so that the next page starts right
    // behind them even if this one was shorter than asked for.
    offset += entries.length;
    const isLast = total === undefined ? entries.length < pageSize : offset >= total;
    // An empty page ends the loop even when the total promises more; the offset would no longer
    // move and the same page would be asked for again and again.
    if (entries.length === 0 || isLast) return [...members.values()];
    if (offset > MAX_OFFSET) throw new Error("Organization member pagination exceeded its safe boundary");
  }
}

function readPage(response: unknown): { entries: unknown[]; total: number | undefined } {
  if (!isPlainObject(response)) throw new Error(MALFORMED);
  const { data, error } = response;
  // The service's own message goes first, trimmed. An error without usable text, such as `[1]`,
  // gets the general one.
  if (error) throw new Error(trimmedText(isPlainObject(error) ? error.message : error) || LOAD_FAILED);
  if (!isPlainObject(data) || !Array.isArray(data.members)) throw new Error(MALFORMED);
  // A negative, fractional or textual total counts as none, and the length of the page decides
  // instead.
  const isCount = Number.isSafeInteger(data.total) && Number(data.total) >= 0;
  return { entries: data.members, total: isCount ? Number(data.total) : undefined };
}

function toRosterMember(entry: unknown): FleetRosterMember | undefined {
  if (!isPlainObject(entry) || !isPlainObject(entry.user)) return undefined;
  const [id, userId] = [trimmedText(entry.id), trimmedText(entry.userId)];
  if (!id || !userId) return undefined;
  const { user } = entry;
  const email = trimmedText(user.email) || null;
  const name = trimmedText(user.name) || email || "Team member";
  return { id, userId, email, image: trimmedText(user.image) || null, name, phone: null, roles: rolesOf(entry) };
}

/** Roles come as a list, or as one text with commas. */
function rolesOf({ role, roles }: Record<string, unknown>): string[] {
  // `role` goes before `roles` unless it is null or missing. "Driver, admin,driver" becomes
  // `driver` and `admin`; entries that are not text are dropped.
  const words = [role ?? roles].flat().flatMap((entry) => (typeof entry === "string" ? entry.split(",") : []));
  return [...new Set(words.map((word) => word.trim().toLowerCase()).filter(Boolean))];
}
