/*
 * Shows the freight profile of one vehicle in a drawer and saves what the user changes.
 * FreightProfileDrawer reads the profile and chooses between skeleton, failure notice and form;
 * FreightForm is mounted only once the read has given a result. The form's values live in
 * useRecordForm, which turns the stored record into form values and hands both back on saving. The
 * engine type decides which of the drive fields are on screen. A successful save closes the
 * drawer, while a failed one leaves it open with the problem above the buttons.
 */
import { type FormEvent, type ReactNode, useId } from "react";
import { WordedError } from "#app/runtime";
import { hasFailedToLoad } from "#app/runtime/queries";
import { readAnew, useRecordForm } from "#app/runtime/records";
import {
  type FleetVehicleFreightProfile,
  FreightEmissionStandard,
  FreightTunnelRestrictionCode,
} from "#sdk/gen/vehicles/v1/freight_pb";
import { useTranslations } from "#ui/environment";
import { Checkbox, NumberInput, SelectField } from "#ui/fields";
import { Button, Skeleton, Spinner } from "#ui/foundation";
import { Drawer, DrawerClose, DrawerPanel, DrawerPanelBody, DrawerPanelFooter, DrawerPanelHeader } from "#ui/overlays";
import { LoadFailure } from "#ui/tables";
import { toast } from "#ui/toast";
import { saveFreightProfile, useFleetTrailers, useFreightProfile } from "../data/use-freight";
import { EMISSION_STANDARDS, FREIGHT_CHOICES, TUNNEL_CODES } from "../rules/freight-choices";
import {
  burnsFuel,
  type FreightNumber,
  type FreightProfileForm,
  toFreightForm,
  usesElectricity,
} from "../rules/freight-profile";

type FreightProfileDrawerProps = {
  open: boolean;
  onClose: () => void;
  organizationId: string | null;
  vehicle: { id: string; label: string } | null;
};

/** What routes, tolls, costs and emissions of a vehicle are computed from. */
export function FreightProfileDrawer({ open, onClose, organizationId, vehicle }: FreightProfileDrawerProps) {
  const t = useTranslations("fleetManagement.vehicles");
  // A closed drawer passes no vehicle id, which switches the query off. Since useFreightProfile
  // keeps nothing in the cache, the next opening reads the profile again instead of starting from
  // an old one.
  const profile = useFreightProfile(organizationId, open ? vehicle?.id : undefined);
  const hasFailed = hasFailedToLoad(profile);
  // Data of null means that the vehicle has no profile yet, and the form still opens for it; only
  // undefined means that nothing has been read. The key on FreightForm mounts a new form for
  // another vehicle, so typed values don't carry over from one vehicle to the next.
  return (
    <Drawer open={open} onOpenChange={(next) => next || onClose()}>
      <DrawerPanel showBackdrop>
        <DrawerPanelHeader
          title={t("freight.truck.title", { vehicle: vehicle?.label ?? "" })}
          description={t("freight.truck.description")}
          closeLabel={t("form.close")}
        />
        {vehicle && profile.data !== undefined && (
          <FreightForm
            key={vehicle.id}
            stored={profile.data}
            readStored={() => readAnew(profile)}
            organizationId={organizationId}
            vehicleId={vehicle.id}
            onSaved={onClose}
          />
        )}
        {profile.isLoading && !hasFailed && (
          <DrawerPanelBody className="flex flex-col gap-4">
            <Skeleton className="h-10" />
            <Skeleton className="h-10" />
            <Skeleton className="h-40" />
          </DrawerPanelBody>
        )}
        {hasFailed && (
          <DrawerPanelBody>
            <LoadFailure inline message={t("freight.truck.loadFailed")} onRetry={profile.refetch} />
          </DrawerPanelBody>
        )}
      </DrawerPanel>
    </Drawer>
  );
}

/**
 * Counts and classes, such as numberOfAxles and co2EmissionClass, have no entry and are shown
 * without a unit.
 */
const UNITS: Partial<Record<FreightNumber, string>> = {
  averageFuelConsumptionPer100Km: "l",
  averageElectricityConsumptionKwhPer100Km: "kWh",
  bioFuelRatioPercent: "%",
  hybridRatioPercent: "%",
  emptyWeightKg: "kg",
  loadWeightKg: "kg",
  totalPermittedWeightKg: "kg",
  totalTechnicallyPermittedWeightKg: "kg",
  axleWeightKg: "kg",
  heightCm: "cm",
  lengthCm: "cm",
  widthCm: "cm",
};
/**
 * Upper limits for the number fields; a field without an entry gets 1,000,000 from `number` below.
 */
