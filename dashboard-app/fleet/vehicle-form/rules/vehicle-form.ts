/*
 * Turns a vehicle into the texts that a form edits, checks them, and works out what has to be
 * saved. The path is initialVehicleFormValues, then validateVehicleForm, then vehicleFormChanges,
 * which takes the beginning values, the current ones and the output of a successful check. The
 * field policy of the vehicle type decides which inputs count: a colour, plate, brand, model or
 * number that it leaves out is not checked and comes out empty or null. Errors are keys by field,
 * not finished sentences.
 */
import {
  parseGermanLicensePlate,
  resolveVehicleColor,
  type VehicleFieldPolicy,
  vehicleFieldPolicy,
} from "#app/fleet/vehicle-types";
import type { FleetVehicle } from "#app/fleet/vehicles";
import { DISPLAY_TIME_ZONE, platformDate, zonedDateParts } from "#app/runtime";
import { changedFields } from "#app/runtime/records";
import { VehicleRegistrationPolicy, type VehicleType } from "#sdk/gen/vehicles/v1/vehicles_pb";
import { plainNumber } from "#sdk/locale";
import { joinEquipment, parseCustomEquipment, splitEquipment } from "./vehicle-equipment";

export type PlateValue = { text: string; country: string };
export type VehicleBrandChoice = { id: string; name: string; logoUrl: string | null };
export type VehicleModelChoice = {
  id: string;
  brandId: string;
  name: string;
  yearFrom: number | null;
  yearTo: number | null;
};

/** Numbers of the form, as they are typed. */
const NUMBER_FIELDS = [
  "year",
  "capacityCubicMeters",
  "seatCount",
  "maxPayloadKg",
  "cargoLengthCm",
  "cargoWidthCm",
  "cargoHeightCm",
  "palletSlots",
] as const;
export type VehicleNumberField = (typeof NUMBER_FIELDS)[number];

export type VehicleFormValues = Record<VehicleNumberField, string> & {
  vehicleTypeId: string;
  brand: VehicleBrandChoice | null;
  model: VehicleModelChoice | null;
  /** One of our colours, or the fleet's own word. */
  color: string;
  /**
   * Text and country are one value here but two fields in the output, so a change to either one
   * saves both.
   */
  plate: PlateValue;
  bodyStyleId: string;
  featureIds: string[];
  customEquipment: string;
};

/** What the form begins with: a vehicle of a fleet, or a driver's own. */
export type VehicleFormSource = Pick<
  FleetVehicle,
  | "vehicleTypeId"
  | "brandId"
  | "brandName"
  | "modelId"
  | "modelName"
  | "color"
  | "licensePlate"
  | "licensePlateCountry"
  | "equipmentIds"
  | VehicleNumberField
>;

/**
 * Without a vehicle, brand and model are null and only the plate country takes the default. A
 * vehicle whose country is empty keeps it empty. A colour that resolveVehicleColor knows becomes
 * its key, any other word stays as it is.
 */
export function initialVehicleFormValues(
  vehicle: VehicleFormSource | null | undefined,
  defaultPlateCountry = "",
): VehicleFormValues {
  // Only null and undefined become an empty text. A stored 0 stays "0", which a plain truth test
  // would lose.
  const numbers = NUMBER_FIELDS.map((name) => [name, vehicle?.[name] == null ? "" : String(vehicle[name])]);
  return {
    ...(Object.fromEntries(numbers) as Record<VehicleNumberField, string>),
    ...splitEquipment(vehicle?.equipmentIds ?? []),
    vehicleTypeId: vehicle?.vehicleTypeId ?? "",
    brand: vehicle?.brandId ? { id: vehicle.brandId, name: vehicle.brandName, logoUrl: null } : null,
    model: vehicle?.modelId
      ? { id: vehicle.modelId, brandId: vehicle.brandId, name: vehicle.modelName, yearFrom: null, yearTo: null }
      : null,
    color: resolveVehicleColor(vehicle?.color)?.key ?? vehicle?.color ?? "",
    plate: vehicle
      ? { text: vehicle.licensePlate, country: vehicle.licensePlateCountry }
      : { text: "", country: defaultPlateCountry },
  };
}

/**
 * The default error of each field. The keys also define VehicleFormFieldName and follow the names
 * of the output, so the form's plate reports under licensePlate and its brand under brandId.
 */
