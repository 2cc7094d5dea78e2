/*
 * Reads the organization and user ids that notice requests carry from the current session.
 */
import { authClient, isRecord, trimmedText } from "#app/runtime";

export type NotificationScope = { organizationId: string; userId: string };

/** For whom notices are asked: the signed-in user in the open organization. */
export async function currentNotificationScope(): Promise<NotificationScope> {
  const answer: unknown = (await authClient.getSession()).data;
  if (!isRecord(answer)) return { organizationId: "", userId: "" };
  // The session may be nested under `session` or be the answer itself, whereas the user id is read
  // only from `user`.
  const session = isRecord(answer.session) ? answer.session : answer;
  const user = isRecord(answer.user) ? answer.user : undefined;
  return { organizationId: trimmedText(session.activeOrganizationId), userId: trimmedText(user?.id) };
}
