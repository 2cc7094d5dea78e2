const TEXTS = {
  en: "No connection. You can go on as soon as you are online again.",
  de: "Keine Verbindung. Sobald Sie wieder online sind, geht es weiter.",
};

/** It needs no code or texts that may themselves be missing. Returns the function that takes it away. */
export function sayThatLineIsGone(): () => void {
  const notice = Object.assign(document.createElement("p"), {
    role: "status",
    className:
      "pointer-events-none fixed inset-x-4 bottom-4 z-(--layer-toast) mx-auto w-fit rounded-md border border-amber-border " +
      "bg-amber-bg px-4 py-2 text-amber-text text-sm shadow-float",
    textContent: document.documentElement.lang.startsWith("en") ? TEXTS.en : TEXTS.de,
  });
  document.body.append(notice);
  return () => notice.remove();
}