const ERRORS = {
  vehicleTypeId: "vehicleTypeRequired",
  licensePlate: "plateInvalid",
  year: "yearInvalid",
  brandId: "brandRequired",
  modelId: "modelRequired",
  color: "colorRequired",
  maxPayloadKg: "payloadInvalid",
  palletSlots: "palletSlotsInvalid",
  seatCount: "seatCountInvalid",
  capacityCubicMeters: "capacityInvalid",
  cargoLengthCm: "cargoLengthInvalid",
  cargoWidthCm: "cargoWidthInvalid",
  cargoHeightCm: "cargoHeightInvalid",
  customEquipment: "equipmentInvalid",
} as const;
export type VehicleFormFieldName = keyof typeof ERRORS;
export type VehicleFormErrorKey = (typeof ERRORS)[VehicleFormFieldName] | "plateRequired" | "foreignPlateInvalid";
export type VehicleFormErrors = Partial<Record<VehicleFormFieldName, VehicleFormErrorKey>>;

/** A vehicle as the form hands it over. What its type does not have is empty. */
export type VehicleFormOutput = Record<VehicleNumberField, number | null> & {
  vehicleTypeId: string;
  fieldPolicy: VehicleFieldPolicy;
  brandId: string;
  modelId: string;
  color: string;
  licensePlate: string;
  licensePlateCountry: string;
  equipmentIds: string[];
};
export type VehicleFormResult = { ok: true; values: VehicleFormOutput } | { ok: false; errors: VehicleFormErrors };

export type VehicleFormContext = {
  vehicleType: Pick<VehicleType, "inventoryFieldPolicy" | "registrationPolicy"> | null | undefined;
  /** The plate that the vehicle already has. It stays valid, whatever the rules are today. */
  savedPlate?: Pick<FleetVehicle, "licensePlate" | "licensePlateCountry"> | null | undefined;
  /**
   * Only its year in DISPLAY_TIME_ZONE matters, for the latest year that a vehicle may have.
   */
  now?: Date;
};

const FIRST_YEAR = 1951;
const MAX_SEATS = 50;
const MAX_PALLETS = 100;
const MAX_MEASURE = 1_000_000;

/**
 * Without a min the range starts at 0, and without isWhole only whole numbers fit; fits fills in
 * both.
 */
type Range = { min?: number; max: number; isWhole?: boolean };

const measure = { max: MAX_MEASURE };

/**
 * Built for each check because the last year moves with the date: with a now in 2030 the years
 * 1951 to 2031 fit. Around New Year the time zone decides which year it is.
 */
const rangesAt = (now: Date): Record<VehicleNumberField, Range> => ({
  year: { min: FIRST_YEAR, max: zonedDateParts(now, DISPLAY_TIME_ZONE).year + 1 },
  capacityCubicMeters: { max: MAX_MEASURE, isWhole: false },
  seatCount: { max: MAX_SEATS },
  maxPayloadKg: measure,
  cargoLengthCm: measure,
  cargoWidthCm: measure,
  cargoHeightCm: measure,
  palletSlots: { max: MAX_PALLETS },
});

/** Nothing typed is null, what is no number is not a number. In whole numbers "2.800" and "2,800" are 2800. */
const readNumber = (text: string, isWhole: boolean): number | null =>
  text.trim() === "" ? null : Number(plainNumber(text, isWhole));

/**
 * Null fits, so a number left empty is no error. NaN fails both comparisons, which is how text
 * that is no number gets refused. The value 2.5 fails for seatCount but passes for
 * capacityCubicMeters.
 */
const fits = (value: number | null, { min = 0, max, isWhole = true }: Range) =>
  value === null || (value >= min && value <= max && (!isWhole || Number.isInteger(value)));

/**
 * Goes through all the fields before it answers, so the form can show every error at once. Values
 * come back only when there is no error.
 */
