/** Loads the page anew where nothing that has been typed in it can be saved any more, and so without a question. */
export function reloadPage(): void {
  window.addEventListener("beforeunload", (event) => event.stopImmediatePropagation(), { capture: true });
  window.location.reload();
}
