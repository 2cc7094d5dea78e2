import { DESKTOP_AUTH_CALLBACK } from "#sdk/addresses";
import { pageFrame, scriptValue } from "./page-frame";

const words = {
  en: {
    title: "Sign in to Trovela",
    email: "E-mail",
    password: "Password",
    submit: "Sign in",
    failed: "E-mail and password don't match.",
    done: "You are signed in. You can go back to the Trovela Dashboard.",
  },
  de: {
    title: "Bei Trovela anmelden",
    email: "E-Mail",
    password: "Passwort",
    submit: "Anmelden",
    failed: "E-Mail und Passwort passen nicht zusammen.",
    done: "Sie sind angemeldet und können zum Trovela Dashboard zurückkehren.",
  },
};

/**
 * The hosted sign-in. The desktop application opens it with a code challenge and gets a one-time record back through its
 * link protocol; a browser page just gets its cookie and goes on to where it wanted to be.
 */
export function signInPage(language: "de" | "en", { searchParams: query, origin }: URL): string {
  const text = words[language];
  const settings = {
    state: query.get("state"),
    challenge: query.get("code_challenge"),
    returnTo: safeReturn(query.get("returnTo"), origin) ?? `/${language}`,
    callback: DESKTOP_AUTH_CALLBACK,
    failed: text.failed,
    done: text.done,
  };
  return pageFrame({
    language,
    title: text.title,
    body: `<form>
<label for="email">${text.email}</label><input id="email" name="email" type="email" autocomplete="username" required autofocus>
<label for="password">${text.password}</label>
<input id="password" name="password" type="password" autocomplete="current-password" required>
<p role="alert"></p><button>${text.submit}</button></form>
<script>
const settings = ${scriptValue(settings)};
const form = document.querySelector("form");
const post = (path, body) => fetch("/auth/api" + path, {
  method: "POST", headers: { "content-type": "application/json" }, body: JSON.stringify(body),
});
form.addEventListener("submit", async (event) => {
  event.preventDefault();
  const { email, password } = Object.fromEntries(new FormData(form));
  const answer = await post("/sign-in/email", { email, password });
  if (!answer.ok) { document.querySelector("[role=alert]").textContent = settings.failed; return; }
  if (!settings.challenge) { location.assign(settings.returnTo); return; }
  const handOver = await post("/electron/hand-over", { state: settings.state, code_challenge: settings.challenge });
  const { identifier } = await handOver.json();
  const record = btoa(JSON.stringify({ identifier, state: settings.state }))
    .replaceAll("+", "-").replaceAll("/", "_").replaceAll("=", "");
  document.querySelector("main").textContent = settings.done;
  location.assign(settings.callback + record);
});
</script>`,
  });
}

/** Leads back only to pages of the platform itself. */
function safeReturn(address: string | null, origin: string): string | null {
  if (!address || !URL.canParse(address, origin)) return null;
  const target = new URL(address, origin);
  return target.origin === origin ? target.pathname + target.search + target.hash : null;
}
