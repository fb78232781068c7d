import DOMPurify from "dompurify";

const formatting = [
  "b",
  "strong",
  "i",
  "em",
  "u",
  "s",
  "small",
  "sub",
  "sup",
  "br",
  "p",
  "div",
  "span",
  "ul",
  "ol",
  "li",
];

/**
 * Markup that comes from outside, such as from the office: what formats its text stays, everything else goes. A tag
 * keeps no attribute, so that nothing can lead away, load anything or pass for a part of the app; name those that the
 * app itself has set.
 */
export const onlyFormatting = (markup: string, ownAttributes: string[] = []) =>
  DOMPurify.sanitize(markup, {
    ALLOWED_TAGS: formatting,
    ALLOWED_ATTR: ownAttributes,
    ALLOW_ARIA_ATTR: false,
    ALLOW_DATA_ATTR: false,
    RETURN_DOM_FRAGMENT: true,
  });
