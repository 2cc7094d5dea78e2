import { useQuery, useQueryClient } from "@tanstack/react-query";
import { useChange } from "#app/runtime/changes";
import { hasFailedToLoad } from "#app/runtime/queries";
import { hasChanges, laidOver } from "#app/runtime/records";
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

  const write = async (settings: FleetBookingPageSettings) => {
    const saved = await saveFleetBookingPage({
      ...settings,
      transportInputMode: transportInputModeFor(settings.allowVehicleSelection),
    });
    queryClient.setQueryData(options.queryKey, saved);
    return saved;
  };
  const save = useChange({
    // Several screens hold parts of the page. Whatever a screen has not changed stays as it is stored by now.
    send: async (changes: Partial<FleetBookingPageSettings>) => {
      const stored = await fetchFleetBookingPage();
      return write(laidOver(settingsOf(page), { ...settingsOf(page), ...changes }, settingsOf(stored)));
    },
    ifUnanswered: async (changes) => {
      const stored = await fetchFleetBookingPage();
      return stored && !hasChanges(settingsOf(stored), { ...settingsOf(stored), ...changes }) ? stored : undefined;
    },
    onSuccess: (saved) => queryClient.setQueryData(options.queryKey, saved),
  });

  return {
    /** Missing while it loads, null for a fleet without a page. */
    page,
    /** What is stored, or what a new page would begin with. */
    settings: page === undefined ? undefined : settingsOf(page),
    isError: hasFailedToLoad(query),
    isFetching,
    refetch,
    /** For a form over the whole page. */
    store: {
      valuesOf: settingsOf,
      hasVersion: false,
      read: fetchFleetBookingPage,
      save: ({ values }: { values: FleetBookingPageSettings }): Promise<typeof page> => write(values),
    },
    save: save.mutateAsync,
    isSaving: save.isPending,
  };
}
