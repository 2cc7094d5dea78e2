/*
 * Builds the right-click menu as plain data from what lies under the pointer. Four builders each
 * give a group of items or an empty list, and the groups left over are joined with separators.
 * Clicks go to the actions passed in or to Electron's built-in roles, so nothing here touches a
 * window.
 */
import type { ContextMenuParams, MenuItemConstructorOptions } from "electron";
import type { HostTexts } from "#shell/texts";

const MAX_SUGGESTIONS = 5;

export type ContextMenuActions = {
  replaceMisspelling: (word: string) => void;
  addToDictionary: (word: string) => void;
  /** The address to hand to the system, or null when it may not be opened. */
  normalizeLink: (url: string) => string | null;
  openLink: (url: string) => void;
  copyLink: (url: string) => void;
  copyImage: () => void;
};

export type ContextMenuTarget = Pick<
  ContextMenuParams,
  | "dictionarySuggestions"
  | "editFlags"
  | "hasImageContents"
  | "isEditable"
  | "linkURL"
  | "mediaType"
  | "misspelledWord"
  | "selectionText"
>;

/** What a right click offers, in groups. Nothing when there is nothing to offer. */
export function buildContextMenuTemplate(
  target: ContextMenuTarget,
  texts: HostTexts,
  actions: ContextMenuActions,
): MenuItemConstructorOptions[] {
  // Empty groups go before separators are added, so index 0 is the first group that is really
  // shown and no separator leads the menu. With only link and editing items left, the result is
  // link items, separator, editing items.
  return [
    spellingItems(target, texts, actions),
    linkItems(target, texts, actions),
    imageItems(target, texts, actions),
    editingItems(target, texts),
  ]
    .filter((group) => group.length > 0)
    .flatMap((group, index) => (index === 0 ? group : [{ type: "separator" as const }, ...group]));
}

type Items = MenuItemConstructorOptions[];

function spellingItems(target: ContextMenuTarget, texts: HostTexts, actions: ContextMenuActions): Items {
  const { dictionarySuggestions, isEditable, misspelledWord } = target;
  if (!isEditable || !misspelledWord) return [];
  // Keeps the order given and cuts after five; a list of eight loses its last three.
  const suggestions: Items = dictionarySuggestions
    .slice(0, MAX_SUGGESTIONS)
    .map((word) => ({ label: word, click: () => actions.replaceMisspelling(word) }));
  return [
    ...(suggestions.length > 0 ? suggestions : [{ label: texts.noSpellingSuggestions, enabled: false }]),
    { label: texts.addToDictionary, click: () => actions.addToDictionary(misspelledWord) },
  ];
}

function linkItems({ linkURL }: ContextMenuTarget, texts: HostTexts, actions: ContextMenuActions): Items {
  // A refused address removes both items. Otherwise opening and copying use the normalized form,
  // not the raw one.
  const url = linkURL ? actions.normalizeLink(linkURL) : null;
  if (url === null) return [];
  return [
    { label: texts.openLinkInBrowser, click: () => actions.openLink(url) },
    { label: texts.copyLink, click: () => actions.copyLink(url) },
  ];
}

function imageItems(target: ContextMenuTarget, texts: HostTexts, { copyImage }: ContextMenuActions): Items {
  if (target.mediaType !== "image" || !target.hasImageContents) return [];
  return [{ label: texts.copyImage, click: copyImage }];
}

function editingItems({ editFlags, isEditable, selectionText }: ContextMenuTarget, texts: HostTexts): Items {
  // Outside an editable field only copying makes sense, and a selection of mere white space does
  // not count.
  if (!isEditable) return selectionText.trim() ? [{ label: texts.copy, role: "copy" }] : [];
  // This group is never empty in an editable field: what cannot be done is greyed out instead of
  // left out.
  return [
    { label: texts.cut, role: "cut", enabled: editFlags.canCut },
    { label: texts.copy, role: "copy", enabled: editFlags.canCopy },
    { label: texts.paste, role: "paste", enabled: editFlags.canPaste },
    { type: "separator" },
    { label: texts.selectAll, role: "selectAll", enabled: editFlags.canSelectAll },
  ];
}
