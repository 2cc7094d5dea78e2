/*
 * Plans a single tour or a repeating series with one form. `TourPlanner` holds the form back until
 * the choices have been read. Submitting then takes one of two paths: without `series`, a draft is
 * created and the stops and the plan are saved into it; with `series`, a rule and a template of
 * the resources are sent, and no orders. The first path has two writes, so `begun` keeps the draft
 * between attempts and a retry continues it.
 */
import { useId, useState } from "react";
import { formatZonedTime, todayDateKey } from "#app/runtime";
import { useIsChanged, useUnsavedChanges } from "#app/runtime/records";
import {
  appendStops,
  emptyTourResources,
  findDriverByMemberId,
  orderDraftStops,
  sameTourResources,
  stopsOfNewOrder,
  type TourChoices,
  TourChoicesNotRead,
  TourResourceFields,
  tourResourcesGap,
  tourResourcesShiftWindow,
  useDriverHoursCheck,
  usePlannableOrders,
  useSaveTour,
  useTourChoices,
  useTourDraftActions,
  useTourPlannerErrorToast,
} from "#app/tours";
import {
  defaultSeriesDraft,
  MAX_SERIES_LABEL_LENGTH,
  type SeriesDraft,
  SeriesFields,
  seriesRuleFromDraft,
  tourTemplateFromResources,
  useCreateSeries,
} from "#app/tours/series";
import { type Tour, TourStatus } from "#sdk/gen/orders/v1/tour_pb";
import { useTranslations } from "#ui/environment";
import { DateField, Switch } from "#ui/fields";
import { Button, Input } from "#ui/foundation";
import { DrawerPanelBody, DrawerPanelFooter } from "#ui/overlays";
import { toast } from "#ui/toast";
import { toggled } from "../components/add-tour-orders";
import { TourDriverHoursStatus } from "../components/tour-driver-hours";
import { assignmentConflict, TourOrderPicker } from "../components/tour-order-picker";
import type { TourPlannerDrawerProps } from "./tour-planner-drawer";

/**
 * `initialOrderIds` is optional on the drawer but required here, because the drawer fills in an
 * empty list.
 */
type TourPlannerProps = Omit<TourPlannerDrawerProps, "open" | "onClose"> & { initialOrderIds: readonly string[] };

/** A tour that does not exist yet: its day, its orders, who drives them, and whether it repeats. */
export default function TourPlanner(props: TourPlannerProps) {
  const choices = useTourChoices(props.organizationId);
  // Mounting the form only now means that `choices` is there from its first render, and none of
  // its state has to wait for it.
  if (choices.data) return <TourForm {...props} choices={choices.data} />;
  return (
    <DrawerPanelBody>
      <TourChoicesNotRead choices={choices} />
    </DrawerPanelBody>
  );
}

