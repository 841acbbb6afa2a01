/*
 * Keeps a registry of customizings, read from the metadata of component classes, and answers which
 * of its entries apply to a view, a controller or a control. A lookup first narrows the registry
 * to the owner's component, or takes all of it when there is no owner, and then picks the section
 * and the name in it. Activating and deactivating change that one shared map, so an answer holds
 * only while the entry does. If the configuration disables customizing, the operations become
 * empty functions as the module loads, and the lookups then return undefined.
 */
import type ManagedObject from "../../base/ManagedObject";
import { getCore } from "../../kit/core";
import { log } from "../../kit/log";
import { getOwn } from "../../kit/objects";
import type { ViewSettings } from "../mvc/viewFactory";
import { requireClass } from "../runtime/lazyStubs";
import Component from "./Component";
import type { ControllerExtension, Customizing, ViewExtension } from "./customizing";

/** Whose customizing applies: a component's id, or an object that a component owns. Without one, everybody's does. */
type Owner = string | ManagedObject | undefined;
/**
 * The type of one named entry in a section, without the undefined of an optional section.
 */
type Entry<Section extends keyof Customizing> = NonNullable<Customizing[Section]>[string];

/** The active customizings by component name, in the order of activation. */
const active = new Map<string, Customizing>();

/**
 * An owner that leads to no component id counts as no owner, so everybody's customizing applies.
 * An id whose component is not registered, or has no active customizing, gives `[undefined]`
 * instead, which `findConfig` filters out, so nothing applies.
 */
function customizingsOf(owner: Owner): (Customizing | undefined)[] {
  const componentId = typeof owner === "string" ? owner : owner && Component.getOwnerIdFor(owner);
  if (!componentId) return [...active.values()];
  const component = getCore().getComponent(componentId);
  return [component && active.get(component.getMetadata().getComponentName())];
}

/** Returns the entries for a view or controller name in one section of the customizings that apply. */
function findConfig<Section extends keyof Customizing>(section: Section, name = "", owner?: Owner): Entry<Section>[] {
  return customizingsOf(owner)
    .map((customizing) => getOwn<unknown>(customizing?.[section] ?? {}, name))
    .filter((entry): entry is Entry<Section> => Boolean(entry));
}

/** The customizing of the components that are running. */
const CustomizingConfiguration = {
  activateForComponent(componentName: string): void {
    log.info(`CustomizingConfiguration: activateForComponent('${componentName}')`);
    const ComponentClass = requireClass<typeof Component>(`${componentName}.Component`);
    if (!ComponentClass) {
      log.error(`CustomizingConfiguration: there is no class ${componentName}.Component to take the customizing from`);
      // Returns before the registry is touched, so an entry that is already there stays.
      return;
    }
    const customizing = ComponentClass.getMetadata().getCustomizing();
    // Activating a name again replaces its customizing but keeps its place in the order, as a map
    // does for a known key.
    active.set(componentName, customizing);
    log.debug(
      `CustomizingConfiguration: customizing configuration for component '${componentName}' loaded: ` +
        JSON.stringify(customizing),
    );
  },

  deactivateForComponent(componentName: string): void {
    log.info(`CustomizingConfiguration: deactivateForComponent('${componentName}')`);
    // No count of activations is kept: one call drops the entry, so the caller has to wait for the
    // component's last instance to go.
    active.delete(componentName);
  },

  getViewReplacement(viewName: string | undefined, owner?: Owner): ViewSettings | undefined {
    // Of several components, the one activated first wins here.
    return findConfig("qel.ui.viewReplacements", viewName, owner).at(0);
  },

  getViewExtension(viewName: string | undefined, pointName: string, owner?: Owner): ViewExtension | undefined {
    // Looks through all entries for the view, so one that lacks this point does not hide a later
    // one that has it.
    return findConfig("qel.ui.viewExtensions", viewName, owner)
      .map((points) => getOwn(points, pointName))
      .find(Boolean);
  },

  getControllerExtension(controllerName: string, owner?: Owner): ControllerExtension | undefined {
    return findConfig("qel.ui.controllerExtensions", controllerName, owner).at(0);
  },

  /**
   * Returns the customized properties of a control; only `visible` can be customized. Of several components, the one
   * activated last wins.
   */
  getCustomProperties(
    viewName: string | undefined,
    controlId: string,
    owner?: Owner,
  ): { visible: unknown } | undefined {
    const settings = findConfig("qel.ui.viewModifications", viewName, owner).flatMap((controls) =>
      Object.entries(getOwn(controls, controlId) ?? {}),
    );
    // Stays undefined if `visible` is not customized, which callers can tell from `{ visible:
    // false }`. Given false by one component and true by one activated later, the result is `{
    // visible: true }`.
    let accepted: { visible: unknown } | undefined;
    for (const [name, value] of settings) {
      const subject = `Customizing: custom value for property '${name}' of control '${controlId}' in View '${viewName}'`;
      if (name === "visible") {
        log.info(`${subject} applied: ${String(value)}`);
        accepted = { visible: value };
      } else {
        log.warning(`${subject} ignored: only the 'visible' property can be customized.`);
      }
    }
    return accepted;
  },

  hasCustomProperties(viewName: string | undefined, owner?: Owner): boolean {
    return Object.keys(findConfig("qel.ui.viewModifications", viewName, owner).at(-1) ?? {}).length > 0;
  },

  /** Writes the whole registry to the console. */
  log(): void {
    window.console?.log(Object.fromEntries(active));
  },
};

if (getCore().getConfiguration().getDisableCustomizing()) {
  log.info("CustomizingConfiguration: disabling Customizing now");
  // Changes the exported object itself, so importers get the empty functions too.
  for (const operation of Object.keys(CustomizingConfiguration)) {
    Reflect.set(CustomizingConfiguration, operation, () => {});
  }
}

export default CustomizingConfiguration;
