import { type ChangeEvent, useState } from "react";
import { localNumber, plainNumber } from "#sdk/locale";
import { useLocale } from "#ui/environment";

/** For a number that is kept as text. It stays as somebody types it until he leaves the field. */
export function useNumberText(kept: string, keep: (text: string) => void) {
  const locale = useLocale();
  const [typed, setTyped] = useState<string | null>(null);
  return {
    value: typed ?? localNumber(kept, locale),
    onChange({ currentTarget: { value } }: ChangeEvent<HTMLInputElement>): void {
      setTyped(value);
      keep(plainNumber(value, locale) ?? value.trim());
    },
    onBlur: () => setTyped(null),
  };
}
