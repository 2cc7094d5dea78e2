import type { Row } from "./auth-tables";

export type Words = { en: string; de: string };

/** Notices and mails are written in two languages. Whoever has never signed in is one of the people of the seed, who read German. */
export const languageOf = (user: Row | undefined): keyof Words => ((user?.locale ?? "de") === "de" ? "de" : "en");
