/*
 * Sends texts through compileText and then formatText, the way they go from build to page, and
 * compares what is shown. The rows cover plain texts, both placeholder styles, plural and select
 * forms, tags and right-to-left texts.
 */
import { expect, it } from "vitest";
import { compileText } from "./compile-texts";
import formatText from "./format-compiled-text";

/**
 * The locale is German for the Arabic rows too, and it is why 1200 shows as 1.200.
 */
const options = {
  locale: "de",
  cache: {},
  formatters: {
    getNumberFormat: (...use: ConstructorParameters<typeof Intl.NumberFormat>) => new Intl.NumberFormat(...use),
    getPluralRules: (...use: ConstructorParameters<typeof Intl.PluralRules>) => new Intl.PluralRules(...use),
  },
} as unknown as Parameters<typeof formatText>[3];

it.each([
  ["Übernehmen", {}, "Übernehmen"],
  ["Hallo {{ name }}, {name}!", { name: "Jana" }, "Hallo Jana, Jana!"],
  ["{count, plural, =0 {Keine Tour} one {# Tour} other {# Touren}}", { count: 1200 }, "1.200 Touren"],
  ["{count, plural, =0 {Keine Tour} one {# Tour} other {# Touren}}", { count: 0 }, "Keine Tour"],
  ["{kind, select, pickup {Abholung} other {Halt}} für {name}", { kind: "delivery", name: "Jana" }, "Halt für Jana"],
  ["طلب #{id} من {name}", { id: "8317E0", name: "Jana" }, "طلب \u2068#8317E0\u2069 من \u2068Jana\u2069"],
  ["تم {done}/{total}", { done: 3, total: 12 }, "تم \u20683/12\u2069"],
  ["XL · 120 × 80 سم", {}, "\u200fXL\u200f · 120 × 80 سم"],
  ["{count, plural, other {# من {name}}}", { count: 2, name: "Jana" }, "\u200f2 من \u2068Jana\u2069"],
  ["PDF <link>{name} هنا</link>", { link: String, name: "A" }, "\u200fPDF \u2068A\u2069 هنا"],
  ["Mehr <link>hier</link>.", { link: (text: unknown) => `[${text}]` }, "Mehr [hier]."],
])("shows %j with %o as %j", (text, values, shown) => {
  expect(formatText("key", compileText(text), values, options)).toBe(shown);
});
