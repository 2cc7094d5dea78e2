/*
 * Checks which source of a language wins, from the address down to English, and how tags and
 * cookies are read. The table hands plain source objects to `resolveLocaleWithCookie`, while the
 * page cases stub the browser's globals and take the stubs away after each test.
 */
import { afterEach, describe, expect, it, vi } from "vitest";
import { getSupportedLocales } from "#sdk/locale";
import {
  primaryLanguageOf,
  readLocaleCookie,
  resolveBrowserLocale,
  resolveDocumentLocale,
  resolveLocaleWithCookie,
  setLocaleHeaders,
} from "./resolve-locale";

const supportedLocales = getSupportedLocales();

// "/xx/" names no supported locale, so the search goes on to the browser, where "fr" is passed
// over for "tr-TR". "%E0%A4%A" can't be decoded and must fall through instead of throwing.
it.each([
  ["the address", { pathname: "/de/fleet/orders?x#y", navigatorLanguages: ["tr"], cookieLocale: "pl" }, "de"],
  ["the browser, when the address names none", { pathname: "/xx/", navigatorLanguages: ["fr", "tr-TR"] }, "tr"],
  ["the browser, when the address is broken", { pathname: "/%E0%A4%A", navigatorLanguage: "et" }, "et"],
  ["an earlier choice before the page", { cookieLocale: "pl", htmlLang: "de" }, "pl"],
  ["the page's language", { htmlLang: "sr-RS", navigatorLanguages: ["de"] }, "sr-Latn"],
  ["the fallback, supported or not", { fallback: "fr-CA" }, "fr"],
  ["English", {}, "en"],
])("the dashboard speaks the language of %s", (_name, sources, locale) => {
  expect(resolveLocaleWithCookie({ ...sources, supportedLocales })).toBe(locale);
});

it("reads tags and cookies", () => {
  expect(["de-DE,de;q=0.9", " pt_BR ", ";", undefined].map(primaryLanguageOf)).toEqual(["de", "pt", null, null]);
  // The nameless "=x" is skipped, "%2D" becomes a hyphen, and the first cookie of the name wins
  // over the later "de".
  expect(readLocaleCookie("a=1; =x; NEXT_LOCALE=sr%2DLatn ; NEXT_LOCALE=de")).toBe("sr-Latn");
  expect(["NEXT_LOCALE=", "XNEXT_LOCALE=de", null].map((text) => readLocaleCookie(text))).toEqual([null, null, null]);
});

describe("in a page", () => {
  afterEach(() => vi.unstubAllGlobals());

  it("takes what document and browser say", () => {
    vi.stubGlobal("location", { pathname: "/" });
    vi.stubGlobal("navigator", { languages: ["tr"], language: "tr" });
    // The document's answer is the cookie's "lv"; the browser's answer ignores cookies, and the
    // empty `lang` matches nothing, which leaves "tr".
    vi.stubGlobal("document", { cookie: "NEXT_LOCALE=lv", documentElement: { lang: "" } });
    expect(resolveDocumentLocale()).toBe("lv");
    expect(resolveBrowserLocale()).toBe("tr");
    expect(resolveBrowserLocale({ sources: { pathname: "/de" } })).toBe("de");
  });
});

it("adds to a request only the headers it lacks", () => {
  const headers = new Headers({ "X-Locale": "pl" });
  setLocaleHeaders(headers, "de");
  expect([headers.get("X-Locale"), headers.get("Accept-Language")]).toEqual(["pl", "de"]);
});
