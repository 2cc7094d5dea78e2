/*
 * Edits or creates one vehicle in a drawer. The outer component supplies the frame and the title,
 * while the form inside holds the state. That state is kept as differences: the values on show are
 * the starting values with the user's changes laid over them. The form's own inputs write through
 * one function, which also clears the errors they settle. Submitting validates the merged values,
 * then either hands them to the parent or leads to the first faulty field. The chosen vehicle type
 * decides which fields appear.
 */
import { type FormEvent, type ReactNode, useId, useMemo, useRef, useState } from "react";
import {
  formatLicensePlate,
  resolveVehicleColor,
  toVehicleTypeCards,
  type VehicleFieldPolicy,
  vehicleFieldPolicy,
} from "#app/fleet/vehicle-types";
import { hasChanges, useUnsavedChanges } from "#app/runtime/records";
import type { VehicleType } from "#sdk/gen/vehicles/v1/vehicles_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { Button, Input, Spinner } from "#ui/foundation";
import { Drawer, DrawerClose, DrawerPanel, DrawerPanelBody, DrawerPanelFooter, DrawerPanelHeader } from "#ui/overlays";
import { BODY_STYLES, EQUIPMENT_FEATURES } from "../rules/vehicle-equipment";
import {
  initialVehicleFormValues,
  type VehicleFormErrors,
  type VehicleFormFieldName,
  type VehicleFormOutput,
  type VehicleFormSource,
  type VehicleFormValues,
  type VehicleNumberField as VehicleNumberFieldName,
  validateVehicleForm,
  vehicleFormChanges,
} from "../rules/vehicle-form";
import { LicensePlateInput } from "./license-plate-input";
import { VehicleColorPicker } from "./vehicle-color-picker";
import { VehicleFormField } from "./vehicle-form-field";
import { VehicleIdentityFields } from "./vehicle-identity-fields";
import { VehicleNumberField } from "./vehicle-number-field";
import { VehicleOptionGroup } from "./vehicle-option-group";
import { SelectedVehicleTypeTile, VehicleTypeGrid } from "./vehicle-type-choice";

export type VehicleEditorDrawerProps = {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /** What is edited; nothing for a new vehicle. */
  vehicle: (VehicleFormSource & { id?: string }) | null;
  vehicleTypes: readonly VehicleType[];
  vehicleTypesLoading: boolean;
  emptyTypesText: string;
  /**
   * Counts for a new vehicle only. Unlike the default type, it still takes effect when it changes
   * while the form is open.
   */
  defaultPlateCountry?: string;
  /**
   * Read once, when the form for a new vehicle mounts; a later value does not reach a form that is
   * already open.
   */
  defaultVehicleTypeId?: string | undefined;
  catalogEnabled: boolean;
  proposalOrganizationId?: string | null;
  photos?: ReactNode;
  /**
   * The content keeps its state outside this form, which cannot see into it. With isChanged it
   * reports its own edits, so that they count as unsaved changes too.
   */
  assignment?: { title: string; content: ReactNode; isChanged?: boolean };
  /**
   * Allows the pallet field. It still appears only in the load section, and only for types whose
   * policy asks for a cargo length.
   */
  palletSlots?: boolean;
  /** Whether the form asks for payload, seats and hold; drivers are not asked. */
  loadFields?: boolean;
  /** What the platform found wrong with a field. */
  serverError?: { field: VehicleFormFieldName; message: string } | null;
  /**
   * While true, the save, cancel and header close buttons are disabled, so the same form cannot be
   * sent twice by its button.
   */
  submitting: boolean;
  disabled?: boolean;
  /** Hears the whole vehicle, and what has been changed of it. */
  onSubmit: (values: VehicleFormOutput, changes: Partial<VehicleFormOutput>) => void;
};

