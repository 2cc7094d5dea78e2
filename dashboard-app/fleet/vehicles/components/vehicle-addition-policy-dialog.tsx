/*
 * Lets a fleet set, per vehicle type, which of the addition modes applies. The stored policy is
 * spread out into one mode per type, the user's choices are laid over it, and saving turns both
 * the old and the new modes back into policies for the caller. The outer dialog only opens and
 * closes; the form inside holds the choices and closes itself once saving has succeeded.
 */
import { Info } from "lucide-react";
import { useMemo, useState } from "react";
import type { VehicleTypeAdditionChange, VehicleTypeAdditionPolicy } from "#app/fleet/settings";
import { groupVehicleTypeCards, toVehicleTypeCards, VehicleTypeImage } from "#app/fleet/vehicle-types";
import type { VehicleType } from "#sdk/gen/vehicles/v1/vehicles_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from "#ui/fields";
import { Button, Spinner } from "#ui/foundation";
import {
  Dialog,
  DialogClose,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
  useUnsavedChanges,
} from "#ui/overlays";
import {
  additionModes,
  toAdditionPolicy,
  VEHICLE_ADDITION_MODES,
  type VehicleAdditionMode,
} from "../rules/addition-policy";

type VehicleAdditionPolicyDialogProps = {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  vehicleTypes: readonly VehicleType[];
  policy: VehicleTypeAdditionPolicy;
  /**
   * Only decides whether a notice is shown above the list; the driver mode can still be chosen
   * when this is false.
   */
  driverSelfManagementAllowed: boolean;
  isSaving: boolean;
  /** Rejects when it could not be saved; the caller has then said so. */
  onSave: (change: VehicleTypeAdditionChange) => Promise<unknown>;
};

/** Decides for each vehicle type who may add vehicles of it. */
export function VehicleAdditionPolicyDialog({ open, onOpenChange, ...props }: VehicleAdditionPolicyDialogProps) {
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent className="max-w-2xl" showCloseButton={false}>
        <PolicyForm {...props} onClose={() => onOpenChange(false)} />
      </DialogContent>
    </Dialog>
  );
}

/**
 * The form gets everything but the opening and closing, for which it has the single onClose.
 */
type PolicyFormProps = Omit<VehicleAdditionPolicyDialogProps, "open" | "onOpenChange"> & { onClose: () => void };

/**
 * Translation keys for the modes, since fleet_control is spelled fleetControl there. The const
 * assertion keeps the values as literals, so that modeLabel builds known keys.
 */
const MODE_KEYS = { disabled: "disabled", fleet_control: "fleetControl", driver: "driver" } as const;

function PolicyForm({ vehicleTypes, policy, driverSelfManagementAllowed, isSaving, onSave, onClose }: PolicyFormProps) {
  const t = useTranslations("fleetManagement.vehicles.additionPolicy");
  const tCategory = useTranslations("vehicleTypeCatalog.categories");
  const locale = useLocale();
  const ids = vehicleTypes.map(({ id }) => id);
  // Worked out from the policy at each render and not copied into state, so a policy that arrives
  // anew shows at once for the types that were not touched.
  const initial = additionModes(ids, policy);
  // Holds just the types whose selection was changed here, which is why it starts empty.
  const [chosen, setChosen] = useState<typeof initial>({});
  // The later spread wins: with { a: "driver", b: "disabled" } found and { b: "driver" } chosen,
  // both types end up as "driver".
  const modes = { ...initial, ...chosen };
  // Grouping is redone only for another list or language, not for each selection made.
  const sections = useMemo(
    () => groupVehicleTypeCards(toVehicleTypeCards(vehicleTypes, locale)),
    [vehicleTypes, locale],
  );
  // Compares the modes themselves, not whether something was chosen. A type set to "driver" and
  // then back to what it was leaves nothing to save.
  const isChanged = ids.some((id) => modes[id] !== initial[id]);
  useUnsavedChanges(isChanged, isSaving);
  const modeLabel = (mode: VehicleAdditionMode) => t(`modes.${MODE_KEYS[mode]}`);

  async function save() {
    try {
      // Sends what this form started from next to what is wanted now, both over the same ids, so
      // the receiver can tell which types were changed.
      await onSave({ found: toAdditionPolicy(ids, initial), chosen: toAdditionPolicy(ids, modes) });
    } catch {
      // The dialog stays open with the choices intact, ready for another attempt.
      return;
    }
    onClose();
  }

  return (
    <>
      <DialogHeader>
        <DialogTitle>{t("title")}</DialogTitle>
        <DialogDescription>{t("description")}</DialogDescription>
      </DialogHeader>
      {!driverSelfManagementAllowed && (
        <p className="flex gap-2 rounded-lg bg-amber-surface px-3 py-2.5 text-amber-strong text-sm">
          <Info aria-hidden="true" className="mt-0.5 size-4 shrink-0" />
          {t("driverManagementDisabled")}
        </p>
      )}
      {sections.length === 0 && <p className="text-sm text-trovela-grey">{t("empty")}</p>}
      {sections.map((section) => (
        <section key={section.category} className="flex flex-col">
          <h3 className="border-trovela-creme border-b pb-1.5 font-medium text-trovela-grey text-xs">
            {tCategory(section.category)}
          </h3>
          {section.vehicleTypes.map((type) => {
            // A type without a mode is shown as disabled, the choice that lets nobody add it.
            const mode = modes[type.id] ?? "disabled";
            return (
              <div key={type.id} className="flex items-center gap-3 border-trovela-creme border-b py-2.5">
                <VehicleTypeImage type={type} />
                <div className="min-w-0 flex-1">
                  <p className="truncate font-medium text-sm">{type.name}</p>
                  {type.description && <p className="line-clamp-2 text-trovela-grey text-xs">{type.description}</p>}
                </div>
                <Select
                  value={mode}
                  disabled={isSaving}
                  onValueChange={(next: string | null) => {
                    // The select reports any string or null. Looking it up among the known modes
                    // narrows the type, and drops whatever is not one of them, so the last choice
                    // stands.
                    const choice = VEHICLE_ADDITION_MODES.find((known) => known === next);
                    if (choice) setChosen({ ...chosen, [type.id]: choice });
                  }}
                >
                  <SelectTrigger
                    size="sm"
                    aria-label={t("permissionLabel", { vehicle: type.name })}
                    className="w-44 shrink-0 sm:w-56"
                  >
                    <SelectValue>{modeLabel(mode)}</SelectValue>
                  </SelectTrigger>
                  <SelectContent>
                    {VEHICLE_ADDITION_MODES.map((choice) => (
                      <SelectItem key={choice} value={choice} className="text-sm">
                        {modeLabel(choice)}
                      </SelectItem>
                    ))}
                  </SelectContent>
                </Select>
              </div>
            );
          })}
        </section>
      ))}
      <DialogFooter>
        <DialogClose render={<Button variant="secondary" size="sm" disabled={isSaving} className="px-4" />}>
          {t("cancel")}
        </DialogClose>
        <Button size="sm" onClick={save} disabled={!isChanged || isSaving} className="px-4">
          {isSaving && <Spinner className="size-4" />}
          {t(isSaving ? "saving" : "save")}
        </Button>
      </DialogFooter>
    </>
  );
}
