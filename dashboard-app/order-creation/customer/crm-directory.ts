import { create } from "@bufbuild/protobuf";
import { createClient } from "@connectrpc/connect";
import { createConnectQueryKey, useMutation, useQuery } from "@connectrpc/connect-query";
import { keepPreviousData, useQueryClient } from "@tanstack/react-query";
import { crmTransport as transport, useDebouncedValue } from "#app/runtime";
import {
  CrmAccountSchema,
  type CrmAccountType,
  CrmContactSchema,
  type CrmOrderPrefill,
  CrmService,
  type SearchCrmResponse,
} from "#sdk/gen/crm/v1/crm_pb";
import type { ContactSnapshot } from "../rules/order-stop";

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

/** Everything that an order takes over from a business partner: whom to ask there, and how. */
export async function resolveCrmParty(
  organizationId: string,
  { kind, id }: CrmPartyHit,
): Promise<CrmOrderPrefill | undefined> {
  const { prefill } = await crm.resolveOrderPrefill({ organizationId, resourceType: kind, resourceId: id });
  return prefill;
}

export type NewCrmParty = { name: string; type: CrmAccountType; contact: Required<ContactSnapshot> };

/** Adds a business partner and, where one is named, the person to ask there. */
export function useCreateCrmParty(organizationId: string) {
  const queryClient = useQueryClient();
  const invalidate = () => {
    const queryKey = createConnectQueryKey({ schema: CrmService, transport, cardinality: undefined });
    return queryClient.invalidateQueries({ queryKey });
  };
  const options = { transport, onSuccess: invalidate, meta: { silent: true } };
  const { mutateAsync: createAccount } = useMutation(CrmService.method.createAccount, options);
  const { mutateAsync: createContact } = useMutation(CrmService.method.createContact, options);

  return async ({ name, type, contact }: NewCrmParty): Promise<CrmPartyHit> => {
    const displayName = name.trim();
    const { account } = await createAccount({
      organizationId,
      account: create(CrmAccountSchema, { organizationId, displayName, type }),
    });
    if (!account?.id) throw new Error("Could not create CRM account");
    const [person, phone, email] = [contact.name.trim(), contact.phone.trim(), contact.email.trim()];
    if (person || phone || email) {
      const record = {
        organizationId,
        accountId: account.id,
        name: person || displayName,
        phone,
        email,
        isPrimary: true,
      };
      await createContact({ organizationId, contact: create(CrmContactSchema, record) });
    }
    return { kind: "account", id: account.id, title: account.displayName, subtitle: "" };
  };
}
