#pragma once
#include <functional>
#include <string>

namespace Korvo {
// What leads out of the game: sharing, ratings, mails, pages.
class Links {
 public:
  using onBoolCallback = std::function<void(bool)>;

  static void OPFbFollow(onBoolCallback answer);
  static bool OPTwFollow();
  static bool OPFbShare(const std::string& text, const std::string& image);
  static bool OPTwShare(const std::string& text, const std::string& image);
  static void OPShare(onBoolCallback answer, const std::string& text, const std::string& image = {},
                      const std::string& link = {});
  static bool UserIsFBLike();

  static bool OPRate();        // the store's page
  static bool OPRateInGame();  // the store's own question, which may not come
  struct Mail {
    std::string address, copy, title, text, attachment;
  };
  static void OPMail(const Mail& mail);

  // Only http and https: a link may come from afar.
  static bool OPOpenUrl(const std::string& link);
  static bool OPOpenUrlInGame(const std::string& link);
  static void OPOpenPrivacy();
  static void OPOpenTerms();
  static void OPOpenATT(onBoolCallback answer);  // may he be tracked? Yes, where nobody is asked
  static void OpOpenFbGroup(const std::string& id);
  static void OpOpenDiscord();
};
}  // namespace Korvo
