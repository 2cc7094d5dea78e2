/*
 * Edits how uploaded files are named and what the index file beside them contains. The component
 * keeps no state: it reads the parent's form and answers each action with a partial change holding
 * whole new arrays. A file name is either a sequence of chosen parts or a custom template, and the
 * template takes precedence while it is not null. The index has a format, a delimiter for CSV, and
 * rows that pair a field name with a source.
 */
import { Plus, X } from "lucide-react";
import { useTranslations } from "#ui/environment";
import { SelectField, ToggleGroup, ToggleGroupItem } from "#ui/fields";
import { Button, Input } from "#ui/foundation";
import {
  type PodSftpForm,
  SFTP_INDEX_SOURCES,
  SFTP_PART_NAMES,
  SFTP_SOURCE_NAMES,
  type SftpIndexField,
  sftpFileNameSample,
} from "../rules/sftp-form";

/**
 * onChange takes only the keys that change, so the parent has to merge them into the form rather
 * than replace it.
 */
type SftpFileFieldsProps = { form: PodSftpForm; onChange: (changes: Partial<PodSftpForm>) => void };

/** How the files on the server are named, and what the index beside them says. */
export function SftpFileFields({ form, onChange }: SftpFileFieldsProps) {
  const t = useTranslations("podDestinations.sftpFile");
  // Null in customFileNameTemplate is what selects the part buttons; an empty text would still
  // count as a template. Leaving the template sets it to null and touches nothing else, so the
  // parts already in the form show up again.
  const { fileNameParts: parts, customFileNameTemplate: custom, indexFields: fields, indexFormat } = form;
  // Rows have no id, so a row is addressed by its position. Changing the source leaves the literal
  // text in the row: a user who moves from "literal" to another source and back finds the text
  // again. The array and the changed row are copied, never altered in place, as both belong to the
  // parent's form.
  const changeField = (index: number, changes: Partial<SftpIndexField>) =>
    onChange({ indexFields: fields.map((field, at) => (at === index ? { ...field, ...changes } : field)) });
  // Both toggle groups ignore an empty value, which is what they would report when the pressed
  // item is pressed again; one format and one delimiter therefore stay chosen. Choosing "none"
  // hides the rows without clearing them, so they return with the next format. A new row starts
  // with an empty name and orderReference as its source, and removing a row filters by position,
  // which moves the later rows up by one.
  return (
    <section className="flex flex-col gap-4 rounded-xl border p-4 text-sm">
      <h3 className="font-semibold">{t("nameTitle")}</h3>
      {custom === null ? (
        <>
          <div className="flex flex-wrap gap-2">
            {SFTP_PART_NAMES.map((part) => {
              // The order of clicks is the order in the file name, because a newly chosen part
              // goes to the end. Parts that are not chosen keep their fixed place among the
              // buttons.
              const isChosen = parts.includes(part);
              // The number on a chosen button is its place in the name, counted from 1. With three
              // parts chosen, removing the first turns the numbers 2 and 3 into 1 and 2. Removing
              // the last one left is possible too; the preview is then hidden.
              return (
                <Button
                  key={part}
                  variant="outline"
                  size="chat"
                  aria-pressed={isChosen}
                  onClick={() =>
                    onChange({ fileNameParts: isChosen ? parts.filter((other) => other !== part) : [...parts, part] })
                  }
                >
                  {isChosen && <span className="text-trovela-grey tabular-nums">{parts.indexOf(part) + 1}</span>}
                  {t(`parts.${part}`)}
                </Button>
              );
            })}
          </div>
          {parts.length > 0 && (
            <p className="break-all text-trovela-grey">{t("preview", { name: sftpFileNameSample(parts) })}</p>
          )}
        </>
      ) : (
        <div className="flex flex-wrap items-center gap-3">
          <p className="min-w-0 flex-1 break-all">{t("customName", { template: custom })}</p>
          <Button variant="outline" size="chat" onClick={() => onChange({ customFileNameTemplate: null })}>
            {t("useParts")}
          </Button>
        </div>
      )}
      <h3 className="font-semibold">{t("indexTitle")}</h3>
      <div className="flex flex-wrap gap-3">
        <ToggleGroup
          aria-label={t("indexFormat")}
          value={indexFormat}
          onValueChange={(next) => next && onChange({ indexFormat: next as PodSftpForm["indexFormat"] })}
        >
          <ToggleGroupItem value="csv">CSV</ToggleGroupItem>
          <ToggleGroupItem value="json">JSON</ToggleGroupItem>
          <ToggleGroupItem value="none">{t("none")}</ToggleGroupItem>
        </ToggleGroup>
        {indexFormat === "csv" && (
          <ToggleGroup
            aria-label={t("delimiter")}
            value={form.csvDelimiter}
            onValueChange={(next) => next && onChange({ csvDelimiter: next === "," ? "," : ";" })}
          >
            <ToggleGroupItem value=";">{t("semicolon")}</ToggleGroupItem>
            <ToggleGroupItem value=",">{t("comma")}</ToggleGroupItem>
          </ToggleGroup>
        )}
      </div>
      {indexFormat !== "none" && (
        <>
          <ul className="flex flex-col gap-3">
            {fields.map((field, index) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: rows have no names of their own, and are only added at the end.
              <li key={index} className="relative grid grid-cols-[minmax(0,1fr)_minmax(0,1fr)_auto] items-start gap-2">
                <Input
                  size="sm"
                  aria-label={t("fieldName")}
                  value={field.fieldName}
                  onChange={({ target }) => changeField(index, { fieldName: target.value })}
                />
                <div className="flex flex-col gap-1">
                  <SelectField
                    id={`pod-index-${index}`}
                    size="sm"
                    label={<span className="sr-only">{t("source")}</span>}
                    className="gap-0"
                    value={field.source}
                    options={SFTP_SOURCE_NAMES.map((source) => ({ value: source, label: t(`sources.${source}`) }))}
                    onValueChange={(source) => changeField(index, { source })}
                  />
                  {field.source === "literal" ? (
                    <Input
                      size="sm"
                      aria-label={t("literal")}
                      value={field.literal}
                      onChange={({ target }) => changeField(index, { literal: target.value })}
                    />
                  ) : (
                    <span className="truncate text-trovela-grey text-xs">{SFTP_INDEX_SOURCES[field.source]}</span>
                  )}
                </div>
                <Button
                  variant="ghost"
                  size="icon"
                  className="size-11"
                  aria-label={t("removeField", { name: field.fieldName })}
                  onClick={() => onChange({ indexFields: fields.filter((_, at) => at !== index) })}
                >
                  <X aria-hidden="true" className="size-4" />
                </Button>
              </li>
            ))}
          </ul>
          <Button
            variant="ghost"
            size="chat"
            className="self-start"
            onClick={() =>
              onChange({ indexFields: [...fields, { fieldName: "", source: "orderReference", literal: "" }] })
            }
          >
            <Plus aria-hidden="true" />
            {t("addField")}
          </Button>
        </>
      )}
    </section>
  );
}
