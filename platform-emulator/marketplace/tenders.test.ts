/*
 * Runs two carriers through the same counter-offer on a started platform and checks that one wins
 * the lot and the other hears of the loss. It covers both sides together: agreements that hold or
 * lapse when bids are sent again, and the shipper's delayed award.
 */
import { createClient } from "@connectrpc/connect";
import { expect, it, vi } from "vitest";
import { TenderBidStatus, TenderInvitationService, TenderStatus } from "#sdk/gen/orders/v1/tender_pb";
import { startPlatform } from "../platform";
import { transportFor } from "../testing/sign-in";

it("gives a lot to one carrier, and tells who has lost it", async () => {
  const platform = await startPlatform();
  try {
    const [sabine, emre] = await Promise.all(
      ["sabine.kessler", "emre.yildiz"].map(async (name) =>
        createClient(TenderInvitationService, await transportFor(platform, `${name}@trovela.example`)),
      ),
    );
    const answer = { tenderId: "tender-furniture", counterOfferId: "tender-furniture-counter" };
    // Set before the first acceptance, which starts the award timer. Faking just `setTimeout`
    // leaves other timers and promises running for the requests.
    vi.useFakeTimers({ toFake: ["setTimeout"] });
    const [agreed] = (await sabine?.acceptTenderCounterOffer(answer))?.invitation?.ownBids ?? [];
    // An agreed price stays agreed when the same offer is sent again, but not with other terms.
    const { lotId = "", amountCents = 0n, vehiclesOffered = 0, validUntil } = agreed ?? {};
    const bid = { lotId, amountCents, vehiclesOffered, ...(validUntil && { validUntil }) };
    await sabine?.submitTenderBids({ tenderId: answer.tenderId, bids: [bid] });
    const other = await emre?.acceptTenderCounterOffer(answer);
    expect(other?.invitation?.ownBids).toMatchObject([{ acceptedCounterOfferId: answer.counterOfferId }]);
    const changed = await emre?.submitTenderBids({ tenderId: answer.tenderId, bids: [{ ...bid, vehiclesOffered: 2 }] });
    expect(changed?.invitation?.ownBids).toMatchObject([{ acceptedCounterOfferId: "" }]);
    // 30 s passes the shipper's 20 s of thinking for both acceptances. The second award finds no
    // bid with its agreement and does nothing.
    vi.advanceTimersByTime(30_000);
    vi.useRealTimers();

    expect((await sabine?.getTenderInvitation(answer))?.invitation?.awardedLotIds).toEqual(["move"]);
    const lost = (await emre?.getTenderInvitation(answer))?.invitation;
    expect(lost).toMatchObject({ status: TenderStatus.DECIDED, ownBids: [{ status: TenderBidStatus.NOT_AWARDED }] });
    const notices = platform.store.notifications.list("user-emre");
    expect(notices.at(-1)).toMatchObject({ kind: "tender.declined", data: { recipientKind: "driver" } });
    // His offer was accepted before, so it is no longer open to an answer.
    await expect(emre?.acceptTenderCounterOffer(answer)).rejects.toThrow("no longer takes this answer");
  } finally {
    // Restores the real timers when a check above has failed midway.
    vi.useRealTimers();
    await platform.stop();
  }
});
