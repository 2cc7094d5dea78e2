/*
 * Holds the visual pieces from which a stop's row is built: the numbered badge, the two-line
 * address button, the small icon button and the dashed line that joins the numbers. The first
 * three are plain views of their props. The connector alone keeps state, because it measures the
 * first and last row in the DOM to know where the line begins and ends. The hover and focus styles
 * rely on an ancestor that carries the group/stop class.
 */
import { GripVertical } from "lucide-react";
import {
  type ButtonHTMLAttributes,
  type MouseEvent,
  type PointerEvent,
  type ReactNode,
  type Ref,
  useLayoutEffect,
  useRef,
  useState,
} from "react";
import { cn } from "#ui/foundation";

export type StopDragHandle = {
  label: string;
  props: ButtonHTMLAttributes<HTMLButtonElement> & { ref?: Ref<HTMLButtonElement> };
  /**
   * Runs on the same press as the handler in props, and before it.
   */
  onPointerDown?: (event: PointerEvent<HTMLButtonElement>) => void;
};

type StopNumberBadgeProps = {
  number: number;
  /** The stop has no address yet. */
  empty?: boolean;
  tone?: "default" | "onDark";
  handle?: StopDragHandle | undefined;
};

/** The number of a stop. With a handle it can be dragged. */
export function StopNumberBadge({ number, empty = false, tone = "default", handle }: StopNumberBadgeProps) {
  // The tone names the background the badge stands on, so the badge itself takes the opposite
  // colours.
  const isDark = tone === "onDark";
  const look = cn(
    "relative z-1 flex size-6 shrink-0 items-center justify-center rounded-full font-medium text-xs tabular-nums",
    isDark ? "bg-white text-trovela-navy" : "bg-trovela-navy text-white",
  );
  // An empty stop hides its digit with invisible, which keeps the text's space, and the circle
  // stays as it is.
  const shownNumber = <span className={cn(empty && "invisible")}>{number}</span>;
  if (!handle) return <span className={look}>{shownNumber}</span>;

  // The button sets its own onPointerDown after the spread, which would replace the one from the
  // drag props. It is taken out here so that it can be called by hand; without that call, pressing
  // the badge would not reach the drag code.
  const { onPointerDown: startDrag, ...dragProps } = handle.props;
  return (
    <button
      type="button"
      {...dragProps}
      aria-label={handle.label}
      title={handle.label}
      onPointerDown={(event) => {
        handle.onPointerDown?.(event);
        startDrag?.(event);
      }}
      className={cn(
        look,
        "group/badge cursor-grab touch-none select-none outline-none active:cursor-grabbing",
        "focus-visible:ring-4 group-hover/stop:ring-4",
        isDark ? "ring-white/25" : "ring-trovela-navy/15",
      )}
    >
      <span className="group-focus-visible/badge:hidden group-hover/stop:hidden">{shownNumber}</span>
      <GripVertical
        aria-hidden="true"
        className="hidden size-3.5 group-focus-visible/badge:block group-hover/stop:block"
      />
    </button>
  );
}

type StopAddressButtonProps = {
  id?: string;
  label: ReactNode;
  /**
   * An empty string counts as no address: missingLabel is shown instead, in amber.
   */
  address: string;
  /** Stands in the place of an address that is not there yet. */
  missingLabel: string;
  /**
   * Without a handler the button is disabled, which also switches off its hover border.
   */
  onClick?: ((event: MouseEvent<HTMLButtonElement>) => void) | undefined;
  title?: string;
  className?: string;
  ref?: Ref<HTMLButtonElement>;
};

export function StopAddressButton({
  id,
  label,
  address,
  missingLabel,
  onClick,
  title,
  className,
  ref,
}: StopAddressButtonProps) {
  return (
    <button
      ref={ref}
      id={id}
      type="button"
      disabled={!onClick}
      onClick={onClick}
      title={title}
      className={cn(
        "flex h-(--field-roomy) w-full min-w-0 flex-col justify-center rounded-field border-2 border-trovela-creme bg-white px-3",
        "text-start outline-none transition-colors focus-visible:border-trovela-navy enabled:hover:border-trovela-navy",
        className,
      )}
    >
      <span className="w-full truncate text-trovela-grey text-xs">{label}</span>
      <span className={cn("w-full truncate text-[15px] leading-5", address ? "text-trovela-navy" : "text-amber-text")}>
        {address || missingLabel}
      </span>
    </button>
  );
}

