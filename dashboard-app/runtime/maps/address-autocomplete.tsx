import { type KeyboardEvent, type ReactNode, useEffect, useId, useRef, useState } from "react";
import { useTranslations } from "#ui/environment";
import { StandardInput, type StandardInputProps } from "#ui/foundation";
import { requestPlaceDetails } from "./maps-client";
import { type PickedAddress, toPickedAddress } from "./picked-address";
import { PlacePredictionList } from "./place-prediction-list";
import { type PredictionEntry, usePlacePredictions } from "./use-place-predictions";

export type AddressAutocompleteProps = Pick<StandardInputProps, "id" | "placeholder" | "disabled" | "size"> & {
  label: ReactNode;
  value: string;
  language?: string;
  /** Two letters. */
  country?: string;
  /** "worldwide" only prefers the country's places. */
  searchScope?: "country" | "worldwide";
  startIcon?: ReactNode;
  errorText?: ReactNode;
  onChange: (text: string) => void;
  onBlur?: () => void;
  onPick: (address: PickedAddress) => void;
};

/** A field for an address: it offers places while somebody types, and fills in the one that is picked. */
export function AddressAutocomplete({
  value,
  language = "en",
  country,
  searchScope = "country",
  onChange,
  onBlur,
  onPick,
  ...field
}: AddressAutocompleteProps) {
  const t = useTranslations("onboarding.dashboard.organization");
  const listId = useId();
  const container = useRef<HTMLDivElement>(null);
  const closing = useRef<number>(undefined);
  const picking = useRef<AbortController>(undefined);
  const [text, setText] = useState(value);
  const [isOpen, setOpen] = useState(false);
  const [hasTyped, setTyped] = useState(false);
  const [activeIndex, setActiveIndex] = useState(-1);

  const countryCode = /^[a-z]{2}$/i.test(country ?? "") ? country?.toLowerCase() : undefined;
  const { entries, isSearching, sessionToken } = usePlacePredictions({
    text,
    enabled: isOpen,
    request:
      searchScope === "worldwide"
        ? { language, country: [], ...(countryCode && { region: countryCode }) }
        : { language, ...(countryCode && { country: countryCode }) },
  });
  const shown = isOpen && !isSearching ? entries : [];
  const isListVisible = isOpen && (isSearching || entries.length > 0);
  const optionId = (index: number) => `${listId}-${index}`;

  useEffect(() => {
    if (!isOpen) return;
    const closeOutside = ({ target }: PointerEvent) => {
      if (!container.current?.contains(target as Node)) setOpen(false);
    };
    document.addEventListener("pointerdown", closeOutside);
    return () => document.removeEventListener("pointerdown", closeOutside);
  }, [isOpen]);

  useEffect(
    () => () => {
      window.clearTimeout(closing.current);
      picking.current?.abort();
    },
    [],
  );

  function edit(next: string): void {
    // Whoever types on has changed their mind about the place that is still being looked up.
    picking.current?.abort();
    setText(next);
    setActiveIndex(-1);
    setTyped(true);
    setOpen(true);
    onChange(next);
  }

  async function pick(entry: PredictionEntry): Promise<void> {
    picking.current?.abort();
    const lookup = new AbortController();
    picking.current = lookup;
    const answer = await requestPlaceDetails(
      { placeId: entry.placeId, language, ...(sessionToken.current && { sessionToken: sessionToken.current }) },
      lookup.signal,
    ).catch(() => undefined);
    if (answer?.status !== "OK" || !answer.result || lookup.signal.aborted) return;

    const address = toPickedAddress(answer.result, entry.placeId);
    const line = address.street || address.formattedAddress || entry.description;
    sessionToken.current = undefined;
    setText(line);
    setOpen(false);
    setActiveIndex(-1);
    onChange(line);
    onPick(address);
  }

  function open(): void {
    setText(value);
    setTyped(false);
    setOpen(true);
  }

  /** What a key does here; nothing for keys that are the field's or the page's own. */
  function actionOf(key: string): (() => void) | undefined {
    const active = shown[activeIndex];
    if (key === "Escape" && isListVisible) return () => setOpen(false);
    if (key === "Enter" && active) return () => pick(active);
    // The places are not there yet, and the form around the field would be sent without one.
    if (key === "Enter" && hasTyped && isOpen && isSearching) return () => {};
    // Nor is it sent past the places that have just come: the first is marked, and taken by the next press.
    if (key === "Enter" && hasTyped && shown.length > 0) return () => setActiveIndex(0);
    if (key === "ArrowDown" && !isOpen) return open;
    if (key === "ArrowDown" && shown.length > 0) return () => setActiveIndex((activeIndex + 1) % shown.length);
    if (key === "ArrowUp" && shown.length > 0) {
      return () => setActiveIndex(activeIndex > 0 ? activeIndex - 1 : shown.length - 1);
    }
    return undefined;
  }

  function handleKey(event: KeyboardEvent): void {
    const action = actionOf(event.key);
    if (!action) return;
    // A drawer around the field must not close with the list, nor a form be sent by the pick.
    event.preventDefault();
    event.stopPropagation();
    action();
  }

  return (
    <div ref={container} className="relative">
      <StandardInput
        {...field}
        role="combobox"
        autoComplete="off"
        aria-autocomplete="list"
        aria-expanded={shown.length > 0}
        aria-controls={shown.length > 0 ? listId : undefined}
        aria-activedescendant={shown[activeIndex] ? optionId(activeIndex) : undefined}
        value={isOpen ? text : value}
        onChange={(event) => edit(event.target.value)}
        onKeyDown={handleKey}
        onFocus={() => {
          window.clearTimeout(closing.current);
          open();
        }}
        onBlur={() => {
          // A press on an entry by other means than the pointer may take the focus first.
          closing.current = window.setTimeout(() => setOpen(false));
          onBlur?.();
        }}
      />
      {isListVisible && (
        <PlacePredictionList
          id={listId}
          optionId={optionId}
          entries={shown}
          activeIndex={activeIndex}
          label={field.label}
          searchingText={isSearching ? t("searching") : undefined}
          onPick={pick}
        />
      )}
    </div>
  );
}