/** The one form for vehicles: those of a fleet and those that drivers keep. */
export function VehicleEditorDrawer(props: VehicleEditorDrawerProps) {
  const { open, onOpenChange, vehicle, submitting } = props;
  const t = useTranslations("fleetManagement.vehicles.form");
  // Taken from the stored vehicle and not from the input, so the title holds still during typing.
  // Without a plate it falls through to the model name, and then to the word for the type.
  const plate = vehicle?.licensePlate && formatLicensePlate(vehicle.licensePlate, vehicle.licensePlateCountry);

  return (
    <Drawer open={open} onOpenChange={onOpenChange}>
      <DrawerPanel showBackdrop>
        <DrawerPanelHeader
          title={vehicle ? t("editTitle", { vehicle: plate || vehicle.modelName || t("type") }) : t("addTitle")}
          closeLabel={t("close")}
          closeDisabled={submitting}
        />
        {/* A vehicle that has just been created here begins a form of its own, without changes. */}
        <VehicleForm key={vehicle?.id ?? "new"} {...props} />
      </DrawerPanel>
    </Drawer>
  );
}

/**
 * Fields that are not listed, such as year and seatCount, are shown without a unit.
 */
const UNITS: Partial<Record<VehicleNumberFieldName, string>> = {
  maxPayloadKg: "kg",
  cargoLengthCm: "cm",
  cargoWidthCm: "cm",
  cargoHeightCm: "cm",
  capacityCubicMeters: "m³",
};

