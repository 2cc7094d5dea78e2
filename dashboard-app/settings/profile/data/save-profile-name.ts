import { updateUserProfile } from "#app/session/user";
import { checkName, type NameParts, profileNameParts } from "../rules/profile-name";

/** Stores a user's name; gives it as the platform has it now, or why it was not sent. */
export async function saveProfileName(typed: NameParts, signal?: AbortSignal): Promise<ReturnType<typeof checkName>> {
  const checked = checkName(typed);
  if (!checked.ok) return checked;
  const { firstName, lastName } = checked.parts;
  const profile = await updateUserProfile({ first_name: firstName, last_name: lastName }, signal);
  const saved = profileNameParts({ first_name: profile.first_name, last_name: profile.last_name });
  return { ok: true, parts: { firstName: saved.firstName || firstName, lastName: saved.lastName || lastName } };
}
