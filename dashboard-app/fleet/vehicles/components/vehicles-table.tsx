import { ClipboardList, Fuel, Pencil, Trash2 } from "lucide-react";
import { useMemo } from "react";
import { vehicleFieldPolicy } from "#app/fleet/vehicle-types";
import type { VehicleType } from "#sdk/gen/vehicles/v1/vehicles_pb";
import { useTranslations } from "#ui/environment";
import { Skeleton } from "#ui/foundation";
import { AdministrationRowAction, DataTable, type DataTableColumn, TableCell, TableRow } from "#ui/tables";
import { toast } from "#ui/toast";
import { changeFleetVehicleStatus } from "../data/fleet-vehicle-client";
import { useVehicleWrite } from "../data/use-fleet-vehicles";
import type { FleetVehicle } from "../rules/fleet-vehicle";
import { vehicleLabel } from "../rules/vehicle-label";
import { VehicleCell } from "./vehicle-cell";
import { VehicleStatusSelect } from "./vehicle-status-select";

export type VehicleRowActions = Record<"onOpen" | "onFreight" | "onEdit" | "onDelete", (vehicle: FleetVehicle) => void>;

type VehiclesTableProps = VehicleRowActions & {
  vehicles: FleetVehicle[];
  vehicleTypes: readonly VehicleType[];
  openId: string | null;
  isLoading: boolean;
};

const idOf = ({ id }: FleetVehicle) => id;
const WAITING_ROWS = ["1", "2", "3", "4", "5", "6"];

/** The fleet's vehicles; the status is changed in its row. */
export function VehiclesTable({
  vehicles,
  vehicleTypes,
  openId,
  isLoading,
  onOpen,
  onFreight,
  onEdit,
  onDelete,
}: VehiclesTableProps) {
  const t = useTranslations("fleetManagement.vehicles");
  const columns = useMemo<DataTableColumn<FleetVehicle>[]>(() => {
    const types = new Map(vehicleTypes.map((type) => [type.id, type]));
    const typeOf = (vehicle: FleetVehicle) => types.get(vehicle.vehicleTypeId);
    const labelOf = (vehicle: FleetVehicle) => vehicleLabel(vehicle, typeOf(vehicle)?.name) || t("unnamed");
    return [
      {
        id: "vehicle",
        header: t("columns.vehicle"),
        meta: { className: "max-sm:w-full" },
        cell: ({ row: { original } }) => (
          <VehicleCell
            vehicle={original}
            label={labelOf(original)}
            typeName={typeOf(original)?.name ?? ""}
            policy={vehicleFieldPolicy(typeOf(original))}
          />
        ),
      },
      {
        id: "status",
        header: t("columns.status"),
        meta: { headerClassName: "w-52", className: "w-52 max-sm:flex-1" },
        cell: ({ row: { original } }) => <StatusCell vehicle={original} label={labelOf(original)} />,
      },
      {
        id: "actions",
        header: () => <span className="sr-only">{t("columns.actions")}</span>,
        meta: { headerClassName: "w-44", className: "w-44 max-sm:w-auto max-sm:ps-0!" },
        cell: ({ row: { original } }) => {
          const action = (text: string) => `${text}: ${labelOf(original)}`;
          return (
            <span className="flex justify-end gap-1">
              <AdministrationRowAction label={action(t("actions.viewOperations"))} onClick={() => onOpen(original)}>
                <ClipboardList aria-hidden="true" className="size-4" />
              </AdministrationRowAction>
              <AdministrationRowAction label={action(t("freight.truck.action"))} onClick={() => onFreight(original)}>
                <Fuel aria-hidden="true" className="size-4" />
              </AdministrationRowAction>
              <AdministrationRowAction label={action(t("actions.edit"))} onClick={() => onEdit(original)}>
                <Pencil aria-hidden="true" className="size-4" />
              </AdministrationRowAction>
              <AdministrationRowAction
                label={action(t("actions.delete"))}
                onClick={() => onDelete(original)}
                className="text-red-text hover:text-red-text"
              >
                <Trash2 aria-hidden="true" className="size-4" />
              </AdministrationRowAction>
            </span>
          );
        },
      },
    ];
  }, [vehicleTypes, t, onOpen, onFreight, onEdit, onDelete]);

  return (
    <DataTable
      ariaLabel={t("title")}
      appearance="administration"
      size="compact"
      data={vehicles}
      columns={columns}
      getRowId={idOf}
      // On phones each vehicle is a card: what it is above, status and actions below.
      headerRowClassName="max-sm:hidden"
      getRowProps={() => ({ className: "max-sm:flex max-sm:flex-wrap max-sm:items-center max-sm:py-2" })}
      rowSelection={openId ? { [openId]: true } : {}}
      isLoading={isLoading}
      loadingContent={WAITING_ROWS.map((row) => (
        <TableRow key={row} tone="brand">
          <TableCell colSpan={columns.length}>
            <Skeleton className="h-11 w-72 max-w-full" />
          </TableCell>
        </TableRow>
      ))}
      onRowActivate={({ original }) => onOpen(original)}
    />
  );
}

function StatusCell({ vehicle, label }: { vehicle: FleetVehicle; label: string }) {
  const t = useTranslations("fleetManagement.vehicles");
  const change = useVehicleWrite(changeFleetVehicleStatus);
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
