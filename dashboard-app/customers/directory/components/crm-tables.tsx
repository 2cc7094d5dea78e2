/*
 * Sets up the directory's tables for accounts, contacts, places and activity: each hands
 * `CrmTable` a query, columns and the text that a search compares. Opening or archiving a row
 * reports the record, tagged with its section, to the parent; the activity table passes on an
 * order id instead. Contacts, places and activities refer to a partner by id, so `usePartnerNames`
 * looks names up in the directory's first page and in the current search. `PartnerInSight` reads a
 * name that is in neither once its cell scrolls into view.
 */
import { type ReactNode, useEffect, useRef, useState } from "react";
import {
  fleetCrmSearch,
  useCrmAccounts,
  useFleetCrmAccountSearch,
  useFleetCrmActivities,
  type useFleetCrmDirectory,
} from "#app/fleet/partners";
import type { FleetCustomerLinkView } from "#app/order-creation/fleet-links";
import { formatPhoneNumber } from "#app/runtime/phones";
import type { CrmAccount, CrmActivity, CrmContact, CrmPlace } from "#sdk/gen/crm/v1/crm_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { Badge, Button } from "#ui/foundation";
import type { useFleetCustomerLinks } from "../data/use-fleet-customer-links";
import type { CrmSectionRecord } from "../rules/crm-records";
import {
  crmPlaceAddressLine,
  crmPlaceKindLabel,
  crmStopTypeLabel,
  findFleetCustomerLinkForAccount,
  formatCrmTimestamp,
  isCrmRecordArchived,
} from "../rules/crm-utils";
import { CrmTable } from "./crm-table";
import { CrmNameCell, CrmRolesCell, CrmRowActions, CrmSourceBadge, CrmStatusBadge } from "./crm-table-cells";

type CrmTablesProps = {
  organizationId: string;
  directory: ReturnType<typeof useFleetCrmDirectory>;
  search: string;
  /**
   * The record comes with its section, so one handler can serve accounts, contacts and places
   * alike.
   */
  onOpen: (record: CrmSectionRecord) => void;
  onArchive: (record: CrmSectionRecord) => void;
};

/** Nothing is known. */
const MISSING = "—";
/** Keeps the line's height. */
const NOT_YET = "\u00a0";
/** Leaves first where the table has little room. */
const WIDE_ONLY = { headerClassName: "@max-5xl:hidden", className: "@max-5xl:hidden" };
/**
 * Hidden only below the narrower 3xl container width, so these columns outlast the WIDE_ONLY ones.
 * Header and cells carry the same class, because hiding one without the other would shift the
 * columns.
 */
const ROOMY_ONLY = { headerClassName: "@max-3xl:hidden", className: "@max-3xl:hidden" };
const ACTIONS_CLASS = "w-px whitespace-nowrap text-end";
/**
 * One shared array as the fallback for lists that are not there yet, so that its identity stays
 * the same between renders. As `never[]` it fits a list of any record type.
 */
const NONE: never[] = [];

/**
 * Names business partners: those of the directory's first page, and whoever is looked for. The others are read where they come
 * into sight.
 */
function usePartnerNames({ accounts }: CrmTablesProps["directory"], organizationId: string, search: string) {
  // Partners are searched for separately only if the directory has more than its first page.
  // Without a further page the names at hand are already complete.
  const isLookedFor = Boolean(accounts.data?.nextPageToken) && search.trim() !== "";
  // A hook has to run on every render, so it is handed an empty organization id when no search is
  // needed rather than being skipped.
  const found = useFleetCrmAccountSearch(isLookedFor ? organizationId : "", search);
  // Search results count only while a search is needed, so those left from an earlier one do not
  // mix in. A partner found in both lists takes his name from the search, as the later entry in
  // the map wins.
  const known = [...(accounts.data?.accounts ?? NONE), ...((isLookedFor && found.data?.accounts) || NONE)];
  const names = new Map(known.map(({ id, displayName }) => [id, displayName]));
  return {
    // An unknown partner gives an empty text, so a search simply does not match on his name. While
    // the search for partners has no answer of its own yet, or shows a placeholder, `isNaming`
    // holds back the message that nothing matches. A repeated read in the background does not
    // count as naming.
    nameOf: (accountId: string) => names.get(accountId) ?? "",
    isNaming: isLookedFor && found.isFetching && (found.isPending || found.isPlaceholderData),
    /** Shows a partner by his name. Until that is read, nothing says that there is none. */
    show: (accountId: string, children: (name: string) => ReactNode, unread: ReactNode = NOT_YET) =>
      names.has(accountId) || !accountId || !accounts.data ? (
        children(names.get(accountId) ?? "")
      ) : (
        <PartnerInSight key={accountId} organizationId={organizationId} accountId={accountId} unread={unread}>
          {children}
        </PartnerInSight>
      ),
  };
}

