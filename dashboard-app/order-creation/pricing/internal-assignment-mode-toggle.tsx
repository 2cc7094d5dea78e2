/*
 * Lets the user switch between the fleet's own drivers and somebody external. The choice is
 * controlled by the caller, so a click just reports the new mode. The fleet's entry carries its
 * logo and name, with a truck icon and a translated text where these are missing.
 */
import { Truck, UserRoundPlus } from "lucide-react";
import { resolveAvatarImageUrl, useRemotePicture } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { ToggleGroup, ToggleGroupItem } from "#ui/fields";
import { SafeImage } from "#ui/media";

/**
 * The size asked for when the logo address is resolved; it matches the size-4 class of the picture
 * below.
 */
const LOGO_PX = 16;

/**
 * These two strings are also the values of the toggle items. The cast in onValueChange relies on
 * that, so a new item needs its mode added here.
 */
type Mode = "fleet" | "external";

type InternalAssignmentModeToggleProps = {
  value: Mode;
  onChange: (mode: Mode) => void;
  fleetName: string;
  fleetLogoUrl: string;
};

/** Whether one of the fleet's own drivers takes an order, or somebody from outside. */
export function InternalAssignmentModeToggle({
  value,
  onChange,
  fleetName,
  fleetLogoUrl,
}: InternalAssignmentModeToggleProps) {
  // Without a usable picture this is falsy and the truck is drawn in its place.
  const logo = useRemotePicture(resolveAvatarImageUrl(fleetLogoUrl, LOGO_PX));
  const t = useTranslations("dashboardPlaceOrder");
  return (
    <ToggleGroup
      className="self-start"
      aria-label={t("internalAssignmentModeLabel")}
      value={value}
      onValueChange={(mode) => onChange(mode as Mode)}
    >
      <ToggleGroupItem value="fleet" className="gap-2">
        {logo ? (
          <SafeImage src={logo} alt="" className="size-4 rounded-sm object-contain" />
        ) : (
          <Truck aria-hidden="true" className="size-4" />
        )}
        {fleetName.trim() || t("internalAssignmentFleet")}
      </ToggleGroupItem>
      <ToggleGroupItem value="external" className="gap-2">
        <UserRoundPlus aria-hidden="true" className="size-4" />
        {t("internalAssignmentExternal")}
      </ToggleGroupItem>
    </ToggleGroup>
  );
}
