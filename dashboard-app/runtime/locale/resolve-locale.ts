/*
 * Picks the language to speak by trying sources in a fixed order and keeping the first that fits a
 * supported locale. Tags are compared by primary language alone, and a source without a match
 * yields null, so that the `??` chains move on to the next. `resolveLocaleWithCookie` puts the
 * cookie between address and page and leaves the rest to `resolveLocale`; the document and browser
 * variants fill the sources from globals.
 */
import { DEFAULT_LOCALE, getSupportedLocales } from "#sdk/locale";

const LOCALE_COOKIE = "NEXT_LOCALE";

export type LocaleSources = {
  pathname?: string | null;
  cookieLocale?: string | null;
  htmlLang?: string | null;
  navigatorLanguages?: readonly string[];
  navigatorLanguage?: string | null;
  supportedLocales: readonly string[];
  fallback?: string;
};

/** "de" of "de-AT,en;q=0.9". */
export function primaryLanguageOf(tag: string | null | undefined): string | null {
  const [first = ""] = (tag ?? "").trim().split(/[,;]/);
  const [language = ""] = first.trim().toLowerCase().split(/[-_]/);
  // An empty tag, or one like ";", ends as an empty string here, which `||` turns into null where
  // `??` would keep it.
  return language.trim() || null;
}

/** The first supported locale in a tag's language: "sr-Latn" for "sr-RS". */
export function matchSupportedLocale(
  tag: string | null | undefined,
  supportedLocales: readonly string[],
): string | null {
  const language = primaryLanguageOf(tag);
  // Both sides are cut to their primary language, so "sr-RS" and "sr-Latn" meet at "sr". When two
  // supported locales share a language, the earlier in the list wins.
  return (language && supportedLocales.find((locale) => primaryLanguageOf(locale) === language)) ?? null;
}

function decoded(text: string): string {
  try {
    // Malformed escapes such as "%E0%A4%A" make `decodeURIComponent` throw; the raw text is then
    // used, so that a broken address or cookie doesn't stop the search.
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}

export function localeFromPath(
  pathname: string | null | undefined,
  supportedLocales: readonly string[],
): string | null {
  const [path = ""] = (pathname ?? "").split(/[#?]/);
  // The leading slash gives an empty first piece, which `find(Boolean)` skips: "/de/fleet" gives
  // "de". Later segments are not looked at.
  const segment = path.split("/").find(Boolean);
  return segment ? matchSupportedLocale(decoded(segment), supportedLocales) : null;
}

/** The language to speak: the address says it first, then the page, then the browser. */
export function resolveLocale(sources: LocaleSources): string {
  const { pathname, htmlLang, navigatorLanguages = [], navigatorLanguage, supportedLocales } = sources;
  const fallback = sources.fallback ?? DEFAULT_LOCALE;
  const match = (tag: string | null | undefined) => matchSupportedLocale(tag, supportedLocales);
  // The browser's languages are tried in their own order, past unsupported ones. A fallback
  // without a match is still used by its primary language, so "fr-CA" gives "fr"; `DEFAULT_LOCALE`
  // comes last, for a fallback that holds no language, such as an empty string.
  return (
    localeFromPath(pathname, supportedLocales) ??
    match(htmlLang) ??
    navigatorLanguages.map(match).find((locale) => locale !== null) ??
    match(navigatorLanguage) ??
    match(fallback) ??
    primaryLanguageOf(fallback) ??
    DEFAULT_LOCALE
  );
}

/** The same, where a choice that the user has made before counts more than page and browser. */
export function resolveLocaleWithCookie(sources: LocaleSources): string {
  const { pathname, cookieLocale, supportedLocales } = sources;
  return (
    localeFromPath(pathname, supportedLocales) ??
    matchSupportedLocale(cookieLocale, supportedLocales) ??
    resolveLocale({ ...sources, pathname: undefined })
  );
}

export function readLocaleCookie(cookieText: string | null | undefined, cookieName = LOCALE_COOKIE): string | null {
  for (const part of (cookieText ?? "").split(";")) {
    const equals = part.indexOf("=");
    // Skips parts without an equals sign (-1) and without a name (0). The whole name must match,
    // so "XNEXT_LOCALE" doesn't count.
    if (equals < 1 || part.slice(0, equals).trim() !== cookieName) continue;
    const value = part.slice(equals + 1).trim();
    // An empty value ends the search with null, even if the same name comes again later.
    return value ? decoded(value) : null;
  }
  return null;
}

type BrowserSources = Omit<LocaleSources, "supportedLocales" | "fallback">;

function browserSources(): BrowserSources {
  return {
    pathname: globalThis.location?.pathname,
    htmlLang: globalThis.document?.documentElement?.lang,
    navigatorLanguages: globalThis.navigator?.languages,
    navigatorLanguage: globalThis.navigator?.language,
  };
}

type LocaleChoice = { supportedLocales?: readonly string[]; fallback?: string };

/** The language of the page that is open. */
export function resolveDocumentLocale(options: LocaleChoice & { cookieName?: string } = {}): string {
  const { supportedLocales = getSupportedLocales(), fallback = DEFAULT_LOCALE, cookieName } = options;
  // Outside a page the fallback is returned as given, without being matched against the supported
  // locales.
  if (!globalThis.location || !globalThis.document || !globalThis.navigator) return fallback;
  const cookieLocale = readLocaleCookie(document.cookie, cookieName);
  return resolveLocaleWithCookie({ ...browserSources(), cookieLocale, supportedLocales, fallback });
}

export function resolveBrowserLocale(options: LocaleChoice & { sources?: BrowserSources } = {}): string {
  const { supportedLocales = getSupportedLocales(), sources, fallback } = options;
  // Given sources replace the page's own key by key, and a key set to undefined replaces too. The
  // cookie plays no part, since `resolveLocale` doesn't read it.
  return resolveLocale({ ...browserSources(), ...sources, supportedLocales, fallback });
}

/** Says in a request which language its answer shall speak, unless the request says so itself. */
export function setLocaleHeaders(headers: Headers, locale: string): void {
  for (const name of ["X-Locale", "Accept-Language"]) if (!headers.has(name)) headers.set(name, locale);
}

export function setAcceptLanguage(headers: Headers, options?: Parameters<typeof resolveBrowserLocale>[0]): void {
  // `get` treats an empty header as missing and fills it, whereas `setLocaleHeaders` asks with
  // `has` and would keep it.
  if (!headers.get("Accept-Language")) headers.set("Accept-Language", resolveBrowserLocale(options));
}
