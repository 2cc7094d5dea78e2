/*
 * Zod schemas that take a chat's file from upload to edited table. A request is checked for name,
 * type and size; the grant pairs the file's record with the URL and headers for its bytes. A
 * preview shows sheets of numbered rows, and edits name their cells by sheet, row and column. Most
 * objects are strict, so an unknown key fails; the wrappers around a record and a link drop it
 * instead.
 */
import { z } from "zod";

export const AGENT_FILE_MEDIA_TYPES = [
  "application/pdf",
  "text/csv",
  "application/vnd.openxmlformats-officedocument.spreadsheetml.sheet",
  "image/gif",
  "image/jpeg",
  "image/png",
  "image/webp",
] as const;

/**
 * 64 × 1024 × 1024 bytes, or 64 MiB. A file of exactly this size still passes.
 */
export const AGENT_FILE_MAX_BYTES = 67_108_864;
export const AGENT_CELL_MAX_LENGTH = 1000;
export const AGENT_EDITS_PER_SAVE = 2000;

/** How a message names a file that lies in its chat. */
export const AGENT_SESSION_FILE_PREFIX = "trovela-session-file:";

/**
 * The name is trimmed before it is measured, so one of blanks alone fails, as does a file of 0
 * bytes.
 */
export const agentFileUploadRequestSchema = z.strictObject({
  filename: z.string().trim().min(1).max(200),
  mediaType: z.enum(AGENT_FILE_MEDIA_TYPES),
  sizeBytes: z.int().min(1).max(AGENT_FILE_MAX_BYTES),
});

/**
 * Looser than the request: any media type passes, and the size may be null but not left out.
 */
export const agentFileRecordSchema = z.strictObject({
  fileId: z.string(),
  filename: z.string(),
  mediaType: z.string(),
  sizeBytes: z.int().nullable(),
  status: z.enum(["pending", "ready"]),
});

export const agentFileUploadGrantSchema = z.strictObject({
  file: agentFileRecordSchema,
  upload: z.strictObject({
    url: z.url({ protocol: /^https?$/ }),
    headers: z.record(z.string(), z.string()),
    expiresAt: z.string(),
  }),
});

export const agentFileAnswerSchema = z.object({ file: agentFileRecordSchema });

/** Where the bytes of a file can be fetched for a while. */
export const agentFileLinkSchema = z.object({ url: z.url({ protocol: /^https?$/ }) });

/**
 * The text is a string whatever the kind. readOnly is true or left out; false fails.
 */
const cell = z.strictObject({
  text: z.string(),
  kind: z.enum(["boolean", "date", "datetime", "formula", "number", "time"]).optional(),
  readOnly: z.literal(true).optional(),
});

export const agentFilePreviewSchema = z.strictObject({
  table: z.strictObject({
    sheets: z.array(
      z.strictObject({
        name: z.string(),
        columnCount: z.int().min(0),
        rows: z.array(z.strictObject({ row: z.int().min(1), cells: z.array(cell) })),
        truncated: z.boolean(),
      }),
    ),
    /** Some of the file's content does not survive a save. */
    dropsOnSave: z.boolean(),
  }),
});

/**
 * Rows and columns count from 1, not 0. An empty value passes.
 */
export const agentCellEditSchema = z.strictObject({
  sheet: z.string().min(1).max(200),
  row: z.int().min(1),
  column: z.int().min(1),
  value: z.string().max(AGENT_CELL_MAX_LENGTH),
});

/**
 * One bad edit fails the whole list, and so does a list without edits.
 */
export const agentFileEditsSchema = z.strictObject({
  edits: z.array(agentCellEditSchema).min(1).max(AGENT_EDITS_PER_SAVE),
});

export type AgentFileRecord = z.output<typeof agentFileRecordSchema>;
export type AgentFilePreview = z.output<typeof agentFilePreviewSchema>;
export type AgentCellEdit = z.output<typeof agentCellEditSchema>;
