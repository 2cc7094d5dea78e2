/*
 * Draws the banner programme for the owner of vehicles, be it a fleet or a driver on his own;
 * isFleet decides the roles, texts, directory and source of vehicles. The query for applications
 * drives the page, which shows a failure, a skeleton, an intro card or the detail of one
 * application. A single flag opens the enrolment dialog, both from the toolbar and from the intro
 * card. The two enrolment wrappers feed the same dialog: the fleet's searches through a paged
 * query, the driver's filters a list in memory. The dialog receives the refetch of the
 * applications query, through which a new application reaches the page.
 */
import { Plus } from "lucide-react";
import { useState } from "react";
import { useDriverVehicles } from "#app/fleet/driver-vehicles";
import { plateLabel, useFleetVehicles } from "#app/fleet/vehicles";
import { formatMoney, useDebouncedValue, useSession } from "#app/runtime";
import { hasFailedToLoad } from "#app/runtime/queries";
import { FleetTabHeader } from "#app/runtime/records";
import { canManageFleetPromotionsFromRoles, useActiveMemberRoles } from "#app/session";
import { PromotionVehicleKind } from "#sdk/gen/promotions/v1/promotions_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { Badge, cn, Skeleton } from "#ui/foundation";
import { LoadFailure, ToolbarButton } from "#ui/tables";
import { BannerApplicationDetail } from "../components/banner-application-detail";
import { BannerEnrollmentDialog } from "../components/banner-enrollment-dialog";
import { BannerProgramIntroCard } from "../components/banner-program-intro-card";
import { applicationLook } from "../components/banner-texts";
import { useBannerMemberDirectory } from "../data/use-banner-member-directory";
import { NO_APPLICATIONS, useBannerProgramTerms, useMyBannerApplications } from "../data/use-promotions-driver";
import { countBannerApplications } from "../rules/banner-program";
import { matchesVehicleSearch } from "../rules/enrollment";
import { NO_PROOF_FILTERS } from "../rules/proof-filters";

/**
 * Page size of the fleet's candidate search. Further pages come through onLoadMore of the dialog.
 */
const CANDIDATES_PAGE = 50;
/**
 * Keyed by the key that applicationLook returns, not by the status enum. There is no entry for
 * "unknown", so the badge below must be left out for it.
 */
const STATUS_KEYS = { approved: "status_2", pending: "status_1", rejected: "status_3", suspended: "status_4" } as const;

/** The fleet's vehicles in the banner programme. */
export const BannerPromotionContent = () => <BannerVehicleWorkspace isFleet />;

/** Where the owner of vehicles runs the banner programme: who takes part, and the photos of every month. */
export function BannerVehicleWorkspace({ isFleet }: { isFleet: boolean }) {
  const t = useTranslations("bannerEnrollment");
  const locale = useLocale();
  // Null while the session is not there yet or has no active organization.
  const organizationId = useSession().data?.session.activeOrganizationId ?? null;
  const { roles } = useActiveMemberRoles(isFleet);
  // A driver on his own needs no role. In a fleet the roles decide, and without the right neither
  // the toolbar button nor the dialog is rendered.
  const canManage = !isFleet || canManageFleetPromotionsFromRoles(roles);
  const copyScope = isFleet ? "fleetOperations" : "driverOperations";

  const query = useMyBannerApplications();
  const terms = useBannerProgramTerms().data?.terms;
  const { directory } = useBannerMemberDirectory(isFleet ? organizationId : null);
  const applications = query.data?.applications ?? NO_APPLICATIONS;
  const [pickedId, setPickedId] = useState("");
  // Derived on each render instead of being stored, so an id that has left the list falls back to
  // the first application. It is undefined only when the list is empty, which body() relies on for
  // the intro card.
  const selected = applications.find(({ id }) => id === pickedId) ?? applications[0];
  const [filters, setFilters] = useState(NO_PROOF_FILTERS);
  const [isEnrolling, setEnrolling] = useState(false);
  const counts = countBannerApplications(applications);
  // Stays at zero until the terms are there, and zero hides the highlight of the intro card.
  const reward = terms?.rewardAmountCents ?? 0n;

  function pick(id: string) {
    setPickedId(id);
    // The vehicle filter names a vehicle of the previous application and would not fit the next
    // one. The other filters stay, because they are held here, above the detail that its key
    // remounts.
    setFilters({ ...filters, vehicleId: "" });
  }

  function body() {
    // Failure and waiting must be handled before the empty case. Both can leave the list empty,
    // and the intro card would then invite someone who already takes part.
    if (hasFailedToLoad(query)) {
      return <LoadFailure message={t("loadError")} onRetry={query.refetch} />;
    }
    if (query.isPending) {
      return (
        <div role="status">
          <span className="sr-only">{t("loading")}</span>
          <Skeleton className="h-96 rounded-2xl" />
        </div>
      );
    }
    if (!selected) {
      // The currency falls back with || so that an empty string, the protobuf default, also gives
      // EUR.
      const amount = formatMoney(reward, terms?.rewardCurrency || "EUR", locale);
      return (
        <BannerProgramIntroCard
          canManage={canManage}
          copyScope={copyScope}
          highlight={reward > 0n ? t("rewardPerVehicle", { amount }) : undefined}
          onApply={() => setEnrolling(true)}
        />
      );
    }
    return (
      <>
        {applications.length > 1 && (
          <fieldset className="flex flex-wrap gap-2">
            <legend className="sr-only">{t("applications")}</legend>
            {applications.map(({ id, plateSnapshot, status }) => {
              const { key, variant } = applicationLook(status);
              return (
                <button
                  key={id}
                  type="button"
                  aria-pressed={id === selected.id}
                  onClick={() => pick(id)}
                  className={cn(
                    "flex min-h-(--control-tool) items-center gap-2 rounded-lg border-2 border-transparent bg-white px-3 py-1.5",
                    "font-medium text-sm shadow-xs outline-none hover:border-trovela-creme-dark",
                    "focus-visible:ring-2 focus-visible:ring-trovela-blue aria-pressed:border-trovela-navy",
                  )}
                >
                  {plateLabel({ licensePlate: plateSnapshot }) || t("legacy")}
                  {key !== "unknown" && <Badge variant={variant}>{t(STATUS_KEYS[key])}</Badge>}
                </button>
              );
            })}
          </fieldset>
        )}
        <BannerApplicationDetail
          key={selected.id}
          application={selected}
          isFleet={isFleet}
          canManage={canManage}
          directory={directory}
          filters={filters}
          onFilter={setFilters}
          copyScope={copyScope}
        />
      </>
    );
  }

  // Choosing between two components, rather than calling one of two hooks, keeps the order of
  // hooks fixed. Both are declared at module level, so a render does not remount them; the
  // organization key does when the organization changes, which drops the search text.
  const Enrollment = isFleet ? FleetEnrollment : DriverEnrollment;
  return (
    <div className="flex w-full flex-col parts-5">
      <FleetTabHeader
        title={t("heading")}
        description={applications.length > 0 && t("summary", { approved: counts.approved, pending: counts.pending })}
        actions={
          canManage &&
          applications.length > 0 && (
            <ToolbarButton isMain icon={Plus} label={t("addMore")} onClick={() => setEnrolling(true)} />
          )
        }
      />
      {body()}
      {canManage && (
        <Enrollment
          key={organizationId}
          organizationId={organizationId}
          open={isEnrolling}
          onOpenChange={setEnrolling}
          terms={terms}
          applications={applications}
          isLoading={query.isLoading}
          isError={hasFailedToLoad(query)}
          onApplied={query.refetch}
        />
      )}
    </div>
  );
}

