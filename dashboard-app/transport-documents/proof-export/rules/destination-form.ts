/*
 * Translates between a stored destination and the flat form that edits it. podDestinationToForm
 * fills the form from the stored config, leaving secrets empty and the fields of other kinds blank
 * or at defaults. On saving, podDestinationPayload checks the general fields and calls
 * podDestinationConfig, which hands the form to the check for its kind. Checks return either a
 * config or an error key, and the first problem found ends the work. The two tables of field names
 * drive both directions, so they have to agree with the form's type and the stored names.
 */
import { isRecord } from "#app/runtime";
import type { PodDestination } from "./destination";
import { type DocuwareContent, docuwareContentConfig, docuwareContentOf, docuwareMappingsRequest } from "./docuware";
import { type ConfigResult, type PodSftpForm, sftpFormOf, validateSftpDestinationForm } from "./sftp-form";

/**
 * Apart from "sftp", which has a nested form, these names are also the prefixes of the form
 * fields. Renaming one without its fields would leave them empty on loading and drop them on
 * saving.
 */
export const POD_DESTINATION_KINDS = ["webhook", "s3", "gcs", "azure", "docuware", "snowflake", "sftp"] as const;
export type PodDestinationKind = (typeof POD_DESTINATION_KINDS)[number];

const DEFAULT_DOCUWARE_SCOPE = "docuware.platform openid offline_access";

/** Where each text of the form stands in the stored settings. Secrets only ever go there. */
const TEXTS = {
  webhookUrl: "url",
  webhookTimeoutMs: "timeoutMs",
  webhookAllowedClockSkewSeconds: "allowedClockSkewSeconds",
  s3Bucket: "bucket",
  s3Region: "region",
  s3Endpoint: "endpoint",
  s3Prefix: "prefix",
  gcsBucket: "bucket",
  gcsProjectId: "projectId",
  gcsClientEmail: "clientEmail",
  gcsPrefix: "prefix",
  azureContainer: "container",
  azureAccountName: "accountName",
  azurePrefix: "prefix",
  docuwareDeploymentMode: "deploymentMode",
  docuwareBaseUrl: "baseUrl",
  docuwareFileCabinetId: "fileCabinetId",
  docuwareStoreDialogId: "storeDialogId",
  docuwareAuthMode: "authMode",
  docuwareClientId: "clientId",
  docuwareScope: "scope",
  docuwareOrganizationGuid: "organizationGuid",
  docuwareDocumentMode: "documentMode",
  docuwareUsername: "username",
  snowflakeAccount: "account",
  snowflakeAuthMode: "authMode",
  snowflakeUsername: "username",
  snowflakeDatabase: "database",
  snowflakeSchema: "schema",
  snowflakeStage: "stage",
  snowflakePathPrefix: "pathPrefix",
  snowflakeFormat: "format",
  snowflakeRole: "role",
  snowflakeWarehouse: "warehouse",
  snowflakeOauthClientId: "oauthClientId",
  snowflakeOauthTokenRequestUrl: "oauthTokenRequestUrl",
  snowflakeOauthScope: "oauthScope",
} as const;

/**
 * Kept apart from the other texts because these are never read back from a stored config. They are
 * joined with TEXTS when a form is saved.
 */
const SECRETS = {
  webhookSigningSecret: "signingSecret",
  s3AccessKeyId: "accessKeyId",
  s3SecretAccessKey: "secretAccessKey",
  gcsPrivateKey: "privateKey",
  gcsServiceAccountJson: "serviceAccountJson",
  azureAccountKey: "accountKey",
  azureSasToken: "sasToken",
  docuwareClientSecret: "clientSecret",
  docuwarePassword: "password",
  docuwareAccessToken: "accessToken",
  snowflakePrivateKey: "privateKey",
  snowflakePrivateKeyPassphrase: "privateKeyPassphrase",
  snowflakeOauthClientSecret: "oauthClientSecret",
} as const;

/**
 * webhookHeadersJson stands in neither table, since it is parsed from JSON and not copied as text.
 */
export type PodTextField = keyof typeof TEXTS | keyof typeof SECRETS | "webhookHeadersJson";

export const isPodSecret = (field: PodTextField): boolean => field in SECRETS;

/**
 * Holds the fields of all kinds at once, so switching the kind while creating loses nothing that
 * was typed. Numbers such as maxAttempts stay text until the payload is built.
 */
