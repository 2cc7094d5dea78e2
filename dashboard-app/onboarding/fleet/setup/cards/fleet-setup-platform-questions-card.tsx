/*
 * Loads the operating areas and the fleet settings of one organization and hands them to the
 * questions form once both are there. Until then a skeleton holds the place, and a failed load of
 * either one shows an inline message with a retry and a way to skip. Saving the visibility goes
 * through the settings object loaded here, so the form gets it as a plain function.
 */
import { useQuery } from "@tanstack/react-query";
import { useFleetSettings } from "#app/fleet/settings";
import { operatingAreasQueryKeys } from "#app/fleet-admin/operating-areas";
import { SetupSection } from "#app/onboarding/fleet/parts";
import { hasFailedToLoad, QUERY_GC_TIMES, QUERY_STALE_TIMES } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { Button, Skeleton } from "#ui/foundation";
import { LoadFailure } from "#ui/tables";
import { operatingAreasApi } from "../data/operating-areas-api";
import { PlatformQuestionsForm, type PlatformQuestionsProposal } from "./platform-questions-form";

type FleetSetupPlatformQuestionsCardProps = {
  organizationId: string;
  /** What the free text was understood to say. */
  proposal: PlatformQuestionsProposal | undefined;
  onSaved: () => void;
  onSkip: () => void;
};

/** Asks where a new fleet takes orders of the platform, and who may accept them. */
export function FleetSetupPlatformQuestionsCard({
  organizationId,
  proposal,
  onSaved,
  onSkip,
}: FleetSetupPlatformQuestionsCardProps) {
  const t = useTranslations("onboarding.dashboard.fleet.setup");
  const areas = useQuery({
    queryKey: operatingAreasQueryKeys.areas(organizationId),
    queryFn: ({ signal }) => operatingAreasApi.getAreas(organizationId, signal),
    staleTime: QUERY_STALE_TIMES.DYNAMIC,
    gcTime: QUERY_GC_TIMES.DYNAMIC,
    meta: { silent: true },
  });
  const settings = useFleetSettings(organizationId);
  const hasFailed = hasFailedToLoad(areas) || settings.hasFailed;

  // Fetches again just what is missing: if the areas arrived and the settings did not, the areas
  // entry is their data as it stands and a single request goes out.
  const retry = () => Promise.all([areas.data || areas.refetch(), settings.data || settings.refetch()]);

  if (hasFailed) {
    return (
      <SetupSection title={t("steps.platform_questions")}>
        <LoadFailure inline message={t("platformQuestions.loadError")} onRetry={retry}>
          <Button size="chat" variant="ghost" onClick={onSkip}>
            {t("later")}
          </Button>
        </LoadFailure>
      </SetupSection>
    );
  }
  // Comes after the failure check, because a failed load may leave no data either and would
  // otherwise show the skeleton without an end.
  if (!areas.data || !settings.data) {
    return (
      <SetupSection title={t("steps.platform_questions")}>
        <Skeleton aria-busy="true" className="h-80 w-full rounded-xl" />
      </SetupSection>
    );
  }
  // The key starts a fresh form when the organization changes, so a draft and a choice made for
  // one never carry over to another.
  return (
    <PlatformQuestionsForm
      key={organizationId}
      organizationId={organizationId}
      areas={areas.data}
      proposal={proposal}
      saveVisibility={(marketplaceOrderVisibility) => settings.update({ marketplaceOrderVisibility })}
      onSaved={onSaved}
      onSkip={onSkip}
    />
  );
}
