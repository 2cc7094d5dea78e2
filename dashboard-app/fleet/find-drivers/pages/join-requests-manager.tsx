/*
 * The page where a fleet looks through drivers seeking work. It takes the organization from the
 * session, loads the list once and does the filtering and grouping here, so a new filter needs no
 * request to the server. The page holds two pieces of state, the filter and which driver is
 * opened; cards set the latter and the drawer reads it. The drawer gets its request from the
 * loaded list by id, so a reload reaches an open drawer too.
 */
import { RotateCw, UserSearch } from "lucide-react";
import { useState } from "react";
import { FleetJoinRequests } from "#app/fleet/people/components";
import type { JoinRequestSearchOrigin } from "#app/fleet/people/join-requests";
import { useDashboardRouter, useSession } from "#app/runtime";
import { hasFailedToLoad } from "#app/runtime/queries";
import { FleetTabHeader } from "#app/runtime/records";
import { DRIVING_LICENCE_CLASSES, EMPLOYMENT_TYPES } from "#sdk/forms";
import { useTranslations } from "#ui/environment";
import { Button, cn } from "#ui/foundation";
import { nextFocusRef } from "#ui/overlays";
import {
  ADMINISTRATION_SURFACE_CLASS,
  EmptyState,
  FilterMenu,
  LoadFailure,
  SECTION_HEADING_CLASS,
  Toolbar,
} from "#ui/tables";
import { JoinRequestCard, JoinRequestCardSkeleton } from "../components/join-request-card";
import { JoinRequestDetailDrawer } from "../components/join-request-detail-drawer";
import { useDriverJoinRequests } from "../data/use-join-requests";
import { groupJoinRequests, type JoinRequestFilter } from "../rules/join-request-state";

const RADIUS_STEPS_KM = [10, 25, 50, 100];
/**
 * The menus work with strings and the filter uses null for no limit; this value stands for null on
 * the menu side.
 */
const ALL = "all";
/**
 * Null in a field means that it does not narrow the list. Serves as the starting value and for
 * both reset buttons.
 */
const NO_FILTER: JoinRequestFilter = { radiusKm: null, licenseClass: null, employmentType: null };

/** Drivers who look for a fleet, the nearest first. */
export function JoinRequestsManager() {
  const t = useTranslations("fleetDrivers.joinRequests");
  const tBoard = useTranslations("dispatchBoard");
  // Empty until the session is there or when no organization is active. The list query is then off
  // and stays pending, so the placeholders show.
  const organizationId = useSession().data?.session.activeOrganizationId ?? "";
  const list = useDriverJoinRequests(organizationId);
  const [filter, setFilter] = useState(NO_FILTER);
  // Only the id is kept, not the request, which would go stale. Opening adds one to turn: the
  // first gives 1, closing leaves it at 1, opening the same driver again gives 2, and the drawer's
  // body starts afresh. Closing changes isOpen alone, so the drawer keeps its content while it
  // goes.
  const [opened, setOpened] = useState({ id: "", turn: 0, isOpen: false });
  const hasFailed = hasFailedToLoad(list);
  const requests = list.data?.joinRequests ?? [];
  // Worked out anew on each render from the whole list, so it cannot lag behind the data or the
  // filter.
  const groups = groupJoinRequests(requests, filter, organizationId);
  const isFiltered = Object.values(filter).some((value) => value !== null);
  // Looks at the groups and not at the list, because a list with drivers in it can still leave
  // each group empty.
  const hasFound = [...groups.values()].some((group) => group.length > 0);

  // An empty result has two texts. With three drivers loaded and a filter that fits none, a reset
  // is offered; with no drivers loaded, the general empty state shows even if a filter is set,
  // since a reset would bring nothing. The drawer searches the unfiltered list, so a driver whom
  // the filter hides does not vanish from an open drawer.
  return (
    <div className={ADMINISTRATION_SURFACE_CLASS}>
      <FleetTabHeader
        title={t("pageTitle")}
        description={t("description")}
        actions={
          <Button
            variant="outline"
            size="chat"
            className="h-10"
            disabled={list.isFetching}
            onClick={() => list.refetch()}
          >
            <RotateCw aria-hidden="true" className={cn(list.isFetching && "animate-spin motion-reduce:animate-none")} />
            {t("refresh")}
          </Button>
        }
      />
      {organizationId && <FleetJoinRequests key={organizationId} organizationId={organizationId} />}
      {list.data && <SearchOriginNotice origin={list.data.searchOrigin} />}
      <Filters filter={filter} origin={list.data?.searchOrigin ?? null} onChange={setFilter} />

      {list.isPending && !hasFailed && (
        <ul className="flex flex-col gap-3">
          <JoinRequestCardSkeleton />
          <JoinRequestCardSkeleton />
          <JoinRequestCardSkeleton />
        </ul>
      )}
      {hasFailed && <LoadFailure message={tBoard("driversFailed")} onRetry={() => list.refetch()} />}
      {list.data && !hasFound && (
        <div className="rounded-xl bg-white">
          {isFiltered && requests.length > 0 ? (
            <div className="flex flex-col items-center gap-4 py-12 text-sm text-trovela-grey">
              {t("noResults")}
              <Button variant="outline" size="chat" onClick={() => setFilter(NO_FILTER)}>
                {t("filters.reset")}
              </Button>
            </div>
          ) : (
            <EmptyState icon={UserSearch} title={t("emptyState.title")} description={t("emptyState.body")} />
          )}
        </div>
      )}
      {[...groups].map(([group, members]) =>
        members.length > 0 ? (
          <section key={group} className="flex flex-col gap-3">
            <h3 className={SECTION_HEADING_CLASS}>{t(`groups.${group}`)}</h3>
            <ul ref={nextFocusRef} className="flex flex-col gap-3">
              {members.map((request) => (
                <JoinRequestCard
                  key={request.id}
                  request={request}
                  organizationId={organizationId}
                  onSelect={() => setOpened(({ turn }) => ({ id: request.id, turn: turn + 1, isOpen: true }))}
                />
              ))}
            </ul>
          </section>
        ) : null,
      )}
      <JoinRequestDetailDrawer
        open={opened.isOpen}
        onClose={() => setOpened((before) => ({ ...before, isOpen: false }))}
        request={requests.find(({ id }) => id === opened.id)}
        isLoading={list.isPending}
        organizationId={organizationId}
        turn={opened.turn}
      />
    </div>
  );
}

