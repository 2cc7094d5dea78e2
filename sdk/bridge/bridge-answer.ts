/** How the host answers a request of the bridge script: a result, or the message that rejects the page's promise. */
export type BridgeAnswer = { ok: true; value: unknown } | { ok: false; message: string };
