/** The part of a text that every system takes in a file name. */
export const sanitizeFileNamePart = (text: string): string =>
  text
    .trim()
    .replace(/[^A-Za-z0-9._-]+/g, "-")
    .replace(/^-+|-+$/g, "");
