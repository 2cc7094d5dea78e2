/*
 * Lays out one stop of the route and decides which controls it offers in its present state. The
 * address is either a search field or a button that opens one, and both carry the same element id,
 * so focus code finds whichever is shown. Being locked overrides being edited and takes away every
 * way to change the stop from within this row's own controls. The row keeps no state: edits go up
 * through callbacks, and the new stop comes back as a prop.
 */
import { Lock, MapPin, UserRound, UserRoundCheck, X } from "lucide-react";
import { type ReactNode, useRef } from "react";
import { draftStopActivity, isStopArea, isStopLocated, missingStopPart, type OrderStop } from "#app/order-creation";
import { normalizeDisplayAddress } from "#app/runtime";
import { joinFacts } from "#sdk/locale";
import { useTranslations } from "#ui/environment";
import { cn } from "#ui/foundation";
import { stopContactTitle } from "./delivery-modal";
import { StopActivityPicker } from "./stop-activity-picker";
import { StopAddressInput } from "./stop-address-input";
import { stopAddressId } from "./stop-focus";
import { StopAddressButton, type StopDragHandle, StopIconButton, StopNumberBadge } from "./stop-row-parts";

const ROLE_LABELS = { pickup: "stopLabelPickup", dropoff: "stopLabelDropoff", stop: "stopLabelMid" } as const;
/**
 * Texts for a stop that counts as an area, chosen by the part its address still lacks.
 */
const MISSING_LABELS = { houseNumber: "missingHouseNumber", street: "missingStreet" } as const;

type StopRowProps = {
  stop: OrderStop;
  index: number;
  /**
   * Null gives a plain number that cannot be dragged.
   */
  handleProps: StopDragHandle["props"] | null;
  isLocked: boolean;
  /**
   * Replaces the general text under a locked address; an empty string falls back to that text too.
   */
  lockedLabel?: string;
  /**
   * Opens the search field even when the stop has a place. A stop without one shows the field
   * anyway, but only an edited one takes the focus.
   */
  isEdited: boolean;
  canRemove: boolean;
  stopActivities?: boolean;
  search: Pick<Parameters<typeof StopAddressInput>[0], "searchScope" | "near" | "savedPlaces" | "recentPlaces">;
  previousPositions?: ReadonlyMap<string, number> | null;
  renderTimeWindow?: (stop: OrderStop, index: number) => ReactNode;
  onEdit: () => void;
  /**
   * Hands over a function that changes a stop, where onChange below hands over the finished stop.
   */
  onPick: (change: (stop: OrderStop) => OrderStop) => void;
  onGoOn: () => void;
  onLeave: (typed: string) => void;
  onCancel: () => void;
  onChange: (stop: OrderStop) => void;
  onRemove: () => void;
  /**
   * Gets the element around the address, not the whole row, as the place the contact form can
   * point at.
   */
  onEditContact?: (index: number, row: HTMLElement) => void;
  /**
   * Offered for an unlocked stop that is still an area.
   */
  onPlaceOnMap?: ((stopId: string) => void) | undefined;
};

