/*
 * Gives a chart its place in the React tree while an adapter outside React does the drawing. The
 * adapter is made once; after every render a layout effect hands it the latest options and mounts
 * it if needed, and a second effect destroys it at the end.
 */
import { type CSSProperties, useEffect, useId, useLayoutEffect, useRef, useState, useSyncExternalStore } from "react";
import { cn } from "#ui/foundation";
import { createChartAdapter } from "../controller/chart-adapter";
import { type ChartOptions, DEFAULT_HEIGHT } from "../controller/chart-options";

export type ChartHostProps = ChartOptions & { style?: CSSProperties };

const nothing = () => () => {};

/** Browsers frame a drawing on every click; ours only shows where the keyboard is. */
const FOCUS_FRAME =
  "[&_svg]:rounded-lg [&_svg]:outline-none [&_svg:focus-visible]:outline-2 [&_svg:focus-visible]:outline-solid [&_svg:focus-visible]:outline-offset-4 [&_svg:focus-visible]:outline-trovela-blue";

/** Puts a chart into the page. From then on the chart alone writes into its element. */
export function ChartHost({ style, className, ...props }: ChartHostProps) {
  const id = useId();
  const { width, height } = props;
  // A ratio of zero, below zero, NaN or infinity counts as none.
  const aspectRatio =
    props.aspectRatio && Number.isFinite(props.aspectRatio) && props.aspectRatio > 0 ? props.aspectRatio : undefined;
  // React's ids may hold colons, so :r1: becomes ts-chart-r1.
  const idPrefix = props.idPrefix ?? `ts-chart-${id.replace(/[^\w-]/g, "")}`;
  const options: ChartOptions = { ...props, className, aspectRatio, idPrefix };

  const [adapter] = useState(() => createChartAdapter(options));
  // True on the server and while hydrating, false afterwards.
  const isStatic = useSyncExternalStore(
    nothing,
    () => false,
    () => true,
  );
  // Kept in state so the string never changes and React leaves the drawn content alone.
  const [markup] = useState(() => (isStatic ? adapter.prerender() : ""));
  const element = useRef<HTMLDivElement>(null);
  const isMounted = useRef(false);

  useLayoutEffect(() => {
    if (!element.current) return;
    // Before mounting, update only stores the options, so mount starts with the latest.
    adapter.update(options);
    if (!isMounted.current) adapter.mount(element.current);
    isMounted.current = true;
  });
  useEffect(
    () => () => {
      // Clearing the flag lets the layout effect mount again when Strict Mode reruns effects.
      adapter.destroy();
      isMounted.current = false;
    },
    [adapter],
  );

  return (
    <div
      className={cn("ts-chart-host", FOCUS_FRAME, className)}
      style={{
        position: "relative",
        width: width ?? "100%",
        height: height ?? (aspectRatio ? undefined : DEFAULT_HEIGHT),
        aspectRatio: height === undefined ? aspectRatio : undefined,
        ...style,
      }}
    >
      {/* biome-ignore lint/security/noDangerouslySetInnerHtml: our own markup, every text in it escaped */}
      <div ref={element} className="size-full" dangerouslySetInnerHTML={{ __html: markup }} />
    </div>
  );
}
