/*
 * Makes the tick labels of an axis and thins them where they collide. tickLabels turns the ticks,
 * plus any values that must be kept, into label nodes with measured bounds. thinTickLabels works
 * on those bounds alone: hard labels are set first, and soft ones join only where they leave
 * enough room. For categories evenLabels picks the soft candidates, so that the gaps between them
 * look regular.
 */
import type { PositionScale } from "../scales/scale";
import type { AxisOptions, ChartTheme, Thinning, Tick, TickLabelOptions } from "../scene/definition";
import type { Box, LabelNode, TextAnchor } from "../scene/scene";
import { sameValue, valueKey, valueText } from "../scene/value-text";
import { labelBounds, type TextMeasure } from "../text/text-box";
import type { ScaleEntry } from "./scale-entries";

/** Below this width of the surface, texts are smaller. */
const NARROW_SURFACE = 360;
const MIN_GAP = 4;

export type TickLabel = {
  value: unknown;
  node: LabelNode;
  bounds: Box;
  /** Stays even where it collides. */
  hard: boolean;
};

export type AxisFrame = {
  chart: Box;
  theme: ChartTheme;
  surfaceWidth: number;
  measureText: TextMeasure;
  rightToLeft: boolean;
};

export function guideFontSize(surfaceWidth: number): number {
  return surfaceWidth < NARROW_SURFACE ? 10 : 11;
}

/** The ticks of a scale, and the values that must be labelled whatever happens. */
function ticksWithKeep(scale: PositionScale, axis: AxisOptions, thin: TickLabelOptions["thin"]) {
  // With thinning turned off there is no list to keep, and the scale's own ticks are all there is.
  const keep = (thin ? thin.keep : undefined) ?? [];
  const format = (axis.ticks ? axis.ticks.format : undefined) ?? valueText;
  const ticks = scale.ticks.map((tick) => ({ ...tick, hard: keep.some((value) => sameValue(value, tick.value)) }));
  // A kept value that is no tick gets a label of its own, unless the scale cannot place it at a
  // finite position. These stand at the end of the list, not in order along the axis.
  const added = keep
    .filter((value) => !ticks.some((tick) => sameValue(value, tick.value)))
    .map((value) => ({ value, position: scale.map(value), label: format(value), hard: true }))
    .filter(({ position }) => Number.isFinite(position));
  return [...ticks, ...added];
}

/** The labels of one axis, each with the room it takes. `distance` leads from the axis to the labels. */
export function tickLabels(
  { id, side }: ScaleEntry,
  scale: PositionScale,
  axis: AxisOptions,
  axisPosition: number,
  distance: number,
  { theme, surfaceWidth, measureText, rightToLeft }: AxisFrame,
): TickLabel[] {
  if (axis.tickLabels === false) return [];
  const options = axis.tickLabels ?? {};
  const horizontal = side === "top" || side === "bottom";
  // Points away from the plot: towards smaller coordinates at the top and left, towards larger
  // ones at the bottom and right.
  const outward = side === "top" || side === "left" ? -1 : 1;
  const anchor = edgeAnchor(side, options.rotate ?? 0, rightToLeft);

  return ticksWithKeep(scale, axis, options.thin).map(({ value, position, label: text, hard }, index) => {
    const tick: Tick = { value, index, position, bandwidth: scale.bandwidth };
    // Most options are either a plain value or a function of the tick; this settles both to a
    // value.
    const own = <Value>(option: Value | ((tick: Tick) => Value) | undefined) =>
      typeof option === "function" ? (option as (tick: Tick) => Value)(tick) : option;
    const fontSize = own(options.fontSize) ?? guideFontSize(surfaceWidth);
    const [dx, dy] = [own(options.dx) ?? 0, own(options.dy) ?? 0];
    const { opacity } = options;
    // The look at rest is the opacity with neither focus nor pointer. A function is also kept on
    // the node as focusOpacity, to be asked again when the focus changes.
    const still = typeof opacity === "function" ? opacity(tick, null, null) : opacity;
    // Below an axis at 180, with a distance of 6 and a font size of 10, the baseline lies at 180 +
    // 6 + 8 = 194; the 0.8 leaves room for the height of the letters. Beside an axis the label is
    // centred on its tick instead.
    const node: LabelNode = {
      kind: "label",
      key: `${id}-tick-label:${valueKey(value)}`,
      text,
      x: horizontal ? position + dx : axisPosition + outward * distance + dx,
      y: horizontal ? axisPosition + outward * (distance + 0.8 * fontSize) + dy : position + dy,
      anchor: own(options.anchor) ?? anchor,
      ...(!horizontal && { baseline: "middle" as const }),
      ...(options.rotate && { rotate: options.rotate }),
      fontSize,
      fontWeight: own(options.fontWeight),
      style: { fill: theme.muted, ...(still === undefined ? { fillOpacity: 0.68 } : { opacity: still }) },
      ...(typeof opacity === "function" && {
        focusOpacity: (focus, pointer) => opacity(tick, focus, pointer),
      }),
    };
    return { value, node, bounds: labelBounds(node, measureText), hard };
  });
}

