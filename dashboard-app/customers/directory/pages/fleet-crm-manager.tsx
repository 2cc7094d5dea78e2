/*
 * Shows the business partners page: a toolbar, one table per tab, and the dialogs above them. The
 * outer component needs an active organization before it mounts the inner one, which holds the
 * tab, the search text and the overlay. Tables report a click by setting the overlay, and its kind
 * decides which dialog is mounted. A link to an account or to a new place ends in the same edit
 * overlay, after its parameters are taken out of the address.
 */
import { Hourglass, Mail, Plus } from "lucide-react";
import { lazy, Suspense, useEffect, useEffectEvent, useState } from "react";
import { useCrmAccounts, useFleetCrmDirectory } from "#app/fleet/partners";
import { useDashboardLocation, useDashboardRouter, useDebouncedValue, useSession } from "#app/runtime";
import { NotRead } from "#app/runtime/reading";
import { useSearchValues } from "#app/runtime/search";
import { fleetAdministrationSearch } from "#app/session";
import type { CrmAccount } from "#sdk/gen/crm/v1/crm_pb";
import { useTranslations } from "#ui/environment";
import { cn, Tabs, TabsIndicator, TabsList, TabsTrigger } from "#ui/foundation";
import { ADMINISTRATION_SURFACE_CLASS, SearchField, Toolbar, ToolbarButton } from "#ui/tables";
import { ArchiveCrmRecordDialog } from "../components/archive-crm-record-dialog";
import { CrmAccountsTable, CrmActivityTable, CrmContactsTable, CrmPlacesTable } from "../components/crm-tables";
import { FleetCustomerInviteDialog } from "../components/fleet-customer-invite-dialog";
import { PendingFleetCustomerInvitesDrawer } from "../components/pending-fleet-customer-invites-drawer";
import { useFleetCustomerLinks } from "../data/use-fleet-customer-links";
import type { CrmSectionRecord } from "../rules/crm-records";
import { formatCrmAddressLine } from "../rules/crm-utils";

/**
 * The drawer's code is loaded when it is first rendered, inside the Suspense below. React's lazy
 * expects a default export, so the named one is wrapped.
 */
const CrmRecordDrawer = lazy(async () => ({
  default: (await import("../components/crm-record-drawer")).CrmRecordDrawer,
}));

/**
 * A tab with a create label uses its id as the section of the new record, so those ids must stay
 * valid sections. Activity has no such label and therefore no create button. The literal types
 * from "as const" let the check for "create" narrow the tab.
 */
const FLEET_CRM_TABS = [
  { id: "accounts", label: "tabAccounts", create: "newAccount" },
  { id: "contacts", label: "tabContacts", create: "newContact" },
  { id: "places", label: "tabPlaces", create: "newPlace" },
  { id: "activity", label: "tabActivity" },
] as const;

type Tab = (typeof FLEET_CRM_TABS)[number];
/**
 * One state holds all three kinds, so opening one replaces the other. An edit whose record has no
 * value is the form for a new record.
 */
type Overlay = { kind: "edit" | "archive"; record: CrmSectionRecord } | { kind: "invite" };

/**
 * Gives an empty string when there is no value or no name; the archive dialog then shows the
 * untitled label.
 */
function nameOf({ section, value }: CrmSectionRecord): string {
  if (section === "accounts") return value?.displayName ?? "";
  if (section === "contacts") return value?.name ?? "";
  return section === "places" ? (value?.label ?? "") : formatCrmAddressLine(value);
}

/** The fleet's business partners, their people and places, and who may book the fleet. */
export function FleetCrmManager() {
  const t = useTranslations("fleetCrmManager");
  const organizationId = useSession().data?.session.activeOrganizationId;
  if (!organizationId) return <p className="p-6 text-sm text-trovela-grey">{t("noOrganization")}</p>;
  // The key remounts everything when the organization changes, so no overlay, tab or search text
  // of the former one is carried over.
  return <CrmManager key={organizationId} organizationId={organizationId} />;
}