/** One stop: number, address, time window, contact. Without a place yet it is a search field. */
export function StopRow({
  stop,
  index,
  handleProps,
  isLocked,
  lockedLabel,
  isEdited,
  canRemove,
  stopActivities = false,
  search,
  previousPositions,
  renderTimeWindow,
  onEdit,
  onPick,
  onGoOn,
  onLeave,
  onCancel,
  onChange,
  onRemove,
  onEditContact,
  onPlaceOnMap,
}: StopRowProps) {
  const t = useTranslations("orderStopList");
  const tForm = useTranslations("book.form");
  const tPlace = useTranslations("locationSelection");
  const tContact = useTranslations("deliveryModal");
  const tOrder = useTranslations("routeOrder");
  const content = useRef<HTMLDivElement>(null);
  // The defaults let a stop without delivery info pass through the trims below.
  const { name = "", phone = "", email = "", details = "" } = stop.deliveryInfo ?? {};
  // Any one filled field is enough for the darker icon with the tick; text made of blanks counts
  // as empty.
  const hasContact = [name, phone, email, details].some((text) => text.trim());
  const isLocated = isStopLocated(stop);
  const isArea = isStopArea(stop);
  // Also decides the title of the contact button, so that it fits loading or unloading.
  const activity = stopActivities ? draftStopActivity(stop) : stop.activity;
  // Pickup and drop-off have no choice of activity. Where this is true, the address button
  // reserves space at its end, because the picker lies on top of it.
  const picksActivity = stopActivities && stop.type === "stop" && !isLocked;
  // Undefined without a map, and also for a stop that the map does not know, such as one added
  // after the reorder. Neither counts as moved.
  const previousPosition = previousPositions?.get(stop.id);
  // Positions count from 1 and the index from 0: a stop at index 1 that stood at 4 has moved, one
  // that stood at 2 has not.
  const hasMoved = previousPosition !== undefined && previousPosition !== index + 1;

  // The name of the place wins over the name of the contact, and a blank one does not block the
  // fallback.
  const title = stop.placeName?.trim() || name.trim();
  // The picker in the row already says what happens there.
  const saysActivity = stopActivities && stop.type === "stop" && !picksActivity;
  // A locked stop on the way has no picker, so its label has to name the activity. With the picker
  // available the label stays general and does not say the same thing twice.
  const role = t(saysActivity ? activityLabel(stop) : ROLE_LABELS[stop.type]);
  const label = joinFacts([role, title, hasMoved && tOrder("was", { position: previousPosition })]);

  // Cancelling is possible only where a place exists to return to; a stop without one has nothing
  // but the search field to show. The activity picker likewise waits until the stop is located and
  // the field is closed.
  return (
    <>
      <StopNumberBadge
        number={index + 1}
        handle={handleProps ? { label: tForm("moveStop", { number: index + 1 }), props: handleProps } : undefined}
      />
      {/* Where there is no room for both, the time window stands below the address. */}
      <div className="flex min-w-0 flex-1 flex-wrap items-center gap-x-3 gap-y-2">
        <div ref={content} className="relative min-w-0 flex-1 basis-40">
          {!isLocked && (isEdited || !isLocated) ? (
            <StopAddressInput
              {...search}
              id={stopAddressId(stop.id)}
              stop={stop}
              autoFocus={isEdited}
              onPick={onPick}
              onGoOn={onGoOn}
              onLeave={onLeave}
              onCancel={isEdited && isLocated ? onCancel : undefined}
            />
          ) : (
            <StopAddressButton
              id={stopAddressId(stop.id)}
              label={
                isArea ? (
                  <span className="text-amber-text">
                    {role} · {tPlace(MISSING_LABELS[missingStopPart(stop)])}
                  </span>
                ) : (
                  label
                )
              }
              address={normalizeDisplayAddress(stop.address)}
              missingLabel={tForm("incompleteAddress")}
              title={stop.address}
              onClick={isLocked ? undefined : onEdit}
              className={cn(picksActivity && "pe-28", "group-data-dragging/stop:border-trovela-navy")}
            />
          )}
          {picksActivity && isLocated && !isEdited && (
            <StopActivityPicker
              value={draftStopActivity(stop)}
              onChange={(activity) => onChange({ ...stop, activity })}
              className="absolute end-2 top-1/2 -translate-y-1/2"
            />
          )}
          {isLocked && (
            <p className="mt-1 flex items-center gap-1 px-3 text-trovela-grey text-xs">
              <Lock aria-hidden="true" className="size-3.5 shrink-0" />
              {lockedLabel || tForm("lockedStop")}
            </p>
          )}
        </div>
        {renderTimeWindow?.(stop, index)}
        <div className="-ms-2 flex shrink-0 empty:hidden">
          {isArea && onPlaceOnMap && !isLocked && (
            <StopIconButton
              label={tPlace("chooseOnMap")}
              onClick={() => onPlaceOnMap(stop.id)}
              className="text-amber-text hover:text-trovela-navy"
            >
              <MapPin />
            </StopIconButton>
          )}
          {onEditContact && !isLocked && (
            <StopIconButton
              label={tContact(stopContactTitle({ stopType: stop.type, activity }))}
              onClick={() => content.current && onEditContact(index, content.current)}
              {...(hasContact && { className: "text-trovela-navy" })}
            >
              {hasContact ? <UserRoundCheck /> : <UserRound />}
            </StopIconButton>
          )}
          {canRemove && !isLocked && (
            <StopIconButton label={t("remove", { number: index + 1 })} onClick={onRemove}>
              <X />
            </StopIconButton>
          )}
        </div>
      </div>
    </>
  );
}

/**
 * Whatever is not loading is labelled as unloading.
 */
const activityLabel = (stop: OrderStop) => (draftStopActivity(stop) === "load" ? "activityLoad" : "activityUnload");
