/*
 * Pins down how the destination forms turn input into requests and stored settings back into
 * input. Tables of changes to one basic form show which error a single fault brings, and round
 * trips show that what was written can be read again. The SFTP and storage cases also hold that a
 * stored password or secret key does not come back into a form, and the last ones cover DocuWare
 * contents, mappings and replay requests.
 */
import { describe, expect, it } from "vitest";
import type { PodDestination } from "./destination";
import { podDestinationPayload, podDestinationToForm } from "./destination-form";
import {
  docuwareContentConfig,
  docuwareContentOf,
  docuwareMappingRows,
  docuwareMappingsRequest,
  docuwareMappingText,
} from "./docuware";
import { isReplayLimit, podReplayRequest } from "./replay";
import { type PodSftpForm, sftpFormOf, validateSftpDestinationForm } from "./sftp-form";

/**
 * The leading space of the host must be gone from the validated config.
 */
const server = { host: " sftp.muster.de ", username: "trovela", remoteDirectory: "/eingang", password: "geheim" };
/**
 * Starts from the defaults of an empty config and adds what a new server needs, so each case below
 * differs from a valid form by its changes alone.
 */
const sftp = (changes: Partial<PodSftpForm> = {}): PodSftpForm => ({ ...sftpFormOf({}), ...server, ...changes });
const field = (fieldName: string, source: "orderId" | "literal" = "orderId") => ({ fieldName, source, literal: " " });

// A blank port falls back to 22, and two dots are refused only as a whole path segment, so
// "/ein..gang" passes. "Tour" and "tour " collide because names are compared trimmed and in lower
// case. A generated key needs no password.
it.each<[Partial<PodSftpForm>, string | undefined]>([
  [{}, undefined],
  [{ host: " " }, "sftp_host_required"],
  [{ port: "" }, undefined],
  [{ port: "0" }, "sftp_port_invalid"],
  [{ port: "65536" }, "sftp_port_invalid"],
  [{ port: "2a" }, "sftp_port_invalid"],
  [{ username: "" }, "sftp_username_required"],
  [{ remoteDirectory: "eingang" }, "sftp_directory_invalid"],
  [{ remoteDirectory: "/ein/../gang" }, "sftp_directory_invalid"],
  [{ remoteDirectory: "/ein..gang" }, undefined],
  [{ fileNameParts: [] }, "sftp_file_name_empty"],
  [{ fileNameParts: [], customFileNameTemplate: "pod-{orderId}" }, undefined],
  [{ indexFields: [field(" ")] }, "sftp_index_field_name_required"],
  [{ indexFields: [field("Tour"), field("tour ")] }, "sftp_index_field_name_duplicate"],
  [{ indexFields: [field("Mandant", "literal")] }, "sftp_index_literal_required"],
  [{ password: "" }, "sftp_password_required"],
  [{ password: "", authMode: "generated_key" }, undefined],
])("a new server with %j: %s", (changes, error) => {
  expect(validateSftpDestinationForm(sftp(changes), "create").error).toBe(error);
});

it("reads back what it has written of a server, but no password", () => {
  const form = sftp({ port: "2222", fileNameParts: ["tour", "orderId"], indexFormat: "json" });
  const { config } = validateSftpDestinationForm(form, "create");
  expect(config).toMatchObject({ host: "sftp.muster.de", port: 2222, password: "geheim" });
  // The template "{tour}_{orderId}" is taken apart into the same two parts; the host comes back
  // trimmed and the password empty.
  expect(sftpFormOf(config ?? {})).toEqual({ ...form, host: "sftp.muster.de", password: "" });
  // An empty password while editing is no error but is left out of the config.
  expect(validateSftpDestinationForm(sftpFormOf(config ?? {}), "edit").config).not.toHaveProperty("password");
  expect(sftpFormOf({ fileNameTemplate: "POD {date}" }).customFileNameTemplate).toBe("POD {date}");
});

const destination = (type: string, config: Record<string, unknown>) =>
  ({ name: "Archiv", type, status: "active", config, maxAttempts: 8 }) as PodDestination;

