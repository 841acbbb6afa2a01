import { encodeHTML } from "../../kit/encoders";
import type Link from "./Link";

/** A special look of a link: its class, and the hidden text that announces it. */
export interface Look {
  styleClass: string;
  suffix: string;
  textKey: string;
}

export const SUBTLE: Look = { styleClass: "qelMLnkSubtle", suffix: "linkSubtle", textKey: "LINK_SUBTLE" };
export const EMPHASIZED: Look = {
  styleClass: "qelMLnkEmphasized",
  suffix: "linkEmphasized",
  textKey: "LINK_EMPHASIZED",
};

export function descriptionMarkup(link: Link, { suffix, textKey }: Look): string {
  const text = encodeHTML(link._getLinkDescription(textKey));
  return `<label id="${link.getId()}-${suffix}" class="qelUiHidden">${text}</label>`;
}
