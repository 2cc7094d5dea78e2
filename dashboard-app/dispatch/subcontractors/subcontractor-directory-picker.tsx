/*
 * Searches two sources, the fleet's CRM accounts and the platform's transport companies, and shows
 * the hits as one grouped list. Typed text is cleaned, held back for a moment and then drives both
 * queries; groupSubcontractorDirectory merges their answers. Choosing a carrier ends in onCarrier;
 * choosing a written-down account ends in onSnapshot and, once the list has closed, offers its
 * contacts, which send a further snapshot. Where nobody fits, a creation form takes the place of
 * the list and ends in onSnapshot too. Saving a registered carrier as a partner changes the
 * directory but chooses nobody.
 */
import { createClient } from "@connectrpc/connect";
import { keepPreviousData, useQuery, useQueryClient } from "@tanstack/react-query";
import { Plus } from "lucide-react";
import { useState } from "react";
import { invalidateFleetCrmQueries } from "#app/fleet/partners";
import type { CarrierRef } from "#app/orders/carriers";
import { OrgAvatar } from "#app/orders/route";
import { hasFailedToLoad, orderTransport, useDebouncedValue } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { SectionFrame, useIsChanged, useUnsavedChanges } from "#app/runtime/records";
import type { CrmAccount } from "#sdk/gen/crm/v1/crm_pb";
import { TransportCompanyService } from "#sdk/gen/orders/v1/order_pb";
import { useTranslations } from "#ui/environment";
import { SelectField } from "#ui/fields";
import { Badge, Button, Input, Spinner } from "#ui/foundation";
import { CancelButton } from "#ui/overlays";
import { SearchField } from "#ui/tables";
import { toast } from "#ui/toast";
import {
  type DirectoryEntry,
  findConnectedPartner,
  groupSubcontractorDirectory,
  listSubcontractorContacts,
  type NewSubcontractor,
  type SubcontractorSnapshot,
  saveCarrierAsPartner,
  searchSubcontractorAccounts,
  subcontractorDirectoryQueryKeys,
  subcontractorSnapshot,
  useCreateSubcontractor,
} from "./subcontractor-directory";

const companies = createClient(TransportCompanyService, orderTransport);
/**
 * Shorter searches are not sent to the platform; the fleet's own directory is searched from the
 * first character on.
 */
const MIN_PLATFORM_SEARCH = 2;
const MAX_COMPANIES = 8;
const SEARCH_DELAY_MS = 250;

type SubcontractorDirectoryPickerProps = {
  organizationId: string;
  /** A company that is only written down; its people are called. */
  onSnapshot: (snapshot: SubcontractorSnapshot) => void;
  /** A company on the platform; it gets the order as an offer. Without this, none of them is shown. */
  onCarrier?: ((carrier: CarrierRef) => void) | undefined;
};

/**
 * The keys are the group ids of DirectoryGroup, the values the translation keys of their headings.
 */
const groupLabels = { partners: "groupPartners", registered: "groupRegistered", saved: "groupSaved" } as const;

