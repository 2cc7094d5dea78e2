import { Radio } from "@base-ui/react/radio";
import { Truck, UserRound } from "lucide-react";
import { useTranslations } from "#ui/environment";
import { RadioGroup } from "#ui/fields";
import { SafeImage } from "#ui/media";

type AssignmentMode = "fleet" | "external";

type InternalAssignmentModeToggleProps = {
  value: AssignmentMode;
  onChange: (mode: AssignmentMode) => void;
  fleetName: string;
  fleetLogoUrl?: string | null | undefined;
};

const option = [
  "flex min-h-12 cursor-pointer items-center gap-2 rounded-lg border border-trovela-creme-dark px-3 font-medium text-sm",
  "outline-none focus-visible:ring-2 focus-visible:ring-trovela-blue",
  "data-checked:border-trovela-navy data-checked:bg-trovela-surface data-checked:ring-1 data-checked:ring-trovela-navy",
].join(" ");

/** Whether the fleet drives an order itself or somebody outside does. */
export function InternalAssignmentModeToggle({
  value,
  onChange,
  fleetName,
  fleetLogoUrl,
}: InternalAssignmentModeToggleProps) {
  const t = useTranslations("dashboardPlaceOrder");
  return (
    <RadioGroup
      aria-label={t("internalAssignmentModeLabel")}
      value={value}
      onValueChange={(mode) => onChange(mode === "external" ? "external" : "fleet")}
      className="grid-cols-2"
    >
      <Radio.Root value="fleet" className={option}>
        {fleetLogoUrl ? (
          <SafeImage src={fleetLogoUrl} alt="" className="size-6 rounded object-contain" />
        ) : (
          <Truck aria-hidden="true" className="size-5 text-trovela-grey" />
        )}
        <span className="truncate">{fleetName.trim() || t("internalAssignmentFleet")}</span>
      </Radio.Root>
      <Radio.Root value="external" className={option}>
        <UserRound aria-hidden="true" className="size-5 text-trovela-grey" />
        {t("internalAssignmentExternal")}
      </Radio.Root>
    </RadioGroup>
  );
}
