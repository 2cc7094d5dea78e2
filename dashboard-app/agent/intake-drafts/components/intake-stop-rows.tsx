/*
 * Draws a draft's route as a numbered list with an address and, where allowed, a time for each
 * point, and marks what should be checked. Everything is tied together by the place in the route,
 * with 0 for the pickup: arrivals, found places, timed points and both callbacks use the same
 * index. The rows keep no state; a chosen time or an accepted suggestion goes up to the parent and
 * comes back with the next draft.
 */
import { StopTimeWindowField } from "#app/order-creation/components";
import { StopAddressButton, StopNumberBadge } from "#app/order-creation/components/stops";
import type { TimeWindowInput } from "#app/runtime";
import { INTAKE_TIME_ZONE, type IntakeDraft } from "#sdk/agent";
import { useTranslations } from "#ui/environment";
import { Button, cn } from "#ui/foundation";
import { normalizeIntakeAddress } from "../rules/intake-draft-issues";
import type { IntakeArrival } from "../rules/intake-draft-windows";
import { type IntakePoint, intakePoints, routePlaces } from "../rules/intake-route";

export type IntakeTiming = {
  /** Every stop can have a time window, not only the pickup. */
  windowsEnabled: boolean;
  /**
   * Only counts together with `windowsEnabled`; without it the pickup can still be given a single
   * point in time.
   */
  windowsOnly: boolean;
  slotMinutes: number;
};

type IntakeStopRowsProps = {
  draft: IntakeDraft;
  /**
   * One entry per point. Null marks a time that has to be checked, while an absent entry does not.
   */
  arrivals: readonly IntakeArrival[];
  timing: IntakeTiming;
  /** Points whose time the user has set. */
  timedPoints: readonly number[];
  defaultStart: Date;
  disabled: boolean;
  isPickupTimeOpen: boolean;
  onPickupTimeOpenChange: (open: boolean) => void;
  needsPickupTime: boolean;
  /** What a press on an address leads to. */
  nextStep: { label: string; run: () => void } | undefined;
  onWindow: (point: number, window: TimeWindowInput | undefined) => void;
  onTakePlace: (point: number) => void;
};

const LABELS = { pickup: "stopLabelPickup", stop: "stopLabelMid", dropoff: "stopLabelDropoff" } as const;

/**
 * Tells whether the reader doubted the address or the time of one point. The reader names fields
 * by role, not by index, so the index is translated first.
 */
function isUncertain(draft: IntakeDraft, point: number, last: number, kind: "Address" | "Time"): boolean {
  return draft.uncertain.some(({ field, stop }) => {
    // The pickup's time goes by the name "schedule", unlike the times of the other points.
    if (point === 0) return field === (kind === "Address" ? "pickupAddress" : "schedule");
    // Has to come before the stops, or the drop-off would be looked up as one more stop.
    if (point === last) return field === `dropoff${kind}`;
    // Additional stops are counted from 0 without the pickup, so point 2 of the route is stop 1.
    return field === `stop${kind}` && stop === point - 1;
  });
}

/** The route of a draft, with what the reader was not sure of. */
export function IntakeStopRows(props: IntakeStopRowsProps) {
  const points = intakePoints(props.draft);
  return (
    <ol className="flex flex-col gap-2">
      {points.map((point, index) => (
        <IntakeStopRow
          // biome-ignore lint/suspicious/noArrayIndexKey: a point is known by its place in the route.
          key={index}
          {...props}
          point={point}
          index={index}
          last={points.length - 1}
        />
      ))}
    </ol>
  );
}

/**
 * `last` is the index of the final point, not the number of points: 3 for a route of four.
 */
type IntakeStopRowProps = IntakeStopRowsProps & { point: IntakePoint; index: number; last: number };

