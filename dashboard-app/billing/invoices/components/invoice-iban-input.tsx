import { useLayoutEffect, useRef } from "react";
import { formatIban, normalizeIban } from "#app/plans-payments/iban";
import { Field } from "#ui/fields";
import { InvoiceInput } from "./invoice-input";

type InvoiceIbanInputProps = {
  value: string;
  onChange: (value: string) => void;
  /** The user has left the field, or a submission has found it wrong. */
  onBlur: () => void;
  error?: string | undefined;
};

/** Where the caret stands after so many characters of an IBAN that is written in groups of four. */
export const ibanCaret = (charactersBefore: number, length: number): number =>
  Math.min(length, charactersBefore + Math.floor(Math.max(0, charactersBefore - 1) / 4));

/** An IBAN, put into groups while it is typed. */
export function InvoiceIbanInput({ value, onChange, onBlur, error }: InvoiceIbanInputProps) {
  const input = useRef<HTMLInputElement>(null);
  const caret = useRef<number | null>(null);

  // The browser puts the caret at the end of a text that it has not typed itself.
  useLayoutEffect(() => {
    if (caret.current === null) return;
    input.current?.setSelectionRange(caret.current, caret.current);
    caret.current = null;
  });

  return (
    <Field label="IBAN" error={error}>
      <InvoiceInput
        ref={input}
        name="invoiceIban"
        value={value}
        required
        dir="ltr"
        autoCapitalize="characters"
        autoComplete="off"
        autoCorrect="off"
        spellCheck={false}
        placeholder="DE00 0000 0000 0000 0000 00"
        onChange={({ currentTarget }) => {
          const grouped = formatIban(currentTarget.value);
          const before = normalizeIban(currentTarget.value.slice(0, currentTarget.selectionStart ?? undefined));
          caret.current = ibanCaret(before.length, grouped.length);
          onChange(grouped);
        }}
        onBlur={onBlur}
        onInvalid={onBlur}
      />
    </Field>
  );
}
