import { isObject } from "../../kit/objects";
import type Context from "../Context";
import { memberOf } from "../paths";
import { applyBinding, plainBinding, formatPath } from "./annotationHelper/bindingStrings";
import { type AnnotationContext, followPath, metaModelOf, pathIn } from "./annotationHelper/metaPaths";
import { escapedString, illegalValue, unsupported } from "./annotationHelper/texts";

type Formatter = (context: AnnotationContext, rawValue: unknown) => string;

/** Marks a formatter, so that XML templating passes it the context of its value. */
function withContext(formatter: Formatter): Formatter & { requiresIContext: boolean } {
  return Object.assign(formatter, { requiresIContext: true });
}

/** Writes the text that a raw value holds under a name; nothing when it has no such member. */
function writeMember(rawValue: unknown, name: string, write: (text: string) => string): string | undefined {
  if (!isObject(rawValue) || !Object.hasOwn(rawValue, name)) return undefined;
  const value = rawValue[name];
  return typeof value === "string" ? write(value) : illegalValue(rawValue, name);
}

function writeConstant(context: AnnotationContext, text: string): string {
  return context.getSetting?.("bindTexts") ? plainBinding(`/##${context.getPath()}/String`) : escapedString(text);
}

/**
 * Turns the annotations in an OData meta model into view content. XML templates name the formatters in their bindings,
 * and the other functions as helpers of `with`. A value that is not supported is written out as such.
 */
const AnnotationHelper = {
  /**
   * Returns the binding string for a String, a Path (with its property's type and constraints), or an Apply of
   * odata.concat, odata.fillUriTemplate or odata.uriEncode. With the setting `bindTexts`, a String is bound in the meta
   * model.
   */
  format: withContext(
    (context, rawValue) =>
      writeMember(rawValue, "String", (text) => writeConstant(context, text)) ??
      writeMember(rawValue, "Path", (path) => formatPath(context, path)) ??
      applyBinding(context, memberOf(rawValue, "Apply")) ??
      escapedString(unsupported(rawValue)),
  ),

  /** Returns the binding string for a Path, without a type. */
  simplePath: withContext(
    (_, rawValue) => writeMember(rawValue, "Path", plainBinding) ?? escapedString(unsupported(rawValue)),
  ),

  /** Returns the binding string for the navigation properties in a path; empty when the path cannot be followed. */
  getNavigationPath: withContext((context, rawValue) => {
    const navigation = followPath(context, rawValue);
    return navigation ? `{${navigation.navigationProperties.join("/")}}` : "";
  }),

  /** Returns "true" if a path ends in many entities, else "false"; the empty text if it cannot be followed. */
  isMultiple: withContext((context, rawValue) => {
    const navigation = followPath(context, rawValue);
    if (navigation?.navigationAfterMultiple) {
      throw new Error(`Association end with multiplicity "*" is not the last one: ${String(pathIn(rawValue))}`);
    }
    return navigation ? String(navigation.isMultiple) : "";
  }),

  /** Returns the meta model path of the entity set that the context's value names, or that its path navigates to. */
  gotoEntitySet(context: Context): string | undefined {
    const value = context.getObject();
    const name = typeof value === "string" ? value : followPath(context, value)?.associationSetEnd?.entitySet;
    return name ? metaModelOf(context).getODataEntitySet(name, true) : undefined;
  },

  /** Returns the meta model path of the entity type whose qualified name the context's value is. */
  gotoEntityType(context: Context): string | undefined {
    const name = context.getProperty("");
    return typeof name === "string" ? metaModelOf(context).getODataEntityType(name, true) : undefined;
  },

  /** Returns the meta model path that the Path or AnnotationPath at the context leads to. */
  resolvePath(context: Context): string | undefined {
    return followPath(context, context.getObject())?.resolvedPath;
  },
};

export default AnnotationHelper;
