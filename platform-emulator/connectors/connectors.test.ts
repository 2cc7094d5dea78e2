/*
 * Takes one Google connection through refusal, consent and removal on a running platform. The
 * steps build on each other: each check reads what the step before it left behind, so their order
 * matters.
 */
import { afterAll, beforeAll, expect, it } from "vitest";
import { type Platform, startPlatform } from "../index";
import { restFor } from "../testing/rest";

let platform: Platform;
beforeAll(async () => {
  platform = await startPlatform();
});
afterAll(() => platform.stop());

it("connects an account once its owner has allowed it", async () => {
  const [manager, dispatcher] = await Promise.all([
    restFor(platform, "renate.fuchs@trovela.example"),
    restFor(platform, "tobias.arndt@trovela.example"),
  ]);
  const authorize = "/api/fleet/connectors/google/authorize?language=de";
  expect((await dispatcher("POST", authorize)).status).toBe(403);
  // Asks for a new authorization each time, since a state is used up once its page is answered.
  // Fetching the page with `end` does what pressing a button would do.
  const signIn = async (end: string) => {
    const { authorizationUrl } = (await manager("POST", authorize)).body;
    return (await fetch(`${authorizationUrl}?end=${end}`)).text();
  };
  // Index 1 is Google, the second entry of `CONNECTOR_PROVIDERS`. The dispatcher reads it, which
  // also shows that listing works without the right to connect.
  const google = async () => (await dispatcher("GET", "/api/fleet/connectors")).body.connectors[1].connection;

  expect(await signIn("deny")).toContain("access_denied");
  expect(await google()).toBeNull();
  await signIn("allow");
  expect(await google()).toMatchObject({ status: "active", accountEmail: "renate.fuchs@trovela.example" });
  expect((await manager("DELETE", "/api/fleet/connectors/google")).body).toEqual({ disconnected: true });
  expect(await google()).toBeNull();
});
