import { pageFrame, scriptValue } from "./page-frame";

const words = {
  en: {
    title: "Choose a new password",
    password: "New password",
    submit: "Save password",
    expired: "This link has expired. Ask for a new one in your profile.",
    done: "Your new password is saved. You can go back to the Trovela Dashboard.",
  },
  de: {
    title: "Neues Passwort wählen",
    password: "Neues Passwort",
    submit: "Passwort speichern",
    expired: "Dieser Link ist abgelaufen. Im Profil lässt sich ein neuer anfordern.",
    done: "Das neue Passwort ist gespeichert. Sie können zum Trovela Dashboard zurückkehren.",
  },
};

/** Where the link of a password mail leads. */
export function newPasswordPage(language: "de" | "en", query: URLSearchParams): string {
  const text = words[language];
  const page = { language, title: text.title, hasLogo: true };
  const token = query.get("token");
  if (!token) return pageFrame({ ...page, body: `<p>${text.expired}</p>` });
  return pageFrame({
    ...page,
    body: `<form><label for="password">${text.password}</label>
<input id="password" type="password" autocomplete="new-password" required autofocus>
<p role="alert"></p><button>${text.submit}</button></form>
<script>
const settings = ${scriptValue({ token, language, done: text.done, expired: text.expired })};
document.querySelector("form").addEventListener("submit", async (event) => {
  event.preventDefault();
  const answer = await fetch("/auth/api/reset-password", {
    method: "POST",
    headers: { "content-type": "application/json", "accept-language": settings.language },
    body: JSON.stringify({ token: settings.token, newPassword: document.querySelector("input").value }),
  });
  const { code, message } = answer.ok ? {} : await answer.json().catch(() => ({}));
  if (answer.ok) document.querySelector("main").textContent = settings.done;
  else document.querySelector("[role=alert]").textContent = code === "INVALID_TOKEN" ? settings.expired : message;
});
</script>`,
  });
}
