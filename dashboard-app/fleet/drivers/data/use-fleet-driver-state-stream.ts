/*
 * Keeps cached driver lists in step with a stream of driver states. The hook runs one loop for its
 * organization; the loop reads batches from a stream function and hands each to a roster object,
 * which merges it into the query cache. That cache is the shared state, so components that read
 * the lists see the changes without asking again. When the stream ends or fails, the loop waits
 * and opens it anew, until the hook aborts it or the session turns out to belong elsewhere.
 */
import { createClient } from "@connectrpc/connect";
import { type QueryClient, type QueryKey, useQueryClient } from "@tanstack/react-query";
import { useEffect, useState } from "react";
import {
  abortableSleep,
  createGatewayConfig,
  dispatchTransport,
  type GatewayOptions,
  invalidateDashboardAccessTokenCache,
  NO_DEADLINE_CALL_OPTIONS,
  streamRetryDelay,
  toWorkspaceContextError,
} from "#app/runtime";
import { DispatchService } from "#sdk/gen/dispatch/v1/dispatch_pb";
import { mergeLiveDriverStates } from "../rules/merge-live-driver-states";
import {
  createFleetDriverStateGateway,
  type DriverStateBatch,
  normalizeDriverStates,
  normalizeFleetDriverStateFrame,
  type WatchFleetDriverStatesOptions,
  watchFleetDriverStates,
} from "./driver-state-feed";
import { type FleetDriverList, fleetDriversQueryKey } from "./fleet-drivers";

const dispatch = createClient(DispatchService, dispatchTransport);

/**
 * A source of batches for one organization. The hook accepts any function of this shape in place
 * of the default one.
 */
export type StreamDriverStates = (options: {
  organizationId: string;
  signal: AbortSignal;
  gatewayOptions?: GatewayOptions;
}) => AsyncIterable<DriverStateBatch>;

type StreamOptions = Parameters<StreamDriverStates>[0] &
  Partial<Pick<WatchFleetDriverStatesOptions, "gateway" | "legacyStream" | "listSnapshot">>;

/**
 * The defaults are built from the organization and the signal, and `given` is spread last, so a
 * `gateway`, `listSnapshot` or `legacyStream` from the caller replaces the one made here.
 */
export function streamFleetDriverStates({ organizationId, signal, gatewayOptions, ...given }: StreamOptions) {
  return watchFleetDriverStates({
    organizationId,
    signal,
    gateway: () => createFleetDriverStateGateway(gatewayOptions ?? createGatewayConfig()),
    async listSnapshot() {
      const { states, subscriptionTopics } = await dispatch.listDriverStates({ organizationId }, { signal });
      return { states: normalizeDriverStates(states, organizationId), subscriptionTopics };
    },
    // Frames are handed on one by one as they arrive, each normalized for this organization. The
    // signal ends the call.
    async *legacyStream() {
      const request = { cursor: "", organizationId };
      const frames = dispatch.streamDriverStates(request, { ...NO_DEADLINE_CALL_OPTIONS, signal });
      for await (const frame of frames) yield normalizeFleetDriverStateFrame(frame, organizationId);
    },
    onGatewayUnavailable: (error) =>
      console.warn("Fleet driver state gateway unavailable; using the stream", messageOf(error)),
    ...given,
  });
}

const messageOf = (error: unknown) => (error instanceof Error ? error.message : undefined);

type DriverStateStreamOptions = {
  /** The queries whose drivers are kept up to date. Keep the value as long as nothing in it changes. */
  queryKeys?: readonly QueryKey[];
  /**
   * A dependency of the effect: a function created anew in each render would restart the stream
   * each time.
   */
  streamDriverStates?: StreamDriverStates;
};

