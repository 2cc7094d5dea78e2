import { lazy, Suspense } from "react";
import { Skeleton } from "#ui/foundation";

const LoadedQrCode = lazy(async () => ({ default: (await import("qrcode.react")).QRCodeSVG }));

export type QrCodeProps = {
  /** Normally an address that a phone opens. */
  value: string;
  sizePx: number;
  /** Says what the code leads to. */
  label: string;
};

/** A text as a code for a phone's camera. */
export function QrCode({ value, sizePx, label }: QrCodeProps) {
  return (
    <div className="shrink-0" style={{ width: sizePx, height: sizePx }}>
      <Suspense fallback={<Skeleton className="size-full" />}>
        <LoadedQrCode value={value} size={sizePx} role="img" aria-label={label} fgColor="#192338" />
      </Suspense>
    </div>
  );
}
