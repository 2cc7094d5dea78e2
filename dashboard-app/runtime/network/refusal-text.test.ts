/*
 * Checks which errors carry words fit for the screen and which give undefined, so that the caller
 * needs a text of its own.
 */
import { Code, ConnectError } from "@connectrpc/connect";
import { expect, it } from "vitest";
import { DashboardApiError } from "./dashboard-json";
import { refusalText, WordedError } from "./refusal-text";

// Both 409 cases have a code, but a message that merely repeats it, "conflict", is not shown,
// while a full sentence beside "plan_limit" is. API errors without a code show nothing here.
it.each([
  { error: new ConnectError("", Code.Unavailable), text: undefined },
  { error: new ConnectError("too many drivers", Code.FailedPrecondition), text: "too many drivers" },
  { error: new DashboardApiError("Dashboard API request failed (400)", 400), text: undefined },
  { error: new DashboardApiError("conflict", 409, "conflict"), text: undefined },
  {
    error: new DashboardApiError("Your plan has no room left.", 409, "plan_limit"),
    text: "Your plan has no room left.",
  },
  { error: new DashboardApiError("upstream timed out", 504), text: undefined },
  { error: new TypeError("Failed to fetch"), text: undefined },
  { error: new Error("Document upload failed"), text: undefined },
  { error: new WordedError("A word of the screen"), text: "A word of the screen" },
])("shows $text for $error", ({ error, text }) => {
  expect(refusalText(error)).toBe(text);
});
