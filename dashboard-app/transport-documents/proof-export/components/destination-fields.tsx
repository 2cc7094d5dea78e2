/*
 * Renders the settings of the destination kinds that need little more than a list of text fields.
 * A table gives the field names for each kind, and one shared text field turns a name into a
 * label, a value and a change handler. Nothing is held here: values come from the parent's form,
 * and each edit goes back as a partial change. The DocuWare settings use the same text field and
 * props.
 */
import { useTranslations } from "#ui/environment";
import { SelectField, StandardTextarea, Switch } from "#ui/fields";
import { Input, Label } from "#ui/foundation";
import {
  isPodSecret,
  type PodDestinationForm,
  type PodDestinationKind,
  type PodTextField,
} from "../rules/destination-form";

/**
 * The two excluded kinds have components of their own; leaving them out lets the table below
 * demand an entry for each remaining kind.
 */
type SimpleKind = Exclude<PodDestinationKind, "sftp" | "docuware">;

/**
 * The order in each list is the order on screen. Switches and select fields are not in here, as
 * they aren't plain texts; they are added by hand in the component.
 */
const FIELDS: Record<SimpleKind, readonly PodTextField[]> = {
  webhook: [
    "webhookUrl",
    "webhookSigningSecret",
    "webhookHeadersJson",
    "webhookTimeoutMs",
    "webhookAllowedClockSkewSeconds",
  ],
  s3: ["s3Bucket", "s3Region", "s3Endpoint", "s3AccessKeyId", "s3SecretAccessKey", "s3Prefix"],
  gcs: ["gcsBucket", "gcsProjectId", "gcsServiceAccountJson", "gcsClientEmail", "gcsPrivateKey", "gcsPrefix"],
  azure: ["azureContainer", "azureAccountName", "azureAccountKey", "azureSasToken", "azurePrefix"],
  snowflake: [
    "snowflakeAccount",
    "snowflakeDatabase",
    "snowflakeSchema",
    "snowflakeStage",
    "snowflakePathPrefix",
    "snowflakeRole",
    "snowflakeWarehouse",
  ],
};

/**
 * Shown instead of the OAuth names below, depending on snowflakeAuthMode. Changing the mode only
 * swaps the visible fields; what was typed in the others stays in the form.
 */
const KEY_PAIR = ["snowflakeUsername", "snowflakePrivateKey", "snowflakePrivateKeyPassphrase"] as const;
const OAUTH = [
  "snowflakeOauthClientId",
  "snowflakeOauthClientSecret",
  "snowflakeOauthTokenRequestUrl",
  "snowflakeOauthScope",
] as const;

/**
 * Values that may span several lines. A single-line input would strip the line breaks from pasted
 * text.
 */
const LONG: readonly PodTextField[] = [
  "webhookHeadersJson",
  "gcsServiceAccountJson",
  "gcsPrivateKey",
  "snowflakePrivateKey",
];

export type DestinationFieldsProps = {
  form: PodDestinationForm;
  onChange: (changes: Partial<PodDestinationForm>) => void;
  /** Secrets are stored already. */
  isStored: boolean;
};

/** The settings of a webhook, a cloud storage or Snowflake. */
export function DestinationFields(props: DestinationFieldsProps) {
  const { form, onChange } = props;
  const t = useTranslations("podDestinations.fields");
  // The cast is a promise by the caller: with "sftp" or "docuware" the table has no entry and the
  // map below would throw.
  const kind = form.destination as SimpleKind;
  // Passed straight to map, so it takes the name and ignores the index. The name is also the key,
  // which ties each input to its field when the list changes.
  const field = (name: PodTextField) => <TextField key={name} name={name as FieldName} {...props} />;
  // The key for copying source files is put together from the kind: "gcs" reads and writes
  // gcsCopySourceFiles. The kinds tested before it are exactly those for which the form has such a
  // key.
  return (
    <div className="flex flex-col gap-4">
      {FIELDS[kind].map(field)}
      {kind === "snowflake" && (
        <>
          <SelectField
            id="pod-snowflake-format"
            size="sm"
            label={t("snowflakeFormat")}
            value={form.snowflakeFormat}
            options={[
              { value: "json", label: "JSON" },
              { value: "csv", label: "CSV" },
            ]}
            onValueChange={(snowflakeFormat) => onChange({ snowflakeFormat })}
          />
          <SelectField
            id="pod-snowflake-auth"
            size="sm"
            label={t("snowflakeAuthMode")}
            value={form.snowflakeAuthMode}
            options={[
              { value: "key_pair", label: t("snowflakeKeyPair") },
              { value: "oauth", label: t("snowflakeOauth") },
            ]}
            onValueChange={(snowflakeAuthMode) => onChange({ snowflakeAuthMode })}
          />
          {(form.snowflakeAuthMode === "oauth" ? OAUTH : KEY_PAIR).map(field)}
        </>
      )}
      {kind === "s3" && (
        <SwitchRow
          label={t("s3ForcePathStyle")}
          checked={form.s3ForcePathStyle}
          onChange={(s3ForcePathStyle) => onChange({ s3ForcePathStyle })}
        />
      )}
      {(kind === "s3" || kind === "gcs" || kind === "azure") && (
        <SwitchRow
          label={t("copySourceFiles")}
          checked={form[`${kind}CopySourceFiles`]}
          onChange={(checked) => onChange({ [`${kind}CopySourceFiles`]: checked })}
        />
      )}
    </div>
  );
}

/**
 * Only text fields that also have a label among the translations, so a name without one can't be
 * passed to TextField directly.
 */
type FieldName = Extract<PodTextField, keyof IntlFields>;
/**
 * Takes the allowed keys from the translator's first parameter and makes them the keys of a
 * record, so that keyof can read them.
 */
type IntlFields = Record<Parameters<ReturnType<typeof useTranslations<"podDestinations.fields">>>[0], string>;

/** One text; a stored secret is kept as long as nobody types a new one. */
export function TextField({ name, form, onChange, isStored }: DestinationFieldsProps & { name: FieldName }) {
  const t = useTranslations("podDestinations");
  const isSecret = isPodSecret(name);
  // Shared by both kinds of input. The hint about keeping a secret appears only when one is
  // stored, since leaving the field of a new destination empty keeps nothing.
  const common = {
    label: t(`fields.${name}`),
    value: form[name],
    autoComplete: "off",
    spellCheck: false,
    helperText: isSecret && isStored ? t("editor.keepSecret") : undefined,
  };
  // Decided before the input type, so a long field becomes a text area even when it is a secret.
  if (LONG.includes(name)) {
    return <StandardTextarea {...common} minRows={3} onChange={({ target }) => onChange({ [name]: target.value })} />;
  }
  // The props after the spread win, so a secret gets "new-password" in place of the shared "off",
  // which asks browsers not to fill in a saved password.
  return (
    <Input
      {...common}
      size="sm"
      type={isSecret ? "password" : "text"}
      autoComplete={isSecret ? "new-password" : "off"}
      onChange={({ target }) => onChange({ [name]: target.value })}
    />
  );
}

type SwitchRowProps = { label: string; checked: boolean; onChange: (checked: boolean) => void };

/**
 * The label wraps the switch, which ties the two together without an id.
 */
const SwitchRow = ({ label, checked, onChange }: SwitchRowProps) => (
  <Label className="flex items-center justify-between gap-4 text-sm">
    {label}
    <Switch checked={checked} onCheckedChange={onChange} />
  </Label>
);
