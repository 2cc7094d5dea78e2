/*
 * Draws the axes around the plot and works out the margin they take up. Each axis is laid out from
 * the plot's edge outwards: line, ticks, labels, then title. How far one gets decides where the
 * next on the same side begins, so the first in the list lies closest to the plot. Label and title
 * boxes widen the margin axis by axis, while the rules are taken into account once at the end.
 */
import type { PositionScale } from "../scales/scale";
import type { AxisOptions, AxisTitle, RuleStyle } from "../scene/definition";
import type { GroupNode, LabelNode, Margin, RuleNode, SceneNode } from "../scene/scene";
import { valueKey } from "../scene/value-text";
import { labelBounds } from "../text/text-box";
import { evenMargin, GUIDE_MARGIN, growMarginForRules, marginAround, widerMargin } from "./margins";
import { ruleStyle } from "./rule-style";
import type { ScaleEntry } from "./scale-entries";
import { type AxisFrame, guideFontSize, thinTickLabels, tickLabels } from "./tick-labels";

/** Between two axes of one side, and between labels and the title. */
const AXIS_GAP = 8;
const TICK_SIZE = 4;
const TICK_PADDING = 4;

export type ShownAxis = { entry: ScaleEntry; scale: PositionScale; axis: AxisOptions };

/** Draws the axes, several of one side next to each other, and tells the margin they need. */
export function axesLayer(axes: readonly ShownAxis[], frame: AxisFrame): { node: GroupNode; margin: Margin } {
  const { chart } = frame;
  let margin = evenMargin(GUIDE_MARGIN);
  const offsets = { top: 0, right: 0, bottom: 0, left: 0 };
  const taken = new Set<ScaleEntry["side"]>();
  const children: SceneNode[] = [];

  for (const shown of axes) {
    const { side } = shown.entry;
    const lineWidth = shown.axis.line === false ? 0 : (shown.axis.line?.strokeWidth ?? 1);
    // A further axis also leaves room for its own line: if the first reaches 30, the next has an
    // offset of 30 + 8, plus 1 for its line. The set tells a side's first axis, which sits right
    // on the edge, from later ones.
    const offset = offsets[side] + (taken.has(side) ? lineWidth : 0);
    taken.add(side);
    margin = { ...margin, [side]: Math.max(margin[side], offset + GUIDE_MARGIN) };

    const drawn = drawAxis(shown, offset, frame);
    for (const label of drawn.labels) margin = widerMargin(margin, marginAround(label, chart));
    // A negative tick size points into the plot and can make the reach smaller than the offset;
    // the larger one keeps the next axis from moving inwards.
    offsets[side] = Math.max(offset, drawn.reach) + AXIS_GAP;
    children.push(...drawn.nodes);
  }
  const node: GroupNode = { kind: "group", key: "axes", className: "ts-chart__axes", ariaHidden: true, children };
  return { node, margin: growMarginForRules(margin, children, chart) };
}

