/*
 * Loads the pickup and delivery areas of the active organization and lets them be edited as a
 * draft, together with the timing of offers and a note. The outer component deals with loading and
 * failure, so the form mounts only with areas at hand. The draft hook holds the edits, knows
 * whether anything has changed and does the saving. Members who may not edit see the same form
 * locked and without a save button.
 */
import { useQuery } from "@tanstack/react-query";
import { ChoiceCardGroup } from "#app/fleet-admin/tariffs";
import { dispatchTransport, QUERY_GC_TIMES, QUERY_STALE_TIMES, useSession } from "#app/runtime";
import { hasFailedToLoad } from "#app/runtime/queries";
import { isVersionConflict } from "#app/runtime/records";
import { useTranslations } from "#ui/environment";
import { Button, Input, Skeleton, Spinner } from "#ui/foundation";
import { AdministrationSurface, LoadFailure } from "#ui/tables";
import { toast } from "#ui/toast";
import { createOperatingAreasApi, type OperatingAreas, operatingAreasQueryKeys } from "../data/operating-areas-api";
import { OFFER_TIMINGS, operatingAreasErrorKey, operatingAreasHelpKey } from "../rules/operating-areas";
import { useOperatingAreasDraft } from "../state/use-operating-areas-draft";
import { OperatingAreaField } from "./operating-area-field";

/**
 * Created once for the module, so the form hands the same object to its draft hook on each render.
 */
const api = createOperatingAreasApi(dispatchTransport);

/** Where the open fleet collects and delivers, and which orders of the marketplace it wants. */
export function OperatingAreasSettings() {
  const t = useTranslations("operatingAreas");
  // Until the session is there this is an empty string, which keeps the query disabled and leaves
  // the skeleton on screen.
  const organizationId = useSession().data?.session.activeOrganizationId ?? "";
  const areas = useQuery({
    queryKey: operatingAreasQueryKeys.areas(organizationId),
    queryFn: ({ signal }) => api.getAreas(organizationId, signal),
    enabled: organizationId !== "",
    staleTime: QUERY_STALE_TIMES.DYNAMIC,
    gcTime: QUERY_GC_TIMES.DYNAMIC,
    meta: { silent: true },
  });
  // Has to come before the check for data: a first load that failed has no data either and would
  // otherwise show the skeleton for good.
  if (hasFailedToLoad(areas)) return <LoadFailure message={t("loadError")} onRetry={areas.refetch} />;
  if (!areas.data) return <Skeleton className="h-96 w-full rounded-2xl" />;
  // The key gives each organization a form of its own, so unsaved edits for one fleet cannot end
  // up in another.
  return <AreasForm key={organizationId} organizationId={organizationId} areas={areas.data} onReload={areas.refetch} />;
}

type AreasFormProps = { organizationId: string; areas: OperatingAreas; onReload: () => unknown };

function AreasForm({ organizationId, areas, onReload }: AreasFormProps) {
  const t = useTranslations("operatingAreas");
  const tRules = useTranslations("fleetManagement.companyRules");
  // The hook gets the loaded areas as the starting point. `save` is later called without a value,
  // so what is sent comes from the draft inside the hook.
  const { draft, setArea, setNote, setOfferTiming, isChanged, save, problem, reset } = useOperatingAreasDraft({
    api,
    organizationId,
    areas,
  });
  // Null for a version conflict as well as when nothing failed. The message below then comes from
  // `problem`, with the general text passed in, instead of from an error key.
  const failure = save.isError && !isVersionConflict(save.error) ? operatingAreasErrorKey(save.error) : null;
  // The fields are also locked during a save, so the draft on screen stays the one that was sent.
  const isLocked = !areas.canEdit || save.isPending;

  // The timing labels are put together from the id: "all" uses `offerTimingAll`, "immediate" uses
  // `offerTimingImmediate`, and anything else falls to `offerTimingScheduled`. A further timing
  // would therefore need its own case here. The note stops taking input at 500 characters. The
  // reload button goes with the general save error only; other errors show their text alone.
  return (
    <AdministrationSurface className="flex flex-col gap-6 text-sm">
      <header>
        <h2 className="font-semibold text-lg">{t("areasTitle")}</h2>
        <p className="text-trovela-grey">{t(areas.canEdit ? operatingAreasHelpKey({}) : "readOnly")}</p>
      </header>
      <div className="grid gap-6 @2xl:grid-cols-2">
        <OperatingAreaField
          label={t("pickup")}
          area={draft.pickup}
          disabled={isLocked}
          onChange={(area) => setArea("pickup", area)}
        />
        <OperatingAreaField
          label={t("delivery")}
          area={draft.delivery}
          disabled={isLocked}
          onChange={(area) => setArea("delivery", area)}
        />
      </div>
      <section className="flex flex-col gap-3">
        <h3 className="font-semibold text-base">{t("offerTiming")}</h3>
        <ChoiceCardGroup
          value={draft.offerTiming}
          idPrefix="offer-timing"
          aria-label={t("offerTiming")}
          disabled={isLocked}
          options={OFFER_TIMINGS.map((id) => ({
            id,
            label: t(`offerTiming${id === "all" ? "All" : id === "immediate" ? "Immediate" : "Scheduled"}`),
          }))}
          onValueChange={setOfferTiming}
          className="@2xl:grid-cols-3"
        />
      </section>
      <Input
        size="sm"
        label={t("note")}
        placeholder={t("notePlaceholder")}
        value={draft.note}
        maxLength={500}
        disabled={isLocked}
        onChange={({ target }) => setNote(target.value)}
      />
      {save.isError && (
        <div role="alert" className="flex items-center gap-3 text-destructive">
          <p>{failure ? t(failure) : problem(t("saveError"))}</p>
          {failure === "saveError" && (
            <Button
              variant="outline"
              size="chat"
              onClick={() => {
                // Resets the hook first and then has the areas read again. Saving remains a
                // separate step for the user.
                reset();
                onReload();
              }}
            >
              {tRules("reload")}
            </Button>
          )}
        </div>
      )}
      {areas.canEdit && (
        <Button
          size="sm"
          disabled={!isChanged || save.isPending}
          onClick={() => save.mutate(undefined, { onSuccess: () => toast.success(t("saved")) })}
          className="self-start px-4"
        >
          {save.isPending && <Spinner className="size-4" />}
          {t("save")}
        </Button>
      )}
    </AdministrationSurface>
  );
}
