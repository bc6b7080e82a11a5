// content/clips/NAME.xml -> clips/NAME
#include "engine/ClipFamily.h"
#include "pack/Packer.h"

void PackClips(Packer& packer) {
  for (const std::string& file : packer.Files("clips", ".xml")) {
    const std::string text = packer.Read(file);
    // Read only to find problems, pictures and families; what goes into the pack is the XML
    // itself.
    const ClipFile clips = ReadClips(text);
    // The offsets count within text, so it must be the same string that ReadClips was given.
    const auto place = [&](const ClipFile::Note& note) { return PlaceIn(file, text, note.offset); };
    for (const auto& note : clips.problems) packer.Report(place(note), note.text);
    for (const auto& note : clips.pictures) packer.Refer("Picture", note.text, place(note));
    for (const auto& note : clips.families) packer.Define("Clips", note.text);
    packer.Add({"clips/" + std::filesystem::path(file).stem().string(), BytesOf(text)});
  }
}
