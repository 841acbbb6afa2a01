/*
 * Shows images with no dimension, only a width or only a height set, and a pressable one that has
 * a second source while held.
 */
import Image from "../../../src/m/image/Image";
import { picture } from "../pictures";
import type { GalleryPage } from "../scenes";

export default {
  Sizes: () => [
    new Image({ src: picture() }),
    new Image({ src: picture(150), width: "4rem" }),
    new Image({ src: picture(20, 160, 90), height: "3rem" }),
  ],

  "Pressable, with another picture while held": () =>
    new Image({ src: picture(), activeSrc: picture(280), decorative: false, alt: "Mountains", press: () => {} }),
} satisfies GalleryPage;
