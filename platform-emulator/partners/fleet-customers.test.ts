/*
 * Runs a started platform through its service clients to check that a linked business sees the
 * fleet's current booking terms, and that its link follows the fleet's place among its favourites.
 * The steps build on one another, since the later ones need the link made first.
 */
import { createClient } from "@connectrpc/connect";
import { expect, it } from "vitest";
import { FleetCustomerService, TransportCompanyService } from "#sdk/gen/orders/v1/order_pb";
import { startPlatform } from "../platform";
import { transportFor } from "../testing/sign-in";

it("lets a new customer book on the terms that the fleet has for direct orders, also when these change", async () => {
  const platform = await startPlatform();
  try {
    const transport = await transportFor(platform, "karsten.bergmann@trovela.example");
    const customer = createClient(FleetCustomerService, transport);
    const { link } = await customer.linkFleetCustomerFromBookingPage({ slug: "lahn-kurier" });
    expect(link).toMatchObject({ bookingSettingsConfigured: true, bookingQuoteMode: "binding" });
    // The last entry of the list is taken, so notices that were there before do not matter.
    const [notice] = platform.store.notifications.list("user-holger").slice(-1);
    expect(notice?.kind).toBe("fleet.customer_connected");
    const page = platform.store.bookingPages.get("org-lahn");
    // The page is changed directly in the store, without touching the link, so the next listing
    // must work the terms out afresh: "binding" becomes "off".
    if (page) page.allowVehicleSelection = false;
    const { links } = await customer.listMyLinkedFleets({});
    expect(links.find(({ id }) => id === link?.id)?.bookingQuoteMode).toBe("off");

    // A favourite goes with the connection, and brings it back.
    const favorites = createClient(TransportCompanyService, transport);
    const fleetIds = async () =>
      (await customer.listMyLinkedFleets({})).links.map(({ fleetOrganizationId }) => fleetOrganizationId);
    const lahn = { transportOrganizationId: "org-lahn" };
    await favorites.removeFavoriteTransportCompany(lahn);
    expect(await fleetIds()).not.toContain("org-lahn");
    const { favorite } = await favorites.addFavoriteTransportCompany(lahn);
    expect(favorite?.directRequestsEnabled).toBe(true);
    // The same link id is expected again, not merely some link to the same fleet.
    expect((await customer.listMyLinkedFleets({})).links.map(({ id }) => id)).toContain(link?.id);
  } finally {
    await platform.stop();
  }
});