const MAX: Partial<Record<FreightNumber, number>> = {
  bioFuelRatioPercent: 100,
  hybridRatioPercent: 100,
  co2EmissionClass: 5,
  numberOfAxles: 20,
  numberOfTires: 60,
};
/**
 * These fields show up to one decimal place, the other number fields none.
 */
const DECIMAL: readonly FreightNumber[] = [
  "averageFuelConsumptionPer100Km",
  "averageElectricityConsumptionKwhPer100Km",
  "bioFuelRatioPercent",
  "hybridRatioPercent",
];

type FreightFormProps = {
  /**
   * Null when the vehicle has no profile yet; saving then creates the first one.
   */
  stored: FleetVehicleFreightProfile | null;
  /**
   * Reads the profile from the server again, so that the record form can get at the state stored
   * now.
   */
  readStored: () => Promise<FleetVehicleFreightProfile | null>;
  organizationId: string | null;
  vehicleId: string;
  onSaved: () => void;
};

function FreightForm({ stored, readStored, organizationId, vehicleId, onSaved }: FreightFormProps) {
  const t = useTranslations("fleetManagement.vehicles.freight.truck");
  const tTrailer = useTranslations("fleetManagement.vehicles.freight.trailer");
  const tForm = useTranslations("fleetManagement.vehicles.form");
  // The save button sits in the footer, outside the form element, and submits it through this id.
  // Without the link, pressing the button would not run `submit`.
  const formId = useId();
  // `record` is the stored state and `values` is what the user sees. Saving passes both on,
  // because toFreightProfile builds on the stored profile and the request carries its version.
  const record = useRecordForm<FleetVehicleFreightProfile | null, FreightProfileForm>({
    record: stored,
    valuesOf: toFreightForm,
    read: readStored,
    async save({ record: known, values }) {
      // Stops before a request is sent; the text is already translated for the user.
      if (!organizationId) throw new WordedError(t("organizationRequired"));
      return saveFreightProfile({ organizationId, fleetVehicleId: vehicleId, form: values, stored: known });
    },
  });
  // `change` takes just the fields that differ, so each input below passes only its own key.
  const { values: form, change: set, save } = record;
  const problem = record.problem(t("failed"));
  // Offers the trailers for the usual-trailer field. The form holds an empty string for no
  // trailer, while the select uses the value "none" for it, so the field translates between the
  // two in both directions. If the trailers can't be loaded, the error appears at that field and
  // the rest of the form stays usable.
  const trailers = useFleetTrailers(organizationId);

  function submit(event: FormEvent) {
    // Keeps the browser from sending the form itself and reloading the page.
    event.preventDefault();
    save.mutate(undefined, {
      // The drawer closes only after the server has accepted the profile. On failure the typed
      // values stay, and `problem` gives the message.
      onSuccess: () => {
        toast.success(t("saved"));
        onSaved();
      },
    });
  }

  // Builds one number input from the tables above. For bioFuelRatioPercent that means 0 to 100,
  // the unit "%" and one decimal; for heightCm it means 0 to 1,000,000, the unit "cm" and whole
  // numbers.
  const number = (field: FreightNumber) => (
    <NumberInput
      id={`freight-${field}`}
      size="sm"
      label={t(`fields.${field}`)}
      value={form[field]}
      onValueChange={(value) => set({ [field]: value })}
      min={0}
      max={MAX[field] ?? 1_000_000}
      unit={UNITS[field]}
      format={{ maximumFractionDigits: DECIMAL.includes(field) ? 1 : 0 }}
    />
  );
  type Choice = "engineType" | "fuelType" | "electricityType" | "emissionStandard" | "tunnelRestrictionCode";
  // The enums are numbers, but the select works with strings. A stored 2 is therefore shown as the
  // option "2" and written back as Number("2"), so the form keeps holding numbers.
  const select = (field: Choice, options: readonly (readonly [number, string])[]) => (
    <SelectField
      id={`freight-${field}`}
      size="sm"
      label={t(`fields.${field}`)}
      value={String(form[field])}
      options={options.map(([value, label]) => ({ value: String(value), label }))}
      onValueChange={(value) => set({ [field]: Number(value) })}
    />
  );
  // Replaces the translation keys of FREIGHT_CHOICES with their texts, which gives the pairs that
  // `select` expects. Emission standards and tunnel codes skip this step, since their names are
  // not translated.
  const named = (field: "engineType" | "fuelType" | "electricityType") =>
    FREIGHT_CHOICES[field].map(([value, key]) => [value, t(key)] as const);
  // Both are true for a hybrid, and only then does the hybrid ratio appear. Choosing another
  // engine sets nothing but engineType, so hidden fields keep their values while the form is open:
  // going from hybrid to electric and back shows the same fuel consumption again. What doesn't
  // belong to the engine is cleared by toFreightProfile on saving.
  const hasFuel = burnsFuel(form.engineType);
  const hasElectricity = usesElectricity(form.engineType);

  return (
    <>
      <DrawerPanelBody>
        <form id={formId} onSubmit={submit} className="flex flex-col gap-5">
          <FreightSection title={t("section.drive")}>
            {select("engineType", named("engineType"))}
            {hasFuel && select("fuelType", named("fuelType"))}
            {hasElectricity && select("electricityType", named("electricityType"))}
            {hasFuel && number("averageFuelConsumptionPer100Km")}
            {hasElectricity && number("averageElectricityConsumptionKwhPer100Km")}
            {hasFuel && number("bioFuelRatioPercent")}
            {hasFuel && hasElectricity && number("hybridRatioPercent")}
            {hasFuel &&
              select("emissionStandard", [
                ...EMISSION_STANDARDS,
                [FreightEmissionStandard.NONE, t("emissionStandard.none")],
              ])}
            {hasFuel && number("co2EmissionClass")}
          </FreightSection>
          <FreightSection title={t("section.weights")}>
            {number("emptyWeightKg")}
            {number("loadWeightKg")}
            {number("totalPermittedWeightKg")}
            {number("totalTechnicallyPermittedWeightKg")}
            {number("axleWeightKg")}
            {number("numberOfAxles")}
            {number("numberOfTires")}
            <SelectField
              id="freight-trailer"
              size="sm"
              label={t("fields.defaultTrailerId")}
              errorText={hasFailedToLoad(trailers) && tTrailer("loadFailed")}
              value={form.defaultTrailerId || "none"}
              options={[
                { value: "none", label: t("noTrailer") },
                ...(trailers.data ?? []).map(({ id, label }) => ({ value: id, label })),
              ]}
              onValueChange={(id) => set({ defaultTrailerId: id === "none" ? "" : id })}
            />
          </FreightSection>
          <FreightSection title={t("section.size")}>
            {number("lengthCm")}
            {number("widthCm")}
            {number("heightCm")}
          </FreightSection>
          <FreightSection title={t("section.load")}>
            {select("tunnelRestrictionCode", [[FreightTunnelRestrictionCode.NONE, t("tunnel.none")], ...TUNNEL_CODES])}
            <fieldset className="flex flex-col gap-2 text-sm sm:col-span-2">
              <legend className="mb-2 font-medium">{t("fields.hazardousMaterials")}</legend>
              {FREIGHT_CHOICES.hazardousMaterials.map(([material, key]) => (
                <label key={key} className="flex w-fit cursor-pointer items-center gap-2">
                  <Checkbox
                    checked={form.hazardousMaterials.includes(material)}
                    onCheckedChange={(checked) => {
                      // The material is taken out first in either case, so that ticking can't
                      // enter it twice. With [1, 2] in the form, ticking 3 gives [1, 2, 3] and
                      // unticking 2 gives [1].
                      const others = form.hazardousMaterials.filter((other) => other !== material);
                      set({ hazardousMaterials: checked ? [...others, material] : others });
                    }}
                  />
                  {t(key)}
                </label>
              ))}
            </fieldset>
          </FreightSection>
        </form>
      </DrawerPanelBody>
      {problem && (
        <p role="alert" className="px-6 pb-4 text-destructive text-sm">
          {problem}
        </p>
      )}
      <DrawerPanelFooter className="pt-4 pb-4">
        <Button type="submit" form={formId} size="sm" disabled={save.isPending} className="px-4">
          {save.isPending && <Spinner className="size-4" />}
          {t("save")}
        </Button>
        <DrawerClose render={<Button variant="secondary" size="sm" disabled={save.isPending} className="px-4" />}>
          {tForm("cancel")}
        </DrawerClose>
      </DrawerPanelFooter>
    </>
  );
}

/**
 * Lays its fields out in two columns from the `sm` width up, and in one below it. A field that is
 * switched off renders nothing, so the following ones move up without leaving a gap.
 */
function FreightSection({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section className="flex flex-col gap-3">
      <h3 className="font-semibold text-caps text-trovela-grey uppercase">{title}</h3>
      <div className="grid items-start gap-4 sm:grid-cols-2">{children}</div>
    </section>
  );
}
