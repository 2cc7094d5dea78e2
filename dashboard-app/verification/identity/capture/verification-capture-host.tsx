import { useLateCode } from "#ui/foundation";
import { useOpenVerificationCapture } from "./capture-with-verification-sdk";

const loadCaptureDialog = () => import("./verification-capture-dialog");

/** Where identity checks open, over any page. Their code comes with the first one. */
export function VerificationCaptureHost() {
  const capture = useOpenVerificationCapture();
  const late = useLateCode(loadCaptureDialog, capture !== null);
  return late && capture && <late.VerificationCaptureDialog key={capture.url} capture={capture} />;
}