/** One axis; `reach` is how far it gets from the plot's edge. */
function drawAxis({ entry, scale, axis }: ShownAxis, offset: number, frame: AxisFrame) {
  const { id, side } = entry;
  const { chart, theme, measureText } = frame;
  const horizontal = side === "top" || side === "bottom";
  // Coordinates grow to the right and downwards, so outwards means smaller values at the top and
  // left.
  const outward = side === "top" || side === "left" ? -1 : 1;
  const edge = {
    top: chart.y,
    right: chart.x + chart.width,
    bottom: chart.y + chart.height,
    left: chart.x,
  }[side];
  const position = edge + outward * offset;
  const style = (line: unknown): RuleStyle => ({ stroke: theme.foreground, strokeOpacity: 0.28, ...ruleStyle(line) });

  const ticks = axis.ticks === false ? undefined : (axis.ticks ?? {});
  // Ticks without a line keep their padding, so labels then start 4 pixels from the axis by
  // default instead of 8. With ticks set to false both are 0.
  const tickSize = !ticks || ticks.line === false ? 0 : (ticks.size ?? TICK_SIZE);
  const tickPadding = ticks ? (ticks.padding ?? TICK_PADDING) : 0;

  const rules: RuleNode[] = [];
  if (axis.line !== false) {
    const ends = horizontal
      ? { x1: chart.x, y1: position, x2: chart.x + chart.width, y2: position }
      : { x1: position, y1: chart.y, x2: position, y2: chart.y + chart.height };
    rules.push({ kind: "rule", key: `${id}-axis`, ...ends, style: style(axis.line) });
  }
  if (tickSize !== 0) {
    const end = position + outward * tickSize;
    for (const { value, position: at } of scale.ticks) {
      const ends = horizontal ? { x1: at, y1: position, x2: at, y2: end } : { x1: position, y1: at, x2: end, y2: at };
      rules.push({ kind: "rule", key: `${id}-tick-rule:${valueKey(value)}`, ...ends, style: style(ticks?.line) });
    }
  }

  const thin = axis.tickLabels ? axis.tickLabels.thin : undefined;
  const all = tickLabels(entry, scale, axis, position, tickSize + tickPadding, frame);
  const labels = thinTickLabels(all, thin, horizontal && scale.type === "band");
  const boxes = labels.map(({ bounds }) => bounds);
  const reachOf = (box: { x: number; y: number; width: number; height: number }) =>
    ({
      top: edge - box.y,
      right: box.x + box.width - edge,
      bottom: box.y + box.height - edge,
      left: edge - box.x,
    })[side];
  // Measured from the plot's edge, not from this axis's own line: with the edge at 200, a bottom
  // label from 208 to 220 reaches 20.
  let reach = Math.max(offset + tickSize, ...boxes.map(reachOf));

  const nodes: SceneNode[] = [...rules, ...labels.map(({ node }) => node)];
  const title = axisTitle(axis);
  if (title) {
    // The title goes beyond the reach of the tick labels, so those must be measured first. Its own
    // box then extends the reach for the next axis.
    const node = titleNode(title, `${id}-label`, side, position, edge + outward * reach, frame);
    const box = labelBounds(node, measureText);
    boxes.push(box);
    reach = Math.max(reach, reachOf(box));
    nodes.push(node);
  }
  return { nodes, labels: boxes, reach };
}

/** The title of an axis, if it has one. */
export function axisTitle(axis: false | AxisOptions | undefined): AxisTitle | undefined {
  const label = axis ? axis.label : undefined;
  const title = typeof label === "string" ? { text: label } : label;
  // A title with an empty text counts as none, so no space is kept for it.
  return title?.text ? title : undefined;
}

function titleNode(
  title: AxisTitle,
  key: string,
  side: ScaleEntry["side"],
  position: number,
  outermost: number,
  { chart, theme, surfaceWidth, measureText }: AxisFrame,
): LabelNode {
  const horizontal = side === "top" || side === "bottom";
  const outward = side === "top" || side === "left" ? -1 : 1;
  // A given offset counts from the axis line and ignores how far the labels reach; a negative one
  // is taken as 0.
  const fixed = typeof title.offset === "number" ? position + outward * Math.max(0, title.offset) : undefined;
  const node: LabelNode = {
    kind: "label",
    key,
    text: title.text,
    x: chart.x + chart.width / 2,
    y: chart.y + chart.height / 2,
    anchor: "middle",
    fontSize: title.fontSize ?? (horizontal ? guideFontSize(surfaceWidth) : 11),
    fontWeight: title.fontWeight ?? 600,
    style: {
      fill: title.fill ?? theme.foreground,
      ...(title.opacity === undefined ? { fillOpacity: 0.76 } : { opacity: title.opacity }),
    },
  };
  if (horizontal) {
    // Below the plot the text hangs from its y, so the gap lies between the labels and the top of
    // the title. With a fixed offset, y is the text's baseline instead.
    const hanging = side === "bottom" && fixed === undefined;
    return { ...node, y: fixed ?? outermost + outward * AXIS_GAP, baseline: hanging ? "hanging" : "auto" };
  }
  // The turned title is first measured at x 0 to learn how far its box extends towards the plot.
  // On the left, with the outermost label at 30 and a box from -7 to 7, x becomes 30 - 8 - 7 = 15,
  // and the box ends at 22, just the gap away. A fixed offset skips this and sets x directly.
  const turned: LabelNode = { ...node, x: 0, rotate: outward * 90, baseline: "middle" };
  const box = labelBounds(turned, measureText);
  const inner = outward < 0 ? box.x + box.width : box.x;
  return { ...turned, x: fixed ?? outermost + outward * AXIS_GAP - inner };
}
