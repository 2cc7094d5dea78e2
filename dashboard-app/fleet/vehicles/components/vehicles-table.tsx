/*
 * Renders the fleet's vehicles as a table with a name, a status and an actions column. The table
 * puts the row actions, the edit right and a map of vehicle types into a context, and the cells
 * read them through one shared hook that also works out the vehicle's label. That keeps the column
 * definitions dependent on the translations alone. Opening, freight, editing and deleting are
 * handed to the parent, while a status change is sent from the row itself.
 */
import { ClipboardList, Fuel, Pencil, Trash2 } from "lucide-react";
import { createContext, useContext, useMemo } from "react";
import { vehicleFieldPolicy } from "#app/fleet/vehicle-types";
import type { VehicleType } from "#sdk/gen/vehicles/v1/vehicles_pb";
import { useTranslations } from "#ui/environment";
import { AdministrationRowAction, DataTable, type DataTableColumn } from "#ui/tables";
import { toast } from "#ui/toast";
import { useVehicleStatusChange } from "../data/use-fleet-vehicles";
import type { FleetVehicle } from "../rules/fleet-vehicle";
import { vehicleLabel } from "../rules/vehicle-label";
import { VehicleCell } from "./vehicle-cell";
import { VehicleStatusSelect } from "./vehicle-status-select";

/**
 * All four take the whole vehicle, so the parent need not look it up by id.
 */
export type VehicleRowActions = Record<"onOpen" | "onFreight" | "onEdit" | "onDelete", (vehicle: FleetVehicle) => void>;

type VehiclesTableProps = VehicleRowActions & {
  vehicles: FleetVehicle[];
  vehicleTypes: readonly VehicleType[];
  /**
   * The vehicle whose row is marked as selected; null marks none.
   */
  openId: string | null;
  isLoading: boolean;
  /** Whoever may not sees the vehicles and changes their status. */
  mayEdit: boolean;
};

/** What the cells need beside their vehicle. Through the columns it would mount every cell anew whenever it changes. */
const RowContext = createContext<VehicleRowActions & { types: ReadonlyMap<string, VehicleType>; mayEdit: boolean }>({
  types: new Map(),
  mayEdit: false,
  // Placeholders for a cell without a provider; VehiclesTable supplies the real ones.
  onOpen: () => {},
  onFreight: () => {},
  onEdit: () => {},
  onDelete: () => {},
});

type CellProps = { vehicle: FleetVehicle };

/**
 * Gathers what a cell needs for its vehicle. A type id that is not in the map, for instance while
 * the types are still loading, leaves type undefined, and the label is then built without a type
 * name.
 */
function useVehicleRow({ vehicle }: CellProps) {
  const t = useTranslations("fleetManagement.vehicles");
  const { types, mayEdit, ...actions } = useContext(RowContext);
  const type = types.get(vehicle.vehicleTypeId);
  // With || rather than ??, an empty label also falls back to the translated "unnamed", so buttons
  // and messages have something to name.
  return { t, type, mayEdit, actions, label: vehicleLabel(vehicle, type?.name) || t("unnamed") };
}

/**
 * Row ids are vehicle ids, which is what lets openId serve as the key of the row selection below.
 */
const idOf = ({ id }: FleetVehicle) => id;

/** The fleet's vehicles; the status is changed in its row. */
export function VehiclesTable({ vehicles, vehicleTypes, openId, isLoading, mayEdit, ...actions }: VehiclesTableProps) {
  const t = useTranslations("fleetManagement.vehicles");
  // Built once per list of types, so that a row finds its type without searching the list.
  const types = useMemo(() => new Map(vehicleTypes.map((type) => [type.id, type])), [vehicleTypes]);
  // Only t may be a dependency. Anything that changes more often belongs in RowContext, or the
  // cells would be mounted anew and a StatusCell would lose track of its running change.
  const columns = useMemo<DataTableColumn<FleetVehicle>[]>(
    () => [
      {
        id: "vehicle",
        header: t("columns.vehicle"),
        meta: { lines: 2 },
        cell: ({ row }) => <NameCell vehicle={row.original} />,
      },
      {
        id: "status",
        header: t("columns.status"),
        meta: { headerClassName: "w-52", className: "w-52" },
        cell: ({ row }) => <StatusCell vehicle={row.original} />,
      },
      {
        id: "actions",
        header: () => <span className="sr-only">{t("columns.actions")}</span>,
        meta: { headerClassName: "w-44", className: "w-44" },
        cell: ({ row }) => <ActionsCell vehicle={row.original} />,
      },
    ],
    [t],
  );

  // The context value is a new object on each render, so the cells render again with the current
  // actions but stay mounted.
  return (
    <RowContext value={{ types, mayEdit, ...actions }}>
      <DataTable
        ariaLabel={t("title")}
        appearance="administration"
        size="compact"
        data={vehicles}
        columns={columns}
        getRowId={idOf}
        rowClassName="h-14"
        rowSelection={openId ? { [openId]: true } : {}}
        isLoading={isLoading}
        onRowActivate={({ original }) => actions.onOpen(original)}
      />
    </RowContext>
  );
}

function NameCell({ vehicle }: CellProps) {
  const { type, label } = useVehicleRow({ vehicle });
  return <VehicleCell vehicle={vehicle} label={label} typeName={type?.name ?? ""} policy={vehicleFieldPolicy(type)} />;
}

function ActionsCell({ vehicle }: CellProps) {
  const { t, label, mayEdit, actions } = useVehicleRow({ vehicle });
  // Puts the vehicle into the button's name, as in "Edit: Van 7", because the same icons repeat in
  // each row and would otherwise sound alike.
  const named = (action: string) => `${action}: ${label}`;
  return (
    <span className="flex justify-end gap-1">
      <AdministrationRowAction label={named(t("actions.viewOperations"))} onClick={() => actions.onOpen(vehicle)}>
        <ClipboardList aria-hidden="true" className="size-4" />
      </AdministrationRowAction>
      {mayEdit && (
        <>
          <AdministrationRowAction label={named(t("freight.truck.action"))} onClick={() => actions.onFreight(vehicle)}>
            <Fuel aria-hidden="true" className="size-4" />
          </AdministrationRowAction>
          <AdministrationRowAction label={named(t("actions.edit"))} onClick={() => actions.onEdit(vehicle)}>
            <Pencil aria-hidden="true" className="size-4" />
          </AdministrationRowAction>
          <AdministrationRowAction
            label={named(t("actions.delete"))}
            onClick={() => actions.onDelete(vehicle)}
            className="text-red-text hover:text-red-text"
          >
            <Trash2 aria-hidden="true" className="size-4" />
          </AdministrationRowAction>
        </>
      )}
    </span>
  );
}

function StatusCell({ vehicle }: CellProps) {
  const { t, label } = useVehicleRow({ vehicle });
  // Each row has its own mutation, so isPending shows the spinner in this row and leaves the
  // others usable.
  const change = useVehicleStatusChange();
  // The fleet is taken from the vehicle itself, so the change also refreshes the queries of that
  // fleet.
  const { id, organizationId } = vehicle;
  return (
    <VehicleStatusSelect
      value={vehicle.status}
      isChanging={change.isPending}
      label={t("statusLabel", { vehicle: label })}
      className="max-w-48"
      onChange={(status) =>
        change.mutate(
          { id, organizationId, status },
          { onError: () => toast.error(t("statusFailed", { vehicle: label })) },
        )
      }
    />
  );
}
