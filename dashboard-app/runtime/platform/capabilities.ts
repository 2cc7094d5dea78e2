/** What the surface offers beyond showing pages. */
export type DashboardCapabilities = Readonly<{
  /**
   * Every flag is required, so a new one does not compile until both constants below give it a
   * value.
   */
  apiRedirectDownloads: boolean;
  credentialIssuance: boolean;
  directImageUploads: boolean;
  embeddedMollie: boolean;
  embeddedStripe: boolean;
  geolocation: boolean;
  hostedBillingSessions: boolean;
  passkeys: boolean;
  /**
   * The one flag that is true on both surfaces.
   */
  presignedFileTransfers: boolean;
  remoteDocumentActions: boolean;
  socialAccountLinking: boolean;
  supportChat: boolean;
}>;

/**
 * `Readonly` holds only while compiling; freezing also keeps running code from changing an object
 * that all importers share.
 */
export const WEB_CAPABILITIES: DashboardCapabilities = Object.freeze({
  apiRedirectDownloads: true,
  credentialIssuance: true,
  directImageUploads: true,
  embeddedMollie: true,
  embeddedStripe: true,
  geolocation: true,
  hostedBillingSessions: true,
  passkeys: true,
  presignedFileTransfers: true,
  remoteDocumentActions: true,
  socialAccountLinking: true,
  supportChat: true,
});

/**
 * Typed in full instead of derived from the web's flags, so a capability added there is not
 * switched on here unnoticed.
 */
export const DESKTOP_CAPABILITIES: DashboardCapabilities = Object.freeze({
  apiRedirectDownloads: false,
  credentialIssuance: false,
  directImageUploads: false,
  embeddedMollie: false,
  embeddedStripe: false,
  geolocation: false,
  hostedBillingSessions: false,
  passkeys: false,
  presignedFileTransfers: true,
  remoteDocumentActions: false,
  socialAccountLinking: false,
  supportChat: false,
});
