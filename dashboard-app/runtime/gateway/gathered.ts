import { describeGatewayError, gatewayLog } from "./gateway-log";

/**
 * Reads something anew, one time after the other: what changes meanwhile leads to one more reload. A busy topic could otherwise
 * break off every reload with the next.
 */
export function gathered(reload: () => unknown): () => Promise<void> {
  let isReloading = false;
  let hasChangedAgain = false;
  return async () => {
    hasChangedAgain = true;
    if (isReloading) return;
    isReloading = true;
    while (hasChangedAgain) {
      hasChangedAgain = false;
      try {
        await reload();
      } catch (error) {
        gatewayLog("warn", "feed invalidation failed", describeGatewayError(error));
      }
    }
    isReloading = false;
  };
}
