/*
 * Builds the whole sample world by running the seeders one after another on a shared SeedWorld of
 * store, accounts, clock and random source. The order is part of the result: later seeders such as
 * seedPackageScans and seedReports read orders that earlier steps have stored. The size sets the
 * counts, while the list of steps is the same for both.
 */
import type { AuthTables } from "../auth/auth-tables";
import type { Store } from "../store/store";
import { seedTmsContracts } from "../tms/seed-contracts";
import { seedAdmission } from "./admission";
import { seedBannerProgramme } from "./banner-programme";
import { seedBookingPages } from "./booking-pages";
import { seedCannedReplies } from "./canned-replies";
import { seedChats } from "./chats";
import { seedCompanyKnowledge } from "./company-knowledge";
import { seedCustomers } from "./customers";
import { seedDriverJoinRequests } from "./driver-join-requests";
import { seedEnergyReports } from "./energy-reports";
import { seedFacilities } from "./facilities";
import { seedFeedback } from "./feedback";
import { seedFleets } from "./fleet";
import { seedIndependentDriver } from "./independent-driver";
import { manySites } from "./many-sites";
import { seedMemberships } from "./memberships";
import { seedMoney } from "./money";
import type { SeedWorld } from "./order-builder";
import { seedOrderLinks } from "./order-links";
import { seedOrders } from "./orders";
import { seedPackageScans } from "./package-scans";
import { createRandom } from "./random";
import { seedReferrals } from "./referrals";
import { seedReports } from "./reports";
import { seedTenders } from "./tenders";
import { seedTours } from "./tours";
import { seedVehicleTypes } from "./vehicle-types";

/** "usual" for daily work, "large" for measuring: the largest fleets that the dashboard is for. */
export type SeedSize = "usual" | "large";

/** What the larger fleet has. Its people are in the accounts. */
const COUNTS = {
  usual: { vehicles: 25, furtherCustomers: 0, orders: 400, openOrders: 0, chats: 0 },
  large: { vehicles: 400, furtherCustomers: 5_000, orders: 12_000, openOrders: 2_000, chats: 1_500 },
} satisfies Record<SeedSize, Record<string, number>>;

/** Fills the store with a transport company's days, counted from today. The same at every start of one day. */
export function seedStore(store: Store, accounts: AuthTables, now: Date, size: SeedSize): void {
  // The fixed seed makes each start draw the same numbers. Since the generator is shared, one more
  // draw in an early seeder shifts what all later draws return.
  const world: SeedWorld = { store, accounts, now, random: createRandom(20_260) };
  const counts = COUNTS[size];
  // Made once and handed to both seedOrders and seedCustomers, so that they speak of the same
  // sites. The usual size asks for 0 of them.
  const furtherSites = manySites(counts.furtherCustomers);
  seedVehicleTypes(store);
  // Drivers come from the member table, which must be filled by now; otherwise the list is empty.
  // Members of the fleet with another role are left out.
  const driverIds = accounts.member
    .filter(({ organizationId, role }) => organizationId === "org-rheinland" && role === "driver")
    .map(({ userId }) => String(userId));
  seedFleets(store, now, world.random, driverIds, counts.vehicles);
  seedTours(world, driverIds);
  seedOrders(world, driverIds, { total: counts.orders, open: counts.openOrders, furtherSites });
  seedCustomers(world, furtherSites);
  seedBookingPages(world);
  seedCompanyKnowledge(world, driverIds);
  seedFacilities(world);
  seedMoney(world, size);
  seedIndependentDriver(world);
  seedChats(world, counts.chats);
  seedCannedReplies(world);
  seedFeedback(world);
  // Picks completed orders by their position in the list, so a change to the number or order of
  // seeded orders moves the scans to other ones.
  seedPackageScans(world);
  seedOrderLinks(world);
  seedMemberships(world);
  seedDriverJoinRequests(world);
  seedTenders(world);
  seedAdmission(world);
  seedTmsContracts(world);
  // Adds to orders that are already stored, and takes the arrival times from their route progress.
  seedReports(world);
  seedReferrals(world);
  seedBannerProgramme(world);
  seedEnergyReports(world);
}
