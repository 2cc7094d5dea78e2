/**
 * Builds and reads the keys that divide stored state by user and organization. Parsing also
 * accepts an older ending, `|t:` with a type, which building never writes. The migration parses
 * each old key and builds it anew, so several entries may meet under one key, and a rank decides
 * between them.
 */
const scopeForm = /^u:(?<userId>.+?)\|o:(?<organizationId>.+?)(?:\|t:(?<organizationType>.*))?$/s;

export type PersistenceScope = { userId: string; organizationId: string; organizationType?: string };

/** Under which key a store keeps what belongs to one user in one organization. */
export function persistenceScopeKey(
  userId: string | null | undefined,
  organizationId: string | null | undefined,
  anonymousKey: string,
): string {
  return userId && organizationId ? `u:${userId}|o:${organizationId}` : anonymousKey;
}

export function parsePersistenceScopeKey(key: string): PersistenceScope | null {
  const { userId, organizationId, organizationType } = scopeForm.exec(key)?.groups ?? {};
  if (!userId || !organizationId || organizationType === "") return null;
  return { userId, organizationId, ...(organizationType && { organizationType }) };
}

/**
 * `u:1|o:2|t:fleet` becomes `u:1|o:2`; a key that cannot be parsed gives null.
 */
export function toUserOrganizationScopeKey(key: string): string | null {
  const scope = parsePersistenceScopeKey(key);
  return scope && persistenceScopeKey(scope.userId, scope.organizationId, "");
}

export function isScopeKeyOfUser(key: string, userId: string | null | undefined): boolean {
  // Without the first check, an undefined user would match every key that cannot be parsed.
  return Boolean(userId) && parsePersistenceScopeKey(key)?.userId === userId;
}

/** Brings entries of older versions, whose keys also named the organization's type, under today's keys. */
export function migratePersistedScopeEntries<Entry>(
  entries: Record<string, Entry>,
  anonymousKey: string,
): Record<string, Entry> {
  const migrated = new Map<string, { entry: Entry; rank: number }>();
  for (const [key, entry] of Object.entries(entries)) {
    // Taken over before parsing, which would drop a key that has not the scope's form.
    if (key === anonymousKey) {
      migrated.set(key, { entry, rank: 0 });
      continue;
    }
    const scope = parsePersistenceScopeKey(key);
    if (!scope) continue;
    const rank = scope.organizationType === undefined ? 3 : scope.organizationType === "unknown" ? 1 : 2;
    const target = persistenceScopeKey(scope.userId, scope.organizationId, anonymousKey);
    // At equal rank the later entry wins, so two known types of one organization are decided by
    // their order.
    if (rank >= (migrated.get(target)?.rank ?? 0)) migrated.set(target, { entry, rank });
  }
  return Object.fromEntries([...migrated].map(([key, { entry }]) => [key, entry]));
}
