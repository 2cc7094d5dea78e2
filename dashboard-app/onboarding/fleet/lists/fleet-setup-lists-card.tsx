/*
 * Joins the file picker, the steps of an import and the forms for single records into one card.
 * `useListImport` owns the step, and the card shows the matching part: the overview, a waiting
 * line with a cancel button, or the review. Which single-record form is open is a separate state,
 * independent of the step. The card never leaves by itself; it calls `onDone` or `onSkip` when the
 * user presses the button for it.
 */
import { useRef, useState } from "react";
import { CrmRecordDrawer } from "#app/customers/directory/overlays";
import { useFleetCrmDirectory } from "#app/fleet/partners";
import { useVehicleTypes } from "#app/fleet/vehicle-types";
import { useFleetVehicles, vehicleLabel } from "#app/fleet/vehicles";
import { VehicleEditorDialog } from "#app/fleet/vehicles/overlays";
import { SetupSection } from "#app/onboarding/fleet/parts";
import { NotRead, readTogether } from "#app/runtime/reading";
import { VehicleTypeAudience } from "#sdk/gen/vehicles/v1/vehicles_pb";
import { useTranslations } from "#ui/environment";
import { Button, Skeleton, Spinner } from "#ui/foundation";
import { ListOverviewRow } from "./components/list-overview-row";
import { ListReview } from "./components/list-review";
import { useListImport } from "./data/use-list-import";
import { LIST_FILE_ACCEPT } from "./rules/list-file";
import { summarizeNames } from "./rules/summarize-names";

export type FleetSetupListsCardProps = {
  organizationId: string;
  locale: "de" | "en";
  /** The type that a new vehicle has unless the list says otherwise. */
  defaultVehicleTypeId?: string | undefined;
  /**
   * Leaves out the overview row for customers and refuses lists that turn out to hold them.
   */
  vehiclesOnly: boolean;
  /** Where the fleet has its seat, and so its number plates. */
  country: string;
  /**
   * Called from the continue button, not by the save, so the user can still undo or add more
   * first.
   */
  onDone: () => void;
  /**
   * Offered at the overview only, not while a list is read, reviewed or saved.
   */
  onSkip: () => void;
};

