/*
 * Files a few ready-made German answers for one fleet's dispatchers, each under an id made from
 * its title.
 */
import { create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { CannedReplySchema } from "#sdk/gen/communications/v1/canned_replies_pb";
import type { SeedWorld } from "./order-builder";
import { idOfName } from "./sites";

/**
 * The keys are the titles. Since the id depends on the title, renaming a reply gives it another
 * identity, and being object keys the titles cannot repeat.
 */
const REPLIES = {
  Ankunftszeit:
    "Ihre Sendung ist unterwegs. Die voraussichtliche Ankunft sehen Sie jederzeit über Ihren Tracking-Link.",
  Zustellnachweis: "Den Zustellnachweis senden wir Ihnen, sobald der Fahrer die Zustellung abgeschlossen hat.",
  "Anruf vorher": "Unser Fahrer ruft Sie etwa 30 Minuten vor der Ankunft an.",
};

/** What the fleet's dispatchers answer every day. */
export function seedCannedReplies({ store, now }: SeedWorld): void {
  for (const [title, text] of Object.entries(REPLIES)) {
    const id = idOfName("canned-reply", title);
    const reply = create(CannedReplySchema, { id, title, text, locale: "de", updatedAt: timestampFromDate(now) });
    store.cannedReplies.put(id, reply, "org-rheinland");
  }
}
