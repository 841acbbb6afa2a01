/*
 * Looks up classes by global name and gives each the type that belongs to it. The quick view code
 * creates its controls and models through this lookup instead of importing the classes as values.
 */
import type ODataModel from "../../model/odata/v1/ODataModel";
import { requireClass } from "../../core/runtime/lazyStubs";
import type Label from "./standIns/Label";
import type Link from "./standIns/Link";
import type MatrixLayout from "./standIns/MatrixLayout";
import type MatrixLayoutCell from "./standIns/MatrixLayoutCell";
import type MatrixLayoutRow from "./standIns/MatrixLayoutRow";
import type QuickView from "./standIns/QuickView";
import type TextView from "./standIns/TextView";

/**
 * Exists for the compiler only: a name without an entry here is rejected as an argument of
 * classNamed.
 */
interface Classes {
  "qel.ui.model.odata.ODataModel": typeof ODataModel;
  "qel.ui.vq7.QuickView": typeof QuickView;
  "qel.ui.brallow.Label": typeof Label;
  "qel.ui.brallow.Link": typeof Link;
  "qel.ui.brallow.TextView": typeof TextView;
  "qel.ui.brallow.layout.MatrixLayout": typeof MatrixLayout;
  "qel.ui.brallow.layout.MatrixLayoutRow": typeof MatrixLayoutRow;
  "qel.ui.brallow.layout.MatrixLayoutCell": typeof MatrixLayoutCell;
}

/**
 * Returns the class that has the global name right now, so that an application can bring its own. Otherwise loads ours.
 */
export function classNamed<Name extends keyof Classes>(name: Name): Classes[Name] {
  // Nothing is kept between calls, so a class put under the name later is used from the next call
  // on.
  const found = requireClass<Classes[Name]>(name);
  if (!found) throw new Error(`The class ${name} is not available.`);
  return found;
}
