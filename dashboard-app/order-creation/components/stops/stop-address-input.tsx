import { type KeyboardEvent, useId, useRef, useState } from "react";
import {
  type AddressSearchScope,
  draftStopActivity,
  isStopArea,
  missingStopPart,
  type OrderStop,
  type StopPlace,
  usePlaceSearch,
  withPlace,
  withSuggestion,
} from "#app/order-creation";
import {
  type Coordinates,
  filterPlaceSuggestions,
  type RecentPlaceSuggestion,
  type SavedPlaceSuggestion,
} from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { Button, cn } from "#ui/foundation";
import { AnchoredDropdown } from "./anchored-dropdown";
import { type PlaceOption, PlaceOptionList, placeOptionId, placeOptionKey } from "./place-options";

export type KnownPlaces = {
  savedPlaces?: readonly SavedPlaceSuggestion[] | undefined;
  recentPlaces?: readonly RecentPlaceSuggestion[] | undefined;
};

const FIRST_PLACE = "first";
const ADDRESS_LABELS = { pickup: "pickupLocation", dropoff: "dropoffLocation", stop: "stopLocation" } as const;
const MISSING_PLACES = {
  pickup: "pickupCoordinatesRequired",
  dropoff: "dropoffCoordinatesRequired",
  stop: "stopCoordinatesRequired",
} as const;
const NO_PLACES: readonly never[] = [];

/** A house number belongs behind its street: "Hauptstraße |, 51373 Leverkusen". */
const withRoomForNumber = (address: string) => address.replace(/\s*,/, " ,");
const ROOM_FOR_NUMBER = /\s+,/;

type StopAddressInputProps = KnownPlaces & {
  id: string;
  stop: OrderStop;
  searchScope: AddressSearchScope;
  /** Places around here come first. */
  near?: Coordinates | undefined;
  autoFocus?: boolean;
  /** Is told what becomes of the stop, which may have changed while its place was looked up. */
  onPick: (change: (stop: OrderStop) => OrderStop) => void;
  /** The best place is being looked up; the next address can be typed meanwhile. */
  onGoOn?: () => void;
  /** The field is left without a pick; what was typed belongs to the stop. */
  onLeave: (typed: string) => void;
  onCancel?: (() => void) | undefined;
};

