import { useEffect, useState } from "react";
import { readAuthSession } from "#app/runtime";
import { PROXY_REFUSED_CODE } from "#sdk/auth";

/** Whether this computer's proxy setting keeps the host from the platform, while browsers get through. */
export function useProxyRefused(): boolean {
  const [isRefused, setRefused] = useState(false);
  useEffect(() => {
    readAuthSession().then(
      ({ error }) => setRefused(error?.code === PROXY_REFUSED_CODE),
      () => {},
    );
  }, []);
  return isRefused;
}
