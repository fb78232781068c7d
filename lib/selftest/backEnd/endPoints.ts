/*
 * Takes addresses apart by hand and decides whether the simulated server accepts a connection to
 * one. A refusal is thrown as a plain text and not as an Error, so whoever catches it finds no
 * message property.
 */
import type { ZQSimulationSettings } from "./ZQSimulationSettings";

/** The parts of an address, as they stand in it. */
export function splitUrl(url: string) {
  const [address = "", query = ""] = url.split("?", 2);
  const [scheme = "", , authority = "", ...path] = address.split("/");
  const [host = "", port = ""] = authority.split(":");
  return { scheme: scheme.toLowerCase(), host, port: Number.parseInt(port, 10), path, query };
}

export function expectValidConnectionEndpoint(settings: ZQSimulationSettings, url: string) {
  const { scheme, host, port } = splitUrl(url);
  if (settings.AllowOnlyTLSConnections && scheme !== "https:" && scheme !== "wss:") {
    throw "Connection reset by peer";
  }
  // Without a list the result is undefined and every address will do; an empty list gives false
  // and refuses them all.
  const listens = settings.ListenOnEndPoints?.some(
    ([ownHost, ownPort]) => ownHost.toLowerCase() === host.toLowerCase() && ownPort === port,
  );
  if (listens === false) throw "Socket error";
}
