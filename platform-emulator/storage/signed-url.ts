/*
 * Puts a method, a path, a start time and a lifetime under an HMAC and later tells whether an
 * address still holds. `sign` writes time and lifetime into the query and `check` reads them back,
 * so no list of issued addresses is kept. Both go through `signature`, which keeps them in step.
 */
import { createHmac, randomBytes, timingSafeEqual } from "node:crypto";
import type { Clock } from "../clock";

/** Signs addresses for one method and a while, in the form that object storage uses. */
export function createUrlSigner(clock: Clock) {
  // Drawn anew for each signer, so an address passes only with the signer that made it.
  const secret = randomBytes(32);

  const signature = (method: string, { pathname, searchParams }: URL) => {
    const signed = [method, pathname, searchParams.get("X-Amz-Date"), searchParams.get("X-Amz-Expires")];
    return createHmac("sha256", secret).update(signed.join("\n")).digest();
  };

  return {
    sign: (method: string, url: URL, lifetimeMs: number): string => {
      const signed = new URL(url);
      signed.search = String(
        new URLSearchParams({
          "X-Amz-Algorithm": "AWS4-HMAC-SHA256",
          "X-Amz-Credential": "platform-emulator",
          "X-Amz-Date": String(clock.now().getTime()),
          "X-Amz-Expires": String(lifetimeMs / 1000),
        }),
      );
      signed.searchParams.set("X-Amz-Signature", signature(method, signed).toString("hex"));
      return signed.href;
    },
    /** Tells what is wrong with an address, in the storage's words. */
    check: (method: string, url: URL): string | undefined => {
      const sent = Buffer.from(url.searchParams.get("X-Amz-Signature") ?? "", "hex");
      const expected = signature(method, url);
      // `timingSafeEqual` throws on unequal lengths, so a missing or cut signature must fail
      // before it.
      if (sent.length !== expected.length || !timingSafeEqual(sent, expected)) return "SignatureDoesNotMatch";
      const signedAt = Number(url.searchParams.get("X-Amz-Date"));
      const lifetimeMs = Number(url.searchParams.get("X-Amz-Expires")) * 1000;
      // Signed at 1,000,000 for 900,000 ms, an address passes up to and including 1,900,000.
      return clock.now().getTime() > signedAt + lifetimeMs ? "AccessDenied" : undefined;
    },
  };
}
