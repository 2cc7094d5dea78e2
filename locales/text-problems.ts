import { type MessageArgument, readArguments } from "./read-message";

const CYRILLIC = /\p{Script=Cyrillic}/u;

/** Characters that never belong into the texts of a language. */
const STRANGE_MARKS: Record<string, RegExp> = {
  bs: CYRILLIC,
  // German closes a quotation with the mark that opens an English one.
  de: /”/,
  hr: CYRILLIC,
  // Romanian letters have a comma below, not a cedilla.
  ro: /[şţŞŢ]/,
  "sr-Latn": CYRILLIC,
};

/** Names, codes and units, and words that German shares with English. */
const SHARED_WORDS = new Set(
  `
    account accounts admin administrator american apple baden-württemberg barcode beige berlin board
    brandenburg bremen browser business chat chats check-in compliance dashboard details deutsch diesel digital
    discover docuware domain dortmund driver düsseldorf english epal essen express extra extras format german gmbh
    google haftungsbeschränkt hamburg hotline hybrid iban klarna leitweg-id link live logo manager marketplace
    mastercard microsoft name navigation newsletter offline okay online optional orange partner passkeys paypal person
    place plugin port push region rhein-ruhr route saarland sack samsung scan schleswig-holstein server shopify
    shopware slot snowflake station status support system tabs team text tour transport trovela türkçe upgrade version
    visa wallet webhook website whatsapp woocommerce workspace workspaces xrechnung zoom
  `
    .trim()
    .split(/\s+/),
);

const withoutArguments = (text: string) => text.replace(/\{\{?[^{}]*\}?\}/g, " ");

/** Whether a text still stands there in English. */
export function isUntranslated(text: string, english: string): boolean {
  if (text !== english || /[{,]\s*(?:plural|select)\s*,/.test(text)) return false;
  const words = withoutArguments(text).match(/[\p{L}\d]+(?:-[\p{L}\d]+)*/gu) ?? [];
  return (
    !text.includes("@") &&
    words.some((word) => word.length > 3 && !/\d/.test(word) && !SHARED_WORDS.has(word.toLowerCase()))
  );
}

// A plain count in one language may need a plural in another.
const groupOf = ({ kind }: MessageArgument) => (kind === "tag" || kind === "select" ? kind : "value");

function argumentProblems(own: Map<string, MessageArgument>, english: Map<string, MessageArgument>): string[] {
  const names = new Set([...own.keys(), ...english.keys()]);
  return [...names].flatMap((name) => {
    const [mine, model] = [own.get(name), english.get(name)];
    if (!mine) return [`lacks {${name}}`];
    if (!model) return [`{${name}} is not in the English text`];
    if (groupOf(mine) !== groupOf(model)) return [`{${name}} is a ${mine.kind}, in English a ${model.kind}`];
    const strange = mine.kind === "select" ? mine.branches.filter((branch) => !model.branches.includes(branch)) : [];
    return strange.map((branch) => `{${name}} knows ${branch}, English does not`);
  });
}

function pluralProblems(locale: string, own: Map<string, MessageArgument>, english: Map<string, MessageArgument>) {
  const rules = new Intl.PluralRules(locale);
  const categories = rules.resolvedOptions().pluralCategories;
  const isOnlyOne = rules.select(21) !== "one";
  return [...own].flatMap(([name, { kind, branches }]) => {
    if (kind !== "plural") return [];
    const isServed = (category: string) =>
      branches.includes(category) ||
      (category === "one" && isOnlyOne && branches.includes("=1")) ||
      // Arabic and Latvian have a form for none that their texts need not use.
      (category === "zero" && ["ar", "lv"].includes(locale));
    const missing = categories.filter((category) => !isServed(category));
    const strange = branches.filter(
      (branch) => !/^=\d+$/.test(branch) && !categories.some((known) => known === branch),
    );
    const model = english.get(name);
    const wantsNone = model?.kind === "plural" ? model.branches.includes("=0") : branches.includes("=0");
    return [
      ...missing.map((branch) => `{${name}} lacks the branch ${branch}`),
      ...strange.map((branch) => `{${name}} has the branch ${branch}, which ${locale} has no use for`),
      ...(wantsNone === branches.includes("=0") ? [] : [`{${name}} treats =0 unlike the English text`]),
    ];
  });
}

/** What is wrong with a text of a language, measured by the English one. */
export function textProblems(locale: string, text: string, english: string): string[] {
  const problems: string[] = [];
  if (text.trim() === "" && english.trim() !== "") problems.push("is empty");
  if (/[\u00a0\u2007\u202f]/.test(text)) problems.push("holds a space that does not break");
  const strangeMark = STRANGE_MARKS[locale]?.exec(text);
  if (strangeMark) problems.push(`holds ${strangeMark[0]}`);
  try {
    const own = readArguments(text);
    const model = readArguments(english);
    problems.push(...argumentProblems(own, model), ...pluralProblems(locale, own, model));
  } catch (error) {
    problems.push(error instanceof Error ? error.message : String(error));
  }
  return problems;
}
