import type { ChartDefinition } from "../scene/definition";
import type { ChartScene, FocusPoint, ScenePointer } from "../scene/scene";
import type { ChartRenderer, ChartSurface } from "../svg/surface";
import type { TextMeasure } from "../text/text-box";
import type { TooltipBodyChange } from "../tooltip/tooltip-types";

export type FocusTarget = FocusPoint | { point: FocusPoint; position: ScenePointer } | null;
export type ChartInteraction = {
  /** Moves the focus from outside the chart. */
  setControlledFocus: (target: FocusTarget, options?: { source?: string; pinned?: boolean }) => void;
};

export type ChartRendered = {
  container: HTMLElement;
  scene: ChartScene;
  surface: ChartSurface;
  interaction: ChartInteraction;
};

/** What a host asks of a chart. A new record replaces the old one as a whole. */
export type ChartOptions = {
  definition: ChartDefinition;
  renderer: ChartRenderer;
  ariaLabel?: string;
  ariaDescription?: string;
  className?: string;
  tabIndex?: number;
  idPrefix?: string;
  measureText?: TextMeasure;
  width?: number;
  height?: number;
  aspectRatio?: number;
  /** Counts until the page tells the real width. */
  initialWidth?: number;
  onFocusChange?: (point: FocusPoint | null, info: { source: string }) => void;
  onFocusGroupChange?: (points: readonly FocusPoint[], info: { source: string }) => void;
  onSelect?: (point: FocusPoint | null) => void;
  onRender?: (rendered: ChartRendered) => void;
  onTooltipBodyChange?: TooltipBodyChange;
};

const INITIAL_WIDTH = 640;
export const DEFAULT_HEIGHT = 320;

/** How large a chart is laid out: as it was told, else as its container is. */
export function chartSize(options: ChartOptions, container?: { width: number; height: number }) {
  const { width, height, aspectRatio, initialWidth = INITIAL_WIDTH } = options;
  // A container that is not shown has no size; the chart waits as it would begin.
  const shown = (size: number | undefined) =>
    size && size > 0 && Number.isFinite(size) ? Math.round(size) : undefined;
  const ownWidth = shown(width) ?? shown(container?.width) ?? initialWidth;
  const byRatio = shown(aspectRatio && ownWidth / aspectRatio);
  return { width: ownWidth, height: shown(height) ?? byRatio ?? shown(container?.height) ?? DEFAULT_HEIGHT };
}

/** A chart without anything to focus is no stop of the tab key. */
export function chartTabIndex({ definition, tabIndex }: ChartOptions): number {
  return tabIndex ?? (definition.focus === false || definition.keyboard === false ? -1 : 0);
}
