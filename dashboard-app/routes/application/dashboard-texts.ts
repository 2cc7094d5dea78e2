import { type DashboardTexts, loadGrowingTexts, loadWholeTexts } from "#app/runtime";
import type { Locale } from "#sdk/locale";

/** Pages that often open first, and say little. */
const FIRST_PAGES = /^\/[^/]+\/(fleet\/(orders|dispatch)|sign-in)\/?$/;

const known = new Map<Locale, Promise<DashboardTexts>>();

/** What the dashboard says in one language. Only a start on one of the first pages does not wait for all of it. */
export function loadDashboardTexts(locale: Locale, pathname = ""): Promise<DashboardTexts> {
  const texts = known.get(locale);
  if (texts) return texts;
  const isFirst = known.size === 0 && FIRST_PAGES.test(pathname);
  const loading = isFirst ? loadGrowingTexts(locale) : loadWholeTexts(locale);
  known.set(locale, loading);
  loading.catch(() => known.delete(locale));
  return loading;
}
