/*
 * Works out the badge, origin, vehicle, driver and possible steps of an order and puts them into
 * the slots of the card frame. The board group, together with the rules on who owns or dispatches
 * the order, decides which controls appear. Each control hands the order or its id to a callback
 * in actions; the card changes nothing itself. Without actions the facts remain, the controls go,
 * and a press on the card does nothing. The card is memoised, so order, actions and leading should
 * keep their identity between renders.
 */
import { CircleX, Ellipsis, PanelRightOpen, UserRoundCog, UserRoundPlus, Zap } from "lucide-react";
import { memo, type ReactNode } from "react";
import { DriverAvatar } from "#app/fleet/drivers";
import { vehicleTypeIconSrc } from "#app/fleet/vehicle-types";
import { orderState, useOrderStateLabel, useVehicleTypeCard } from "#app/order-detail/components";
import {
  formatOrderReference,
  internalOrderStatusPresentation,
  isDispatchedBy,
  isFleetInternalOrder,
  isOrderOwnedBy,
} from "#app/orders";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import { BookingProduct, type Order, OrderOrigin } from "#sdk/gen/orders/v1/order_pb";
import { joinFacts } from "#sdk/locale";
import { useSomeTranslations, useTranslations } from "#ui/environment";
import { Badge, cn } from "#ui/foundation";
import { Hint, LateTrigger, loadDropdownMenu } from "#ui/overlays";
import { type BoardOrderGroup, takesDriver } from "../rules/board-orders";
import { isReassignable } from "../rules/kanban";
import { CarrierEngagementLine } from "./carrier-engagement-line";
import { DispatchOrderCardFrame } from "./dispatch-order-card-frame";
import { OrderCardStops } from "./order-card-stops";

/** What a dispatcher does with an order on the board. */
export type OrderCardActions = {
  /**
   * May be the very same function as onOpenDetail. The card compares the two by identity to choose
   * its accessible name, so wrapping one of them in a new arrow function changes what is
   * announced.
   */
  onSelect: (orderId: string) => void;
  onOpenDetail: (orderId: string) => void;
  onAutoAssign: (order: Order) => void;
  /**
   * The card leaves out the driver, both for a first assignment and for a change.
   */
  onOpenAssign: (orderId: string, initialDriverId?: string) => void;
  onOpenCancel: (orderId: string) => void;
};

type DispatchOrderCardProps = {
  order: Order;
  /**
   * Narrows the steps on offer: "open" can bring the two ways of assigning, "planned" the change
   * of driver in the menu. The ownership rules must agree as well.
   */
  group: BoardOrderGroup;
  organizationId: string;
  isSelected: boolean;
  /** Its driver waits for a decision. */
  isStuck?: boolean | undefined;
  /**
   * Blocks the quick assignment and the assign button alike, so that a second one cannot be
   * started from this card while the first is running.
   */
  isAssigning?: boolean;
  /** When it is to be picked up. */
  time: string;
  /** What it brings in, where the viewer may know that. */
  total?: string | undefined;
  /** None for cards that are only looked at. */
  actions?: OrderCardActions | undefined;
  /** Stands before the badge. */
  leading?: ReactNode;
};

/**
 * Shared by the icon buttons in the header and the trigger of the menu, so that they look alike.
 */
const iconButton = cn(
  "inline-flex size-7 items-center justify-center rounded-md text-trovela-grey outline-none transition-opacity",
  "hover:bg-trovela-creme hover:text-trovela-navy focus-visible:ring-2 focus-visible:ring-trovela-blue [&_svg]:size-4",
);

