/**
 * Matches a colour typed as free text, in English or German, to one of twelve palette entries. The
 * space-separated names are spread into one lookup map, which the resolver asks first with the
 * whole text and then word by word. A whole-text match yields a key and its translation, while a
 * single matching word lends just its swatch.
 */
const COLORS = {
  black: { hex: "#1f2328", names: "black schwarz" },
  white: { hex: "#ffffff", names: "white weiß weiss" },
  silver: { hex: "#c3c7cc", names: "silver silber" },
  gray: { hex: "#7d838a", names: "gray grey grau anthrazit anthracite" },
  red: { hex: "#c8322b", names: "red rot" },
  blue: { hex: "#2d6cc0", names: "blue blau" },
  navy: { hex: "#1d2f5c", names: "navy dunkelblau marineblau" },
  green: { hex: "#2f7d4f", names: "green grün gruen" },
  yellow: { hex: "#f0c419", names: "yellow gelb" },
  orange: { hex: "#e8791e", names: "orange" },
  brown: { hex: "#7a4a2b", names: "brown braun" },
  beige: { hex: "#d9c8a9", names: "beige" },
} as const;

export type VehicleColorKey = keyof typeof COLORS;

export const VEHICLE_COLOR_KEYS = Object.freeze(Object.keys(COLORS) as VehicleColorKey[]);

/** A vehicle's colour: one of ours, or the fleet's own word with the nearest swatch. */
export type ResolvedVehicleColor = {
  key: VehicleColorKey | null;
  labelKey: `vehicleColors.${VehicleColorKey}` | null;
  hex: string | null;
  label: string;
};

/**
 * Splitting at spaces means that a name must be one lower-case word here, since the resolver
 * lowers its input before the lookup.
 */
const colorsByName = new Map(
  VEHICLE_COLOR_KEYS.flatMap((key) => COLORS[key].names.split(" ").map((name) => [name, key] as const)),
);

export function resolveVehicleColor(text: string | null | undefined): ResolvedVehicleColor | null {
  const trimmed = text?.trim();
  if (!trimmed) return null;
  const label = trimmed.charAt(0).toLocaleUpperCase() + trimmed.slice(1);
  const name = trimmed.toLowerCase();
  const key = colorsByName.get(name);
  if (key) return { key, labelKey: `vehicleColors.${key}`, hex: COLORS[key].hex, label };
  // "metallic-grün" splits into "metallic" and "grün"; the first known word wins, so green's hex
  // goes out with a null key. The class lists ä, ö, ü and ß so that German names stay whole.
  const near = name
    .split(/[^a-zäöüß]+/)
    .map((word) => colorsByName.get(word))
    .find(Boolean);
  return { key: null, labelKey: null, hex: near ? COLORS[near].hex : null, label };
}