type StopIconButtonProps = {
  label: string;
  onClick: (event: MouseEvent<HTMLButtonElement>) => void;
  /**
   * Left undefined, aria-pressed is not rendered and the button is announced as a plain one. Pass
   * false for a toggle that is off.
   */
  pressed?: boolean;
  /** Only seen on hover and focus, where there is a mouse. */
  revealOnHover?: boolean;
  /**
   * Replaces the default grey and its hover colour instead of adding to them, so a caller who
   * passes a class must bring the text colour along.
   */
  className?: string;
  children: ReactNode;
};

export function StopIconButton({
  label,
  onClick,
  pressed,
  revealOnHover = false,
  className,
  children,
}: StopIconButtonProps) {
  return (
    <button
      type="button"
      aria-label={label}
      title={label}
      aria-pressed={pressed}
      onClick={onClick}
      className={cn(
        "flex h-10 w-8 shrink-0 items-center justify-center rounded-md outline-none",
        "focus-visible:ring-2 focus-visible:ring-trovela-blue [&_svg]:size-4",
        revealOnHover &&
          "pointer-fine:opacity-0 focus-visible:opacity-100 group-focus-within/stop:opacity-100 group-hover/stop:opacity-100",
        className ?? "text-trovela-grey hover:text-trovela-navy",
      )}
    >
      {children}
    </button>
  );
}

/**
 * Three pixels of colour, three of gap, repeated every six. Since it paints with currentColor, the
 * text colour class on the element sets the colour of the dashes.
 */
const DASHES = "repeating-linear-gradient(to bottom, currentColor 0 3px, transparent 3px 6px)";
/**
 * The shift by half its own width centres the line on the start offset. Right-to-left layouts need
 * the opposite shift because the offset then counts from the right.
 */
const line = "pointer-events-none absolute start-4 w-0.5 -translate-x-1/2 rtl:translate-x-1/2";

type StopConnectorProps = {
  stopIds: readonly string[];
  className?: string;
  /** Draws the line on from the last stop to the end of the container. */
  tailClassName?: string;
};

/** The dashed line from the first stop's number to the last one's. It stands inside the container of the rows. */
export function StopConnector({ stopIds, className, tailClassName }: StopConnectorProps) {
  const element = useRef<HTMLDivElement>(null);
  const [ends, setEnds] = useState<{ top: number; bottom: number }>();
  // Joined into one string, the ids compare by content: a new array with the same stops leaves the
  // effect alone, while adding, removing or moving a stop makes it look up the rows again.
  const key = stopIds.join();

  // biome-ignore lint/correctness/useExhaustiveDependencies: other stops are other rows.
  useLayoutEffect(() => {
    // Rows are found among the siblings of the line, so the connector must be a direct child of
    // the element that holds them, and each row must carry data-stop-row. Rows nested deeper are
    // not seen.
    const rows = [...(element.current?.parentElement?.children ?? [])].filter((row) =>
      row.hasAttribute("data-stop-row"),
    );
    const first = rows[0];
    const last = rows.at(-1);
    if (!first || !last) return;
    // The line runs from the middle of the first row to the middle of the last. Rows 60 and 80
    // pixels high give a top of 30 and a bottom of 40.
    const measure = () =>
      setEnds({ top: first.getBoundingClientRect().height / 2, bottom: last.getBoundingClientRect().height / 2 });
    // Row heights can change without any change of stops, for example when a time window wraps
    // below the address.
    const observer = new ResizeObserver(measure);
    observer.observe(first);
    observer.observe(last);
    // Measuring inside the layout effect sets the ends before the browser paints, so the line does
    // not visibly jump from its estimate.
    measure();
    return () => observer.disconnect();
  }, [key]);

  // Until rows are measured, they are taken to be equally high: with 4 stops, half a row is 100 /
  // 8 = 12.5% of the container. The minimum of 1 avoids a division by zero for an empty list.
  const unmeasured = `${100 / (2 * Math.max(stopIds.length, 1))}%`;
  // The tail reuses bottom as its height, which lets it start exactly where the main line stops.
  const { top, bottom } = ends ?? { top: unmeasured, bottom: unmeasured };
  return (
    <>
      <div
        ref={element}
        aria-hidden="true"
        className={cn(line, "text-trovela-navy/55", className)}
        style={{ top, bottom, backgroundImage: DASHES }}
      />
      {tailClassName && (
        <div
          aria-hidden="true"
          className={cn(line, "bottom-0 text-trovela-navy/55", tailClassName)}
          style={{ height: bottom, backgroundImage: DASHES }}
        />
      )}
    </>
  );
}
