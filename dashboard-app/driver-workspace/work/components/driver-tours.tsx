/*
 * Reads the tours assigned to the signed-in driver, first the dispatched ones and then those in
 * progress, and keeps them as one list that is read again every minute. DriverTours puts the list
 * in order and draws a card for each tour. The card works out its stop line from the tour itself
 * and reports a click upwards, where the caller opens the tour by its id.
 */
import { createClient } from "@connectrpc/connect";
import { createConnectQueryKey } from "@connectrpc/connect-query";
import { useQuery } from "@tanstack/react-query";
import { TourStageBar } from "#app/dispatch/tours/components";
import { useDriverRecovery } from "#app/fleet/drivers";
import { stripCountrySuffix } from "#app/orders";
import { pagesByToken, orderTransport as transport, useOnboardingStatus, useSession, wholeList } from "#app/runtime";
import { NotRead, useOrNone } from "#app/runtime/reading";
import { tourStopPosition } from "#app/tours";
import { type Tour, TourService, TourStatus } from "#sdk/gen/orders/v1/tour_pb";
import { joinFacts } from "#sdk/locale";
import { useTranslations } from "#ui/environment";
import { Badge, Button } from "#ui/foundation";
import { useDriverTourPresentation } from "../data/use-driver-tour-presentation";
import { driverTourStop } from "../rules/driver-tour-status";

const REFRESH_MS = 60_000;
/**
 * Shared by the cache key and the calls, so that both name the same set of tours. Status and page
 * token stay out of the key because one cache entry holds the whole list, not a single page.
 */
const request = { assignedToViewer: true };
const service = createClient(TourService, transport);

/** Begun ones last: a tour that is begun meanwhile then comes twice, rather than not at all. */
async function* openTours(signal: AbortSignal) {
  // Each status is paged through to its end before the next one starts. The signal goes into each
  // call, so a cancelled query also ends the paging.
  for (const status of [TourStatus.DISPATCHED, TourStatus.IN_PROGRESS]) {
    yield* pagesByToken((pageToken) => service.listTours({ ...request, status, pageSize: 20, pageToken }, { signal }));
  }
}

type DriverToursProps = { onOpenTour: (tourId: string) => void };

/** The tours that a driver is to drive now. Without one there is nothing to see. */
export function DriverTours({ onOpenTour }: DriverToursProps) {
  const t = useTranslations("fleetDriver.tours");
  const tTours = useTranslations("fleetScheduler.tourData");
  const query = useQuery({
    queryKey: createConnectQueryKey({
      schema: TourService.method.listTours,
      transport,
      input: request,
      cardinality: "finite",
    }),
    // The name "tours" has to match the property that is read below and the empty fallback given
    // to useOrNone.
    queryFn: ({ signal }) => wholeList("tours", openTours(signal)),
    refetchInterval: REFRESH_MS,
    meta: { silent: true },
  });
  // The recovery hook gets the same refetch that the interval uses, so both ways renew the one
  // cache entry.
  useDriverRecovery(useOnboardingStatus().data?.activeOrganizationId, useSession().data?.user.id, query.refetch);
  const reading = useOrNone(query, { tours: [] });
  // Only a reading without data ends here. The waiting state is null, so the driver's page shows
  // no placeholder for a section that may turn out to be empty.
  if (!reading.data) return <NotRead of={reading} panel failed={tTours("errorTitle")} waiting={null} />;
  // The tour that he is on comes first.
  const tours = reading.data.tours.toSorted((one, other) => other.status - one.status);
  if (tours.length === 0) return null;
  return (
    <section aria-label={t("label")} className="flex shrink-0 flex-col gap-2">
      <h2 className="font-semibold text-sm">{t("label")}</h2>
      <div className="grid grid-cols-1 gap-3 lg:grid-cols-2">
        {tours.map((tour) => (
          <DriverTourCard key={tour.id} tour={tour} onOpen={() => onOpenTour(tour.id)} />
        ))}
      </div>
    </section>
  );
}

function DriverTourCard({ tour, onOpen }: { tour: Tour; onOpen: () => void }) {
  const t = useTranslations("fleetDriver");
  const { name, statusLabel, badgeClass } = useDriverTourPresentation()(tour);
  const stop = driverTourStop(tour);
  // There is a position only where there is a stop, which is why the line below may read the
  // address of the stop once it has checked the position. Without one the paragraph stays empty,
  // and the button keeps its place at the end of the row.
  const position = stop && tourStopPosition(tour, stop.stopId);
  return (
    <article aria-label={name} className="flex flex-col gap-3 rounded-xl bg-white p-4 text-sm shadow-xs">
      <div className="flex items-center justify-between gap-3">
        <h3 className="truncate font-semibold text-base">{name}</h3>
        <Badge className={badgeClass}>{statusLabel}</Badge>
      </div>
      <TourStageBar tour={tour} />
      <div className="flex items-center justify-between gap-3">
        <p className="line-clamp-2 min-w-0 text-trovela-grey">
          {position &&
            joinFacts([t("execution.tour.position", position), stripCountrySuffix(stop.resolvedLocation?.address)])}
        </p>
        <Button variant="outline" size="chat" className="shrink-0" onClick={onOpen}>
          {t("tours.openTour")}
        </Button>
      </div>
    </article>
  );
}
