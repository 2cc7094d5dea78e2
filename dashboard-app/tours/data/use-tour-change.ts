import { createClient } from "@connectrpc/connect";
import { useQueryClient } from "@tanstack/react-query";
import { orderTransport as transport } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { isVersionConflict } from "#app/runtime/records";
import { type Tour, TourService } from "#sdk/gen/orders/v1/tour_pb";
import { refreshTourPlanning } from "./tour-queries";

export const tourClient = createClient(TourService, transport);

export function requireTour({ tour }: { tour?: Tour | undefined }): Tour {
  if (!tour) throw new Error("TourService response did not include a tour");
  return tour;
}

/** What the platform holds now, whatever the screens show. */
export const readTour = async (id: string): Promise<Tour> => requireTour(await tourClient.getTour({ id }));

export type TourRequest = { id: string; etag: string };

type TourChange<Request extends TourRequest> = {
  /** Request ids begin with it. */
  name: string;
  send: (request: Request & { requestId: string }) => Promise<{ tour?: Tour | undefined }>;
  /** Whether a tour is as the change would have it: it decides when the answer gets lost. */
  isMade: (tour: Tour, request: Request) => boolean;
};

/** A change of a tour, which answers it as it then is. */
export const tourChange = <Request extends TourRequest>({ name, send, isMade }: TourChange<Request>) => ({
  send: async (request: Request, attempt: string) =>
    requireTour(await send({ ...request, requestId: `tour-${name}:${attempt}` })),
  ifUnanswered: async (request: Request) => {
    const tour = await readTour(request.id);
    return tour.etag !== request.etag && isMade(tour, request) ? tour : undefined;
  },
});

/** Changes a tour. Every screen shows it before the caller goes on. */
export function useTourChange<Request extends TourRequest>(change: TourChange<Request>) {
  const queryClient = useQueryClient();
  const refresh = () => refreshTourPlanning(queryClient);
  return useChange({
    ...tourChange(change),
    onSuccess: refresh,
    // A colleague was quicker: the next try goes on from what he has left.
    onError: (error) => void (isVersionConflict(error) && refresh().catch(() => {})),
  });
}
