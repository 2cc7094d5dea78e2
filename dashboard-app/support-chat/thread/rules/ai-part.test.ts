/*
 * Checks that the AI's part follows from the last message of the team's side, with customers and
 * drivers passed over.
 */
import { expect, it } from "vitest";
import type { ChatAuthorKind } from "#app/support-chat/messages";
import { ParticipantRole } from "#sdk/gen/communications/v1/participants_pb";
import { aiPartIn } from "./ai-part";

const { AUTOMATION, CUSTOMER, DISPATCHER, DRIVER } = ParticipantRole;
const said = (authorKind: ChatAuthorKind, authorRole: ParticipantRole) => ({ authorKind, authorRole, isSystem: false });
const customer = said("visitor", CUSTOMER);
const ai = said("bot", AUTOMATION);

// Messages run from oldest to newest. The driver writes as "agent" just like the dispatcher, so
// only the role keeps his message from ending the AI's part.
it.each([
  { name: "only people", messages: [customer, said("agent", DISPATCHER)], part: undefined },
  {
    name: "the AI before a customer and a driver",
    messages: [ai, customer, said("agent", DRIVER)],
    part: "aiAnswering",
  },
  { name: "a handover", messages: [ai, { ...ai, isAiHandoff: true }, customer], part: "aiHandedOff" },
  { name: "a colleague after the AI", messages: [ai, said("agent", DISPATCHER), customer], part: undefined },
])("tells of $name: $part", ({ messages, part }) => {
  expect(aiPartIn(messages)).toBe(part);
});