function IntakeStopRow({ draft, arrivals, timing, point, index, last, disabled, ...row }: IntakeStopRowProps) {
  const t = useTranslations("fleetDispatch.aiAgent.intake");
  const tStops = useTranslations("orderStopList");
  // May be absent as a whole, and a single entry may be null. The two are told apart below: only a
  // null entry asks for the address to be checked.
  const places = routePlaces(draft);
  const place = places?.[index];
  // Only an exact match takes the place of the address as read. A suggested one is merely offered
  // in a button until the user takes it.
  const used = place?.match === "exact" ? place : undefined;
  // Compared in normalized form, so that a mere difference in spelling that the normalizing evens
  // out is not reported as another reading.
  const isReadOtherwise = used && normalizeIntakeAddress(used.address) !== normalizeIntakeAddress(point.address);
  // Keeps the source's wording in view when the address shown is a different one.
  const reading = isReadOtherwise ? point.address : "";
  // The time field gets undefined for null; the check for null below therefore reads `arrivals`
  // itself.
  const window = arrivals[index] ?? undefined;
  const isTimed = row.timedPoints.includes(index);
  // A null arrival asks for a check in any case. The reader's doubt only counts until the user has
  // set a time for this point, even if the reading was right.
  const needsTime = arrivals[index] === null || (isUncertain(draft, index, last, "Time") && !isTimed);
  const isPickup = index === 0;
  const label = tStops(LABELS[point.type]);

  function readingNotice() {
    // A sure reading gives a plain notice, or an empty string that the filter below removes. An
    // unsure one always gives an amber notice, with the wording added if it differs from the
    // address used.
    if (!isUncertain(draft, index, last, "Address")) return reading && { text: t("readAs", { text: reading }) };
    return { text: reading ? t("readUncertainAs", { text: reading }) : t("readUncertain"), isAmber: true };
  }
  // Up to three notices in a fixed order: reading, address, time. An empty address gets no request
  // to check it, since the button already shows the label for a missing stop.
  const notices = [
    readingNotice(),
    places && point.address && place === null && { text: t("checkAddress"), isAmber: true },
    needsTime && { text: t("checkTime"), isAmber: true },
  ].filter((notice): notice is { text: string; isAmber?: boolean } => Boolean(notice));
  // Leaves out an empty name or phone, so no stray comma appears.
  const contact = [point.contact.name, point.contact.phone].filter(Boolean).join(", ");

  return (
    <li className="flex items-start gap-2">
      <span className="flex h-(--field-roomy) items-center">
        <StopNumberBadge number={index + 1} empty={!point.address} />
      </span>
      <div className="flex min-w-0 flex-1 flex-col gap-1.5">
        <div className="flex min-w-0 flex-wrap gap-2">
          <StopAddressButton
            label={
              <>
                {label}
                {notices.map(({ text, isAmber }) => (
                  <span key={text}>
                    {" · "}
                    <span className={cn(isAmber && "text-amber-text")}>{text}</span>
                  </span>
                ))}
                {contact && ` · ${contact}`}
              </>
            }
            address={used?.address ?? point.address}
            missingLabel={t("missingStop")}
            {...(row.nextStep && !disabled && { title: row.nextStep.label, onClick: row.nextStep.run })}
            className="w-auto min-w-0 flex-1 basis-60"
          />
          {(isPickup || timing.windowsEnabled) && (
            <StopTimeWindowField
              value={window}
              onChange={(next) => row.onWindow(index, next)}
              label={label}
              timeZone={INTAKE_TIME_ZONE}
              slotMinutes={timing.slotMinutes}
              defaultStart={row.defaultStart}
              windowOnly={timing.windowsEnabled && timing.windowsOnly}
              disabled={disabled}
              {...(isPickup && {
                emptyLabel: t("choosePickupTime"),
                defaultMode: "point",
                open: row.isPickupTimeOpen,
                onOpenChange: row.onPickupTimeOpenChange,
              })}
              className={cn(
                "h-auto min-h-10 flex-1 basis-42 self-stretch",
                (needsTime || (isPickup && row.needsPickupTime)) && "border-amber-border bg-amber-bg text-amber-text",
              )}
            />
          )}
        </div>
        {place?.match === "suggested" && (
          <Button
            variant="outline"
            size="chat"
            disabled={disabled}
            onClick={() => row.onTakePlace(index)}
            className="h-auto min-h-9 justify-between whitespace-normal py-1.5 text-start font-normal"
          >
            <span className="min-w-0">{t("suggestPlace", { address: place.address })}</span>
            <span className="font-semibold">{t("takeSuggestion")}</span>
          </Button>
        )}
      </div>
    </li>
  );
}
