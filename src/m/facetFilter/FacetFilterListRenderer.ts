/*
 * Derives the facet list's renderer from the list renderer and overrides nothing.
 */
import Renderer from "../../core/rendering/Renderer";
import ListRenderer from "../list/ListRenderer";

const FacetFilterListRenderer = Renderer.extend(ListRenderer, {});

export default FacetFilterListRenderer;
