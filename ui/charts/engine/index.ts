/** What the ready-made charts are built of, for one that they cannot draw. */
export { ChartHost } from "../components/chart-host";
export { chartTooltip } from "../components/series-tooltip";
export { SvgChart } from "../components/svg-chart";
export type { ChartInteraction } from "../controller/chart-options";
export { createSharedFocus } from "../focus/shared-focus";
export { areaY } from "../marks/area";
export { barX, barY } from "../marks/bar";
export { lineY } from "../marks/line";
export { arcMark } from "../polar/arc-mark";
export { pieLayout } from "../polar/pie-layout";
export { type PolarGuide, type PolarSubMark, polarMark } from "../polar/polar-mark";
export { bandScale, pointScale } from "../scales/band-scale";
export { linearScale } from "../scales/linear-scale";
export type { ChartDefinition, HostControl } from "../scene/definition";
export { createMark } from "../scene/mark";
export type { FocusPoint } from "../scene/scene";
export { defaultRenderSvg } from "../svg/serialize";
export { createSvgRenderer } from "../svg/surface";
