/*
 * Collects stars, reasons, a note, a tip and the wish to keep the carrier, and hands them to the
 * caller as one rating on submit. The number of stars steers the rest: it decides whether reasons
 * and a note are asked for and whether the carrier is offered as a favourite. A form that changes
 * a saved rating starts from its stars and comment, shows the note at once and leaves out tip and
 * favourite. Nothing is sent from here; the caller reports back through `disabled` and
 * `hasFailed`.
 */
import { useId, useRef, useState } from "react";
import { formatMoney } from "#app/runtime";
import { useUnsavedChanges } from "#app/runtime/records";
import { useLocale, useTranslations } from "#ui/environment";
import { Checkbox, StandardTextarea } from "#ui/fields";
import { arrowStep, Button } from "#ui/foundation";
import {
  asksForFeedback,
  type FavoriteTarget,
  FEEDBACK_REASONS,
  favoriteForStars,
  MAX_NOTE_LENGTH,
  ratingComment,
  STARS,
  TIP_AMOUNTS_CENTS,
} from "./rating-rules";
import { StarIcon } from "./stars";
import type { TipOffer } from "./use-order-rating";

/**
 * `tipCents` is 0 without a tip. `wantsFavorite` is true only if the offer was on screen at
 * submit.
 */
export type RatingInput = { stars: number; comment: string; tipCents: number; wantsFavorite: boolean };

type OrderRatingFormProps = {
  /**
   * May be empty; the question is then asked without a name.
   */
  driverName: string;
  /** The rating that is being changed. */
  saved?: { stars: number; comment: string } | undefined;
  favorite: FavoriteTarget | null;
  /**
   * Null hides the tip amounts.
   */
  tip: TipOffer | null;
  disabled: boolean;
  hasFailed: boolean;
  onSubmit: (rating: RatingInput) => void;
  onCancel: () => void;
};

/** Asks a customer how his transport was. */
export function OrderRatingForm({
  driverName,
  saved,
  favorite,
  tip,
  disabled,
  hasFailed,
  onSubmit,
  onCancel,
}: OrderRatingFormProps) {
  const t = useTranslations("orderSheet.rating");
  const locale = useLocale();
  // 0 means that no star is chosen yet, which keeps the submit button disabled. The saved values
  // are read on mount only, so a later change of `saved` does not overwrite what was entered.
  const [stars, setStars] = useState(saved?.stars ?? 0);
  const [reasons, setReasons] = useState<ReadonlySet<string>>(new Set());
  const [note, setNote] = useState(saved?.comment ?? "");
  const [tipCents, setTipCents] = useState(0);
  // Ticked beforehand, but it counts only together with an offer; see the submit handler.
  const [wantsFavorite, setWantsFavorite] = useState(true);
  // Only the note counts as unsaved, not the stars, reasons or tip. It is trimmed first, so blanks
  // around a saved comment are no change.
  useUnsavedChanges(note.trim() !== (saved?.comment ?? ""), disabled);
  const isEdited = saved !== undefined;
  const hasFeedback = asksForFeedback(stars);
  // A new rating with 3 stars gives null here, one with 4 gives the carrier if there is one.
  const target = isEdited ? null : favoriteForStars(favorite, stars);
  // A carrier that is a favourite already is just mentioned, so the checkbox needs one that isn't.
  const offer = target?.alreadyFavorite ? null : target;
  const money = (cents: number) => formatMoney(cents, tip?.currency, locale, { digits: "auto" });

  const toggle = (reason: string) => {
    // React compares state by identity, so the set is copied rather than changed in place.
    // `delete` returns true if the reason was there, which makes the second step an add only for a
    // reason that was not chosen.
    const next = new Set(reasons);
    if (!next.delete(reason)) next.add(reason);
    setReasons(next);
  };

  // With 4 stars and 500 cents the label names both the count and the amount; with 4 stars and no
  // tip just the count; without stars neither.
  const submitLabel = !stars
    ? t("submit")
    : tipCents
      ? t("submitWithRatingAndTip", { count: stars, amount: money(tipCents) })
      : t("submitWithRating", { count: stars });

  return (
    <form
      className="flex flex-col items-start gap-4"
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and load the page anew.
        event.preventDefault();
        // Reasons and note stay in the state when the stars change, and `ratingComment` drops what
        // no longer fits: "vehicle" chosen at 3 stars is not sent once a new rating goes up to 5.
        const comment = ratingComment({ stars, reasons, note, isEdited }, (reason) => t(`feedback.${reason}`));
        // The checkbox state is still true when no offer was shown, so the offer has to be tested
        // too.
        onSubmit({ stars, comment, tipCents, wantsFavorite: offer !== null && wantsFavorite });
      }}
    >
      <div className="flex flex-col gap-1">
        <p className="font-medium">{driverName ? t("questionWithName", { name: driverName }) : t("question")}</p>
        <div className="flex flex-wrap items-center gap-x-3">
          <StarChoice stars={stars} disabled={disabled} onChange={setStars} />
          {stars > 0 && <span>{t(`scale.${stars as (typeof STARS)[number]}`)}</span>}
        </div>
      </div>
      {offer && (
        <FavoriteSaveOption
          target={offer}
          checked={wantsFavorite}
          disabled={disabled}
          onCheckedChange={setWantsFavorite}
        />
      )}
      {target?.alreadyFavorite && (
        <p className="text-trovela-grey">{t("favorite.alreadySaved", { name: target.name })}</p>
      )}
      {hasFeedback && (
        <Choices title={t("feedbackTitle")}>
          {FEEDBACK_REASONS.map((reason) => (
            <Button
              key={reason}
              variant="outline"
              size="chat"
              disabled={disabled}
              aria-pressed={reasons.has(reason)}
              onClick={() => toggle(reason)}
            >
              {t(`feedback.${reason}`)}
            </Button>
          ))}
        </Choices>
      )}
      {(hasFeedback || isEdited) && (
        <StandardTextarea
          label={t("noteLabel")}
          minRows={3}
          maxLength={MAX_NOTE_LENGTH}
          containerClassName="w-full"
          containerStyle={{ "--st-font-size": "14px", "--st-border-radius": "8px" }}
          value={note}
          disabled={disabled}
          onChange={({ target: field }) => setNote(field.value)}
        />
      )}
      {!isEdited && tip && (
        <Choices title={t("tipTitle")}>
          {TIP_AMOUNTS_CENTS.map((cents) => (
            <Button
              key={cents}
              variant="outline"
              size="chat"
              disabled={disabled}
              aria-pressed={cents === tipCents}
              aria-label={t("tipAmountLabel", { amount: money(cents) })}
              onClick={() => setTipCents(cents === tipCents ? 0 : cents)}
            >
              {money(cents)}
            </Button>
          ))}
          {tipCents > 0 && (
            <p className="w-full text-trovela-grey text-xs">{t("tipChargedWith", { method: tip.methodLabel })}</p>
          )}
        </Choices>
      )}
      {hasFailed && (
        <p role="alert" className="text-destructive">
          {t("submitError")}
        </p>
      )}
      <div className="flex flex-wrap items-center gap-4">
        <Button type="submit" size="chat" disabled={disabled || stars === 0}>
          {submitLabel}
        </Button>
        {isEdited && (
          <Button variant="link" size="auto" className="text-sm" onClick={onCancel}>
            {t("cancelChange")}
          </Button>
        )}
      </div>
    </form>
  );
}

