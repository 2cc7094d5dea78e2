import type { ChatTimelineMessage } from "./timeline-message";

export type AiCallToAction = { kind: "booking" | "offer_request"; href: string; route: string };

/** An absolute web address in its normal form; nothing for all others. */
export function webAddress(text: string | undefined): string | undefined {
  const trimmed = text?.trim() ?? "";
  if (!URL.canParse(trimmed)) return undefined;
  const { protocol, host, href } = new URL(trimmed);
  return (protocol === "https:" || protocol === "http:") && host ? href : undefined;
}

/** Where an answer of the assistant leads: to a booking, or to a request for an offer. */
export function readAiCallToAction({
  authorKind,
  attributes = {},
}: Pick<ChatTimelineMessage, "authorKind" | "attributes">): AiCallToAction | undefined {
  const kind = attributes["ai.cta.kind"];
  const route = attributes["ai.cta.route"]?.trim();
  const href = webAddress(attributes["ai.cta.url"]);
  if (authorKind !== "bot" || (kind !== "booking" && kind !== "offer_request") || !route || !href) return undefined;
  return { kind, href, route };
}
