/*
 * Puts a share token in the header of two unary messaging calls when their message names the
 * support organization. Every other call, and one without a usable token, goes on without that
 * header being set here.
 */
import type { Interceptor, UnaryRequest } from "@connectrpc/connect";
import { SUPPORT_ORGANIZATION_ID } from "#sdk/addresses";

const METHODS = [
  "communications.v1.MessagingService/SendMessage",
  "communications.v1.ConversationService/StartSupportConversation",
];
const tokenForm = /^[A-Za-z0-9_-]{1,512}$/;

/** Lets the support team see what the user shares with it, and nobody else. */
export function supportShareTokenInterceptor(getToken: () => unknown): Interceptor {
  return (next) => async (request) => {
    // Streams are ruled out first, since they carry a sequence of messages instead of one with an
    // `organizationId`.
    if (!request.stream && METHODS.includes(`${request.service.typeName}/${request.method.name}`)) {
      const { organizationId } = (request as UnaryRequest).message as unknown as { organizationId?: string };
      const token = organizationId?.trim() === SUPPORT_ORGANIZATION_ID ? await readToken(getToken) : undefined;
      if (token) request.header.set("x-support-share-token", token);
    }
    return next(request);
  };
}

/**
 * A getter that throws or rejects counts as having no token, so the message is still sent.
 */
async function readToken(getToken: () => unknown): Promise<string | undefined> {
  try {
    const token = String((await getToken()) ?? "").trim();
    return tokenForm.test(token) ? token : undefined;
  } catch {
    return undefined;
  }
}
