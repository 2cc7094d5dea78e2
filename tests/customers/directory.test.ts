/*
 * Tests the customer directory of a fleet: creating a partner with a place, correcting an address,
 * blocking a customer, and inviting one and taking it back. The first test is one long path in
 * which later steps build on what earlier ones saved. The second fills the store with more records
 * than one page holds and searches for those at the end.
 */
import { create } from "@bufbuild/protobuf";
import { Code } from "@connectrpc/connect";
import { expect, it } from "vitest";
import { rpcFault } from "#platform";
import { CrmAccountSchema, CrmContactSchema, CrmRecordStatus } from "#sdk/gen/crm/v1/crm_pb";
import { FleetCustomerLinkState } from "#sdk/gen/orders/v1/order_pb";
import { openDashboard, press } from "../support";

it("keeps a partner with its people and places, and who may book the fleet", async () => {
  const { page, platform } = await openDashboard({
    signedInAs: "renate.fuchs@trovela.example",
    path: "/en/fleet/customers",
  });
  const { store } = platform;

  await press(page, "New business partner");
  await page.getByLabel("Business partner name").fill("Kaffee Kranz");
  const taken = ["CRM_ORDER_EMAIL_SENDER_TAKEN", { sender: "@kranz.example" }] as const;
  // The first attempt to save is refused with the sender that is already taken. The form must show
  // that sender, keep the typed name and succeed at the second press.
  platform.faults.add(rpcFault("/crm.v1.CrmService/CreateAccount", Code.AlreadyExists, ...taken));
  await press(page, "Save and add place");
  await page.getByText("@kranz.example already belongs to another business partner.").waitFor();
  await press(page, "Save and add place");
  await page.getByLabel("Name of the place").fill("Rösterei");
  await press(page, "Enter address manually");
  await page.getByLabel("Street and number").fill("Hafenstraße 4");
  await page.getByLabel("City").fill("Köln");
  await press(page, "Save");
  // The form goes away once the place is saved, so the store is not read before that.
  await page.getByLabel("Name of the place").waitFor({ state: "detached" });
  const account = store.crmAccounts.list("org-rheinland").find(({ displayName }) => displayName === "Kaffee Kranz");
  const place = store.crmPlaces.list("org-rheinland").find(({ label }) => label === "Rösterei");
  // The partner and the place are saved in separate steps, and this checks that the second belongs
  // to the first.
  expect(place?.accountId).toBe(account?.id);
  expect(store.crmAddresses.get(place?.addressId ?? "")?.formattedAddress).toBe("Hafenstraße 4, Köln");

  await page.getByRole("tab", { name: "Places" }).click();
  await page.getByRole("cell", { name: "Hafenstraße 4" }).click();
  // Only the country changes, while street and city stay. The position that belonged to the old
  // address must be dropped, which the latitude of 0 shows.
  await page.getByRole("combobox", { name: "Country" }).click();
  await page.getByRole("option", { name: "Austria" }).click();
  await press(page, "Save");
  await page.getByLabel("Name of the place").waitFor({ state: "detached" });
  // It no longer lies where the street of that name in Cologne does.
  expect(store.crmAddresses.get(place?.addressId ?? "")).toMatchObject({ country: "AT", latitude: 0 });

  await page.getByRole("tab", { name: "Business partners" }).click();
  await page.getByRole("searchbox", { name: "Search CRM" }).fill("bergmann");
  // Waits until the search has taken the other partner off the list, as the press on Block could
  // otherwise meet the wrong row.
  await page.getByRole("row", { name: /Kaffee Kranz/ }).waitFor({ state: "detached" });
  await press(page, "Block");
  // The button changes its name when the block is in effect, and only then does the store get
  // read.
  await page.getByRole("button", { name: "Unblock" }).waitFor();
  expect(store.fleetCustomerLinks.get("link-bergmann-rheinland")?.state).toBe(FleetCustomerLinkState.BLOCKED);

  await press(page, "Invite customer");
  await page.getByLabel("Customer email").fill("versand@kranz.example");
  await press(page, "Send invitation");
  await press(page, "Pending invites (1)");
  await press(page, "Revoke invite");
  await page.getByText("No pending invites.").waitFor();
});

it("finds who stands behind the first page of the directory", async () => {
  const organizationId = "org-rheinland";
  const { page } = await openDashboard({
    signedInAs: "renate.fuchs@trovela.example",
    path: "/en/fleet/customers",
    // Adds 250 accounts and as many contacts to the store. Account and contact of one number share
    // their id, so Mensch 249 belongs to Kunde 249.
    prepare({ store }) {
      const known = { organizationId, status: CrmRecordStatus.ACTIVE };
      for (let index = 0; index < 250; index++) {
        const id = `many-${index}`;
        const account = create(CrmAccountSchema, { ...known, id, displayName: `Kunde ${index}` });
        const contact = create(CrmContactSchema, { ...known, id, accountId: id, name: `Mensch ${index}` });
        store.crmAccounts.put(id, account, organizationId);
        store.crmContacts.put(id, contact, organizationId);
      }
    },
  });
  const search = page.getByRole("searchbox", { name: "Search CRM" });
  // The last record of the series, typed in lower case: the search must reach beyond the rows that
  // are loaded first and must ignore case.
  await search.fill("kunde 249");
  await page.getByRole("row", { name: /Kunde 249/ }).waitFor();
  // The search text stays when the tab changes. The contact's own name does not contain it, so it
  // has to be found through the name of its account.
  await page.getByRole("tab", { name: "Contacts" }).click();
  await page.getByRole("row", { name: /Mensch 249.*Kunde 249/ }).waitFor();
  // Now the other way round, by the contact's own name.
  await search.fill("mensch 248");
  await page.getByRole("row", { name: /Mensch 248.*Kunde 248/ }).waitFor();
  await search.fill("nobody");
  await page.getByText("No match").waitFor();
});
