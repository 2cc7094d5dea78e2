/*
 * Shows the side panel for one vehicle type, with its offer switch on top and its tariff and
 * extras below. It keeps no state of its own: data, loading and error flags come in as props, and
 * what the user does goes back through callbacks. The outer component deals with opening and
 * closing and hands the rest to the body once there is a vehicle. Pricing access then decides
 * whether the two price sections appear or one notice in their place.
 */
import type { ReactNode } from "react";
import { type VehicleTypeCard, VehicleTypeImage } from "#app/fleet/vehicle-types";
import { type FleetTariff, FleetTariffBands } from "#app/fleet-admin/tariffs";
import { useTranslations } from "#ui/environment";
import { Switch } from "#ui/fields";
import { Button, Skeleton } from "#ui/foundation";
import { Drawer, DrawerClose, DrawerPanel, DrawerPanelBody, DrawerPanelFooter, DrawerPanelHeader } from "#ui/overlays";
import { LoadFailure } from "#ui/tables";
import type { PricingAccess } from "../data/use-pricing-access";
import type { ExtraSettingChange, FleetExtraEntry } from "../rules/fleet-extra";
import { PricingAccessNotice } from "./pricing-access-notice";
import { VehicleExtrasList } from "./vehicle-extras-list";

/**
 * The tariff and the extras each bring their own loading flag, error flag and retry, so one can
 * fail while the other still shows. Without a vehicle the panel has a general title and an empty
 * body.
 */
export type VehicleServicesDrawerProps = {
  vehicle: VehicleTypeCard | null;
  open: boolean;
  onOpenChange: (open: boolean) => void;
  offered: boolean;
  /**
   * Locks the offer switch. The page sets it not only during a save but also while the settings
   * are being fetched and for members who may not edit them.
   */
  isUpdatingOffer: boolean;
  onOfferedChange: (offered: boolean) => void;
  pricingAccess: PricingAccess;
  /**
   * Undefined when the vehicle type has no tariff; the bands are still rendered then, as long as
   * nothing is loading or failed.
   */
  tariff: FleetTariff | undefined;
  standardPricingAvailable: boolean;
  /**
   * Must not be true together with tariffError, or the bars and the failure would show at the same
   * time. The same goes for the two flags of the extras.
   */
  tariffLoading: boolean;
  tariffError: boolean;
  onRetryTariff: () => void;
  onRetryAccess: () => void;
  /**
   * Shown as it comes, so the caller has to narrow it to extras linked to this vehicle type. A
   * change for a type that is not linked would drop out when the settings are put together for
   * saving.
   */
  extras: readonly FleetExtraEntry[];
  extrasLoading: boolean;
  extrasError: boolean;
  onRetryExtras: () => void;
  /**
   * One flag for all rows: while one extra is being saved, the switches and price choices of the
   * others are locked too.
   */
  isSavingExtra: boolean;
  onSaveExtra: (entry: FleetExtraEntry, change: ExtraSettingChange) => void;
};

/** What the fleet sells with one vehicle type. Every change holds at once. */
export function VehicleServicesDrawer({ vehicle, open, onOpenChange, ...props }: VehicleServicesDrawerProps) {
  const t = useTranslations("fleetManagement.services");
  // The panel reports nothing but closing. An opening signalled by the drawer is ignored, because
  // the owner decides when it opens and for which vehicle.
  return (
    <Drawer open={open} onOpenChange={(next) => next || onOpenChange(false)}>
      <DrawerPanel showBackdrop>
        <DrawerPanelHeader
          title={vehicle ? t("drawerTitle", { vehicle: vehicle.name }) : t("title")}
          description={t("drawerDescription")}
          closeLabel={t("close")}
        />
        <DrawerPanelBody className="flex flex-col gap-8">
          {vehicle && <VehicleServices vehicle={vehicle} {...props} />}
        </DrawerPanelBody>
        <DrawerPanelFooter>
          <DrawerClose render={<Button variant="outline" size="sm" className="px-4" />}>{t("close")}</DrawerClose>
        </DrawerPanelFooter>
      </DrawerPanel>
    </Drawer>
  );
}

type VehicleServicesProps = Omit<VehicleServicesDrawerProps, "vehicle" | "open" | "onOpenChange"> & {
  vehicle: VehicleTypeCard;
};

/**
 * Only editable access mounts the tariff and the extras; loading, error, upgrade and role all lead
 * to the notice. The offer switch does not depend on pricing access. Bands and extras are keyed by
 * the vehicle id, so a price typed for one vehicle type is not carried over to another that has
 * the same extra.
 */
function VehicleServices({ vehicle, pricingAccess, tariff, ...props }: VehicleServicesProps) {
  const t = useTranslations("fleetManagement.services");
  return (
    <>
      <section className="flex flex-col gap-4 text-sm">
        <div className="flex items-center gap-4">
          <VehicleTypeImage type={vehicle} className="h-14 w-20" />
          <div>
            <p className="font-semibold text-base">{vehicle.name}</p>
            {vehicle.description && <p className="text-trovela-grey">{vehicle.description}</p>}
          </div>
        </div>
        <div className="flex items-center justify-between gap-4 rounded-lg border border-trovela-creme px-4 py-3">
          <div>
            <p className="font-medium">{t("availabilityTitle")}</p>
            <p className="text-trovela-grey">{t("availabilityDescription")}</p>
          </div>
          <Switch
            aria-label={t("enableVehicle", { name: vehicle.name })}
            checked={props.offered}
            disabled={props.isUpdatingOffer}
            onCheckedChange={props.onOfferedChange}
          />
        </div>
      </section>
      {pricingAccess === "editable" ? (
        <>
          <Section title={t("tariffTitle")} description={t("tariffDescription")}>
            {props.tariffLoading && <TwoBars />}
            {props.tariffError && <LoadFailure inline message={t("tariffLoadFailed")} onRetry={props.onRetryTariff} />}
            {!props.tariffLoading && !props.tariffError && (
              <FleetTariffBands
                key={vehicle.id}
                vehicle={vehicle}
                tariff={tariff}
                standardPricingAvailable={props.standardPricingAvailable}
              />
            )}
          </Section>
          <Section title={t("extrasTitle")} description={t("extrasDescription")}>
            {props.extrasLoading && <TwoBars />}
            {props.extrasError && <LoadFailure inline message={t("extrasLoadFailed")} onRetry={props.onRetryExtras} />}
            {!props.extrasLoading && !props.extrasError && (
              <VehicleExtrasList
                key={vehicle.id}
                vehicle={vehicle}
                entries={props.extras}
                isSaving={props.isSavingExtra}
                onSaveExtra={props.onSaveExtra}
              />
            )}
          </Section>
        </>
      ) : (
        <Section title={t("pricingAndExtrasTitle")} description={t("pricingAndExtrasDescription")}>
          <PricingAccessNotice access={pricingAccess} onRetry={props.onRetryAccess} />
        </Section>
      )}
    </>
  );
}

type SectionProps = { title: string; description: string; children: ReactNode };

function Section({ title, description, children }: SectionProps) {
  return (
    <section className="flex flex-col gap-3">
      <header>
        <h3 className="font-semibold text-base">{title}</h3>
        <p className="text-sm text-trovela-grey">{description}</p>
      </header>
      {children}
    </section>
  );
}

const TwoBars = () => (
  <>
    <Skeleton className="h-11 w-full rounded-lg" />
    <Skeleton className="h-11 w-full rounded-lg" />
  </>
);
