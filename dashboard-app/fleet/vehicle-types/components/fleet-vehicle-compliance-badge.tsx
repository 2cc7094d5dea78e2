/*
 * Shows a vehicle's readiness as a badge, with colour and icon looked up by state and the text
 * translated.
 */
import { CircleCheck, CircleHelp, type LucideIcon, OctagonX, TriangleAlert } from "lucide-react";
import { useTranslations } from "#ui/environment";
import { Badge, type BadgeProps, cn } from "#ui/foundation";

export type VehicleReadinessState = "ready" | "warning" | "blocked" | "unknown";

/**
 * The Record type makes the compiler ask for a look whenever a state is added.
 */
const looks: Record<VehicleReadinessState, { variant: BadgeProps["variant"]; icon: LucideIcon; className?: string }> = {
  ready: { variant: "success", icon: CircleCheck },
  warning: { variant: "warning", icon: TriangleAlert },
  blocked: { variant: "destructive", icon: OctagonX },
  unknown: { variant: "outline", icon: CircleHelp, className: "border-trovela-creme" },
};

type FleetVehicleComplianceBadgeProps = { state: VehicleReadinessState; loading?: boolean; className?: string };

/** Whether dispatch can use a vehicle. */
export function FleetVehicleComplianceBadge({ state, loading = false, className }: FleetVehicleComplianceBadgeProps) {
  const t = useTranslations("fleetManagement.vehicles.compliance");
  // A state from outside the type at run time gets the look of "unknown" instead of failing on a
  // missing icon.
  const look = looks[state] ?? looks.unknown;
  const Icon = look.icon;
  // While loading only the text changes; colour and icon still follow the state passed in.
  return (
    <Badge variant={look.variant} className={cn(look.className, className)}>
      <Icon aria-hidden="true" />
      {t(loading ? "loading" : state)}
    </Badge>
  );
}
