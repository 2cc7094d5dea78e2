const TEXTS = {
  en: "No connection. You can go on as soon as you are online again.",
  de: "Keine Verbindung. Sobald Sie wieder online sind, geht es weiter.",
};

/** It needs no code or texts that may themselves be missing. Returns the function that takes it away. */
export function sayThatLineIsGone(): () => void {
  const notice = Object.assign(document.createElement("p"), {
    role: "status",
    // So low that the buttons at the foot of a page or dialog stay in sight.
    className:
      "pointer-events-none fixed inset-x-0 bottom-0 z-(--layer-toast) truncate border-amber-border border-t " +
      "bg-amber-bg px-2 text-center text-amber-text text-xs",
    textContent: document.documentElement.lang.startsWith("en") ? TEXTS.en : TEXTS.de,
  });
  document.body.append(notice);
  return () => notice.remove();
}
