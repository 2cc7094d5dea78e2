import { clearSessionDrafts, isScopeKeyOfUser } from "#app/runtime";

/** Forgets begun orders on this computer, but those of the users named. */
export async function clearOrderStores({ keepUserIds = [] }: { keepUserIds?: readonly string[] } = {}): Promise<void> {
  const kept = keepUserIds.filter(Boolean);
  await clearSessionDrafts((key) => kept.some((userId) => key === userId || isScopeKeyOfUser(key, userId)));
}
