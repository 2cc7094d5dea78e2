/*
 * Lets a fleet switch its part in the marketplace on or off, with the finer driver switches and
 * the readiness panel below. The shared hook supplies the current state and the update; until
 * there is data, only the header and a loading or failure notice are drawn. The switch shows the
 * queried value rather than a local copy.
 */
import { PlatformReadinessPanel } from "#app/marketplace/access/gate";
import { refusalText } from "#app/runtime";
import { NotRead } from "#app/runtime/reading";
import { FleetTabHeader } from "#app/runtime/records";
import { useTranslations } from "#ui/environment";
import { Skeleton } from "#ui/foundation";
import { toast } from "#ui/toast";
import { MarketplaceParticipationSwitches } from "./marketplace-participation-switches";
import { SettingSwitch } from "./setting-switch";
import { useFleetPlatformFeatures } from "./use-fleet-platform-features";

/** Whether a fleet takes part in the marketplace, what its drivers see of it, and how far its access has come. */
export function FleetPlatformFeaturesSettings() {
  const t = useTranslations("fleetManagement.platformFeatures");
  const { query, update, isUpdating } = useFleetPlatformFeatures();
  if (!query.data) {
    return (
      <div className="flex flex-col parts-6">
        <FleetTabHeader title={t("title")} description={t("description")} />
        <NotRead
          of={query}
          failed={t("loadFailed")}
          waiting={<Skeleton role="status" className="h-20 w-full rounded-xl" />}
        />
      </div>
    );
  }

  // Catches the rejection itself, so the switch can call it without awaiting. A refusal's own text
  // is preferred, and the general message stands in when there is none.
  async function change(enabled: boolean) {
    try {
      await update(enabled);
      toast.success(enabled ? t("enabledToast") : t("disabledToast"));
    } catch (error) {
      toast.error(refusalText(error) || t("updateFailed"));
    }
  }
  // A platform lock outweighs `enabled`: it disables the switch, changes its hint and hides the
  // driver switches even where the feature is on.
  const { enabled, lockedByPlatform } = query.data;
  return (
    <div className="flex flex-col parts-6">
      <FleetTabHeader title={t("title")} description={t("description")} />
      <div className="rounded-2xl bg-white [&>*+*]:border-trovela-creme [&>*+*]:border-t">
        <SettingSwitch
          label={t("toggleLabel")}
          hint={lockedByPlatform ? t("lockedHint") : t("toggleHint")}
          checked={enabled}
          disabled={isUpdating || lockedByPlatform}
          onChange={change}
        />
        {enabled && !lockedByPlatform && <MarketplaceParticipationSwitches disabled={isUpdating} />}
      </div>
      <PlatformReadinessPanel />
    </div>
  );
}