function TourForm({
  organizationId,
  choices,
  initialOrderIds,
  defaultDate,
  timeZone,
  onCreated,
  onSeriesCreated,
}: TourPlannerProps & { choices: TourChoices }) {
  const t = useTranslations("fleetScheduler.tourPlanner");
  const tSheet = useTranslations("tourSheet");
  const tSeries = useTranslations("series");
  const id = useId();
  const showFailure = useTourPlannerErrorToast();
  const { createDraft, isCreating } = useTourDraftActions();
  const { save, isSaving } = useSaveTour();
  const createSeries = useCreateSeries();

  const [date, setDate] = useState(defaultDate);
  const [label, setLabel] = useState("");
  // The initial values are read once, when the form mounts. A different list of orders still
  // arrives, because the drawer uses the joined ids as the key and so mounts a new form.
  const [selected, setSelected] = useState<ReadonlySet<string>>(() => new Set(initialOrderIds));
  const [resources, setResources] = useState(emptyTourResources);
  const [series, setSeries] = useState<SeriesDraft>();
  // A tour that was begun and could not be finished goes on with the next attempt.
  const [begun, setBegun] = useState<Tour>();

  // An emptied date field switches the reading off instead of asking for a day that does not
  // exist.
  const { orders, ...reading } = usePlannableOrders(date, timeZone, { enabled: date !== "", tourId: begun?.id });
  // `selected` can hold ids that the current day does not list, such as ticks made on another day.
  // Only the overlap counts: with A and B ticked and a day that lists B and C, `chosen` is just B.
  // A stays ticked and counts again once a day that lists it is chosen.
  const chosen = orders.filter((order) => selected.has(order.id));
  const driver = findDriverByMemberId(choices.drivers, resources.memberId);
  const shift = tourResourcesShiftWindow(date, resources, timeZone);
  const isBlocked = choices.companyRules.driver(resources.memberId) !== undefined;
  // One flag for all three writes. It locks the submit button and is also handed to the guard for
  // unsaved changes.
  const isBusy = isCreating || isSaving || createSeries.isPending;
  // Ticked before the driver was chosen, an order may have another one.
  const isTaken = !series && chosen.some((order) => assignmentConflict(order, resources) !== undefined);
  // Whoever only looks at the orders of another day has nothing to lose.
  useUnsavedChanges(useIsChanged({ label, selected: [...selected], resources, series }), isBusy);
  // A series takes none of the ticked orders, so its check runs without stops. The result is only
  // displayed; it is not among the conditions that disable the submit button.
  const check = useDriverHoursCheck({
    organizationId,
    tourId: "",
    stops: orderDraftStops(series ? [] : chosen),
    shiftStart: shift?.start,
    vehicleId: resources.vehicleId,
  });

  // Writes in two steps, first the draft and then its stops and plan. Failures reach it in two
  // ways: `save` can return a "failed" result that carries a tour, or a call can throw. After a
  // throw, `begun` keeps the last tour known, or stays unset if creating the draft was what
  // failed.
  async function createTour(): Promise<void> {
    // The plan needs a driver with a user id as well as a shift. If either is missing, the chain
    // ends in a falsy value, which `plan || undefined` evens out below, and the tour is saved with
    // its stops alone.
    const plan = driver?.userId &&
      shift && {
        assignedMemberId: resources.memberId,
        assignedDriverUserId: driver.userId,
        assignedFleetVehicleId: resources.vehicleId,
        shiftStart: shift.start,
        shiftEnd: shift.end,
      };
    try {
      const tour = begun ?? (await createDraft({ planningDate: date, timeZone, label }));
      // Has to come before `save`: if that throws, the next submit finds the draft here and does
      // not create a second one.
      setBegun(tour);
      const stops = appendStops([], chosen.flatMap(stopsOfNewOrder));
      const result = await save({ tour, stops, plan: plan || undefined });
      if (result.kind === "failed") {
        // The next attempt must build on the tour that the failed save handed back, not on the
        // draft as it was first created.
        setBegun(result.tour);
        showFailure(result.error);
      } else {
        // The wording follows the status that the saved tour came back with, not whether a plan
        // was sent.
        toast.success(t(result.tour.status === TourStatus.PLANNED ? "messages.planned" : "created"));
        onCreated(result.tour);
      }
    } catch (error) {
      showFailure(error);
    }
  }

  // Sends everything in one request, so unlike `createTour` it keeps nothing between attempts;
  // after a failure the form stays as it is and the next submit sends it all again. `date` is the
  // day that the rule is built from, and the label is trimmed just as `isReady` trims it for its
  // check.
  async function createTourSeries(draft: SeriesDraft): Promise<void> {
    try {
      const { id: seriesId } = await createSeries.mutateAsync({
        label: label.trim(),
        rule: seriesRuleFromDraft(draft, date),
        timeZone,
        horizonDays: draft.horizonDays,
        template: tourTemplateFromResources(resources, choices.drivers),
      });
      toast.success(tSeries("messages.created"));
      onSeriesCreated(seriesId);
    } catch (error) {
      showFailure(error);
    }
  }

  // A series needs a name but no orders; a single tour needs an order but no name. A label of two
  // blanks trims to nothing and does not count. Using `chosen` instead of `selected` keeps the
  // button disabled when the only ticks belong to another day.
  const isReady = series ? label.trim() !== "" : chosen.length > 0;
  // Without its driver, a tour would lose the vehicle and the shift that were chosen for it.
  const gap = series || sameTourResources(resources, emptyTourResources) ? undefined : tourResourcesGap(driver, shift);
  // Keyed by what `tourResourcesGap` returns, so a new kind of gap needs its text here.
  const gapTexts = {
    driver: tSheet("edit.missingForDriver"),
    shift: tSheet("edit.missingShift"),
    times: t("messages.invalid"),
  };
  // The `contents` class takes the form's own box out of the layout, so body and footer are laid
  // out as if they stood directly in the panel while the submit button still belongs to the form.
  // Once `begun` is set, the date, the name and the repeat switch are locked, since the draft was
  // created with that day and name. Orders and resources stay open to change, because each attempt
  // sends them again.
  return (
    <form
      className="contents"
      onSubmit={(event) => {
        // Keeps the browser from submitting the form itself and loading a new page. Neither
        // promise below is awaited, as both functions catch their errors and show them.
        event.preventDefault();
        if (series) createTourSeries(series);
        else createTour();
      }}
    >
      <DrawerPanelBody className="flex flex-col gap-6">
        <div className="grid gap-4 sm:grid-cols-2">
          <DateField
            label={series ? tSeries("form.startsOn") : t("date")}
            size="sm"
            required
            min={todayDateKey(timeZone)}
            value={date}
            disabled={isBusy || begun !== undefined}
            onChange={setDate}
          />
          <Input
            label={series ? tSeries("form.label") : t("name")}
            size="sm"
            maxLength={MAX_SERIES_LABEL_LENGTH}
            placeholder={tSeries("form.labelPlaceholder")}
            value={label}
            disabled={isBusy || begun !== undefined}
            onChange={({ target }) => setLabel(target.value)}
          />
        </div>
        <div className="flex flex-col gap-4">
          <div className="flex items-center gap-3">
            <Switch
              aria-labelledby={`${id}-repeat`}
              checked={series !== undefined}
              disabled={isBusy || begun !== undefined}
              onCheckedChange={(isOn) => setSeries(isOn ? defaultSeriesDraft : undefined)}
            />
            <span id={`${id}-repeat`} className="font-medium text-sm">
              {tSeries("form.repeat")}
            </span>
          </div>
          {series && (
            <SeriesFields draft={series} startsOn={date} timeZone={timeZone} disabled={isBusy} onChange={setSeries} />
          )}
        </div>
        {!series && (
          <section aria-label={t("orders")} className="flex flex-col gap-3">
            <h3 className="font-semibold">{t("orders")}</h3>
            <TourOrderPicker
              orders={orders}
              reading={reading}
              selectedIds={selected}
              resources={resources}
              drivers={choices.drivers}
              timeOf={({ scheduledTime }) => formatZonedTime(new Date(scheduledTime), timeZone)}
              onToggle={(orderId) => setSelected((ids) => toggled(ids, orderId))}
            />
          </section>
        )}
        <section className="flex flex-col gap-3">
          <h3 className="font-semibold">{tSheet("edit.resources")}</h3>
          <TourResourceFields
            resources={resources}
            choices={choices}
            disabled={isBusy}
            repeating={series !== undefined}
            onChange={setResources}
          />
          <TourDriverHoursStatus check={check} />
        </section>
      </DrawerPanelBody>
      <DrawerPanelFooter className="items-center gap-4 py-4">
        <Button type="submit" size="sm" disabled={isBusy || !isReady || isBlocked || isTaken || gap !== undefined}>
          {isBusy ? tSheet("edit.saving") : series ? tSeries("actions.create") : t("create")}
        </Button>
        {!isReady && !series && <p className="text-sm text-trovela-grey">{t("nothingPicked")}</p>}
        {isTaken && (
          <p role="status" className="text-amber-text text-sm">
            {t("ordersTaken")}
          </p>
        )}
        {isReady && !isTaken && gap && (
          <p role="status" className="text-amber-text text-sm">
            {gapTexts[gap]}
          </p>
        )}
      </DrawerPanelFooter>
    </form>
  );
}
