/*
 * Asks for the vehicle types of a fleet and, unless that is settled, whether the owner drives. The
 * facts belong to the parent: each change here sends a complete new value through onChange, and
 * the form itself remembers just whether the picker drawer is open. The loaded types become cards
 * that feed both the trigger and the drawer. Going on does not require a chosen type.
 */
import { useId, useState } from "react";
import { VehicleTypePickerDrawer, VehicleTypePickerTrigger } from "#app/fleet/vehicle-type-picker";
import { toVehicleTypeCards, useVehicleTypes } from "#app/fleet/vehicle-types";
import { SetupMessage, SetupSection, StepButton } from "#app/onboarding/fleet/parts";
import { VehicleTypeAudience } from "#sdk/gen/vehicles/v1/vehicles_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { Switch } from "#ui/fields";
import { Button, Label } from "#ui/foundation";

export type FleetFacts = { vehicleTypeIds: string[]; drives: boolean };

type FleetFactsFormProps = {
  value: FleetFacts;
  /** Whether the owner drives is known already. */
  isSolo: boolean;
  /**
   * Opened again, the step offers saving instead of continuing, and the button for skipping is
   * gone.
   */
  isRevisited: boolean;
  isBusy: boolean;
  onChange: (facts: FleetFacts) => void;
  /**
   * Without it there is no button for going back.
   */
  onBack?: () => void;
  onSkip: () => void;
  onSubmit: () => void;
};

/** Asks which vehicles the fleet has, and whether its owner drives too. */
export function FleetFactsForm(props: FleetFactsFormProps) {
  const { value, isSolo, isRevisited, isBusy, onChange, onBack, onSkip, onSubmit } = props;
  const t = useTranslations("onboarding.dashboard.fleet");
  const tButtons = useTranslations("onboarding.dashboard.common.buttons");
  const locale = useLocale();
  const [isOpen, setOpen] = useState(false);
  // Generated ids tie each label to its control and stay unique if the form appears twice on a
  // page.
  const typesId = useId();
  const drivesId = useId();
  // biome-ignore lint/plugin: the field says that there are none to choose from now
  const { data = [], isLoading } = useVehicleTypes({ audience: VehicleTypeAudience.FLEET_INTERNAL });
  // Empty while loading and also when there is nothing to offer; in both cases the trigger is
  // disabled and the placeholder tells which one it is.
  const cards = toVehicleTypeCards(data, locale);
  // Both are needed for each change, since onChange replaces the facts as a whole. When the switch
  // is hidden, drives is still passed along unchanged.
  const { vehicleTypeIds, drives } = value;

  const placeholder = () => {
    // Has to come first: during loading there are no cards yet, and the next line would call the
    // types unavailable.
    if (isLoading) return t("facts.vehicleTypesLoading");
    return t(cards.length === 0 ? "facts.vehicleTypesUnavailable" : "facts.vehicleTypesPlaceholder");
  };
  // Adds an id or takes it out, always in a new array. With ["a", "b"] chosen, picking "b" gives
  // ["a"], and picking "c" gives ["a", "b", "c"], so the order is that of choosing.
  const toggle = (id: string) =>
    onChange({
      drives,
      vehicleTypeIds: vehicleTypeIds.includes(id)
        ? vehicleTypeIds.filter((known) => known !== id)
        : [...vehicleTypeIds, id],
    });

  return (
    <>
      <SetupMessage>{t("setup.messages.fleet_facts")}</SetupMessage>
      <SetupSection title={t("setup.steps.fleet_facts")}>
        <div className="flex flex-col gap-2">
          <Label htmlFor={typesId}>{t("facts.vehicleTypesLabel")}</Label>
          <VehicleTypePickerTrigger
            id={typesId}
            selectedOptions={cards.filter(({ id }) => vehicleTypeIds.includes(id))}
            placeholder={placeholder()}
            open={isOpen}
            disabled={isBusy || cards.length === 0}
            overflowLabel={(count) => `+${count}`}
            onClick={() => setOpen(true)}
          />
          <VehicleTypePickerDrawer
            open={isOpen}
            onOpenChange={setOpen}
            options={cards}
            selectedIds={vehicleTypeIds}
            onSelect={toggle}
            onClearSelection={() => onChange({ drives, vehicleTypeIds: [] })}
            title={t("facts.vehicleTypesLabel")}
            closeLabel={t("facts.vehicleTypesDrawerClose")}
          />
        </div>
        {!isSolo && (
          <div className="flex items-center justify-between gap-4">
            <Label htmlFor={drivesId}>{t("facts.drivesSelfLabel")}</Label>
            <Switch
              id={drivesId}
              checked={drives}
              disabled={isBusy}
              onCheckedChange={(next) => onChange({ vehicleTypeIds, drives: next })}
            />
          </div>
        )}
      </SetupSection>
      <div className="flex flex-wrap gap-2">
        <StepButton isBusy={isBusy} onClick={onSubmit}>
          {isBusy ? tButtons("saveInProgress") : isRevisited ? t("setup.save") : tButtons("continue")}
        </StepButton>
        {onBack && (
          <Button variant="outline" disabled={isBusy} onClick={onBack}>
            {tButtons("back")}
          </Button>
        )}
        {!isRevisited && (
          <Button variant="ghost" disabled={isBusy} onClick={onSkip}>
            {t("facts.skip")}
          </Button>
        )}
      </div>
    </>
  );
}
