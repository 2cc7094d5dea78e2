/*
 * Renders the review of a read list together with the buttons to save, cancel or undo it. The kind
 * of the reading decides the branch: customers go straight to a table, while vehicles pass through
 * `useVehicleReview`, which sits in a component of its own so that the hook runs only for vehicle
 * lists. Both branches count what is still open and hand a save callback to the same action bar.
 * The step and the saved rows come in through `state` and `list`; nothing is kept here.
 */
import { useTranslations } from "#ui/environment";
import { Button, Spinner } from "#ui/foundation";
import { LoadFailure } from "#ui/tables";
import type { ListReading } from "../data/read-fleet-setup-list";
import { type ListImportState, savedCount, type useListImport } from "../data/use-list-import";
import { useVehicleReview } from "../data/use-vehicle-review";
import { CustomerReviewList } from "./customer-review-list";
import { VehicleReviewList } from "./vehicle-review-list";

/**
 * Just the steps that carry a reading, "review" and "saved", so the other steps cannot be passed
 * in.
 */
type Reviewed = Extract<ListImportState, { reading: ListReading }>;

type ListReviewProps = {
  organizationId: string;
  state: Reviewed;
  list: ReturnType<typeof useListImport>;
  vehicleTypes: readonly { id: string; name: string }[];
  defaultVehicleTypeId?: string | undefined;
  country: string;
};

/** What was read from a list, before and after it is saved. */
export function ListReview({ state, list, ...props }: ListReviewProps) {
  const { reading } = state;
  if (reading.kind === "vehicles") return <VehicleReviewPart {...props} state={state} list={list} reading={reading} />;
  const saved = state.step === "saved" && state.saved.kind === "customers" ? state.saved.customers : null;
  // An entry that is not done counts as open again: of five rows with four done and one begun, the
  // count is 1.
  const count = reading.rows.filter(({ row }) => !saved?.get(row)?.isDone).length;
  return (
    <>
      <ReadingNote reading={reading} />
      <CustomerReviewList rows={reading.rows} />
      <ReviewActions kind="customers" state={state} list={list} openCount={count} onSave={() => list.save([])} />
    </>
  );
}

type VehicleReviewPartProps = ListReviewProps & { reading: Extract<ListReading, { kind: "vehicles" }> };

function VehicleReviewPart({ reading, state, list, vehicleTypes, ...options }: VehicleReviewPartProps) {
  const t = useTranslations("onboarding.dashboard.fleet.setup");
  const { rows } = reading;
  const review = useVehicleReview({ ...options, rows, vehicleTypes });
  const saved = state.step === "saved" && state.saved.kind === "vehicles" ? state.saved.vehicles : [];
  const added = new Set(saved.map(({ row }) => row));
  // A reference is the row number as text, hence the conversion. With "2", "3" and "4" ready and
  // row 3 already added, "2" and "4" stay open and are what the next save gets.
  const open = review.ready.filter(({ reference }) => !added.has(Number(reference)));
  return (
    <>
      <ReadingNote reading={reading} />
      <VehicleReviewList
        rows={rows}
        review={review}
        vehicleTypes={vehicleTypes}
        added={added}
        canChooseTypes={!list.isBusy}
      />
      {review.hasFailed && <LoadFailure inline message={t("lists.errors.unavailable")} onRetry={review.retry} />}
      <ReviewActions
        kind="vehicles"
        state={state}
        list={list}
        openCount={open.length}
        isChecking={review.isChecking}
        onSave={() => list.save(open)}
      />
    </>
  );
}

function ReadingNote({ reading }: { reading: ListReading }) {
  const t = useTranslations("fleetSetup.lists");
  return (
    <p className="text-sm">
      {reading.reply}
      {reading.skippedRows > 0 && ` ${t("skipped", { count: reading.skippedRows })}`}
    </p>
  );
}

type ReviewActionsProps = Pick<ListReviewProps, "state" | "list"> & {
  kind: "vehicles" | "customers";
  /** How many can still be added. */
  openCount: number;
  /**
   * Saving waits while the rows are being checked. Customers have no such check and leave this
   * out.
   */
  isChecking?: boolean;
  onSave: () => void;
};

/**
 * After a save, the save button stays only while something is open or the last save fell short,
 * and with nothing open it is disabled. Cancel gives way to undo once something is saved, because
 * from then on leaving the review no longer discards the list.
 */
function ReviewActions({ kind, state, list, openCount, isChecking = false, onSave }: ReviewActionsProps) {
  const t = useTranslations("fleetSetup.lists");
  const tSetup = useTranslations("onboarding.dashboard.fleet.setup");
  const isSaved = state.step === "saved";
  // After a failed undo the state holds only what could not be taken back, so with 5 saved and 3
  // removed the message says 2.
  const count = isSaved ? savedCount(state.saved) : 0;
  return (
    <>
      {!isSaved && state.problem && (
        <p role="alert" className="text-destructive text-sm">
          {tSetup(`lists.errors.${state.problem}`)}
        </p>
      )}
      {isSaved && (
        <p role={state.failed ? "alert" : "status"} className="text-sm">
          {state.failed === "undo" ? t("undoFailed", { count }) : t(`saved.${kind}`, { count })}
          {state.failed === "save" && ` ${t("saveIncomplete")}`}
        </p>
      )}
      <div className="flex flex-wrap gap-2">
        {(!isSaved || openCount > 0 || state.failed === "save") && (
          <Button
            size="sm"
            className="px-4"
            variant={isSaved ? "outline" : "default"}
            disabled={list.isBusy || isChecking || openCount === 0}
            onClick={onSave}
          >
            {list.isBusy && <Spinner className="size-4" />}
            {isSaved && state.failed === "save" ? tSetup("retry") : t(`save.${kind}`, { count: openCount })}
          </Button>
        )}
        {isSaved ? (
          <Button size="sm" className="px-4" variant="outline" disabled={list.isBusy} onClick={list.undo}>
            {t("undo")}
          </Button>
        ) : (
          <Button size="sm" className="px-4" variant="secondary" disabled={list.isBusy} onClick={list.backToOverview}>
            {t("cancel")}
          </Button>
        )}
      </div>
    </>
  );
}
