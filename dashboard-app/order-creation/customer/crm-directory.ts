import { create } from "@bufbuild/protobuf";
import { createClient } from "@connectrpc/connect";
import { createConnectQueryKey, useMutation, useQuery } from "@connectrpc/connect-query";
import { keepPreviousData, useQueryClient } from "@tanstack/react-query";
import { useRef } from "react";
import { crmTransport as transport, useDebouncedValue } from "#app/runtime";
import {
  AddressValidationStatus,
  type CrmAccount,
  CrmAccountSchema,
  CrmAccountType,
  CrmAddressSchema,
  CrmContactSchema,
  type CrmOrderPrefill,
  CrmPlaceKind,
  CrmPlaceSchema,
  CrmService,
  CrmStopType,
  type SearchCrmResponse,
} from "#sdk/gen/crm/v1/crm_pb";
import type { ContactSnapshot, OrderStop, StopCrmContext, StopDeliveryInfo } from "../rules/order-stop";

const crm = createClient(CrmService, transport);
const FRESH_MS = 30_000;
const TYPING_PAUSE_MS = 250;
const MAX_RESULTS = 20;

/** A business partner, or somebody who works there. */
export type CrmPartyHit = { kind: "account" | "contact"; id: string; title: string; subtitle: string };

const readParties = ({ results }: SearchCrmResponse) =>
  results.flatMap(({ resourceType: kind, resourceId: id, title, subtitle }): CrmPartyHit[] =>
    kind === "account" || kind === "contact" ? [{ kind, id, title, subtitle }] : [],
  );

/** Finds business partners and their people by what is typed. */
export function useCrmParties(organizationId: string, typed: string) {
  const query = useDebouncedValue(typed.trim(), TYPING_PAUSE_MS);
  return useQuery(
    CrmService.method.searchCrm,
    { organizationId, query, pageSize: MAX_RESULTS },
    {
      transport,
      enabled: organizationId !== "",
      select: readParties,
      staleTime: FRESH_MS,
      placeholderData: keepPreviousData,
      meta: { silent: true },
    },
  );
}

/** The short name of a business partner, by which his own system is known; empty when he has none. */
export function useCustomerShortName(organizationId: string, accountId = ""): string {
  const { data } = useQuery(
    CrmService.method.getAccount,
    { organizationId, accountId },
    { transport, enabled: accountId !== "", staleTime: FRESH_MS, meta: { silent: true } },
  );
  return data?.account?.shortName ?? "";
}

/** Everything that an order takes over from a business partner: whom to ask there, and how. */
export async function resolveCrmParty(
  organizationId: string,
  { kind, id }: CrmPartyHit,
): Promise<CrmOrderPrefill | undefined> {
  const { prefill } = await crm.resolveOrderPrefill({ organizationId, resourceType: kind, resourceId: id });
  return prefill;
}

type KnownAccount = { id: string; displayName: string };

export type NewCrmParty = {
  name: string;
  type: CrmAccountType;
  contact: Required<ContactSnapshot>;
  /** The business partner who is there already, and gets one more contact. */
  account?: KnownAccount | undefined;
};

/** Reads the directory anew wherever it shows. */
function useDirectoryReload() {
  const queryClient = useQueryClient();
  const queryKey = createConnectQueryKey({ schema: CrmService, transport, cardinality: undefined });
  return () => queryClient.invalidateQueries({ queryKey });
}

