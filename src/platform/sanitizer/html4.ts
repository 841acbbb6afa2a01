// The elements and attributes of HTML5, and how the sanitizer has to treat each. An attribute's key is
// "element::attribute", where "*" stands for every element.

import { wordsOf } from "../words";

/** The types of attribute values. */
const atype = {
  NONE: 0,
  URI: 1,
  SCRIPT: 2,
  STYLE: 3,
  ID: 4,
  IDREF: 5,
  IDREFS: 6,
  GLOBAL_NAME: 7,
  LOCAL_NAME: 8,
  CLASSES: 9,
  FRAME_TARGET: 10,
  URI_FRAGMENT: 11,
} as const;

/** The flags of elements. An `UNSAFE` one never passes; if it is `FOLDABLE`, its content does. */
const eflags = {
  OPTIONAL_ENDTAG: 1,
  EMPTY: 2,
  CDATA: 4,
  RCDATA: 8,
  UNSAFE: 16,
  FOLDABLE: 32,
  SCRIPT: 64,
  STYLE: 128,
} as const;

/** What loading a URL does. */
const ueffects = { NOT_LOADED: 0, SAME_DOCUMENT: 1, NEW_DOCUMENT: 2 } as const;

/** How the loaded content runs. */
const ltypes = { DATA: 0, SANDBOXED: 1, UNSANDBOXED: 2 } as const;

// prettier-ignore
const ELEMENTS_BY_FLAGS: [flags: number, elements: string][] = [
  [0, `
    a abbr address article aside audio b bdi bdo blockquote button canvas caption cite code datalist del details dfn
    div dl em fieldset figcaption figure footer form h1 h2 h3 h4 h5 h6 header hgroup i ins kbd label legend map mark
    menu meter nav ol output pre progress q ruby s samp section select small span strong sub summary sup table time u
    ul var video`],
  [eflags.OPTIONAL_ENDTAG, "colgroup dd dt li optgroup option p rp rt tbody td tfoot th thead tr"],
  [eflags.EMPTY, "area br col command hr img input keygen source track wbr"],
  [eflags.CDATA, "iframe"],
  [eflags.RCDATA, "textarea"],
  [eflags.UNSAFE, "object"],
  [eflags.EMPTY | eflags.UNSAFE, "base embed link meta param"],
  [eflags.CDATA | eflags.UNSAFE, "noscript"],
  [eflags.RCDATA | eflags.UNSAFE, "title"],
  [eflags.OPTIONAL_ENDTAG | eflags.UNSAFE | eflags.FOLDABLE, "body head html"],
  [eflags.CDATA | eflags.UNSAFE | eflags.SCRIPT, "script"],
  [eflags.CDATA | eflags.UNSAFE | eflags.STYLE, "style"],
];

// prettier-ignore
const ATTRIBUTES_BY_ELEMENT = {
  "*": `
    accesskey class contenteditable contextmenu dir draggable dropzone hidden id lang spellcheck style tabindex title
    onabort onblur oncanplay oncanplaythrough onchange onclick oncontextmenu oncuechange ondblclick ondrag ondragend
    ondragenter ondragleave ondragover ondragstart ondrop ondurationchange onemptied onended onerror onfocus oninput
    oninvalid onkeydown onkeypress onkeyup onload onloadeddata onloadedmetadata onloadstart onmousedown onmousemove
    onmouseout onmouseover onmouseup onmousewheel onpause onplay onplaying onprogress onratechange onreadystatechange
    onreset onscroll onseeked onseeking onselect onshow onstalled onsubmit onsuspend ontimeupdate onvolumechange
    onwaiting`,
  a: "href hreflang media rel target type",
  area: "alt coords href hreflang media rel shape target type",
  audio: "autoplay controls loop mediagroup preload src",
  base: "href target",
  blockquote: "cite",
  body: `
    onafterprint onbeforeprint onbeforeunload onblur onerror onfocus onhashchange onload onmessage onoffline ononline
    onpagehide onpageshow onpopstate onredo onresize onscroll onstorage onundo onunload`,
  button: `
    autofocus disabled form formaction formenctype formmethod formnovalidate formtarget name type value`,
  canvas: "height width",
  col: "span",
  colgroup: "span",
  command: "checked disabled icon label radiogroup type",
  del: "cite datetime",
  details: "open",
  embed: "height src type width",
  fieldset: "disabled form name",
  form: "accept-charset action autocomplete enctype method name novalidate target",
  html: "manifest",
  iframe: "height name sandbox seamless src srcdoc width",
  img: "alt height ismap name src usemap width",
  input: `
    accept alt autocomplete autofocus checked dirname disabled form formaction formenctype formmethod formnovalidate
    formtarget height list max maxlength min multiple name pattern placeholder readonly required step size src type
    value width`,
  ins: "cite datetime",
  keygen: "autofocus challenge disabled form keytype name",
  label: "for form",
  li: "value",
  link: "href hreflang media rel sizes type",
  map: "name",
  menu: "label type",
  meta: "charset content http-equiv name",
  meter: "form high low max min optimum value",
  object: "data form height name type usemap width",
  ol: "reversed start",
  optgroup: "disabled label",
  option: "disabled label selected value",
  output: "for form name",
  param: "name value",
  progress: "form max value",
  q: "cite",
  script: "async charset defer src type",
  select: "autofocus disabled form multiple name required size",
  source: "media src type",
  style: "media scoped type",
  table: "border",
  td: "colspan headers rowspan",
  textarea: "autofocus cols disabled form maxlength name placeholder readonly required rows wrap",
  th: "colspan headers rowspan scope",
  time: "datetime pubdate",
  track: "default kind label src srclang",
  video: "autoplay controls height loop mediagroup poster preload src width",
};

