/*
 * Holds readRefusal to the library's errorFromJson: both read the same answers, well-formed and
 * broken, and must agree on code, message, details and metadata.
 */
import { Code, ConnectError } from "@connectrpc/connect";
import { errorFromJson } from "@connectrpc/connect/protocol-connect";
import { expect, it } from "vitest";
import { readRefusal } from "./read-refusal";

const detail = { type: "google.rpc.ErrorInfo", value: "CgFB", debug: { reason: "A" } };

it.each([
  { name: "a refusal", answer: { code: "failed_precondition", message: "Select one", details: [detail] } },
  { name: "a code alone", answer: { code: "not_found" } },
  { name: "a code that nobody knows", answer: { code: "tired", message: "Later" } },
  { name: "a message that is no text", answer: { code: "not_found", message: 5 } },
  { name: "a broken detail", answer: { code: "not_found", details: [detail, { ...detail, value: "*" }] } },
  { name: "no refusal at all", answer: ["not_found"] },
])("reads $name as the library does", ({ answer }) => {
  const metadata = new Headers({ "x-request-id": "r" });
  // Built anew for each reader, because readRefusal appends the metadata to the error it is given
  // and a shared one would collect it twice.
  const unread = () => new ConnectError("HTTP 503", Code.Unavailable, { "content-type": "application/json" });
  const read = (reader: typeof readRefusal) => {
    const { code, rawMessage, details, metadata: said } = reader(answer, metadata, unread());
    // Spread into pairs, so that the header entries themselves are compared.
    return { code, rawMessage, details, metadata: [...said] };
  };
  expect(read(readRefusal)).toEqual(read(orThrown));
});

function orThrown(...given: Parameters<typeof readRefusal>): ConnectError {
  const [answer, metadata, unread] = given;
  try {
    return errorFromJson(answer as never, metadata, unread);
  } catch (error) {
    // The library throws the fallback error where readRefusal returns it; catching it makes both
    // comparable.
    return error as ConnectError;
  }
}
