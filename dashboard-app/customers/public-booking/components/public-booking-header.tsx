/*
 * Draws the sticky bar at the top of the page, with the platform's logo followed by the fleet's
 * logo or, failing that, its name.
 */
import { useTranslations } from "#ui/environment";
import { DashboardImage, SafeImage } from "#ui/media";

/**
 * An empty `logoUrl` means there is no logo; the name is then written out and cut off if it is too
 * long. With a logo, the name serves as its alternative text.
 */
type PublicBookingHeaderProps = { fleetName: string; logoUrl: string };

/** Whose page it is. */
export function PublicBookingHeader({ fleetName, logoUrl }: PublicBookingHeaderProps) {
  const t = useTranslations("common");
  return (
    <header className="sticky top-0 z-20 flex h-16 items-center gap-4 border-trovela-creme-dark border-b bg-white px-4 sm:px-8">
      <DashboardImage src="/logo/trovela-logo-blue.svg" alt={t("logoAlt")} width={115} height={24} priority />
      <span aria-hidden="true" className="h-6 w-px bg-trovela-creme-dark" />
      {logoUrl ? (
        <SafeImage src={logoUrl} alt={fleetName} className="max-h-8 w-auto max-w-35" />
      ) : (
        <span className="min-w-0 truncate font-semibold">{fleetName}</span>
      )}
    </header>
  );
}
