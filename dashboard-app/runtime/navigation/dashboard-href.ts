import { DEFAULT_LOCALE, isSupportedLocale, type Locale, SUPPORTED_LOCALES } from "#sdk/locale";
import { PLACEHOLDER_ORIGIN } from "./internal-href";

const NAVIGATION_PROTOCOLS = ["http:", "https:", "mailto:", "sms:", "tel:"];

// A longer code wins over a shorter one that it begins with.
const localesByLength = SUPPORTED_LOCALES.toSorted((left, right) => right.length - left.length);

/** Whether an address leads out of the dashboard: it names a scheme or a host. */
export function isExternalHref(href: string): boolean {
  return href.startsWith("//") || /^[a-z][a-z\d+.-]*:/i.test(href);
}

/** "/orders" of "/de/orders". */
export function stripLocalePrefix(path: string): string {
  const locale = localesByLength.find((code) => path === `/${code}` || path.startsWith(`/${code}/`));
  return (locale ? path.slice(locale.length + 1) : path) || "/";
}

/** The language that an address speaks. */
export function localeOfPath(path: string): Locale {
  const first = path.split("/")[1];
  return isSupportedLocale(first) ? first : DEFAULT_LOCALE;
}

export function normalizePath(path: string): string {
  const absolute = path.startsWith("/") ? path : `/${path}`;
  return absolute.length > 1 && absolute.endsWith("/") ? absolute.slice(0, -1) : absolute;
}

/** The whole address for what a screen writes: with its language, and never to a place that no link may open. */
export function resolveDashboardHref(currentHref: string, href: string, explicitLocale?: string): string {
  if (isExternalHref(href)) {
    const scheme = href.slice(0, href.indexOf(":") + 1).toLowerCase();
    if (!href.startsWith("//") && !NAVIGATION_PROTOCOLS.includes(scheme)) {
      throw new Error(`Unsupported dashboard navigation protocol "${scheme}"`);
    }
    return href;
  }
  if (explicitLocale !== undefined && !isSupportedLocale(explicitLocale)) {
    throw new Error(`Unsupported dashboard locale "${explicitLocale}"`);
  }
  const current = new URL(currentHref, PLACEHOLDER_ORIGIN);
  const locale = explicitLocale ?? localeOfPath(current.pathname);
  if (href.startsWith("?")) return withLocale(normalizePath(current.pathname), locale) + href;
  if (href.startsWith("#")) return withLocale(normalizePath(current.pathname), locale) + current.search + href;
  const target = new URL(href, current);
  const path = normalizePath(target.pathname);
  const localized = explicitLocale ? withLocale(stripLocalePrefix(path), locale) : withLocale(path, locale);
  return localized + target.search + target.hash;
}

/** The path with a language; one that it already has stays. */
function withLocale(path: string, locale: Locale): string {
  if (isSupportedLocale(path.split("/")[1])) return path;
  return path === "/" ? `/${locale}` : `/${locale}${path}`;
}
