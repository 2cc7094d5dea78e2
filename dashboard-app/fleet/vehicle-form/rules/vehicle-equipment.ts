import { laidOver } from "#app/runtime/records";

/** How a vehicle is built behind the cab. */
export const BODY_STYLES = [
  "panel_van",
  "box",
  "curtainsider",
  "flatbed",
  "refrigerated",
  "tipper",
  "swap_body",
  "container_chassis",
  "tanker",
] as const;

/** What it has on board for loading and securing goods. */
export const EQUIPMENT_FEATURES = [
  "tail_lift",
  "pallet_truck",
  "hand_truck",
  "loading_crane",
  "truck_mounted_forklift",
  "lashing_straps",
  "anti_slip_mats",
  "moving_blankets",
  "temperature_control",
  "adr",
  "trailer_coupling",
] as const;

const CUSTOM_PREFIX = "custom:";
const MAX_CUSTOM_LENGTH = 40;
const MAX_CUSTOM_COUNT = 20;

const isIn = (list: readonly string[], id: string) => list.includes(id);

export type VehicleEquipment = { bodyStyleId: string; featureIds: string[]; customEquipment: string };

/** Sorts a vehicle's equipment into what the form asks for. What it does not know keeps its name. */
export function splitEquipment(ids: readonly string[]): VehicleEquipment {
  const others = ids.filter((id) => !isIn(BODY_STYLES, id) && !isIn(EQUIPMENT_FEATURES, id));
  return {
    bodyStyleId: ids.find((id) => isIn(BODY_STYLES, id)) ?? "",
    featureIds: EQUIPMENT_FEATURES.filter((id) => ids.includes(id)),
    customEquipment: others
      .map((id) => (id.startsWith(CUSTOM_PREFIX) ? id.slice(CUSTOM_PREFIX.length) : id))
      .join(", "),
  };
}

/** The ids of equipment with names of the fleet's own, or null when the text makes no list. */
export function parseCustomEquipment(text: string): string[] | null {
  const names = [...new Set(text.split(",").map((name) => name.trim().replace(/\s+/g, " ")))].filter(Boolean);
  const isList = names.length <= MAX_CUSTOM_COUNT && names.every((name) => name.length <= MAX_CUSTOM_LENGTH);
  return isList ? names.map((name) => CUSTOM_PREFIX + name) : null;
}

export const joinEquipment = (
  { bodyStyleId, featureIds }: Omit<VehicleEquipment, "customEquipment">,
  customIds: readonly string[],
): string[] => [
  ...BODY_STYLES.filter((id) => id === bodyStyleId),
  ...EQUIPMENT_FEATURES.filter((id) => featureIds.includes(id)),
  ...customIds,
];

/** What somebody has changed of a vehicle's equipment, laid over what a colleague has made of it by `now`. It has one body. */
export function equipmentOver(found: readonly string[], typed: readonly string[], now: readonly string[]): string[] {
  const partsOf = (ids: readonly string[]) => ({
    body: ids.filter((id) => isIn(BODY_STYLES, id)),
    others: ids.filter((id) => !isIn(BODY_STYLES, id)),
  });
  const { body, others } = laidOver(partsOf(found), partsOf(typed), partsOf(now), [["body"]]);
  return [...body, ...others];
}