function Choices({ title, children }: { title: string; children: React.ReactNode }) {
  // Ties the title to its own group, as the form can show two of these at once.
  const id = useId();
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset's legend does not fit into the row's layout.
    <div role="group" aria-labelledby={id} className="flex flex-wrap items-center gap-2">
      <p id={id} className="w-full font-medium">
        {title}
      </p>
      {children}
    </div>
  );
}

/**
 * `stars` is 0 while nothing is chosen, else 1 to 5.
 */
type StarChoiceProps = { stars: number; disabled: boolean; onChange: (stars: number) => void };

/** Stars to press; the arrow keys move the choice. */
function StarChoice({ stars, disabled, onChange }: StarChoiceProps) {
  const t = useTranslations("orderSheet.rating");
  // Holds the buttons for `move`. Just one star is in the tab order, the chosen one or the first
  // if none is chosen, so the others are reached with the arrow keys.
  const group = useRef<HTMLDivElement>(null);
  const move = (step: number) => {
    // Stops at both ends instead of wrapping: from 5 a step up stays at 5, and from 0 a step
    // either way lands on 1.
    const next = Math.min(STARS.length, Math.max(1, stars + step));
    onChange(next);
    // The buttons stand in the order of `STARS`, so star 4 is at index 3. Focus has to be moved by
    // hand, or it would stay on the star that has just left the tab order.
    group.current?.querySelectorAll("button")[next - 1]?.focus();
  };
  return (
    <div
      ref={group}
      role="radiogroup"
      aria-label={t("starsGroupLabel")}
      className="flex"
      onKeyDown={(event) => {
        // Up adds a star and down takes one away; for other keys `arrowStep` decides. A step of 0
        // or none leaves the choice alone.
        const step = { ArrowUp: 1, ArrowDown: -1 }[event.key] ?? arrowStep(event);
        if (step) move(step);
      }}
    >
      {STARS.map((value) => (
        // biome-ignore lint/a11y/useSemanticElements: a native radio cannot be a star.
        <button
          key={value}
          type="button"
          role="radio"
          aria-checked={value === stars}
          aria-label={t("starsLabel", { count: value })}
          tabIndex={value === (stars || 1) ? 0 : -1}
          disabled={disabled}
          onClick={() => onChange(value)}
          className="rounded-md p-1.5 outline-none first:-ms-1.5 focus-visible:ring-2 focus-visible:ring-trovela-blue disabled:opacity-50"
        >
          <StarIcon isFilled={value <= stars} />
        </button>
      ))}
    </div>
  );
}

type FavoriteSaveOptionProps = {
  target: FavoriteTarget;
  checked: boolean;
  disabled: boolean;
  onCheckedChange: (checked: boolean) => void;
};

/** Offers to keep a carrier with which a customer was content. */
function FavoriteSaveOption({ target, checked, disabled, onCheckedChange }: FavoriteSaveOptionProps) {
  // The second line names the driver only for a fleet with a known driver. A single driver has no
  // `driverName`, and an empty one counts the same, so both get the other text.
  const t = useTranslations("orderSheet.rating.favorite");
  return (
    <label className="flex items-start gap-2.5">
      <Checkbox checked={checked} disabled={disabled} onCheckedChange={onCheckedChange} />
      <span>
        <span className="block font-medium leading-4.5">{t("save", { name: target.name })}</span>
        <span className="text-trovela-grey text-xs">
          {target.driverName ? t("fleetOf", { driverName: target.driverName }) : t("askFirst")}
        </span>
      </span>
    </label>
  );
}