/** Searches the address of a stop. Enter takes the place that is marked, at first the best one. */
export function StopAddressInput({
  id,
  stop,
  searchScope,
  near,
  savedPlaces = NO_PLACES,
  recentPlaces = NO_PLACES,
  autoFocus,
  onPick,
  onGoOn,
  onLeave,
  onCancel,
}: StopAddressInputProps) {
  const t = useTranslations("book.form");
  const tScreen = useTranslations("locationSearchScreen");
  const tMissing = useTranslations("fleetBookingPage.public.validation");
  const listId = useId();
  const labelId = useId();
  const [frame, setFrame] = useState<HTMLDivElement | null>(null);
  const isNumberMissing = isStopArea(stop) && missingStopPart(stop) === "houseNumber";
  const [text, setText] = useState(() => (isNumberMissing ? withRoomForNumber(stop.address) : stop.address));
  const [isOpen, setOpen] = useState(false);
  const [activeIndex, setActiveIndex] = useState(0);
  const [pickingKey, setPickingKey] = useState<string>();
  const [hasPickFailed, setPickFailed] = useState(false);
  const picking = useRef<AbortController>(undefined);
  // The field goes away with its pick, and some browsers call that leaving it.
  const isSettled = useRef(false);

  const typed = text.replace(ROOM_FOR_NUMBER, ",");
  // An address that is already there is no search yet.
  const query = typed === stop.address && stop.latitude !== undefined ? "" : typed;
  const search = usePlaceSearch({ query, scope: searchScope, near, enabled: isOpen });
  const known = filterPlaceSuggestions({ query, saved: [...savedPlaces], recent: [...recentPlaces] });
  const familiar = [...known.saved, ...known.recent];
  const found = search.predictions
    .filter(({ title }) => !familiar.some((place) => place.title === title))
    .map((prediction) => ({ ...prediction, source: "found" as const }));
  const options: PlaceOption[] = isOpen ? [...familiar, ...found] : [];
  const active = options[activeIndex];

  function edit(next: string): void {
    // Whoever types on has changed their mind about the place that is still being looked up.
    picking.current?.abort();
    setPickingKey(undefined);
    setPickFailed(false);
    setText(next);
    setActiveIndex(0);
    setOpen(true);
  }

  function settle(change: (stop: OrderStop) => OrderStop): void {
    isSettled.current = true;
    onPick(change);
  }

  async function pick(option: PlaceOption): Promise<void> {
    picking.current?.abort();
    if (option.source !== "found") return settle((current) => withSuggestion(current, option));
    await lookUp(placeOptionKey(option), async (signal) => search.resolvePlace(option, signal));
  }

  /** Takes the best place for what was typed, which is still being searched. */
  async function pickFirst(): Promise<void> {
    picking.current?.abort();
    await lookUp(FIRST_PLACE, async (signal) => {
      const first = await search.findFirst(typed);
      if (first && !signal.aborted) return search.resolvePlace(first, signal);
    });
  }

  async function lookUp(key: string, find: (signal: AbortSignal) => Promise<StopPlace | undefined>): Promise<void> {
    const lookup = new AbortController();
    picking.current = lookup;
    setPickingKey(key);
    setPickFailed(false);
    onGoOn?.();
    /** Whoever has gone on to the next address finds this one marked. */
    const giveUp = () => {
      setPickingKey(undefined);
      if (document.activeElement?.id !== id) onLeave(typed);
    };
    try {
      const place = await find(lookup.signal);
      if (lookup.signal.aborted) return;
      if (!place) return giveUp();
      setPickingKey(undefined);
      settle((current) => withPlace(current, place));
    } catch {
      if (lookup.signal.aborted) return;
      giveUp();
      setPickFailed(true);
    }
  }

  function takeMarked(): void {
    const isChosen = active && (activeIndex > 0 || active.source !== "found");
    if (search.isSearching && !isChosen) pickFirst();
    else if (active) pick(active);
  }

  function handleKey(event: KeyboardEvent): void {
    const { key } = event;
    const isListKey = options.length > 0 && ["ArrowDown", "ArrowUp"].includes(key);
    const isEscape = key === "Escape" && (isOpen || onCancel !== undefined);
    if (!isListKey && !isEscape && key !== "Enter") return;
    // A drawer around the field must not close with the list, nor a form be sent by the pick.
    event.preventDefault();
    event.stopPropagation();
    if (key === "ArrowDown") setActiveIndex((activeIndex + 1) % options.length);
    else if (key === "ArrowUp") setActiveIndex((activeIndex - 1 + options.length) % options.length);
    else if (key === "Enter") takeMarked();
    else if (isOpen && (options.length > 0 || shownNotice)) setOpen(false);
    else {
      isSettled.current = true;
      onCancel?.();
    }
  }

  const notice = () => {
    if (search.hasFailed || hasPickFailed) {
      return (
        <p role="alert" className="flex items-center justify-between gap-3 px-3 py-2 text-destructive text-sm">
          {search.hasFailed ? t("unavailable") : tScreen("placeDetailsUnavailable")}
          {search.hasFailed && <RetryButton onRetry={() => search.retry()} />}
        </p>
      );
    }
    const message = search.isSearching ? t("loadingSuggestions") : search.isEmpty && t("noSuggestions");
    if (!message || options.length > 0) return null;
    return (
      <p role="status" className="px-3 py-2 text-sm text-trovela-grey">
        {message}
      </p>
    );
  };
  const shownNotice = isOpen ? notice() : null;
  const loads = draftStopActivity(stop) === "load";
  const label = t(ADDRESS_LABELS[stop.type]);
  // Whoever comes back to the field reads and hears it until he types on.
  const isLeft = !isOpen || typed === stop.address;
  const isUnknown = isLeft && !pickingKey && stop.address.trim() !== "" && stop.latitude === undefined;

  return (
    <div
      ref={setFrame}
      className={cn(
        "flex h-(--field-roomy) w-full min-w-0 cursor-text flex-col justify-center rounded-field border-2 border-trovela-creme",
        "bg-white px-3 transition-colors focus-within:border-trovela-navy hover:border-trovela-navy",
        isUnknown && "border-amber-border",
      )}
    >
      <label
        id={labelId}
        htmlFor={id}
        className={cn("truncate text-xs", isUnknown ? "text-amber-text" : "text-trovela-grey")}
      >
        {isUnknown ? tMissing(MISSING_PLACES[stop.type]) : label}
      </label>
      <input
        id={id}
        role="combobox"
        autoComplete="off"
        spellCheck={false}
        // biome-ignore lint/a11y/noAutofocus: the user has just asked to edit this address.
        autoFocus={autoFocus}
        aria-label={label}
        aria-describedby={isUnknown ? labelId : undefined}
        aria-invalid={isUnknown || undefined}
        aria-busy={pickingKey !== undefined || undefined}
        aria-autocomplete="list"
        aria-expanded={options.length > 0}
        aria-controls={options.length > 0 ? listId : undefined}
        aria-activedescendant={active && placeOptionId(listId, activeIndex)}
        placeholder={tScreen(loads ? "titlePickup" : "titleDropoff")}
        value={text}
        onChange={(event) => edit(event.target.value)}
        onKeyDown={handleKey}
        onFocus={(event) => {
          setOpen(true);
          const gap = isNumberMissing ? text.search(ROOM_FOR_NUMBER) + 1 : 0;
          if (gap > 0) event.target.setSelectionRange(gap, gap);
          else event.target.select();
        }}
        onBlur={() => {
          setOpen(false);
          if (!pickingKey && !isSettled.current) onLeave(typed);
        }}
        className="w-full min-w-0 bg-transparent text-[15px] leading-5 outline-none placeholder:text-trovela-grey-muted"
      />
      {(options.length > 0 || shownNotice) && (
        <AnchoredDropdown anchor={frame}>
          <PlaceOptionList
            id={listId}
            label={label}
            options={options}
            activeIndex={activeIndex}
            pickingKey={pickingKey}
            notice={shownNotice}
            onPick={pick}
          />
        </AnchoredDropdown>
      )}
    </div>
  );
}

/** Leaves the focus in the field, which would close the list else. */
function RetryButton({ onRetry }: { onRetry: () => void }) {
  const t = useTranslations("common");
  return (
    <Button
      variant="link"
      size="auto"
      className="text-sm"
      onMouseDown={(event) => event.preventDefault()}
      onClick={onRetry}
    >
      {t("retry")}
    </Button>
  );
}