function VehicleForm({
  vehicle,
  vehicleTypes,
  vehicleTypesLoading,
  emptyTypesText,
  defaultPlateCountry = "",
  defaultVehicleTypeId = "",
  catalogEnabled,
  proposalOrganizationId,
  photos,
  assignment,
  palletSlots = false,
  loadFields = true,
  serverError,
  submitting,
  disabled = false,
  onSubmit,
}: VehicleEditorDrawerProps) {
  const t = useTranslations("fleetManagement.vehicles.form");
  const locale = useLocale();
  // Ties the save button to the form. The button sits in the footer, outside the form element, and
  // could not submit it without this id.
  const formId = useId();
  const form = useRef<HTMLFormElement>(null);
  // Fixed when the form mounts. If the parent passes a fresher copy of the same vehicle, the base
  // does not move under the user's edits; a vehicle with another id gets a new form through its
  // key.
  const [initial] = useState(() => {
    const values = initialVehicleFormValues(vehicle);
    return vehicle ? values : { ...values, vehicleTypeId: defaultVehicleTypeId };
  });
  // Holds the fields that the user has touched, each with its whole new value. A field set back to
  // its first value stays in here, which is why isChanged compares the merged values instead of
  // asking whether this is empty.
  const [changes, setChanges] = useState<Partial<VehicleFormValues>>({});
  // Keys of messages by field, not the texts: errorOf translates them on display.
  const [errors, setErrors] = useState<VehicleFormErrors>({});
  // What the platform found wrong no longer counts once the field has changed.
  const [mended, setMended] = useState<VehicleFormFieldName>();
  // Brings the grid back although a type is chosen. The fields below are hidden meanwhile, but
  // their values stay in the state.
  const [isChoosingType, setChoosingType] = useState(false);
  // The fleet's own country may arrive after the form has opened.
  const plate = vehicle ? initial.plate : { text: "", country: defaultPlateCountry };
  // Built anew on each render, so a late default country lands in the base and not among the
  // changes. When it goes from "" to "DE", both began and values follow, and the form still counts
  // as unchanged. Once the user has edited the plate, the plate in changes wins, with the country
  // it has.
  const began: VehicleFormValues = { ...initial, plate };
  const values = { ...began, ...changes };
  const isChanged = hasChanges(began, values) || assignment?.isChanged === true;
  useUnsavedChanges(isChanged, submitting);

  // Typing renders the form each time, while the cards depend on the types and the language alone.
  const cards = useMemo(() => toVehicleTypeCards(vehicleTypes, locale), [vehicleTypes, locale]);
  // Nothing is found while the types are loading, or when the stored id is not among them. The
  // grid then shows although an id is set, and the fields that depend on the type stay away.
  const type = vehicleTypes.find(({ id }) => id === values.vehicleTypeId);
  const card = cards.find(({ id }) => id === values.vehicleTypeId);
  const policy = vehicleFieldPolicy(type);

  // The names after the first argument are the errors that the edit settles. They can differ from
  // the keys that change: the value "plate" belongs to the error "licensePlate", while brand and
  // model settle "brandId" and "modelId".
  function change(next: Partial<VehicleFormValues>, ...fields: VehicleFormFieldName[]) {
    // Builds on the changes of the current render. Values that change together must therefore go
    // into one call, as brand and model do; of two calls in the same event, the second would drop
    // the first.
    setChanges({ ...changes, ...next });
    setErrors(Object.fromEntries(Object.entries(errors).filter(([name]) => !fields.some((field) => field === name))));
    if (serverError && fields.includes(serverError.field)) setMended(serverError.field);
  }
  // The form's own check goes first. The platform's message shows only where that check found
  // nothing and the field has not been edited since the last submit.
  const errorOf = (field: VehicleFormFieldName) => {
    const key = errors[field];
    if (key) return t(`errors.${key}`);
    return serverError?.field === field && mended !== field ? serverError.message : undefined;
  };

  /** Leads to the first such field, once the form shows what has just changed. */
  function focusField(isWanted: (field: string) => boolean) {
    // The fields are looked up when this runs, not when it is scheduled, since a press may just
    // have replaced them.
    const focus = () => {
      const frames = [...(form.current?.querySelectorAll<HTMLElement>("[data-vehicle-field]") ?? [])];
      // Frames come in document order, so "first" means the topmost on the page, whatever the
      // order of the errors.
      const first = frames.find(({ dataset }) => isWanted(dataset.vehicleField ?? ""));
      // Inputs hidden from assistive technology and buttons with the combobox role are passed
      // over. If no control is left, the focus stays where it is.
      first?.querySelector<HTMLElement>("input:not([aria-hidden]), button:not([role=combobox])")?.focus();
    };
    // When the button that was pressed is gone, the drawer takes the focus itself, in the next frame once more.
    requestAnimationFrame(() => requestAnimationFrame(focus));
  }

  function submit(event: FormEvent) {
    // Without this, the browser would send the form itself and load a page.
    event.preventDefault();
    const result = validateVehicleForm(values, { vehicleType: type, savedPlate: vehicle });
    setErrors(result.ok ? {} : result.errors);
    // Forgotten with each attempt, so that a message about a field that was mended before can show
    // again.
    setMended(undefined);
    // The changes are measured from the values at opening, and the checked output goes along. If
    // the check fails, the parent hears nothing.
    if (result.ok) onSubmit(result.values, vehicleFormChanges(initial, values, result.values));
    else focusField((field) => field in result.errors);
  }

  // Gives nothing to render when the type's policy does not ask for the field. Pallet slots have
  // no rule of their own here and follow cargoLengthCm. The field's name serves as value key and
  // error name at once: for "year" an edit writes { year: text } and clears the error of "year".
  // Values stay text while they are edited.
  const number = (field: VehicleNumberFieldName, label: string) =>
    policy[field === "palletSlots" ? "cargoLengthCm" : field] && (
      <VehicleNumberField
        field={field}
        label={label}
        value={values[field]}
        onChange={(text) => change({ [field]: text }, field)}
        unit={UNITS[field]}
        error={errorOf(field)}
        disabled={disabled}
      />
    );
  // One of these is enough for the load section: a type that asks for seatCount alone still gets
  // it, while a type with none of them gets no empty heading.
  const loadPolicy: (keyof VehicleFieldPolicy)[] = [
    "maxPayloadKg",
    "seatCount",
    "cargoLengthCm",
    "capacityCubicMeters",
  ];
  const hasLoad = loadFields && loadPolicy.some((field) => policy[field]);
  // A resolved colour without a key has no swatch to check, so its label is shown beside the
  // field's title instead.
  const ownColor = resolveVehicleColor(values.color);
  // Without a card there is no tile to show, so the grid stays open until a type from the list is
  // chosen.
  const showsGrid = isChoosingType || !card;

  return (
    <>
      <DrawerPanelBody>
        <form ref={form} id={formId} noValidate onSubmit={submit} className="@container flex flex-col gap-4">
          <VehicleFormField
            field="vehicleTypeId"
            label={showsGrid ? t("type") : <span className="sr-only">{t("type")}</span>}
            error={errorOf("vehicleTypeId")}
            className={showsGrid ? undefined : "gap-0"}
          >
            {showsGrid ? (
              <VehicleTypeGrid
                options={cards}
                selectedId={values.vehicleTypeId}
                onSelect={(vehicleTypeId) => {
                  // Other changes are kept, so a payload typed for one type is still there when
                  // the next type asks for it as well.
                  change({ vehicleTypeId }, "vehicleTypeId");
                  setChoosingType(false);
                  // The fields for the new type are not rendered yet at this point. focusField
                  // waits two frames and then takes the first field that is not the type itself.
                  focusField((field) => field !== "vehicleTypeId");
                }}
                loading={vehicleTypesLoading}
                emptyText={emptyTypesText}
              />
            ) : (
              <SelectedVehicleTypeTile
                type={card}
                changeLabel={t("changeType")}
                onChange={() => {
                  setChoosingType(true);
                  // The pressed button disappears with its tile. The grid takes its place under
                  // the same field name, so the focus is led there.
                  focusField((field) => field === "vehicleTypeId");
                }}
                disabled={disabled}
              />
            )}
          </VehicleFormField>
          {type && !isChoosingType && (
            <>
              <div className="grid gap-4 sm:grid-cols-2">
                {policy.licensePlate && (
                  <VehicleFormField
                    field="licensePlate"
                    htmlFor="vehicle-plate"
                    label={t("plate")}
                    error={errorOf("licensePlate")}
                    errorId="vehicle-plate-error"
                  >
                    <LicensePlateInput
                      id="vehicle-plate"
                      value={values.plate}
                      onChange={(next) => change({ plate: next }, "licensePlate")}
                      placeholder={t("platePlaceholder")}
                      countryLabel={(country) => t("plateCountry", { country })}
                      invalid={Boolean(errorOf("licensePlate"))}
                      describedBy={errorOf("licensePlate") && "vehicle-plate-error"}
                      disabled={disabled}
                    />
                  </VehicleFormField>
                )}
                {number("year", t("year"))}
              </div>
              {policy.catalogIdentity && (
                <VehicleIdentityFields
                  brand={values.brand}
                  model={values.model}
                  onChange={(identity) => change(identity, "brandId", "modelId")}
                  category={type.category}
                  catalogEnabled={catalogEnabled}
                  proposalOrganizationId={proposalOrganizationId}
                  errors={errors}
                  disabled={disabled}
                />
              )}
              {policy.color && (
                <VehicleFormField
                  field="color"
                  label={t("color")}
                  error={errorOf("color")}
                  errorId="vehicle-color-error"
                  trailing={
                    ownColor && !ownColor.key ? (
                      <span className="text-trovela-grey text-xs">{t("ownColor", { color: ownColor.label })}</span>
                    ) : undefined
                  }
                >
                  <VehicleColorPicker
                    value={values.color}
                    onChange={(color) => change({ color }, "color")}
                    label={t("color")}
                    invalid={Boolean(errorOf("color"))}
                    describedBy={errorOf("color") && "vehicle-color-error"}
                    disabled={disabled}
                  />
                </VehicleFormField>
              )}
              {hasLoad && (
                <FormSection title={t("section.load")}>
                  <div className="grid grid-cols-2 items-start gap-4 sm:grid-cols-3">
                    {number("maxPayloadKg", t("payload"))}
                    {palletSlots && number("palletSlots", t("pallets"))}
                    {number("seatCount", t("seats"))}
                    {number("cargoLengthCm", t("length"))}
                    {number("cargoWidthCm", t("width"))}
                    {number("cargoHeightCm", t("height"))}
                    {number("capacityCubicMeters", t("capacity"))}
                  </div>
                </FormSection>
              )}
              <EquipmentSection
                values={values}
                onChange={(next) => change(next, "customEquipment")}
                error={errorOf("customEquipment")}
                disabled={disabled}
              />
              {assignment && <FormSection title={assignment.title}>{assignment.content}</FormSection>}
              {photos && <FormSection title={t("section.photo")}>{photos}</FormSection>}
            </>
          )}
        </form>
      </DrawerPanelBody>
      <DrawerPanelFooter className="pt-4 pb-4">
        <Button type="submit" form={formId} size="sm" disabled={disabled || submitting} className="px-4">
          {submitting && <Spinner className="size-4" />}
          {t("save")}
        </Button>
        <DrawerClose render={<Button variant="secondary" size="sm" disabled={submitting} className="px-4" />}>
          {t(isChanged || !vehicle ? "cancel" : "close")}
        </DrawerClose>
      </DrawerPanelFooter>
    </>
  );
}

