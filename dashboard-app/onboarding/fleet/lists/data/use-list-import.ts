/*
 * Drives a list through the steps overview, reading, review and saved. `read` turns a file into a
 * review, `save` creates what was reviewed, and `undo` takes it back, returning to the review when
 * nothing is left. Save and undo share one lock and both build on what the saved step holds: a
 * further save adds to it, an undo shrinks it to what could not be removed. Once something was
 * saved or taken back, the vehicle and customer queries are invalidated so that other views catch
 * up.
 */
import { useQueryClient } from "@tanstack/react-query";
import { useRef, useState } from "react";
import { invalidateFleetCrmQueries, readCrmAccount, useFleetCrmMutations } from "#app/fleet/partners";
import {
  invalidateFleetVehicleQueries,
  useVehicleImport,
  type VehicleImport,
  vehicleDeletion,
} from "#app/fleet/vehicles";
import { useChange } from "#app/runtime/changes";
import { type ImportedCustomers, saveImportedCustomers } from "../rules/imported-customers";
import { listMediaType, MAX_LIST_BYTES } from "../rules/list-file";
import { type ListReading, listProblemKey, readFleetSetupList } from "./read-fleet-setup-list";

type Problem = "type" | "size" | "notVehicles" | "save" | ReturnType<typeof listProblemKey>;

/**
 * Ties a created vehicle to its row: the row keeps it from being sent twice, the id lets undo
 * remove it.
 */
export type SavedVehicle = { row: number; vehicleId: string };
export type SavedList =
  { kind: "vehicles"; vehicles: readonly SavedVehicle[] } | { kind: "customers"; customers: ImportedCustomers };

export type ListImportState =
  | { step: "overview"; problem?: Problem }
  | { step: "reading"; fileName: string }
  | { step: "review"; reading: ListReading; problem?: Problem }
  /** `failed` says what was not done wholly. */
  | { step: "saved"; reading: ListReading; saved: SavedList; failed?: "save" | "undo" };

/**
 * Customers are counted by entry, so one that is not done yet counts too.
 */
export const savedCount = (saved: SavedList): number =>
  saved.kind === "vehicles" ? saved.vehicles.length : saved.customers.size;

type Outcome = { saved: SavedList; isComplete: boolean };

type ListImportOptions = {
  organizationId: string;
  locale: "de" | "en";
  vehicleTypes: readonly { id: string; name: string }[];
  vehiclesOnly: boolean;
};

