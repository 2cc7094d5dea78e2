/*
 * Tests JSON requests from end to end through a desktop platform whose fake host returns a
 * prepared response and records what was sent. Each test installs that platform first, because the
 * request finds it through the registry. The cases cover size limits, content types, error shapes
 * and the checking of bodies.
 */
import { afterEach, expect, it } from "vitest";
import { z } from "zod";
import { createDesktopPlatform } from "../hosts/desktop-platform";
import { installDashboardPlatform } from "../platform/platform-registry";
import { createFakeHost } from "../testing/fake-host";
import { encodePathSegment, requestDashboardJson } from "./dashboard-json";

const LIMIT = 1_048_576;

/**
 * Starts as an empty function, so the cleanup can run even if no platform was installed.
 */
let uninstall = () => {};
afterEach(() => uninstall());

function answerWith(response: Response) {
  const host = createFakeHost({ answer: async () => response });
  uninstall = installDashboardPlatform(
    createDesktopPlatform({ bridge: host.bridge, embeddedStripe: false, reloadPage: () => {} }),
  );
  return host;
}

const get = () => requestDashboardJson({ method: "GET", path: "/api/a", responseSchema: z.unknown() });
/**
 * The odd capitals and the charset show that the content type is matched regardless of case and
 * parameters.
 */
const json = (body: BodyInit | null, status = 200) =>
  new Response(body, { status, headers: { "content-type": "Application/JSON; charset=utf-8" } });

// Two quotes and LIMIT - 2 letters make exactly LIMIT bytes, which still pass.
it.each([
  ["an empty answer", json(null), null],
  ["an answer of exactly the limit", json(`"${"x".repeat(LIMIT - 2)}"`), "x".repeat(LIMIT - 2)],
])("reads %s", async (_, response, value) => {
  answerWith(response);
  expect(await get()).toBe(value);
});

// Without JSON, a 503 still becomes a DashboardApiError with its status, but a 404 stays a plain
// Error. toMatchObject compares only the fields that a row names.
it.each([
  ["no JSON", new Response("<html>"), { message: "Dashboard API returned an unsupported content type" }],
  ["a load balancer's own page", new Response("<html>", { status: 503 }), { name: "DashboardApiError", status: 503 }],
  ["a load balancer that has lost the way", new Response("<html>", { status: 404 }), { name: "Error" }],
  ["too much", json("x".repeat(LIMIT + 1)), { message: "Dashboard API response exceeds the size limit" }],
  ["a code", json('{"error":"conflict"}', 409), { message: "conflict", code: "conflict", status: 409 }],
  ["a message", json('{"code":"x","message":"Y"}', 400), { message: "Y", code: "x" }],
  ["another shape", json("[]", 409), { message: "Dashboard API request failed (409)", code: undefined }],
])("fails on %s", async (_, response, error) => {
  answerWith(response);
  await expect(get()).rejects.toMatchObject(error);
});

// What is sent is the schema's result, not the caller's object: the name is trimmed and the
// unknown key "other" is gone.
it("sends checked bodies only", async () => {
  const host = answerWith(json("1"));
  const post = (body: unknown) =>
    requestDashboardJson({
      method: "POST",
      path: "/api/a",
      body,
      requestSchema: z.object({ name: z.string().trim() }),
      responseSchema: z.number(),
      idempotencyKey: "k",
    });
  expect(await post({ name: " a ", other: 1 })).toBe(1);
  expect(new TextDecoder().decode(host.requests[0]?.body)).toBe('{"name":"a"}');
  expect(host.requests[0]?.headers).toEqual({
    accept: "application/json",
    "content-type": "application/json",
    "idempotency-key": "k",
  });
  // The name alone fills the limit, so the JSON around it pushes the body over.
  await expect(post({ name: "x".repeat(LIMIT) })).rejects.toThrow("Dashboard JSON request exceeds the size limit");
  await expect(post({})).rejects.toThrow();
  // Still one request: both refused bodies failed before they reached the host.
  expect(host.requests).toHaveLength(1);
});

// Spaces at the ends are trimmed before encoding, but a tab inside is refused, as are an empty
// value and 201 characters.
it("encodes identifiers", () => {
  expect(encodePathSegment("  a/b  ")).toBe("a%2Fb");
  for (const bad of ["", "a\tb", "x".repeat(201)]) {
    expect(() => encodePathSegment(bad, "API key identifier")).toThrow("Invalid dashboard API key identifier");
  }
});
