/*
 * Checks how requireWorkspaceSession ends when the session names no organization: with a redirect
 * if the next question finds none, or with the failure itself if that question fails. A small
 * lookup function stands in for the cache and the platform.
 */
import { expect, it } from "vitest";
import { routeBootstrapKeys } from "#app/runtime";
import type { GuardInput } from "./guard-input";
import { requireWorkspaceSession } from "./workspace-session";

const failure = new Error("no line");

it.each([
  [
    "leads to the choice of accounts where no workspace is open",
    null,
    { options: { href: expect.stringContaining("/en/account-select") } },
  ],
  ["fails, to be asked again, where nobody can say which one is open", failure, failure],
])("%s", async (_case, active, expected) => {
  const lookup = async ({ queryKey }: { queryKey: unknown }) => {
    // Compares by identity, so the guard must pass this very key object. Any other question gets
    // the outcome of the case.
    if (queryKey === routeBootstrapKeys.session) return { user: { id: "u1" }, organizationId: null };
    if (active) throw active;
    return null;
  };
  const input = { lookup, locale: "en", href: "/en/fleet/orders" } as unknown as GuardInput;
  await expect(requireWorkspaceSession(input)).rejects.toMatchObject(expected);
});
