import { DISPLAY_TIME_ZONE, formatZonedDateKey } from "#app/runtime";

export type FixtureLanguage = "en" | "de";

const DAY_MS = 86_400_000;

/** When and in which language the fixture is told. */
export function fixtureSetting(now: Date, language: FixtureLanguage) {
  return {
    now,
    say: (english: string, german: string) => (language === "en" ? english : german),
    /** A date so many days from today. */
    day: (offset: number) => formatZonedDateKey(new Date(now.getTime() + offset * DAY_MS), DISPLAY_TIME_ZONE),
  };
}

export type FixtureSetting = ReturnType<typeof fixtureSetting>;
