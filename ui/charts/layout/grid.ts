/*
 * Builds the group of grid rules for the plot: each tick of each scale it is given becomes one
 * rule that spans the plot from edge to edge.
 */
import type { PositionScale } from "../scales/scale";
import type { ChartTheme } from "../scene/definition";
import type { Box, GroupNode, RuleNode } from "../scene/scene";
import { valueKey } from "../scene/value-text";
import { ruleStyle } from "./rule-style";
import type { ScaleEntry } from "./scale-entries";

/** Fine lines across the plot, one for each tick. */
export function gridLayer(
  grids: readonly { entry: ScaleEntry; scale: PositionScale }[],
  { x, y, width, height }: Box,
  theme: ChartTheme,
): GroupNode {
  const children = grids.flatMap(({ entry, scale }) =>
    scale.ticks.map(({ value, position }): RuleNode => {
      // A tick at 120 on an x scale gives an upright rule at x 120 over the plot's full height; on
      // a y scale it gives a level rule at y 120.
      const ends =
        entry.channel === "x"
          ? { x1: position, y1: y, x2: position, y2: y + height }
          : { x1: x, y1: position, x2: x + width, y2: position };
      const style = ruleStyle(entry.options?.grid);
      return { kind: "rule", key: `${entry.id}-grid:${valueKey(value)}`, ...ends, ...(style && { style }) };
    }),
  );
  return {
    kind: "group",
    key: "grid",
    className: "ts-chart__grid",
    ariaHidden: true,
    style: { stroke: theme.grid, strokeOpacity: 0.11, strokeWidth: 1 },
    children,
  };
}
