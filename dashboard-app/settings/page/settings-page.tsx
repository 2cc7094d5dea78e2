/*
 * Shows one settings section beside the menu, chosen by the `section` prop. Roles and the
 * workspace yield the access switches, which feed both the menu and the check of what may be
 * opened. The section is then looked up in a table of screens, most of them loaded on first use,
 * where the workspace's own entries lie over the shared ones. Choosing a menu entry pushes a new
 * address instead of setting state here. A section without a screen gets a short notice and no
 * menu entry.
 */
import { type ComponentType, lazy, Suspense } from "react";
import { useFleetPlatformFeaturesEnabled } from "#app/fleet/settings";
import { useDashboardLocation, useDashboardRouter } from "#app/runtime";
import { FleetTabHeader, SectionFrame } from "#app/runtime/records";
import {
  canManageFleetPlatformAccessFromRoles,
  type DashboardHeaderRole,
  signOutDashboard,
  useActiveMemberRoles,
  useSectionInView,
} from "#app/session";
import type { OrganizationView } from "#app/settings/organization";
import { useTranslations } from "#ui/environment";
import { Skeleton } from "#ui/foundation";
import { LoadFailure } from "#ui/tables";
import { SettingsMenu } from "./components/settings-menu";
import { TermsSection } from "./components/terms-section";
import { needsRoles, permittedSection, settingsAccess } from "./rules/settings-access";
import { buildSettingsMenuItems, type SettingsSection } from "./rules/settings-menu-items";

/**
 * Partial on purpose of the lookup: a missing entry is what keeps a section out of the menu and
 * leads its address to the notice.
 */
type Screens = Partial<Record<SettingsSection, ComponentType>>;

/**
 * Binds the props in a wrapper, since the page renders each screen without any. Call it at module
 * level: every call to `lazy` makes a new component type, and one made while rendering would lose
 * its state and suspend anew.
 */
const organizationView = (view: OrganizationView, accountType: "business" | "fleet") =>
  lazy(async () => {
    const { OrganizationSection } = await import("#app/settings/organization");
    return { default: () => <OrganizationSection view={view} accountType={accountType} /> };
  });

/**
 * Shared by all workspaces. A workspace's table is spread over this one and may replace an entry,
 * as the driver's `referrals` does.
 */
const SCREENS: Screens = {
  profile: lazy(async () => ({ default: (await import("../profile")).ProfileSettings })),
  "account-type": lazy(async () => ({ default: (await import("#app/onboarding/accounts")).AccountTypeSection })),
  location: lazy(async () => ({ default: (await import("../language")).LanguageSettings })),
  invoices: lazy(async () => ({
    default: (await import("./components/invoice-settings-section")).InvoiceSettingsSection,
  })),
  "api-keys": lazy(async () => ({ default: (await import("#app/fleet-admin/api-keys")).ApiKeysSection })),
  notifications: lazy(async () => ({
    default: (await import("#app/settings/notifications")).NotificationSection,
  })),
  referrals: lazy(async () => ({ default: (await import("#app/settings/referrals")).ReferralsSection })),
  terms: TermsSection,
};

/**
 * `organization` and `organization-overview` lead to the same view, but only the second has a menu
 * entry.
 */
const organizationScreens = (accountType: "business" | "fleet"): Screens => ({
  organization: organizationView("overview", accountType),
  "organization-overview": organizationView("overview", accountType),
  "organization-members": organizationView("members", accountType),
  "organization-billing": organizationView("billing", accountType),
});

/**
 * A type-only import: it lets `shopSection` check names against the module's exports without
 * loading the module.
 */
type ShopSections = typeof import("#app/settings/shops");

const shopSection = (name: keyof ShopSections) =>
  lazy(async () => {
    const Section = (await import("#app/settings/shops"))[name];
    return { default: () => <Section isBusinessAccount /> };
  });

/**
 * An identifier absent here and in `SCREENS` has no screen in that workspace. A driver who opens
 * `platform`, for instance, gets the notice, while a fleet gets the feature settings.
 */
const WORKSPACE_SCREENS: Partial<Record<DashboardHeaderRole, Screens>> = {
  business: {
    ...organizationScreens("business"),
    "commerce-operations": shopSection("CommerceOperationsSection"),
    shopify: shopSection("ShopifySection"),
    woocommerce: shopSection("WooCommerceSection"),
    shopware: shopSection("ShopwareSection"),
  },
  fleet: {
    ...organizationScreens("fleet"),
    connectors: lazy(async () => ({ default: (await import("#app/agent/connectors")).ConnectorsSection })),
    "organization-compliance": organizationView("compliance", "fleet"),
    platform: lazy(async () => ({
      default: (await import("#app/marketplace/platform-features")).FleetPlatformFeaturesSettings,
    })),
  },
  driver: {
    referrals: lazy(async () => {
      const { DriverReferrals } = await import("#app/settings/referrals");
      return { default: () => <DriverReferrals showInviteCode /> };
    }),
  },
};

