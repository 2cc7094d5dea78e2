import type { IncomingMessage, ServerResponse } from "node:http";
import { connectNodeAdapter } from "@connectrpc/connect-node";
import type { Backend } from "../backend";
import { admission } from "./admission";
import { idempotency } from "./idempotency";
import { orderPictures } from "./order-pictures";
import { registerServices } from "./services";

const RPC_PATH = /^\/(?:\w+\.)+v\d+\.\w+\/\w+$/;

export const isRpcPath = (path: string) => RPC_PATH.test(path);

/** Answers the calls of the schema. Methods that are not built yet answer "unimplemented". */
export function createRpcHandler(backend: Backend): (request: IncomingMessage, response: ServerResponse) => void {
  return connectNodeAdapter({
    routes: (router) => registerServices(router, backend),
    interceptors: [orderPictures(backend), admission(backend.identify), idempotency(backend.store)],
    fallback: (request, response) => {
      response.writeHead(501, { "content-type": "application/json" });
      response.end(JSON.stringify({ code: "unimplemented", message: `${request.url} is not implemented` }));
    },
  });
}
