import type Element from "../../core/Element";
import type { RenderWriter } from "../../core/rendering/RenderManager";
import Device from "../../kit/Device";
import { domById } from "../../kit/dom";
import { load } from "../../kit/load";
import { log } from "../../kit/log";
import { support } from "../../kit/support";
import { $, type ElementSet, isElementSet } from "../../platform/dom";
import type { FlexAlignItems, FlexDirection, FlexJustifyContent } from "../enums";
import { axisOf, cssValue, displayValue, enclosingBox } from "./boxes";
import type FlexBox from "./FlexBox";
import FlexBoxCssPropertyMap from "./FlexBoxCssPropertyMap";
import type FlexBoxFallback from "./FlexBoxFallback";
import type { Alignment, Packing } from "./FlexBoxFallback";
import type FlexItemData from "./FlexItemData";

export interface PolyfillSettings {
  direction: FlexDirection;
  alignItems: FlexAlignItems;
  justifyContent: FlexJustifyContent;
  /** The grow factors of the items that carry flex item data. */
  flexMatrix: number[] | null;
  /** The orders of the same items. */
  ordinalMatrix: number[] | null;
}

/** A render manager, which adds a style to the tag that is being written. */
type Writer = RenderWriter | null | undefined;
/** The node or element set that gets a style when there is no render manager. */
type Target = HTMLElement | ElementSet | Element | null | undefined;
type Value = string | number;

const PACKINGS: Partial<Record<FlexJustifyContent, Packing>> = {
  Start: "start",
  Center: "center",
  End: "end",
  SpaceBetween: "justify",
};

const ALIGNMENTS: Partial<Record<FlexAlignItems, Alignment>> = {
  Start: "start",
  Center: "center",
  End: "end",
  Stretch: "stretch",
};

// Fetched now, so that it is there before the first box is rendered.
if (support.useFlexBoxPolyfill) load("qel/m/FlexBoxFallback");

function vendorPrefix(): string {
  if (!support.flexBoxPrefixed) return "";
  if (Device.browser.webkit) return "-webkit-";
  if (Device.browser.mozilla) return "-moz-";
  return Device.browser.internet_explorer ? "-ms-" : "";
}

/** Takes flexible box styles in the terms of the standard, and writes them in the syntax that the browser knows. */
const FlexBoxStylingHelper = {
  /** Adds a box's styles to the tag. Apart from `display`, values that are the standard's initial ones are left out. */
  setFlexBoxStyles(rm: RenderWriter, box: FlexBox): void {
    if (box.getFitContainer() && !enclosingBox(box)) rm.addStyle("width", "auto").addStyle("height", "100%");

    const setUnless = (initial: string, property: string, value: string) => {
      if (cssValue(value) !== initial) FlexBoxStylingHelper.setStyle(rm, box, property, cssValue(value));
    };
    FlexBoxStylingHelper.setStyle(rm, box, "display", displayValue(box));
    setUnless("row", "flex-direction", box.getDirection());
    setUnless("flex-start", "justify-content", box.getJustifyContent());
    setUnless("stretch", "align-items", box.getAlignItems());
  },

  setFlexItemStyles(rm: RenderWriter, data: FlexItemData): void {
    const set = (property: string, value: Value) => FlexBoxStylingHelper.setStyle(rm, data, property, value);
    if (data.getOrder() !== 0) set("order", data.getOrder());
    set("flex-grow", data.getGrowFactor());
    if (data.getAlignSelf() !== "Auto") set("align-self", cssValue(data.getAlignSelf()));
    if (support.newFlexBoxLayout && data.getShrinkFactor() !== 1) set("flex-shrink", data.getShrinkFactor());
  },

  /** Writes one style in the browser's syntax. Writes nothing in a browser without flexible boxes. */
  setStyle(rm: Writer, target: Target, property: string, value: Value): void {
    const normalized = typeof value === "string" ? value.toLowerCase() : value;
    if (support.newFlexBoxLayout) {
      FlexBoxStylingHelper.setFinalSpecStyle(rm, target, property, normalized, vendorPrefix());
    } else if (support.flexBoxLayout || support.ie10FlexBoxLayout) {
      FlexBoxStylingHelper.setOldSpecStyle(rm, target, property, normalized, vendorPrefix());
    }
  },

  setFinalSpecStyle(rm: Writer, target: Target, property: string, value: Value, prefix?: string): void {
    if (support.flexBoxPrefixed) FlexBoxStylingHelper.writeStyle(rm, target, property, value, prefix);
    FlexBoxStylingHelper.writeStyle(rm, target, property, value);
  },

  /** Writes one style in the older syntax that the prefix stands for. Leaves out what that syntax cannot express. */
  setOldSpecStyle(rm: Writer, target: Target, property: string, value: Value, prefix?: string): void {
    const rows = FlexBoxCssPropertyMap[prefix === "-ms-" ? "specie10" : "spec0907"][property];
    const declarations = rows?.["<number>"] ?? rows?.[value];
    if (!declarations || typeof declarations !== "object") return;

    for (const [name, legacyValue] of Object.entries(declarations)) {
      const isPlaceholder = legacyValue === "<number>" || legacyValue === "<integer>";
      FlexBoxStylingHelper.writeStyle(rm, target, name, isPlaceholder ? value : legacyValue, prefix);
    }
  },

  /** Writes one declaration with a vendor prefix: on the value for `display`, otherwise on the name. */
  writeStyle(rm: Writer, target: Target, property: string, value: Value, prefix = ""): void {
    const [name, text] = property === "display" ? [property, prefix + value] : [prefix + property, value];
    if (rm) rm.addStyle(name, text);
    else if (target instanceof HTMLElement || isElementSet(target)) $(target).css(name, text);
  },

  /** Lays a rendered box out by script, from now on. */
  applyFlexBoxPolyfill(id: string, settings: PolyfillSettings): FlexBoxFallback | undefined {
    if (!support.useFlexBoxPolyfill) {
      log.warning("FlexBox Polyfill is not being used");
      return undefined;
    }
    const Fallback = load("qel/m/FlexBoxFallback");
    const isReversed = settings.direction === "RowReverse" || settings.direction === "ColumnReverse";
    return new Fallback({
      target: domById(id),
      orientation: axisOf(settings.direction) ?? "horizontal",
      direction: isReversed ? "reverse" : "normal",
      alignment: ALIGNMENTS[settings.alignItems],
      packing: PACKINGS[settings.justifyContent],
      flexMatrix: settings.flexMatrix,
      ordinalMatrix: settings.ordinalMatrix,
      dynamic: true,
    });
  },
};

export default FlexBoxStylingHelper;
