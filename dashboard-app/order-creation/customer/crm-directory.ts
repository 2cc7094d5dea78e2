import { create, type MessageInitShape } from "@bufbuild/protobuf";
import { createClient } from "@connectrpc/connect";
import { createConnectQueryKey, useQuery } from "@connectrpc/connect-query";
import { keepPreviousData, useQueryClient } from "@tanstack/react-query";
import { useRef } from "react";
import { findCrmAccount, useFleetCrmMutations } from "#app/fleet/partners";
import { type CarrierRef, connectedPartnerCarrier } from "#app/orders/carriers";
import { crmTransport as transport, useDebouncedValue } from "#app/runtime";
import { unlessSilent } from "#app/runtime/changes";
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
  const parties = useQuery(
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
  const isSearching = query !== typed.trim() || parties.isPending || parties.isPlaceholderData;
  return { parties, isSearching };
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

/** The organization on the platform of a business partner who is connected with his own. */
export async function readPartnerCarrier(organizationId: string, accountId: string): Promise<CarrierRef | null> {
  const { account } = await crm.getAccount({ organizationId, accountId });
  return account ? connectedPartnerCarrier(account) : null;
}

type KnownAccount = { id: string; displayName: string };

export type NewCrmParty = {
  name: string;
  type: CrmAccountType;
  contact: Required<ContactSnapshot> & { role?: string };
  /** The business partner who is there already, and gets one more contact. */
  account?: KnownAccount | undefined;
};

/**
 * Adds records to the directory. When one of several fails, the next attempt adds the others no second time.
 */
function useDirectoryAdditions(organizationId: string) {
  const { createAccount, createContact, createAddress, createPlace } = useFleetCrmMutations();
  const added = useRef(new Map<string, unknown>());

  async function once<Sent, Added>(sent: Sent, add: (sent: Sent) => Promise<Added | undefined>): Promise<Added> {
    const key = JSON.stringify(sent);
    const record = (added.current.get(key) as Added | undefined) ?? (await add(sent));
    if (!record) throw new Error("The directory has added nothing");
    added.current.set(key, record);
    return record;
  }

  return {
    addAccount: (displayName: string, type: CrmAccountType) =>
      once(
        create(CrmAccountSchema, { organizationId, displayName, type }),
        async (account) => (await createAccount.mutateAsync({ organizationId, account })).account,
      ),
    addContact: (contact: MessageInitShape<typeof CrmContactSchema>) =>
      once(
        create(CrmContactSchema, { ...contact, organizationId }),
        async (record) => (await createContact.mutateAsync({ organizationId, contact: record })).contact,
      ),
    addAddress: (address: MessageInitShape<typeof CrmAddressSchema>) =>
      once(
        create(CrmAddressSchema, { ...address, organizationId }),
        async (record) => (await createAddress.mutateAsync({ organizationId, address: record })).address,
      ),
    addPlace: (place: MessageInitShape<typeof CrmPlaceSchema>) =>
      once(
        create(CrmPlaceSchema, { ...place, organizationId }),
        async (record) => (await createPlace.mutateAsync({ organizationId, place: record })).place,
      ),
  };
}

/** Reads the directory anew wherever it shows, also after a failure: what was added before stays. */
function useDirectoryReload() {
  const queryClient = useQueryClient();
  const queryKey = createConnectQueryKey({ schema: CrmService, transport, cardinality: undefined });
  return async <Added>(add: () => Promise<Added>): Promise<Added> => {
    let failure: unknown;
    try {
      return await add();
    } catch (error) {
      failure = error;
      throw error;
    } finally {
      await unlessSilent(failure, queryClient.invalidateQueries({ queryKey }));
    }
  };
}

/** Adds a business partner and, where one is named, the person to ask there. */
export function useCreateCrmParty(organizationId: string) {
  const reloadAfter = useDirectoryReload();
  const { addAccount, addContact } = useDirectoryAdditions(organizationId);

  return async ({ name, type, contact, account: known }: NewCrmParty): Promise<CrmPartyHit> => {
    const displayName = name.trim();
    const [person, phone, email] = [contact.name.trim(), contact.phone.trim(), contact.email.trim()];
    return reloadAfter(async () => {
      const account = known ?? (await addAccount(displayName, type));
      if (person || phone || email) {
        const added = await addContact({
          accountId: account.id,
          name: person || displayName,
          phone,
          email,
          role: contact.role?.trim() ?? "",
          isPrimary: known === undefined,
        });
        if (known) return { kind: "contact", id: added.id, title: added.name, subtitle: known.displayName };
      }
      return { kind: "account", id: account.id, title: account.displayName, subtitle: "" };
    });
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
  const reloadAfter = useDirectoryReload();
  const { addAccount, addContact, addAddress, addPlace } = useDirectoryAdditions(organizationId);

  /** The customer of that name; a new one when nobody has it. */
  async function accountOf(company: string, person: string): Promise<KnownAccount> {
    const name = company.toLowerCase();
    const isIt = ({ displayName }: CrmAccount) => displayName.trim().toLowerCase() === name;
    const known = name && (await findCrmAccount(organizationId, company, isIt));
    return known || addAccount(company || person, company ? CrmAccountType.COMPANY : CrmAccountType.INDIVIDUAL);
  }

  return async ({ crm: records, company, contact, place, isPickup }: StopToSave): Promise<StopCrmContext> => {
    const [companyName, person] = [company.trim(), contact.name.trim()];
    return reloadAfter(async () => {
      const account = records.crmAccountId
        ? { id: records.crmAccountId, displayName: records.crmAccountDisplayName ?? "" }
        : await accountOf(companyName, person);
      const accountId = account.id;
      const formattedAddress = place.address.trim();
      const address = await addAddress({
        formattedAddress,
        latitude: place.latitude ?? 0,
        longitude: place.longitude ?? 0,
        googlePlaceId: place.googlePlaceId ?? "",
        validationStatus: AddressValidationStatus.UNVALIDATED,
      });
      const [phone, email] = [contact.phone.trim(), contact.email?.trim() ?? ""];
      const contactId = person ? (await addContact({ accountId, name: person, phone, email })).id : "";
      const saved = await addPlace({
        accountId,
        addressId: address.id,
        contactId,
        label: companyName || person || formattedAddress.split(",")[0]?.trim() || (isPickup ? "Pickup" : "Drop-off"),
        kind: CrmPlaceKind.CUSTOM,
        defaultStopType: isPickup ? CrmStopType.PICKUP : CrmStopType.DROPOFF,
        accessNotes: contact.details.trim(),
      });
      return {
        crmAccountId: accountId,
        crmAccountDisplayName: account.displayName,
        ...(contactId && { crmContactId: contactId }),
        crmPlaceId: saved.id,
        crmPlaceLabel: saved.label,
        crmAddressId: address.id,
      };
    });
  };
}
