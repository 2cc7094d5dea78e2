const MAX_LENGTH = 254;

/** Whether a booking can be confirmed to this address. */
export function isValidBookingEmail(text: string): boolean {
  const email = text.trim();
  return email.length <= MAX_LENGTH && /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(email);
}
