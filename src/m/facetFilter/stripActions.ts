// The controls by which the user adds a facet, removes one, or resets all.

import Icon from "../../core/icon/Icon";
import IconPool from "../../core/icon/IconPool";
import Button from "../button/Button";
import { ButtonType } from "../enums";
import { libraryText } from "../shared/texts";
import type FacetFilter from "./FacetFilter";
import type FacetFilterList from "./FacetFilterList";

export function createAddButton(filter: FacetFilter): Button {
  return new Button(`${filter.getId()}-add`, { icon: IconPool.getIconURI("add-filter"), type: ButtonType.Transparent })
    .setTooltip(libraryText("FACETFILTER_ADDFACET"))
    .attachPress(() => filter.openFilterDialog());
}

/** Creates the icon that removes a facet from the strip. It is hidden until the list's popover opens. */
export function createRemoveIcon(filter: FacetFilter, list: FacetFilterList): Icon {
  const icon = new Icon({ src: IconPool.getIconURI("sys-cancel"), decorative: false, press: () => list._deactivate() });
  icon.setTooltip(libraryText("FACETFILTER_REMOVE")).setAssociation("list", list, true);
  icon.addStyleClass("qelMFFLRemoveIcon").addStyleClass("qelMFFLHiddenRemoveIcon");
  filter.addAggregation("removeFacetIcons", icon, true);
  return icon;
}

export function createResetButton(filter: FacetFilter): Button {
  return new Button({ icon: IconPool.getIconURI("undo"), type: ButtonType.Transparent })
    .setTooltip(libraryText("FACETFILTER_RESET"))
    .attachPress(() => filter.fireReset());
}
