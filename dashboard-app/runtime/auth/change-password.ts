/*
 * Checks both passwords in the page before the service is asked, and gives refusals from either
 * side the same `{ data, error }` shape.
 */
import { validatePassword } from "#sdk/auth";
import type { authClient } from "./auth-client";

const MIN_PASSWORD_LENGTH = 8;

type PasswordError = { code?: string | undefined; message?: string | undefined; status?: number };

type PasswordChange = { currentPassword: string; newPassword: string; revokeOtherSessions?: boolean };

/** Changes the password; what can be told without the service is told at once. */
export async function changePassword(
  client: Pick<typeof authClient, "changePassword">,
  { currentPassword, newPassword, revokeOtherSessions = false }: PasswordChange,
): Promise<{ data: unknown; error: PasswordError | null }> {
  // Trimmed for this test only; the password is sent as it was typed.
  if (!currentPassword.trim()) return refuse("CURRENT_PASSWORD_REQUIRED", "Enter your current password.");
  // The current password is held to the length as well: with 7 characters it is refused here,
  // without a request.
  if (currentPassword.length < MIN_PASSWORD_LENGTH) {
    return refuse("PASSWORD_TOO_SHORT", "Password must be at least 8 characters.");
  }
  const problem = validatePassword(newPassword);
  if (problem) return refuse(problem.code, problem.message);
  try {
    const { data, error } = await client.changePassword({ currentPassword, newPassword, revokeOtherSessions });
    return { data, error };
  } catch (error) {
    // A call that throws leaves neither code nor status, so callers must manage with the message
    // alone.
    return { data: null, error: { message: error instanceof Error ? error.message : String(error) } };
  }
}

const refuse = (code: string, message: string) => ({ data: null, error: { code, message } });
