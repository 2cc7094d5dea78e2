export type { Fault } from "./faults";
export { type Platform, type PlatformOptions, startPlatform } from "./platform";
export { rpcFault } from "./rpc/rpc-fault";
export { SEED_ORGANIZATIONS, SEED_PASSWORD, SEED_PEOPLE, seedEmail } from "./seed/accounts";
export { serviceToken, signInOnDesktop, transportFor } from "./testing/sign-in";
