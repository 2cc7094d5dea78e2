import type { Row } from "./auth-tables";

export type Words = { en: string; de: string };

/** Notices and mails are written in two languages. Who has none of his own reads the German ones. */
export const languageOf = (user: Row | undefined): keyof Words => ((user?.locale ?? "de") === "de" ? "de" : "en");
