/*
 * Plays the provider's consent screen in the browser. The state in the path leads to a pending
 * sign-in; without `end` the page shows two buttons, and either one submits the form to the same
 * address with `end` set. That second request ends the sign-in and returns a script that posts the
 * outcome to the opening window and closes the page.
 */
import { pageFrame } from "../auth/page-frame";
import type { Backend } from "../backend";
import { connectorAccounts } from "./connector-accounts";

const TEXTS = {
  de: {
    title: "Zugriff auf E-Mails und Kalender",
    allow: "Erlauben",
    deny: "Ablehnen",
    done: "Du kannst dieses Fenster schließen.",
  },
  en: { title: "Access to email and calendar", allow: "Allow", deny: "Decline", done: "You can close this window." },
};

const NAMES = { microsoft: "Microsoft 365", google: "Google Workspace" };

/** The provider's page for a sign-in. `?end=allow` is what its button does; the page then tells the one that opened it. */
export function answerConnectorPage(backend: Backend, request: Request): Response | null {
  const { pathname, searchParams } = new URL(request.url);
  // A path of another shape gives no state, so the lookup finds no sign-in and the answer is null,
  // as it is for a state already used up.
  const [, state = ""] = /^\/connector-sign-in\/([\w-]+)$/.exec(pathname) ?? [];
  const accounts = connectorAccounts(backend);
  // Read before `endSignIn` deletes the entry, because the message further down still needs the
  // provider.
  const signIn = accounts.signInOf(state);
  if (!signIn) return null;

  const language = signIn.language === "de" ? "de" : "en";
  const texts = TEXTS[language];
  const end = searchParams.get("end");
  let body = `<p>${NAMES[signIn.provider]}</p><form><button name="end" value="allow">${texts.allow}</button><button name="end" value="deny">${texts.deny}</button></form>`;
  if (end) {
    // Any value other than `allow` counts as declined.
    const success = end === "allow";
    accounts.endSignIn(state, success);
    const result = {
      type: "trovela:assistant-connector",
      provider: signIn.provider,
      success,
      code: success ? null : "access_denied",
    };
    body = `<p>${texts.done}</p><script>opener?.postMessage(${JSON.stringify(result)}, "*"); close()</script>`;
  }
  const page = pageFrame({ language, title: texts.title, body });
  return new Response(page, { headers: { "content-type": "text/html; charset=utf-8" } });
}
