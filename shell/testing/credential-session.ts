import type { CredentialSession } from "#shell/credentials";

/** A session that sends through Node and answers with these proxies; what is bound to it, it tells back. */
export function createTestSession(overrides: Partial<CredentialSession> = {}): CredentialSession {
  let proxies = "DIRECT";
  return {
    isPersistent: () => false,
    resolveProxy: async () => proxies,
    setProxy: async ({ proxyRules }) => {
      proxies = proxyRules ? proxyRules.replaceAll(",", ";").replaceAll("http://", "PROXY ") : "DIRECT";
    },
    closeAllConnections: async () => undefined,
    send: (request, signal) => fetch(request, { signal }),
    ...overrides,
  };
}