/**
 * `unread` stands in the cell until the account is there; `children` then draws the name.
 */
type PartnerInSightProps = {
  organizationId: string;
  accountId: string;
  unread: ReactNode;
  children: (name: string) => ReactNode;
};

/**
 * Reads a single partner, and not before his cell is visible, so a long table does not ask for all
 * its missing names at once. `usePartnerNames` keys it by account id, so a cell that changes to
 * another partner starts unseen again.
 */
function PartnerInSight({ organizationId, accountId, unread, children }: PartnerInSightProps) {
  const place = useRef<HTMLDivElement>(null);
  const [isSeen, setSeen] = useState(false);
  // Watches the cell until it has been seen once. Setting `isSeen` runs the effect again: the
  // cleanup disconnects the observer and the early return keeps a new one from being made.
  // Scrolling away later therefore does not reset anything.
  useEffect(() => {
    if (isSeen || !place.current) return;
    const observer = new IntersectionObserver((entries) => {
      // One callback can deliver several entries for the same cell, so one that intersects is
      // enough.
      if (entries.some((entry) => entry.isIntersecting)) setSeen(true);
    });
    observer.observe(place.current);
    return () => observer.disconnect();
  }, [isSeen]);
  // No id is passed on until the cell has been seen. The first element of the result is the
  // account, or undefined while there is none to show.
  const [account] = useCrmAccounts(organizationId, isSeen ? [accountId] : NONE);
  return <div ref={place}>{account ? children(account.displayName) : unread}</div>;
}

/**
 * Badge tones by link status. The connection cell looks them up directly, so a new status needs an
 * entry here.
 */
const LINK_TONES = { invited: "warning", active: "success", blocked: "secondary" } as const;

type CrmAccountsTableProps = CrmTablesProps & { customers: ReturnType<typeof useFleetCustomerLinks> };

/**
 * Besides the account itself, this table shows the customer link that belongs to it, and lets the
 * fleet block or unblock that customer from the row.
 */
export function CrmAccountsTable(props: CrmAccountsTableProps) {
  const { organizationId, directory, search, onOpen, onArchive, customers } = props;
  const t = useTranslations("fleetCrmManager");
  const tCustomers = useTranslations("fleetCustomers");
  const locale = useLocale();
  // `as const` keeps the section a literal type, which `CrmSectionRecord` needs to tell the kinds
  // of record apart.
  const recordOf = (value: CrmAccount) => ({ section: "accounts", value }) as const;
  // Undefined can mean that the account has no link or that the links are still unread. Whoever
  // needs the difference must look at `customers.links.data`, as the connection cell does.
  const linkOf = (account: CrmAccount) => findFleetCustomerLinkForAccount(account, customers.links.data ?? []);
  // There is a button only for an active or blocked link; an account without a link, or with an
  // open invitation, gets none. The rows share one mutation, so while it is pending the buttons of
  // all rows are disabled.
  const blockButton = (link: FleetCustomerLinkView | undefined) =>
    link &&
    link.status !== "invited" && (
      <Button
        variant="outline"
        size="chat"
        className="me-1"
        disabled={customers.setStatus.isPending}
        onClick={(event) => {
          // Keeps the click from reaching the row, which would open the account as well.
          event.stopPropagation();
          // Switches between two states: a blocked link becomes active, an active one becomes
          // blocked.
          customers.setStatus.mutate({ id: link.id, status: link.status === "blocked" ? "active" : "blocked" });
        }}
      >
        {tCustomers(link.status === "blocked" ? "actions.unblock" : "actions.block")}
      </Button>
    );
  return (
    <CrmTable
      label={t("tabAccounts")}
      help={t("accountHelp")}
      list={directory.accounts}
      records={directory.accounts.data?.accounts ?? NONE}
      further={fleetCrmSearch(organizationId).accounts}
      nameOf={({ displayName }) => displayName}
      search={search}
      textOf={({ displayName, shortName, notes }) => [displayName, shortName, notes].join("\n")}
      onOpen={(account) => onOpen(recordOf(account))}
      columns={[
        {
          id: "name",
          header: t("accountLabel"),
          cell: ({ displayName, shortName }) => <CrmNameCell title={displayName} subtitle={shortName} />,
        },
        {
          id: "roles",
          ...ROOMY_ONLY,
          header: t("columns.relationship"),
          cell: ({ roles }) => <CrmRolesCell roles={roles} />,
        },
        {
          id: "connection",
          ...ROOMY_ONLY,
          header: t("columns.connection"),
          // An empty list of links is still truthy, so an account without a link then shows the
          // dash. While the list is undefined the cell stays blank.
          cell: (account) => {
            const link = linkOf(account);
            // Before they have been read, nobody knows whether there is one.
            if (!link) return customers.links.data && MISSING;
            return <Badge variant={LINK_TONES[link.status]}>{tCustomers(`status.${link.status}`)}</Badge>;
          },
        },
        { id: "status", header: t("columns.status"), cell: ({ status }) => <CrmStatusBadge status={status} /> },
        {
          id: "updated",
          header: t("columns.updated"),
          headerClassName: "@max-5xl:hidden",
          className: "text-trovela-grey @max-5xl:hidden",
          // A record without an update time shows when it was created, and the dash if neither
          // time gives a text.
          cell: ({ updatedAt, createdAt }) => formatCrmTimestamp(updatedAt ?? createdAt, locale) || MISSING,
        },
        {
          id: "actions",
          header: null,
          className: ACTIONS_CLASS,
          cell: (account) => (
            <>
              {blockButton(linkOf(account))}
              <CrmRowActions
                archived={isCrmRecordArchived(account.status)}
                onOpen={() => onOpen(recordOf(account))}
                onArchive={() => onArchive(recordOf(account))}
              />
            </>
          ),
        },
      ]}
    />
  );
}

