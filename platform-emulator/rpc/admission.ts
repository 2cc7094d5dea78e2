import { getOption } from "@bufbuild/protobuf";
import { Code, ConnectError, type Interceptor } from "@connectrpc/connect";
import { Access, access } from "#sdk/gen/common/v1/access_pb";
import type { Identify } from "../auth/caller";
import { callerKey } from "./caller-context";
import { forbidden } from "./refusal";

/** Admits a call as the schema says: public methods for anyone, staff methods for nobody here, the others for members. */
export function admission(identify: Identify): Interceptor {
  return (next) => async (request) => {
    const allowed = getOption(request.method, access);
    if (allowed === Access.OPERATOR) throw forbidden("only for the platform's staff");
    const caller = await identify(request.header);
    if (!caller && allowed !== Access.PUBLIC) {
      throw new ConnectError("the service token is missing or invalid", Code.Unauthenticated);
    }
    request.contextValues.set(callerKey, caller);
    return next(request);
  };
}