/** Adds a business partner and, where one is named, the person to ask there. */
export function useCreateCrmParty(organizationId: string) {
  const invalidate = useDirectoryReload();
  const options = { transport, onSuccess: invalidate, meta: { silent: true } };
  const { mutateAsync: createAccount } = useMutation(CrmService.method.createAccount, options);
  const { mutateAsync: createContact } = useMutation(CrmService.method.createContact, options);
  // When only the person failed, the next attempt adds nobody a second time.
  const added = useRef<KnownAccount>(undefined);

  async function addAccount(displayName: string, type: CrmAccountType): Promise<KnownAccount> {
    if (added.current?.displayName === displayName) return added.current;
    const { account } = await createAccount({
      organizationId,
      account: create(CrmAccountSchema, { organizationId, displayName, type }),
    });
    if (!account?.id) throw new Error("Could not create CRM account");
    added.current = { id: account.id, displayName };
    return added.current;
  }

  return async ({ name, type, contact, account: known }: NewCrmParty): Promise<CrmPartyHit> => {
    const displayName = name.trim();
    const account = known ?? (await addAccount(displayName, type));
    const [person, phone, email] = [contact.name.trim(), contact.phone.trim(), contact.email.trim()];
    if (person || phone || email) {
      const record = {
        organizationId,
        accountId: account.id,
        name: person || displayName,
        phone,
        email,
        isPrimary: known === undefined,
      };
      const { contact: added } = await createContact({ organizationId, contact: create(CrmContactSchema, record) });
      if (known && added?.id) return { kind: "contact", id: added.id, title: added.name, subtitle: known.displayName };
    }
    return { kind: "account", id: account.id, title: account.displayName, subtitle: "" };
  };
}

/** A stop as its form knows it. */
export type StopToSave = {
  /** The customer who was picked for it, if any. */
  crm: StopCrmContext;
  company: string;
  contact: StopDeliveryInfo;
  place: Pick<OrderStop, "address" | "latitude" | "longitude" | "googlePlaceId">;
  /** Goods are fetched there. */
  isPickup: boolean;
};

/** Keeps a stop in the directory, so that the next order finds it there. Gives the records that it has then. */
export function useSaveStopToCrm(organizationId: string) {
  const reload = useDirectoryReload();

  /** The customer of that name; a new one when nobody has it. */
  async function accountOf(company: string, person: string): Promise<Pick<CrmAccount, "id" | "displayName">> {
    const name = company.toLowerCase();
    const { accounts } = name ? await crm.listAccounts({ organizationId, query: company }) : { accounts: [] };
    const known = accounts.find(({ displayName }) => displayName.trim().toLowerCase() === name);
    if (known) return known;
    const type = company ? CrmAccountType.COMPANY : CrmAccountType.INDIVIDUAL;
    const { account } = await crm.createAccount({
      organizationId,
      account: create(CrmAccountSchema, { organizationId, displayName: company || person, type }),
    });
    if (!account?.id) throw new Error("Could not create CRM account");
    return account;
  }

  return async ({ crm: records, company, contact, place, isPickup }: StopToSave): Promise<StopCrmContext> => {
    const [companyName, person] = [company.trim(), contact.name.trim()];
    try {
      const account = records.crmAccountId
        ? { id: records.crmAccountId, displayName: records.crmAccountDisplayName ?? "" }
        : await accountOf(companyName, person);
      const accountId = account.id;
      const formattedAddress = place.address.trim();
      const { address } = await crm.createAddress({
        organizationId,
        address: create(CrmAddressSchema, {
          organizationId,
          formattedAddress,
          latitude: place.latitude ?? 0,
          longitude: place.longitude ?? 0,
          googlePlaceId: place.googlePlaceId ?? "",
          validationStatus: AddressValidationStatus.UNVALIDATED,
        }),
      });
      const [phone, email] = [contact.phone.trim(), contact.email?.trim() ?? ""];
      const added = person
        ? await crm.createContact({
            organizationId,
            contact: create(CrmContactSchema, { organizationId, accountId, name: person, phone, email }),
          })
        : undefined;
      const contactId = added?.contact?.id ?? "";
      const { place: saved } = await crm.createPlace({
        organizationId,
        place: create(CrmPlaceSchema, {
          organizationId,
          accountId,
          addressId: address?.id ?? "",
          contactId,
          label: companyName || person || formattedAddress.split(",")[0]?.trim() || (isPickup ? "Pickup" : "Drop-off"),
          kind: CrmPlaceKind.CUSTOM,
          defaultStopType: isPickup ? CrmStopType.PICKUP : CrmStopType.DROPOFF,
          accessNotes: contact.details.trim(),
        }),
      });
      return {
        crmAccountId: accountId,
        crmAccountDisplayName: account.displayName,
        ...(contactId && { crmContactId: contactId }),
        ...(saved && { crmPlaceId: saved.id, crmPlaceLabel: saved.label }),
        ...(address && { crmAddressId: address.id }),
      };
    } finally {
      // What was added before a failure stays.
      await reload();
    }
  };
}
