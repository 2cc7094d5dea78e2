/*
 * Shows one draft, collects the user's corrections and creates the order. The draft as read is
 * never altered: the edits are kept in state and laid over it on each render. The result yields
 * either the next step that is still open or the input for the order. The card's own button and
 * the list's button for all drafts both end in the same create function. Whether the order exists
 * is told by the parent's order id, which then locks the card.
 */
import { Code, ConnectError } from "@connectrpc/connect";
import { CircleCheck, FileSpreadsheet, FileText, type LucideIcon, Mail } from "lucide-react";
import { type ReactNode, useEffect, useRef, useState } from "react";
import { hasTimeWindowedStops, nextHalfHourSlot, useCreateInternalOrder } from "#app/order-creation";
import { orderOfAttempt } from "#app/orders";
import { formatZonedDateKey, type TimeWindowInput, useNow } from "#app/runtime";
import { trackEvent } from "#app/runtime/analytics";
import { INTAKE_TIME_ZONE, type IntakeDraft, type IntakeDraftEdit } from "#sdk/agent";
import { useTranslations } from "#ui/environment";
import { Button, Spinner } from "#ui/foundation";
import { useFocusHandover } from "#ui/overlays";
import { useIntakePricing } from "../data/use-intake-pricing";
import { applyIntakeDraftEdits } from "../rules/apply-intake-draft-edits";
import type { IntakeArrival } from "../rules/intake-draft-windows";
import { emptyIntakeDraftEdit } from "../rules/intake-route";
import {
  type IntakeStep,
  intakeCreateRequest,
  intakeReadyOrderInput,
  isCardResolved,
  nextIntakeStep,
} from "../rules/ready-order";
import { IntakeCustomerPicker, IntakePricePicker, IntakeVehiclePicker, type IntakeVehicles } from "./intake-pickers";
import { IntakeStopRows, type IntakeTiming } from "./intake-stop-rows";

/**
 * A kind without an icon here gets no source button in the header.
 */
const SOURCE_ICONS: Partial<Record<IntakeDraft["source"]["kind"], LucideIcon>> = {
  document: FileText,
  email: Mail,
  spreadsheet: FileSpreadsheet,
};

/**
 * Resolves when the attempt is over, even if the request failed; the card shows that failure
 * instead of throwing it.
 */
export type CreateIntakeOrder = () => Promise<void>;

type IntakeDraftCardProps = {
  draft: IntakeDraft;
  title: ReactNode;
  timing: IntakeTiming;
  vehicles: IntakeVehicles;
  /** Unknown until the fleet's settings are there. */
  pricingVisible: boolean | undefined;
  fleetTariffsConfigured: boolean | undefined;
  organizationId: string;
  /**
   * Only read when the card mounts, as the start of its own state. Later changes of this prop have
   * no effect.
   */
  initialEdits: IntakeDraftEdit | undefined;
  /**
   * Called on every change with the complete edit, so the parent can hand it back when the card is
   * mounted again.
   */
  onEditsChange: (draftId: string, edit: IntakeDraftEdit) => void;
  /** Says how the order is created, or that it cannot be yet. */
  onReady: (draftId: string, create: CreateIntakeOrder | undefined) => void;
  /** The order that was made of the draft. */
  orderId: string | undefined;
  onCreated: (draftId: string, orderId: string) => void;
  disabled: boolean;
  onReview: (draft: IntakeDraft, windows: readonly IntakeArrival[]) => void;
  onOpenOrder: (orderId: string) => void;
  /**
   * Undefined keeps the source's label visible but disables its button.
   */
  onOpenSource: (() => void) | undefined;
};