/**
 * The negative margin and the equal padding cancel out for the content, while the top border runs
 * past it on both sides.
 */
function FormSection({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section className="-mx-6 flex flex-col gap-4 border-trovela-creme border-t px-6 pt-5">
      <h3 className="font-semibold text-caps text-trovela-grey uppercase">{title}</h3>
      {children}
    </section>
  );
}

type EquipmentSectionProps = {
  values: VehicleFormValues;
  /**
   * Takes just the values that differ; the form merges them into its changes.
   */
  onChange: (values: Partial<VehicleFormValues>) => void;
  /**
   * The finished text for the custom equipment field, not a key. While it is set, it replaces the
   * hint and describes the input.
   */
  error: string | undefined;
  disabled: boolean;
};

/**
 * Body style allows one choice and features allow several. Pressing the chosen body style again
 * writes the empty string, so this optional choice can be undone, which radio buttons alone do not
 * offer.
 */
function EquipmentSection({ values, onChange, error, disabled }: EquipmentSectionProps) {
  const t = useTranslations("fleetManagement.vehicles.form");
  const { bodyStyleId, featureIds, customEquipment } = values;
  // Returns a new array and leaves the old one alone. The starting values may hold the same array,
  // so changing it in place would move the base along and hide the edit. With ["a", "b"], toggling
  // "b" gives ["a"] and toggling "c" gives ["a", "b", "c"].
  const toggled = (id: string) =>
    featureIds.includes(id) ? featureIds.filter((other) => other !== id) : [...featureIds, id];
  return (
    <FormSection title={t("section.equipment")}>
      <VehicleFormField field="bodyStyleId" label={t("bodyStyle")} optionalLabel={t("optional")}>
        <VehicleOptionGroup
          kind="radio"
          label={t("bodyStyle")}
          options={BODY_STYLES.map((id) => ({ id, label: t(`bodyStyles.${id}`) }))}
          selected={[bodyStyleId]}
          onToggle={(id) => onChange({ bodyStyleId: id === bodyStyleId ? "" : id })}
          disabled={disabled}
        />
      </VehicleFormField>
      <VehicleFormField field="featureIds" label={t("equipment")} optionalLabel={t("optional")}>
        <VehicleOptionGroup
          kind="checkbox"
          label={t("equipment")}
          options={EQUIPMENT_FEATURES.map((id) => ({ id, label: t(`equipmentOptions.${id}`) }))}
          selected={featureIds}
          onToggle={(id) => onChange({ featureIds: toggled(id) })}
          disabled={disabled}
        />
      </VehicleFormField>
      <VehicleFormField
        field="customEquipment"
        htmlFor="vehicle-custom-equipment"
        label={t("customEquipment")}
        optionalLabel={t("optional")}
        error={error}
        errorId="vehicle-custom-equipment-error"
      >
        <Input
          id="vehicle-custom-equipment"
          size="sm"
          value={customEquipment}
          disabled={disabled}
          placeholder={t("customEquipmentPlaceholder")}
          helperText={error ? undefined : t("customEquipmentHint")}
          aria-invalid={error ? true : undefined}
          aria-describedby={error ? "vehicle-custom-equipment-error" : undefined}
          onChange={({ target }) => onChange({ customEquipment: target.value })}
        />
      </VehicleFormField>
    </FormSection>
  );
}
