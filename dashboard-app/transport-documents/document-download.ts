/** Hands a document's address to the system, which downloads it; nothing of the session goes along. */
export function openDocumentDownload(url: string, fileName: string): void {
  const address = new URL(url);
  const isPlain = !address.username && !address.password;
  if (!["http:", "https:"].includes(address.protocol) || !isPlain) throw new Error("Invalid document download URL");
  clickLink({ href: address.href, download: fileName, rel: "noopener noreferrer", target: "_blank" });
}

/** Gives a file that is already here to the user, who says where to keep it. */
export function saveFile(file: Blob, fileName: string): void {
  const href = URL.createObjectURL(file);
  clickLink({ href, download: fileName, rel: "noopener" });
  setTimeout(() => URL.revokeObjectURL(href));
}

function clickLink(properties: Partial<HTMLAnchorElement>): void {
  const link = Object.assign(document.createElement("a"), properties);
  document.body.append(link);
  link.click();
  link.remove();
}
