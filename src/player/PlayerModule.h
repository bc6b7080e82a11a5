#pragma once
#include "framework/DataBase.h"
#include "framework/SavedValues.h"

// Who the player is to others: his id, name, picture and its frame.
class PlayerModule final : public DataBase<PlayerModule> {
 public:
  void Init() override;

  const std::string& ID();  // empty until the services know him
  const std::string& Name() const { return _name.Get(); }
  int HeadId() const { return _headId.Get(); }
  int FrameId() const { return _frameId.Get(); }

  void ChangeHead(int id);  // nothing happens while that is locked
  void ChangeFrame(int id);
  void ChangeName(const std::string& name);
  // The same for the free use or the price of it. False if that is missing.
  bool Rename(const std::string& name, bool isFree);
  static bool IsRenameFree();
  static OrderedMap<int, int> RenamePrice();

  // The player has looked at one that is new.
  void OnHeadSelected(int id);
  void OnFrameSelected(int id);

 private:
  void InitID();
  void OnUnlock(int unlock);
  void RefreshRed();

  SerializeInt _headId{"Player.HeadId", 0};
  SerializeInt _frameId{"Player.FrameId", 0};
  SerializeList<int> _freshHead{"Player.FreshHead"};
  SerializeList<int> _freshFrame{"Player.FreshFrame"};
  SerializeString _name{"Player.Name", ""};
  SerializeString _id{"Player.ID", ""};
};
