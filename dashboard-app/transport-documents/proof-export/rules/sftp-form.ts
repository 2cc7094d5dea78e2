/*
 * Turns the stored settings of an SFTP server into a form and a filled form back into settings.
 * sftpFormOf tests the type of what it reads and falls back to a default or to empty text;
 * validateSftpDestinationForm trims and checks the input and stops at the first error. File names
 * are built from parts joined into a template, which can be taken apart again as long as it holds
 * nothing but known tokens. The tables of parts and sources define both the types and the
 * permitted names.
 */
import { isRecord } from "#app/runtime";

/** What a file on the server can be named after: its token in the template, and an example. */
export const SFTP_FILE_NAME_PARTS = {
  date: { token: "date", sample: "2026-11-12" },
  tourOrOrderReference: { token: "tour|orderReference", sample: "40034120" },
  documentNumber: { token: "documentNumber", sample: "POD-20261112-AB12CD34EF" },
  tour: { token: "tour", sample: "40034120" },
  shipments: { token: "shipments", sample: "10070211-10070212-10070213" },
  orderReference: { token: "orderReference", sample: "614493" },
  orderId: { token: "orderId", sample: "6d0f1a52-3c1e-4b7a-9a44-2f0c1e7d8b35" },
} as const;

export type SftpFileNamePart = keyof typeof SFTP_FILE_NAME_PARTS;

export const SFTP_PART_NAMES = Object.keys(SFTP_FILE_NAME_PARTS) as SftpFileNamePart[];
const DEFAULT_PARTS: readonly SftpFileNamePart[] = ["date", "tourOrOrderReference", "documentNumber"];

const COMPANY = "Muster Logistik GmbH";
const ADDRESS = "Lindenallee 12, 50667 Köln";

/** What an index file says of each proof, with examples. */
export const SFTP_INDEX_SOURCES = {
  orderReference: "#614493",
  documentNumber: "POD-20261112-AB12CD34EF",
  externalTmsTourNumber: "40034120",
  externalTmsOrderShipmentNumbers: "10070211, 10070212, 10070213",
  customerName: COMPANY,
  recipientName: COMPANY,
  recipientAddress: ADDRESS,
  stopAddress: ADDRESS,
  deliveredAtLocal: "2026-11-12 14:05",
  receiptAttestation: "complete",
  vehiclePlate: "MH-RT 100",
  carrierName: COMPANY,
  filename: "2026-11-12_40034120_POD-20261112-AB12CD34EF.pdf",
  documentRevision: "1",
  orderId: SFTP_FILE_NAME_PARTS.orderId.sample,
  literal: "",
} as const;

export type SftpIndexSource = keyof typeof SFTP_INDEX_SOURCES;
export type SftpIndexField = { fieldName: string; source: SftpIndexSource; literal: string };

/**
 * The DocuWare mappings are checked against these names too, so removing one makes mappings that
 * use it invalid.
 */
export const SFTP_SOURCE_NAMES = Object.keys(SFTP_INDEX_SOURCES) as SftpIndexSource[];

/** The receiving systems know these German columns. */
const DEFAULT_INDEX_FIELDS: readonly SftpIndexField[] = (
  [
    ["Auftragsnummer", "orderReference"],
    ["Dokumentnummer", "documentNumber"],
    ["Tour", "externalTmsTourNumber"],
    ["Sendungen", "externalTmsOrderShipmentNumbers"],
    ["Kunde", "customerName"],
    ["Empfaenger", "recipientName"],
    ["Abladestelle", "stopAddress"],
    ["Zugestellt_am", "deliveredAtLocal"],
    ["Annahme", "receiptAttestation"],
  ] as const
).map(([fieldName, source]) => ({ fieldName, source, literal: "" }));

/**
 * The port is text as typed. A customFileNameTemplate of null means the name is built from
 * fileNameParts; any string there takes precedence over them.
 */
export type PodSftpForm = {
  host: string;
  port: string;
  username: string;
  remoteDirectory: string;
  authMode: "password" | "generated_key";
  password: string;
  publicKey: string;
  hostKeySha256: string;
  fileNameParts: SftpFileNamePart[];
  customFileNameTemplate: string | null;
  indexFormat: "csv" | "json" | "none";
  csvDelimiter: ";" | ",";
  indexFields: SftpIndexField[];
};

/**
 * No token may contain this character, or partsOfTemplate could no longer split a template back
 * into its parts.
 */
const SEPARATOR = "_";
const textOf = (value: unknown) => (typeof value === "string" ? value : "");

/**
 * The parts date and tour give "{date}_{tour}".
 */
export const sftpFileNameTemplate = (parts: readonly SftpFileNamePart[]): string =>
  parts.map((part) => `{${SFTP_FILE_NAME_PARTS[part].token}}`).join(SEPARATOR);

export const sftpFileNameSample = (parts: readonly SftpFileNamePart[]): string =>
  `${parts.map((part) => SFTP_FILE_NAME_PARTS[part].sample).join(SEPARATOR)}.pdf`;

