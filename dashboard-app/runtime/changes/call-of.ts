import type { DescMessage, DescMethodUnary, MessageInitShape, MessageShape } from "@bufbuild/protobuf";
import type { Transport } from "@connectrpc/connect";
import { callUnaryMethod } from "@connectrpc/connect-query";

/** A method of the platform, as the `send` of a change. */
export const callOf =
  <Request extends DescMessage, Answer extends DescMessage>(
    schema: DescMethodUnary<Request, Answer>,
    transport: Transport,
  ) =>
  (request: MessageInitShape<Request>): Promise<MessageShape<Answer>> =>
    callUnaryMethod(transport, schema, request);
