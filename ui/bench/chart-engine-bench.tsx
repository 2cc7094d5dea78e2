/*
 * Renders three charts straight from engine definitions: two bar charts that share one focus
 * object, and a line chart whose focus a button can set from outside. The definitions of the bar
 * charts are memoised in the component, that of the line chart is built once with the module. On
 * render the line chart leaves its interaction object and its points in refs; its tooltip body
 * goes to state, from which the component fills the tooltip through a portal.
 */
import { type ComponentProps, useMemo, useRef, useState } from "react";
import { createPortal } from "react-dom";
import {
  bandScale,
  barY,
  type ChartDefinition,
  type ChartInteraction,
  chartTooltip,
  createMark,
  createSharedFocus,
  defaultRenderSvg,
  type FocusPoint,
  linearScale,
  lineY,
  SvgChart,
} from "#ui/charts/engine";
import { Button } from "#ui/foundation";
import { BenchCase, BenchSection } from "./bench-section";

type Row = { month: string; value: number };
/**
 * Months go by position, so four values are the limit: a fifth would get an empty month. rows(12,
 * 18) gives Jan 12 and Feb 18.
 */
const rows = (...values: number[]): Row[] =>
  values.map((value, index) => ({ month: ["Jan", "Feb", "Mar", "Apr"][index] ?? "", value }));
/**
 * Orders and revenue cover the same four months, so a month focused in one chart has its
 * counterpart in the other.
 */
const orders = rows(12, 18, 15, 22);
const revenue = rows(140, 170, 190, 160);

/**
 * The band scale comes from a function, so each call sets up a scale with its padding; the
 * definitions share this object, not one finished scale.
 */
const scales = { x: { scale: () => bandScale().padding(0.2) }, y: { scale: linearScale, nice: true, grid: true } };
/**
 * Both bar charts must hold this same instance: with one object for each, a focus would stay in
 * its own chart.
 */
const together = createSharedFocus();

/** Bars that step back while another month is focused, here or in the chart beside. */
function dimmingBars(data: readonly Row[]): ChartDefinition {
  // The month is the key as well as the x value, so January remains the same bar when the button
  // loads other numbers.
  const bars = barY(data, {
    id: "bars",
    x: "month",
    y: "value",
    key: "month",
    radius: { end: 4 },
    states: [{ when: "unfocused", style: { opacity: 0.35 }, transition: { duration: 120 } }],
  });
  return {
    marks: [bars],
    scales,
    focus: "group-x",
    tooltip: { ...chartTooltip, pin: true },
    stateFocus: { shared: together, mode: "focus", pin: true },
    svgAnimation: { duration: 200 },
  };
}

/** A line at the focused month. */
const crosshair = createMark(() => ({
  id: "crosshair",
  channels: {},
  focusGuideOnly: true,
  render: ({ chart }) => ({
    nodes: [],
    focusGuides: [
      {
        placement: "under",
        // Without a focus the list is empty and there is no line. With one, both ends take the x
        // of the primary point and y spans the chart area: a top of 10 and a height of 150 give a
        // line from 10 to 160.
        resolve: (focus) =>
          focus
            ? [
                {
                  kind: "rule",
                  key: "crosshair",
                  x1: focus.primary.x,
                  x2: focus.primary.x,
                  y1: chart.y,
                  y2: chart.y + chart.height,
                  style: { stroke: "currentColor", strokeDasharray: "3 3" },
                },
              ]
            : [],
      },
    ],
  }),
}));

const held: ChartDefinition = {
  marks: [crosshair, lineY(orders, { id: "line", x: "month", y: "value", key: "month", points: true })],
  scales,
  focus: "nearest-x",
  tooltip: { ...chartTooltip, pin: true, format: ({ datum }) => `${(datum as Row).value} orders` },
};

/**
 * Read from the prop's own signature. The prop is optional, so undefined has to be taken out
 * before its first parameter can be named.
 */
type TooltipBody = Parameters<NonNullable<ComponentProps<typeof SvgChart>["onTooltipBodyChange"]>>[0];

/** Charts made of the engine's own parts. */
export function ChartEngineBench() {
  const [isLater, setIsLater] = useState(false);
  const [selected, setSelected] = useState<FocusPoint | null>(null);
  // While this is not null, its content is rendered into the element that came with it, and the
  // button that lets go shows only for a pinned tooltip.
  const [body, setBody] = useState<TooltipBody>(null);
  // Refs and not state: only a click reads these two, and setting state from onRender would render
  // the component again for nothing visible.
  const interaction = useRef<ChartInteraction>(null);
  const line = useRef<readonly FocusPoint[]>([]);
  // Rebuilt only when the button flips the months. Renders caused by a selection or a tooltip hand
  // over the same definition object.
  const left = useMemo(() => dimmingBars(isLater ? rows(20, 9, 27, 30) : orders), [isLater]);
  const right = useMemo(() => dimmingBars(revenue), []);
  return (
    <BenchSection title="Charts of your own">
      <div className="grid gap-6 text-trovela-navy lg:grid-cols-3">
        <BenchCase name="Read together">
          <SvgChart ariaLabel="Orders, shared" definition={left} height={180} />
          <Button size="sm" variant="outline" onClick={() => setIsLater(!isLater)}>
            Other months
          </Button>
        </BenchCase>
        <BenchCase name="Beside it">
          <SvgChart ariaLabel="Revenue, shared" definition={right} height={180} />
        </BenchCase>
        <BenchCase name="Held by a click">
          <SvgChart
            ariaLabel="Orders, held"
            definition={held}
            height={180}
            renderSvg={customSvg}
            onSelect={setSelected}
            onTooltipBodyChange={setBody}
            onRender={(rendered) => {
              interaction.current = rendered.interaction;
              // Replaced on each render, so the button works with the current points. It takes
              // index 2, the third month, and passes null when there are fewer points.
              line.current = rendered.scene.points;
            }}
          />
          {body &&
            createPortal(
              <div className="flex flex-col gap-1 p-2">
                <strong>{String(body.content)}</strong>
                {body.pinned && (
                  <button type="button" className="underline" onClick={body.dismiss}>
                    Let go
                  </button>
                )}
              </div>,
              body.element,
            )}
          <Button
            size="sm"
            variant="outline"
            onClick={() => interaction.current?.setControlledFocus(line.current[2] ?? null, { pinned: true })}
          >
            Show March
          </Button>
          <output>{selected ? `Selected ${(selected.datum as Row).month}` : "Nothing selected"}</output>
        </BenchCase>
      </div>
    </BenchSection>
  );
}

/** Another serialiser than the built-in one. */
const customSvg: typeof defaultRenderSvg = (scene, options) =>
  defaultRenderSvg(scene, options).replace("<svg ", '<svg data-own="true" ');
