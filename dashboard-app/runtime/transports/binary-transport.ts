/*
 * Makes unary calls as binary POST requests through the given fetch and hands streams to the
 * library's own transport, loaded on demand. A unary call passes through the interceptors before
 * it is serialized and sent; the reply is then checked, split into headers and trailers, and
 * either parsed or thrown as an error. Two small wrappers decide which error code a failure
 * carries, depending on the step that failed.
 */
import { fromBinary, toBinary } from "@bufbuild/protobuf";
import { appendHeaders, Code, ConnectError, createContextValues, type Transport } from "@connectrpc/connect";
import { createMethodUrl, runUnaryCall } from "@connectrpc/connect/protocol";
import { requestHeader, trailerDemux, validateResponse } from "@connectrpc/connect/protocol-connect";
import type { ConnectTransportOptions } from "@connectrpc/connect-web";
import { FIRST_ANSWER } from "../queries/classify-client-error";
import { namesAttempt } from "./idempotency";
import { readRefusal } from "./read-refusal";

type BinaryTransportOptions = Required<
  Pick<ConnectTransportOptions, "baseUrl" | "defaultTimeoutMs" | "fetch" | "interceptors">
>;

/**
 * Calls with binary messages, as the library's own transport makes them. That one also speaks JSON, which is a tenth of the
 * first script, and so comes with the first stream.
 */
export function createBinaryTransport(options: BinaryTransportOptions): Transport {
  const { baseUrl, defaultTimeoutMs, fetch, interceptors } = options;
  return {
    unary(method, signal, givenTimeoutMs = defaultTimeoutMs, header, message, contextValues = createContextValues()) {
      // Zero or less means no time limit, even when a default is set.
      const timeoutMs = givenTimeoutMs > 0 ? givenTimeoutMs : undefined;
      const call = { stream: false, service: method.parent, method } as const;
      return runUnaryCall({
        interceptors,
        signal,
        timeoutMs,
        req: {
          ...call,
          requestMethod: "POST",
          url: createMethodUrl(baseUrl, method),
          header: requestHeader(method.methodKind, true, timeoutMs, header, false),
          contextValues,
          message,
        },
        async next(request) {
          // A redirect fails the call instead of being followed to another address.
          const response = await fetch(request.url, {
            redirect: "error",
            method: request.requestMethod,
            headers: request.header,
            signal: request.signal,
            body: orInternalError("serialize", () => toBinary(method.input, request.message)),
          });
          // Throws unless the status and content type fit the protocol. An error in the protocol's
          // own JSON form does not throw here but is flagged for the branch below.
          const { isUnaryError, unaryError } = orForeignPage(() =>
            validateResponse(method.methodKind, true, response.status, response.headers),
          );
          // Unary trailers travel as headers with a prefix, so they have to be separated before
          // anyone reads them.
          const [responseHeader, trailer] = trailerDemux(response.headers);
          if (isUnaryError) {
            const metadata = appendHeaders(responseHeader, trailer);
            if (namesAttempt(request)) metadata.set(FIRST_ANSWER, "true");
            // The body of an error is JSON even when the call itself is binary.
            throw readRefusal(await response.json(), metadata, unaryError);
          }
          const bytes = new Uint8Array(await response.arrayBuffer());
          const answer = orInternalError("parse", () => fromBinary(method.output, bytes));
          return { ...call, header: responseHeader, trailer, message: answer };
        },
      });
    },
    async stream(...call) {
      const { createConnectTransport } = await import("@connectrpc/connect-web");
      return createConnectTransport({ ...options, useBinaryFormat: true }).stream(...call);
    },
  };
}

/** What is no answer of the service comes from a machine on the way, such as a company's proxy. Nobody has refused anything. */
function orForeignPage<Result>(work: () => Result): Result {
  try {
    return work();
  } catch (error) {
    // A proxy's 403 page would otherwise read as a refused permission; it becomes Unavailable.
    // Only Unauthenticated keeps its code.
    const { code, rawMessage, metadata } = ConnectError.from(error);
    throw new ConnectError(rawMessage, code === Code.Unauthenticated ? code : Code.Unavailable, metadata);
  }
}

function orInternalError<Result>(step: "parse" | "serialize", work: () => Result): Result {
  try {
    return work();
  } catch (error) {
    // Without a code of its own, a plain error from the codec would later be reported as Unknown.
    throw new ConnectError(`${step} binary: ${error instanceof Error ? error.message : error}`, Code.Internal);
  }
}