/** Finds a subcontractor among the fleet's partners, on the platform, and in its own directory. */
export function SubcontractorDirectoryPicker({
  organizationId,
  onSnapshot,
  onCarrier,
}: SubcontractorDirectoryPickerProps) {
  const t = useTranslations("subcontract.directory");
  const queryClient = useQueryClient();
  const [text, setText] = useState("");
  // The written-down account chosen last; it decides whose contacts are offered below the search.
  const [account, setAccount] = useState<CrmAccount>();
  const [isCreating, setIsCreating] = useState(false);
  /** Whom the fleet knows shows before anything is typed. */
  const [isOpen, setIsOpen] = useState(false);
  const search = text.trim().replace(/^@/, "");
  // The queries follow this delayed value, while the creation form and its button use search and
  // so have the latest text at once.
  const query = useDebouncedValue(search, SEARCH_DELAY_MS);
  // The previous hits stay in view while the next search runs, so the list does not collapse with
  // each new query.
  const saved = useQuery({
    queryKey: subcontractorDirectoryQueryKeys.accounts(organizationId, query),
    // Passing the signal on lets a search that is no longer wanted be cancelled.
    queryFn: ({ signal }) => searchSubcontractorAccounts(organizationId, query, signal),
    enabled: isOpen || query !== "",
    placeholderData: keepPreviousData,
    meta: { silent: true },
  });
  // The key extends the one of the saved accounts, so both answers are cached apart and yet share
  // the prefix that reload invalidates. Without onCarrier a platform company could not be chosen,
  // so the query stays off.
  const registered = useQuery({
    queryKey: [...subcontractorDirectoryQueryKeys.accounts(organizationId, query), "platform"],
    queryFn: async ({ signal }) =>
      (await companies.searchTransportCompanies({ query, limit: MAX_COMPANIES }, { signal })).companies,
    enabled: onCarrier !== undefined && query.length >= MIN_PLATFORM_SEARCH,
    placeholderData: keepPreviousData,
    meta: { silent: true },
  });
  // The key must stay the first two parts of subcontractorDirectoryQueryKeys.accounts: query keys
  // match by prefix, so this reaches the searches of this organization for each text, on the
  // platform too. The cached contacts have another prefix and are not touched by it.
  const reload = () => {
    queryClient.invalidateQueries({ queryKey: ["subcontractor-directory", organizationId] });
    invalidateFleetCrmQueries(queryClient, organizationId);
  };
  const savePartner = useChange({
    send: (carrier: CarrierRef) => saveCarrierAsPartner(organizationId, carrier),
    // When no answer came, the carrier may have been saved all the same; this looks for an account
    // that is already connected to its organization.
    ifUnanswered: (carrier) => findConnectedPartner(organizationId, carrier),
    // After the reload an account that comes back connected is grouped under partners, and the
    // same carrier drops out of the registered ones.
    onSuccess: (_saved, { name }) => {
      toast.success(t("partnerSaved", { partner: name }));
      reload();
    },
    onError: () => toast.error(t("savePartnerFailed")),
  });

  // This return has to stay below the hooks above, since React needs the same hooks in each
  // render. The search text becomes the first company name of the form.
  if (isCreating) {
    return (
      <SectionFrame>
        <NewSubcontractorForm
          organizationId={organizationId}
          company={search}
          onCancel={() => setIsCreating(false)}
          onCreated={(snapshot) => {
            // No account is set for the contact select here, because the snapshot already carries
            // the person typed into the form.
            setIsCreating(false);
            setText("");
            onSnapshot(snapshot);
            reload();
          }}
        />
      </SectionFrame>
    );
  }

  // After a choice isOpen is false at once, but query still holds the old text until the delay has
  // passed; the list goes and the contact select comes when both are empty.
  const showsFound = isOpen || query !== "";
  // The platform query keeps its previous hits even after the search was cleared. Testing query
  // drops them, so that an empty search shows the fleet's own directory alone.
  const found = showsFound
    ? groupSubcontractorDirectory(saved.data ?? [], (query && registered.data) || [], organizationId)
    : [];
  // Without onCarrier the connected partners go as well as the registered companies, because both
  // are carrier entries and choosing one would lead nowhere.
  const groups = onCarrier ? found : found.filter(({ id }) => id === "saved");
  const choose = (entry: DirectoryEntry) => {
    setText("");
    setIsOpen(false);
    // A carrier is handed over as it is and ends the choice here; what follows is for CRM
    // accounts.
    if (entry.kind === "carrier") return onCarrier?.(entry.carrier);
    setAccount(entry.account);
    // The company counts as chosen right away, without a person. Choosing a contact later sends a
    // second snapshot that has to replace this one.
    onSnapshot(subcontractorSnapshot(entry.account));
  };
  // One failed source is enough for the alert and suppresses the status text, so a failure does
  // not read as an empty result. Hits of the other source are still listed.
  const hasFailed = [saved, registered].some(hasFailedToLoad);
  // Tells "loading" from "empty" while no group is there to show; with hits on screen it has no
  // effect.
  const isLoading = saved.isFetching || registered.isFetching;
  return (
    <div className="flex flex-col gap-3">
      <SearchField
        label={t("account")}
        placeholder={t("search")}
        value={text}
        onFocus={() => setIsOpen(true)}
        onChange={setText}
      />
      {hasFailed && (
        <p role="alert" className="text-destructive text-sm">
          {t("error")}
        </p>
      )}
      {showsFound && groups.length === 0 && !hasFailed && (
        <p role="status" className="text-sm text-trovela-grey">
          {t(isLoading ? "loading" : "empty")}
        </p>
      )}
      <div className="thin-scrollbar flex max-h-72 flex-col gap-3 overflow-y-auto empty:hidden">
        {groups.map(({ id, entries }) => (
          <section key={id} aria-label={t(groupLabels[id])}>
            <h4 className="pb-1 text-trovela-grey text-xs">{t(groupLabels[id])}</h4>
            <ul>
              {entries.map((entry) => (
                <li key={entry.key} className="flex items-center gap-2">
                  <button
                    type="button"
                    onClick={() => choose(entry)}
                    className="flex min-h-10 min-w-0 flex-1 items-center gap-3 rounded-lg px-2 py-1.5 text-start text-sm outline-none hover:bg-trovela-surface focus-visible:ring-2 focus-visible:ring-trovela-blue"
                  >
                    {entry.kind === "carrier" ? (
                      <CarrierDirectoryItem carrier={entry.carrier} />
                    ) : (
                      <span className="truncate font-medium">{entry.account.displayName}</span>
                    )}
                  </button>
                  {id === "registered" && entry.kind === "carrier" && (
                    <Button
                      type="button"
                      variant="ghost"
                      size="chat"
                      disabled={savePartner.isPending}
                      onClick={() => savePartner.mutate(entry.carrier)}
                    >
                      {t("savePartner")}
                    </Button>
                  )}
                </li>
              ))}
            </ul>
          </section>
        ))}
      </div>
      {account && !showsFound && (
        <ContactSelect key={account.id} organizationId={organizationId} account={account} onSnapshot={onSnapshot} />
      )}
      <Button type="button" variant="outline" size="chat" className="self-start" onClick={() => setIsCreating(true)}>
        <Plus aria-hidden="true" />
        {search ? t("createNamed", { name: search }) : t("create")}
      </Button>
    </div>
  );
}

