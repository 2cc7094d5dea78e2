/*
 * Offers three switches for what drivers may do and see in the marketplace, drawn only while the
 * fleet's platform features are enabled. They read from one settings record and save through one
 * function, which sends just the changed field and reports the outcome in a toast.
 */
import { type FleetSettingsChanges, useFleetPlatformFeaturesEnabled, useFleetSettings } from "#app/fleet/settings";
import { refusalText } from "#app/runtime";
import { useActiveFleetOrganizationId } from "#app/verification/readiness";
import { MarketplaceOrderVisibility } from "#sdk/gen/vehicles/v1/vehicles_pb";
import { useTranslations } from "#ui/environment";
import { Skeleton } from "#ui/foundation";
import { toast } from "#ui/toast";
import { SettingSwitch } from "./setting-switch";

const { BOTH, DISPATCHER_ONLY } = MarketplaceOrderVisibility;

/** What drivers see of the marketplace. */
export function MarketplaceParticipationSwitches({ disabled }: { disabled: boolean }) {
  const t = useTranslations("promotionsDashboard.fleetOperations.internalOrders");
  const tSettings = useTranslations("settingsPage.fleetSettings");
  const isEnabled = useFleetPlatformFeaturesEnabled();
  const organizationId = useActiveFleetOrganizationId();
  // The hook has to run on each render, ahead of the early returns, so a disabled feature is
  // passed on as a null organization instead of skipping the call.
  const { data: settings, isLoading, update, isUpdating } = useFleetSettings(isEnabled ? organizationId : null);
  if (!isEnabled) return null;
  if (isLoading) return <Skeleton className="m-4 h-12" />;
  // Reached once loading is over without settings, so the switches below never show made-up
  // values.
  if (!settings) {
    return (
      <p role="alert" className="p-4 text-sm">
        {tSettings("loadError")}
      </p>
    );
  }

  async function save(change: FleetSettingsChanges) {
    try {
      await update(change);
      toast.success(tSettings("messages.updated"));
    } catch (error) {
      toast.error(refusalText(error) || tSettings("messages.updateFailed"));
    }
  }
  // Locked during the parent's update as well as its own, so no second change starts from these
  // switches while one is running.
  const isLocked = disabled || isUpdating;
  // Visibility is an enum shown as a switch: any value but DISPATCHER_ONLY counts as on, while
  // switching on writes BOTH.
  return (
    <>
      <SettingSwitch
        label={t("receiveJoinRequestsLabel")}
        hint={t("receiveJoinRequestsHint")}
        checked={settings.driverJoinRequestsEnabled}
        disabled={isLocked}
        onChange={(driverJoinRequestsEnabledChange) => save({ driverJoinRequestsEnabledChange })}
      />
      <SettingSwitch
        label={t("marketplaceVisibleToDriversLabel")}
        hint={t("marketplaceVisibleToDriversHint")}
        checked={settings.marketplaceOrderVisibility !== DISPATCHER_ONLY}
        disabled={isLocked}
        onChange={(isVisible) => save({ marketplaceOrderVisibility: isVisible ? BOTH : DISPATCHER_ONLY })}
      />
      <SettingSwitch
        label={t("driverMarketplaceFareVisibleLabel")}
        hint={t("driverMarketplaceFareVisibleHint")}
        checked={settings.driverMarketplaceFareVisible}
        disabled={isLocked}
        onChange={(driverMarketplaceFareVisible) => save({ driverMarketplaceFareVisible })}
      />
    </>
  );
}
