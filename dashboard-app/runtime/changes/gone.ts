import { Code, ConnectError } from "@connectrpc/connect";

/** A deletion that may be repeated: what is not there any more counts as deleted. */
export async function untilGone(deletion: Promise<unknown>): Promise<void> {
  await deletion.catch((error: unknown) => {
    if (ConnectError.from(error).code !== Code.NotFound) throw error;
  });
}
