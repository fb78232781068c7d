import { isNativeShell } from "./platform";

export function reloadPage() {
  // Going to an address that ends in a fragment would only scroll.
  if (isNativeShell() && !location.hash) location.assign(location.href);
  else location.reload();
}
