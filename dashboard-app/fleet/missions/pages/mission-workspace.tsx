/*
 * Shows the missions of the active workspace, either as a ranked list with the rewards below or as
 * the single one named in the address. The search values choose which query feeds the page; its
 * missions become views, and the views become cards. Joining is one shared change whose state is
 * handed to the cards.
 */
import { ArrowLeft, Target } from "lucide-react";
import type { ReactNode } from "react";
import { useActiveOrganization, useDashboardLocation, useDashboardRouter, useSession } from "#app/runtime";
import { hasFailedToLoad } from "#app/runtime/queries";
import { FleetTabHeader } from "#app/runtime/records";
import { useSearchValues } from "#app/runtime/search";
import { promotionsSearch } from "#app/session";
import { useLocale, useTranslations } from "#ui/environment";
import { Button, Skeleton } from "#ui/foundation";
import { LoadFailure } from "#ui/tables";
import { MissionCard } from "../components/mission-card";
import { RewardsSection } from "../components/rewards-section";
import type { MissionScope } from "../data/missions-client";
import { useMissions } from "../data/use-missions";
import { type MissionView, missionView, rankedMissions } from "../rules/mission-view";

/** What the workspace can earn for its orders, and what it has earned. */
export function MissionWorkspace() {
  const { data: organization } = useActiveOrganization();
  const { data: session } = useSession();
  // While organization or session is loading the ids are empty, which keeps the queries disabled
  // and the page on its placeholders.
  const scope = {
    organizationId: organization?.id ?? "",
    actorSubject: session?.user.id ?? "",
    organizationType: organization?.type ?? "",
  };
  // Another workspace or person mounts the page anew, so an unfinished or failed join and opened
  // conditions do not carry over.
  return <Missions key={`${scope.organizationId} ${scope.actorSubject}`} {...scope} />;
}

function Missions(scope: MissionScope) {
  const t = useTranslations("missions");
  const locale = useLocale();
  const { pathname, searchParams } = useDashboardLocation();
  const router = useDashboardRouter();
  const { mission: campaignId = "", participation: participationId = "" } = useSearchValues(promotionsSearch);
  const { list, detail, rewards, join } = useMissions(scope, { campaignId, participationId });
  const shown = campaignId ? detail : list;

  // Only the two mission parameters are removed; others in the address stay. The join is reset
  // because this component remains mounted, and an earlier failure would otherwise appear in the
  // list.
  function showAll() {
    const query = new URLSearchParams(searchParams);
    query.delete("mission");
    query.delete("participation");
    join.reset();
    router.push(`${pathname}?${query}`, { scroll: false });
  }

  // A detail that is null or not yet loaded gives an empty list, a loaded one a list of one.
  const missions = campaignId ? [detail.data ?? []].flat() : (list.data ?? []);
  // missionView returns undefined for a mission without a campaign; the empty array makes flatMap
  // drop it.
  const views = missions.flatMap((mission) => missionView(mission, locale, scope.organizationType) ?? []);
  // The chosen campaign is part of the key, so moving between list and detail mounts a new card
  // and conditionsOpen takes effect.
  const card = (view: MissionView) => (
    <MissionCard
      key={`${view.campaignId} ${campaignId}`}
      view={view}
      organizationType={scope.organizationType}
      isJoining={join.isPending}
      joinFailed={join.isError}
      onJoin={join.mutate}
      conditionsOpen={campaignId !== ""}
    />
  );

  // Failure is checked before pending, and the empty text comes last, so it appears only after a
  // read that brought nothing to show.
  function cards(): ReactNode {
    if (hasFailedToLoad(shown)) return <LoadFailure panel message={t("loadError")} onRetry={shown.refetch} />;
    if (shown.isPending) {
      return (
        <div role="status" className="flex flex-col gap-4">
          <span className="sr-only">{t("loading")}</span>
          <Skeleton className="h-44 rounded-2xl" />
          <Skeleton className="h-44 rounded-2xl" />
        </div>
      );
    }
    if (views.length > 0) return rankedMissions(views).map(card);
    return (
      <p className="flex items-center gap-4 rounded-2xl bg-white p-6 text-trovela-grey shadow-xs">
        <Target aria-hidden="true" className="size-5 shrink-0" />
        {t("empty")}
      </p>
    );
  }

  // Rewards belong to the list alone. Their failure has its own message and leaves the missions
  // above in place.
  return (
    <div className="flex w-full flex-col parts-5">
      {campaignId ? (
        <Button variant="ghost" size="chat" className="self-start" onClick={showAll}>
          <ArrowLeft aria-hidden="true" />
          {t("back")}
        </Button>
      ) : (
        <FleetTabHeader title={t("title")} />
      )}
      {cards()}
      {!campaignId && hasFailedToLoad(rewards) && (
        <LoadFailure panel message={t("rewardsError")} onRetry={rewards.refetch} />
      )}
      {!campaignId && rewards.data && <RewardsSection rewards={rewards.data} />}
    </div>
  );
}
