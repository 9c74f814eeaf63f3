/*
 * Turns colour objects into plain colours for drawing and back; a null or failing object gives the
 * caller's `missing`, while one set to no colour gives kNoColor.
 */
#include "map/symbols/colour_object.h"

namespace map {

uint32_t symbolChanges = 0;

ui::Color ColourOf(IHostColor* colour, ui::Color missing) {
  VARIANT_BOOL none = VARIANT_FALSE;
  uint32_t packed = 0;
  if (!colour || FAILED(colour->get_NoColor(&none)) || FAILED(colour->get_Value(&packed))) return missing;
  return none ? ui::kNoColor : packed & 0xFFFFFF;
}

com::Ref<IHostColor> NewColour(ui::Color packed) {
  const com::Ref<ColourObject> colour = com::Make<ColourObject>();
  colour->put_Value(packed);
  return colour;
}

}  // namespace map
