/*
 * Lays out the editing of a placed order's route: stops, contacts, the stop where cash is
 * collected, the price and the errors. The route object from the caller holds the stops and the
 * state of pricing and applying, and changes to the stops go back through its changeStops. Kept
 * here is just which contact is open. One effect can open a contact when the form appears, another
 * moves the focus to an error when it arrives.
 */
import { Plus } from "lucide-react";
import { useEffect, useRef, useState } from "react";
import { CASH_COLLECTION_STOP_REQUIRED, insertStop, type OrderStop } from "#app/order-creation";
import {
  CashStopPicker,
  type EditedContact,
  focusStopAddress,
  OrderStopList,
  StopContactEditor,
  stopAddressId,
} from "#app/order-creation/components";
import { isFleetInternalOrder, type MissingContact } from "#app/orders";
import { formatMoneyValue, refusedFor } from "#app/runtime";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { useRouteErrorText } from "../data/use-route-error-text";
import type { RouteRevision } from "../data/use-route-revision";
import { RoutePriceNotice } from "./route-price-notice";

type RouteFieldsProps = {
  order: Order;
  route: RouteRevision;
  /** The contacts at the stops are edited too. */
  withContacts?: boolean;
  /** Where the contacts are open at once, for what is asked for there. */
  missingContact?: MissingContact | undefined;
  /**
   * When it is missing, the prop is not passed to the stop list at all, and the same goes for the
   * contact handler when withContacts is off.
   */
  renderTimeWindow?: (stop: OrderStop, index: number) => React.ReactNode;
};

/** The stops of a placed order as they shall be, with the price of the change and whatever stands in its way. */
export function RouteFields({
  order,
  route,
  withContacts = false,
  missingContact,
  renderTimeWindow,
}: RouteFieldsProps) {
  const t = useTranslations("fleetDispatch.routeRevision");
  const tForm = useTranslations("book.form");
  const tCommon = useTranslations("common");
  const locale = useLocale();
  const [contact, setContact] = useState<EditedContact>();
  const isInternal = isFleetInternalOrder(order);
  const { stops, changeStops, cashStop, error } = route;
  const errorText = useRouteErrorText()(error);
  // Counts from 1 for the reader, and 0 means there is none. An area stop at index 2 gives 3,
  // while the -1 of findIndex gives 0 and hides the hint.
  const areaStop = stops.findIndex(({ locationPrecision }) => locationPrecision === "area") + 1;

  // biome-ignore lint/correctness/useExhaustiveDependencies: asked for once, with the form.
  useEffect(() => {
    // Without a missing contact the index falls back to -1, where an array has no element, so
    // nothing opens. An index beyond the stops ends the same way.
    const stop = stops[missingContact?.waypointIndex ?? -1];
    // The editor needs the row's element, which exists only after the list has been rendered. That
    // is why this happens in an effect and not in the initial state.
    const row = stop && document.getElementById(stopAddressId(stop.id));
    if (missingContact && row)
      setContact({ index: missingContact.waypointIndex, row, focusField: missingContact.field });
  }, []);

  const alert = useRef<HTMLParagraphElement>(null);
  // The paragraph is rendered only when there is a text and no pricing is running, hence the
  // optional call. Its tabIndex of -1 lets it take the focus without becoming a stop for the Tab
  // key.
  useEffect(() => {
    if (error) alert.current?.focus();
  }, [error]);

  // The id is made here because it is needed twice: for the new stop, and for finding its address
  // field afterwards.
  function addStop(): void {
    const id = crypto.randomUUID();
    changeStops(insertStop(stops, id));
    focusStopAddress(id);
  }

  // Internal orders search addresses worldwide, other orders within the platform's scope. The
  // notice about a missing cash stop gives way when the error is that very refusal, so it is not
  // said twice. A cash index below 0 means that nothing is chosen yet, and the picker gets
  // undefined for it.
  return (
    <div className="flex flex-col gap-4">
      <div>
        <OrderStopList
          stops={stops}
          onChange={changeStops}
          addressSearchScope={isInternal ? "worldwide" : "platform"}
          savedPlaces={route.savedPlaces}
          recentPlaces={route.recentPlaces}
          lockedIndices={route.lockedIndices}
          lockedLabel={t(isInternal ? "reachedLocked" : "pickupLocked")}
          stopActivities={route.showStopActivities}
          {...(withContacts && { onEditContact: (index: number, row: HTMLElement) => setContact({ index, row }) })}
          {...(renderTimeWindow && { renderTimeWindow })}
        />
        <Button
          variant="ghost"
          className="ms-7 mt-2 h-9 gap-1.5 px-2 text-sm"
          // A stop after the last one would be another drop-off.
          disabled={route.lockedIndices.length === stops.length}
          onClick={addStop}
        >
          <Plus aria-hidden="true" />
          {tForm("addStop")}
        </Button>
      </div>
      {withContacts && (
        <StopContactEditor
          edited={contact}
          stops={stops}
          activities={route.showStopActivities}
          emailField={isInternal}
          onChange={changeStops}
          onClose={() => setContact(undefined)}
        />
      )}
      {route.wasOvertaken && (
        <p role="alert" className="text-amber-text text-sm">
          {t("staleError")}
        </p>
      )}
      {cashStop.show && (
        <div className="flex flex-col gap-2">
          {cashStop.missing && !refusedFor(error, CASH_COLLECTION_STOP_REQUIRED) && (
            <p role="status" className="text-amber-text text-sm">
              {t("cashStopRequired")}
            </p>
          )}
          <CashStopPicker
            stops={cashStop.options}
            value={cashStop.index < 0 ? undefined : cashStop.index}
            onChange={cashStop.choose}
            amountLabel={cashStop.amount && formatMoneyValue(cashStop.amount, locale)}
            disabled={route.isApplying}
          />
        </div>
      )}
      {areaStop > 0 && <p className="text-amber-text text-sm">{t("areaStopHint", { number: areaStop })}</p>}
      <RoutePriceNotice order={order} route={route} />
      {errorText && !route.isPricing && (
        <div className="flex flex-wrap items-center gap-3">
          <p ref={alert} role="alert" tabIndex={-1} className="text-destructive text-sm outline-none">
            {errorText}
          </p>
          {route.retryPricing && (
            <Button variant="outline" size="chat" onClick={route.retryPricing}>
              {tCommon("retry")}
            </Button>
          )}
        </div>
      )}
    </div>
  );
}
