import type { useTranslations } from "#ui/environment";

export type TenderTextKey = Parameters<ReturnType<typeof useTranslations<"tenders">>>[0];

/** A text of the catalog `tenders` that a rule has chosen; the screen writes it out. */
export type TenderText = { key: TenderTextKey; values?: Record<string, string | number> };
