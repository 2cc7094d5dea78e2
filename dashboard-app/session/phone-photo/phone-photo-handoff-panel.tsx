/*
 * Renders the two ways to hand the photo over to a phone, both built on the same link. From the md
 * breakpoint up it shows the code with its title and a note; below that it shows a button that
 * opens the link in a new tab. The panel keeps no state and does not watch for the photo: its
 * caller mounts it, notices the arrival and takes it away again.
 */
import { Smartphone } from "lucide-react";
import { buttonVariants, cn, Spinner } from "#ui/foundation";
import { QrCode } from "#ui/media";

const CODE_SIZE_PX = 112;

export type PhonePhotoHandoffPanelProps = {
  /** Opens the camera of the driver app. */
  link: string;
  /**
   * The title also labels the section and the code, so it is needed even where the heading is
   * hidden.
   */
  copy: { title: string; body: string; noApp: string; waiting: string; openInApp: string; cancel?: string };
  /**
   * The cancel button appears only when both this and copy.cancel are given; a caller leaves one
   * out when there is nothing to go back to.
   */
  onCancel?: (() => void) | undefined;
  className?: string;
};

/** Lets a phone take a photo for this page: a code to scan, and on phones a button. It waits until the photo is there. */
export function PhonePhotoHandoffPanel({ link, copy, onCancel, className }: PhonePhotoHandoffPanelProps) {
  return (
    <section aria-label={copy.title} className={cn("rounded-lg bg-trovela-surface p-4", className)}>
      <div className="flex gap-4">
        <div className="hidden self-start rounded-md bg-white p-1.5 md:block">
          <QrCode value={link} sizePx={CODE_SIZE_PX} label={copy.title} />
        </div>
        <div className="flex min-w-0 flex-col items-start gap-1.5 text-sm">
          <p className="hidden font-semibold md:block">{copy.title}</p>
          <p className="text-trovela-grey">{copy.body}</p>
          <p className="hidden text-trovela-grey text-xs md:block">{copy.noApp}</p>
          <a
            href={link}
            target="_blank"
            rel="noopener noreferrer"
            className={cn(buttonVariants({ size: "chat" }), "mt-1 md:hidden")}
          >
            <Smartphone aria-hidden="true" />
            {copy.openInApp}
          </a>
        </div>
      </div>
      <div className="mt-3 flex flex-wrap items-center justify-between gap-2 text-sm text-trovela-grey">
        <p role="status" className="flex items-center gap-2">
          <Spinner className="size-4" />
          {copy.waiting}
        </p>
        {onCancel && copy.cancel && (
          <button
            type="button"
            onClick={onCancel}
            className="rounded-sm font-semibold text-trovela-blue outline-none hover:underline focus-visible:ring-2 focus-visible:ring-trovela-blue"
          >
            {copy.cancel}
          </button>
        )}
      </div>
    </section>
  );
}
