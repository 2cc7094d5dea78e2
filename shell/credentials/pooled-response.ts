/**
 * Passes a response on and calls `release` once its body is through: read to the end, failed, cancelled or aborted.
 */
export function wrapPooledResponse(response: Response, signal: AbortSignal, release: () => void): Response {
  // Nothing will be read here, so no later event could give the session back.
  if (!response.body) {
    release();
    return response;
  }
  const reader = response.body.getReader();
  const finish = () => {
    signal.removeEventListener("abort", abort);
    release();
  };
  // `abort` needs the stream's controller, which is known only once `start` has run and replaced
  // this function.
  let fail: (reason: unknown) => void = () => {};
  const abort = () => {
    fail(signal.reason);
    reader.cancel(signal.reason).catch(() => undefined);
    finish();
  };
  // With a high water mark of 0, a chunk is fetched only when the reader asks for one.
  const body = new ReadableStream<Uint8Array>(
    {
      start(controller) {
        fail = (reason) => controller.error(reason);
        if (signal.aborted) abort();
        else signal.addEventListener("abort", abort, { once: true });
      },
      async pull(controller) {
        try {
          const { done, value } = await reader.read();
          // `abort` has already failed the stream and released the session; closing or filling the
          // stream now would throw.
          if (signal.aborted) return;
          if (!done) return controller.enqueue(value);
          controller.close();
        } catch (error) {
          if (signal.aborted) return;
          controller.error(error);
        }
        finish();
      },
      async cancel(reason) {
        try {
          await reader.cancel(reason);
        } finally {
          // This runs even if cancelling fails, or the session would stay lent.
          finish();
        }
      },
    },
    { highWaterMark: 0 },
  );
  // A constructed `Response` has an empty `url`, so the address of the wrapped one is set by hand.
  return Object.defineProperties(new Response(body, response), {
    url: { value: response.url },
    clone: {
      value: () => {
        throw new Error("Credential-bearing responses cannot be cloned");
      },
    },
  });
}
