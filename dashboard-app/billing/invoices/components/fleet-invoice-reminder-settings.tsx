/*
 * Sums up the reminder settings in a card and edits them in a dialog. The card reads the stored
 * settings directly; the dialog converts them into form values, collects changes, and converts
 * them back on saving. Stages, interval and texts share one form, while the language only selects
 * which texts are on view. Success closes the dialog, and a failure leaves it open with the
 * entries and an error text.
 */
import { useId, useState } from "react";
import { EditorDialog } from "#app/runtime/records";
import { FleetCompanyDetailRow } from "#app/verification/legal-forms";
import type { FleetInvoiceSettings } from "#sdk/gen/payments/v1/fleet_invoice_pb";
import { useTranslations } from "#ui/environment";
import { Field, SelectField } from "#ui/fields";
import { Button, cn, Textarea } from "#ui/foundation";
import { DialogClose, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from "#ui/overlays";
import { toast } from "#ui/toast";
import { useInvoiceSettingsForm } from "../data/use-invoice-settings-form";
import { reminderLevelKey } from "../rules/invoice-status";
import {
  REMINDER_LANGUAGES,
  REMINDER_LEVEL_COUNTS,
  type ReminderLanguage,
  type ReminderTexts,
  reminderFormOf,
  reminderSettingsOf,
  reminderStages,
  reminderTextKey,
  storedInterval,
  storedLevels,
} from "../rules/reminder-form";
import { InvoiceErrorText } from "./invoice-error-alert";
import { InvoiceInput } from "./invoice-input";

type FleetInvoiceReminderSettingsProps = {
  organizationId: string;
  settings: FleetInvoiceSettings;
  /**
   * Swaps the framed card for a plain section with a line above it.
   */
  embedded?: boolean;
};

/** How often, how fast and in which words late customers are reminded. */
export function FleetInvoiceReminderSettings({
  organizationId,
  settings,
  embedded = false,
}: FleetInvoiceReminderSettingsProps) {
  const t = useTranslations("fleetInvoices.reminders.settings");
  const tLevel = useTranslations("fleetInvoices.reminders.levels");
  const { reminders } = settings;
  const [isOpen, setOpen] = useState(false);
  // Missing reminder settings count as no texts of one's own, so the card then speaks of the
  // default texts.
  const ownTexts = reminders?.templates.length ?? 0;

  return (
    <section
      aria-labelledby="invoice-reminder-settings-title"
      className={cn(
        embedded ? "border-trovela-creme border-t pt-6" : "rounded-2xl border border-trovela-creme bg-white p-6",
      )}
    >
      <h2 id="invoice-reminder-settings-title" className="font-semibold text-lg">
        {t("title")}
      </h2>
      <p className="mt-1 text-sm text-trovela-grey">{t("description")}</p>
      <dl className="mt-2 [&>*+*]:border-trovela-creme [&>*+*]:border-t">
        <FleetCompanyDetailRow
          label={t("levels")}
          action={
            <Button variant="outline" size="chat" onClick={() => setOpen(true)}>
              {t("edit")}
            </Button>
          }
        >
          {reminderStages(storedLevels(reminders))
            .map((level) => tLevel(`${reminderLevelKey(level)}`))
            .join(" · ")}
        </FleetCompanyDetailRow>
        <FleetCompanyDetailRow label={t("interval")}>
          {t("intervalValue", { days: storedInterval(reminders) })}
        </FleetCompanyDetailRow>
        <FleetCompanyDetailRow label={t("texts")}>
          {ownTexts > 0 ? t("ownTexts", { count: ownTexts }) : t("defaultTexts")}
        </FleetCompanyDetailRow>
      </dl>
      {isOpen && <ReminderDialog organizationId={organizationId} settings={settings} onClose={() => setOpen(false)} />}
    </section>
  );
}

type ReminderDialogProps = { organizationId: string; settings: FleetInvoiceSettings; onClose: () => void };

/**
 * Mounted only while open, so form and language start afresh each time and abandoned changes do
 * not come back.
 */
function ReminderDialog({ organizationId, settings, onClose }: ReminderDialogProps) {
  const tInvoices = useTranslations("fleetInvoices");
  const t = useTranslations("fleetInvoices.reminders.settings");
  const tLevel = useTranslations("fleetInvoices.reminders.levels");
  // Makes the ids of the two select fields unique on the page.
  const id = useId();
  const edit = useInvoiceSettingsForm({
    organizationId,
    settings,
    // The two functions are counterparts: one fills the form from the settings, the other builds
    // the settings from it. A field added to the form has to be handled in both, or it is lost
    // when loading or saving. Only the reminders part is returned for saving.
    valuesOf: ({ reminders }) => reminderFormOf(reminders),
    settingsOf: (values) => ({ reminders: reminderSettingsOf(values) }),
  });
  const { values: form, save } = edit;
  // Kept outside the form values, so switching the language does not count as a change. Texts
  // already typed in the other language stay in the form.
  const [language, setLanguage] = useState<ReminderLanguage>("de");
  // The select works with strings, so the counts stay strings here and are turned into a number
  // only to list the stages.
  const counts = REMINDER_LEVEL_COUNTS.map((value) => ({ value: value as string, label: t(`levelsOption.${value}`) }));
  // Another program may have set more stages than are offered here.
  const isOffered = counts.some(({ value }) => value === form.levels);
  // Keeps the current value among the options. If "7" is stored and not offered, it gets an entry
  // of its own, and the field neither looks empty nor pushes the user to another count.
  const levelOptions = isOffered ? counts : [...counts, { value: form.levels, label: t("levelsOption.unknown") }];

  // Changes one stage in the language on view and copies the other texts unchanged.
  const changeText = (level: number, change: Partial<ReminderTexts>) => {
    const key = reminderTextKey(language, level);
    // The order of the spreads matters: empty texts first, then what the form holds, then the
    // change. Typing the title "Hello" for a stage without texts gives that title and an empty
    // body; for a stage with a body, the body stays. With the change placed earlier, old text
    // would overwrite what was typed.
    edit.change({ texts: { ...form.texts, [key]: { title: "", body: "", ...form.texts[key], ...change } } });
  };

  return (
    <EditorDialog open onClose={onClose} isChanged={edit.isChanged} isSaving={save.isPending} className="max-w-2xl">
      <form
        className="flex flex-col gap-5"
        onSubmit={(event) => {
          // Without this the browser would submit the form itself and load the page anew.
          event.preventDefault();
          save.mutate(undefined, {
            // Closing waits for success, so a failed save does not discard what was entered.
            onSuccess() {
              toast.success(tInvoices("saved"));
              onClose();
            },
          });
        }}
      >
        <DialogHeader>
          <DialogTitle>{t("title")}</DialogTitle>
          <DialogDescription>{t("editDescription")}</DialogDescription>
        </DialogHeader>
        <div className="grid gap-4 sm:grid-cols-2">
          <SelectField
            id={`${id}-levels`}
            size="sm"
            label={t("levels")}
            value={form.levels}
            options={levelOptions}
            onValueChange={(levels) => edit.change({ levels })}
          />
          <Field label={t("intervalDays")} hint={t("intervalRange")}>
            <InvoiceInput
              type="number"
              min={3}
              max={60}
              required
              value={form.interval}
              onChange={({ currentTarget }) => edit.change({ interval: currentTarget.value })}
            />
          </Field>
        </div>
        <div className="flex items-end justify-between gap-4">
          <div>
            <h3 className="font-semibold text-sm">{t("texts")}</h3>
            <p className="text-sm text-trovela-grey">{t("textsHint")}</p>
          </div>
          <SelectField
            id={`${id}-language`}
            size="sm"
            className="w-40 [&>label]:sr-only"
            label={t("language")}
            value={language}
            options={REMINDER_LANGUAGES.map((value) => ({ value, label: t(`languages.${value}`) }))}
            onValueChange={setLanguage}
          />
        </div>
        {reminderStages(Number(form.levels)).map((level) => {
          // Undefined for a stage without texts of its own, which shows as empty fields with the
          // default placeholder. Choosing fewer stages merely hides fields: the texts remain in
          // the form and reappear when the number is raised again while the dialog is open.
          const text = form.texts[reminderTextKey(language, level)];
          return (
            <fieldset key={level} className="flex flex-col gap-3 rounded-lg bg-trovela-surface p-4">
              <legend className="float-left font-medium text-sm">{tLevel(`${reminderLevelKey(level)}`)}</legend>
              <Field label={t("heading")}>
                <InvoiceInput
                  maxLength={80}
                  placeholder={t("defaultPlaceholder")}
                  value={text?.title ?? ""}
                  onChange={({ currentTarget }) => changeText(level, { title: currentTarget.value })}
                />
              </Field>
              <Field label={t("opening")}>
                <Textarea
                  className="min-h-0 text-sm"
                  rows={3}
                  maxLength={1000}
                  placeholder={t("defaultPlaceholder")}
                  value={text?.body ?? ""}
                  onChange={({ currentTarget }) => changeText(level, { body: currentTarget.value })}
                />
              </Field>
            </fieldset>
          );
        })}
        <InvoiceErrorText text={edit.problem(tInvoices("error"))} />
        <DialogFooter>
          <DialogClose render={<Button variant="secondary" size="sm" disabled={save.isPending} />}>
            {tInvoices("cancel")}
          </DialogClose>
          <Button type="submit" size="sm" disabled={save.isPending}>
            {tInvoices("saveSettings")}
          </Button>
        </DialogFooter>
      </form>
    </EditorDialog>
  );
}
