/** A pallet seen from the front. */
export function PalletIcon({ className }: { className?: string }) {
  // The strokes take the colour of the surrounding text; the size has to come from outside.
  return (
    <svg
      aria-hidden="true"
      viewBox="0 0 24 24"
      fill="none"
      stroke="currentColor"
      strokeWidth="2"
      strokeLinecap="round"
      className={className}
    >
      <path d="M3 8h18M3 16h18M5 8v8M12 8v8M19 8v8" />
    </svg>
  );
}
