import type { OutgoingMessage } from "./auth-server";
import { escapeHtml, pageFrame } from "./page-frame";

/** What the platform would have sent by e-mail or to phones, newest first: here one reads one's codes. */
export function outboxPage(messages: readonly OutgoingMessage[]): string {
  const rows = messages
    .toReversed()
    .map(({ to, subject, text }) => `<tr><td>${[to, subject, text].map(escapeHtml).join("<td>")}</tr>`);
  return pageFrame({ title: "Sent messages", body: rows.length > 0 ? `<table>${rows.join("")}</table>` : "None yet." });
}
