/*
 * Binds the public pages to the address: the part after the hash sign becomes the token or
 * verification key of the page. A shared wrapper reads it, supplies the client and remounts the
 * page whenever it changes.
 */
import { type ComponentType, useState } from "react";
import { useDashboardLocation, useSession } from "#app/runtime";
import { type ConsignmentLinkClient, createConsignmentLinkClient } from "../data/consignment-clients";
import { DeliveryDocumentVerificationPage } from "./delivery-document-page";
import { ConsignmentInspectionPage } from "./inspection-page";
import { ConsignmentSigningPage } from "./signing-page";
import { ConsignmentVerificationPage } from "./verification-page";

/** What follows the hash sign of the address: it never leaves the device with a request. */
export const useAddressFragment = (): string => useDashboardLocation().hash.replace(/^#/, "");

/** Each link begins anew, whatever the page has shown before. */
const forFragment = (Page: ComponentType<{ fragment: string; client: ConsignmentLinkClient }>) =>
  function PageOfLink() {
    const fragment = useAddressFragment();
    // The initializer runs once per mount of the route. The client sits outside the keyed page, so
    // it outlives a change of link.
    const [client] = useState(() => createConsignmentLinkClient());
    // The key makes React discard all state of the page when the fragment changes. Without it, a
    // review token or typed name from one link would still be there under the next.
    return <Page key={fragment} fragment={fragment} client={client} />;
  };

export const SigningRoute = forFragment(({ fragment, client }) => (
  <ConsignmentSigningPage token={fragment} client={client} />
));

export const InspectionRoute = forFragment(({ fragment, client }) => (
  <ConsignmentInspectionPage token={fragment} client={client} />
));

export const VerificationRoute = forFragment(({ fragment, client }) => (
  <ConsignmentVerificationPage verificationKey={fragment} client={client} />
));

export const DeliveryDocumentRoute = forFragment(({ fragment, client }) => {
  const isSignedIn = Boolean(useSession().data?.user);
  return <DeliveryDocumentVerificationPage verificationKey={fragment} client={client} isSignedIn={isSignedIn} />;
});
