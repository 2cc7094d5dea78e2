/*
 * Edits how customers order directly: choice of vehicle, price, payment, and whether drivers see
 * the fare. The values come from two sources, the booking page and the fleet settings, and are
 * merged into one record called saved. The user's choices are kept apart in changes and laid over
 * saved on each render, and directOrderSettingsFrom then yields what is in force. Saving splits
 * the result again and writes the booking page first, then the fleet settings.
 */
import { Send } from "lucide-react";
import { useState } from "react";
import { useFleetSettings } from "#app/fleet/settings";
import { useActiveOrganization } from "#app/runtime";
import { changedFields, FleetTabHeader } from "#app/runtime/records";
import { canManageFleetSettingsFromRoles, useActiveMemberRoles } from "#app/session";
import { useTranslations } from "#ui/environment";
import { Skeleton } from "#ui/foundation";
import { ADMINISTRATION_SURFACE_CLASS, EmptyState, LoadFailure } from "#ui/tables";
import { toast } from "#ui/toast";
import { FleetCustomerPortalGate } from "../components/fleet-customer-portal-gate";
import { OnlinePaymentNotice, useOnlinePaymentAccess } from "../components/online-payment-access";
import { OptionCards } from "../components/option-cards";
import { SettingSwitch } from "../components/setting-switch";
import { SettingsSaveBar } from "../components/settings-save-bar";
import { SettingsSection, SettingsSurface } from "../components/settings-section";
import { useFleetBookingPage } from "../data/use-fleet-booking-page";
import { type DirectOrderSettings, directOrderSettingsFrom } from "../rules/direct-order-settings";

/** Where a fleet decides how its customers order directly. */
export const FleetDirectOrders = () => (
  <FleetCustomerPortalGate>
    <DirectOrdersTab />
  </FleetCustomerPortalGate>
);

function DirectOrdersTab() {
  const t = useTranslations("fleetManagement.directOrders");
  const { data: organization } = useActiveOrganization();
  // Returning here keeps DirectOrders from mounting without an organization, so its hooks get a
  // real id. The key further down gives each organization its own state, and choices made for one
  // fleet don't carry over to the next.
  if (!organization) return <EmptyState icon={Send} title={t("title")} description={t("organizationMissing")} />;
  return (
    <div className={ADMINISTRATION_SURFACE_CLASS}>
      <FleetTabHeader title={t("title")} description={t("description")} />
      <DirectOrders key={organization.id} fleet={organization} />
    </div>
  );
}

/**
 * Holds just what differs from the saved values, so an absent key means "as saved". The fare
 * setting is added because it belongs to the fleet settings and not to the booking page.
 */
type Changes = Partial<DirectOrderSettings & { driverCustomerFareVisible: boolean }>;
/**
 * One shared object for "nothing changed": setting it again while it is the current state gives
 * React the same reference, which counts as no change.
 */
const NO_CHANGES: Changes = {};

