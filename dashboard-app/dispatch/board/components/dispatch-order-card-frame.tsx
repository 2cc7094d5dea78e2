/*
 * Lays out an order card as an article with one button stretched over its whole area and the
 * content painted above it. The content layer lets pointer events fall through to that button,
 * except in elements marked with data-card-control, which take their own presses. The caller fills
 * the slots for header, body, vehicle, value and action. Nothing is stored here, so selection and
 * pending state come in through the props.
 */
import type { LucideIcon } from "lucide-react";
import type { ReactNode } from "react";
import { Button, cn } from "#ui/foundation";
import { VehicleIcon } from "#ui/logistics";

export type OrderCardAction = {
  label: string;
  /** Stands for the label in narrow cards. */
  icon?: LucideIcon;
  /**
   * Shown instead of the label while isPending is set. Left out, the label stays and the button is
   * merely blocked.
   */
  pendingLabel?: ReactNode;
  /**
   * Blocks the button just as disabled does, so a caller need not set both.
   */
  isPending?: boolean;
  disabled?: boolean;
  onClick: () => void;
};

export type DispatchOrderCardFrameProps = {
  isSelected: boolean;
  /** A coloured band at the head. */
  strip?: boolean;
  /**
   * Applied only together with strip; without it the class has no effect.
   */
  stripClassName?: string;
  /**
   * The button over the card has no text of its own, so this is its accessible name.
   */
  activateLabel: string;
  onActivate: () => void;
  header: ReactNode;
  children: ReactNode;
  /**
   * Icon and name are shown independently of each other. Without a name the separator before the
   * origin goes too.
   */
  vehicle?: { iconSrc?: string | undefined; name: string } | undefined;
  origin?: ReactNode;
  value?: { label: string; caption?: string } | undefined;
  action?: OrderCardAction | undefined;
  /** Stands in place of the action. */
  end?: ReactNode;
};

/** An order as a card. The whole card is one button; what can be pressed besides lies over it. */
export function DispatchOrderCardFrame({
  isSelected,
  strip = false,
  stripClassName,
  activateLabel,
  onActivate,
  header,
  children,
  vehicle,
  origin,
  value,
  action,
  end,
}: DispatchOrderCardFrameProps) {
  // The button comes first in the markup, so the content, which is positioned as well, paints over
  // it. Anything that can be pressed in header, children or end needs data-card-control, or else
  // the press lands on the card. The hover border looks for a button that is a direct child, so
  // hovering the action at the foot does not light it.
  return (
    <article
      className={cn(
        "group/card @container relative overflow-hidden rounded-lg border border-trovela-creme bg-white text-sm",
        "has-[>button:hover]:border-trovela-navy/40",
        isSelected && "border-trovela-navy shadow-[inset_0_0_0_1px_var(--color-trovela-navy)]",
      )}
    >
      <button
        type="button"
        aria-label={activateLabel}
        aria-pressed={isSelected}
        onClick={onActivate}
        className="absolute inset-0 rounded-lg outline-none focus-visible:ring-2 focus-visible:ring-trovela-blue focus-visible:ring-inset"
      />
      <div className="pointer-events-none relative flex flex-col [&_[data-card-control]]:pointer-events-auto">
        <div className={cn("flex min-h-8 items-center gap-2 px-3", strip ? cn("py-1.5", stripClassName) : "pt-1.5")}>
          {header}
        </div>
        <div className="flex flex-col gap-1 px-3 py-1">{children}</div>
        <div className="flex min-h-9 flex-wrap items-center gap-x-2 px-3 pb-1.5 text-xs">
          {vehicle?.iconSrc && <VehicleIcon src={vehicle.iconSrc} />}
          {/* Where the vehicle's name has no room, the price and the button stand below it. The origin takes what is left. */}
          <span className="flex min-w-0 flex-auto text-trovela-grey">
            {vehicle?.name && (
              <span className="truncate" title={vehicle.name}>
                {vehicle.name}
              </span>
            )}
            <span className={cn("grow basis-0 truncate [contain:inline-size]", vehicle?.name && "@max-xs:sr-only")}>
              {vehicle?.name && origin && "\u00a0· "}
              {origin}
            </span>
          </span>
          <span className="ms-auto flex shrink-0 items-center gap-2">
            {value && (
              <span className="font-semibold text-sm tabular-nums" title={value.caption}>
                {value.label}
              </span>
            )}
            {action && (
              <Button
                data-card-control
                variant={isSelected ? "default" : "outline"}
                size="chat"
                title={action.icon && action.label}
                disabled={action.disabled || action.isPending}
                onClick={action.onClick}
                className={cn("h-7 px-2.5 text-xs shadow-none", action.icon && "@max-xs:px-1.5")}
              >
                {action.icon && <action.icon aria-hidden="true" className="size-3.5 @xs:hidden" />}
                <span className={action.icon ? "@max-xs:sr-only" : "contents"}>
                  {action.isPending ? (action.pendingLabel ?? action.label) : action.label}
                </span>
              </Button>
            )}
            {end}
          </span>
        </div>
      </div>
    </article>
  );
}
