/**
 * Clears the page and puts a message with a reload button in its place, built with plain DOM calls
 * and the texts held here.
 */
const TEXTS = {
  en: { title: "The dashboard could not start", text: "Please try again.", retry: "Try again" },
  de: {
    title: "Das Dashboard konnte nicht starten",
    text: "Bitte versuchen Sie es noch einmal.",
    retry: "Erneut versuchen",
  },
};

/** Says that the dashboard did not start. It needs nothing of what may have failed, the texts' catalogs included. */
export function showStartFailure(): void {
  // `/de/fleet` gives `de`; at `/` that part is empty and the browser's language counts, such as
  // `de-AT`. Whatever does not begin with `de` gets English.
  const language = window.location.pathname.split("/")[1] || navigator.language;
  const texts = language.startsWith("de") ? TEXTS.de : TEXTS.en;
  const title = createElement("h1", texts.title, "text-2xl font-semibold");
  const text = createElement("p", texts.text, "text-trovela-grey");
  const retry = createElement(
    "button",
    texts.retry,
    "mt-4 h-13 rounded-md bg-trovela-navy px-6 font-semibold text-white hover:bg-trovela-blue",
  );
  retry.type = "button";
  retry.addEventListener("click", () => window.location.reload());
  const screen = createElement("main", "", "flex min-h-dvh flex-col items-center justify-center gap-2 p-6 text-center");
  screen.role = "alert";
  screen.append(title, text, retry);
  document.body.replaceChildren(screen);
  // Only an element in the document can take the focus, so this has to follow `replaceChildren`.
  retry.focus();
}

function createElement<Name extends "h1" | "p" | "button" | "main">(name: Name, text: string, className: string) {
  return Object.assign(document.createElement(name), { className, textContent: text });
}
