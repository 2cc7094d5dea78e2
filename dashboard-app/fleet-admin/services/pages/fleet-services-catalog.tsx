/*
 * Builds the page where a fleet sees and changes what it sells, with tabs for vehicle types,
 * extras and goods. The tabs component loads vehicle types, settings, tariffs and extras and joins
 * them into one row per vehicle type for the table. Activating a row opens the drawer by id, and
 * the vehicle is looked up among the current rows, so reloaded data reaches an open drawer as
 * well. Tariffs and extras are requested only with editable pricing access, and the vehicle types
 * show without them.
 */
import { useQuery } from "@tanstack/react-query";
import { useMemo } from "react";
import { useFleetSettings } from "#app/fleet/settings";
import { toVehicleTypeCards, useVehicleTypes, type VehicleTypeCard, VehicleTypeImage } from "#app/fleet/vehicle-types";
import { type FleetTariff, fleetTariffsQueryOptions, isStandardTariffUnpriced } from "#app/fleet-admin/tariffs";
import { useSession } from "#app/runtime";
import { hasFailedToLoad } from "#app/runtime/queries";
import { NotRead, readTogether } from "#app/runtime/reading";
import { FleetTabHeader, readAnew, useOpened } from "#app/runtime/records";
import { canManageFleetSettingsFromRoles, useActiveMemberRoles } from "#app/session";
import { VehicleTypeAudience } from "#sdk/gen/vehicles/v1/vehicles_pb";
import { joinFacts } from "#sdk/locale";
import { useLocale, useTranslations } from "#ui/environment";
import { Badge, Skeleton, Tabs, TabsContent, TabsIndicator, TabsList, TabsTrigger } from "#ui/foundation";
import { ADMINISTRATION_SURFACE_CLASS, DataTable, type DataTableColumn, LoadFailure } from "#ui/tables";
import { toast } from "#ui/toast";
import { CargoItemsList } from "../components/cargo-items-list";
import { FleetExtrasCatalogTable } from "../components/fleet-extras-catalog-table";
import { VehicleServicesDrawer } from "../components/vehicle-services-drawer";
import { useFleetExtras } from "../data/fleet-extras";
import { usePricingAccess } from "../data/use-pricing-access";
import { offeredVehicleTypeIds } from "../rules/fleet-extra";

/**
 * The price is null while there is no tariff data, and none when the tariffs are there but give
 * this type no price.
 */
type OfferedVehicle = VehicleTypeCard & { offered: boolean; price: "none" | "standard" | "own" | null };

/** What the fleet sells: vehicle types, extras and goods, at its prices. */
export function FleetServicesCatalog() {
  const t = useTranslations("fleetManagement.services");
  const tTabs = useTranslations("fleetManagement.services.tabs");
  const organizationId = useSession().data?.session.activeOrganizationId;
  const { roles } = useActiveMemberRoles();
  // Governs the offer switch and the goods list. Tariffs and extras follow the separate pricing
  // access.
  const mayEdit = canManageFleetSettingsFromRoles(roles);
  // The tabs are keyed by the organization, so switching to another one mounts them anew and drops
  // local state such as the chosen tab.
  return (
    <div className={ADMINISTRATION_SURFACE_CLASS}>
      <FleetTabHeader title={t("title")} description={tTabs("description")} />
      <ServicesTabs key={organizationId} organizationId={organizationId} mayEdit={mayEdit} />
    </div>
  );
}

type ServicesTabsProps = { organizationId: string | null | undefined; mayEdit: boolean };

