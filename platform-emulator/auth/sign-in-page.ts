import { DESKTOP_AUTH_CALLBACK } from "#sdk/addresses";
import { escapeHtml, pageFrame, scriptValue } from "./page-frame";

const words = {
  en: {
    login: { title: "Sign in to Trovela", submit: "Sign in", other: "Create an account" },
    signup: { title: "Create your Trovela account", submit: "Create account", other: "I have an account" },
    firstName: "First name",
    lastName: "Last name",
    email: "E-mail",
    password: "Password",
    failed: "E-mail and password don't match.",
    forgot: "Forgot password?",
    sent: "If there is an account with this address, an e-mail with a link for a new password is on its way.",
    notSent: "The e-mail could not be sent. Try again.",
    done: "You are signed in. You can go back to the Trovela Dashboard.",
  },
  de: {
    login: { title: "Bei Trovela anmelden", submit: "Anmelden", other: "Account erstellen" },
    signup: { title: "Trovela-Account erstellen", submit: "Account erstellen", other: "Ich habe schon einen Account" },
    firstName: "Vorname",
    lastName: "Nachname",
    email: "E-Mail",
    password: "Passwort",
    failed: "E-Mail und Passwort passen nicht zusammen.",
    forgot: "Passwort vergessen?",
    sent: "Wenn es zu dieser Adresse einen Account gibt, ist eine E-Mail mit einem Link für ein neues Passwort unterwegs.",
    notSent: "Die E-Mail konnte nicht gesendet werden. Versuchen Sie es noch einmal.",
    done: "Sie sind angemeldet und können zum Trovela Dashboard zurückkehren.",
  },
};

export type SignInPage = { page: "login" | "signup"; language: "de" | "en"; url: URL };

/**
 * The hosted sign-in and sign-up. The desktop application opens them with a code challenge and gets a one-time record back
 * through its link protocol; a browser page just gets its cookie and goes on to where it wanted to be.
 */
export function signInPage({ page, language, url: { searchParams: query, search, origin } }: SignInPage): string {
  const text = words[language];
  const isNew = page === "signup";
  const settings = {
    path: isNew ? "/sign-up/email" : "/sign-in/email",
    language,
    state: query.get("state"),
    challenge: query.get("code_challenge"),
    returnTo: safeReturn(query.get("returnTo"), origin) ?? `/${language}`,
    callback: DESKTOP_AUTH_CALLBACK,
    // Whoever has chosen a new password comes back to this very sign-in.
    newPassword: `${origin}/${language}/reset-password?${new URLSearchParams({ returnTo: `/${language}/login${search}` })}`,
    failed: text.failed,
    sent: text.sent,
    notSent: text.notSent,
    done: text.done,
  };
  const field = (name: "firstName" | "lastName" | "email" | "password", type: string, autocomplete: string) =>
    `<label for="${name}">${text[name]}</label>
<input id="${name}" name="${name}" type="${type}" autocomplete="${autocomplete}" required>`;
  const names = isNew ? field("firstName", "text", "given-name") + field("lastName", "text", "family-name") : "";
  return pageFrame({
    language,
    title: text[page].title,
    hasLogo: true,
    body: `<form>${names}
${field("email", "email", "username")}
${field("password", "password", isNew ? "new-password" : "current-password")}
<p role="alert"></p><button>${text[page].submit}</button></form>
${isNew ? "" : `<p role="status"></p><button type="button" class="link">${text.forgot}</button>`}
<p><a href="/${language}/${isNew ? "login" : "signup"}${escapeHtml(search)}">${text[page].other}</a></p>
<script>
const settings = ${scriptValue(settings)};
const form = document.querySelector("form");
form.querySelector("input").focus();
const post = (path, body) => fetch("/auth/api" + path, {
  method: "POST", headers: { "content-type": "application/json", "accept-language": settings.language }, body: JSON.stringify(body),
});
form.addEventListener("submit", async (event) => {
  event.preventDefault();
  const fields = Object.fromEntries(new FormData(form));
  if (fields.firstName) Object.assign(fields, {
    name: fields.firstName + " " + fields.lastName,
    locale: settings.language,
    callbackURL: "/" + settings.language + "/onboarding/verified",
  });
  const answer = await post(settings.path, fields);
  if (!answer.ok) {
    const { code, message } = await answer.json().catch(() => ({}));
    const isKnown = code === "INVALID_EMAIL_OR_PASSWORD";
    document.querySelector("[role=alert]").textContent = isKnown ? settings.failed : message ?? settings.failed;
    return;
  }
  if (!settings.challenge) { location.assign(settings.returnTo); return; }
  const handOver = await post("/electron/hand-over", { state: settings.state, code_challenge: settings.challenge });
  const { identifier } = await handOver.json();
  const record = btoa(JSON.stringify({ identifier, state: settings.state }))
    .replaceAll("+", "-").replaceAll("/", "_").replaceAll("=", "");
  document.querySelector("main").textContent = settings.done;
  location.assign(settings.callback + record);
});
document.querySelector(".link")?.addEventListener("click", async () => {
  const email = form.querySelector("#email");
  if (!email.reportValidity()) return;
  const answer = await post("/request-password-reset", { email: email.value, redirectTo: settings.newPassword }).catch(() => ({}));
  document.querySelector("[role=alert]").textContent = answer.ok ? "" : settings.notSent;
  document.querySelector("[role=status]").textContent = answer.ok ? settings.sent : "";
});
</script>`,
  });
}

/** Leads back only to pages of the platform itself. */
export function safeReturn(address: string | null, origin: string): string | null {
  if (!address || !URL.canParse(address, origin)) return null;
  const target = new URL(address, origin);
  return target.origin === origin ? target.pathname + target.search + target.hash : null;
}
