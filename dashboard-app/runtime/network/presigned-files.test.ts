/*
 * Runs the file transfers through a real desktop platform on a fake host, whose transfer function
 * records each request and gives the answer a test chose. The platform is registered globally, so
 * every installation has to be undone before the next.
 */
import { afterEach, expect, it } from "vitest";
import type { FileTransferRequest } from "#sdk/bridge";
import { createDesktopPlatform } from "../hosts/desktop-platform";
import { installDashboardPlatform } from "../platform/platform-registry";
import { createFakeHost } from "../testing/fake-host";
import { downloadPresignedFile, sha256Hex, uploadPresignedDocument } from "./presigned-files";

let uninstall = () => {};
// Looks the variable up when it runs, and so undoes the latest installation.
afterEach(() => uninstall());

/** The platform's storage, behind the host. */
function store(answer: () => Response): FileTransferRequest[] {
  const transfers: FileTransferRequest[] = [];
  const { bridge } = createFakeHost({
    async transfer(request) {
      transfers.push(request);
      return answer();
    },
  });
  uninstall = installDashboardPlatform(createDesktopPlatform({ bridge, embeddedStripe: false, reloadPage: () => {} }));
  return transfers;
}

const url = "https://storage.trovela.example/file";

it("brings a file whole, or says why not", async () => {
  const transfers = store(() => new Response("proof"));
  expect(await (await downloadPresignedFile(url)).text()).toBe("proof");
  // The default limit of 50 MiB is also sent to the host.
  expect(transfers).toEqual([{ kind: "download", url, maxBytes: 52_428_800 }]);
  // "proof" has 5 bytes, one more than allowed. The status is null because the storage itself
  // refused nothing.
  await expect(downloadPresignedFile(url, { maxBytes: 4 })).rejects.toMatchObject({
    message: "File is larger than allowed",
    status: null,
  });
  // The next store call overwrites this function, after which the first installation could no
  // longer be undone.
  uninstall();
  store(() => new Response("expired", { status: 403 }));
  await expect(downloadPresignedFile(url)).rejects.toMatchObject({
    message: "File download failed (403)",
    status: 403,
  });
});

// Only the 500 makes the upload reject; 412 passes although it is no success status.
it.each([
  { status: 200, isStored: true },
  // The storage already holds this very file.
  { status: 412, isStored: true },
  { status: 500, isStored: false },
])("takes an upload answered $status for stored: $isStored", async ({ status, isStored }) => {
  const transfers = store(() => new Response(null, { status }));
  const headers = { "content-type": "application/pdf" };
  const upload = uploadPresignedDocument({ uploadUrl: url, headers }, new Blob(["proof"]));
  if (isStored) await upload;
  else await expect(upload).rejects.toThrow("Document upload failed");
  expect(transfers).toMatchObject([{ kind: "upload", url, headers, body: new TextEncoder().encode("proof").buffer }]);
});

it("writes a file's digest out in full", async () => {
  // Even a file without bytes has a digest of 32 bytes, written as 64 hex digits.
  expect(await sha256Hex(new Blob([]))).toBe("e3b0c44298fc1c149afbf4c8996fb92427ae41e4649b934ca495991b7852b855");
});