describe("a destination's form", () => {
  const create = (changes: object) =>
    podDestinationPayload({ ...podDestinationToForm(), name: " Archiv ", ...changes }, "create");

  // Three cases set no destination yet expect webhook errors, so an empty form has to start out as
  // a webhook.
  it.each([
    [{ name: " " }, "nameRequired"],
    [{ webhookUrl: "http://muster.de" }, "webhook_url_invalid"],
    [{ webhookUrl: "https://muster.de", webhookHeadersJson: "[1]" }, "webhook_headers_invalid"],
    [{ webhookUrl: "https://muster.de", webhookTimeoutMs: "bald" }, "webhook_timeout_invalid"],
    [{ destination: "s3" }, "storage_bucket_required"],
    [
      { destination: "gcs", gcsBucket: "pods", s3AccessKeyId: "a", s3SecretAccessKey: "b" },
      "storage_credentials_required",
    ],
    [{ destination: "snowflake", snowflakeAccount: "ab123" }, "snowflake_credentials_required"],
    [{ destination: "docuware", docuwareBaseUrl: "muster" }, "docuware_base_url_invalid"],
  ])("%j lacks %s", (changes, error) => expect(create(changes).error).toBe(error));

  it("sends each kind as the platform keeps it", () => {
    const azure = { destination: "azure", azureContainer: "pods", azureAccountName: "muster", azureSasToken: "x" };
    expect(create(azure).payload).toEqual({
      type: "storage",
      name: "Archiv",
      status: "active",
      config: { provider: "azure", container: "pods", accountName: "muster", sasToken: "x", copySourceFiles: true },
    });
    // A new server asked to be active is still sent as paused.
    expect(create({ destination: "sftp", sftp: sftp(), status: "active" }).payload?.status).toBe("paused");
  });

  it("changes a name without touching the settings, and never shows a secret", () => {
    const form = podDestinationToForm(
      destination("storage", { provider: "s3", bucket: "pods", secretAccessKey: "x", copySourceFiles: false }),
    );
    // The bucket fills the field of its own provider and not the one of gcs, and the stored secret
    // comes back empty.
    expect([form.destination, form.s3Bucket, form.gcsBucket, form.s3SecretAccessKey, form.s3CopySourceFiles]).toEqual([
      "s3",
      "pods",
      "",
      "",
      false,
    ]);
    // The form is unchanged, so neither type nor config is part of the payload.
    expect(podDestinationPayload(form, "edit").payload).toEqual({ name: "Archiv", status: "active", maxAttempts: 8 });
  });
});

it.each([
  [undefined, "complete"],
  [{ checkpoints: ["dropoff"], artifactKinds: ["signed_delivery_note"] }, "signed_delivery_note"],
  [{ checkpoints: ["dropoff"], artifactKinds: ["photo"] }, "custom"],
])("%j is the content %s", (exportContent, preset) => {
  const content = docuwareContentOf({ exportContent });
  expect(content.preset).toBe(preset);
  // Writing the content back gives what was read, and for complete that is no exportContent.
  expect(docuwareContentConfig(content)).toEqual(exportContent ? { exportContent } : {});
});

it("takes mappings only as a list of whole records", () => {
  const error = "docuware_field_mappings_invalid";
  const text = '[{"fieldName":" TOUR ","source":"externalTmsTourNumber","literal":""}]';
  expect(docuwareMappingsRequest(" ")).toEqual({});
  expect(docuwareMappingsRequest(text)).toEqual({
    fieldMappings: [{ fieldName: "TOUR", source: "externalTmsTourNumber" }],
  });
  // In turn: no list, broken JSON, an unknown source, and a literal without its text.
  for (const wrong of ["{}", "[", '[{"fieldName":"A","source":"x"}]', '[{"fieldName":"A","source":"literal"}]']) {
    expect(docuwareMappingsRequest(wrong)).toEqual({ error });
  }
  const { rows } = docuwareMappingRows(text);
  expect(
    JSON.parse(docuwareMappingText([...rows, { fieldName: "", source: "", literal: "", itemElementName: "" }])),
  ).toHaveLength(1);
  expect(docuwareMappingRows("{}")).toEqual({ rows: [], invalid: true });
});

it("asks again only for what was chosen", () => {
  const nothing = { from: "", to: "", limit: "0", eventIds: " \n" };
  expect(podReplayRequest(nothing)).toEqual({});
  expect(podReplayRequest({ ...nothing, limit: "20", eventIds: "a\n b " })).toEqual({
    limit: 20,
    eventIds: ["a", "b"],
  });
  // Blank text is a valid limit because it means none was set; 500 is the highest allowed.
  expect(["", "500", "501", "1.5"].map(isReplayLimit)).toEqual([true, true, false, false]);
});
