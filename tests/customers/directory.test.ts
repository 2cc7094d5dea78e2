import { Code } from "@connectrpc/connect";
import { afterEach, expect, it } from "vitest";
import { rpcFault } from "#platform";
import { FleetCustomerLinkState } from "#sdk/gen/orders/v1/order_pb";
import { type OpenDashboard, openDashboard } from "../support/open-dashboard";

let dashboard: OpenDashboard | undefined;

afterEach(async () => {
  await dashboard?.close();
  dashboard = undefined;
});

it("keeps a partner with its people and places, and who may book the fleet", async () => {
  dashboard = await openDashboard({ signedInAs: "renate.fuchs@trovela.example" });
  const { page, platform } = dashboard;
  const { store } = platform;
  const press = (name: string) => page.getByRole("button", { name, exact: true }).press("Enter");
  await page.locator('header a[href$="/orders"]').waitFor();
  await page.evaluate(() => history.pushState(null, "", "/en/fleet/customers"));

  await press("New business partner");
  await page.getByLabel("Business partner name").fill("Kaffee Kranz");
  const taken = ["CRM_ORDER_EMAIL_SENDER_TAKEN", { sender: "@kranz.example" }] as const;
  platform.faults.add(rpcFault("/crm.v1.CrmService/CreateAccount", Code.AlreadyExists, ...taken));
  await press("Save and add place");
  await page.getByText("@kranz.example already belongs to another business partner.").waitFor();
  await press("Save and add place");
  await page.getByLabel("Name of the place").fill("Rösterei");
  await press("Enter address manually");
  await page.getByLabel("Street and number").fill("Hafenstraße 4");
  await page.getByLabel("City").fill("Köln");
  await press("Save");
  await page.getByLabel("Name of the place").waitFor({ state: "detached" });
  const account = store.crmAccounts.list("org-rheinland").find(({ displayName }) => displayName === "Kaffee Kranz");
  const place = store.crmPlaces.list("org-rheinland").find(({ label }) => label === "Rösterei");
  expect(place?.accountId).toBe(account?.id);
  expect(store.crmAddresses.get(place?.addressId ?? "")?.formattedAddress).toBe("Hafenstraße 4, Köln");

  await page.getByRole("searchbox", { name: "Search CRM" }).fill("bergmann");
  await page.getByRole("row", { name: /Kaffee Kranz/ }).waitFor({ state: "detached" });
  await press("Block");
  await page.getByRole("button", { name: "Unblock" }).waitFor();
  expect(store.fleetCustomerLinks.get("link-bergmann-rheinland")?.state).toBe(FleetCustomerLinkState.BLOCKED);

  await press("Invite customer");
  await page.getByLabel("Customer email").fill("versand@kranz.example");
  await press("Send invitation");
  await press("Pending invites (1)");
  await press("Revoke invite");
  await page.getByText("No pending invites.").waitFor();
});
