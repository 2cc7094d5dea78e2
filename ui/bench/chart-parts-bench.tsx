/*
 * Builds two charts from hand-written engine parts. In the first, a polar mark places dots and
 * their outline around a center, a guide adds rings and hour labels by the same scales, and a
 * portal moves the tooltip to the end of the body. The second groups bars by site and carries a
 * control whose buttons set the chart's state focus. Data and definitions are fixed and made once
 * with the module, so the component only places them.
 */
import {
  bandScale,
  barY,
  type ChartDefinition,
  chartTooltip,
  type FocusPoint,
  type HostControl,
  linearScale,
  type PolarGuide,
  type PolarSubMark,
  pointScale,
  polarMark,
  SvgChart,
} from "#ui/charts/engine";
import { BenchCase, BenchSection } from "./bench-section";

type Hour = { hour: string; trucks: number };
/**
 * The index gives the hour, in steps of three: the fifth value, 9, belongs to 12:00 and the last,
 * 10, to 21:00.
 */
const hours: Hour[] = [4, 2, 1, 3, 9, 14, 12, 10].map((trucks, index) => ({ hour: `${index * 3}:00`, trucks }));

/** A dot for each hour, and the shape that they make. */
const dots: PolarSubMark = {
  // Hands over the hours and truck counts for the two scales first; render then maps the same
  // values through them. An hour that is missing from angleValues would have no place of its own
  // on the scale.
  initialize: ({ parentId }) => ({
    id: `${parentId}:dots`,
    colorValues: [],
    angleValues: hours.map(({ hour }) => hour),
    radiusValues: hours.map(({ trucks }) => trucks),
    includeZeroRadius: true,
    requiresAngleScale: true,
    requiresRadiusScale: true,
    render({ layout: { centerX, centerY, scales } }) {
      const markId = `${parentId}:dots`;
      const placed = hours.map((datum, datumIndex) => {
        const angle = scales.angle?.map(datum.hour) ?? 0;
        const radius = scales.radius?.map(datum.trucks) ?? 0;
        // Angle 0 points up and angles grow clockwise, because y grows downwards in SVG. At a
        // radius of 50, angle 0 gives 0, -50 and a quarter turn gives 50, 0.
        const [x, y] = [Math.sin(angle) * radius, -Math.cos(angle) * radius];
        // The focus point adds the center to its position, while the drawn nodes keep the bare
        // offset. With the center at 200, 130 and an offset of 50, 0, the point lies at 250, 130
        // and the dot node at 50, 0. Using one for the other would part the focus from its dot.
        const point: FocusPoint = {
          key: `${markId}:${datum.hour}`,
          markId,
          group: null,
          groupLabel: "",
          datum,
          datumIndex,
          xValue: datum.hour,
          yValue: datum.trucks,
          x: centerX + x,
          y: centerY + y,
          color: "currentColor",
          polar: { centerX, centerY, angle, radius },
        };
        return { x, y, point };
      });
      // The const assertion keeps each pair a tuple of two; without it the type would widen to an
      // array of any length.
      const shape = placed.map(({ x, y }) => [x, y] as const);
      return {
        points: placed.map(({ point }) => point),
        nodes: [
          { kind: "area", key: `${markId}:shape`, points: shape, style: { fill: "currentColor", fillOpacity: 0.1 } },
          ...placed.map(({ x, y, point }) => ({
            kind: "dot" as const,
            key: point.key,
            x,
            y,
            radius: 3,
            style: { fill: point.color },
            interaction: { point },
          })),
        ],
      };
    },
  }),
};

/** Rings for the values, and the hours around them. */
const clockFace: PolarGuide = ({ layout: { scales, radius }, theme }) => ({
  background: scales.radius?.ticks(3).map((value) => ({
    kind: "dot",
    key: `ring:${value}`,
    x: 0,
    y: 0,
    radius: scales.radius?.map(value) ?? 0,
    style: { fill: "none", stroke: theme.grid, strokeOpacity: 0.2 },
  })),
  foreground: scales.angle?.ticks().map((hour) => {
    const angle = scales.angle?.map(hour) ?? 0;
    // Labels stand 16 outside the outer radius: at a radius of 80 the topmost one is at y -96. The
    // inset of 30 in the definition leaves room for them.
    const [x, y] = [Math.sin(angle) * (radius + 16), -Math.cos(angle) * (radius + 16)];
    const look = { anchor: "middle", baseline: "middle", fontSize: 11, style: { fill: theme.muted } } as const;
    return { kind: "label", key: `hour:${hour}`, text: String(hour), x, y, ...look };
  }),
});

