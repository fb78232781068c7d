import { html, nothing } from "lit-html";
import { isNullEmptyOrWhiteSpace } from "../../../lib/helpers/strings";
import type { EoTaskAddress } from "../../../lib/library/tasks/EoTaskAddress";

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
  <h1 class="taskInfoName">${Name}</h1>
  ${line("taskInfoContact", Contact)}
  ${line("taskInfoAddress1", Street)}
  ${line("taskInfoAddress2", `${PostalCode} ${City}${isNullEmptyOrWhiteSpace(Country) ? "" : ` (${Country})`}`)}
  ${line("taskInfoPremise quiet", Premise)}`;

const line = (look: string, text: string) =>
  isNullEmptyOrWhiteSpace(text) ? nothing : html`<p class=${look}>${text}</p>`;
