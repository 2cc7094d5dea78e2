/*
 * Connects the schema's services to Node's HTTP server and puts refusals into the caller's
 * language on their way out.
 */
import type { IncomingMessage, ServerResponse } from "node:http";
import { ConnectError, type Interceptor } from "@connectrpc/connect";
import { connectNodeAdapter } from "@connectrpc/connect-node";
import { refusalSentence } from "../auth/refusal-words";
import type { Backend } from "../backend";
import { admission } from "./admission";
import { languageOf } from "./caller-context";
import { idempotency } from "./idempotency";
import { orderPictures } from "./order-pictures";
import { registerServices } from "./services";

/**
 * Matches "/orders.v1.OrderService/CancelOrder" but not "/api/shopify/status", which has no
 * version before a service name.
 */
const RPC_PATH = /^\/(?:\w+\.)+v\d+\.\w+\/\w+$/;

export const isRpcPath = (path: string) => RPC_PATH.test(path);

/** Says refusals in the language that the caller reads. */
const wordedRefusals: Interceptor = (next) => async (request) => {
  try {
    return await next(request);
  } catch (error) {
    if (!(error instanceof ConnectError)) throw error;
    const sentence = refusalSentence(error.rawMessage, languageOf({ requestHeader: request.header }));
    if (sentence === error.rawMessage) throw error;
    const worded = new ConnectError(sentence, error.code, error.metadata);
    // The constructor call above does not pass the details on; without this line the client would
    // lose the refusal's reason and metadata.
    worded.details = error.details;
    throw worded;
  }
};

/** Answers the calls of the schema. Methods that are not built yet answer "unimplemented". */
export function createRpcHandler(backend: Backend): (request: IncomingMessage, response: ServerResponse) => void {
  // The first interceptor is the outermost. Refusals from the others thus get worded, repeated
  // answers get their pictures too, and admission sets the caller before idempotency builds its
  // key.
  return connectNodeAdapter({
    routes: (router) => registerServices(router, backend),
    interceptors: [wordedRefusals, orderPictures(backend), admission(backend.identify), idempotency(backend.store)],
    fallback: (request, response) => {
      response.writeHead(501, { "content-type": "application/json" });
      response.end(JSON.stringify({ code: "unimplemented", message: `${request.url} is not implemented` }));
    },
  });
}
