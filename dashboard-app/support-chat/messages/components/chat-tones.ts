/** Colours of a chat. A surface with colours of its own sets the variables, all others take the usual ones. */
export const chatTones = {
  muted: "text-[var(--scw-muted,var(--color-trovela-600))]",
  border: "border-[var(--scw-border,var(--color-trovela-200))]",
  surface: "bg-[var(--scw-surface,#fff)]",
  mutedSurface: "bg-[var(--scw-surface-muted,var(--color-trovela-50))]",
  hover: "hover:bg-[var(--scw-hover,var(--color-trovela-100))]",
  skeleton: "bg-[var(--scw-skeleton,var(--color-trovela-200))] opacity-80",
  danger: "text-[var(--scw-danger,#dc2626)]",
  accent: "bg-[var(--scw-accent,#192338)] text-[var(--scw-accent-fg,#fff)] hover:bg-[var(--scw-accent-hover,#294374)]",
  ownLink: "text-[var(--scw-bubble-own-fg,#fff)]",
  otherLink: "text-[var(--scw-accent,#192338)]",
} as const;

export type BubbleTones = { own: string; other: string };

export const BUBBLE_TONES: BubbleTones = {
  own: "bg-[var(--scw-bubble-own,#192338)] text-[var(--scw-bubble-own-fg,#fff)]",
  other: "bg-[var(--scw-bubble-other,#fff)] text-[var(--scw-bubble-other-fg,var(--color-trovela-900))]",
};
