// content/text_styles.xml -> text_styles
#include "engine/TextLayout.h"
#include "pack/Packer.h"

void PackTextStyles(Packer& packer) {
  const std::string file = "text_styles.xml";
  std::string text = packer.Read(file);
  std::size_t place = 0;
  // An empty answer means the text can be read; otherwise PlaceIn turns place into the spot that
  // the report names.
  if (std::string problem = ReadTextStyles(text, place); !problem.empty())
    packer.Report(PlaceIn(file, text, place), problem);
  packer.Add({"text_styles", BytesOf(text)});
}