/** Says why there are no distances, and where that is mended. */
function SearchOriginNotice({ origin }: { origin: JoinRequestSearchOrigin | null }) {
  const t = useTranslations("fleetDrivers.joinRequests.searchOrigin");
  const router = useDashboardRouter();
  // Three cases: a located origin needs no notice, an origin without a location gets the text
  // unlocated, and null gets the text missing. The caller waits for the data, so null here does
  // not mean that it is still loading.
  if (origin?.located) return null;
  return (
    <p className="flex flex-wrap items-center gap-x-2 rounded-xl border border-amber-border bg-amber-surface px-4 py-2.5 text-amber-strong text-sm">
      {t(origin ? "unlocated" : "missing")}
      <button
        type="button"
        className="rounded-sm font-semibold underline underline-offset-2 outline-none hover:no-underline focus-visible:ring-2 focus-visible:ring-trovela-blue"
        onClick={() => router.push("/fleet/settings?section=organization-overview")}
      >
        {t("link")}
      </button>
    </p>
  );
}

type FiltersProps = {
  filter: JoinRequestFilter;
  origin: JoinRequestSearchOrigin | null;
  /**
   * Gets the whole filter and not just the changed field, so each menu must carry the other two
   * values along.
   */
  onChange: (filter: JoinRequestFilter) => void;
};

/**
 * Keeps no state: it shows the filter it is given and reports a new one. Origin is null both while
 * the list loads and when there is none.
 */
function Filters({ filter, origin, onChange }: FiltersProps) {
  const t = useTranslations("fleetDrivers.joinRequests");
  const isFiltered = Object.values(filter).some((value) => value !== null);
  // Turns the menu's value back into the filter's. The radius does this on its own below, as it
  // also has to become a number.
  const chosen = (value: string) => (value === ALL ? null : value);
  // Postal code 12345 and locality Town give "12345 Town", and one alone gives just that one.
  // Without a location, or with both parts empty, the result is falsy and the radius menu is
  // disabled.
  const place = origin?.located && [origin.postalCode, origin.locality].filter(Boolean).join(" ");
  // The radius goes through the menu as text: 25 becomes "25" for the choice and Number brings it
  // back. Licence class and kind of work stay usable without an origin, since they do not depend
  // on distance.
  return (
    <Toolbar
      filters={
        <>
          <FilterMenu
            name={t("filters.radius")}
            value={filter.radiusKm === null ? ALL : String(filter.radiusKm)}
            disabled={!place}
            choices={[
              { value: ALL, title: t("filters.radiusAll") },
              ...RADIUS_STEPS_KM.map((km) => ({
                value: String(km),
                title: `${t("distance", { km: String(km) })} ${place ? t("filters.origin", { place }) : ""}`,
              })),
            ]}
            onChoose={(value) => onChange({ ...filter, radiusKm: value === ALL ? null : Number(value) })}
          />
          <FilterMenu
            name={t("filters.licenseClass")}
            value={filter.licenseClass ?? ALL}
            choices={[
              { value: ALL, title: t("filters.licenseClassAll") },
              ...DRIVING_LICENCE_CLASSES.map((value) => ({ value, title: value })),
            ]}
            onChoose={(value) => onChange({ ...filter, licenseClass: chosen(value) })}
          />
          <FilterMenu
            name={t("filters.employmentType")}
            value={filter.employmentType ?? ALL}
            choices={[
              { value: ALL, title: t("filters.employmentTypeAll") },
              ...EMPLOYMENT_TYPES.map((value) => ({ value, title: t(`employmentTypes.${value}`) })),
            ]}
            onChoose={(value) => onChange({ ...filter, employmentType: chosen(value) })}
          />
          {isFiltered && (
            <Button variant="ghost" size="chat" className="h-10" onClick={() => onChange(NO_FILTER)}>
              {t("filters.reset")}
            </Button>
          )}
        </>
      }
    />
  );
}
