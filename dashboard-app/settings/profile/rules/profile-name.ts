/**
 * Turns a stored profile into a first and a last name for the form, and checks typed names before
 * they are stored. Both ways share one normalization, which trims, makes each run of white space a
 * single blank and turns anything but a string into "".
 */
export type NameParts = { firstName: string; lastName: string };

type ProfileRecord = { first_name?: unknown; last_name?: unknown; name?: unknown; email?: unknown };

export const MAX_NAME_LENGTH = 80;

const normalized = (value: unknown): string => (typeof value === "string" ? value.trim().replace(/\s+/g, " ") : "");

/** What a user has as a name, in two fields; nothing where the platform only made one up. */
export function profileNameParts(profile: ProfileRecord | null | undefined, fallbackEmail = ""): NameParts {
  if (!profile) return { firstName: "", lastName: "" };
  const parts = { firstName: normalized(profile.first_name), lastName: normalized(profile.last_name) };
  // One stored part is enough; the full name is not used to fill in the other.
  if (parts.firstName || parts.lastName) return parts;
  const name = normalized(profile.name);
  if (isPlaceholder(name, normalized(profile.email) || fallbackEmail.trim())) return parts;
  // The first word becomes the first name and all others the last name: "Anna van Dijk" gives
  // "Anna" and "van Dijk".
  const [firstName = "", ...others] = name.split(" ");
  return { firstName, lastName: others.join(" ") };
}

function isPlaceholder(name: string, email: string): boolean {
  const lower = name.toLowerCase();
  // Seven digits or more, with nothing but phone punctuation around them: "+49 171 3920" has nine
  // and counts, "12-34" does not.
  const isPhoneNumber = /^[+\d ().-]+$/.test(name) && name.replace(/\D/g, "").length >= 7;
  const [localPart] = email.toLowerCase().split("@");
  return ["", "trovela user", localPart].includes(lower) || name.includes("@") || isPhoneNumber;
}

/** A name as it is stored, or why it cannot be. */
export function checkName(
  typed: NameParts,
): { ok: true; parts: NameParts } | { ok: false; reason: "missing" | "too_long" } {
  const parts = { firstName: normalized(typed.firstName), lastName: normalized(typed.lastName) };
  const values = Object.values(parts);
  if (values.includes("")) return { ok: false, reason: "missing" };
  // Measured after normalization, so surplus blanks do not count towards the 80.
  if (values.some((value) => value.length > MAX_NAME_LENGTH)) return { ok: false, reason: "too_long" };
  return { ok: true, parts };
}
