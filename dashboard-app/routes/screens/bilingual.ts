/** For the few texts that must show when the catalogs cannot: English for English pages, German for all others. */
export const bilingual = <Text>(texts: { en: Text; de: Text }, locale: string): Text =>
  locale === "en" ? texts.en : texts.de;
