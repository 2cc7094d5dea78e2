/*
 * Turns a message into a map from argument name to the way the message uses it, so that two
 * wordings can be compared without formatting either. Braces are evened out, the parser builds a
 * tree, and a recursive walk notes what stands in it, also inside tags and inside the branches of
 * plurals and selects. A message that breaks a rule ends in an exception, not in a partial map.
 */
import { type MessageFormatElement, parse, TYPE } from "@formatjs/icu-messageformat-parser";

export type ArgumentKind = "value" | "number" | "plural" | "select" | "tag";
export type MessageArgument = { kind: ArgumentKind; branches: string[] };

/** The two ways to write an argument mean the same. */
export const withSingleBraces = (message: string) => message.replace(/\{\{\s*(\w+)\s*\}\}/g, "{$1}");

/** The arguments of a message by name. Fails for what the formatter could not read or we don't use. */
export function readArguments(message: string): Map<string, MessageArgument> {
  if (/'[{}<>#]/.test(message)) throw new Error("an apostrophe right before one of { } < > # hides it");
  const found = new Map<string, MessageArgument>();
  const note = (name: string, kind: ArgumentKind, branches: string[] = []) => {
    // A name may occur more than once. A plain value gives way to a later kind that says more, so
    // {n} followed by a plural of n is noted as plural; the first other kind stays.
    if (!found.has(name) || found.get(name)?.kind === "value") found.set(name, { kind, branches });
  };
  const read = (elements: MessageFormatElement[]) => {
    for (const element of elements) {
      if (element.type === TYPE.argument) note(element.value, "value");
      else if (element.type === TYPE.number) note(element.value, "number");
      else if (element.type === TYPE.tag) {
        note(element.value, "tag");
        read(element.children);
      } else if (element.type === TYPE.select || element.type === TYPE.plural) {
        if (element.type === TYPE.plural && (element.offset || element.pluralType === "ordinal")) {
          throw new Error(`{${element.value}} counts in a way that screens don't use`);
        }
        note(element.value, element.type === TYPE.plural ? "plural" : "select", Object.keys(element.options));
        for (const branch of Object.values(element.options)) read(branch.value);
      } else if (element.type === TYPE.date || element.type === TYPE.time) {
        throw new Error(`{${element.value}} is a date: screens hand in the finished text`);
      }
    }
  };
  read(parse(withSingleBraces(message)));
  return found;
}
