/*
 * Edits the server settings of an SFTP destination in two layouts. A new destination gets the
 * plain fields and a choice between password and generated key. An existing one gets a summary
 * with fields that fold out, followed by the connection test and the file settings. The values
 * live in the parent's form and go back through onChange as partial changes; the only state kept
 * here is whether the fields are unfolded. The stored config is compared with the form to lock the
 * test while server changes are unsaved.
 */
import { useState } from "react";
import { useTranslations } from "#ui/environment";
import { RadioGroup, RadioOptionCard } from "#ui/fields";
import { Button, Input } from "#ui/foundation";
import type { PodDestination } from "../rules/destination";
import type { PodSftpForm } from "../rules/sftp-form";
import { SftpConnectionPanel } from "./sftp-connection-panel";
import { SftpFileFields } from "./sftp-file-fields";

const HOST_SAMPLE = "sftp.example.com";
const DIRECTORY_SAMPLE = "/eingang";

type SftpFieldsProps = {
  form: PodSftpForm;
  onChange: (changes: Partial<PodSftpForm>) => void;
  /** Missing while the destination is new. */
  destination: PodDestination | undefined;
  /** Gets the fingerprint that the server has shown. */
  onTested: (hostKeySha256: string) => void;
};

/** The server on which proofs are put, how it is reached, and how its files are named. */
export function SftpFields({ form, onChange, destination, onTested }: SftpFieldsProps) {
  const t = useTranslations("podDestinations.destinations.sftp");
  const [isChanging, setChanging] = useState(false);
  // Leaves config undefined for a new destination, which the comparison below checks first.
  const { config } = destination ?? {};
  const isKey = form.authMode === "generated_key";
  // Compares the form with what is stored, after the same kind of clean-up: a host with a space at
  // its end equals the stored one, and the text "22" equals a config without a port. An emptied
  // port becomes 0 and so counts as a change. The password field counts as soon as it holds
  // anything, because a typed password is a new one.
  const hasServerChanges =
    config !== undefined &&
    (form.host.trim() !== config.host ||
      Number(form.port) !== (config.port ?? 22) ||
      form.username.trim() !== config.username ||
      form.password !== "");

  // The name serves both as the key that is read from the form and as the key of the change, so it
  // has to be a text field of PodSftpForm. The port stays text here as well, and inputMode merely
  // picks a numeric keyboard.
  const text = (name: "host" | "port" | "username" | "remoteDirectory", label: string, placeholder?: string) => (
    <Input
      size="sm"
      label={label}
      autoComplete="off"
      spellCheck={false}
      placeholder={placeholder}
      inputMode={name === "port" ? "numeric" : undefined}
      value={form[name]}
      onChange={({ target }) => onChange({ [name]: target.value })}
    />
  );
  // Built once as an element and placed in either layout, so both offer the same fields.
  const server = (
    <>
      <div className="grid grid-cols-[minmax(0,1fr)_6rem] gap-3">
        {text("host", t("server"), HOST_SAMPLE)}
        {text("port", t("port"))}
      </div>
      {text("username", t("username"))}
      {text("remoteDirectory", t("directory"), DIRECTORY_SAMPLE)}
    </>
  );
  // For an existing destination the placeholder says that an empty field keeps the password; a new
  // one has nothing to keep and gets no placeholder.
  const password = (
    <Input
      size="sm"
      type="password"
      label={t("password")}
      autoComplete="new-password"
      placeholder={destination && t("passwordKeep")}
      value={form.password}
      onChange={({ target }) => onChange({ password: target.value })}
    />
  );

  // The sign-in method can be chosen only here. The connection test is left out, since it needs
  // the id of a saved destination, and a generated key is likewise announced for after the
  // creation.
  if (!destination) {
    return (
      <>
        <p className="text-sm text-trovela-grey">{t("intro")}</p>
        {server}
        <RadioGroup
          aria-label={t("auth")}
          value={form.authMode}
          onValueChange={(mode) => onChange({ authMode: mode === "generated_key" ? "generated_key" : "password" })}
          className="grid-cols-2"
        >
          <RadioOptionCard value="password" label={t("authPassword")} selected={!isKey} />
          <RadioOptionCard value="generated_key" label={t("authKey")} selected={isKey} />
        </RadioGroup>
        {isKey ? <p className="text-sm text-trovela-grey">{t("keyAfterCreate")}</p> : password}
      </>
    );
  }
  // The panel's key joins organization and destination, so switching to another destination mounts
  // a fresh panel. Without it, the last test result and a fingerprint awaiting confirmation would
  // stay on screen for a different server. The public key is passed on only for key sign-in; an
  // empty text hides that block.
  return (
    <>
      <section className="flex flex-col gap-4 rounded-xl border p-4 text-sm">
        <div className="flex items-start gap-3">
          <div className="min-w-0 flex-1 break-words">
            <p className="font-semibold">{form.host}</p>
            <p className="text-trovela-grey">
              {t("summary", { port: form.port, username: form.username, directory: form.remoteDirectory })}
            </p>
            <p className="text-trovela-grey">{t(isKey ? "authSummaryKey" : "authSummaryPassword")}</p>
          </div>
          <Button variant="outline" size="chat" aria-expanded={isChanging} onClick={() => setChanging(!isChanging)}>
            {t("change")}
          </Button>
        </div>
        {isChanging && (
          <>
            {server}
            {!isKey && password}
          </>
        )}
      </section>
      <SftpConnectionPanel
        key={`${destination.organizationId}/${destination.id}`}
        destinationId={destination.id}
        publicKey={isKey ? form.publicKey : ""}
        hostKeySha256={form.hostKeySha256}
        isPaused={destination.status === "paused"}
        hasUnsavedChanges={hasServerChanges}
        onSuccess={onTested}
      />
      <SftpFileFields form={form} onChange={onChange} />
    </>
  );
}