/** Brings the lists that a new fleet already has into its workspace. */
export function FleetSetupListsCard(props: FleetSetupListsCardProps) {
  const { organizationId, locale, defaultVehicleTypeId, vehiclesOnly, country, onDone, onSkip } = props;
  const t = useTranslations("onboarding.dashboard.fleet.setup");
  const tOwn = useTranslations("fleetSetup.lists");
  const tList = useTranslations("fleetCrmManager");
  const tForm = useTranslations("fleetManagement.vehicles.form");
  // Both upload buttons open this one input. It is rendered outside the steps, so it stays mounted
  // as they change.
  const picker = useRef<HTMLInputElement>(null);
  // A form is mounted only while it is named here, so each opening starts with a new one.
  const [added, setAdded] = useState<"vehicle" | "customer">();
  const types = useVehicleTypes({ audience: VehicleTypeAudience.FLEET_INTERNAL });
  // Empty until the types are loaded. A file chosen before that is sent without them, and vehicle
  // labels are made without a type name.
  const vehicleTypes = types.data ?? [];
  const list = useListImport({ organizationId, locale, vehicleTypes, vehiclesOnly });
  const vehicles = useFleetVehicles(organizationId);
  // Hooks have to run on every render, so this one is called for a vehicles-only card too; `known`
  // then leaves its answer out.
  const { accounts } = useFleetCrmDirectory(vehiclesOnly ? "" : organizationId);

  const typeNames = new Map(vehicleTypes.map(({ id, name }) => [id, name]));
  // Covers the pages loaded so far, and `hasNextPage` tells the summary that there are more. A
  // vehicle without a label becomes a dash instead of being dropped, so it still counts as present
  // and allows going on.
  const vehicleNames = vehicles.pages.flatMap((page) =>
    page.vehicles.map((vehicle) => vehicleLabel(vehicle, typeNames.get(vehicle.vehicleTypeId)) || "—"),
  );
  const customerNames = (accounts.data?.accounts ?? []).map(({ displayName }) => displayName);
  // The summaries wait for this. Before the answers are in, the name lists are empty as well, and
  // the rows would claim that the fleet has no vehicles or customers.
  const known = readTogether({ types, vehicles, accounts: !vehiclesOnly && accounts });
  const rest = { more: (count: number) => t("lists.more", { count }), moreMany: () => t("lists.moreMany") };
  // Browsers open the file dialog only in answer to a user action, so this belongs in a click
  // handler and not in an effect.
  const upload = () => picker.current?.click();
  const { state } = list;
  // A reading can finish before the vehicle types are there. The review is held back until then,
  // because it settles the type of each row once, when it mounts.
  const isReviewed = state.step === "review" || state.step === "saved";

  // The buttons below the section are missing while a list is read or reviewed, as those steps
  // bring their own. At the overview, a fleet with 2 vehicles sees continue and a quiet "later";
  // one with neither vehicles nor customers sees only "later", outlined.
  return (
    <>
      <SetupSection title={vehiclesOnly ? tOwn("vehicleList") : t("steps.lists")}>
        <input
          ref={picker}
          type="file"
          accept={LIST_FILE_ACCEPT}
          aria-label={tOwn("upload")}
          className="hidden"
          onChange={({ target }) => {
            // Taken out before the value is cleared, since clearing it empties `target.files` as
            // well.
            const [file] = target.files ?? [];
            // The same file can be chosen again once it was corrected.
            target.value = "";
            // There is no file when the choice was cleared. The promise needs no handling here,
            // because `read` turns a failed reading into a problem shown at the overview.
            if (file) list.read(file);
          }}
        />
        {state.step === "overview" && (
          <>
            {!known.data && <NotRead of={known} inline failed={tList("loadFailed")} waiting={null} />}
            <ul className="divide-y divide-trovela-creme rounded-xl border border-trovela-creme">
              <ListOverviewRow
                title={tOwn("vehicles")}
                summary={known.data && (summarizeNames(vehicleNames, vehicles.hasNextPage, rest) || tOwn("noVehicles"))}
                uploadLabel={tOwn("upload")}
                addLabel={tOwn("add")}
                onUpload={upload}
                onAdd={() => setAdded("vehicle")}
              />
              {!vehiclesOnly && (
                <ListOverviewRow
                  title={tOwn("customers")}
                  summary={
                    known.data &&
                    (summarizeNames(customerNames, Boolean(accounts.data?.nextPageToken), rest) || tOwn("noCustomers"))
                  }
                  uploadLabel={tOwn("upload")}
                  addLabel={tOwn("add")}
                  onUpload={upload}
                  onAdd={() => setAdded("customer")}
                />
              )}
            </ul>
            <p className="text-sm text-trovela-grey">{tOwn("formats")}</p>
            {state.problem && (
              <p role="alert" className="text-destructive text-sm">
                {t(`lists.errors.${state.problem}`)}
              </p>
            )}
          </>
        )}
        {state.step === "reading" && (
          <div className="flex items-center gap-3 text-sm">
            <p role="status" className="flex min-w-0 flex-1 items-center gap-3">
              <Spinner className="size-5" />
              <span className="truncate">{tOwn("reading", { file: state.fileName })}</span>
            </p>
            <Button variant="ghost" size="chat" onClick={list.backToOverview}>
              {tOwn("cancel")}
            </Button>
          </div>
        )}
        {isReviewed && !types.data && (
          <NotRead of={types} inline failed={tForm("typesFailed")} waiting={<Skeleton className="h-40" />} />
        )}
        {isReviewed && types.data && (
          <ListReview
            organizationId={organizationId}
            state={state}
            list={list}
            vehicleTypes={types.data}
            defaultVehicleTypeId={defaultVehicleTypeId}
            country={country}
          />
        )}
      </SetupSection>
      {(state.step === "overview" || state.step === "saved") && (
        <div className="flex flex-wrap gap-2">
          {(state.step === "saved" || vehicleNames.length > 0 || customerNames.length > 0) && (
            <Button className="px-6" disabled={list.isBusy} onClick={onDone}>
              {t("continue")}
            </Button>
          )}
          {state.step === "saved" && (
            <Button variant="outline" disabled={list.isBusy} onClick={list.backToOverview}>
              {tOwn("addMore")}
            </Button>
          )}
          {state.step === "overview" && (
            <Button variant={vehicleNames.length + customerNames.length > 0 ? "ghost" : "outline"} onClick={onSkip}>
              {t("later")}
            </Button>
          )}
        </div>
      )}
      {added === "vehicle" && (
        <VehicleEditorDialog
          open
          organizationId={organizationId}
          defaultVehicleTypeId={defaultVehicleTypeId}
          onOpenChange={(isOpen) => !isOpen && setAdded(undefined)}
        />
      )}
      {added === "customer" && (
        <CrmRecordDrawer
          organizationId={organizationId}
          record={{ section: "accounts" }}
          onClose={() => setAdded(undefined)}
        />
      )}
    </>
  );
}
