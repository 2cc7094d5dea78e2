/*
 * Checks that the title of an order's chat names the person whom the viewer is looking for.
 */
import { create } from "@bufbuild/protobuf";
import { expect, it } from "vitest";
import { ConversationSchema, ConversationScope } from "#sdk/gen/communications/v1/conversations_pb";
import { ParticipantRole } from "#sdk/gen/communications/v1/participants_pb";
import type { ChatTranslator } from "./author-label";
import { workspaceViewer } from "./conversation-people";
import { conversationSummary } from "./conversation-summary";

/**
 * Two customers are listed on purpose: the first gives the title for the dispatcher and the
 * driver, and Jana must get the driver rather than the other customer.
 */
const chat = create(ConversationSchema, {
  scope: ConversationScope.ORDER,
  participants: [
    { actorKey: "user:jana", role: ParticipantRole.CUSTOMER, displayName: "Jana Hoffmann" },
    { actorKey: "user:miriam", role: ParticipantRole.CUSTOMER, displayName: "Miriam Vogt" },
    { actorKey: "user:emre", role: ParticipantRole.DRIVER, displayName: "Emre Yildiz" },
    { actorKey: "fleet:dispatch", role: ParticipantRole.DISPATCHER, displayName: "Disposition" },
  ],
});

// Each row holds the viewer's actor key and the expected title.
it.each([
  ["fleet:dispatch", "Jana Hoffmann"],
  ["user:emre", "Jana Hoffmann"],
  ["user:jana", "Emre Yildiz"],
])("names an order's chat for %s after %s", (currentActorKey, title) => {
  // Returns the key itself, so no translations are needed.
  const t = ((key: string) => key) as ChatTranslator;
  // Gives "customer" for Jana and "dashboard" for the other two, the driver included.
  const viewer = workspaceViewer(chat, [currentActorKey]);
  expect(conversationSummary(chat, { currentActorKey, viewer, t }).title).toBe(title);
});
