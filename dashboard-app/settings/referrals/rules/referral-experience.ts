import type { ReferralProgramExperience, ReferralStep } from "#sdk/gen/referrals/v1/referrals_pb";

export type ReferralAudience = "business" | "fleet" | "driver" | "personal";
const AUDIENCES: readonly ReferralAudience[] = ["business", "fleet", "driver", "personal"];

/** Whom a programme is for; nothing when it is for several or for none that we know. */
export function referralAudience({
  inviteeOrgTypes,
}: Pick<ReferralProgramExperience, "inviteeOrgTypes">): ReferralAudience | undefined {
  const known = AUDIENCES.filter((kind) => inviteeOrgTypes.includes(kind));
  return known.length === 1 ? known[0] : undefined;
}

const normalLocale = (locale: string) => locale.trim().replace("_", "-").toLowerCase();
const languageOf = (locale: string) => normalLocale(locale).split("-")[0] ?? "";

/** The entry for a locale, else the first one in its language. */
const inLocale = <Entry extends { locale: string }>(entries: readonly Entry[], locale: string): Entry | undefined =>
  entries.find((entry) => normalLocale(entry.locale) === normalLocale(locale)) ??
  entries.find((entry) => languageOf(entry.locale) === languageOf(locale));

export type ReferralTexts = {
  title: string;
  description: string;
  shareMessageTemplate: string;
  termsUrl: string;
  steps: ReferralStep[];
};

/** What a programme says in the user's language; what that lacks, in its own. */
export function localizeReferralExperience(experience: ReferralProgramExperience, locale: string): ReferralTexts {
  const localized = inLocale(experience.localizations, locale);
  const text = (key: "title" | "description" | "shareMessageTemplate" | "termsUrl") =>
    localized?.[key].trim() || experience[key].trim();
  const filled = (steps: readonly ReferralStep[] = []) =>
    steps.filter(({ title, description }) => title.trim() && description.trim());
  const steps = filled(localized?.steps);
  return {
    title: text("title"),
    description: text("description"),
    shareMessageTemplate: text("shareMessageTemplate"),
    termsUrl: text("termsUrl"),
    steps: steps.length > 0 ? steps : filled(experience.steps),
  };
}

/** The words on the invite button, if the programme has its own. */
export function referralInviteLabel(
  { inviteCtaLabels }: Pick<ReferralProgramExperience, "inviteCtaLabels">,
  locale: string,
): string | undefined {
  const named = (wanted: string) => inviteCtaLabels.find((label) => normalLocale(label.locale) === wanted)?.text;
  return named(normalLocale(locale)) || named(languageOf(locale)) || named("en") || undefined;
}

/** Puts amount, code and link into a programme's invitation. */
export const fillShareTemplate = (template: string, values: Record<"amount" | "code" | "link", string>): string =>
  template.replace(/\{\{?\s*(amount|code|link)\s*\}?\}/g, (_, name: keyof typeof values) => values[name]);

/** Terms stand on a public page; whatever else an address may be, it is not opened. */
export const isTermsUrl = (url: string): boolean => URL.canParse(url) && new URL(url).protocol === "https:";