/** One order that was read somewhere: what it still lacks, and the press that creates it. */
export function IntakeDraftCard({
  draft: read,
  title,
  timing,
  vehicles,
  pricingVisible,
  fleetTariffsConfigured,
  organizationId,
  initialEdits,
  onEditsChange,
  onReady,
  orderId,
  onCreated,
  disabled: isBusyElsewhere,
  onReview,
  onOpenOrder,
  onOpenSource,
}: IntakeDraftCardProps) {
  const t = useTranslations("fleetDispatch.aiAgent.intake");
  const tOwn = useTranslations("agentIntake");
  const now = new Date(useNow());
  const [edit, setEdit] = useState(initialEdits ?? emptyIntakeDraftEdit(read.id));
  // One value for all the controls, so opening one closes the other.
  const [openStep, setOpenStep] = useState<IntakeStep>();
  const [hasFailed, setFailed] = useState(false);
  const create = useCreateInternalOrder();

  // From here on `draft` includes the edits, while `read` stays the source for the id and the
  // origin. Today's date is taken in the intake time zone, so a browser in another zone works with
  // the same day.
  const { draft, arrivals } = applyIntakeDraftEdits(read, edit, formatZonedDateKey(now, INTAKE_TIME_ZONE));
  // Merges into the edit of the current render. Two calls in one handler would both start from
  // that same edit and the second would undo the first, so fields that change together belong in
  // one call.
  function change(changed: Partial<IntakeDraftEdit>) {
    const next = { ...edit, ...changed };
    setEdit(next);
    onEditsChange(read.id, next);
  }
  // Works on the edited draft, and its choice comes back through `change`, so the price is kept
  // and reported like the other edits.
  const pricing = useIntakePricing({
    organizationId,
    draft,
    edit,
    pricingVisible,
    fleetTariffsConfigured,
    onEdit: (chosen) => change({ pricing: chosen }),
  });
  // Names what is still to be done, or nothing. Only without a step is the order input built, so
  // `step` and `ready` are never both set.
  const step = nextIntakeStep(draft, pricing.pricing !== undefined);
  const ready = step ? undefined : intakeReadyOrderInput(draft, arrivals, pricing.pricing);
  const isCreated = orderId !== undefined;
  // A created card stays locked for good, which keeps its draft from being changed or ordered
  // again here.
  const disabled = isBusyElsewhere || create.isPending || isCreated;
  const openButton = useRef<HTMLButtonElement>(null);
  // The create button leaves the page once the order exists. Keyboard focus would be lost with it,
  // so the button that opens the order is there to take it over.
  const leaving = useFocusHandover(openButton, isCreated);
  const review = () => onReview(draft, arrivals);

  // Review has no control on the card and leads to the order form. Any other step opens the
  // control of that name, and undefined closes whichever is open.
  function takeStep(next: IntakeStep | undefined) {
    if (next === "review") review();
    else setOpenStep(next);
  }

  // A press while something is lacking leads the user to that step instead of creating. `all`
  // changes nothing about the order; it only tells the analytics event that the list's button was
  // used.
  async function createOrder(all = false): Promise<void> {
    if (!ready) {
      takeStep(step);
      return;
    }
    setFailed(false);
    const source_kind = read.source.kind;
    try {
      const { order } = await create.mutateAsync(intakeCreateRequest(ready));
      // An answer without an order counts as a failure and is handled in the catch below.
      if (!order) throw new Error("order_missing");
      onCreated(read.id, order.id);
      trackEvent("intake_order_created_from_card", { source_kind, pricing: pricing.mode, all });
    } catch (error) {
      // It was created elsewhere: in the order form, or before this chat was opened anew.
      const existingId = orderOfAttempt(error);
      // The draft then counts as created under the id that was found, with neither the error
      // message nor the failure event.
      if (existingId) return onCreated(read.id, existingId);
      setFailed(true);
      // `Code` is a numeric enum, so this lookup turns a number into its name: 14 becomes
      // "Unavailable". Errors that are not from Connect are reported as "unknown".
      const code = error instanceof ConnectError ? Code[error.code] : undefined;
      trackEvent("intake_order_create_failed", { source_kind, code: code ?? "unknown" });
    }
  }

  // The list keeps one function for as long as the card is ready, whatever changes in the meantime.
  const latest = useRef(createOrder);
  // Has no dependency list on purpose: after each render the ref points to the newest closure.
  // Otherwise the list would create the order with the edits from the moment the card became
  // ready.
  useEffect(() => {
    latest.current = createOrder;
  });
  // A plain boolean, so the effect below runs when readiness flips and not for each new order
  // input.
  const isReady = ready !== undefined && !isCreated;
  useEffect(() => {
    onReady(read.id, isReady ? () => latest.current(true) : undefined);
    // Signs the card off when it stops being ready or is unmounted, so the list does not call a
    // card that is gone.
    return () => onReady(read.id, undefined);
  }, [read.id, isReady, onReady]);

  // Clearing a time stores null instead of removing the entry. For point 2 that is `{ index: 2,
  // window: null }`, so the point still counts as one whose time the user has set.
  function setWindow(point: number, window: TimeWindowInput | undefined) {
    const { start, end } = window ?? {};
    const kind = { timeZone: INTAKE_TIME_ZONE, windowType: 1 } as const;
    // Start and end are only spread in when present, so the window never carries a key with the
    // value undefined.
    const chosen = window && { ...(start && { start }), ...(end && { end }), ...kind };
    // Takes out the earlier entry first, so that a point has one window at most.
    const others = edit.windows.filter(({ index }) => index !== point);
    change({ windows: [...others, { index: point, window: chosen ?? null }] });
  }
  function takePlace(point: number) {
    // Points count along the route: pickup is 0, then the stops, then the drop-off. With two
    // additional stops `last` is 3, so points 1 and 2 are reported as "stop" and 3 as "dropoff".
    const last = draft.additionalStops.length + 1;
    change({ takenPlaces: [...edit.takenPlaces, point] });
    const waypoint = point === 0 ? "pickup" : point === last ? "dropoff" : "stop";
    trackEvent("intake_place_suggestion_taken", { waypoint });
  }

  const needsPickupTime = step === "pickupTime";
  // Goes with `nextStep` of the stop rows below: a missing pickup time or vehicle opens that
  // control, anything else opens the order form. Label and action have to be changed together.
  const stepLabel = needsPickupTime ? t("choosePickupTime") : step === "vehicle" ? t("chooseVehicle") : t("review");
  // The props that the three pickers share. `attention` only marks a control; it does not open it.
  const control = (name: IntakeStep, isMissing: boolean) => ({
    open: openStep === name,
    onOpenChange: (isOpen: boolean) => setOpenStep(isOpen ? name : undefined),
    attention: isMissing,
    disabled,
  });
  const { customerName, customerPhone, customerEmail } = draft.fields;
  // An edited customer replaces all three fields at once, so a field the user has emptied is not
  // filled again from the source.
  const customer = edit.customer ?? { name: customerName, phone: customerPhone, email: customerEmail };
  // A point without a window becomes an empty object, so the list keeps one entry per arrival.
  const windowed = arrivals.map((window) => (window ? { timeWindow: window } : {}));
  // Issues that `isCardResolved` accepts get no line of their own in the amber list.
  const notices = draft.issues.flatMap((issue) => (isCardResolved(issue) ? [] : issue));
  // Looks at all the issues, not at the filtered notices, so the customer control is marked even
  // when the list leaves the issue out.
  const lacksContact = draft.issues.includes("customerContact") || draft.issues.includes("invalidEmail");
  const SourceIcon = SOURCE_ICONS[read.source.kind];

  return (
    <article className="flex flex-col gap-4 rounded-xl border border-trovela-creme bg-white p-4">
      <header className="flex items-center justify-between gap-3">
        <h4 className="max-w-[70%] shrink-0 font-semibold text-sm">{title}</h4>
        {SourceIcon && read.source.label && (
          <button
            type="button"
            disabled={!onOpenSource}
            onClick={onOpenSource}
            title={read.source.label}
            className="flex min-w-0 items-center gap-1.5 rounded-sm text-trovela-grey text-xs outline-none enabled:hover:underline focus-visible:ring-2 focus-visible:ring-trovela-blue"
          >
            <SourceIcon aria-hidden="true" className="size-3.5 shrink-0" />
            <span className="truncate">{read.source.label}</span>
          </button>
        )}
      </header>
      {(notices.length > 0 || draft.duplicates.length > 0) && !isCreated && (
        <ul className="flex flex-col gap-1 rounded-lg bg-amber-bg px-3 py-2 text-amber-text text-sm">
          {notices.map((issue) => (
            <li key={issue}>{tOwn(`issues.${issue}`)}</li>
          ))}
          {draft.duplicates.map(({ kind, id, reason }) => (
            <li key={`${kind} ${id}`}>
              {tOwn(`duplicates.${kind}.${reason}`)}
              {kind === "order" && (
                <Button variant="link" size="auto" className="ms-1 text-sm" onClick={() => onOpenOrder(id)}>
                  {tOwn("openOrder")}
                </Button>
              )}
            </li>
          ))}
        </ul>
      )}
      <IntakeStopRows
        draft={draft}
        arrivals={arrivals}
        timing={{ ...timing, windowsEnabled: hasTimeWindowedStops(timing.windowsEnabled, windowed) }}
        timedPoints={edit.windows.map(({ index }) => index)}
        defaultStart={nextHalfHourSlot(now)}
        disabled={disabled}
        isPickupTimeOpen={openStep === "pickupTime"}
        onPickupTimeOpenChange={(isOpen) => setOpenStep(isOpen ? "pickupTime" : undefined)}
        needsPickupTime={needsPickupTime}
        nextStep={{ label: stepLabel, run: () => takeStep(needsPickupTime || step === "vehicle" ? step : "review") }}
        onWindow={setWindow}
        onTakePlace={takePlace}
      />
      <div className="grid gap-2 sm:grid-cols-2">
        <IntakeVehiclePicker
          {...control("vehicle", !draft.vehicleTypeId)}
          vehicles={vehicles}
          wish={draft.fields.vehicle.trim()}
          value={draft.vehicleTypeId}
          onChange={(vehicleTypeId) => change({ vehicleTypeId })}
        />
        <IntakeCustomerPicker
          {...control("customer", lacksContact)}
          id={read.id}
          value={customer}
          onChange={(next) => change({ customer: next })}
        />
        {pricingVisible && (
          <IntakePricePicker
            {...control("price", step === "price" && pricing.status !== "loading")}
            state={pricing}
            fleetTariffsConfigured={fleetTariffsConfigured}
          />
        )}
      </div>
      {hasFailed && (
        <p role="alert" className="text-destructive text-sm">
          {tOwn("createFailed")}
        </p>
      )}
      <footer className="flex flex-wrap items-center gap-2">
        {orderId ? (
          <>
            <p role="status" className="flex items-center gap-2 font-medium text-green-text text-sm">
              <CircleCheck aria-hidden="true" className="size-4" />
              {tOwn("created")}
            </p>
            <Button key="open" ref={openButton} variant="outline" size="chat" onClick={() => onOpenOrder(orderId)}>
              {tOwn("openOrder")}
            </Button>
          </>
        ) : (
          <>
            {step !== "review" && (
              <Button ref={leaving} size="chat" disabled={disabled} onClick={() => createOrder()}>
                {create.isPending && <Spinner className="size-4" />}
                {tOwn("create")}
              </Button>
            )}
            <Button
              variant={step === "review" ? "default" : "outline"}
              size="chat"
              disabled={disabled || needsPickupTime}
              onClick={review}
            >
              {t("review")}
            </Button>
          </>
        )}
      </footer>
    </article>
  );
}
