/** The dashboard, and what takes the place of the card provider and the push service on one machine. */
export { emulateCardProvider } from "#app/plans-payments/cards/emulated";
export { mountDashboard } from "#app/routes";
export { emulatePushProvider } from "#app/support-chat/web-push/emulated";
