import { registerSessionDraftStore } from "#app/runtime";
import type { BidDraft } from "../rules/tender-bid";

/** Offers that were begun and not sent, so that whoever looks at another tender in between finds them again. */
export const unsentBids = new Map<string, BidDraft>();

registerSessionDraftStore({ clear: () => unsentBids.clear() });
