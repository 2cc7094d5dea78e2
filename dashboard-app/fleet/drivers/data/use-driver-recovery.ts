/*
 * Calls the given reload function whenever one of several sources signals that a driver's work may
 * be out of date. Three effects hold the subscriptions apart, so a new job replaces the order's
 * listeners without touching those for the foreground and the network. All of them go through one
 * effect event, which runs the `reload` of the latest render and so need not be a dependency.
 */
import { useEffect, useEffectEvent } from "react";
import {
  findGatewayConfig,
  subscribeGatewayReconnect,
  subscribeGatewayResumeGap,
  subscribeOrder,
  useDashboardPlatform,
  watchGatewayInvalidations,
} from "#app/runtime";
import { buildFleetToursDriverTopic } from "#sdk/gateway";

type ActiveJob = { id?: string; organizationId?: string; tourId?: string };

/** Reads a driver's work anew whenever it may have changed: by an event, after a pause, after a lost connection. */
export function useDriverRecovery(
  organizationId: string | null | undefined,
  driverId: string | null | undefined,
  reload: () => unknown,
  { id: jobId, organizationId: jobOrganizationId, tourId }: ActiveJob = {},
): void {
  const { lifecycle } = useDashboardPlatform();
  const reloadQuietly = useEffectEvent(async () => {
    // Whatever fails now is read again at the next occasion.
    await Promise.resolve(reload()).catch(() => {});
  });

  useEffect(() => {
    const again = () => void reloadQuietly();
    const stops = [lifecycle.onForeground(again), lifecycle.onNetworkAvailable(again)];
    return () => {
      for (const stop of stops) stop();
    };
  }, [lifecycle]);

  // Tours are followed while there is no job, or when the job belongs to one. A job with a missing
  // or blank tour id leaves this off, and the order's own subscription below takes over.
  const followsTours = !jobId || Boolean(tourId?.trim());
  useEffect(() => {
    const gateway = findGatewayConfig();
    if (!gateway || !organizationId || !driverId || !followsTours) return;
    return watchGatewayInvalidations(gateway, buildFleetToursDriverTopic(organizationId, driverId), () =>
      reloadQuietly(),
    );
  }, [organizationId, driverId, followsTours]);

  useEffect(() => {
    const gateway = findGatewayConfig();
    if (!gateway || !jobId || !jobOrganizationId) return;
    const stopped = new AbortController();
    // An event that arrives after the cleanup is dropped, because the signal is already aborted.
    const again = () => void (stopped.signal.aborted || reloadQuietly());
    const subscriptions = [
      subscribeOrder(gateway, jobOrganizationId, jobId, again, { signal: stopped.signal }).then((detach) => {
        // A change made before the subscription stood would have gone unheard, so the work is read
        // once as soon as it does.
        again();
        return detach;
      }),
      subscribeGatewayReconnect(gateway, again),
      subscribeGatewayResumeGap(gateway, again, { signal: stopped.signal }),
    ];
    return () => {
      stopped.abort();
      // Subscribing takes time, so the cleanup can run before there is anything to detach. Waiting
      // for each promise detaches it once it is there; one that failed has nothing to detach and
      // is passed over.
      for (const subscription of subscriptions) {
        subscription.then(
          (detach) => detach(),
          () => {},
        );
      }
    };
  }, [jobId, jobOrganizationId]);
}