/** Keeps the drivers of a fleet as their apps report them, in every list that is open. */
export function useFleetDriverStateStream(
  organizationId: string | null | undefined,
  { queryKeys, streamDriverStates = streamFleetDriverStates }: DriverStateStreamOptions = {},
): { connected: boolean } {
  const queryClient = useQueryClient();
  const [connected, setConnected] = useState(false);

  useEffect(() => {
    if (!organizationId) return;
    const stopped = new AbortController();
    followDriverStates({
      organizationId,
      signal: stopped.signal,
      roster: openRoster(queryClient, queryKeys ?? [fleetDriversQueryKey(organizationId)]),
      streamDriverStates,
      onConnectedChange: setConnected,
    });
    return () => {
      stopped.abort();
      // The loop reports nothing more once it is aborted, so the cleanup has to take `connected`
      // back itself.
      setConnected(false);
    };
  }, [organizationId, queryClient, queryKeys, streamDriverStates]);

  return { connected };
}

type FollowOptions = {
  organizationId: string;
  signal: AbortSignal;
  roster: Roster;
  streamDriverStates: StreamDriverStates;
  onConnectedChange(connected: boolean): void;
};

/**
 * Each round reads one stream to its end. An orderly end and an error are treated alike, apart
 * from a mismatch of organizations: disconnected, lists read anew, a pause, the next round. Errors
 * are caught here because the hook does not wait for the promise.
 */
async function followDriverStates(options: FollowOptions): Promise<void> {
  const { organizationId, signal, roster, streamDriverStates, onConnectedChange } = options;
  let failures = 0;
  let mismatches = 0;
  while (!signal.aborted) {
    let isMismatch = false;
    try {
      for await (const batch of streamDriverStates({ organizationId, signal })) {
        if (signal.aborted) return;
        // Any batch sets both counters back, so they count what went wrong since the last sign of
        // life.
        failures = mismatches = 0;
        onConnectedChange(true);
        roster.apply(batch);
      }
    } catch (error) {
      if (signal.aborted) return;
      isMismatch = toWorkspaceContextError(error)?.code === "organization_mismatch";
      console.warn("Fleet driver state stream error", messageOf(error));
    }
    if (signal.aborted) return;
    onConnectedChange(false);
    if (isMismatch) {
      // The first mismatch drops the cached token and tries again. A second one without a batch in
      // between ends the loop, and it stays ended until the effect runs anew.
      mismatches += 1;
      await invalidateDashboardAccessTokenCache().catch(() => {});
      // A fresh token did not help: the session is in another fleet.
      if (mismatches > 1) return;
    } else roster.reload();
    // The delay is taken before counting: a stream that delivered and then broke waits with 0
    // failures, and further rounds without a batch wait with 1, 2 and so on.
    await abortableSleep(streamRetryDelay(failures), signal);
    failures += 1;
  }
}

type Roster = ReturnType<typeof openRoster>;

/** The lists of drivers in the query cache. */
function openRoster(queryClient: QueryClient, queryKeys: readonly QueryKey[]) {
  // Drivers who have already caused a reload. Without this, somebody who is reported but stays
  // absent from the lists would have them read again with every batch.
  const met = new Set<string>();

  function reload(): void {
    for (const queryKey of queryKeys) queryClient.invalidateQueries({ queryKey });
  }

  return {
    reload,
    // An empty batch changes nothing unless it is a reset; then it says that nobody has reported,
    // and every listed driver is set offline.
    apply({ reset = false, states }: DriverStateBatch): void {
      if (reset) reload();
      if (!reset && states.length === 0) return;
      // Collected over all the lists, so a driver found in just one of them does not count as new.
      const matched = new Set<string>();
      for (const queryKey of queryKeys) {
        // Matches by the beginning of the key, so one key can reach several cached queries. Those
        // without drivers yet are left as they are.
        queryClient.setQueriesData<Partial<FleetDriverList>>({ queryKey }, (list) => {
          if (!list?.drivers) return list;
          const onMatched = ({ driverId }: { driverId: string }) => matched.add(driverId);
          return {
            ...list,
            drivers: mergeLiveDriverStates(list.drivers, states, onMatched, { resetUnmatched: reset }),
          };
        });
      }
      // Somebody has joined since the list was read.
      const newcomers = states.filter(({ driverId }) => !matched.has(driverId) && !met.has(driverId));
      // With u1 in the lists and a batch about u1 and u9, u9 is noted and the lists are read once;
      // the next batch about u9 causes no further reload.
      for (const { driverId } of newcomers) met.add(driverId);
      if (newcomers.length > 0) reload();
    },
  };
}
