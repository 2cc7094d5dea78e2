/*
 * Shows the extras in a table, with a switch for each place where they are offered, and opens
 * ExtraEditor to add or edit one. Access, loading and failure are settled first; ExtrasTable is
 * mounted only when none of them stands in the way. Two mutations write: setAvailability from the
 * switches and saveExtra from the editor, and while either runs, the switches are disabled and the
 * editor cannot be opened. The column definitions stay stable between renders, so the cells get
 * their handlers and the saving state from RowContext.
 */
import { Plus } from "lucide-react";
import { createContext, useContext, useMemo } from "react";
import type { VehicleTypeCard } from "#app/fleet/vehicle-types";
import { formatMoney } from "#app/runtime";
import { useOpened } from "#app/runtime/records";
import { useLocale, useTranslations } from "#ui/environment";
import { Switch } from "#ui/fields";
import { Badge, Button, Skeleton } from "#ui/foundation";
import { AdministrationRowAction, DataTable, type DataTableColumn, LoadFailure } from "#ui/tables";
import { toast } from "#ui/toast";
import type { FleetExtras } from "../data/fleet-extras";
import type { PricingAccess } from "../data/use-pricing-access";
import { type FleetExtraEntry, newFleetExtra } from "../rules/fleet-extra";
import { ExtraEditor } from "./extra-editor";
import { PricingAccessNotice } from "./pricing-access-notice";

type FleetExtrasCatalogTableProps = {
  entries: readonly FleetExtraEntry[];
  vehicles: readonly VehicleTypeCard[];
  access: PricingAccess;
  isLoading: boolean;
  isError: boolean;
  onRetry: () => void;
  /**
   * Repeats the check of the access, whereas onRetry loads the extras again.
   */
  onRetryAccess: () => void;
  extras: Pick<FleetExtras, "setAvailability" | "saveExtra">;
};

/**
 * Each name is both the field of the entry that a switch shows and the key of the change that it
 * sends.
 */
type Place = "internalOrdersEnabled" | "bookingPagesEnabled";
type RowActions = {
  isSaving: boolean;
  onSwitch: (entry: FleetExtraEntry, place: Place, on: boolean) => void;
  onEdit: (entry: FleetExtraEntry) => void;
};

/** What the switches need. Through the columns it would mount them anew at each change, and the focus would be lost. */
const RowContext = createContext<RowActions>({ isSaving: false, onSwitch: () => {}, onEdit: () => {} });

/** Everything that can be added to a transport, and where it is offered. */
export function FleetExtrasCatalogTable({ access, onRetryAccess, ...props }: FleetExtrasCatalogTableProps) {
  const t = useTranslations("fleetManagement.services");
  // Access is decided before the state of the extras, so someone who may not edit sees the reason
  // and not a placeholder or a load error.
  if (access !== "editable") return <PricingAccessNotice access={access} onRetry={onRetryAccess} />;
  if (props.isLoading) return <Skeleton className="h-72 w-full rounded-xl" />;
  if (props.isError) return <LoadFailure message={t("extrasLoadFailed")} onRetry={props.onRetry} />;
  return <ExtrasTable {...props} />;
}

type ExtrasTableProps = Pick<FleetExtrasCatalogTableProps, "entries" | "vehicles" | "extras">;