export function validateVehicleForm(
  form: VehicleFormValues,
  { vehicleType, savedPlate, now = platformDate() }: VehicleFormContext,
): VehicleFormResult {
  const policy = vehicleFieldPolicy(vehicleType);
  const errors: VehicleFormErrors = {};
  const refuse = (field: VehicleFormFieldName) => {
    errors[field] = ERRORS[field];
  };

  if (!form.vehicleTypeId) refuse("vehicleTypeId");
  // Where the type has no plate, text left in the input is ignored and cannot fail.
  const plate = policy.licensePlate ? checkPlate(form.plate, { vehicleType, savedPlate }) : NO_PLATE;
  if ("error" in plate) errors.licensePlate = plate.error;
  if (policy.color && !form.color.trim()) refuse("color");
  if (policy.catalogIdentity && !form.brand) refuse("brandId");
  if (policy.catalogIdentity && !form.model) refuse("modelId");

  const ranges = rangesAt(now);
  const numbers = {} as Record<VehicleNumberField, number | null>;
  for (const name of NUMBER_FIELDS) {
    // Pallet slots have no entry of their own in the policy; they apply where a cargo length does.
    const applies = policy[name === "palletSlots" ? "cargoLengthCm" : name];
    // A number that does not apply becomes null, which fits accepts. So "60" seats is refused at a
    // limit of 50, but does not block a type without seats.
    numbers[name] = applies ? readNumber(form[name], ranges[name].isWhole ?? true) : null;
    if (!fits(numbers[name], ranges[name])) refuse(name);
  }

  // An empty list is truthy and passes; only a missing result counts as refused.
  const customIds = parseCustomEquipment(form.customEquipment);
  if (!customIds) refuse("customEquipment");
  // A plate error is already among the errors. The second test tells the compiler that plate holds
  // no error when it is spread below.
  if (Object.keys(errors).length > 0 || "error" in plate) return { ok: false, errors };

  const values = {
    ...numbers,
    ...plate,
    vehicleTypeId: form.vehicleTypeId,
    fieldPolicy: policy,
    brandId: (policy.catalogIdentity && form.brand?.id) || "",
    modelId: (policy.catalogIdentity && form.model?.id) || "",
    color: policy.color ? form.color.trim() : "",
    equipmentIds: joinEquipment(form, customIds ?? []),
  };
  return { ok: true, values };
}

type OutputName = keyof VehicleFormOutput;

/** Where a field of the form has another name or several in what is saved. */
const SAVED_AS: Partial<Record<keyof VehicleFormValues, OutputName[]>> = {
  brand: ["brandId"],
  model: ["modelId"],
  plate: ["licensePlate", "licensePlateCountry"],
  bodyStyleId: ["equipmentIds"],
  featureIds: ["equipmentIds"],
  customEquipment: ["equipmentIds"],
};

/**
 * What somebody has changed of the values that the form began with. Another type asks for other values: then it is all but the
 * colour and the plate that the vehicle keeps.
 */
export function vehicleFormChanges(
  began: VehicleFormValues,
  form: VehicleFormValues,
  output: VehicleFormOutput,
): Partial<VehicleFormOutput> {
  const changed = Object.keys(changedFields(began, form, [["brand", "model"]])) as (keyof VehicleFormValues)[];
  // One input can become several names, and several inputs the same one. A repeated equipmentIds
  // does no harm, because Object.fromEntries keeps one entry per name.
  const names = changed.flatMap((name) => SAVED_AS[name] ?? [name as OutputName]);
  if (!changed.includes("vehicleTypeId")) return Object.fromEntries(names.map((name) => [name, output[name]]));
  // An empty colour or plate is not kept back: if the new type has none, the empty text is handed
  // over in place of the old value.
  const kept: OutputName[] = [
    ...(output.color ? (["color"] as const) : []),
    ...(output.licensePlate ? (["licensePlate", "licensePlateCountry"] as const) : []),
  ];
  // A colour or plate that was changed along with the type is still handed over.
  const isKept = (name: string) => kept.some((own) => own === name && !names.includes(own));
  return Object.fromEntries(Object.entries(output).filter(([name]) => !isKept(name)));
}

type CheckedPlate = Pick<FleetVehicle, "licensePlate" | "licensePlateCountry"> | { error: VehicleFormErrorKey };

const NO_PLATE: CheckedPlate = { licensePlate: "", licensePlateCountry: "" };

/**
 * The order counts: first the saved plate, then the empty one, and only then the parser.
 */
function checkPlate(
  { text, country }: PlateValue,
  { vehicleType, savedPlate }: Pick<VehicleFormContext, "vehicleType" | "savedPlate">,
): CheckedPlate {
  const typed = text.trim();
  // Without a saved plate the first comparison is already false for any text, so the country is
  // not read.
  const isSaved = typed === savedPlate?.licensePlate.trim() && country === savedPlate.licensePlateCountry;
  // An empty text must not pass as saved, or a missing plate would escape the check for required
  // ones below.
  if (typed && isSaved) {
    return { licensePlate: savedPlate.licensePlate, licensePlateCountry: savedPlate.licensePlateCountry };
  }
  if (!typed) {
    const isRequired = vehicleType?.registrationPolicy === VehicleRegistrationPolicy.LICENSE_PLATE_REQUIRED;
    return isRequired ? { error: "plateRequired" } : NO_PLATE;
  }
  const { isValid, normalized } = parseGermanLicensePlate(typed, country);
  if (!isValid) return { error: country ? "foreignPlateInvalid" : "plateInvalid" };
  // The normalized spelling is saved, not the typed one.
  return { licensePlate: normalized, licensePlateCountry: country };
}
