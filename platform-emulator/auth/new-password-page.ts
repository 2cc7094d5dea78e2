/*
 * Builds the page on which a new password is entered, as one HTML string in the chosen language.
 * With a token in the query it holds a form whose script posts token and password to the auth
 * service; without one it only says that the link has expired.
 */
import { escapeHtml, pageFrame, scriptValue } from "./page-frame";
import { safeReturn } from "./sign-in-page";

const words = {
  en: {
    title: "Choose a new password",
    password: "New password",
    submit: "Save password",
    expired: "This link has expired. Ask for a new one where you sign in, or in your profile.",
    done: "Your new password is saved. You can go back to the Trovela Dashboard.",
    signIn: "Sign in",
  },
  de: {
    title: "Neues Passwort wählen",
    password: "Neues Passwort",
    submit: "Passwort speichern",
    expired: "Dieser Link ist abgelaufen. Einen neuen gibt es bei der Anmeldung oder im Profil.",
    done: "Das neue Passwort ist gespeichert. Sie können zum Trovela Dashboard zurückkehren.",
    signIn: "Anmelden",
  },
};

/** Where the link of a password mail leads. */
export function newPasswordPage(language: "de" | "en", { searchParams: query, origin }: URL): string {
  const text = words[language];
  const page = { language, title: text.title, hasLogo: true };
  const token = query.get("token");
  // Where somebody was who could not sign in.
  const signInAddress = safeReturn(query.get("returnTo"), origin);
  // Empty when safeReturn gives no address, and the page then simply lacks the link. The same
  // markup serves the expired page and the block shown after saving.
  const back = signInAddress ? `<p><a href="${escapeHtml(signInAddress)}">${text.signIn}</a></p>` : "";
  if (!token) return pageFrame({ ...page, body: `<p>${text.expired}</p>${back}` });
  // The script goes by the answer: success drops heading and form and reveals the done block,
  // INVALID_TOKEN shows the page's own expired text, and another error shows the server's message,
  // asked for in the page's language through accept-language.
  return pageFrame({
    ...page,
    body: `<form><label for="password">${text.password}</label>
<input id="password" type="password" autocomplete="new-password" required autofocus>
<p role="alert"></p><button>${text.submit}</button></form>
<div id="done" role="status" hidden><p>${text.done}</p>${back}</div>
<script>
const settings = ${scriptValue({ token, language, expired: text.expired })};
document.querySelector("form").addEventListener("submit", async (event) => {
  event.preventDefault();
  const answer = await fetch("/auth/api/reset-password", {
    method: "POST",
    headers: { "content-type": "application/json", "accept-language": settings.language },
    body: JSON.stringify({ token: settings.token, newPassword: document.querySelector("input").value }),
  });
  const { code, message } = answer.ok ? {} : await answer.json().catch(() => ({}));
  if (answer.ok) {
    for (const done of document.querySelectorAll("h1, form")) done.remove();
    document.querySelector("#done").hidden = false;
    document.querySelector("#done a")?.focus();
  } else document.querySelector("[role=alert]").textContent = code === "INVALID_TOKEN" ? settings.expired : message;
});
</script>`,
  });
}