/**
 * A contact is also found by the name of his partner, which is not part of the contact and comes
 * from `usePartnerNames`. The phone number is searched both as stored and as displayed, so either
 * spelling matches. The line breaks between the fields keep ordinary words from matching across
 * two of them.
 */
export function CrmContactsTable({ organizationId, directory, search, onOpen, onArchive }: CrmTablesProps) {
  const t = useTranslations("fleetCrmManager");
  const partners = usePartnerNames(directory, organizationId, search);
  const recordOf = (value: CrmContact) => ({ section: "contacts", value }) as const;
  return (
    <CrmTable
      label={t("tabContacts")}
      help={t("contactHelp")}
      list={directory.contacts}
      records={directory.contacts.data?.contacts ?? NONE}
      further={fleetCrmSearch(organizationId).contacts}
      isNaming={partners.isNaming}
      nameOf={({ name }) => name}
      search={search}
      textOf={({ name, role, phone, email, accountId }) =>
        [name, role, phone, formatPhoneNumber(phone), email, partners.nameOf(accountId)].join("\n")
      }
      onOpen={(contact) => onOpen(recordOf(contact))}
      columns={[
        {
          id: "name",
          header: t("contactLabel"),
          cell: ({ name, email }) => <CrmNameCell title={name} subtitle={email} />,
        },
        {
          id: "account",
          ...ROOMY_ONLY,
          header: t("accountLabel"),
          // A contact without a partner gets an empty name here and so the dash. While a name is
          // still being read, `show` keeps a blank line instead.
          cell: ({ accountId }) => partners.show(accountId, (name) => name || MISSING),
        },
        { id: "role", ...WIDE_ONLY, header: t("columns.role"), cell: ({ role }) => role || MISSING },
        {
          id: "phone",
          header: t("contactFields.phone"),
          className: "whitespace-nowrap",
          cell: ({ phone }) => formatPhoneNumber(phone) || MISSING,
        },
        {
          id: "status",
          ...WIDE_ONLY,
          header: t("columns.status"),
          cell: ({ status }) => <CrmStatusBadge status={status} />,
        },
        {
          id: "actions",
          header: null,
          className: ACTIONS_CLASS,
          cell: (contact) => (
            <CrmRowActions
              archived={isCrmRecordArchived(contact.status)}
              onOpen={() => onOpen(recordOf(contact))}
              onArchive={() => onArchive(recordOf(contact))}
            />
          ),
        },
      ]}
    />
  );
}

/**
 * The address line under the name is the same text that the search looks at, so what a user reads
 * in the row can also be found. The partner's name counts as well.
 */
