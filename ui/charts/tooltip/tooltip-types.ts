/*
 * Describes the contracts between a chart, its tooltip and the parts that can be exchanged:
 * portal, motion and a body drawn by the host. An extension creates an instance for a container;
 * options reach it through `update`, and each focus through `paint` as a request. Content passes
 * between the parts either as a finished string or as title and rows.
 */
import type { FocusSort, PlacementOption } from "../focus/tooltip-placement";
import type { Box, ChartFocus, ChartScene, FocusPoint, ScenePointer } from "../scene/scene";
import type { ChartSurface } from "../svg/surface";

/**
 * `active` marks the row of the primary point when several points are listed.
 */
export type TooltipRow = { label: string; value: string; color?: string; active?: boolean };
export type TooltipContent = string | { title?: string; color?: string; rows: readonly TooltipRow[] };

export type ContentContext = { xLabel: string; yLabel: string; primaryPoint: FocusPoint };
/**
 * Undefined drops the row in a tooltip for one point; in a list of several points, the usual text
 * takes its place.
 */
type ItemText = (point: FocusPoint, context: ContentContext) => string | undefined;
/**
 * Bare names are short for a channel without label or text. An `id` item reads nothing from the
 * datum itself, which is why its text is required.
 */
export type TooltipItem =
  | "x"
  | "y"
  | "group"
  | { channel: "x" | "y" | "group"; label?: string; text?: ItemText }
  | { field: string; label?: string; text?: ItemText }
  | { id: string; label?: string; text: ItemText };

type AxisAnchor = "point" | "pointer" | "value" | "group-center";
/**
 * What an anchor function can work with. The plot is the box inside the axes' range, while the
 * surface has the size of the whole scene; `pointer` is null when there is none.
 */
export type AnchorContext = {
  focus: ChartFocus;
  pointer: ScenePointer | null;
  plot: Box;
  surface: { width: number; height: number };
  scales: ChartScene["scales"];
};
/**
 * Plot edges exist only in the object form, where each axis admits its own. An axis left out uses
 * the point.
 */
export type TooltipAnchor =
  | "point"
  | "pointer"
  | "group-center"
  | {
      x?: AxisAnchor | "plot-left" | "plot-center" | "plot-right";
      y?: AxisAnchor | "plot-top" | "plot-center" | "plot-bottom";
    }
  | ((points: readonly FocusPoint[], context: AnchorContext) => ScenePointer);

/** Puts the tooltip somewhere else on the page. */
export type TooltipPortalFactory = {
  /**
   * Receives the tooltip's own element, which it may move; `schedulePosition` asks for a new
   * placement in the next frame.
   */
  create: (
    parts: { container: HTMLElement; element: HTMLElement; schedulePosition: () => void },
    options: Record<string, unknown>,
  ) => {
    update: (options: Record<string, unknown>) => void;
    /** True when the portal placed the element. */
    position: (request: {
      scene: ChartScene;
      surface: ChartSurface;
      anchor: ScenePointer;
      placement?: PlacementOption;
      offset?: number;
    }) => boolean;
    hide: () => void;
    destroy: () => void;
  };
};

export type TooltipMotion = {
  /**
   * Whatever it returns is handed unread to `afterPaint` as the snapshot.
   */
  beforePaint: (element: HTMLElement) => unknown;
  afterPaint: (element: HTMLElement, snapshot: unknown, options: unknown) => void;
  /** True when it hides the element itself and calls `done` later. */
  hide: (element: HTMLElement, options: unknown, done: () => void) => boolean;
  destroy: (element: HTMLElement) => void;
};

export type TooltipOptions = {
  className?: string;
  /**
   * Formatters win over `items`, and `formatGroup` wins over `format` when there is more than one
   * point.
   */
  format?: (point: FocusPoint) => string;
  formatGroup?: (points: readonly FocusPoint[]) => string;
  items?: readonly TooltipItem[];
  sort?: FocusSort;
  anchor?: TooltipAnchor;
  placement?: PlacementOption;
  offset?: number;
  /**
   * Shows the tooltip only while it is held; left out, each focus shows it.
   */
  visibility?: "pinned";
  portal?: TooltipPortalFactory | ({ use: TooltipPortalFactory } & Record<string, unknown>);
  /**
   * Passed to the motion as it is, so its shape is a matter for the motion alone.
   */
  motion?: unknown;
};

/** What a host draws a tooltip's body with; null takes it down. */
export type TooltipBodyChange = (
  body: {
    /**
     * Created and removed by the tooltip; the host only fills it.
     */
    element: HTMLElement;
    primaryPoint: FocusPoint;
    points: readonly FocusPoint[];
    content: TooltipContent;
    pinned: boolean;
    dismiss: () => void;
  } | null,
) => void;

/**
 * The state of one focus. `point` is the primary one and `points` are those to be listed, sorted
 * only during the paint.
 */
export type TooltipRequest = {
  point: FocusPoint;
  points: readonly FocusPoint[];
  scene: ChartScene;
  surface: ChartSurface;
  pointer: ScenePointer | null;
  focus: ChartFocus;
  pinned: boolean;
};

export type TooltipInstance = {
  update: (options: TooltipOptions) => void;
  paint: (request: TooltipRequest) => void;
  hide: () => void;
  /**
   * False as long as nothing has been painted, since there is no element yet.
   */
  contains: (element: Node) => boolean;
  destroy: () => void;
};

export type TooltipExtension = {
  create: (parts: {
    container: HTMLElement;
    motion?: TooltipMotion;
    dismiss: () => void;
    /**
     * A function rather than a value, so that the current callback can be fetched at each paint.
     */
    bodyChange: () => TooltipBodyChange | undefined;
  }) => TooltipInstance;
};

/** A click or Enter may hold the tooltip (`pin`). */
export type ChartTooltipConfig = TooltipOptions & { use: TooltipExtension; pin?: boolean };
