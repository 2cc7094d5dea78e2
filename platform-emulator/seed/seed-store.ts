import type { AuthTables } from "../auth/auth-tables";
import type { Store } from "../store/store";
import { seedVehicleTypes } from "./vehicle-types";

/** "usual" for daily work, "large" for measuring: 10,000 orders and 300 drivers. */
export type SeedSize = "usual" | "large";

export function seedStore(store: Store, accounts: AuthTables, now: Date, size: SeedSize): void {
  seedVehicleTypes(store);
}