export type PodDestinationForm = Record<PodTextField, string> & {
  name: string;
  status: PodDestination["status"];
  maxAttempts: string;
  destination: PodDestinationKind;
  /** Whether the settings are sent too; a new destination always has some. */
  updateConfiguration: boolean;
  s3ForcePathStyle: boolean;
  s3CopySourceFiles: boolean;
  gcsCopySourceFiles: boolean;
  azureCopySourceFiles: boolean;
  docuwareAppRegistrationSource: "managed" | "custom";
  docuwareShowCustomRegistration: boolean;
  docuwareFieldMappingsJson: string;
  docuwareContentPreset: DocuwareContent["preset"];
  docuwareContentCheckpoints: DocuwareContent["checkpoints"];
  docuwareContentArtifactKinds: DocuwareContent["artifactKinds"];
  docuwareConnected: boolean;
  sftp: PodSftpForm;
};

/**
 * Stored storage destinations share one type and differ in config.provider, while the form treats
 * each provider as a kind. A storage config without a known provider is read as "s3", and an
 * unknown type as "webhook".
 */
const kindOf = ({ type, config }: Pick<PodDestination, "type" | "config">): PodDestinationKind => {
  if (type === "storage") return config.provider === "gcs" || config.provider === "azure" ? config.provider : "s3";
  return POD_DESTINATION_KINDS.find((kind) => kind === type) ?? "webhook";
};

/**
 * A stored 5000 becomes "5000". Null, objects, booleans and NaN become an empty text, which the
 * form shows as not filled in.
 */
const textOf = (value: unknown) =>
  typeof value === "string" ? value : typeof value === "number" && Number.isFinite(value) ? String(value) : "";

/** Only fields of the stored kind are filled; kinds share names such as "bucket". */
const belongsTo = (field: string, kind: PodDestinationKind) => field.startsWith(kind);

export function podDestinationToForm(destination?: PodDestination): PodDestinationForm {
  const config = destination?.config ?? {};
  const kind = destination ? kindOf(destination) : "webhook";
  // For a gcs destination with the bucket "pods", gcsBucket becomes "pods" while s3Bucket stays
  // empty, although both read the key "bucket".
  const texts = Object.entries(TEXTS).map(([field, key]) => [field, belongsTo(field, kind) ? textOf(config[key]) : ""]);
  // Secrets start empty even when one is stored. An untouched field is then left out of the config
  // on saving, which is why the credential checks below apply to new destinations only.
  const secrets = Object.keys(SECRETS).map((field) => [field, ""]);
  const isDocuware = kind === "docuware";
  const content = docuwareContentOf(isDocuware ? config : {});
  // Other kinds count as managed, so a form that is switched to DocuWare starts with that choice.
  // A DocuWare config counts as managed only if it says so.
  const isManaged = !isDocuware || config.appRegistrationSource === "managed";
  // A missing setting means that source files are copied; only an explicit false turns it off.
  // Path style below works the other way round and needs an explicit true.
  const copies = config.copySourceFiles !== false;
  const fields = Object.fromEntries([...texts, ...secrets]) as Record<PodTextField, string>;
  // The table fields are spread first so that the keys after them can replace some, such as an
  // empty docuwareScope with its default. These defaults apply to other kinds too, which gives a
  // new form usable values once its kind is switched. Settings are resent by default only for a
  // new destination.
  return {
    ...fields,
    name: destination?.name ?? "",
    status: destination?.status ?? "active",
    maxAttempts: textOf(destination?.maxAttempts),
    destination: kind,
    updateConfiguration: !destination,
    webhookHeadersJson: kind === "webhook" && isRecord(config.headers) ? JSON.stringify(config.headers, null, 2) : "",
    s3ForcePathStyle: config.forcePathStyle === true,
    s3CopySourceFiles: copies,
    gcsCopySourceFiles: copies,
    azureCopySourceFiles: copies,
    docuwareAuthMode: fields.docuwareAuthMode || "app_registration",
    docuwareScope: fields.docuwareScope || DEFAULT_DOCUWARE_SCOPE,
    docuwareAppRegistrationSource: isManaged ? "managed" : "custom",
    docuwareShowCustomRegistration: isDocuware && config.authMode === "app_registration" && !isManaged,
    docuwareFieldMappingsJson: isDocuware && config.fieldMappings ? JSON.stringify(config.fieldMappings, null, 2) : "",
    docuwareContentPreset: content.preset,
    docuwareContentCheckpoints: content.checkpoints,
    docuwareContentArtifactKinds: content.artifactKinds,
    docuwareConnected: config.connected === true,
    snowflakeAuthMode: fields.snowflakeAuthMode || "key_pair",
    snowflakeFormat: fields.snowflakeFormat || "json",
    sftp: sftpFormOf(kind === "sftp" ? config : {}),
  };
}