function DirectOrders({ fleet }: { fleet: { id: string; name: string } }) {
  const t = useTranslations("fleetManagement.directOrders");
  const tSettings = useTranslations("fleetManagement.operations");
  const page = useFleetBookingPage(fleet);
  const fleetSettings = useFleetSettings(fleet.id);
  const access = useOnlinePaymentAccess();
  const { roles, isLoading: rolesLoading } = useActiveMemberRoles();
  const [changes, setChanges] = useState(NO_CHANGES);
  // Two saves and a reload in between are one run: what is changed meanwhile would be lost.
  const [isSaving, setSaving] = useState(false);

  // Stands below the hooks, since React needs them called in the same order on every render. Both
  // sources must be there, as saved is made of the two; one failure is enough to leave the
  // skeleton, even if the other is still loading.
  if (!page.settings || !fleetSettings.data) {
    if (!page.isError && !fleetSettings.hasFailed) return <Skeleton className="h-144 w-full rounded-xl" />;
    // Fetches both again, whichever of them failed.
    const retry = () => Promise.all([page.refetch(), fleetSettings.refetch()]);
    return <LoadFailure message={t("loadFailed")} onRetry={retry} />;
  }

  const { driverCustomerFareVisible } = fleetSettings.data;
  // Goes through directOrderSettingsFrom like the edited values do, so the two sides of the
  // comparison have the same form and a stored value that isn't in force doesn't count as an edit.
  const saved = { ...directOrderSettingsFrom(page.settings), driverCustomerFareVisible };
  const edited = { ...saved, ...changes };
  // Derived again from the edited values, because one choice can affect another. The outcome isn't
  // written to changes: with a saved "estimate", choosing "describe" stores only
  // allowVehicleSelection: false, and going back to "choose" brings the estimate back.
  const settings = { ...edited, ...directOrderSettingsFrom(edited) };
  const mayEdit = canManageFleetSettingsFromRoles(roles);
  const isLocked = isSaving || !mayEdit;
  const keys = Object.keys(saved) as (keyof typeof saved)[];
  // Counts on settings and not on changes, so a value that directOrderSettingsFrom alters along
  // with a choice is included.
  const count = keys.filter((key) => settings[key] !== saved[key]).length;

  // Merges one choice into the earlier ones and drops those equal to the saved value. With fares
  // saved as visible, switching them off gives one entry and switching them on again leaves
  // NO_CHANGES.
  const change = (change: Changes) => {
    const next = { ...changes, ...change };
    const made = Object.entries(next).filter(([key, value]) => saved[key as keyof typeof saved] !== value);
    setChanges(made.length > 0 ? Object.fromEntries(made) : NO_CHANGES);
  };

  // The two writes are not one transaction, so the order and the state between them matter. If the
  // first fails, all choices stay for another try; if the second fails, only the fare setting is
  // left.
  async function save(): Promise<void> {
    // Separates the parts by where they are stored. An undefined isFareVisible means unchanged;
    // false is a real value, which is why the tests below compare with undefined.
    const { driverCustomerFareVisible: isFareVisible, ...orders } = changedFields(saved, settings);
    setSaving(true);
    try {
      // When only the fare setting was changed, the booking page isn't written at all.
      if (Object.keys(orders).length > 0) {
        // What is stored may name a price or a way to pay that isn't in force, and that would come with the change.
        await page.save(directOrderSettingsFrom(settings));
        // Should the rest fail, only that is still to be saved.
        setChanges(isFareVisible === undefined ? NO_CHANGES : { driverCustomerFareVisible: isFareVisible });
      }
      if (isFareVisible !== undefined) await fleetSettings.update({ driverCustomerFareVisible: isFareVisible });
      // Reached only when both parts went through; otherwise the catch keeps what is still open.
      setChanges(NO_CHANGES);
      toast.success(t("toast.saved"));
    } catch {
      toast.error(t("toast.saveFailed"));
    } finally {
      // Runs after success and failure alike, or the form would stay locked after an error.
      setSaving(false);
    }
  }

  // These are the values in force, so the cards show what would be saved, not what was last
  // clicked.
  const { allowVehicleSelection, quoteMode, customerPaymentPolicy } = settings;
  const { isAllowed: mayBePaidOnline } = access;
  // The options depend on each other from top to bottom: both kinds of price need a chosen
  // vehicle, and online payment needs a price. With "estimate" and no access to online payment,
  // the online card can be chosen only if it is the saved policy; with "off" it is disabled even
  // then.
  return (
    <>
      {!mayEdit && !rolesLoading && <p className="text-sm text-trovela-grey">{tSettings("readOnly")}</p>}
      <SettingsSurface>
        <SettingsSection id="direct-orders-vehicle" title={t("vehicle.title")}>
          <OptionCards
            labelledBy="direct-orders-vehicle"
            value={allowVehicleSelection ? "choose" : "describe"}
            disabled={isLocked}
            onChoose={(choice) => change({ allowVehicleSelection: choice === "choose" })}
            options={[
              { value: "choose", label: t("vehicle.choose"), description: t("vehicle.chooseHint") },
              { value: "describe", label: t("vehicle.describe"), description: t("vehicle.describeHint") },
            ]}
          />
        </SettingsSection>
        <SettingsSection id="direct-orders-price" title={t("price.title")}>
          <OptionCards
            labelledBy="direct-orders-price"
            value={quoteMode}
            disabled={isLocked}
            onChoose={(mode) => change({ quoteMode: mode })}
            options={[
              { value: "off", label: t("price.off"), description: t("price.offHint") },
              {
                value: "estimate",
                label: t("price.estimate"),
                description: t("price.estimateHint"),
                disabled: !allowVehicleSelection,
              },
              {
                value: "binding",
                label: t("price.binding"),
                description: t("price.bindingHint"),
                disabled: !allowVehicleSelection,
              },
            ]}
          />
          {!allowVehicleSelection && <p className="text-sm text-trovela-grey">{t("price.needsVehicle")}</p>}
        </SettingsSection>
        <SettingsSection id="direct-orders-payment" title={t("payment.title")}>
          <OptionCards
            labelledBy="direct-orders-payment"
            value={customerPaymentPolicy}
            disabled={isLocked}
            onChoose={(policy) => change({ customerPaymentPolicy: policy })}
            options={[
              { value: "fleet_handles_payment", label: t("payment.fleet"), description: t("payment.fleetHint") },
              {
                value: "trovela_online_checkout",
                label: t("payment.online"),
                description: t("payment.onlineHint"),
                // What is chosen already can stay.
                disabled:
                  quoteMode === "off" ||
                  (!mayBePaidOnline && saved.customerPaymentPolicy !== "trovela_online_checkout"),
              },
            ]}
          />
          {quoteMode === "off" ? (
            <p className="text-sm text-trovela-grey">{t("payment.needsPrice")}</p>
          ) : (
            <OnlinePaymentNotice {...access} />
          )}
        </SettingsSection>
        <SettingsSection id="direct-orders-drivers" title={t("drivers.title")}>
          <SettingSwitch
            label={t("drivers.fareVisible")}
            checked={settings.driverCustomerFareVisible}
            disabled={isLocked}
            onChange={(isVisible) => change({ driverCustomerFareVisible: isVisible })}
          />
        </SettingsSection>
      </SettingsSurface>
      {mayEdit && (
        <SettingsSaveBar count={count} isSaving={isSaving} onReset={() => setChanges(NO_CHANGES)} onSave={save} />
      )}
    </>
  );
}
