/**
 * Leads to the first field below `root` whose text could not be read, and tells whether there is one. Fields mark it with
 * `data-unread`, since their value then is empty or an old one, and hear of it as of any other flaw, by `onInvalid`. Ask before
 * it is used outside a form.
 */
export function focusUnread(root: ParentNode | null): boolean {
  const fields = root?.querySelectorAll<HTMLInputElement>("input:enabled") ?? [];
  const unread = [...fields].find((field) => "unread" in field.dataset || field.validity.badInput);
  unread?.focus();
  unread?.dispatchEvent(new Event("invalid", { cancelable: true }));
  return unread !== undefined;
}

/** Keeps forms from being sent while something in them could not be read. Ends with the function that is given back. */
export function holdUnreadForms(document: Document): () => void {
  const check = (event: SubmitEvent) => {
    if (!(event.target instanceof HTMLFormElement) || !focusUnread(event.target)) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  document.addEventListener("submit", check, true);
  return () => document.removeEventListener("submit", check, true);
}
