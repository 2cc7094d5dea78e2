/*
 * Shows one person in a drawer, drawn from two sources: what the caller passes as `driver`, and
 * the record that `usePersonDetail` reads. The record goes first for presence, contact and name,
 * and the caller's data bridges the time until it arrives. From both follow the state of the
 * shell, the sections and actions on offer, and the message for screen readers. Ratings and
 * vehicle types are enabled only for drivers and only while the drawer is open.
 */
import { MapPin, MessageSquare, PackagePlus } from "lucide-react";
import { useState } from "react";
import { locationFreshness } from "#app/fleet/driver-presence";
import type { FleetDriver, RosterStatus } from "#app/fleet/drivers";
import { useVehicleTypes } from "#app/fleet/vehicle-types";
import { hasFailedToLoad, platformNow } from "#app/runtime";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { VehicleTypeAudience } from "#sdk/gen/vehicles/v1/vehicles_pb";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { DrawerErrorState, EntityDrawerShell } from "#ui/overlays";
import { useDriverRatings, usePersonDetail } from "../data/use-person-detail";
import { openOrdersOfDriver } from "../rules/driver-orders";
import type { KnownPerson } from "../rules/known-person";
import { toMemberDisplay } from "../rules/member-display";
import type { PersonAction, PersonSubjectKind } from "../rules/person-detail";
import { PersonDetailHeader } from "./person-detail-header";
import { PersonDetailSkeleton } from "./person-detail-skeleton";
import {
  PersonCustomerOrders,
  type PersonFleet,
  PersonFleetCard,
  PersonLocation,
  PersonOrders,
} from "./person-sections";

export type PersonDetailDrawerProps = {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /** What the caller knows of the person. */
  driver?: KnownPerson | FleetDriver | null | undefined;
  /**
   * Only a first assumption, which the kind in the loaded record replaces.
   */
  subjectKind?: PersonSubjectKind;
  /**
   * Defaults to the driver's `userId`, or to his `id` if that is empty or missing. The default
   * applies to undefined alone, so an explicit null stays null.
   */
  personId?: string | null | undefined;
  /** Looks the person up through this order when he is no colleague. */
  orderId?: string | null | undefined;
  /** Among these are the driver's current ones. */
  orders?: readonly Order[] | undefined;
  /**
   * The driver's current orders are shown only if both this and `orders` are given.
   */
  onOpenOrderDetail?: ((orderId: string) => void) | undefined;
  onMessage?: (() => void) | undefined;
  onShowOnMap?: (() => void) | undefined;
  onAssignOrder?: (() => void) | undefined;
  /** There is an order that he could be given. */
  canAssignOrder?: boolean;
  fleet?: PersonFleet | undefined;
};