/**
 * Taken from the dialog's own props so that the two cannot drift apart. The wrappers add the kind,
 * the vehicles and the search themselves.
 */
type EnrollmentProps = Pick<
  Parameters<typeof BannerEnrollmentDialog>[0],
  "open" | "onOpenChange" | "terms" | "applications" | "isLoading" | "isError" | "onApplied"
> & { organizationId: string | null };

function FleetEnrollment({ organizationId, isLoading, isError, onOpenChange, ...dialog }: EnrollmentProps) {
  const [search, setSearch] = useState("");
  // The input shows the search text at once, while the query waits for the debounced value.
  // Nothing is asked for until the dialog is open.
  const vehicles = useFleetVehicles(
    organizationId,
    { search: useDebouncedValue(search), pageSize: CANDIDATES_PAGE },
    { enabled: dialog.open },
  );
  return (
    <BannerEnrollmentDialog
      {...dialog}
      onOpenChange={(isOpen) => {
        // The wrapper stays mounted while the dialog is closed, so without this the old search
        // would still narrow the list at the next opening.
        if (!isOpen) setSearch("");
        onOpenChange(isOpen);
      }}
      kind={PromotionVehicleKind.FLEET}
      vehicles={vehicles.pages.flatMap((page) => page.vehicles)}
      search={search}
      onSearch={setSearch}
      isLoading={isLoading || vehicles.isLoading}
      isError={isError || hasFailedToLoad(vehicles)}
      hasMore={vehicles.hasNextPage}
      isLoadingMore={vehicles.isFetchingNextPage}
      onLoadMore={vehicles.fetchNextPage}
      vehiclesHref="/fleet/fleet?tab=vehicles"
    />
  );
}

/**
 * Kept outside the component so that the hook gets the same function on every render.
 */
const isNothingAwaited = () => false;

function DriverEnrollment({ organizationId, isLoading, isError, onOpenChange, ...dialog }: EnrollmentProps) {
  const [search, setSearch] = useState("");
  // The list is narrowed here by matchesVehicleSearch as the user types, so this variant needs
  // neither a debounce nor further pages.
  const { data, ...vehicles } = useDriverVehicles(organizationId, isNothingAwaited);
  return (
    <BannerEnrollmentDialog
      {...dialog}
      onOpenChange={(isOpen) => {
        if (!isOpen) setSearch("");
        onOpenChange(isOpen);
      }}
      kind={PromotionVehicleKind.DRIVER}
      vehicles={(data?.vehicles ?? []).filter((vehicle) => matchesVehicleSearch(vehicle, search))}
      search={search}
      onSearch={setSearch}
      isLoading={isLoading || vehicles.isLoading}
      isError={isError || hasFailedToLoad(vehicles)}
      vehiclesHref="/driver/vehicles"
    />
  );
}
