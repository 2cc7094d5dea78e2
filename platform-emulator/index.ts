export { reportAllDrivers, startDriverApps } from "./dispatch/driver-apps";
export type { Fault } from "./faults";
export { type Platform, type PlatformOptions, startPlatform } from "./platform";
export { rpcFault } from "./rpc/rpc-fault";
export { SEED_PASSWORD, SEED_PEOPLE, seedEmail } from "./seed/accounts";
export { openGateway } from "./testing/gateway";
export { restFor } from "./testing/rest";
export { followSignInPage, serviceToken, signInOnDesktop, transportFor } from "./testing/sign-in";