export function CrmPlacesTable({ organizationId, directory, search, onOpen, onArchive }: CrmTablesProps) {
  const t = useTranslations("fleetCrmManager");
  const partners = usePartnerNames(directory, organizationId, search);
  const recordOf = (value: CrmPlace) => ({ section: "places", value }) as const;
  return (
    <CrmTable
      label={t("tabPlaces")}
      help={t("placeDrawerDescription")}
      list={directory.places}
      records={directory.places.data?.places ?? NONE}
      further={fleetCrmSearch(organizationId).places}
      isNaming={partners.isNaming}
      nameOf={({ label }) => label}
      search={search}
      textOf={(place) => [place.label, crmPlaceAddressLine(place), partners.nameOf(place.accountId)].join("\n")}
      onOpen={(place) => onOpen(recordOf(place))}
      columns={[
        {
          id: "name",
          header: t("placeLabel"),
          cell: (place) => <CrmNameCell title={place.label} subtitle={crmPlaceAddressLine(place)} />,
        },
        {
          id: "account",
          ...ROOMY_ONLY,
          header: t("accountLabel"),
          // The dash stands for an empty name, not for one that is still being read.
          cell: ({ accountId }) => partners.show(accountId, (name) => name || MISSING),
        },
        { id: "kind", header: t("columns.kind"), cell: ({ kind }) => crmPlaceKindLabel(kind, t) },
        {
          id: "stopType",
          ...WIDE_ONLY,
          header: t("placeFields.stopType"),
          cell: ({ defaultStopType }) => crmStopTypeLabel(defaultStopType, t),
        },
        {
          id: "status",
          ...WIDE_ONLY,
          header: t("columns.status"),
          cell: ({ status }) => <CrmStatusBadge status={status} />,
        },
        {
          id: "actions",
          header: null,
          className: ACTIONS_CLASS,
          cell: (place) => (
            <CrmRowActions
              archived={isCrmRecordArchived(place.status)}
              onOpen={() => onOpen(recordOf(place))}
              onArchive={() => onArchive(recordOf(place))}
            />
          ),
        },
      ]}
    />
  );
}

/**
 * Activities are neither opened nor archived as records, so those handlers are left out and a row
 * leads to its order instead.
 */
type CrmActivityTableProps = Pick<CrmTablesProps, "organizationId" | "directory" | "search"> & {
  onOpenOrder: (orderId: string) => void;
};

/**
 * Passes no `nameOf`, so the entries keep the order in which they were delivered instead of being
 * sorted by name. A row whose activity has no order id does nothing when activated.
 */
export function CrmActivityTable({ directory, search, organizationId, onOpenOrder }: CrmActivityTableProps) {
  const t = useTranslations("fleetCrmManager");
  const locale = useLocale();
  const activities = useFleetCrmActivities(organizationId);
  const partners = usePartnerNames(directory, organizationId, search);
  // Serves both the cell and the search text, so the search compares the words on screen. A kind
  // such as "note_added" would read "note added"; "order_created" has a translation of its own.
  const kindOf = ({ kind }: CrmActivity) =>
    kind === "order_created" ? t("orderCreated") : kind.replaceAll("_", " ").trim();
  return (
    <CrmTable
      label={t("tabActivity")}
      help={t("activityEmptyHint")}
      list={activities}
      records={activities.data?.activities ?? NONE}
      isNaming={partners.isNaming}
      search={search}
      textOf={(activity) => [activity.resourceLabel, partners.nameOf(activity.accountId), kindOf(activity)].join("\n")}
      onOpen={({ orderId }) => orderId && onOpenOrder(orderId)}
      columns={[
        { id: "when", header: t("columns.when"), cell: ({ occurredAt }) => formatCrmTimestamp(occurredAt, locale) },
        {
          id: "source",
          ...ROOMY_ONLY,
          header: t("columns.source"),
          cell: ({ source }) => <CrmSourceBadge source={source} />,
        },
        {
          id: "relatedTo",
          header: t("columns.relatedTo"),
          // The label of the resource takes the place of the name while the partner is being read,
          // and stays there if no name is found. That is why `named("")` is passed as the unread
          // content: the row would otherwise be blank.
          cell({ resourceLabel, accountId }) {
            const named = (name: string) => <CrmNameCell title={name || resourceLabel} subtitle={resourceLabel} />;
            return partners.show(accountId, named, named(""));
          },
        },
        { id: "kind", header: t("columns.kind"), cell: kindOf },
      ]}
    />
  );
}