function ServicesTabs({ organizationId, mayEdit }: ServicesTabsProps) {
  const t = useTranslations("fleetManagement.services");
  const tTabs = useTranslations("fleetManagement.services.tabs");
  const locale = useLocale();
  const types = useVehicleTypes({ audience: VehicleTypeAudience.FLEET_INTERNAL });
  const settings = useFleetSettings(organizationId);
  // The vehicles tab waits for both readings. With the vehicle types alone, every type would pass
  // as offered, because missing settings look like a catalogue that was not configured.
  const offers = readTogether({ types, settings });
  const { access, retry: retryAccess } = usePricingAccess();
  const isPriced = access === "editable";
  // A disabled query without data stays pending, so the loading flags further down can be true for
  // a member without pricing access. The drawer shows its notice then, not the loading bars.
  const tariffs = useQuery({
    ...fleetTariffsQueryOptions(organizationId),
    enabled: isPriced && Boolean(organizationId),
  });
  const extras = useFleetExtras(organizationId, isPriced);
  const tariffsFailed = hasFailedToLoad(tariffs);
  const extrasFailed = hasFailedToLoad(extras.query);
  // Holds the id of the opened vehicle type and not its row, since the rows are built again on
  // each render and a kept one would go stale.
  const drawer = useOpened<string>();

  const cards = useMemo(() => toVehicleTypeCards(types.data ?? [], locale), [types.data, locale]);
  const offer = settings.data;
  // Until the fleet has configured its catalogue, all types are offered. After that only the list
  // counts, and an empty list means that none is offered.
  const isOffered = (id: string) => !offer?.serviceCatalogConfigured || offer.enabledVehicleTypeIds.includes(id);
  const tariffOf = (id: string) => tariffs.data?.tariffs.find(({ vehicleTypeId }) => vehicleTypeId === id);
  const vehicles = cards.map((card) => ({
    ...card,
    offered: isOffered(card.id),
    price: tariffs.data ? priceKind(tariffOf(card.id)) : null,
  }));
  // Null when nothing has been opened or the id is no longer among the types. The drawer's
  // handlers for the offer and the extras do nothing in that case.
  const open = vehicles.find(({ id }) => id === drawer.content) ?? null;

  // Switches one vehicle type on or off. If the fresh read rejects, nothing is written, and the
  // member sees the same message as for a failed save.
  async function changeOffer(vehicleTypeId: string, offered: boolean) {
    try {
      // The list is saved as a whole, so it has to be today's.
      const current = await readAnew(settings);
      // Needed for a fleet that has not chosen yet, whose starting point is all types. With a, b
      // and c, switching b off saves a and c; switching it on again afterwards saves a, c and b,
      // as the switched type goes to the end.
      const allIds = cards.map(({ id }) => id);
      await settings.updateServiceCatalog(offeredVehicleTypeIds(current, allIds, vehicleTypeId, offered));
      toast.success(t("saved"));
    } catch {
      toast.error(t("saveFailed"));
    }
  }

  // A failed tariff load does not hide the vehicle table: the failure stands above it and the
  // price column is left out. While access is still loading the column is already there with
  // placeholders, so the table keeps its shape for a member who turns out to have access. The
  // drawer sits beside the tab contents and not inside one, and it gets only the extras that are
  // linked to the opened vehicle type.
  return (
    <Tabs defaultValue="vehicles">
      <TabsList>
        <TabsTrigger size="tool" value="vehicles">
          {tTabs("vehicles")}
        </TabsTrigger>
        <TabsTrigger size="tool" value="extras">
          {t("extrasTitle")}
        </TabsTrigger>
        <TabsTrigger size="tool" value="items">
          {tTabs("items")}
        </TabsTrigger>
        <TabsIndicator />
      </TabsList>
      <TabsContent value="vehicles" className="mt-4">
        {!offers.data ? (
          <NotRead
            of={offers}
            failed={tTabs("vehiclesFailed")}
            waiting={<Skeleton className="h-96 w-full rounded-xl" />}
          />
        ) : (
          <div className="flex flex-col gap-4">
            {tariffsFailed && <LoadFailure panel message={t("tariffLoadFailed")} onRetry={tariffs.refetch} />}
            <VehicleOffers
              vehicles={vehicles}
              showsPrices={!tariffsFailed && (access === "editable" || access === "loading")}
              onOpen={drawer.open}
            />
          </div>
        )}
      </TabsContent>
      <TabsContent value="extras" className="mt-4">
        <FleetExtrasCatalogTable
          entries={extras.query.data ?? []}
          vehicles={cards}
          access={access}
          isLoading={extras.query.isPending && !extrasFailed}
          isError={extrasFailed}
          onRetry={extras.query.refetch}
          onRetryAccess={retryAccess}
          extras={extras}
        />
      </TabsContent>
      <TabsContent value="items" className="mt-4">
        <CargoItemsList organizationId={organizationId} mayEdit={mayEdit} />
      </TabsContent>
      <VehicleServicesDrawer
        key={drawer.opening}
        vehicle={open}
        open={drawer.isOpen}
        onOpenChange={drawer.close}
        offered={open?.offered ?? false}
        isUpdatingOffer={settings.isUpdatingServiceCatalog || settings.isFetching || !mayEdit}
        onOfferedChange={(offered) => open && changeOffer(open.id, offered)}
        pricingAccess={access}
        tariff={open ? tariffOf(open.id) : undefined}
        standardPricingAvailable={Boolean(open && tariffs.data?.standardPricedVehicleTypeIds.includes(open.id))}
        tariffLoading={tariffs.isPending && !tariffsFailed}
        tariffError={tariffsFailed}
        onRetryTariff={tariffs.refetch}
        onRetryAccess={retryAccess}
        extras={(extras.query.data ?? []).filter((entry) => open && entry.linkedVehicleTypeIds.includes(open.id))}
        extrasLoading={extras.query.isPending && !extrasFailed}
        extrasError={extrasFailed}
        onRetryExtras={extras.query.refetch}
        isSavingExtra={extras.saveVehicleSetting.isPending}
        onSaveExtra={({ extra }, change) =>
          open &&
          extras.saveVehicleSetting.mutate(
            { extraId: extra.id, vehicleTypeId: open.id, change },
            { onError: () => toast.error(t("saveFailed")) },
          )
        }
      />
    </Tabs>
  );
}