/** Labels end at their axis; turned ones end at their tick. */
function edgeAnchor(side: ScaleEntry["side"], rotate: number, rightToLeft: boolean): TextAnchor {
  const alignsRight = side === "left" || ((side === "top" || side === "bottom") && rotate < 0);
  const alignsLeft = side === "right" || ((side === "top" || side === "bottom") && rotate > 0);
  if (!alignsLeft && !alignsRight) return "middle";
  // Start and end follow the reading direction, so right-to-left text swaps them: a label left of
  // its axis is anchored at its end, but at its start when read from right to left.
  return alignsRight !== rightToLeft ? "end" : "start";
}

/** Leaves out labels that would run into others; of categories so that the rest stand at even distances. */
export function thinTickLabels(
  labels: readonly TickLabel[],
  thin: false | Thinning | undefined,
  areCategories = false,
): TickLabel[] {
  if (thin === false || labels.length < 2) return [...labels];
  const gap = Math.max(0, thin?.minGap ?? MIN_GAP);
  const soft = labels.filter(({ hard }) => !hard);
  // The first and last soft labels are tried before the rest, so that their neighbours give way to
  // them. Categories ignore this, as their even row already tries to hold both.
  const ends = thin?.priority === "ends" ? [soft[0], soft.at(-1)] : [];
  // Hard labels go in unchecked, so two of them may overlap each other.
  const kept = new Set(labels.filter(({ hard }) => hard));
  for (const label of areCategories ? evenLabels(soft, gap) : [...ends, ...soft]) {
    // The ends come round a second time among the soft labels; a label is not compared with
    // itself, and adding it again to the set changes nothing.
    if (label && ![...kept].some((other) => other !== label && collide(label.bounds, other.bounds, gap))) {
      kept.add(label);
    }
  }
  // Filtering the input restores its order, which the set lost by taking hard labels and ends
  // first.
  return labels.filter((label) => kept.has(label));
}

/** As many labels as fit side by side at even distances, the first and the last among them. */
function evenLabels(labels: readonly TickLabel[], gap: number): readonly TickLabel[] {
  const last = labels.length - 1;
  const row = (steps: number) => {
    const chosen: TickLabel[] = [];
    for (let step = 0; step <= steps; step++) {
      // Rounding keeps the distances even to within one label: 31 labels in 7 steps give indexes
      // 0, 4, 9, 13 and so on up to 30.
      const label = labels[Math.round((step * last) / steps)];
      const before = chosen.at(-1);
      if (!label || (before && collide(before.bounds, label.bounds, gap))) return undefined;
      chosen.push(label);
    }
    return chosen;
  };
  // Starts with every label and takes one step fewer each time, so the first row without a
  // collision is the fullest. It stops before 0 steps, which would divide by zero.
  for (let steps = last; steps > 0; steps--) {
    const chosen = row(steps);
    if (chosen) return chosen;
  }
  // Reached when even the first and last collide, or with a single label; an empty list stays
  // empty.
  return labels.slice(0, 1);
}

/**
 * Boxes collide only if they come too near in both directions. A box from 0 to 20 with a gap of 4
 * collides with one that starts at 23, but not with one at 24.
 */
function collide(one: Box, other: Box, gap: number): boolean {
  return (
    one.x < other.x + other.width + gap &&
    other.x < one.x + one.width + gap &&
    one.y < other.y + other.height + gap &&
    other.y < one.y + one.height + gap
  );
}