// prettier-ignore
const URL_ATTRIBUTES: [effect: number, loaderType: number, keys: string][] = [
  [ueffects.NEW_DOCUMENT, ltypes.UNSANDBOXED, `
    a::href area::href base::href button::formaction form::action input::formaction link::href`],
  [ueffects.SAME_DOCUMENT, ltypes.SANDBOXED, `
    audio::src command::icon embed::src html::manifest iframe::src img::src input::src script::src source::src
    track::src video::poster video::src`],
  [ueffects.NOT_LOADED, ltypes.UNSANDBOXED, "blockquote::cite del::cite ins::cite q::cite"],
  [ueffects.SAME_DOCUMENT, ltypes.DATA, "object::data"],
];

/** Event handlers and URLs aside, an attribute that is not listed here holds plain text. */
// prettier-ignore
const ATTRIBUTES_BY_TYPE: [type: number, keys: string][] = [
  [atype.STYLE, "*::style"],
  [atype.ID, "*::id"],
  [atype.IDREF, "label::for output::for"],
  [atype.IDREFS, "td::headers th::headers"],
  [atype.GLOBAL_NAME, "form::name iframe::name img::name map::name meta::name"],
  [atype.LOCAL_NAME, `
    button::name fieldset::name input::name keygen::name object::name output::name param::name select::name
    textarea::name`],
  [atype.CLASSES, "*::class"],
  [atype.FRAME_TARGET, "area::target base::target button::formtarget form::target input::formtarget iframe::srcdoc"],
  [atype.URI_FRAGMENT, "img::usemap object::usemap"],
];

/**
 * A key that isn't listed gives undefined, while 0 is a real entry: `ELEMENTS` holds 0 for "b",
 * and 0 is also `NONE`, `NOT_LOADED` and `DATA`. Code that reads a table therefore has to compare
 * with undefined or use `in`, not test for a truthy value.
 */
type Table = Readonly<Record<string, number | undefined>>;

/** Builds a table from groups of keys. It has no prototype, since names from outside are looked up in it. */
function tableOf(groups: [value: number, keys: string][]): Table {
  // Turns each group into one pair per key, so the group with `EMPTY | UNSAFE`, which is 2 + 16,
  // gives "base", "embed" and the rest 18 each. If a key stood in two groups, the later one would
  // win without an error.
  const entries = groups.flatMap(([value, keys]) => wordsOf(keys).map((key) => [key, value]));
  // The prototype has to go before the freeze, because a frozen object refuses a new one with an
  // error. Without this step, a lookup of "constructor" would find an inherited function instead
  // of undefined. The values are numbers, so the shallow freeze covers the whole table.
  return Object.freeze(Object.setPrototypeOf(Object.fromEntries(entries), null));
}

/**
 * Has to be initialized before `html4` is built, since `typeOf` reads it then. "a::href" gets 2
 * here and "q::cite" gets 0, which still marks it as a URL.
 */
const URIEFFECTS = tableOf(URL_ATTRIBUTES.map(([effect, , keys]) => [effect, keys]));
/**
 * Comes from the same rows as `URIEFFECTS`, so both tables have exactly the same keys. "img::src"
 * has 1 in both, while "object::data" has the effect 1 and the loader type 0.
 */
const LOADERTYPES = tableOf(URL_ATTRIBUTES.map(([, loaderType, keys]) => [loaderType, keys]));
/**
 * Only refines attributes that `ATTRIBUTES_BY_ELEMENT` also lists. A key added to the types alone
 * would never reach `ATTRIBS`.
 */
const SPECIAL_TYPES = tableOf(ATTRIBUTES_BY_TYPE);

/**
 * Finds an attribute's type by the first rule that fits: event handler, URL, special type, plain
 * text. So "body::onload" gives 2, "a::href" 1, "*::class" 9 and "a::rel" 0. A key listed both as
 * a URL and with a special type would count as a URL.
 */
function typeOf(key: string): number {
  // Goes by the name alone: whatever starts with "on" after the colons is typed as a script, so
  // new event handlers need an entry only in `ATTRIBUTES_BY_ELEMENT`.
  if (key.includes("::on")) return atype.SCRIPT;
  // Asks whether the key exists, not for its value: the effect of "blockquote::cite" is 0, and a
  // truthiness test would turn that URL into plain text.
  return key in URIEFFECTS ? atype.URI : (SPECIAL_TYPES[key] ?? atype.NONE);
}

/**
 * Joins each attribute to its element, as in "a::href" or "*::id". Global attributes appear only
 * under "*", so "a::id" has no entry and a lookup has to try both keys. An attribute may be listed
 * both ways, as "body::onblur" and "*::onblur" are.
 */
const attributeKeys = Object.entries(ATTRIBUTES_BY_ELEMENT).flatMap(([element, attributes]) =>
  wordsOf(attributes).map((attribute) => `${element}::${attribute}`),
);

/**
 * An entry in these tables doesn't mean that something is allowed: `ATTRIBS` also lists the event
 * handlers, and `ELEMENTS` the unsafe elements. "script" has 84 there, which is `CDATA` 4,
 * `UNSAFE` 16 and `SCRIPT` 64, so flags have to be tested bit by bit. Freezing is shallow, which
 * is why each inner object is frozen on its own.
 */
export const html4 = Object.freeze({
  atype: Object.freeze(atype),
  ATTRIBS: tableOf(attributeKeys.map((key) => [typeOf(key), key])),
  eflags: Object.freeze(eflags),
  ELEMENTS: tableOf(ELEMENTS_BY_FLAGS),
  ueffects: Object.freeze(ueffects),
  URIEFFECTS,
  ltypes: Object.freeze(ltypes),
  LOADERTYPES,
});
