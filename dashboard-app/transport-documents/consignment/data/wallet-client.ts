/*
 * Talks to the wallet endpoints over plain fetch: which wallets are on offer, and a pass for
 * either of them. Both kinds of pass go through one POST that checks the link token first, and
 * each answer is then checked for its own shape before the caller gets it. Calls carry no cookies
 * and bypass the HTTP cache.
 */
import { z } from "zod";
import { isConsignmentLinkToken } from "../rules/link-tokens";

/**
 * 1,024 × 1,024 bytes; a pass of exactly this size is still accepted.
 */
const MAX_PASS_BYTES = 1_048_576;
const PASS_TYPE = "application/vnd.apple.pkpass";
const GOOGLE_WALLET_ORIGIN = "https://pay.google.com";

const providersSchema = z.object({ apple: z.boolean(), google: z.boolean() });
/**
 * An empty jwt is refused here, as the address check in google would otherwise accept a save path
 * with nothing after it.
 */
const googlePassSchema = z.object({ url: z.string(), jwt: z.string().min(1) });

/** Makes passes by which a phone's wallet shows a note to an inspector. */
export function createConsignmentWalletClient(apiBaseUrl: string, send: typeof fetch = fetch) {
  // One trailing slash of the base is dropped, so a base with it and one without give the same
  // address.
  const address = (operation: string) => `${apiBaseUrl.replace(/\/$/, "")}/api/consignment-wallet/${operation}`;

  // The token travels in the body, not in the address.
  async function createPass(operation: "apple" | "google", token: string): Promise<Response> {
    if (!isConsignmentLinkToken(token)) throw new Error("Invalid consignment Wallet access");
    const response = await send(address(operation), {
      method: "POST",
      headers: { "Content-Type": "application/json" },
      body: JSON.stringify({ token }),
      cache: "no-store",
      credentials: "omit",
    });
    if (!response.ok) throw new Error("Consignment Wallet pass is unavailable");
    return response;
  }

  return {
    appleDownloadUrl: address("apple"),

    async providers(signal?: AbortSignal) {
      const response = await send(address("providers"), {
        cache: "no-store",
        credentials: "omit",
        ...(signal && { signal }),
      });
      if (!response.ok) throw new Error("Consignment Wallet is unavailable");
      return providersSchema.parse(await response.json());
    },

    async apple(token: string): Promise<ArrayBuffer> {
      const response = await createPass("apple", token);
      const pass = await response.arrayBuffer();
      // Compares only the start, because parameters may follow the media type; a missing header
      // counts as no pass.
      const isPass = response.headers.get("content-type")?.startsWith(PASS_TYPE) ?? false;
      if (!isPass || pass.byteLength === 0 || pass.byteLength > MAX_PASS_BYTES) {
        throw new Error("Invalid Apple Wallet pass");
      }
      return pass;
    },

    async google(token: string) {
      const pass = googlePassSchema.parse(await (await createPass("google", token)).json());
      // The whole address is compared, so another host, another path or an added query fails, as
      // does a jwt other than the one in the answer.
      if (pass.url !== `${GOOGLE_WALLET_ORIGIN}/gp/v/save/${pass.jwt}`) {
        throw new Error("Invalid Google Wallet destination");
      }
      return pass;
    },
  };
}

export type ConsignmentWalletClient = ReturnType<typeof createConsignmentWalletClient>;
