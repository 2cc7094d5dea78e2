import { type DriverReport, resolveDriverPresence } from "#app/fleet/driver-presence";
import { useTranslations } from "#ui/environment";
import { cn } from "#ui/foundation";
import { DriverAvatar } from "./driver-avatar";

/** Who drives an order, as far as a list knows him. */
export type DriverDisplay = DriverReport & {
  /** Nothing while nobody drives it. */
  driverId: string | null;
  name?: string | undefined;
  photoUrl?: string | undefined;
  /** Whether a name or a picture is known. */
  hasDisplayData: boolean;
};

/** The driver in a row of a list. */
export function DriverCell({ display, size = "md" }: { display: DriverDisplay; size?: "md" | "sm" }) {
  const t = useTranslations("ordersList");
  const { driverId, name, photoUrl, hasDisplayData, status } = display;
  if (!driverId) return <span className="text-trovela-grey">{t("driver.unassigned")}</span>;
  const label = name?.trim() || t(hasDisplayData ? "columns.driver" : "driver.platform");
  return (
    <span
      className={cn("flex min-w-0 items-center gap-2", !hasDisplayData && "text-trovela-grey")}
      title={hasDisplayData ? label : driverId}
    >
      <DriverAvatar
        name={label}
        photoUrl={photoUrl}
        presence={status ? resolveDriverPresence(display) : undefined}
        alt=""
        size={size}
        className={cn(!hasDisplayData && "opacity-60")}
      />
      <span className="truncate">{label}</span>
    </span>
  );
}
