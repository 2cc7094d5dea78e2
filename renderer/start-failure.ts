const TEXTS = {
  en: {
    title: "Oops, something went wrong",
    text: "The dashboard could not start. Please try again.",
    retry: "Try again",
  },
  de: {
    title: "Ups, etwas ist schiefgelaufen",
    text: "Das Dashboard konnte nicht starten. Bitte versuche es erneut.",
    retry: "Erneut versuchen",
  },
};

/** Says that the dashboard did not start. It needs nothing of what may have failed, the texts' catalogs included. */
export function showStartFailure(): void {
  const language = window.location.pathname.split("/")[1] || navigator.language;
  const texts = language.startsWith("de") ? TEXTS.de : TEXTS.en;
  const title = document.createElement("h1");
  title.textContent = texts.title;
  const text = document.createElement("p");
  text.textContent = texts.text;
  const retry = document.createElement("button");
  retry.type = "button";
  retry.textContent = texts.retry;
  retry.addEventListener("click", () => window.location.reload());
  const screen = document.createElement("main");
  screen.role = "alert";
  screen.className = "start-failure";
  screen.append(title, text, retry);
  document.body.replaceChildren(screen);
  retry.focus();
}
