/*
 * Shows the third-party notices of the core library. `showNotices` asks LibraryInfo for the
 * entries, and its callback turns each into a block of markup, so the container is not touched
 * before the descriptor has loaded or failed.
 */
import { load } from "../../../kit/load";
import { isSafeUrl } from "../../../kit/urlSafety";
import { type Content, fill, tag } from "../../support/markup";
import type { ThirdPartyEntry } from "./descriptor";

/**
 * An address that `isSafeUrl` rejects still appears as text, but `href` gets `false` instead.
 */
const linkTo = (url: string) => tag("a", { href: isSafeUrl(url) && url, target: "blank" }, url);

function notice({ displayName, homepage, license }: ThirdPartyEntry): Content {
  const text = tag("iframe", {
    src: isSafeUrl(license.file) && license.file,
    width: "600",
    title: `License of ${displayName}`,
  });
  return [
    tag("h4", {}, displayName),
    ["Web Site: ", linkTo(homepage), tag("br")],
    ["For license conditions see ", linkTo(license.url), ".", tag("br"), tag("br")],
    [`'${displayName}' has been licensed by QEL under `, tag("i", {}, license.type), ":", tag("br")],
    [text, tag("br"), tag("br")],
  ];
}

/** Lists the open-source software of the core library in the container. */
export function showNotices(container: HTMLElement): void {
  const LibraryInfo = load("qel/ui/core/util/LibraryInfo");
  new LibraryInfo()._getThirdPartyInfo("qel.ui.core", ({ libs }) => fill(container, libs.map(notice)));
}
