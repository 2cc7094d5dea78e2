/*
 * Lists the platform's public legal and contact pages as one settings section. Each entry pairs a
 * message key with a path, and the link is built from that path and the reader's current locale.
 * The links open in a new tab, so the settings stay where they are.
 */
import { buildPublicSiteUrl, DashboardLink } from "#app/runtime";
import { FleetTabHeader } from "#app/runtime/records";
import { useLocale, useTranslations } from "#ui/environment";

/**
 * The first value serves as React key and as message key under `settingsPage.termsSection`, so a
 * new page needs its translation there as well. `as const` keeps the keys literal, which a plain
 * string array would lose.
 */
const PAGES = [
  ["privacyPolicy", "/privacy-policy"],
  ["termsOfService", "/terms-of-service"],
  ["cookiePolicy", "/cookie-policy"],
  ["impressum", "/impressum"],
  ["contact", "/contact"],
] as const;

/** What the platform has in writing, on its public web site. */
export function TermsSection() {
  const t = useTranslations("settingsPage.termsSection");
  const locale = useLocale();
  return (
    <section>
      <FleetTabHeader title={t("title")} description={t("description")} />
      <ul className="overflow-hidden rounded-2xl bg-white shadow-xs [&>*+*]:border-trovela-creme [&>*+*]:border-t">
        {PAGES.map(([key, path]) => (
          <li key={key}>
            <DashboardLink
              href={buildPublicSiteUrl(locale, path)}
              target="_blank"
              rel="noopener noreferrer"
              className="flex min-h-14 items-center justify-between px-6 font-medium text-sm outline-none hover:bg-trovela-creme/40 focus-visible:ring-2 focus-visible:ring-trovela-blue focus-visible:ring-inset"
            >
              {t(key)}
              <span aria-hidden="true">↗</span>
            </DashboardLink>
          </li>
        ))}
      </ul>
    </section>
  );
}
