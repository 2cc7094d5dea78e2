/*
 * Wraps several sub-marks that share one center into a single chart mark. The sub-marks read their
 * data once at initialization, which yields the color values for the chart's color scale and the
 * angle and radius values for the polar scales. Rendering then resolves the layout, checks that
 * the scales the sub-marks name exist, and collects guides, nodes and focus points into one group.
 * Scale names are settled before rendering, since the layout finds a scale's users by name.
 */
import type { ChartTheme } from "../scene/definition";
import { type ChartMark, createMark, type MarkContext, type MarkStates } from "../scene/mark";
import type { FocusPoint, SceneNode } from "../scene/scene";
import { mergeTransitions, type StateDefinition, type Transition } from "../scene/states";
import { type PolarFrameOptions, type PolarLayout, resolvePolarLayout } from "./polar-layout";

/** A mark around a center, once it has read its data. */
export type PolarInstance = {
  id: string;
  states?: MarkStates;
  colorValues: readonly unknown[];
  angleValues?: readonly unknown[];
  radiusValues?: readonly unknown[];
  includeZeroRadius?: boolean;
  /**
   * Stands in for a missing `angleScale`: the mark then uses the scale with the id `angle`. An
   * explicit name wins.
   */
  requiresAngleScale?: boolean;
  requiresRadiusScale?: boolean;
  angleScale?: string;
  radiusScale?: string;
  motion?: Transition;
  render: (context: { layout: PolarLayout; color: (value: unknown) => string; theme: ChartTheme }) => {
    nodes: readonly SceneNode[];
    points: readonly FocusPoint[];
  };
};

export type PolarSubMark = { initialize: (context: MarkContext & { parentId: string }) => PolarInstance };

/** Lines and labels around the center. */
export type PolarGuide = (context: { layout: PolarLayout; theme: ChartTheme; index: number; parentId: string }) => {
  background?: readonly SceneNode[];
  foreground?: readonly SceneNode[];
};

type PolarOptions = PolarFrameOptions & {
  id?: string;
  marks: readonly PolarSubMark[];
  states?: readonly StateDefinition[];
  motion?: Transition;
  renderer?: unknown;
  guides?: readonly PolarGuide[];
  className?: string;
};

/** Places marks around a center, such as the slices of a pie. */
export function polarMark(options: PolarOptions): ChartMark {
  const { marks, states, guides = [], className } = options;
  return createMark(
    ({ markIndex }) => {
      const id = options.id ?? `polar-${markIndex}`;
      const instances = marks.map((mark, index) => {
        // `markIndex` counts within this polar mark, not within the chart. The parent's id goes
        // along for sub-marks that need to tell themselves apart between two polar marks.
        const made = mark.initialize({ markIndex: index, parentId: id, states });
        return {
          ...made,
          angleScale: made.angleScale ?? (made.requiresAngleScale ? "angle" : undefined),
          radiusScale: made.radiusScale ?? (made.requiresRadiusScale ? "radius" : undefined),
        };
      });
      return {
        id,
        channels: { color: { scale: "color", values: instances.flatMap(({ colorValues }) => colorValues) } },
        motion: mergeTransitions([options.motion, ...instances.map(({ motion }) => motion)]),
        render({ chart, layout: { typography }, theme, color }) {
          const layout = resolvePolarLayout(chart, options, instances, typography?.direction);
          // Must come before guides and sub-marks draw, as they may look up a scale by name and
          // rely on it being there.
          for (const instance of instances) checkScales(id, instance, layout);
          const drawnGuides = guides.map((guide, index) => guide({ layout, theme, index, parentId: id }));
          const drawn = instances.map((instance) => ({ instance, ...instance.render({ layout, color, theme }) }));
          // Later children are painted over earlier ones, so background guides lie under the marks
          // and foreground guides above them.
          const children = [
            ...drawnGuides.flatMap(({ background = [] }) => background),
            ...drawn.flatMap(({ instance, nodes, points }) => withStates(instance, nodes, points)),
            ...drawnGuides.flatMap(({ foreground = [] }) => foreground),
          ];
          // The group is moved to the center, so its children use coordinates around 0,0. The
          // focus points are returned beside the group and do not get this shift from it.
          const { centerX: translateX, centerY: translateY } = layout;
          const classes = className ? `ts-chart__polar ${className}` : "ts-chart__polar";
          return {
            nodes: [{ kind: "group", key: id, className: classes, ariaHidden: true, translateX, translateY, children }],
            points: drawn.flatMap(({ points }) => points),
          };
        },
      };
    },
    options.motion,
    options.renderer,
  );
}

function withStates({ id, states }: PolarInstance, nodes: readonly SceneNode[], points: readonly FocusPoint[]) {
  if (!states) return nodes;
  // The extra group ties the states to this sub-mark's own nodes and points. Its key has a prefix
  // to keep it apart from a node keyed with the bare id.
  return [{ kind: "group", key: `states:${id}`, states: { ...states, points }, children: nodes } satisfies SceneNode];
}

function checkScales(id: string, { angleScale, radiusScale }: PolarInstance, { scales }: PolarLayout): void {
  for (const [name, channel] of [[angleScale, "angle"] as const, [radiusScale, "radius"] as const]) {
    // A mark without a scale name passes. An unknown name and a scale of the other channel both
    // fail here, because a missing scale has no channel to match.
    if (name !== undefined && scales[name]?.channel !== channel) {
      throw new TypeError(`Polar mark "${id}" requires a configured ${channel} scale "${name}"`);
    }
  }
}
