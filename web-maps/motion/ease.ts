/** How far a movement has come that is slow at both ends. */
export const ease = (progress: number) => progress * progress * (3 - 2 * progress);
