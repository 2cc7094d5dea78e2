import { loadSurfaceCatalog } from "#app/runtime";
import type { Catalog, Locale } from "#sdk/locale";

const catalogs = new Map<Locale, Promise<Catalog>>();

/** All texts of the dashboard in one language, merged once. */
export function loadDashboardCatalog(locale: Locale): Promise<Catalog> {
  const known = catalogs.get(locale);
  if (known) return known;
  const loading = loadSurfaceCatalog("dashboard", locale);
  catalogs.set(locale, loading);
  loading.catch(() => catalogs.delete(locale));
  return loading;
}
