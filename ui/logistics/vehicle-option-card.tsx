/*
 * Builds a selectable card from a picture, a name and optional facts, and places a badge and a
 * details popover over it. Colours and measures come from the shared class object, picked by size
 * and selection. The open state of the popover is shared: hovering the card sets it, and the
 * popover reports its own changes to the same setter. Selection is not kept here; the caller
 * passes it in and handles the click on the element given as render.
 */
import { useRender } from "@base-ui/react/use-render";
import { type ElementType, type PointerEvent, type ReactElement, type ReactNode, useRef, useState } from "react";
import { cn } from "#ui/foundation";
import { OptionDetailsPopover } from "./option-details-popover";
import { VehicleOptionCardClasses as classes, type VehicleOptionCardSize } from "./vehicle-option-card-classes";
import { VehicleOptionImage } from "./vehicle-option-image";

export type VehicleOptionCardProps = {
  name: ReactNode;
  meta?: ReactNode;
  price?: ReactNode;
  iconSrc?: string | undefined;
  size?: VehicleOptionCardSize;
  selected?: boolean;
  /** What a popover tells about the option. */
  details?: ReactNode;
  detailsLabel?: string;
  detailsTestId?: string;
  keepDetailsMounted?: boolean;
  detailsOnHover?: boolean;
  /** Stands in the corner of a chosen card. */
  badge?: ReactNode;
  nameTag?: ElementType;
  /** The element that the card becomes, normally a button. */
  render?: ReactElement;
  /**
   * Goes to the card element itself, while wrapperClassName goes to the positioned box around
   * card, badge and popover.
   */
  className?: string | undefined;
  wrapperClassName?: string | undefined;
  testId?: string;
  imageLoading?: "lazy" | "eager";
  /** Replaces picture, name, meta line and price. */
  children?: ReactNode;
};

/** A card with a picture to choose a vehicle or another option by. */
export function VehicleOptionCard({
  name,
  meta,
  price,
  iconSrc,
  size = "compact",
  selected = false,
  details,
  detailsLabel,
  detailsTestId,
  keepDetailsMounted = false,
  detailsOnHover = true,
  badge,
  nameTag: Name = "span",
  render,
  className,
  wrapperClassName,
  testId,
  imageLoading = "lazy",
  children,
}: VehicleOptionCardProps) {
  const [detailsOpen, setDetailsOpen] = useState(false);
  const wrapper = useRef<HTMLDivElement>(null);
  // False content, as VehicleTypeCard passes for a vehicle without facts, also switches hovering
  // off.
  const opensOnHover = Boolean(details) && detailsOnHover;
  const isTile = size === "tile";

  // Only null or undefined children bring the standard content; false or an empty string leaves
  // the card blank.
  const content = children ?? (
    <>
      <VehicleOptionImage iconSrc={iconSrc} loading={imageLoading} className={classes.imageSize[size]} />
      <span className={cn("block min-w-0", isTile && "flex-1")}>
        <Name className={classes.name[size]}>{name}</Name>
        {meta && (
          <span
            className={cn(
              "block font-medium text-[11px] text-trovela-grey",
              size === "comfortable" ? "truncate" : "mt-1",
            )}
          >
            {meta}
          </span>
        )}
      </span>
      {price && <span className={isTile ? "max-w-2/5 shrink-0 text-end" : "mt-auto block"}>{price}</span>}
    </>
  );

  // These props are merged into the render element, so a button given there keeps its own onClick
  // and aria-pressed. A tile without details asks for less padding at its end, where the popover
  // would otherwise stand.
  const card = useRender({
    render,
    defaultTagName: "div",
    props: {
      className: cn(
        classes.card,
        classes.size[size],
        isTile && !details && "pe-3",
        selected ? classes.selected : classes.idle,
        className,
      ),
      "data-testid": testId,
      // Touch also sends this event. Without the check for a mouse, a tap meant to choose the card
      // would open the details as well.
      onPointerEnter: (event: PointerEvent) => {
        if (opensOnHover && event.pointerType === "mouse") setDetailsOpen(true);
      },
      onPointerLeave: () => {
        if (opensOnHover) setDetailsOpen(false);
      },
      children: content,
    },
  });

  // Badge and popover are siblings of the card because the card is normally a button, which must
  // not contain other controls. The popover label takes only text parts: "Van, long" and "Info"
  // give "Van, long – Info", while a name passed as an element is left out.
  return (
    <div ref={wrapper} className={cn("relative h-full", wrapperClassName)}>
      {card}
      {badge && (
        <span aria-hidden="true" className={classes.badge}>
          {badge}
        </span>
      )}
      {details && (
        <OptionDetailsPopover
          label={[name, detailsLabel].filter((part) => typeof part === "string" && part).join(" – ")}
          anchor={wrapper}
          open={detailsOpen}
          onOpenChange={setDetailsOpen}
          keepMounted={keepDetailsMounted}
          testId={detailsTestId}
          className={isTile ? "end-1.5 top-1/2 -translate-y-1/2" : "end-1 top-1"}
        >
          {details}
        </OptionDetailsPopover>
      )}
    </div>
  );
}