/** The filled fields of a kind, under the names of the stored settings. */
function filled(form: PodDestinationForm): Record<string, string> {
  // An s3Bucket of " pods " gives the entry bucket: "pods". Blank fields and those of other kinds
  // give no entry, so a missing key means "not filled in" to the checks below. The filter by kind
  // also prevents two kinds from writing the same key.
  const entries = Object.entries({ ...TEXTS, ...SECRETS }).flatMap(([field, key]) => {
    const text = form[field as PodTextField].trim();
    return belongsTo(field, form.destination) && text ? [[key, text] as const] : [];
  });
  return Object.fromEntries(entries);
}

/**
 * canParse comes first because the URL constructor throws on text it cannot read, an empty one
 * included.
 */
const isHttps = (text: string) => URL.canParse(text) && new URL(text).protocol === "https:";

/**
 * Takes only an object whose values are all texts: {"a":"1"} passes, {"a":1} does not. Broken JSON
 * gives undefined as well, so the caller has a single case to handle.
 */
function parseHeaders(text: string): Record<string, string> | undefined {
  try {
    const headers: unknown = JSON.parse(text);
    const isPlain = isRecord(headers) && Object.values(headers).every((value) => typeof value === "string");
    return isPlain ? (headers as Record<string, string>) : undefined;
  } catch {
    return undefined;
  }
}

type Mode = "create" | "edit";

function webhookConfig(form: PodDestinationForm): ConfigResult<string> {
  // filled leaves out a blank URL, hence the default. The two numbers are taken out of the rest
  // because they are still text and go back in converted.
  const { url = "", timeoutMs, allowedClockSkewSeconds, ...others } = filled(form);
  if (!isHttps(url)) return { error: "webhook_url_invalid" };
  // Blank headers are valid and are sent as an empty object. Undefined is left to mean text that
  // could not be used.
  const headers = form.webhookHeadersJson.trim() ? parseHeaders(form.webhookHeadersJson) : {};
  if (!headers) return { error: "webhook_headers_invalid" };
  // Numbers that were not filled in drop out here and are absent from the config, instead of being
  // sent as 0.
  const numbers = Object.entries({ timeoutMs, allowedClockSkewSeconds }).filter(([, text]) => text);
  // Allows whole numbers from 1 to 9999999 without a leading zero: "5000" passes, while "0", "050"
  // and "1.5" are refused. The same error key serves both fields.
  if (numbers.some(([, text]) => !/^[1-9]\d{0,6}$/.test(text ?? ""))) return { error: "webhook_timeout_invalid" };
  const parsed = Object.fromEntries(numbers.map(([name, text]) => [name, Number(text)]));
  return { config: { url, ...others, ...parsed, headers } };
}

function storageConfig(form: PodDestinationForm, mode: Mode): ConfigResult<string> {
  const { destination: provider } = form;
  const texts = filled(form);
  // Azure stores into a container, the other two into a bucket; filled has already removed the
  // names of other kinds, so either one will do.
  if (!texts.bucket && !texts.container) return { error: "storage_bucket_required" };
  // S3 needs both halves of its key. Google Cloud Storage takes the service account as one JSON or
  // as email and private key. Azure needs the account name with either a key or a SAS token.
  const hasAccess =
    provider === "s3"
      ? texts.accessKeyId && texts.secretAccessKey
      : provider === "gcs"
        ? texts.serviceAccountJson || (texts.clientEmail && texts.privateKey)
        : texts.accountName && (texts.accountKey || texts.sasToken);
  // On an edit the secrets are blank unless retyped, so asking for them again would block every
  // other change to the settings.
  if (mode === "create" && !hasAccess) return { error: "storage_credentials_required" };
  const copies = { s3: form.s3CopySourceFiles, gcs: form.gcsCopySourceFiles, azure: form.azureCopySourceFiles };
  // The cast holds because podDestinationConfig sends the other four kinds elsewhere; a new kind
  // without its own case there would arrive here and find no entry.
  const copySourceFiles = copies[provider as keyof typeof copies];
  // False for the other providers, and spreading false adds nothing, so forcePathStyle appears for
  // S3 alone.
  const style = provider === "s3" && { forcePathStyle: form.s3ForcePathStyle };
  return { config: { provider, ...texts, ...style, copySourceFiles } };
}

