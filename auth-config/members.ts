/** A member as the auth service lists it; further fields pass through. */
export type OrganizationMember = {
  id: string;
  userId?: string | null;
  email?: string | null;
  role?: unknown;
  [field: string]: unknown;
};

/** Role names from a list or from one text with commas. */
export function normalizeRoleList(value: unknown): string[] {
  const entries = Array.isArray(value) ? value.map(String) : typeof value === "string" ? value.split(",") : [];
  return entries.map((entry) => entry.trim()).filter(Boolean);
}

/** One row for each person: entries of the same user or address are merged, with the roles of all. */
export function normalizeMemberDisplayList<Member extends OrganizationMember>(
  members: readonly Member[],
  { preferredMemberId }: { preferredMemberId?: string } = {},
): Member[] {
  const byPerson = new Map<string, Member>();
  for (const member of members) {
    const key = personKey(member);
    const held = byPerson.get(key);
    byPerson.set(key, held ? mergeMembers(held, member, preferredMemberId) : member);
  }
  return [...byPerson.values()];
}

function personKey({ id, userId, email }: OrganizationMember): string {
  if (userId?.trim()) return `user:${userId}`;
  if (email?.trim()) return `email:${email.trim().toLowerCase()}`;
  return `member:${id}`;
}

function mergeMembers<Member extends OrganizationMember>(held: Member, next: Member, preferredId?: string): Member {
  const [survivor, other] = next.id === preferredId ? [next, held] : [held, next];
  const known = Object.fromEntries(
    Object.entries(survivor).filter(([, value]) => value !== undefined && value !== null),
  );
  const roles = new Set([...normalizeRoleList(held.role), ...normalizeRoleList(next.role)]);
  return { ...other, ...known, role: [...roles].join(",") } as Member;
}
