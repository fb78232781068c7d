import { html, nothing } from "lit-html";
import { isNullEmptyOrWhiteSpace } from "../../../lib/helpers/strings";
import type { EoTaskAddress } from "../../../lib/library/tasks/records/EoTaskAddress";

/** Where a stop is: whom the driver looks for comes first, how he gets in last. */
export const addressHtml = ({
  Name,
  Contact,
  Street,
  PostalCode,
  City,
  Country,
  Premise,
}: EoTaskAddress) => html`
  <h1 class="taskInfoName">${breakable(Name)}</h1>
  ${line("taskInfoContact", breakable(Contact))}
  ${line("taskInfoAddress1", Street)}
  ${line("taskInfoAddress2", `${PostalCode} ${City}${isNullEmptyOrWhiteSpace(Country) ? "" : ` (${Country})`}`)}
  ${line("taskInfoPremise quiet", Premise)}`;

const line = (look: string, text: string) =>
  isNullEmptyOrWhiteSpace(text) ? nothing : html`<p class=${look}>${text}</p>`;

/** Some offices write names with no-break spaces; on a narrow phone they would break within a word instead. */
export const breakable = (name: string) => name.replaceAll("\u00a0", " ");