type SettingsPageProps = { workspace: DashboardHeaderRole; section?: SettingsSection | undefined };

/** The settings of a user and of the workspace that is open. The address says which section is shown. */
export function SettingsPage({ workspace, section = "profile" }: SettingsPageProps) {
  const t = useTranslations("settingsPage");
  const tHeader = useTranslations("dashboardHeader.tabs");
  const tPlatform = useTranslations("fleetManagement.platformFeatures");
  const { locale, pathname, searchParams } = useDashboardLocation();
  const router = useDashboardRouter();
  const { roles, isLoading, error, refetch } = useActiveMemberRoles(workspace === "fleet" || workspace === "business");
  const access = settingsAccess(workspace, roles, useFleetPlatformFeaturesEnabled());
  // The later spread wins. A workspace without a table spreads `undefined`, which adds nothing.
  const screens = { ...SCREENS, ...WORKSPACE_SCREENS[workspace] };
  const items = buildSettingsMenuItems({
    t,
    userSectionHeading: t("groups.user"),
    organizationSectionHeading: t("groups.organization"),
    aboutSectionHeading: t("groups.about"),
    platformLabel: workspace === "fleet" && canManageFleetPlatformAccessFromRoles(roles) ? tPlatform("title") : "",
    ...access,
  });

  function open(next: SettingsSection) {
    // Choosing the section already in the address adds no history entry. With no `section` in the
    // address the parameter is null, so choosing the default `profile` still pushes
    // `?section=profile`. The push rebuilds the query from this one parameter, so others are
    // dropped.
    if (next === searchParams.get("section")) return;
    router.push(`${pathname}?section=${next}`, { scroll: false });
  }

  function content() {
    // Roles at hand outweigh an error: only an error with an empty list counts as unread. This
    // must be settled before access is judged, because empty roles would otherwise look like
    // missing permission and send the member to another section.
    const areRolesUnread = error !== null && roles.length === 0;
    if (needsRoles(section) && areRolesUnread) return <LoadFailure message={t("loadFailed")} onRetry={refetch} />;
    // Same reason as for the failure: until the roles are there, a guarded section would briefly
    // show the organization's overview. Sections that do not need roles skip both checks and are
    // drawn at once.
    if (needsRoles(section) && isLoading) return <Skeleton className="h-96 w-full rounded-2xl" />;
    // A fleet member without access to the control center who opens `organization-members` gets
    // `organization-overview` here. For invoices or connectors that are not permitted the result
    // is null. No workspace has a screen for `orders`, so that fallback ends in the notice below.
    const Screen = screens[permittedSection(section, access) ?? "orders"];
    if (Screen) return <Screen />;
    return (
      <FleetTabHeader
        title={items.find(({ id }) => id === section)?.label ?? tHeader("settings")}
        description={t("comingSoon")}
      />
    );
  }

  return (
    <div className="@container -mx-(--frame-side,0px) lg:h-full lg:min-h-0">
      <h1 className="sr-only">{tHeader("settings")}</h1>
      {/* Beside the agent's panel, the menu stands above its section, as it does in small windows. */}
      <div className="thin-scrollbar lg:@3xl:grid lg:h-full lg:@3xl:grid-cols-[auto_minmax(0,1fr)] lg:overflow-y-auto">
        <SettingsMenu
          // What is still to come is left out of the menu; its links lead to a word about it.
          menuItems={items.filter(({ id }) => screens[id])}
          activeSection={section}
          onSectionChange={open}
          onSignOut={() => signOutDashboard({ locale, router })}
          shellMode="full-height"
        />
        {/* Each section begins at its top. */}
        <div
          key={section}
          ref={useSectionInView(section)}
          className="thin-scrollbar min-w-0 p-4 max-lg:scroll-mt-16 lg:@3xl:min-h-0 lg:@3xl:overflow-y-auto lg:p-6"
        >
          {/* All sections fill one column, so that titles stay where they are. Its tables have room for every column. */}
          <div className="@container mx-auto w-full max-w-5xl">
            <SectionFrame param="section">
              <Suspense fallback={<Skeleton className="h-96 w-full rounded-2xl" />}>{content()}</Suspense>
            </SectionFrame>
          </div>
        </div>
      </div>
    </div>
  );
}
