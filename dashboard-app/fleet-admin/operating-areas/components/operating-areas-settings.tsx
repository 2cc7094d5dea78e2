import { useMutation, useQuery, useQueryClient } from "@tanstack/react-query";
import { useState } from "react";
import { ChoiceCardGroup } from "#app/fleet-admin/tariffs";
import { dispatchTransport, QUERY_GC_TIMES, QUERY_STALE_TIMES, sameJson, useSession } from "#app/runtime";
import { hasFailedToLoad } from "#app/runtime/queries";
import { useTranslations } from "#ui/environment";
import { Button, Input, Skeleton, Spinner } from "#ui/foundation";
import { AdministrationSurface, LoadFailure } from "#ui/tables";
import { toast } from "#ui/toast";
import { createOperatingAreasApi, operatingAreasQueryKeys } from "../data/operating-areas-api";
import {
  OFFER_TIMINGS,
  operatingAreasErrorKey,
  operatingAreasFromDeclaration,
  operatingAreasHelpKey,
} from "../rules/operating-areas";
import { useOperatingAreasDraft } from "../state/use-operating-areas-draft";
import { OperatingAreaField } from "./operating-area-field";

const api = createOperatingAreasApi(dispatchTransport);
type Areas = Awaited<ReturnType<typeof api.getAreas>>;

/** Where the open fleet collects and delivers, and which orders of the marketplace it wants. */
export function OperatingAreasSettings() {
  const t = useTranslations("operatingAreas");
  const organizationId = useSession().data?.session.activeOrganizationId ?? "";
  const areas = useQuery({
    queryKey: operatingAreasQueryKeys.areas(organizationId),
    queryFn: ({ signal }) => api.getAreas(organizationId, signal),
    enabled: organizationId !== "",
    staleTime: QUERY_STALE_TIMES.DYNAMIC,
    gcTime: QUERY_GC_TIMES.DYNAMIC,
    meta: { silent: true },
  });
  const [opening, setOpening] = useState(0);
  if (hasFailedToLoad(areas)) return <LoadFailure message={t("loadError")} onRetry={areas.refetch} />;
  if (!areas.data) return <Skeleton className="h-96 w-full rounded-2xl" />;
  return (
    <AreasForm
      key={`${organizationId}/${opening}`}
      organizationId={organizationId}
      areas={areas.data}
      onRestart={() => setOpening(opening + 1)}
    />
  );
}

type AreasFormProps = { organizationId: string; areas: Areas; onRestart: () => void };

function AreasForm({ organizationId, areas, onRestart }: AreasFormProps) {
  const t = useTranslations("operatingAreas");
  const tRules = useTranslations("fleetManagement.companyRules");
  const queryClient = useQueryClient();
  const queryKey = operatingAreasQueryKeys.areas(organizationId);
  const { draft, setArea, setNote, setOfferTiming } = useOperatingAreasDraft(areas.declaration);
  const save = useMutation({
    mutationFn: () => api.saveAreas(organizationId, draft, areas.revision),
    onSuccess({ declaration, revision, canEdit }) {
      queryClient.setQueryData<Areas>(queryKey, (known) => known && { ...known, declaration, revision, canEdit });
      toast.success(t("saved"));
    },
    // What somebody else has saved arrives with its revision; what is typed here stays, and can be saved over it.
    onError: () => queryClient.invalidateQueries({ queryKey }),
    meta: { silent: true },
  });
  const problem = save.isError ? operatingAreasErrorKey(save.error) : null;
  const isLocked = !areas.canEdit || save.isPending;
  const isChanged = !sameJson(draft, operatingAreasFromDeclaration(areas.declaration));

  return (
    <AdministrationSurface className="flex flex-col gap-6 text-sm">
      <header>
        <h2 className="font-semibold text-lg">{t("areasTitle")}</h2>
        <p className="text-trovela-grey">{t(areas.canEdit ? operatingAreasHelpKey({}) : "readOnly")}</p>
      </header>
      <div className="grid gap-6 md:grid-cols-2">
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
          className="md:grid-cols-3"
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
      {problem && (
        <div role="alert" className="flex items-center gap-3 text-destructive">
          <p>{t(problem)}</p>
          {problem === "saveError" && (
            <Button variant="outline" size="chat" onClick={onRestart}>
              {tRules("reload")}
            </Button>
          )}
        </div>
      )}
      {areas.canEdit && (
        <Button
          size="sm"
          disabled={!isChanged || save.isPending}
          onClick={() => save.mutate()}
          className="self-start px-4"
        >
          {save.isPending && <Spinner className="size-4" />}
          {t("save")}
        </Button>
      )}
    </AdministrationSurface>
  );
}
