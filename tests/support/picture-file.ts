/** A picture of one point, as a file that somebody chooses. */
export const pictureFile = (name: string, mimeType = "image/png") => ({ name, mimeType, buffer: ONE_POINT });

export const ONE_POINT = Buffer.from(
  "iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==",
  "base64",
);
