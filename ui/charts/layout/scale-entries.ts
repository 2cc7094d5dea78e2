import type { PositionScale } from "../scales/scale";
import type { ChartDefinition, ScaleEntryOptions } from "../scene/definition";
import type { MarkInstance } from "../scene/mark";

/** What the marks read along one scale. */
export type ScaleChannels = {
  values: unknown[];
  includeZero: boolean;
  /**
   * True once a mark that is more than a focus guide uses the scale; such a mark cannot do without
   * a real scale.
   */
  materialized: boolean;
  channel: "x" | "y";
};

export type ScaleEntry = {
  id: string;
  channel: "x" | "y";
  side: "top" | "right" | "bottom" | "left";
  /**
   * Null means that the definition names the scale but leaves it out on purpose.
   */
  options: ScaleEntryOptions | null;
  channels?: ScaleChannels;
};

/** Gathers the values that the marks put on each scale. */
export function collectScaleChannels(marks: readonly MarkInstance[]): Map<string, ScaleChannels> {
  const found = new Map<string, ScaleChannels>();
  for (const mark of marks) {
    for (const [name, { scale, values, includeZero = false }] of Object.entries(mark.channels)) {
      // Other channels, such as colour, are no position scales and are handled elsewhere.
      if (name !== "x" && name !== "y") continue;
      if (scale === "color") throw new TypeError('Position scales cannot use reserved ID "color"');
      const known = found.get(scale) ?? { values: [], includeZero: false, materialized: false, channel: name };
      if (known.channel !== name) {
        throw new TypeError(`Chart scale "${scale}" cannot materialize both x and y channels`);
      }
      // Builds a new entry and a new array by concat, so the values that belong to a mark are
      // never changed. Both flags stay true once any mark has set them.
      found.set(scale, {
        channel: name,
        values: known.values.concat(values),
        includeZero: known.includeZero || includeZero,
        materialized: known.materialized || !mark.focusGuideOnly,
      });
    }
  }
  return found;
}

/** The scales of a definition with their direction, side and values; refuses what does not fit together. */
export function resolveScaleEntries(
  { scales }: Pick<ChartDefinition, "scales">,
  used: ReadonlyMap<string, ScaleChannels>,
): ScaleEntry[] {
  if (!scales || !Object.hasOwn(scales, "x") || !Object.hasOwn(scales, "y")) {
    throw new TypeError("Chart scales must define reserved `x` and `y` entries");
  }
  // Checked before the entries are built, since the map below walks only the configured scales and
  // would pass over an unknown id.
  for (const id of used.keys()) {
    if (!Object.hasOwn(scales, id)) {
      throw new TypeError(`Chart scale "${id}" is used by a mark but is not configured`);
    }
  }
  return Object.entries(scales).map(([id, options]) => {
    if (id === "color") throw new TypeError('Position scales cannot use reserved ID "color"');
    const channels = used.get(id);
    const channel = entryChannel(id, options, channels);
    const side = options?.side ?? (channel === "x" ? "bottom" : "left");
    // The two sides of this test must agree: "top" is a level side and fits only x. For y with
    // "top" it compares true with false and throws; for y with "left" both are false and the entry
    // passes.
    if ((side === "bottom" || side === "top") !== (channel === "x")) {
      throw new TypeError(`Chart scale "${id}" uses ${channel} and cannot render an axis on the ${side} side`);
    }
    return { id, channel, side, options, channels };
  });
}

function entryChannel(id: string, options: ScaleEntryOptions | null, used: ScaleChannels | undefined): "x" | "y" {
  const reserved = id === "x" || id === "y" ? id : undefined;
  // The ids x and y fix their own direction. A named scale has to state one, except when it is
  // null: then it follows the marks that use it, or falls back to x.
  const channel = reserved ?? options?.channel ?? (options === null ? (used?.channel ?? "x") : undefined);
  if (!channel) throw new TypeError(`Named chart scale "${id}" requires channel: "x" or channel: "y"`);
  const other = [options?.channel, used?.channel].find((given) => given && given !== channel);
  if (other) throw new TypeError(`Chart scale "${id}" is configured for ${channel} but is used as ${other}`);
  return channel;
}

/** Stands for a scale that the definition leaves out. */
export function unconfiguredScale({ id, options, channels }: ScaleEntry): PositionScale {
  if (channels?.materialized) {
    throw new TypeError(
      options === null
        ? `Chart scale "${id}" cannot be null when a mark materializes its channel`
        : `Chart scale "${id}" requires a configured scale when a mark materializes its channel`,
    );
  }
  return {
    id,
    type: "none",
    domain: [],
    ticks: [],
    bandwidth: 0,
    map() {
      throw new TypeError(`Chart scale "${id}" is not configured`);
    },
  };
}
