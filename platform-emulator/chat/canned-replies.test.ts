import { create } from "@bufbuild/protobuf";
import { Code, createClient } from "@connectrpc/connect";
import { afterAll, beforeAll, expect, it } from "vitest";
import { CannedReplySchema } from "#sdk/gen/communications/v1/canned_replies_pb";
import { MessagingService } from "#sdk/gen/communications/v1/chat_services_pb";
import { type Platform, startPlatform, transportFor } from "../index";

let platform: Platform;
beforeAll(async () => {
  platform = await startPlatform();
}, 30_000);
afterAll(() => platform.stop());

const clientOf = async (name: string) =>
  createClient(MessagingService, await transportFor(platform, `${name}@trovela.example`));

it("shares a fleet's replies, and lets nobody undo what a colleague has changed", async () => {
  const tobias = await clientOf("tobias.arndt");
  const renate = await clientOf("renate.fuchs");
  const marek = await clientOf("marek.nowak");
  const jana = await clientOf("jana.hoffmann");
  const text = "Der Fahrer steht am Tor.";
  const { reply = create(CannedReplySchema) } = await tobias.saveCannedReply({
    requestId: "r1",
    reply: { title: "Tor", text },
  });
  expect((await marek.listCannedReplies({})).replies).toContainEqual(expect.objectContaining({ text }));

  platform.clock.advance(1000);
  const changed = { ...reply, text: "Der Fahrer wartet am Tor." };
  await renate.saveCannedReply({ requestId: "r2", reply: changed });
  const stale = { code: Code.Aborted };
  const late = { ...reply, title: "Am Tor" };
  await expect(tobias.saveCannedReply({ requestId: "r3", reply: late })).rejects.toMatchObject(stale);
  await expect(tobias.deleteCannedReply({ requestId: "r4", id: reply.id })).rejects.toMatchObject(stale);
  const refused = { code: Code.PermissionDenied };
  await expect(marek.saveCannedReply({ requestId: "r5", reply: changed })).rejects.toMatchObject(refused);
  await expect(jana.listCannedReplies({})).rejects.toMatchObject(refused);
});