/** The parts of a template that was built from them; nothing for one that somebody has written himself. */
function partsOfTemplate(template: string): SftpFileNamePart[] | undefined {
  // "{date}_{tour}" gives two parts, while "pod_{date}" holds a piece that matches no token and so
  // counts as written by hand.
  const parts = template
    .split(SEPARATOR)
    .map((text) => SFTP_PART_NAMES.find((part) => text === `{${SFTP_FILE_NAME_PARTS[part].token}}`));
  return parts.every((part) => part !== undefined) ? parts : undefined;
}

export function sftpFormOf(config: Record<string, unknown>): PodSftpForm {
  const template = textOf(config.fileNameTemplate);
  // No template means the default parts. Undefined means one written by hand, which goes to
  // customFileNameTemplate while the parts are preset with the defaults.
  const parts = template ? partsOfTemplate(template) : [...DEFAULT_PARTS];
  const isSource = (source: unknown): source is SftpIndexSource => (SFTP_SOURCE_NAMES as unknown[]).includes(source);
  // An entry with an unknown source is dropped and the others stay. Only a value that is no list
  // brings the default fields; an empty list stays empty.
  const fields = Array.isArray(config.indexFields)
    ? config.indexFields.flatMap((field): SftpIndexField[] =>
        isRecord(field) && isSource(field.source)
          ? [{ fieldName: textOf(field.fieldName), source: field.source, literal: textOf(field.literal) }]
          : [],
      )
    : [...DEFAULT_INDEX_FIELDS];
  const { indexFormat } = config;
  return {
    host: textOf(config.host),
    port: typeof config.port === "number" ? String(config.port) : "22",
    username: textOf(config.username),
    remoteDirectory: textOf(config.remoteDirectory),
    authMode: config.authMode === "generated_key" ? "generated_key" : "password",
    password: "",
    publicKey: textOf(config.publicKey),
    hostKeySha256: textOf(config.hostKeySha256),
    fileNameParts: parts ?? [...DEFAULT_PARTS],
    customFileNameTemplate: parts ? null : template,
    indexFormat: indexFormat === "json" || indexFormat === "none" ? indexFormat : "csv",
    csvDelimiter: config.csvDelimiter === "," ? "," : ";",
    indexFields: fields,
  };
}

export type SftpFormError =
  | "sftp_host_required"
  | "sftp_port_invalid"
  | "sftp_username_required"
  | "sftp_directory_invalid"
  | "sftp_file_name_empty"
  | "sftp_index_field_name_required"
  | "sftp_index_field_name_duplicate"
  | "sftp_index_literal_required"
  | "sftp_password_required";

/**
 * The never on the opposite key lets a caller read config or error without first telling the two
 * cases apart.
 */
export type ConfigResult<Code extends string> =
  { config: Record<string, unknown>; error?: never } | { error: Code; config?: never };

/** What is sent of a server's settings. A password that nobody typed again stays stored. */
export function validateSftpDestinationForm(form: PodSftpForm, mode: "create" | "edit"): ConfigResult<SftpFormError> {
  const host = form.host.trim();
  // Blank means the standard SSH port, the same default that sftpFormOf uses.
  const port = form.port.trim() || "22";
  const username = form.username.trim();
  const remoteDirectory = form.remoteDirectory.trim();
  if (!host) return { error: "sftp_host_required" };
  // The digits are tested first because Number would also take "1e3" or "0x16".
  if (!/^\d+$/.test(port) || Number(port) < 1 || Number(port) > 65_535) return { error: "sftp_port_invalid" };
  if (!username) return { error: "sftp_username_required" };
  // The path must be absolute, and no segment may climb up: "/a/../b" is refused, "/a..b" is not.
  if (!remoteDirectory.startsWith("/") || remoteDirectory.split("/").includes("..")) {
    return { error: "sftp_directory_invalid" };
  }
  if (form.customFileNameTemplate === null && form.fileNameParts.length === 0) return { error: "sftp_file_name_empty" };
  const names = new Set<string>();
  const indexFields: Record<string, string>[] = [];
  for (const { fieldName, source, literal } of form.indexFields) {
    const name = fieldName.trim();
    if (!name) return { error: "sftp_index_field_name_required" };
    if (names.has(name.toLowerCase())) return { error: "sftp_index_field_name_duplicate" };
    if (source === "literal" && !literal.trim()) return { error: "sftp_index_literal_required" };
    names.add(name.toLowerCase());
    // The literal is sent for literal fields alone; a text left over from an earlier choice of
    // source is dropped.
    indexFields.push({ fieldName: name, source, ...(source === "literal" && { literal: literal.trim() }) });
  }
  // publicKey and hostKeySha256 are read into the form but are not sent back from here.
  const config = {
    host,
    port: Number(port),
    username,
    remoteDirectory,
    fileNameTemplate: form.customFileNameTemplate ?? sftpFileNameTemplate(form.fileNameParts),
    indexFormat: form.indexFormat,
    csvDelimiter: form.csvDelimiter,
    indexFields,
  };
  // Leaves before the password check, so a password still in the form is neither required nor
  // sent.
  if (form.authMode === "generated_key") return { config: { ...config, authMode: "generated_key" } };
  if (mode === "create" && !form.password) return { error: "sftp_password_required" };
  // The password can be empty here only while editing; its key is then missing from the config
  // instead of blank.
  return { config: { ...config, authMode: "password", ...(form.password && { password: form.password }) } };
}
