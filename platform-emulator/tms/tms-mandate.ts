/**
 * Holds the wording that a payer accepts for a SEPA direct debit, in German and English.
 * mandateText returns it with its locale and one version for both languages, so a change to either
 * text needs a new version if the version is to identify what was agreed.
 */
const TEXTS = {
  de: `Ich ermächtige die Trovela GmbH, Zahlungen von meinem Konto mittels Lastschrift einzuziehen. Zugleich weise ich mein Kreditinstitut an, die von der Trovela GmbH auf mein Konto gezogenen Lastschriften einzulösen.

Ich kann innerhalb von acht Wochen, beginnend mit dem Belastungsdatum, die Erstattung des belasteten Betrages verlangen. Es gelten dabei die mit meinem Kreditinstitut vereinbarten Bedingungen.`,
  en: `I authorise Trovela GmbH to send instructions to my bank to debit my account, and my bank to debit my account in accordance with the instructions from Trovela GmbH.

I am entitled to a refund from my bank under the terms and conditions of my agreement with my bank. A refund must be claimed within eight weeks starting from the date on which my account was debited.`,
};

/** What a fleet agrees to when it gives a SEPA mandate. */
export const mandateText = (locale: keyof typeof TEXTS) => ({ version: "2026-01", locale, text: TEXTS[locale] });
