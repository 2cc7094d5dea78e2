/*
 * Keeps connected accounts and pending sign-ins as entries in the backend's `store.values`, so the
 * page and the routes, which each call `connectorAccounts`, work on the same state. A sign-in
 * starts with `beginSignIn`, which returns a random state; `signInOf` finds it by that state, and
 * `endSignIn` uses it up and, if it was allowed, writes the connection. The key of a connection
 * consists of organization and provider, so an organization holds at most one account per
 * provider.
 */
import { randomUUID } from "node:crypto";
import type { Backend } from "../backend";

export const CONNECTOR_PROVIDERS = ["microsoft", "google"] as const;
export type ConnectorProvider = (typeof CONNECTOR_PROVIDERS)[number];

/**
 * Undefined and unknown names both give false, so a raw path parameter can be passed in and is
 * narrowed when the result is true.
 */
export const isConnectorProvider = (name: string | undefined): name is ConnectorProvider =>
  CONNECTOR_PROVIDERS.some((provider) => provider === name);

const reading = { mailRead: true, calendarRead: true };
const writing = { mailDraft: true, mailSend: true, calendarWrite: true };

/** What the assistant may do with an account of a provider. */
export const CONNECTOR_OFFERS = {
  microsoft: { ...reading, ...writing },
  google: { ...reading, mailDraft: false, mailSend: false, calendarWrite: false },
};

type Connection = {
  id: string;
  accountEmail: string;
  accountName: string;
  capabilities: (typeof CONNECTOR_OFFERS)[ConnectorProvider];
  /** Set this to "reauth_required" to have the provider ask for a new sign-in. */
  status: "active" | "reauth_required";
  createdAt: string;
  connectedAt: string;
  lastUsedAt: string | null;
};

export type ConnectorSignIn = { organizationId: string; userId: string; provider: ConnectorProvider; language: string };

/** The mail and calendar accounts that the organizations have connected, and the sign-ins under way. */
export function connectorAccounts({ store, accounts, clock }: Pick<Backend, "store" | "accounts" | "clock">) {
  const accountKey = (organizationId: string, provider: ConnectorProvider) =>
    `assistant-connector/${organizationId}/${provider}`;
  const signInKey = (state: string) => `assistant-connector-sign-in/${state}`;
  const connectionOf = (organizationId: string, provider: ConnectorProvider) =>
    store.values.get(accountKey(organizationId, provider)) as Connection | undefined;

  return {
    connectionOf,
    disconnect: (organizationId: string, provider: ConnectorProvider) =>
      store.values.delete(accountKey(organizationId, provider)),
    beginSignIn(signIn: ConnectorSignIn): string {
      const state = randomUUID();
      store.values.set(signInKey(state), signIn);
      return state;
    },
    signInOf: (state: string) => store.values.get(signInKey(state)) as ConnectorSignIn | undefined,
    /** Each sign-in ends once. */
    endSignIn(state: string, isAllowed: boolean): void {
      const signIn = store.values.get(signInKey(state)) as ConnectorSignIn | undefined;
      // Deleted before the outcome is looked at: a declined sign-in is used up too, and a second
      // end with the same state finds nothing and returns.
      store.values.delete(signInKey(state));
      if (!signIn || !isAllowed) return;
      const { organizationId, userId, provider } = signIn;
      // The account takes the email and name of the platform user who began the sign-in; if that
      // user isn't found, both become empty strings.
      const user = accounts.user.find(({ id }) => id === userId);
      const now = clock.now().toISOString();
      // An earlier connection hands on its id, creation time and last use. One created on Monday
      // and signed in again on Friday keeps Monday as `createdAt`, gets Friday as `connectedAt`
      // and is active again.
      const held = connectionOf(organizationId, provider);
      const connection: Connection = {
        id: held?.id ?? randomUUID(),
        accountEmail: String(user?.email ?? ""),
        accountName: String(user?.name ?? ""),
        capabilities: CONNECTOR_OFFERS[provider],
        status: "active",
        createdAt: held?.createdAt ?? now,
        connectedAt: now,
        lastUsedAt: held?.lastUsedAt ?? null,
      };
      store.values.set(accountKey(organizationId, provider), connection);
    },
  };
}
