import { isA, type Optional, type SettingsOf } from "../../base/classes";
import type ManagedObject from "../../base/ManagedObject";
import type Icon from "../../core/icon/Icon";
import { assert } from "../../kit/assert";
import { load } from "../../kit/load";
import { charToUpperCase } from "../../kit/strings";
import type Image from "../image/Image";

/** An icon for an icon URI, an image for any other. */
export type ImageControl = Icon | Image;

/** The settings of an icon or an image. Those that the control in question does not have are ignored. */
export type ImageProperties = Omit<
  SettingsOf<"qel.m.Image"> & SettingsOf<"qel.ui.core.Icon">,
  "src" | "press" | "tap"
> & {
  src?: string;
  [setting: string]: unknown;
};

const BINDING_SYNTAX = /[{}\\]/g;

function callSetters(control: ImageControl, values: [name: string, value: unknown][]): void {
  for (const [name, value] of values) {
    const setter: unknown = Reflect.get(control, `set${charToUpperCase(name)}`);
    if (value !== undefined && typeof setter === "function") setter.call(control, value);
  }
}

/** Makes the icon or image. Texts with braces are set afterwards, since a constructor would read them as bindings. */
function create(properties: ImageProperties, parent: ManagedObject): ImageControl | undefined {
  const delicate = Object.entries(properties).filter(
    (entry): entry is [string, string] => typeof entry[1] === "string" && entry[1].search(BINDING_SYNTAX) >= 0,
  );
  const masked = Object.fromEntries(delicate.map(([name, text]) => [name, text.replace(BINDING_SYNTAX, "_")]));

  const IconPool = load("qel/ui/core/IconPool");
  const ImageClass = IconPool.isIconURI(properties.src) ? undefined : load("qel/m/Image");
  const control = IconPool.createControlByURI({ ...properties, ...masked }, ImageClass);
  if (!control) return undefined;
  callSetters(control, delicate);
  control.setParent(parent, null, true);
  return control;
}

const ImageHelper = {
  /**
   * Returns the inner icon or image of `parent`: `current` while its source is the same, otherwise a new one. The
   * caller keeps the result for the next call, renders it, and destroys it in `exit`. Texts are never read as bindings.
   */
  getImageControl(
    id: Optional<string>,
    current: Optional<ImageControl>,
    parent: ManagedObject,
    properties: ImageProperties,
    classesToAdd?: readonly string[] | null,
    classesToRemove?: readonly string[] | null,
  ): ImageControl | undefined {
    assert(properties.src, "qel.m.ImageHelper.getImageControl: mProperties do not contain 'src'");

    let control = current ?? undefined;
    if (control && control.getSrc() !== properties.src) {
      control.destroy();
      control = undefined;
    }
    if (isA(control, "qel.m.Image") || isA(control, "qel.ui.core.Icon")) {
      callSetters(control, Object.entries(properties));
    } else {
      control = create(Object.assign(properties, { id }), parent);
    }

    for (const name of classesToRemove ?? []) control?.removeStyleClass(name);
    for (const name of classesToAdd ?? []) control?.addStyleClass(name);
    return control;
  },
};

export default ImageHelper;
