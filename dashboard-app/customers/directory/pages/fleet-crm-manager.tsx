import { Mail, Plus, Search } from "lucide-react";
import { lazy, Suspense, useState } from "react";
import { useFleetCrmDirectory } from "#app/fleet/partners";
import { useDashboardRouter, useDebouncedValue, useSession } from "#app/runtime";
import { FleetTabHeader } from "#app/runtime/records";
import { useTranslations } from "#ui/environment";
import { Button, cn, Tabs, TabsIndicator, TabsList, TabsTrigger } from "#ui/foundation";
import { ADMINISTRATION_SURFACE_CLASS } from "#ui/tables";
import { ArchiveCrmRecordDialog } from "../components/archive-crm-record-dialog";
import { CrmAccountsTable, CrmActivityTable, CrmContactsTable, CrmPlacesTable } from "../components/crm-tables";
import { FleetCustomerInviteDialog } from "../components/fleet-customer-invite-dialog";
import { PendingFleetCustomerInvitesDrawer } from "../components/pending-fleet-customer-invites-drawer";
import { useFleetCustomerLinks } from "../data/use-fleet-customer-links";
import type { CrmSectionRecord } from "../rules/crm-records";
import { formatCrmAddressLine } from "../rules/crm-utils";

const CrmRecordDrawer = lazy(async () => ({
  default: (await import("../components/crm-record-drawer")).CrmRecordDrawer,
}));

const FLEET_CRM_TABS = [
  { id: "accounts", label: "tabAccounts", create: "newAccount" },
  { id: "contacts", label: "tabContacts", create: "newContact" },
  { id: "places", label: "tabPlaces", create: "newPlace" },
  { id: "activity", label: "tabActivity" },
] as const;

type Tab = (typeof FLEET_CRM_TABS)[number];
type Overlay = { kind: "edit" | "archive"; record: CrmSectionRecord } | { kind: "invite" };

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
  return <CrmManager key={organizationId} organizationId={organizationId} />;
}

function CrmManager({ organizationId }: { organizationId: string }) {
  const t = useTranslations("fleetCrmManager");
  const tCustomers = useTranslations("fleetCustomers");
  const tSidebar = useTranslations("fleetManagement.sidebar");
  const router = useDashboardRouter();
  const [tab, setTab] = useState<Tab>(FLEET_CRM_TABS[0]);
  const [typed, setTyped] = useState("");
  const search = useDebouncedValue(typed);
  const [overlay, setOverlay] = useState<Overlay>();
  const [showsInvites, setShowsInvites] = useState(false);
  const directory = useFleetCrmDirectory(organizationId);
  const customers = useFleetCustomerLinks(organizationId);
  const invites = customers.links.filter(({ status }) => status === "invited");

  const close = () => setOverlay(undefined);
  const edit = (record: CrmSectionRecord) => setOverlay({ kind: "edit", record });
  const tableProps = {
    directory,
    search,
    onOpen: edit,
    onArchive: (record: CrmSectionRecord) => setOverlay({ kind: "archive", record }),
  };

  return (
    <div className={cn(ADMINISTRATION_SURFACE_CLASS, "gap-4")}>
      <FleetTabHeader
        title={tSidebar("crm")}
        actions={
          <>
            <Button variant="outline" size="chat" className="h-10" onClick={() => setShowsInvites(true)}>
              {t("pendingInvitesButton", { count: invites.length })}
            </Button>
            <Button variant="outline" size="chat" className="h-10" onClick={() => setOverlay({ kind: "invite" })}>
              <Mail aria-hidden="true" />
              {tCustomers("actions.invite")}
            </Button>
            {"create" in tab && (
              <Button size="chat" className="h-10" onClick={() => edit({ section: tab.id })}>
                <Plus aria-hidden="true" />
                {t(tab.create)}
              </Button>
            )}
          </>
        }
      />
      <div className="flex flex-wrap items-center justify-between gap-3">
        <Tabs
          value={tab.id}
          onValueChange={(id) => setTab((current) => FLEET_CRM_TABS.find((other) => other.id === id) ?? current)}
        >
          <TabsList>
            {FLEET_CRM_TABS.map(({ id, label }) => (
              <TabsTrigger key={id} value={id}>
                {t(label)}
              </TabsTrigger>
            ))}
            <TabsIndicator />
          </TabsList>
        </Tabs>
        <label className="flex h-(--control-tool) min-w-48 flex-[0_1_20rem] items-center gap-2 rounded-md bg-white px-3 text-sm shadow-xs focus-within:ring-2 focus-within:ring-trovela-blue">
          <Search aria-hidden="true" className="size-4 shrink-0 text-trovela-grey" />
          <input
            type="search"
            aria-label={t("searchPlaceholder")}
            placeholder={t("searchPlaceholder")}
            value={typed}
            onChange={({ target }) => setTyped(target.value)}
            className="min-w-0 flex-1 truncate bg-transparent outline-none placeholder:text-trovela-grey"
          />
        </label>
      </div>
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
        invites={invites}
        isRevoking={customers.revoke.isPending}
        onRevoke={(link) => customers.revoke.mutate(link)}
      />
      {overlay?.kind === "invite" && (
        <FleetCustomerInviteDialog onClose={close} onInvited={() => customers.refresh()} />
      )}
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
