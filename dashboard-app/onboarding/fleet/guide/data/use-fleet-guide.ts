/*
 * Gathers what the guide of a new fleet shows and offers the two ways to change it: putting the
 * guide away and marking a next step. The profile, the guide's status and facts from other areas
 * flow into two rule functions that build the items and next steps. Facts that are not read yet
 * stay undefined, so the rules can tell "unknown" from "no". An empty organization id switches off
 * most of the reading for people whom the guide does not concern.
 */
import { useQuery, useQueryClient } from "@tanstack/react-query";
import { useRef } from "react";
import { useFleetInvoiceIssuer } from "#app/billing/invoices";
import { fleetBookingPageQueryOptions } from "#app/customers/booking-pages";
import { findCrmAccount, useFleetCrmAccountSearch, useFleetCrmDirectory } from "#app/fleet/partners";
import {
  type FleetProfile,
  parseFleetProfile,
  usageIncludesMarketplace,
  usageIncludesOwnOperations,
} from "#app/fleet/settings";
import { useVehicleTypes } from "#app/fleet/vehicle-types";
import { useFleetTariffsConfigured } from "#app/fleet-admin/tariffs";
import { updateFleetProfile } from "#app/onboarding/fleet/record";
import { platformDate, useOnboardingStatus, useRefreshOnboardingStatus } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { useFleetMarketplaceReadiness } from "#app/verification/readiness";
import { type CrmAccount, CrmRelationshipType, PartnerLinkStatus } from "#sdk/gen/crm/v1/crm_pb";
import { VehicleTypeAudience } from "#sdk/gen/vehicles/v1/vehicles_pb";
import { buildGettingStartedItems, type PlatformAccessState } from "../rules/getting-started-items";
import { buildNextStepItems, type NextStepId } from "../rules/next-steps";
import {
  dismissFleetGettingStarted,
  type FleetGettingStarted,
  fetchFleetGettingStarted,
  fleetGettingStartedQueryOptions,
  isGuideActive,
  useActiveFleetGuideOrganization,
} from "../status";

/**
 * Everything that the guide of a new fleet shows, out of what other screens read too. What takes a look through the whole
 * directory waits until somebody has opened it.
 */
export function useFleetGuide(isOpened: boolean) {
  const queryClient = useQueryClient();
  const refreshStatus = useRefreshOnboardingStatus();
  // The tail of a queue of profile writes. A ref keeps it across renders without causing one.
  const marking = useRef<Promise<unknown>>(Promise.resolve());
  const { organization, isAllowed } = useActiveFleetGuideOrganization();
  const entitlements = useOnboardingStatus().data?.organizationEntitlements;
  const organizationId = organization?.id ?? "";
  const profile = parseFleetProfile(organization?.metadata);
  const options = fleetGettingStartedQueryOptions(organization?.id ?? null, isAllowed);
  const { data: status } = useQuery(options);
  const { mutateAsync: putAway } = useChange({
    send: dismissFleetGettingStarted,
    // Settles what became of a dismissal that got no answer: if the status read anew has a date,
    // that is the result; undefined means that it did not take effect.
    async ifUnanswered() {
      const { dismissedAt } = await fetchFleetGettingStarted();
      return dismissedAt ? { dismissedAt } : undefined;
    },
  });
  // Needs both the permission and a readable profile. Otherwise the empty id below keeps the
  // queries idle.
  const isOn = isAllowed && profile !== null;
  // An active guide counts as wanted even before somebody opens it.
  const known = useKnownFacts(isOn ? organizationId : "", isOpened || isGuideActive(status));
  // biome-ignore lint/plugin: only for the names of types that are missing
  const { data: types = [], isLoading: isLoadingVehicleTypes } = useVehicleTypes({
    audience: VehicleTypeAudience.FLEET_INTERNAL,
    enabled: isOn,
  });

  const mode = profile?.usageMode;
  // Null when the fleet runs no operations of its own. If it does but has chosen no path,
  // "disposition" applies; both usage flags of the next steps derive from this.
  const own = usageIncludesOwnOperations(mode) ? (profile?.signupTmsSelection?.path ?? "disposition") : null;
  const platform = usageIncludesMarketplace(mode);
  // The status knows ids alone. The names come from the vehicle types, and an id without a loaded
  // type is left out.
  const missingIds = status?.missingVehicleTypeIds ?? [];

  // The guide stays hidden until the status has been read, so it does not flash up for a fleet
  // that has dismissed it.
  return {
    // Whoever has put the guide away does not want its second half either.
    isShown: isOn && status !== undefined && status.dismissedAt === null,
    organizationId,
    isActive: isGuideActive(status),
    podDestinationCount: status?.signals.podDestinationCount ?? 0,
    items: buildGettingStartedItems({
      goal: profile?.goal,
      entitlements,
      signals: status?.signals,
      platformRelevant: platform,
      canCreateOrder: status?.canCreateOrder,
      canUseMarketplace: status?.canUseMarketplace,
      platformAccess: known.platformAccess,
      missingVehicleTypes: types.filter(({ id }) => missingIds.includes(id)).map(({ name }) => name),
      isLoadingVehicleTypes,
      vehicleCount: status?.activeVehicleCount,
      isIssuerReady: known.isIssuerReady,
      hasBookingPage: known.signals.bookingPage,
      nextAction: status?.nextAction ?? null,
    }),
    nextSteps: buildNextStepItems({
      usage: { disposition: own === "disposition", proofOnly: own === "proof_only", platform },
      signals: {
        ...known.signals,
        podDestinations: status && status.signals.podDestinationCount > 0,
        driverMemberCount: status?.signals.driverMemberCount,
      },
      stored: profile?.nextSteps,
      entitlements,
    }),

    async dismiss(): Promise<void> {
      const { dismissedAt } = await putAway();
      // Hides the guide at once without reading the status again. If nothing is cached, the
      // updater returns undefined and the cache stays as it is.
      queryClient.setQueryData<FleetGettingStarted>(options.queryKey, (held) => held && { ...held, dismissedAt });
    },

    /** Remembers for the whole fleet what became of a next step. */
    async markStep(id: NextStepId, as: "done" | "dismissed"): Promise<void> {
      // Merges into the profile as stored at the time of writing, not the one rendered, so steps
      // marked earlier are kept.
      const mark = () =>
        updateFleetProfile(organizationId, (stored) => ({
          ...stored,
          nextSteps: { ...stored.nextSteps, [id]: as } as FleetProfile["nextSteps"],
          updatedAt: platformDate().toISOString(),
        }));
      // The profile is written whole: two writes at once would lose one of the steps.
      const marked = marking.current.then(mark);
      // The queue continues after a failure; without this catch, one failed write would make each
      // later one fail unsent.
      marking.current = marked.catch(() => undefined);
      // Awaits the write itself, not the caught copy, so the caller learns of a failure and the
      // refresh is skipped.
      await marked;
      await refreshStatus();
    },
  };
}

