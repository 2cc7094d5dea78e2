/*
 * Layout parts from which a drawer is put together: a status strip, a headline, rows, full-width
 * bands, an action bar and a chip for the reference. They load no data and keep no state, so what
 * they show and what a press does is up to the caller. The close button is the one exception to a
 * direct call, as it goes through useLeave. Horizontal padding is the same in most parts, which
 * keeps their contents aligned.
 */
import { Check, Copy, X } from "lucide-react";
import type { ReactNode } from "react";
import { Badge, Button, cn } from "#ui/foundation";
import { useLeave } from "#ui/overlays";

type OrderSheetStatusHeaderProps = {
  statusLabel: string;
  timeLabel?: string | undefined;
  toneClass: string;
  badgeClass: string;
  /**
   * Put on the badge as data-status, beside the translated statusLabel, so the state can be read
   * from the markup in any language.
   */
  status: string;
  bordered?: boolean;
  /** Stands behind the badge of the state. */
  children?: ReactNode;
  /** The button that closes the drawer. */
  close?: { label: string; onClick: () => void };
};

/** The strip at the top of a drawer, in the tone of the record's state. */
export function OrderSheetStatusHeader({
  statusLabel,
  timeLabel,
  toneClass,
  badgeClass,
  status,
  bordered = true,
  children,
  close,
}: OrderSheetStatusHeaderProps) {
  // The close handler is handed to this function and not called directly, so leave decides if and
  // when it runs. Calling onClick straight from the button would bypass that.
  const leave = useLeave();
  // With a close button the end padding is smaller, since the button brings space of its own. The
  // button turns white when it sits inside an element with the class text-white, which toneClass
  // can supply. The time badge moves to the far end from the sm width up.
  return (
    <div
      className={cn(
        "flex min-h-14 items-center gap-3 py-2 ps-6",
        close ? "pe-3" : "pe-6",
        toneClass,
        bordered && "border-b",
      )}
    >
      <div className="flex min-w-0 flex-1 flex-wrap items-center gap-x-3 gap-y-1">
        <Badge role="status" className={badgeClass} data-testid="order-detail-status-badge" data-status={status}>
          {statusLabel}
        </Badge>
        {children}
        {timeLabel && (
          <Badge className={cn("whitespace-nowrap tabular-nums sm:ms-auto", badgeClass)}>{timeLabel}</Badge>
        )}
      </div>
      {close && (
        <Button
          variant="ghost"
          size="icon"
          aria-label={close.label}
          onClick={() => leave(close.onClick)}
          className="size-9 text-trovela-navy in-[.text-white]:text-white"
        >
          <X aria-hidden="true" className="size-5" />
        </Button>
      )}
    </div>
  );
}

/**
 * An h3, one level above the h4 that OrderSheetRow uses for its label.
 */
export function OrderSheetHeadline({ headline, subtitle }: { headline: ReactNode; subtitle?: ReactNode }) {
  return (
    <div className="flex flex-col gap-1">
      <h3 className="font-semibold text-xl leading-7">{headline}</h3>
      {subtitle && <p className="text-sm text-trovela-grey">{subtitle}</p>}
    </div>
  );
}

export function OrderSheetActionBar({ children }: { children: ReactNode }) {
  // `empty:hidden` removes the bar with its border and padding when the children render nothing,
  // so callers can pass conditional buttons without checking whether one is left.
  return <div className="flex flex-wrap items-center gap-2 border-t px-6 py-3 empty:hidden">{children}</div>;
}

type OrderSheetRowProps = {
  label: ReactNode;
  children: ReactNode;
  labelClassName?: string;
  className?: string;
  /**
   * Leaves out the top border, for a row with nothing above it to be divided from.
   */
  first?: boolean;
};

/** One subject of a drawer: its name on the left, what there is to say on the right. */
export function OrderSheetRow({ label, children, labelClassName, className, first = false }: OrderSheetRowProps) {
  // Label and content are stacked on narrow screens and stand side by side from the sm width up,
  // with 7rem for the label. `minmax(0,1fr)` and `min-w-0` let the content shrink below its
  // natural width; without them, long text would widen the row where it should wrap or be cut off.
  return (
    <section
      className={cn(
        "grid gap-x-3 gap-y-2 px-6 py-4 text-sm sm:grid-cols-[7rem_minmax(0,1fr)]",
        !first && "border-t",
        className,
      )}
    >
      <h4 className={cn("font-semibold text-caps text-trovela-grey uppercase leading-5", labelClassName)}>{label}</h4>
      <div className="min-w-0">{children}</div>
    </section>
  );
}

type OrderReferenceChipProps = {
  reference: string;
  title: string;
  copyLabel: string;
  /**
   * Owned by the caller, who sets it after copying and resets it; here it only swaps the icon.
   */
  copied: boolean;
  onCopy: () => void;
  meta?: ReactNode;
};

/** The reference by which people name a record; a press copies it. */
export function OrderReferenceChip({ reference, title, copyLabel, copied, onCopy, meta }: OrderReferenceChipProps) {
  // The icon is hidden from screen readers, so a change that they should announce has to come
  // through copyLabel.
  const Icon = copied ? Check : Copy;
  // `min-w-0` on the wrapper and the button is what allows the reference to be truncated inside
  // these flex rows.
  return (
    <span className="flex min-w-0 items-center gap-2">
      <button
        type="button"
        aria-label={copyLabel}
        title={title}
        onClick={onCopy}
        className="flex h-6 min-w-0 items-center gap-1.5 rounded-md bg-trovela-navy/8 px-2 font-mono font-semibold text-trovela-navy text-xs outline-none hover:bg-trovela-navy/15 focus-visible:ring-2 focus-visible:ring-trovela-blue in-[.text-white]:bg-white/20 in-[.text-white]:text-white"
      >
        <span className="truncate">{reference}</span>
        <Icon aria-hidden="true" className="size-3 shrink-0" />
      </button>
      {meta && <span className="truncate text-trovela-grey text-xs">{meta}</span>}
    </span>
  );
}

/** Something across the whole width, between the rows. For the drawers of orders and tours. @public */
export function OrderSheetBand({ children }: { children: ReactNode }) {
  // Unlike OrderSheetActionBar, the band keeps its border and padding when it is empty, so it
  // should be rendered only when there is something to put in it.
  return <div className="flex flex-wrap items-center gap-2 border-t px-6 py-3 text-sm">{children}</div>;
}