/** A fleet's own list on its way into the workspace: read, reviewed, saved, and taken back if need be. */
export function useListImport({ organizationId, locale, vehicleTypes, vehiclesOnly }: ListImportOptions) {
  const queryClient = useQueryClient();
  const [state, setState] = useState<ListImportState>({ step: "overview" });
  const [isBusy, setBusy] = useState(false);
  const importVehicles = useVehicleImport().mutateAsync;
  const removeVehicle = useChange(vehicleDeletion).mutateAsync;
  const crm = useFleetCrmMutations();
  // A ref and not state, because two presses before the next render would both still see `isBusy`
  // as false.
  const isRunning = useRef(false);
  const reading = useRef<AbortController>(undefined);

  async function read(file: File): Promise<void> {
    // Both checks come before any upload. A file of exactly `MAX_LIST_BYTES` still passes.
    if (!listMediaType(file)) return setState({ step: "overview", problem: "type" });
    if (file.size > MAX_LIST_BYTES) return setState({ step: "overview", problem: "size" });
    reading.current?.abort();
    reading.current = new AbortController();
    // The signal belongs to this call, while the ref moves on to the controller of the next file.
    const { signal } = reading.current;
    setState({ step: "reading", fileName: file.name });
    let next: ListImportState;
    try {
      const found = await readFleetSetupList({ file, locale, vehicleTypes, signal });
      // When only vehicles are wanted, a customer list is refused as a whole and never reaches the
      // review.
      const isRefused = vehiclesOnly && found.kind === "customers";
      next = isRefused ? { step: "overview", problem: "notVehicles" } : { step: "review", reading: found };
    } catch (error) {
      next = { step: "overview", problem: listProblemKey(error) };
    }
    // An aborted reading ends up here as well. Setting its result would overwrite the step that
    // replaced it, such as the overview after a cancel or the reading of a newer file.
    if (!signal.aborted) setState(next);
  }

  function backToOverview(): void {
    reading.current?.abort();
    setState({ step: "overview" });
  }

  async function run(work: () => Promise<void>): Promise<void> {
    // A press while other work runs is dropped, not queued.
    if (isRunning.current) return;
    isRunning.current = true;
    setBusy(true);
    await work();
    isRunning.current = false;
    setBusy(false);
  }

  const refresh = () =>
    Promise.all([
      invalidateFleetVehicleQueries(queryClient, organizationId),
      invalidateFleetCrmQueries(queryClient, organizationId),
    ]);

  async function saveVehicles(prepared: VehicleImport["rows"], before: readonly SavedVehicle[]): Promise<Outcome> {
    // Leaves out what an earlier save created: with rows 2 and 3 in `before` and the references
    // "2", "3" and "4" prepared, only "4" is sent.
    const rows = prepared.filter(({ reference }) => !before.some(({ row }) => String(row) === reference));
    // A failed request counts as no results instead of throwing, so the vehicles from earlier
    // saves stay in the outcome.
    const answer = rows.length > 0 && (await importVehicles({ organizationId, rows }).catch(() => null));
    // A result counts only if it has an id, since undo could not remove the vehicle otherwise.
    // With 4 rows sent and 3 counted, the outcome is incomplete.
    const created = (answer || { results: [] }).results
      .filter(({ success, vehicleId }) => success && vehicleId)
      .map(({ reference, vehicleId }) => ({ row: Number(reference), vehicleId }));
    return {
      saved: { kind: "vehicles", vehicles: [...before, ...created] },
      isComplete: created.length === rows.length,
    };
  }

  async function saveCustomers(
    rows: Extract<ListReading, { kind: "customers" }>["rows"],
    known: ImportedCustomers,
  ): Promise<Outcome> {
    const directory = {
      createAccount: crm.createAccount.mutateAsync,
      createContact: crm.createContact.mutateAsync,
      createAddress: crm.createAddress.mutateAsync,
      createPlace: crm.createPlace.mutateAsync,
    };
    // `known` hands over the customers of an earlier save, so that a retry does not start from
    // nothing.
    const { saved, isComplete } = await saveImportedCustomers({ organizationId, rows, known, directory });
    return { saved: { kind: "customers", customers: saved }, isComplete };
  }

  /** Gives what could not be taken back. */
  async function takeBack(saved: SavedList): Promise<SavedList> {
    if (saved.kind === "vehicles") {
      const { vehicles } = saved;
      // `allSettled` lets the other removals finish when one fails, and its answers keep the order
      // of the vehicles. If the second of three is rejected, just that vehicle remains.
      const answers = await Promise.allSettled(
        vehicles.map(({ vehicleId }) => removeVehicle({ id: vehicleId, organizationId })),
      );
      return { kind: "vehicles", vehicles: vehicles.filter((_, index) => answers[index]?.status === "rejected") };
    }
    const customers = [...saved.customers];
    // Accounts are archived, each with the etag last known for it.
    const answers = await Promise.allSettled(
      customers.map(([, { accountId, etag }]) => crm.archiveAccount.mutateAsync({ organizationId, accountId, etag })),
    );
    const left = customers.filter((_, index) => answers[index]?.status === "rejected");
    // A colleague may have changed them since: the next press takes them back as they are now.
    const known = await Promise.allSettled(left.map(([, { accountId }]) => readCrmAccount(organizationId, accountId)));
    return {
      kind: "customers",
      customers: new Map(
        left.map(([row, customer], index) => {
          // Where the account could not be read again, the old etag is kept and the next undo
          // tries with that.
          const now = known[index]?.status === "fulfilled" ? known[index].value.account : undefined;
          return [row, { ...customer, etag: now?.etag ?? customer.etag }];
        }),
      ),
    };
  }

  /** Vehicles are saved as they were prepared in the review. */
  const save = (prepared: VehicleImport["rows"]) =>
    run(async () => {
      if (state.step !== "review" && state.step !== "saved") return;
      const { reading: list } = state;
      // Present when save is pressed again after an incomplete save, or while more rows have
      // become ready.
      const before = state.step === "saved" ? state.saved : undefined;
      const { saved, isComplete } =
        list.kind === "vehicles"
          ? await saveVehicles(prepared, before?.kind === "vehicles" ? before.vehicles : [])
          : await saveCustomers(list.rows, before?.kind === "customers" ? before.customers : new Map());
      // With nothing saved there is nothing to undo, so the review stays and names the problem. If
      // 3 of 5 were saved, the saved step follows with `failed` set to "save".
      if (savedCount(saved) === 0) return setState({ step: "review", reading: list, problem: "save" });
      await refresh();
      setState({ step: "saved", reading: list, saved, ...(!isComplete && { failed: "save" }) });
    });

  const undo = () =>
    run(async () => {
      if (state.step !== "saved") return;
      const { reading: list, saved } = state;
      const left = await takeBack(saved);
      await refresh();
      // Only a complete undo leads back to the review, where the list can be saved anew. If 1 of 5
      // is left, the saved step stays with that one, and undo can be pressed again.
      if (savedCount(left) > 0) setState({ step: "saved", reading: list, saved: left, failed: "undo" });
      else setState({ step: "review", reading: list });
    });

  return { state, isBusy, read, backToOverview, save, undo };
}