function snowflakeConfig(form: PodDestinationForm, mode: Mode): ConfigResult<string> {
  const texts = filled(form);
  if (!texts.account) return { error: "snowflake_account_required" };
  const isOauth = texts.authMode === "oauth";
  // Each sign-in needs its own pair: client id and secret for OAuth, username and private key
  // otherwise.
  const hasAccess = isOauth ? texts.oauthClientId && texts.oauthClientSecret : texts.username && texts.privateKey;
  if (mode === "create" && !hasAccess) return { error: "snowflake_credentials_required" };
  return { config: texts };
}

function docuwareConfig(form: PodDestinationForm): ConfigResult<string> {
  const texts = filled(form);
  // Checked before content and mappings, so with several mistakes the user sees the one about the
  // address first.
  if (!isHttps(texts.baseUrl ?? "")) return { error: "docuware_base_url_invalid" };
  const content = docuwareContentConfig({
    preset: form.docuwareContentPreset,
    checkpoints: form.docuwareContentCheckpoints,
    artifactKinds: form.docuwareContentArtifactKinds,
  });
  if (content.error) return { error: content.error };
  const mappings = docuwareMappingsRequest(form.docuwareFieldMappingsJson);
  if (mappings.error) return { error: mappings.error };
  const isRegistered = texts.authMode === "app_registration";
  // The registration source is sent only with the app_registration sign-in. In other modes this is
  // false and adds no key.
  const registration = isRegistered && { appRegistrationSource: form.docuwareAppRegistrationSource };
  // With the platform's own registration, what was typed for another is not meant.
  const { clientId: _, clientSecret: __, organizationGuid: ___, ...managed } = texts;
  // Clears the three values only when the managed registration is really in use; a client id typed
  // for another sign-in mode is kept.
  const access = isRegistered && form.docuwareAppRegistrationSource === "managed" ? managed : texts;
  return { config: { ...access, ...registration, ...content, ...mappings } };
}

/** What is stored of a destination's settings, or the key of what is wrong with them. */
export function podDestinationConfig(form: PodDestinationForm, mode: Mode): ConfigResult<string> {
  // SFTP brings its own nested form and check. The default covers the storage kinds s3, gcs and
  // azure, which share one function.
  switch (form.destination) {
    case "webhook":
      return webhookConfig(form);
    case "docuware":
      return docuwareConfig(form);
    case "snowflake":
      return snowflakeConfig(form, mode);
    case "sftp":
      return validateSftpDestinationForm(form.sftp, mode);
    default:
      return storageConfig(form, mode);
  }
}

type Payload = Record<string, unknown> & { name: string; status: PodDestination["status"] };

/** The request that saves a form. A server that nobody has confirmed gets nothing yet. */
export function podDestinationPayload(
  form: PodDestinationForm,
  mode: Mode,
): { payload: Payload; error?: never } | { error: string; payload?: never } {
  const name = form.name.trim();
  if (!name) return { error: "nameRequired" };
  const { destination: kind, maxAttempts } = form;
  // A blank field leaves maxAttempts out of the request; "5" is sent as the number 5.
  const attempts = maxAttempts.trim() ? { maxAttempts: Number(maxAttempts) } : {};
  const payload: Payload = { name, status: form.status, ...attempts };
  if (mode === "create") {
    // The reverse of kindOf: the three providers go out as "storage", and storageConfig puts the
    // provider into the config. An edit sends no type.
    payload.type = ["s3", "gcs", "azure"].includes(kind) ? "storage" : kind;
    // Replaces whatever status the form holds, so choosing "active" has no effect on a new SFTP
    // destination.
    if (kind === "sftp") payload.status = "paused";
  }
  // Has to come before the settings are checked: renaming a destination must not fail over
  // settings that are not being sent. A new destination goes on regardless of updateConfiguration.
  if (mode === "edit" && !form.updateConfiguration) return { payload };
  const result = podDestinationConfig(form, mode);
  // Compared with undefined and not by truthiness, because an empty error text still means
  // failure; it is reported as "invalidConfig".
  if (result.error !== undefined) return { error: result.error || "invalidConfig" };
  return { payload: { ...payload, config: result.config } };
}