/**
 * Having no tariff and having an unpriced standard one both count as none. That check comes first,
 * so that an unpriced tariff is not reported as standard.
 */
function priceKind(tariff: FleetTariff | undefined): OfferedVehicle["price"] {
  if (!tariff || isStandardTariffUnpriced(tariff)) return "none";
  // Any source other than the platform counts as the fleet's own price.
  return tariff.pricingSource === "platform" ? "standard" : "own";
}

type VehicleOffersProps = {
  vehicles: OfferedVehicle[];
  showsPrices: boolean;
  onOpen: (vehicleTypeId: string) => void;
};

function VehicleOffers({ vehicles, showsPrices, onOpen }: VehicleOffersProps) {
  const t = useTranslations("fleetManagement.services");
  const tTabs = useTranslations("fleetManagement.services.tabs");
  // The columns depend on the translators alone, because everything else that a cell needs comes
  // with its row. Whether prices show is decided later, by filtering the finished columns.
  const columns = useMemo<DataTableColumn<OfferedVehicle>[]>(
    () => [
      {
        id: "vehicle",
        header: tTabs("vehicle"),
        cell: ({ row: { original } }) => (
          <div className="flex items-center gap-3">
            <VehicleTypeImage type={original} />
            <div className="min-w-0">
              <p className="truncate font-medium">{original.name}</p>
              <p className="truncate text-trovela-grey text-xs">
                {joinFacts([original.loadAreaLabel, original.payloadLabel])}
              </p>
            </div>
          </div>
        ),
      },
      {
        id: "offered",
        header: t("availabilityTitle"),
        cell: ({ row: { original } }) => (
          <Badge variant={original.offered ? "success" : "outline"}>
            {tTabs(original.offered ? "offered" : "notOffered")}
          </Badge>
        ),
        meta: { headerClassName: "w-48" },
      },
      {
        id: "price",
        header: t("tariffTitle"),
        // Null has to be told apart first: it means not loaded yet and would otherwise be looked
        // up as the translation price.null. A missing price is a warning only for a type that is
        // offered; for the others it is just a dash.
        cell: ({ row: { original } }) =>
          original.price === null ? (
            <Skeleton className="h-4 w-20" />
          ) : original.price === "none" && original.offered ? (
            <Badge variant="warning">{tTabs("price.none")}</Badge>
          ) : (
            <span className="text-trovela-grey">
              {original.price !== "none" ? tTabs(`price.${original.price}`) : "—"}
            </span>
          ),
        meta: { headerClassName: "w-48 @max-2xl:hidden", className: "@max-2xl:hidden" },
      },
    ],
    [t, tTabs],
  );
  // Without prices the whole column goes, not just its content. Rows are identified by the vehicle
  // type id, which is also what activating a row passes on to open the drawer.
  return (
    <DataTable
      columns={showsPrices ? columns : columns.filter(({ id }) => id !== "price")}
      data={vehicles}
      getRowId={({ id }) => id}
      appearance="administration"
      size="compact"
      ariaLabel={tTabs("vehicles")}
      onRowActivate={({ original }) => onOpen(original.id)}
    />
  );
}
