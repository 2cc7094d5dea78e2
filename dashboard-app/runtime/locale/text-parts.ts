import type { Catalog, Locale } from "#sdk/locale";
import { loadSurfaceCatalog } from "./load-catalog";

// In built pages, `renderer/compile-texts.ts` puts finished files in place of these.

/** All texts of the dashboard in one language. */
export const loadAllTexts = (locale: Locale): Promise<Catalog> => loadSurfaceCatalog("dashboard", locale);

/** Those of the first screens, or more. */
export const loadFirstTexts: (locale: Locale) => Promise<Catalog> = loadAllTexts;

/** The namespaces that `loadFirstTexts` brings whole. */
export const FIRST_TEXTS: readonly string[] = [];