/** One person: a driver or colleague, or somebody who is known through an order. */
export function PersonDetailDrawer({
  open,
  onOpenChange,
  driver,
  subjectKind = "driver",
  personId = driver?.userId || driver?.id,
  orderId,
  orders,
  onOpenOrderDetail,
  onMessage,
  onShowOnMap,
  onAssignOrder,
  canAssignOrder = false,
  fleet,
}: PersonDetailDrawerProps) {
  const t = useTranslations("personDetail");
  const record = usePersonDetail(personId, { enabled: open, orderId, subject: driver, subjectKind });
  const detail = record.data;

  // Lets the driver's sections appear before the record has arrived.
  const isDriver = (detail?.subjectKind ?? subjectKind) === "driver";
  // Presence comes as a whole from one source, so that a status from the record is not paired with
  // a location from the caller. With neither source the person counts as offline, without a time
  // or a location.
  const { status = "offline", lastSeenAt = null, location = null } = detail?.presence ?? driver ?? {};
  // Here the caller's ids go first, and the record's is used when he gave none. The rating below
  // is picked by this same id.
  const memberId = driver?.memberId ?? driver?.id ?? detail?.memberId;
  const ratings = useDriverRatings([memberId], open && isDriver);
  const rating = ratings.data?.aggregates.find(({ driverId }) => driverId === memberId);
  // The types only put names to vehicles in the list of orders, so without `orders` they are not
  // needed.
  const { data: vehicleTypes } = useVehicleTypes({
    audience: VehicleTypeAudience.FLEET_INTERNAL,
    enabled: open && isDriver && Boolean(orders),
  });
  // Once there is a record, it alone decides, even if it holds no contact. Written as
  // `detail?.contact ?? driver`, this would bring the caller's email and phone back in that case.
  const contact = detail ? detail.contact : driver;
  // The name falls back from the record to the caller and then to the id, and `||` skips empty
  // names on the way.
  const { label, email, phone } = toMemberDisplay({
    id: personId ?? "",
    user: { name: detail?.identity.name || driver?.name || personId, email: contact?.email, phone: contact?.phone },
  });

  // Either source is enough to show the person.
  const isKnown = Boolean(detail ?? driver);
  // True after a failed load, and also after one that ended without finding anybody.
  const hasNothing = hasFailedToLoad(record) || record.isFetched;
  // The order matters. A known person comes before an error, so the caller's data stays on screen
  // when the load fails. With no `driver` and a finished load without a record, the state is
  // "error".
  const state = !open ? "loading" : isKnown ? "ready" : hasNothing ? "error" : "loading";
  const liveMessage = useAnnouncement(open, state === "loading", isDriver ? status : undefined);
  const close = () => onOpenChange(false);
  const closeButton = (
    <Button variant="secondary" size="chat" className="h-10" onClick={close}>
      {t("actions.close")}
    </Button>
  );
  // Until the record arrives nothing is ruled out, and the caller's handlers alone decide.
  // Afterwards its `actions` must name the action as well.
  const mayDo = (action: PersonAction) => !detail || detail.actions.includes(action);
  // Each of these three is undefined when the action is not on offer, which is what the markup
  // tests. If all are, the shell gets no actions.
  const assign = isDriver && mayDo("assign_order") ? onAssignOrder : undefined;
  const showOnMap = isDriver && mayDo("show_on_map") ? onShowOnMap : undefined;
  const message = mayDo("message") ? onMessage : undefined;

  // A load that succeeded without a person shows "notFound", any other failure "error" with a
  // retry. An expired location is withheld, while the time of the last sighting is still passed
  // on. The driver's orders are looked up under all three of his ids.
  return (
    <EntityDrawerShell
      open={open}
      onOpenChange={onOpenChange}
      state={state}
      liveMessage={liveMessage}
      header={
        <PersonDetailHeader
          name={label}
          photoUrl={detail?.identity.profilePhotoUrl ?? driver?.profilePhotoUrl}
          email={email}
          phone={phone}
          status={isDriver ? status : undefined}
          rating={rating}
        />
      }
      actions={
        assign || showOnMap || message ? (
          <>
            {assign && (
              <Button
                size="chat"
                disabled={!canAssignOrder}
                title={canAssignOrder ? undefined : t("actions.assignOrderUnavailable")}
                onClick={assign}
              >
                <PackagePlus aria-hidden="true" />
                {t("actions.assignOrder")}
              </Button>
            )}
            {showOnMap && (
              <Button variant="outline" size="chat" onClick={showOnMap}>
                <MapPin aria-hidden="true" />
                {t("actions.showOnMap")}
              </Button>
            )}
            {message && (
              <Button variant="outline" size="chat" onClick={message}>
                <MessageSquare aria-hidden="true" />
                {t("actions.message")}
              </Button>
            )}
          </>
        ) : undefined
      }
      footer={closeButton}
      skeleton={<PersonDetailSkeleton onClose={close} />}
      errorContent={
        <DrawerErrorState
          variant={record.isSuccess ? "notFound" : "error"}
          onRetry={() => record.refetch()}
          onClose={close}
        />
      }
    >
      {fleet && <PersonFleetCard {...fleet} />}
      {isDriver && (
        <PersonLocation
          lastSeenAt={lastSeenAt}
          location={locationFreshness(lastSeenAt, platformNow()) === "expired" ? null : location}
        />
      )}
      {isDriver && orders && onOpenOrderDetail && (
        <PersonOrders
          orders={openOrdersOfDriver(orders, [driver?.id, driver?.userId, memberId])}
          vehicleName={(id) => vehicleTypes?.find((type) => type.id === id)?.name ?? id}
          onOpen={onOpenOrderDetail}
        />
      )}
      {detail?.customerOrders && <PersonCustomerOrders orders={detail.customerOrders} />}
    </EntityDrawerShell>
  );
}

/** Tells those who cannot see the drawer that it loads, and when the driver's state changes while it is open. */
function useAnnouncement(open: boolean, isLoading: boolean, status: RosterStatus | undefined): string {
  const t = useTranslations("personDetail");
  // The status last noted and the message that belongs to it. No status means that none has been
  // noted since the drawer opened.
  const [last, setLast] = useState<{ status?: RosterStatus | undefined; message: string }>({ message: "" });
  if (!open) {
    // React allows a component to set its own state while rendering if a condition ends the loop:
    // after this reset `last.status` is undefined and the branch is not taken again. Forgetting
    // the status makes the next opening start silently.
    if (last.status) setLast({ message: "" });
    return "";
  }
  // Returns before any status is noted, so the one that is there after loading counts as the first
  // and not as a change.
  if (isLoading) return t("loading.label");
  if (status && last.status !== status) {
    // The first status is noted with an empty message. Only a different one after it is announced:
    // "offline" on opening stays silent, and the next other status gives the text.
    setLast({ status, message: last.status ? t("live.presenceChanged") : "" });
  }
  return last.message;
}
