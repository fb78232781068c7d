/*
 * Answers two questions that need no session: where the server is reached with TLS, and which
 * hosts serve a company. Both return JSON text, made from the simulation's settings and its data.
 */
import { make } from "../../helpers/make";
import { stringifyToJson } from "../../helpers/serialization";
import { EoQVRedirectInfo, EoQVXRedirect } from "../../library/quorva/redirectMessages";
import { EoRuzResponse } from "../../library/ruz/EoRuzResponse";
import { splitUrl } from "./endPoints";
import type { ZQStateController } from "./ZQStateController";

/** Where the server is reached with TLS. */
export function serveXRedirectRequest({ Settings }: ZQStateController, address: string): string {
  const [host, port] = Settings.DefaultEndPoint;
  // Replaces only what stands between "//" and the next slash, so the scheme, path and query stay.
  // An address without "//" remains as it was.
  const url = address.replace(/^([^/]*\/\/)[^/]*/, (_, scheme) => `${scheme}${host}:${port}`);
  const x_redirect = make(EoQVXRedirect, { host, port, url });
  return make(EoQVRedirectInfo, { x_redirect }).toJSON();
}

/** Which servers a company has. */
export function serveRuzRequest({ Settings, Data }: ZQStateController, url: string): string {
  // The company id is the third part of the path. Any other company gets an answer marked Unknown
  // and no hosts.
  const [, , companyId] = splitUrl(url).path;
  if (companyId !== Settings.CompanyId) return stringifyToJson({ Unknown: true, type: "irRuz" });
  return make(EoRuzResponse, { type: "irRuz", Items: Data.RuzEntries }).toJSON();
}
