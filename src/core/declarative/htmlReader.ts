/*
 * Turns a declaring HTML element into managed objects, working down through its children. The
 * class is resolved first, a draft then gathers attributes and children, and the object is
 * constructed last, so inner objects exist before the one that takes them. Objects made on the way
 * also enter the reading's shared `declared` list, through which the callers find those left
 * without a parent.
 */
import type ManagedObject from "../../base/ManagedObject";
import type { AggregationInfo } from "../../base/ManagedObjectMetadata";
import { isElement } from "../../kit/dom";
import { load } from "../../kit/load";
import { requireClass } from "../runtime/lazyStubs";
import { AGGREGATION_ATTRIBUTE, CUSTOM_DATA_PREFIX, TYPE_ATTRIBUTE } from "./htmlNodes";
import { type DeclarableClass, ObjectDraft, type Reading, refuseText } from "./objectDraft";

const camelCase = (hyphenated: string) => hyphenated.replace(/-([a-z])/g, (_, letter: string) => letter.toUpperCase());

/** Turns an attribute name such as "data-header-text" into the setting name "headerText". */
export const toSettingName = (attributeName: string) => camelCase(attributeName.replace(/^data-/, ""));

/** Creates the object that an element declares, or the roots of the fragment that it includes. */
export function readDeclaration(element: Element, reading: Reading): ManagedObject[] {
  const className = element.getAttribute(TYPE_ATTRIBUTE);
  if (!className) throw new Error(`${reading.origin}: the attribute ${TYPE_ATTRIBUTE} must name a class`);
  const Class = requireClass<DeclarableClass>(className);
  if (!Class) throw new Error(`${reading.origin}: can't find object class '${className}'`);

  const draft = new ObjectDraft(Class, reading);
  // Attributes must come before children: a binding set here is what makes a later child its
  // template, whereas a binding read afterwards would overwrite the children already gathered.
  for (const attribute of element.attributes) readAttribute(draft, attribute);
  readChildren(draft, element, draft.metadata.getDefaultAggregation(), reading);
  return draft.create();
}

function readAttribute(draft: ObjectDraft, { name, value }: Attr): void {
  // Tested first, because the pattern below also matches these names and would treat them as
  // settings. "data-custom-data:order-id" gives the key "orderId".
  if (name.startsWith(CUSTOM_DATA_PREFIX)) draft.addCustomData(camelCase(name.slice(CUSTOM_DATA_PREFIX.length)), value);
  else if (/^(id$|class$|data-(?!qel-ui-))/.test(name)) draft.set(toSettingName(name), value);
}

function readChildren(
  draft: ObjectDraft,
  parent: Element,
  aggregation: AggregationInfo | undefined,
  reading: Reading,
): void {
  for (const child of Array.from(parent.childNodes)) {
    refuseText(child);
    if (!isElement(child)) continue;

    const target = findNamedAggregation(draft, child, reading);
    // Without a type, the element is only a wrapper: its children go into `target` unless they
    // name another aggregation. With a type, it is itself the child.
    if (target && !child.hasAttribute(TYPE_ATTRIBUTE)) {
      readChildren(draft, child, target, reading);
    } else {
      const into = draft.requireAggregation(target ?? aggregation);
      // One element can yield several objects, as a fragment with several roots does.
      for (const object of readChild(child, reading)) draft.addChild(into, object);
    }
  }
}

function findNamedAggregation(draft: ObjectDraft, element: Element, { origin }: Reading): AggregationInfo | undefined {
  const name = element.getAttribute(AGGREGATION_ATTRIBUTE);
  if (!name) return undefined;
  const aggregation = draft.metadata.getAggregation(name);
  if (!aggregation) throw new Error(`${origin}: ${draft.metadata.getName()} has no aggregation '${name}'`);
  return aggregation;
}

/** Creates the objects for an element inside a control. Plain HTML becomes an HTML control. */
function readChild(element: Element, reading: Reading): ManagedObject[] {
  if (element.hasAttribute(TYPE_ATTRIBUTE)) return readDeclaration(element, reading);
  // The markup is passed on as a string, so a declaration nested in it would never be built.
  if (element.querySelector(`[${TYPE_ATTRIBUTE}]`)) {
    throw new Error(`${reading.origin}: the <${element.localName}> inside a control cannot hold further controls`);
  }
  const html = new (load("qel/ui/core/HTML"))().setContent(element.outerHTML);
  // No draft creates this control, so it has to be entered here.
  reading.declared.push(html);
  return [html];
}