/** An order with what its dispatcher needs to know, and the step that comes next. */
export const DispatchOrderCard = memo(function DispatchOrderCard({
  order,
  group,
  organizationId,
  isSelected,
  isStuck = false,
  isAssigning = false,
  time,
  total,
  actions,
  leading,
}: DispatchOrderCardProps) {
  const t = useTranslations("dispatchBoard");
  const tOrder = useSomeTranslations("orderSheet", "internal.status");
  const tOrigin = useTranslations("ordersList.originBadge");
  // May yield nothing, in which case the frame gets no vehicle and shows the origin alone.
  const vehicleType = useVehicleTypeCard(order.vehicleTypeId);
  const labelOf = useOrderStateLabel();
  const state = orderState(order, organizationId);
  // A stuck order wears the exception badge in place of its own state. Text and colour both follow
  // issue, so they cannot disagree.
  const issue = isStuck ? internalOrderStatusPresentation("exception") : undefined;
  const { assignment } = order;
  // An empty snapshot name gives way to the external assignee's name, which is why this is || and
  // not ??. With neither, no avatar is shown.
  const driverName = assignment?.snapshotName || assignment?.externalAssignee?.name;
  const reference = formatOrderReference(order.id);
  // Without a map beside it, a press opens the order.
  const opensDetail = actions !== undefined && actions.onSelect === actions.onOpenDetail;
  // Quick assignment goes by this rule, while the assign button and the change of driver go by
  // canAssign. An open order that passes only canAssign has the assign button but no quick one.
  const isDispatched = isDispatchedBy(order, organizationId);
  const canAssign = takesDriver(order, organizationId);
  // The internal test comes first, so a fleet-internal order reads "internal" whatever its origin
  // field says. Any origin but MARKETPLACE ends up as "customer", including values added to the
  // enum later.
  const origin = isFleetInternalOrder(order)
    ? "internal"
    : order.origin === OrderOrigin.MARKETPLACE
      ? "platform"
      : "customer";
  // Pointer events are inherited, so marking the span around the icon buttons is enough for all of
  // them. They are hidden by opacity alone and stay in the tab order; focus-within brings them
  // into view for keyboard users. Hiding them with display instead would put them out of reach of
  // the keyboard.
  return (
    <DispatchOrderCardFrame
      isSelected={isSelected}
      activateLabel={opensDetail ? joinFacts([reference, t("details")]) : t("showOrder", { reference })}
      onActivate={() => actions?.onSelect(order.id)}
      header={
        <>
          {leading}
          <Badge className={cn("block min-w-0 shrink truncate leading-5", (issue ?? state.presentation).badgeClass)}>
            {issue ? tOrder(issue.statusLabelKey) : labelOf(state)}
          </Badge>
          {actions && (
            <span
              data-card-control
              className={cn(
                // In narrow cards they lie over the time until the pointer leaves.
                "absolute end-2 flex rounded-md bg-white opacity-0 @xs:static @xs:ms-auto @xs:bg-transparent",
                "focus-within:opacity-100 group-hover/card:opacity-100",
                isSelected && "opacity-100",
              )}
            >
              {group === "open" && isDispatched && (
                <Hint
                  label={t("assignBest")}
                  className={iconButton}
                  render={
                    <button
                      type="button"
                      aria-label={t("assignBest")}
                      disabled={isAssigning}
                      onClick={() => actions.onAutoAssign(order)}
                    />
                  }
                >
                  <Zap aria-hidden="true" />
                </Hint>
              )}
              <Hint
                label={t("details")}
                className={iconButton}
                render={
                  <button type="button" aria-label={t("details")} onClick={() => actions.onOpenDetail(order.id)} />
                }
              >
                <PanelRightOpen aria-hidden="true" />
              </Hint>
              <MoreActions
                order={order}
                canChangeDriver={group === "planned" && canAssign && isReassignable(order)}
                canCancel={isOrderOwnedBy(order, organizationId) && isCancellable(order)}
                actions={actions}
              />
            </span>
          )}
          <span
            className={cn(
              "ms-auto shrink-0 font-semibold text-xs tabular-nums",
              actions && "group-hover/card:opacity-0 @xs:ms-0 @xs:group-hover/card:opacity-100",
            )}
          >
            {time}
          </span>
        </>
      }
      vehicle={vehicleType && { iconSrc: vehicleTypeIconSrc(vehicleType), name: vehicleType.name }}
      origin={tOrigin(origin)}
      value={total ? { label: total } : undefined}
      action={
        actions && group === "open" && canAssign
          ? {
              label: t("assignOrder"),
              icon: UserRoundPlus,
              pendingLabel: t("assigning"),
              isPending: isAssigning,
              // The arrow drops the click event. Handing over onOpenAssign itself would pass the
              // event as the order id.
              onClick: () => actions.onOpenAssign(order.id),
            }
          : undefined
      }
      end={
        driverName && (
          <DriverAvatar
            name={driverName}
            photoUrl={assignment?.snapshotProfilePhotoUrl}
            presenceLabel={driverName}
            size="sm"
          />
        )
      }
    >
      <OrderCardStops order={order} />
      <CarrierEngagementLine order={order} organizationId={organizationId} />
    </DispatchOrderCardFrame>
  );
});

/**
 * Status and product must both allow it: an ACCEPTED order qualifies, an ACCEPTED special
 * transport does not. Ownership is not looked at here; the card checks it beside this call.
 */
const isCancellable = ({ status, bookingProduct }: Order) =>
  (status === OrderStatus.PENDING || status === OrderStatus.ACCEPTED) &&
  bookingProduct !== BookingProduct.SPECIAL_TRANSPORT;

/**
 * Both flags arrive decided by the card; the menu applies no rules of its own.
 */
type MoreActionsProps = { order: Order; canChangeDriver: boolean; canCancel: boolean; actions: OrderCardActions };

/**
 * Offers the rarer steps in a menu whose parts are loaded through LateTrigger. The loaded parts
 * and the props for the trigger come in as arguments of the render function, and those props have
 * to be spread on DropdownMenuTrigger to tie the button to the menu.
 */
function MoreActions({ order, canChangeDriver, canCancel, actions }: MoreActionsProps) {
  const t = useTranslations("dispatchBoard");
  // With neither entry there would be an empty menu, so the button is left out too. The return
  // stands after the hook, which has to run on each render.
  if (!canChangeDriver && !canCancel) return null;
  return (
    <LateTrigger
      load={loadDropdownMenu}
      popup="menu"
      button={{ "aria-label": t("more"), className: iconButton, children: <Ellipsis aria-hidden="true" /> }}
    >
      {({ DropdownMenu, DropdownMenuTrigger, DropdownMenuContent, DropdownMenuItem }, trigger) => (
        <DropdownMenu>
          <DropdownMenuTrigger {...trigger} />
          <DropdownMenuContent align="end">
            {canChangeDriver && (
              <DropdownMenuItem className="min-h-9 py-1.5 text-sm" onClick={() => actions.onOpenAssign(order.id)}>
                <UserRoundCog aria-hidden="true" />
                {t("changeDriver")}
              </DropdownMenuItem>
            )}
            {canCancel && (
              <DropdownMenuItem className="min-h-9 py-1.5 text-sm" onClick={() => actions.onOpenCancel(order.id)}>
                <CircleX aria-hidden="true" />
                {t("cancelOrder")}
              </DropdownMenuItem>
            )}
          </DropdownMenuContent>
        </DropdownMenu>
      )}
    </LateTrigger>
  );
}
