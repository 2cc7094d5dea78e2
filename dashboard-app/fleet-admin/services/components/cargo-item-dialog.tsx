/*
 * Edits one named cargo item in a dialog. The item is copied into local state on mount, each field
 * replaces that copy with a changed one, and submitting hands it to onSave once cargoItemProblems
 * finds nothing. Saving, closing and reloading are left to the parent, which locks the inputs and
 * buttons through isSaving meanwhile. Because the copy is taken once, showing another item needs a
 * new mount, which the parent gets with a new key.
 */
import { type FormEvent, useRef, useState } from "react";
import { EditorDialog, useIsChanged } from "#app/runtime/records";
import { useTranslations } from "#ui/environment";
import { Checkbox, focusInvalid, Switch, useNumberText } from "#ui/fields";
import { Button, Input, Label, Spinner } from "#ui/foundation";
import { CancelButton, DialogFooter, DialogHeader, DialogTitle } from "#ui/overlays";
import { CARGO_MEASURES, type CargoItem, cargoItemProblems } from "../rules/cargo-item";

type CargoItemDialogProps = {
  open: boolean;
  /**
   * Only the starting value of the form; a later change of this prop does not reach what is being
   * typed.
   */
  item: CargoItem;
  /**
   * Changes the title and nothing else; a new item is checked and saved like an old one.
   */
  isNew: boolean;
  isSaving: boolean;
  saveError: boolean;
  onSave: (item: CargoItem) => void;
  onClose: () => void;
  /**
   * Offered beside the save error. The dialog does not reset its own copy of the item when this is
   * called.
   */
  onReload: () => void;
};

/**
 * Each entry is both a boolean field of CargoItem and the translation key of its label, so a new
 * one needs both.
 */
const HANDLING = ["fragile", "keepUpright", "noStacking"] as const;

/** Goods with a name, so that nobody measures them again. */
export function CargoItemDialog({ open, isNew, isSaving, saveError, onSave, onClose, ...props }: CargoItemDialogProps) {
  const t = useTranslations("fleetManagement.services.items");
  const [item, setItem] = useState(props.item);
  const [isAttempted, setAttempted] = useState(false);
  const form = useRef<HTMLFormElement>(null);
  const name = useRef<HTMLInputElement>(null);
  // Worked out anew at each render, so submit judges the values that are on the screen.
  const found = cargoItemProblems(item);
  // Nothing is marked as wrong before the first attempt to submit. After it the marks follow the
  // typing, and a corrected field loses its mark at once.
  const problems = isAttempted ? found : [];

  function submit(event: FormEvent) {
    event.preventDefault();
    setAttempted(true);
    // A second submit during a running save would call onSave again.
    if (isSaving) return;
    // The trimmed name goes only into the saved item: " Crate " is sent as "Crate" while the input
    // keeps what was typed.
    if (found.length === 0) onSave({ ...item, name: item.name.trim() });
    else focusInvalid(form.current);
  }

  return (
    <EditorDialog
      open={open}
      onClose={onClose}
      isSaving={isSaving}
      isChanged={useIsChanged(item)}
      className="max-w-lg"
      showCloseButton={false}
      initialFocus={name}
    >
      <DialogHeader>
        <DialogTitle>{t(isNew ? "addItem" : "editItem")}</DialogTitle>
      </DialogHeader>
      <form ref={form} noValidate onSubmit={submit} className="flex flex-col gap-5 text-sm">
        <fieldset disabled={isSaving} className="grid min-w-0 grid-cols-2 items-start gap-4 sm:grid-cols-4">
          <Input
            ref={name}
            size="sm"
            label={t("name")}
            value={item.name}
            maxLength={200}
            required
            aria-invalid={problems.includes("name")}
            onChange={({ target }) => setItem({ ...item, name: target.value })}
            containerClassName="col-span-full"
          />
          {CARGO_MEASURES.map((measure) => (
            <MeasureInput
              key={measure}
              label={t(measure)}
              value={item[measure]}
              isWrong={problems.includes(measure)}
              onChange={(value) => setItem({ ...item, [measure]: value })}
            />
          ))}
        </fieldset>
        <div className="flex flex-wrap gap-x-6 gap-y-3">
          {HANDLING.map((rule) => (
            <Label key={rule} className="flex items-center gap-2 font-normal text-sm leading-5">
              <Checkbox
                checked={item[rule]}
                disabled={isSaving}
                onCheckedChange={(next) => setItem({ ...item, [rule]: next })}
              />
              {t(rule)}
            </Label>
          ))}
        </div>
        <Label className="flex items-center justify-between gap-4 font-medium text-sm">
          {t("showInPicker")}
          <Switch
            checked={item.enabled}
            disabled={isSaving}
            onCheckedChange={(enabled) => setItem({ ...item, enabled })}
          />
        </Label>
        {problems.length > 0 && (
          <p role="alert" className="text-destructive">
            {t("invalidItem")}
          </p>
        )}
        {saveError && (
          <div role="alert" className="flex items-center gap-3 text-destructive">
            <p className="min-w-0 flex-1">{t("saveFailed")}</p>
            <Button variant="outline" size="chat" disabled={isSaving} onClick={props.onReload}>
              {t("reload")}
            </Button>
          </div>
        )}
        <DialogFooter>
          <CancelButton variant="secondary" size="sm" disabled={isSaving} onClick={onClose} className="px-4">
            {t("cancel")}
          </CancelButton>
          <Button type="submit" size="sm" disabled={isSaving} className="px-4">
            {isSaving && <Spinner className="size-4" />}
            {t(isSaving ? "saving" : "save")}
          </Button>
        </DialogFooter>
      </form>
    </EditorDialog>
  );
}

type MeasureInputProps = { label: string; value: string; isWrong: boolean; onChange: (value: string) => void };

/**
 * A component of its own because useNumberText is a hook, which must not be called inside the map
 * callback of the dialog. The value stays text on its way in and out; whether it is a usable
 * measure is decided by cargoItemProblems.
 */
const MeasureInput = ({ label, value, isWrong, onChange }: MeasureInputProps) => (
  <Input
    {...useNumberText(value, onChange)}
    size="sm"
    inputMode="decimal"
    autoComplete="off"
    label={label}
    required
    aria-invalid={isWrong}
    className="tabular-nums"
    containerClassName="self-end"
  />
);
