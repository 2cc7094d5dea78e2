/*
 * Lets the person at the stop draw a signature and turns the strokes into a file for the caller.
 * Pointer events become points in SIGNATURE_SPACE, points gather into strokes, and the same
 * strokes feed both the preview and renderSignaturePng. The strokes live in this component,
 * whereas the finished file belongs to the caller and comes back as a prop. Drawing alone tells
 * the caller nothing: the file is handed over when the use button is pressed, and taken back when
 * the box is cleared.
 */
import { PenLine } from "lucide-react";
import { type PointerEvent, type ReactNode, useRef, useState } from "react";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { renderSignaturePng, SIGNATURE_PEN, SIGNATURE_SPACE, type Stroke } from "../data/signature-png";
import { PROOF_CARD_CLASS, ProofStepButton } from "./proof-step";

type SignaturePadProps = {
  isPickup: boolean;
  /** The field for the name of who signs. */
  nameField: ReactNode;
  signature: File | undefined;
  /** The signature and what else the stop asks of it are there. */
  isDone: boolean;
  onChange: (signature: File | undefined) => void;
  disabled?: boolean | undefined;
};

/**
 * Scales a position on the screen to the drawing space, so a signature doesn't depend on how large
 * the box is shown. With a box 400 pixels wide that starts at 20, a press at 120 gives (120 - 20)
 * / 400, a quarter of SIGNATURE_SPACE.width.
 */
const pointOf = ({ currentTarget, clientX, clientY }: PointerEvent<SVGSVGElement>) => {
  const { left, top, width, height } = currentTarget.getBoundingClientRect();
  return {
    x: ((clientX - left) / width) * SIGNATURE_SPACE.width,
    y: ((clientY - top) / height) * SIGNATURE_SPACE.height,
  };
};

/** Whoever signs sees the whole box, and the buttons below it. */
const reveal = (buttons: HTMLElement | null) => buttons?.scrollIntoView({ block: "nearest" });

/** A box in which the person at the stop signs. */
export function SignaturePad({ isPickup, nameField, signature, isDone, onChange, disabled }: SignaturePadProps) {
  const t = useTranslations("orderPodUpload");
  const [isOpen, setOpen] = useState(false);
  // Kept outside the part that opens and closes, so strokes are still there when the box is opened
  // again. They start empty on mount, even if a signature is already passed in.
  const [strokes, setStrokes] = useState<Stroke[]>([]);
  const [isDrawing, setDrawing] = useState(false);
  const [state, setState] = useState<"idle" | "saving" | "failed">("idle");
  const toggle = useRef<HTMLButtonElement>(null);
  const isSaving = state === "saving";
  const title = isPickup ? t("captureSenderSignature") : t("captureSignature");
  const stop = () => setDrawing(false);

  // While saving, both buttons are disabled and no new stroke can begin. If rendering fails, the
  // box stays open with its strokes, so another press tries again with the same drawing.
  const use = async () => {
    setState("saving");
    try {
      onChange(await renderSignaturePng(strokes));
      setState("idle");
      setOpen(false);
      // The button that was pressed goes with the box.
      toggle.current?.focus();
    } catch {
      setState("failed");
    }
  };

  return (
    <section aria-label={title} className={PROOF_CARD_CLASS}>
      <ProofStepButton
        ref={toggle}
        icon={PenLine}
        title={signature ? t("signatureCaptured") : title}
        description={
          signature ? t("signatureUpdateHint") : t(isPickup ? "senderSignatureDescription" : "signatureDescription")
        }
        isDone={isDone}
        disabled={disabled}
        aria-expanded={isOpen}
        onClick={() => setOpen(!isOpen)}
      />
      {isOpen && (
        <>
          {nameField}
          <svg
            role="img"
            aria-label={t(isPickup ? "senderSignatureCanvas" : "signatureCanvas")}
            viewBox={`0 0 ${SIGNATURE_SPACE.width} ${SIGNATURE_SPACE.height}`}
            data-base-ui-swipe-ignore
            className="w-full cursor-crosshair touch-none rounded-lg border-2 border-trovela-creme-dark border-dashed bg-white"
            onPointerDown={(event) => {
              // Zero is the main mouse button, and also what touch and pen contact report.
              if (isSaving || event.button !== 0) return;
              // With the pointer captured, moves keep arriving when the finger slides off the box,
              // so the stroke isn't cut short at the edge.
              event.currentTarget.setPointerCapture(event.pointerId);
              // Worked out before setStrokes, because its updater may run after the handler, when
              // React has already reset currentTarget.
              const point = pointOf(event);
              setDrawing(true);
              // A mere tap leaves a stroke with one point. The use button asks for a stroke with
              // at least two, so dots alone can't be handed in.
              setStrokes((drawn) => [...drawn, [point]]);
            }}
            onPointerMove={(event) => {
              // A mouse also sends moves while no button is down; those must not draw.
              if (!isDrawing) return;
              const point = pointOf(event);
              // Replaces the last stroke with a longer copy, since React needs a new array to see
              // the change. If the strokes were cleared in the middle of drawing, the fallback
              // begins a new stroke with this point.
              setStrokes((drawn) => [...drawn.slice(0, -1), [...(drawn.at(-1) ?? []), point]]);
            }}
            onPointerUp={stop}
            onPointerCancel={stop}
            onLostPointerCapture={stop}
          >
            {strokes.map((stroke, position) => (
              <polyline
                // biome-ignore lint/suspicious/noArrayIndexKey: strokes are only ever added at the end.
                key={position}
                points={stroke.map(({ x, y }) => `${x},${y}`).join(" ")}
                fill="none"
                stroke={SIGNATURE_PEN.color}
                strokeWidth={SIGNATURE_PEN.width}
                strokeLinecap="round"
                strokeLinejoin="round"
              />
            ))}
          </svg>
          {state === "failed" && (
            <p role="alert" className="text-destructive text-sm">
              {t("signatureProcessingFailed")}
            </p>
          )}
          <div ref={reveal} className="flex scroll-mb-4 justify-end gap-2">
            <Button
              variant="outline"
              size="sm"
              disabled={isSaving}
              onClick={() => {
                setStrokes([]);
                // The caller's file goes together with the strokes, so an old signature doesn't
                // remain behind an empty box.
                onChange(undefined);
              }}
            >
              {t("clearSignature")}
            </Button>
            <Button
              variant="secondary"
              size="sm"
              disabled={isSaving || !strokes.some((stroke) => stroke.length > 1)}
              onClick={use}
            >
              {t(isSaving ? "processingSignature" : "useSignature")}
            </Button>
          </div>
        </>
      )}
    </section>
  );
}
