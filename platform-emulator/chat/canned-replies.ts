import { randomUUID } from "node:crypto";
import { create } from "@bufbuild/protobuf";
import { type Timestamp, timestampFromDate, timestampMs } from "@bufbuild/protobuf/wkt";
import { Code, ConnectError, type HandlerContext, type ServiceImpl } from "@connectrpc/connect";
import { type CannedReply, CannedReplySchema } from "#sdk/gen/communications/v1/canned_replies_pb";
import type { MessagingService } from "#sdk/gen/communications/v1/chat_services_pb";
import type { Caller } from "../auth/caller";
import type { Backend } from "../backend";
import { callerIn, hasPermission } from "../rpc/caller-context";
import { forbidden, invalid, notFound } from "../rpc/refusal";

type Methods = Pick<
  ServiceImpl<typeof MessagingService>,
  "listCannedReplies" | "saveCannedReply" | "deleteCannedReply"
>;

const MAX_TITLE = 120;
const MAX_TEXT = 8000;

/** The answers that an organization's people share. Those who run its orders write them. */
export function cannedReplyMethods({ store, clock }: Pick<Backend, "store" | "clock">): Methods {
  const { cannedReplies } = store;

  function memberOf(context: HandlerContext, organizationId: string): Caller {
    const caller = callerIn(context, organizationId);
    if (caller.organizationType !== "fleet" && caller.organizationType !== "business") throw forbidden();
    return caller;
  }

  function writerOf(context: HandlerContext, organizationId: string): Caller {
    const caller = memberOf(context, organizationId);
    const permission = caller.organizationType === "fleet" ? "fleetControl" : "businessOrders";
    if (!hasPermission(caller, permission)) throw forbidden();
    return caller;
  }

  function findCurrent(caller: Caller, id: string, updatedAt: Timestamp | undefined): CannedReply {
    const reply = cannedReplies.get(id);
    if (!reply || cannedReplies.ownerOf(id) !== caller.organizationId) throw notFound("reply");
    const isCurrent = reply.updatedAt && updatedAt && timestampMs(reply.updatedAt) === timestampMs(updatedAt);
    if (!isCurrent) throw new ConnectError("the reply has changed", Code.Aborted);
    return reply;
  }

  return {
    listCannedReplies: ({ organizationId }, context) => ({
      replies: cannedReplies
        .list(memberOf(context, organizationId).organizationId)
        .sort((one, other) => one.title.localeCompare(other.title)),
    }),

    saveCannedReply: ({ organizationId, reply }, context) => {
      const caller = writerOf(context, organizationId);
      const [title, text] = [reply?.title.trim() ?? "", reply?.text.trim() ?? ""];
      if (!title || title.length > MAX_TITLE) throw invalid("a title has 1 to 120 characters");
      if (!text || text.length > MAX_TEXT) throw invalid("a reply has 1 to 8,000 characters");
      const id = reply?.id ? findCurrent(caller, reply.id, reply.updatedAt).id : randomUUID();
      const updatedAt = timestampFromDate(clock.now());
      const saved = create(CannedReplySchema, { id, title, text, locale: reply?.locale, updatedAt });
      return { reply: cannedReplies.put(id, saved, caller.organizationId) };
    },

    deleteCannedReply: ({ organizationId, id, updatedAt }, context) => {
      cannedReplies.delete(findCurrent(writerOf(context, organizationId), id, updatedAt).id);
      return {};
    },
  };
}