/** A company on the platform, as it is called there. */
export function CarrierDirectoryItem({ carrier: { name, logo, slug, type } }: { carrier: CarrierRef }) {
  const t = useTranslations("subcontract.directory");
  return (
    <>
      <OrgAvatar name={name} logoUrl={logo} />
      <span className="min-w-0 flex-1">
        <span className="block truncate font-medium">{name}</span>
        {slug && <span className="block truncate text-trovela-grey text-xs">@{slug.replace(/^@/, "")}</span>}
      </span>
      <Badge variant="outline">{t(type === "driver" ? "carrierDriver" : "carrierFleet")}</Badge>
    </>
  );
}

/**
 * Stands in the select for having no person. It is looked up among the contacts like an id,
 * matches none, and so gives a snapshot of the company alone.
 */
const NO_CONTACT = "no-contact";

type ContactSelectProps = Pick<SubcontractorDirectoryPickerProps, "organizationId" | "onSnapshot"> & {
  account: CrmAccount;
};

function ContactSelect({ organizationId, account, onSnapshot }: ContactSelectProps) {
  const t = useTranslations("subcontract.directory");
  // The picker keys this component by account id, so another account starts again without a
  // contact and does not keep the id of somebody from the previous company.
  const [contactId, setContactId] = useState(NO_CONTACT);
  const found = useQuery({
    queryKey: subcontractorDirectoryQueryKeys.contacts(organizationId, account.id),
    queryFn: ({ signal }) => listSubcontractorContacts(organizationId, account.id, signal),
    meta: { silent: true },
  });
  // While the contacts load, or when that failed, the select offers just the entry without a
  // contact; the company chosen before stays valid.
  const contacts = found.data ?? [];
  return (
    <SelectField
      id={`contact-${account.id}`}
      size="sm"
      label={t("contact")}
      errorText={hasFailedToLoad(found) && t("error")}
      value={contactId}
      options={[
        { value: NO_CONTACT, label: t("noContact") },
        ...contacts.map(({ id, name, email, phone }) => ({ value: id, label: name || email || phone })),
      ]}
      onValueChange={(id) => {
        setContactId(id);
        onSnapshot(
          subcontractorSnapshot(
            account,
            contacts.find((contact) => contact.id === id),
          ),
        );
      }}
    />
  );
}

type NewSubcontractorFormProps = {
  organizationId: string;
  company: string;
  onCreated: (snapshot: SubcontractorSnapshot) => void;
  onCancel: () => void;
};

/**
 * Each name is at once the key in the draft and the translation key of the label, so renaming one
 * here means renaming it in both places.
 */
const FIELDS = [
  { name: "company", type: "text" },
  { name: "name", type: "text" },
  { name: "phone", type: "tel" },
  { name: "email", type: "email" },
] as const;

/** Stands inside the form of an assignment, so it has no form of its own. */
function NewSubcontractorForm({ organizationId, company, onCreated, onCancel }: NewSubcontractorFormProps) {
  const t = useTranslations("subcontract.directory");
  // The company is read once, when the form opens; later changes of the prop do not overwrite what
  // was typed.
  const [draft, setDraft] = useState<NewSubcontractor>({ company, name: "", phone: "", email: "" });
  // The hook remembers a company that was added before its contact failed. That memory lasts as
  // long as this form is mounted, so cancelling and opening it again starts afresh.
  const create = useCreateSubcontractor(organizationId, onCreated);
  useUnsavedChanges(useIsChanged(draft), create.isPending);
  return (
    <fieldset disabled={create.isPending} className="flex flex-col gap-3 rounded-lg border border-trovela-creme p-4">
      <legend className="px-1 font-medium text-sm">{t("create")}</legend>
      {FIELDS.map(({ name, type }) => (
        <Input
          key={name}
          type={type}
          size="sm"
          autoComplete="off"
          label={t(name)}
          value={draft[name]}
          onChange={({ target }) => setDraft({ ...draft, [name]: target.value })}
        />
      ))}
      {create.isError && (
        <p role="alert" className="text-destructive text-sm">
          {t("error")}
        </p>
      )}
      <div className="flex gap-2">
        <Button type="button" size="chat" disabled={draft.company.trim() === ""} onClick={() => create.mutate(draft)}>
          {create.isPending && <Spinner />}
          {t(create.isPending ? "saving" : "save")}
        </Button>
        <CancelButton type="button" variant="secondary" size="chat" onClick={onCancel}>
          {t("cancel")}
        </CancelButton>
      </div>
    </fieldset>
  );
}