function ExtrasTable({ entries, vehicles, extras: { setAvailability, saveExtra } }: ExtrasTableProps) {
  const t = useTranslations("fleetManagement.services");
  const tCatalog = useTranslations("fleetManagement.services.extraCatalog");
  const locale = useLocale();
  // Keeps the entry as it was when the editor opened; it is sent as the state before the change
  // when saving.
  const editor = useOpened<{ entry: FleetExtraEntry; isNew: boolean }>();
  // One flag for both mutations, so that a switch and a save from the editor do not overlap.
  const isSaving = setAvailability.isPending || saveExtra.isPending;
  const { open: openEditor } = editor;
  const { reset: forgetError } = saveExtra;

  const edit = (entry: FleetExtraEntry, isNew = false) => {
    // Activating a row and its edit button are not disabled during a save, so the check has to be
    // here, where both of them arrive.
    if (isSaving) return;
    // The mutation keeps its error until it is reset or run again. Without this, a failed save of
    // one extra would show up in the editor of the next.
    forgetError();
    openEditor({ entry, isNew });
  };
  // Only the translator and the locale belong in the dependencies. A cell that needs anything
  // which changes more often has to read it from RowContext, as PlaceSwitch and EditButton do.
  const columns = useMemo<DataTableColumn<FleetExtraEntry>[]>(
    () => [
      {
        id: "service",
        header: tCatalog("service"),
        cell: ({ row: { original } }) => (
          <span className="flex items-center gap-2 font-medium">
            {original.extra.name}
            <Badge variant={original.fleetOwned ? "secondary" : "outline"}>
              {original.fleetOwned ? tCatalog("fleetOwned") : "Trovela"}
            </Badge>
          </span>
        ),
      },
      {
        id: "vehicles",
        header: tCatalog("vehicles"),
        cell: ({ row: { original } }) => {
          // Settings can be present but off, so the length alone would count too many: three
          // settings with one of them off give 2. Zero gets a text of its own.
          const count = original.vehicleSettings.filter(({ enabled }) => enabled).length;
          return count === 0 ? tCatalog("vehicleCountNone") : tCatalog("vehicleCount", { count });
        },
        meta: { headerClassName: "@max-2xl:hidden", className: "text-trovela-grey @max-2xl:hidden" },
      },
      {
        id: "internalOrders",
        header: tCatalog("internalOrders"),
        cell: ({ row: { original } }) => (
          <PlaceSwitch
            entry={original}
            place="internalOrdersEnabled"
            label={tCatalog("enableInternal", { name: original.extra.name })}
          />
        ),
      },
      {
        id: "bookingPages",
        header: tCatalog("bookingPages"),
        cell: ({ row: { original } }) => (
          <PlaceSwitch
            entry={original}
            place="bookingPagesEnabled"
            label={tCatalog("enableBooking", { name: original.extra.name })}
          />
        ),
      },
      {
        id: "price",
        header: tCatalog("priceHeader"),
        // The default price only; own prices of single vehicle types appear in the editor.
        cell: ({ row: { original } }) => formatMoney(original.extra.defaultPriceCents, "EUR", locale),
        meta: { headerClassName: "text-end", className: "text-end tabular-nums" },
      },
      {
        id: "actions",
        header: "",
        cell: ({ row: { original } }) => <EditButton entry={original} />,
        meta: { headerClassName: "w-16" },
      },
    ],
    [tCatalog, locale],
  );

  // Sends just the place that was switched, for example { bookingPagesEnabled: false }, so the
  // other one is not written along with a possibly outdated value.
  const switchPlace: RowActions["onSwitch"] = (entry, place, on) =>
    setAvailability.mutate(
      { extraId: entry.extra.id, change: { [place]: on } },
      { onSuccess: () => toast.success(t("saved")), onError: () => toast.error(t("saveFailed")) },
    );

  // Adding is disabled while there are no vehicle types, since the editor would have none to
  // offer. The editor's key changes with the opening, which gives its form a fresh start for the
  // entry.
  return (
    <div className="flex flex-col gap-4">
      <div className="flex flex-wrap items-center justify-between gap-4">
        <p className="text-sm text-trovela-grey">{tCatalog("scopeHint")}</p>
        <Button
          variant="outline"
          size="chat"
          className="h-10"
          disabled={isSaving || vehicles.length === 0}
          onClick={() => edit(newFleetExtra(), true)}
        >
          <Plus aria-hidden="true" />
          {tCatalog("add")}
        </Button>
      </div>
      <RowContext value={{ isSaving, onSwitch: switchPlace, onEdit: edit }}>
        <DataTable
          columns={columns}
          data={[...entries]}
          getRowId={({ extra }) => extra.id}
          appearance="administration"
          size="compact"
          ariaLabel={t("extrasTitle")}
          onRowActivate={({ original }) => edit(original)}
        />
      </RowContext>
      {editor.content && (
        <ExtraEditor
          key={editor.opening}
          open={editor.isOpen}
          {...editor.content}
          vehicles={vehicles}
          isSaving={saveExtra.isPending}
          saveError={saveExtra.isError ? t("saveFailed") : null}
          onClose={editor.close}
          onSave={(entry) =>
            saveExtra.mutate(
              { entry, before: editor.content?.entry ?? entry },
              {
                // The drawer closes only after a successful save. On failure it stays open with
                // the typed values and shows the error through saveError, in addition to the
                // toast.
                onSuccess() {
                  editor.close();
                  toast.success(t("saved"));
                },
                onError: () => toast.error(t("saveFailed")),
              },
            )
          }
        />
      )}
    </div>
  );
}

/**
 * Keeps no state of its own and shows what the entry says, so it needs no turning back after a
 * failed change. It is a component, not plain markup in the cell, because reading the context
 * takes a hook.
 */
function PlaceSwitch({ entry, place, label }: { entry: FleetExtraEntry; place: Place; label: string }) {
  const { isSaving, onSwitch } = useContext(RowContext);
  return (
    <Switch
      aria-label={label}
      checked={entry[place]}
      disabled={isSaving}
      onCheckedChange={(on) => onSwitch(entry, place, on)}
      className="align-middle"
    />
  );
}

/**
 * Reads onEdit from the context at each render, so it calls the latest handler although the column
 * that renders it is memoized.
 */
function EditButton({ entry }: { entry: FleetExtraEntry }) {
  const t = useTranslations("fleetManagement.services.extraCatalog");
  const { onEdit } = useContext(RowContext);
  return <AdministrationRowAction label={t("edit", { name: entry.extra.name })} onClick={() => onEdit(entry)} />;
}
