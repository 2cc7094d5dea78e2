/*
 * Turns the tab in the address into an open section and shows its screen beside the navigation.
 * The tab is normalized and then resolved against the entitlements and the context of the gate,
 * which gives the active section; the same two inputs decide between screen and upsell and which
 * entries the navigation keeps. No state is held here: choosing a section pushes a new address,
 * and the page renders from that. An address that cannot be met is replaced by an effect.
 */
import { type ComponentType, Suspense, useCallback, useEffect, useMemo } from "react";
import { useDashboardLocation, useDashboardRouter } from "#app/runtime";
import { SectionFrame } from "#app/runtime/records";
import { useSearchValues } from "#app/runtime/search";
import { FleetAdminWorkspaceShell, fleetAdministrationSearch } from "#app/session";
import { useTranslations } from "#ui/environment";
import { Skeleton } from "#ui/foundation";
import { useFleetAdminGate } from "../data/use-fleet-admin-gate";
import { buildFleetAdminNavigation } from "../rules/fleet-admin-navigation";
import {
  type FleetAdminSection,
  isFleetAdminSection,
  isFleetAdminSectionLocked,
  normalizeFleetAdminTab,
  resolveFleetAdminTab,
} from "../rules/fleet-admin-sections";

/** The screens of the sections, each loaded when it is first opened. */
export type FleetAdminScreens = Partial<Record<FleetAdminSection, ComponentType>>;

type FleetAdministrationPageProps = {
  screens: FleetAdminScreens;
  /** What stands in the place of a section whose module the plan lacks. */
  upsells: FleetAdminScreens;
};

/** Sections that have moved to the settings. The navigation leaves out what has no screen here. */
const MOVED = new Map([
  ["invoice-settings", "/fleet/settings?section=invoices"],
  ["platform-features", "/fleet/settings?section=platform"],
]);

/** Everything that a fleet is run with. The address says which section is open. */
export function FleetAdministrationPage({ screens, upsells }: FleetAdministrationPageProps) {
  const t = useTranslations("fleetManagement.sidebar");
  const tTabs = useTranslations("fleetHeader.tabs");
  const { pathname, searchParams } = useDashboardLocation();
  const router = useDashboardRouter();
  const { entitlements, context, isUncertain } = useFleetAdminGate();

  const { tab } = useSearchValues(fleetAdministrationSearch);
  const requested = normalizeFleetAdminTab(tab);
  const active = resolveFleetAdminTab(requested, entitlements, context);
  // A locked section takes its component from the upsells, any other from the screens. Either may
  // have none for it, and then the result is undefined.
  const screenOf = useCallback(
    (id: FleetAdminSection) => (isFleetAdminSectionLocked(id, entitlements, context) ? upsells : screens)[id],
    [screens, upsells, entitlements, context],
  );
  // The rules say what a member may find, and this keeps what can also be shown. A group whose
  // children all lack a component goes as a whole, so that no empty heading stays behind.
  const items = useMemo(() => {
    const isBuilt = ({ id }: { id: string }) => isFleetAdminSection(id) && Boolean(screenOf(id));
    return buildFleetAdminNavigation(t, entitlements, context).flatMap((item) => {
      if (!item.children) return isBuilt(item) ? [item] : [];
      const children = item.children.filter(isBuilt);
      return children.length > 0 ? [{ ...item, children }] : [];
    });
  }, [t, entitlements, context, screenOf]);

  // Looked up with the raw tab, because normalizing would turn "platform-features", which is no
  // section, into "team" and lose the target.
  const movedTo = MOVED.get(tab ?? "");
  // While the gate is uncertain the address stays, though another section may already be on view.
  // With tab=requests and roles still loading, "team" can show for a moment, and "requests" opens
  // by itself once it is allowed. Replacing the address at once would lose that wish.
  const isWrong = !movedTo && active !== requested && !isUncertain(requested);
  // The query is a copy, so the other parameters survive. The address is a function because open
  // still removes a parameter after this; a string built here would keep it.
  const addressOf = (section: FleetAdminSection) => {
    const query = new URLSearchParams(searchParams);
    query.set("tab", section);
    return { query, href: () => `${pathname}?${query}` };
  };
  const repaired = movedTo ?? (isWrong ? addressOf(active).href() : undefined);
  // It depends on the finished string, so renders that reach the same target do not navigate
  // again. Replacing keeps the unusable address out of the history, where going back would lead
  // straight into the repair once more.
  useEffect(() => {
    if (repaired) router.replace(repaired, { scroll: false });
  }, [repaired, router]);

  function open(id: string) {
    // Group ids such as "organization" are no sections and open nothing.
    if (!isFleetAdminSection(id)) return;
    const { query, href } = addressOf(id);
    query.delete("customer");
    router.push(href(), { scroll: false });
  }

  // The key below ties the frame to the section, so a change of section mounts it afresh and
  // carries no state over.
  const Screen = screenOf(active);
  return (
    <FleetAdminWorkspaceShell
      items={items}
      activeId={active}
      onSectionChange={open}
      isSection={isFleetAdminSection}
      mobileGroupsLabel={t("mobileGroupsLabel")}
      mobileTabsLabel={t("mobileTabsLabel")}
    >
      <h1 className="sr-only">{tTabs("administration")}</h1>
      {Screen && (
        <Suspense fallback={<Skeleton className="h-96 w-full" />}>
          <SectionFrame key={active} param="tab">
            <Screen />
          </SectionFrame>
        </Suspense>
      )}
    </FleetAdminWorkspaceShell>
  );
}
