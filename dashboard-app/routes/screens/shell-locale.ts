import { resolveDocumentLocale } from "#app/runtime";
import { assertLocale, isSupportedLocale, type Locale } from "#sdk/locale";

/** The language before any page is open, and when none can be. */
export function resolveShellLocale(preferred?: string): Locale {
  const pathLocale = globalThis.location?.pathname.split("/")[1];
  if (isSupportedLocale(pathLocale)) return pathLocale;
  return isSupportedLocale(preferred) ? preferred : assertLocale(resolveDocumentLocale());
}
