/*
 * Passes the search's create value to the account type page as its type. The route itself requires
 * no session.
 */
import { createFileRoute } from "@tanstack/react-router";
import { AccountTypePage } from "#app/onboarding";
import { accountCreationSearch, useSearchValues } from "../search";

export const Route = createFileRoute("/$locale/account-type")({ component: AccountType });

function AccountType() {
  return <AccountTypePage type={useSearchValues(accountCreationSearch).create} />;
}
