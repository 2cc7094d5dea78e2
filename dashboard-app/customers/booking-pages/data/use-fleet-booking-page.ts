import { useMutation, useQuery, useQueryClient } from "@tanstack/react-query";
import { hasFailedToLoad } from "#app/runtime/queries";
import { laidOver } from "#app/runtime/records";
import { useTranslations } from "#ui/environment";
import { createBookingPageDraft } from "../rules/booking-page-draft";
import {
  bookingPageSettingsFromView,
  type FleetBookingPageSettings,
  transportInputModeFor,
} from "../rules/booking-page-settings";
import { fetchFleetBookingPage, fleetBookingPageQueryOptions, saveFleetBookingPage } from "./fleet-booking-pages";

type Fleet = { id: string; name: string };

/** The booking page of the open fleet: the one way for screens to both read and change it. */
export function useFleetBookingPage({ id, name }: Fleet) {
  const t = useTranslations("fleetManagement.bookingPages.page");
  const queryClient = useQueryClient();
  const options = fleetBookingPageQueryOptions(id);
  const query = useQuery(options);
  const { data: page, isFetching, refetch } = query;
  const draft = createBookingPageDraft(name, undefined, { intro: t("defaultIntro") });
  const settingsOf = (stored: typeof page) => (stored ? bookingPageSettingsFromView(stored) : draft);

  const save = useMutation({
    // Several screens hold parts of the page. Whatever a screen has not changed stays as it is stored by now.
    mutationFn: async (changes: Partial<FleetBookingPageSettings>) => {
      const stored = await fetchFleetBookingPage();
      const settings = laidOver(settingsOf(page), { ...settingsOf(page), ...changes }, settingsOf(stored));
      const transportInputMode = transportInputModeFor(settings.allowVehicleSelection);
      return saveFleetBookingPage({ ...settings, transportInputMode });
    },
    onSuccess: (saved) => queryClient.setQueryData(options.queryKey, saved),
    meta: { silent: true },
  });

  return {
    /** Missing while it loads, null for a fleet without a page. */
    page,
    /** What is stored, or what a new page would begin with. */
    settings: page === undefined ? undefined : settingsOf(page),
    isError: hasFailedToLoad(query),
    isFetching,
    refetch,
    save: save.mutateAsync,
    isSaving: save.isPending,
  };
}
