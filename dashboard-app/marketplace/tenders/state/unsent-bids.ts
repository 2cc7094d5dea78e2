import { registerSessionDraftStore } from "#app/runtime";
import type { BidDraft } from "../rules/tender-bid";

/** What was typed, and the offer that it was typed over: a colleague may have sent another one since. */
export type UnsentBid = { found: BidDraft; typed: BidDraft };

/** Offers that were begun and not sent, so that whoever looks at another tender in between finds them again. */
export const unsentBids = new Map<string, UnsentBid>();

registerSessionDraftStore({ clear: () => unsentBids.clear() });
