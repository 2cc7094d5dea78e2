import type { OrganizationType } from "#auth-config";

const MAX_NAME_LENGTH = 60;
const letters: Record<string, string> = { ä: "ae", ö: "oe", ü: "ue", ß: "ss", æ: "ae", ø: "o", ł: "l" };

/** An organization's name for addresses. Two may be called alike, so each ends in letters of its own. */
export function buildOrganizationSlug(
  { type, name }: { type: OrganizationType; name: string },
  ending = crypto.randomUUID().slice(0, 8),
): string {
  const spelled = name
    .toLowerCase()
    .replace(/[äöüßæøł]/g, (letter) => letters[letter] ?? letter)
    .normalize("NFKD")
    .replace(/\p{M}/gu, "");
  const words = spelled.slice(0, MAX_NAME_LENGTH).split(/[^a-z\d]+/);
  return [type, ...words, ending].filter(Boolean).join("-");
}
