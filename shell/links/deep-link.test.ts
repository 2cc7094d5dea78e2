/*
 * Checks which links the parser takes and which it turns into null, that each section's link leads
 * back to that section, and that a link is found among command-line arguments.
 */
import { expect, it } from "vitest";
import { DESKTOP_SECTIONS } from "#sdk/bridge";
import { findNavigationTarget, parseDesktopDeepLink, sectionLink } from "./deep-link";

const order = { type: "order", orderId: "abc" };

// Two slashes make "orders" the host, which the parser refuses; one or three leave the host empty.
// The encoded slash and the 129 letters both match the path pattern, so it is the identifier check
// that turns them down.
it.each([
  { link: "com.trovela.dashboard:/orders/abc", target: order },
  { link: "com.trovela.dashboard:///orders/abc", target: order },
  { link: "com.trovela.dashboard:/conversations/c_1", target: { type: "conversation", conversationId: "c_1" } },
  { link: "com.trovela.dashboard://orders/abc", target: null },
  { link: "com.trovela.dashboard:/orders/abc?x=1", target: null },
  { link: "com.trovela.dashboard:/orders/abc#x", target: null },
  { link: "com.trovela.dashboard:/orders/a%2Fb", target: null },
  { link: "com.trovela.dashboard:/orders/abc/edit", target: null },
  { link: `com.trovela.dashboard:/orders/${"a".repeat(129)}`, target: null },
  { link: "com.trovela.dashboard:/help", target: null },
  { link: "com.trovela.other:/orders/abc", target: null },
  { link: "https://dashboard.trovela.example/orders/abc", target: null },
  { link: "", target: null },
])("$link leads to $target", ({ link, target }) => {
  expect(parseDesktopDeepLink(link)).toEqual(target);
});

it("opens every section by its own link", () => {
  for (const section of DESKTOP_SECTIONS) {
    expect(parseDesktopDeepLink(sectionLink(section))).toEqual({ type: "section", section });
  }
});

it("finds a link wherever the system has put it among the arguments", () => {
  // The link stands between two switches, so it is found by trying each argument, not by its
  // position.
  const commandLine = ["/opt/app", "--allow-file-access", "com.trovela.dashboard:/orders/abc", "--original-process=1"];
  expect(findNavigationTarget(commandLine)).toEqual(order);
  expect(findNavigationTarget(["/opt/app", "."])).toBeNull();
});
