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

/** "usual" for daily work, "large" for measuring: 10,000 orders and 300 drivers. */
export type SeedSize = "usual" | "large";

const ORDER_COUNTS: Record<SeedSize, number> = { usual: 400, large: 10_000 };

/** Fills the store with a transport company's days, counted from today. The same at every start of one day. */
export function seedStore(store: Store, accounts: AuthTables, now: Date, size: SeedSize): void {
  const world: SeedWorld = { store, accounts, now, random: createRandom(20_260) };
  seedVehicleTypes(store);
  const driverIds = accounts.member
    .filter(({ organizationId, role }) => organizationId === "org-rheinland" && role === "driver")
    .map(({ userId }) => String(userId));
  seedFleets(store, now, world.random, driverIds);
  seedTours(world, driverIds);
  seedOrders(world, driverIds, ORDER_COUNTS[size]);
  seedCustomers(world);
  seedBookingPages(world);
  seedCompanyKnowledge(world, driverIds);
  seedFacilities(world);
  seedMoney(world);
  seedIndependentDriver(world);
  seedChats(world);
  seedCannedReplies(world);
  seedFeedback(world);
  seedPackageScans(world);
  seedOrderLinks(world);
  seedMemberships(world);
  seedDriverJoinRequests(world);
  seedTenders(world);
  seedAdmission(world);
  seedTmsContracts(world);
  seedReports(world);
  seedReferrals(world);
  seedBannerProgramme(world);
  seedEnergyReports(world);
}
