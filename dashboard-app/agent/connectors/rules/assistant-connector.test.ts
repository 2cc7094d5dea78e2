/*
 * Pins down the pure connector rules: which capabilities are shown, which accounts count as active
 * and in what order, and which messages and addresses are accepted. All cases build on one
 * connector factory and need neither network nor React.
 */
import { expect, it } from "vitest";
import {
  type AssistantConnector,
  activeConnectorProviders,
  connectorAuthorizationSchema,
  connectorCapabilityKeys,
  parseAssistantConnectorResult,
} from "./assistant-connector";

const everything = { mailRead: true, mailDraft: true, mailSend: true, calendarRead: true, calendarWrite: true };
/**
 * Without a status there is no connection. With one, the account lacks mailSend although the
 * provider offers it, so a test can tell granted capabilities from offered ones.
 */
const connector = (provider: "microsoft" | "google", status?: "active" | "reauth_required"): AssistantConnector => ({
  provider,
  available: true,
  offers: everything,
  connection: status
    ? {
        id: provider,
        accountEmail: null,
        accountName: null,
        capabilities: { ...everything, mailSend: false },
        status,
        createdAt: "",
        connectedAt: "",
        lastUsedAt: null,
      }
    : null,
});

// Google lists no writing capability even though all are offered. For Microsoft, mailSend
// disappears once an account without it is connected.
it.each([
  { of: connector("google"), keys: ["mailRead", "calendar"] },
  { of: connector("microsoft"), keys: ["mailRead", "calendar", "mailDraft", "mailSend", "calendarWrite"] },
  { of: connector("microsoft", "active"), keys: ["mailRead", "calendar", "mailDraft", "calendarWrite"] },
])("$of.provider may $keys", ({ of, keys }) => {
  expect(connectorCapabilityKeys(of)).toEqual(keys);
});

it("counts only accounts that can be used, in the order of the screens", () => {
  const google = connector("google", "active");
  // Google goes in first but comes out second, which shows that the input order does not matter.
  expect(activeConnectorProviders([google, connector("microsoft", "active")])).toEqual(["microsoft", "google"]);
  expect(activeConnectorProviders([google, connector("microsoft", "reauth_required")])).toEqual(["google"]);
});

it("believes only what the end of a sign-in looks like", () => {
  const result = { type: "trovela:assistant-connector", provider: "google", success: false, code: "access_denied" };
  expect(parseAssistantConnectorResult(result)).toEqual(result);
  // One wrong literal is enough to reject an otherwise valid message.
  expect(parseAssistantConnectorResult({ ...result, type: "other" })).toBeUndefined();
  // The address parses as a URL, so it is the limit to http and https that turns it down.
  expect(connectorAuthorizationSchema.safeParse({ authorizationUrl: "javascript:alert(1)" }).success).toBe(false);
});
