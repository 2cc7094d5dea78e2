import { laidOver } from "#app/runtime/records";
import { getUserProfile, useUserProfileChange } from "#app/session/user";
import { checkName, type NameParts, profileNameParts } from "../rules/profile-name";

/** Stores a user's name; gives it as the platform has it now, or why it was not sent. `known` is what he began with. */
export function useSaveProfileName(): (known: NameParts, typed: NameParts) => Promise<ReturnType<typeof checkName>> {
  const { mutateAsync: save } = useUserProfileChange();
  return async (known, typed) => {
    const checked = checkName(typed);
    if (!checked.ok) return checked;
    // The platform takes both parts at once, and another window may have changed the other one.
    const { firstName, lastName } = laidOver(known, checked.parts, profileNameParts(await getUserProfile()));
    const profile = await save({ first_name: firstName, last_name: lastName });
    const saved = profileNameParts({ first_name: profile.first_name, last_name: profile.last_name });
    return { ok: true, parts: { firstName: saved.firstName || firstName, lastName: saved.lastName || lastName } };
  };
}
