/*
 * Picks one of two packaged logo files and shows it at once through DashboardImage. Both paths
 * begin with a slash, which the source check accepts on either surface.
 */
import { useTranslations } from "#ui/environment";
import { cn } from "#ui/foundation";
import { DashboardImage } from "./dashboard-image";

export function Logo({ variant = "blue", className }: { variant?: "blue" | "white"; className?: string }) {
  const t = useTranslations("common");
  return (
    <DashboardImage
      src={variant === "white" ? "/logo/trovela-logo-white.svg" : "/logo/trovela-logo-blue.svg"}
      alt={t("logoAlt")}
      width={192}
      height={40}
      priority
      className={cn("h-10 w-auto max-w-48", className)}
    />
  );
}