const hasEmailSenders = ({ orderEmailSenders }: CrmAccount) => (orderEmailSenders?.senders.length ?? 0) > 0;

/** Whether orders come by e-mail from any business partner. Most who have some have one on the first page. */
function useHasEmailSenders(
  organizationId: string,
  { data }: ReturnType<typeof useFleetCrmDirectory>["accounts"],
  isWanted: boolean,
) {
  // Undefined until the first page is there, and thus different from a false that was really read.
  const isListed = data?.accounts.some(hasEmailSenders);
  // More pages are worth a look just when the first has no match and a token says that another
  // follows.
  const isOpen = isListed === false && data?.nextPageToken !== "";
  const further = useQuery({
    queryKey: ["fleet-guide-email-senders", organizationId],
    // Turned into a boolean because a query function must not resolve to undefined.
    queryFn: async () => (await findCrmAccount(organizationId, undefined, hasEmailSenders)) !== undefined,
    enabled: isOpen && isWanted,
    meta: { silent: true },
  });
  // While the further search waits or runs, the answer is undefined, not false.
  return isOpen ? further.data : isListed;
}

const SUBCONTRACTORS = [CrmRelationshipType.SUBCONTRACTOR];

/** What the fleet has set up elsewhere. What cannot be read stays unknown. */
function useKnownFacts(organizationId: string, isWanted: boolean) {
  // The empty id stands for "do not read", so hooks can be called in the same order on every
  // render.
  const enabled = organizationId !== "";
  const { data: readiness } = useFleetMarketplaceReadiness({ enabled });
  const { data: issuer } = useFleetInvoiceIssuer(organizationId);
  const { accounts, places } = useFleetCrmDirectory(organizationId);
  const tariffs = useFleetTariffsConfigured(enabled);
  const { data: bookingPage } = useQuery({ ...fleetBookingPageQueryOptions(organizationId), enabled, retry: false });

  const emailSenders = useHasEmailSenders(organizationId, accounts, isWanted);
  const subcontractors = useFleetCrmAccountSearch(organizationId, "", SUBCONTRACTORS).data?.accounts;
  // An account without any partner link counts as unlinked too, as its missing state differs from
  // CONNECTED.
  const unlinked = subcontractors?.find(({ partnerLink }) => partnerLink?.state !== PartnerLinkStatus.CONNECTED);
  // Undefined until the readiness is read. Permission beats the state of the submission, and any
  // state other than the two named counts as open.
  const platformAccess: PlatformAccessState | undefined =
    readiness &&
    (readiness.allowed
      ? "done"
      : ["in_review", "processing"].includes(readiness.submission.state)
        ? "in_review"
        : "open");

  // With no subcontractors, subcontractorsLinked is undefined rather than true, as there is
  // nothing to link. A booking page of null was read and does not exist, which gives false;
  // undefined was not read.
  return {
    platformAccess,
    isIssuerReady: issuer?.ready,
    signals: {
      customerPlaces: places.data && places.data.places.length > 0,
      subcontractors: subcontractors && subcontractors.length > 0,
      subcontractorsLinked: subcontractors?.length ? !unlinked : undefined,
      unlinkedAccountId: unlinked?.id,
      emailSenders,
      tariffs,
      bookingPage: bookingPage === undefined ? undefined : bookingPage !== null,
    },
  };
}

export type FleetGuide = ReturnType<typeof useFleetGuide>;