function CrmManager({ organizationId }: { organizationId: string }) {
  const t = useTranslations("fleetCrmManager");
  const tCustomers = useTranslations("fleetCustomers");
  const tSidebar = useTranslations("fleetManagement.sidebar");
  const router = useDashboardRouter();
  const [tab, setTab] = useState<Tab>(FLEET_CRM_TABS[0]);
  const [typed, setTyped] = useState("");
  // The field shows what is typed at once, while the tables get the delayed text.
  const search = useDebouncedValue(typed);
  const [overlay, setOverlay] = useState<Overlay>();
  // Kept apart from the overlay: the invites drawer stays mounted and is opened and closed by its
  // own flag.
  const [showsInvites, setShowsInvites] = useState(false);
  const directory = useFleetCrmDirectory(organizationId);
  const customers = useFleetCustomerLinks(organizationId);
  // Undefined until the links have data, which is not the same as an empty list: the button shows
  // a count only when there is one to show, and the accounts tab shows the notice about unread
  // links instead.
  const invites = customers.links.data?.filter(({ status }) => status === "invited");

  // Closes only the overlay that this render showed. If a dialog calls it late, after a slow save,
  // and another overlay has been opened by then, the comparison by identity leaves the newer one
  // open.
  const close = () => setOverlay((open) => (open === overlay ? undefined : open));
  const edit = (record: CrmSectionRecord) => setOverlay({ kind: "edit", record });
  useLinkedRecord(organizationId, directory.accounts.data?.accounts, (record) => {
    // An account selects the accounts tab and a new place the places tab. A section without a tab
    // of its own would leave the current one.
    setTab((current) => FLEET_CRM_TABS.find(({ id }) => id === record.section) ?? current);
    edit(record);
  });
  const tableProps = {
    organizationId,
    directory,
    search,
    onOpen: edit,
    onArchive: (record: CrmSectionRecord) => setOverlay({ kind: "archive", record }),
  };

  return (
    <div className={cn(ADMINISTRATION_SURFACE_CLASS, "parts-4")}>
      <Toolbar
        isSection
        title={tSidebar("crm")}
        first={<SearchField label={t("searchPlaceholder")} value={typed} onChange={setTyped} />}
        filters={
          <Tabs
            value={tab.id}
            onValueChange={(id) => setTab((current) => FLEET_CRM_TABS.find((other) => other.id === id) ?? current)}
          >
            <TabsList>
              <TabsIndicator />
              {FLEET_CRM_TABS.map(({ id, label }) => (
                <TabsTrigger key={id} size="tool" value={id}>
                  {t(label)}
                </TabsTrigger>
              ))}
            </TabsList>
          </Tabs>
        }
        actions={
          <>
            <ToolbarButton
              icon={Hourglass}
              label={invites ? t("pendingInvitesButton", { count: invites.length }) : t("pendingInvitesTitle")}
              onClick={() => setShowsInvites(true)}
            />
            <ToolbarButton
              icon={Mail}
              label={tCustomers("actions.invite")}
              onClick={() => setOverlay({ kind: "invite" })}
            />
          </>
        }
        main={
          "create" in tab && (
            <ToolbarButton isMain icon={Plus} label={t(tab.create)} onClick={() => edit({ section: tab.id })} />
          )
        }
      />
      {tab.id === "accounts" && directory.accounts.data && !invites && (
        <NotRead of={customers.links} panel failed={t("connectionsFailed")} waiting={null} />
      )}
      {tab.id === "accounts" && <CrmAccountsTable {...tableProps} customers={customers} />}
      {tab.id === "contacts" && <CrmContactsTable {...tableProps} />}
      {tab.id === "places" && <CrmPlacesTable {...tableProps} />}
      {tab.id === "activity" && (
        <CrmActivityTable
          directory={directory}
          search={search}
          organizationId={organizationId}
          onOpenOrder={(orderId) => router.push(`/fleet/orders?orderId=${encodeURIComponent(orderId)}`)}
        />
      )}
      <PendingFleetCustomerInvitesDrawer
        open={showsInvites}
        onClose={() => setShowsInvites(false)}
        reading={customers.links}
        invites={invites}
        isRevoking={customers.revoke.isPending}
        onRevoke={(link) => customers.revoke.mutate(link)}
      />
      {overlay?.kind === "invite" && <FleetCustomerInviteDialog onClose={close} onInvited={customers.showInvited} />}
      {overlay?.kind === "edit" && (
        <Suspense>
          <CrmRecordDrawer organizationId={organizationId} record={overlay.record} onClose={close} />
        </Suspense>
      )}
      {overlay?.kind === "archive" && (
        <ArchiveCrmRecordDialog
          organizationId={organizationId}
          record={overlay.record}
          name={nameOf(overlay.record) || t("untitled")}
          onClose={close}
        />
      )}
    </div>
  );
}

/** Opens what a link names: the form for a new place, or a business partner. The address forgets it, so that it opens once. */
function useLinkedRecord(
  organizationId: string,
  accounts: readonly CrmAccount[] | undefined,
  open: (record: CrmSectionRecord) => void,
): void {
  const { pathname, searchParams } = useDashboardLocation();
  const router = useDashboardRouter();
  const asksForPlace = searchParams.get("new") === "place";
  const { accountId } = useSearchValues(fleetAdministrationSearch);
  const listed = accounts?.find(({ id }) => id === accountId);
  // The account is asked for by id only when the list has arrived and does not contain it. Before
  // that the array is empty, since the list may still bring it.
  const [unlisted] = useCrmAccounts(organizationId, accounts && accountId && !listed ? [accountId] : []);
  const account = listed ?? unlisted;
  // As an effect event this sees the newest parameters, account and callback without being a
  // dependency. The callback is new on every render of the page and would otherwise run the effect
  // each time.
  const openLinked = useEffectEvent(() => {
    // Works on a copy and removes just the two parameters handled here: "new=place&x=1" leaves
    // "x=1".
    const rest = new URLSearchParams(searchParams);
    rest.delete("new");
    rest.delete("accountId");
    router.replace(`${pathname}?${rest}`, { scroll: false });
    // An account that has been found goes before the form for a new place when the link asks for
    // both.
    open(account ? { section: "accounts", value: account } : { section: "places" });
  });
  useEffect(() => {
    // The account may arrive several renders after the first, so the effect waits for it as well
    // as for the place flag.
    if (asksForPlace || account) openLinked();
  }, [asksForPlace, account]);
}
