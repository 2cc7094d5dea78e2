import type { OutgoingMessage } from "./auth-server";
import type { Row } from "./auth-tables";
import { escapeHtml, pageFrame } from "./page-frame";

/**
 * What the platform would have sent by e-mail or to phones, newest first: here one reads one's codes. The phone that would
 * take somebody's profile photo is here too.
 */
export function outboxPage(messages: readonly OutgoingMessage[], users: readonly Row[]): string {
  const rows = messages
    .toReversed()
    .map(({ to, subject, text }) => `<tr><td>${escapeHtml(to)}<td>${escapeHtml(subject)}<td>${withLink(text)}</tr>`);
  const photos = users
    .filter(({ image }) => !image)
    .toReversed()
    .map(
      ({ id, name }) => `<tr><td>${escapeHtml(String(name))}<td>
<a href="/phone/photo/${encodeURIComponent(String(id))}">Take the photo</a></tr>`,
    );
  const sent = rows.length > 0 ? `<table>${rows.join("")}</table>` : "None yet.";
  return pageFrame({ title: "Sent messages", body: `${sent}<h1>Profile photos</h1><table>${photos.join("")}</table>` });
}

function withLink(text: string): string {
  const shown = escapeHtml(text);
  return /^https?:\/\/\S+$/.test(text) ? `<a href="${shown}">${shown}</a>` : shown;
}
