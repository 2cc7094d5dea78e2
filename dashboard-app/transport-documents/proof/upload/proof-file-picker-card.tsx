/*
 * Combines a step button that opens the file chooser with a count and a strip of the chosen files.
 * The parent owns the list and gets a complete new one after each choice or removal.
 */
import type { LucideIcon } from "lucide-react";
import { FileCount, ProofFileStrip, useFileChooser } from "./proof-files";
import { PROOF_CARD_CLASS, ProofStepButton } from "./proof-step";

type ProofFilePickerCardProps = {
  title: string;
  description: string;
  icon: LucideIcon;
  accept: string;
  capture?: "environment";
  /** From how many files on it counts as done. */
  minimum?: number;
  multiple?: boolean;
  /**
   * The card counts as done from `minimum` files on, but never with none: a minimum of 0 is raised
   * to 1.
   */
  files: readonly File[];
  onChange: (files: File[]) => void;
  disabled?: boolean | undefined;
};

/** Takes photos or other files, which can be looked at and taken away again. */
export function ProofFilePickerCard({
  title,
  description,
  icon,
  accept,
  capture,
  minimum = 1,
  multiple = true,
  files,
  onChange,
  disabled,
}: ProofFilePickerCardProps) {
  const chooser = useFileChooser({
    accept,
    multiple,
    ...(capture && { capture }),
    // With `multiple` new files are added; without it the first new file replaces the old one.
    onFiles: (chosen) => onChange(multiple ? [...files, ...chosen] : chosen.slice(0, 1)),
  });
  return (
    <section aria-label={title} className={PROOF_CARD_CLASS}>
      <ProofStepButton
        icon={icon}
        title={title}
        description={description}
        isDone={files.length >= Math.max(1, minimum)}
        disabled={disabled}
        onClick={chooser.open}
      />
      {chooser.element}
      <FileCount count={files.length} />
      <ProofFileStrip files={files} onChange={onChange} disabled={disabled} />
    </section>
  );
}
