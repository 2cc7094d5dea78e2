/*
 * Shows an organization's logo, with its initials as the fallback, and lets the user choose or
 * remove one. The buttons stand in for a hidden file input, which they open through a ref. A
 * chosen file is turned into a string and handed to the parent, which owns the logo; removing
 * hands over an empty string. Only the failure of the last choice is kept here, and it takes the
 * place of the hint.
 */
import { useRef, useState } from "react";
import { useRemotePicture } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { Avatar, AvatarFallback, AvatarImage, initials } from "#ui/media";
import { LOGO_TYPES, readLogo } from "../data/logo-picture";

type LogoFieldProps = { logo: string; name: string; disabled: boolean; onChange: (logo: string) => void };

/** The organization's logo, and the way to choose another one. */
export function LogoField({ logo, name, disabled, onChange }: LogoFieldProps) {
  const t = useTranslations("settingsPage.organization.form");
  // An empty logo is passed as null, meaning there is no picture to fetch.
  const picture = useRemotePicture(logo || null);
  // The file input is hidden, so the visible button has to click it by way of this ref.
  const input = useRef<HTMLInputElement>(null);
  const [hasFailed, setFailed] = useState(false);

  // Turns the file into a logo and passes it on. A file that can't be read changes nothing for the
  // parent: the old logo stays and the failure is shown.
  async function choose(file: File | undefined): Promise<void> {
    // The list of files can be empty; the logo and any earlier message then stay as they are.
    if (!file) return;
    // Cleared before reading, so the message of an earlier try doesn't stand beside the new one.
    setFailed(false);
    try {
      onChange(await readLogo(file));
    } catch {
      setFailed(true);
    }
  }

  return (
    <div className="flex flex-wrap items-center gap-4">
      <Avatar className="size-16 rounded-xl bg-trovela-navy text-white text-xl">
        <AvatarImage src={picture} alt={t("logo")} className="bg-white object-contain" />
        <AvatarFallback>{initials(name)}</AvatarFallback>
      </Avatar>
      <div className="flex flex-col gap-1.5 text-sm">
        <div className="flex gap-2">
          <Button
            type="button"
            variant="outline"
            size="chat"
            disabled={disabled}
            onClick={() => input.current?.click()}
          >
            {t("logoChoose")}
          </Button>
          {logo && (
            <Button type="button" variant="ghost" size="chat" disabled={disabled} onClick={() => onChange("")}>
              {t("logoRemove")}
            </Button>
          )}
        </div>
        {hasFailed ? (
          <p role="alert" className="text-destructive text-xs">
            {t("logoFailed")}
          </p>
        ) : (
          <p className="text-trovela-grey text-xs">{t("logoHint")}</p>
        )}
      </div>
      <input
        ref={input}
        type="file"
        hidden
        aria-label={t("logo")}
        accept={LOGO_TYPES.join(",")}
        onChange={({ target }) => {
          // The file is taken from the list before the input is emptied below. Reading goes on
          // afterwards, as the File object doesn't depend on the input.
          choose(target.files?.[0]);
          // The same file can be chosen again.
          target.value = "";
        }}
      />
    </div>
  );
}