/** Shows a tooltip above everything else on the page, where nothing can cut it. */
const topLayer = {
  create({ container, element }: { container: HTMLElement; element: HTMLElement }) {
    // A manual popover does not close on Escape or on a click elsewhere, so its closing is left to
    // hide below.
    element.popover = "manual";
    // Has to come before position runs, since showPopover throws for an element that is not in the
    // document.
    document.body.append(element);
    return {
      update() {},
      position({ anchor }: { anchor: { x: number; y: number } }) {
        element.showPopover();
        const { left, top } = container.getBoundingClientRect();
        // The rectangle is measured from the viewport, as fixed positions are, and the anchor from
        // the container. A container at 100, 50 and an anchor at 40, 30 put the tooltip at 152,
        // 92. The margin is set to 0 because browsers give popovers an automatic one, which would
        // move it from there.
        const place = { left: `${left + anchor.x + 12}px`, top: `${top + anchor.y + 12}px` };
        Object.assign(element.style, { position: "fixed", margin: "0", ...place });
        return true;
      },
      hide: () => element.hidePopover(),
      destroy() {},
    };
  },
};

/**
 * The straight x and y scales are null, as the polar mark brings its own for angle and radius.
 */
const clock: ChartDefinition = {
  marks: [
    polarMark({
      marks: [dots],
      guides: [clockFace],
      inset: 30,
      scales: { angle: { scale: pointScale }, radius: { scale: linearScale, nice: true } },
    }),
  ],
  scales: { x: null, y: null },
  tooltip: {
    ...chartTooltip,
    portal: topLayer,
    format({ datum }) {
      const { hour, trucks } = datum as Hour;
      return `${hour}\n${trucks} trucks`;
    },
  },
};

const sites = ["North", "South"];
/**
 * Six rows, with a factor of 2 for North and 3 for South: North gets 2, 4 and 6 trucks, South 3, 6
 * and 9.
 */
const visits = sites.flatMap((site, place) =>
  ["Mon", "Tue", "Wed"].map((day, index) => ({ site, day, trucks: (place + 2) * (index + 1) })),
);

/** Names in a corner of the chart; the bars of the others step back. */
const siteNames: HostControl["extension"] = {
  id: "site-names",
  create(container, _surface, setStateFocus) {
    const element = document.createElement("div");
    element.className = "absolute top-0 left-10 flex gap-3 text-sm";
    container.append(element);
    return {
      element,
      update(_control, { points }) {
        // The buttons are made anew on each update, because their handlers hold the points of that
        // update. A site without points passes null, the same as losing focus does.
        const names = sites.map((site) => {
          const name = document.createElement("button");
          name.textContent = site;
          const group = points.filter((point) => point.group === site);
          const [primary] = group;
          name.onfocus = () => setStateFocus(primary ? { primary, group, source: "site-names", pinned: false } : null);
          name.onblur = () => setStateFocus(null);
          return name;
        });
        element.replaceChildren(...names);
      },
      destroy: () => element.remove(),
    };
  },
};

/**
 * The site is the z value and so the group of each bar, which the name buttons compare with their
 * own site to find the bars to focus.
 */
const bySite: ChartDefinition = {
  marks: [
    barY(visits, {
      id: "bars",
      x: "day",
      y: "trucks",
      z: "site",
      layout: { type: "group" },
      states: [{ when: "unfocused", style: { opacity: 0.35 } }],
    }),
  ],
  scales: { x: { scale: () => bandScale().padding(0.2) }, y: { scale: linearScale, nice: true } },
  controls: [{ id: "sites", resolve: () => ({ controls: [{ extension: siteNames, key: "names" }] }) }],
};

/** Charts whose parts the engine does not bring: marks around a center, tooltips elsewhere, controls. */
export function ChartPartsBench() {
  return (
    <BenchSection title="Charts with parts of your own">
      <div className="grid gap-6 text-trovela-navy lg:grid-cols-2">
        <BenchCase name="Around the clock">
          <SvgChart ariaLabel="Trucks by hour" definition={clock} height={260} />
        </BenchCase>
        <BenchCase name="With names to choose from">
          <SvgChart ariaLabel="Trucks by site" definition={bySite} height={260} />
        </BenchCase>
      </div>
    </BenchSection>
  );
}
