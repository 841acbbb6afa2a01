/** A comment, a tag (in whose quoted values anything may stand), or the text between them. */
const TOKEN = /<!--[^]*?-->|<(?:[^>"']|"[^"]*"|'[^']*')*>|[^<]+/g;
const START_TAG = /^<[^/!?][^]*(?<!\/)>$/;
const INDENT = "  ";

/** Puts each tag on a line of its own, indented by its depth. The tags themselves stay exactly as they are. */
export function prettyPrintXML(xml: string): string {
  const tokens = (xml.match(TOKEN) ?? []).map((token) => token.trim()).filter(Boolean);
  const lines: string[] = [];
  let depth = 0;
  let followsStartTag = false;

  for (const token of tokens) {
    const isEndTag = token.startsWith("</");
    if (isEndTag) depth = Math.max(depth - 1, 0);
    if (isEndTag && followsStartTag) lines[lines.length - 1] += token;
    else lines.push(INDENT.repeat(depth) + token);

    followsStartTag = START_TAG.test(token);
    if (followsStartTag) depth++;
  }
  return lines.join("\n");
}
