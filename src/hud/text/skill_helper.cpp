/*
 * Turns one change of health into a floating text. KindOf picks the wording and the row from the
 * sign of the change, the target and the outcome; CreateHurtNumber then writes the amount without
 * its sign, wraps it in colour tags with Paint and hands it to HudNodeManager. While showHUD is
 * off, nothing is made.
 */
#include "hud/text/skill_helper.h"

#include <cstdlib>
#include <utility>

#include "engine/base/format.h"
#include "engine/base/text.h"
#include "entity/model/main_role.h"
#include "hud/nodes/hud_node_manager.h"
#include "world/game.h"

namespace {

constexpr int soulDamage = 4, firstWeaponDamage = 6;             // EBulletDamageType
constexpr int critical = 1, pierced = 2, missed = 3, fatal = 5;  // SPELL_ROUND_TABLE_TYPE

struct Kind {
    std::string_view text, row;
};

// The order of the tests decides: a gain wins over any outcome, and a loss on the player wins over
// a miss or a critical hit. A change of 0 on the player falls through to the outcome, so a missed
// blow still gives "Miss".
Kind KindOf(int hpChange, bool isOnPlayer, int damageType, int outcome) {
    if (hpChange > 0) return {"AddHp", "TextReHp"};
    if (hpChange < 0 && isOnPlayer) {
        return damageType == soulDamage ? Kind{"SoulHurt", "TextSoulHurt"} : Kind{"Hurt", "TextHurt"};
    }
    if (outcome == missed) return {"Miss", "TextHit"};
    if (outcome == critical || outcome == pierced || outcome == fatal) return {"Critical", "TextSpeHit"};
    return damageType == soulDamage ? Kind{"SoulHit", "TextSoulHit"} : Kind{"Hit", "TextHit"};
}

// The parts go in front in reverse order: "12" in pure red ends as "<color=#FF0000FF>12</color>".
void Paint(std::string& number, engine::Color color) {
    number.insert(0, ">").insert(0, SkillHelper::ColorToHex(color)).insert(0, "<color=#").append("</color>");
}

}  // namespace

std::string SkillHelper::ColorToHex(engine::Color color) {
    // Expects shares from 0 to 1, which fit two digits: 0.5 gives 127.5, rounded to 128, written
    // "80".
    const auto byte = [](float share) { return static_cast<int>(engine::RoundHalfEven(share * 255)); };
    return engine::Format("{0:X2}{1:X2}{2:X2}FF", byte(color.r), byte(color.g), byte(color.b));
}

void SkillHelper::CreateHurtNumber(uint32_t uid, int hp_change, int damage_type_int, int round_table_type_int,
                                   uint32_t sponsor_id) {
    if (!showHUD) return;
    const MainRole* player = game::PlayerRole();
    const Kind kind = KindOf(hp_change, player && player->UID == uid, damage_type_int, round_table_type_int);
    static std::string room;  // used again: in a fight many a blow writes its number
    std::string number = std::exchange(room, {});
    // Widened before the sign is dropped, so the lowest int has a positive amount, too.
    number = std::to_string(std::llabs(hp_change));
    const EnvVar& env = game::Env();
    if (kind.text == "Hurt" && !env.mainRolehurtColors.empty()) Paint(number, env.mainRolehurtColors[0]);
    const bool isByWeapon = damage_type_int >= firstWeaponDamage;
    // Means something only if isByWeapon holds, since a smaller type would wrap round to a huge
    // index. Type 8 gives index 2.
    const auto weapon = static_cast<size_t>(damage_type_int - firstWeaponDamage);
    if (isByWeapon && weapon < env.hurtColors.size()) Paint(number, env.hurtColors[weapon]);
    // Put in after the painting, so it stands before the colour tag and doesn't take its colour.
    if (isByWeapon && weapon < env.hurtTxts.size()) number.insert(0, env.hurtTxts[weapon]);
    HudNodeManager::Instance()->CreateHudText(kind.row, uid, kind.text, number, {}, sponsor_id, isByWeapon);
    room = std::move(number);
}
