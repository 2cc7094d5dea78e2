import type { ChangeEvent } from "react";
import { localNumber, plainNumber } from "#sdk/locale";
import { useLocale } from "#ui/environment";
import { useTypedText } from "./use-typed-text";

/** For a number that is kept as text. It stays as somebody types it until he leaves the field. */
export function useNumberText(kept: string, keep: (text: string) => void) {
  const locale = useLocale();
  const typed = useTypedText(kept);
  const value = typed.text ?? localNumber(kept, locale);
  const isUnread = value.trim() !== "" && plainNumber(value, locale) === undefined;
  return {
    value,
    "data-unread": isUnread || undefined,
    onChange({ currentTarget: { value } }: ChangeEvent<HTMLInputElement>): void {
      typed.type(value);
      keep(plainNumber(value, locale) ?? value.trim());
    },
    onBlur: () => typed.leave(isUnread),
  };
}
