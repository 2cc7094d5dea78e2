export type { Fault } from "./faults";
export { type Platform, type PlatformOptions, startPlatform } from "./platform";
export { SEED_ORGANIZATIONS, SEED_PASSWORD, SEED_PEOPLE, seedEmail } from "./seed/accounts";
