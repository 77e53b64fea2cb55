/*
 * Gathers the assets that tracks, timed items and effects need, starts effects and tracks when
 * they are triggered, and puts a loaded track in playing order. The gathering goes down from a
 * track through its items and their parts to the effects, which add their prefab paths. One Paths
 * set collects the result while one Parents set holds the way down to the current item. A track's
 * items have to be sorted before it is played.
 */
#include "combat/timeline/timeline_assets.h"

#include "combat/skills/skill_manager.h"
#include "combat/timeline/timeline_items.h"
#include "core/log.h"
#include "effects/effect_manager.h"

void STimelineItem::Describe(engine::TypeBuilder<STimelineItem>& type) {
    type.Fields<&STimelineItem::fireTime>();
}

void SEffectItem::Describe(engine::TypeBuilder<SEffectItem>& type) {
    using E = SEffectItem;
    type.Fields<&E::description>();
    // Listed apart from the others so that the flag applies to this field alone.
    type.Fields<&E::prefabPath>(engine::fieldAssetIfSet);
    type.Fields<&E::useActorLayer, &E::method, &E::place, &E::space, &E::socket, &E::customSocket,
                &E::offsetSpace, &E::offset, &E::scale, &E::rotation, &E::rotationX, &E::rotationY,
                &E::rotationZ, &E::speed, &E::duration, &E::toSocket, &E::onEnter, &E::onHit, &E::onLeave,
                &E::fixOrientationRate, &E::speedCurve, &E::fadeOutTime, &E::respawnable, &E::iswoman,
                &E::isneedsex>();
}

void STimelineTrack::Describe(engine::TypeBuilder<STimelineTrack>& type) {
    using T = STimelineTrack;
    type.Fields<&T::description, &T::where, &T::duration, &T::hurtAtOnce, &T::timelineItems, &T::hitCount,
                &T::hitItems, &T::actionGenre, &T::actionBegin, &T::actionLoop, &T::actionEnd>();
    // TimelineSpell is a second base that TARN_TYPE does not name, so its fields are added by
    // hand.
    TimelineSpell::DescribeIn(type);
}

// --- What they need loaded

namespace {

using Paths = IReportAssets::Paths;
using Parents = IReportAssets::Parents;
using Report = bool (IReportAssets::*)(Paths&, Parents&) const;

// Adds `item` to the ones that are being visited for as long as its parts are.
template <class Visit>
bool VisitParts(const IReportAssets& item, std::string_view name, Parents& parents, Visit visit) {
    // Only an item inside itself is refused. With A holding B and B holding A, the second visit to
    // A finds it in `parents`, logs and stops, where it would otherwise recurse without end.
    if (item.CheckRecursive(parents)) {
        LogMgr::ErrorParam(LogMgr::General, "Recursive Report {0}", name);
        return false;
    }
    parents.insert(&item);
    visit();
    // Taken out again so that two branches may share an item: an effect used by two hits is
    // visited under both.
    parents.erase(&item);
    return true;
}

template <class Item>
void ReportAll(const std::vector<std::shared_ptr<Item>>& items, Report report, Paths& paths,
               Parents& parents) {
    for (const auto& item : items) {
        // A null pointer or an asset that reports nothing gives a null cast and is skipped. The
        // result of the call is dropped, so a ring further down is logged while the outer report
        // still returns true.
        if (const auto* reporter = dynamic_cast<const IReportAssets*>(item.get()))
            (reporter->*report)(paths, parents);
    }
}

}  // namespace

bool STimelineItem::CheckRecursive(const Parents& parents) const {
    // `this` converts to the same IReportAssets pointer that VisitParts inserted, so the lookup
    // works in spite of the several bases.
    return parents.contains(this);
}
bool STimelineItem::ReportAssetsPath(Paths& paths, Parents& parents) const {
    return VisitParts(*this, Type().name, parents,
                      [&] { ReportAll(Parts(true), &IReportAssets::ReportAssetsPath, paths, parents); });
}
// Differs from ReportAssetsPath only in Parts(false), which leaves out what is never shown, such
// as the onFire assets of SOnFireEvent.
bool STimelineItem::ReportPreloads(Paths& paths, Parents& parents) const {
    return VisitParts(*this, Type().name, parents,
                      [&] { ReportAll(Parts(false), &IReportAssets::ReportPreloads, paths, parents); });
}

bool SEffectItem::CheckRecursive(const Parents& parents) const {
    return parents.contains(this);
}
bool SEffectItem::ReportWith(Report report, Paths& paths, Parents& parents) const {
    return VisitParts(*this, prefabPath, parents, [&] {
        // An effect without a prefab adds no path, but its parts are still visited.
        if (!prefabPath.empty()) paths.insert(prefabPath);
        for (const auto* items : {&onEnter, &onHit, &onLeave}) ReportAll(*items, report, paths, parents);
    });
}
bool SEffectItem::ReportAssetsPath(Paths& paths, Parents& parents) const {
    return ReportWith(&IReportAssets::ReportAssetsPath, paths, parents);
}
bool SEffectItem::ReportPreloads(Paths& paths, Parents& parents) const {
    return ReportWith(&IReportAssets::ReportPreloads, paths, parents);
}

bool STimelineTrack::CheckRecursive(const Parents& parents) const {
    return parents.contains(this);
}
bool STimelineTrack::ReportAssetsPath(Paths& paths, Parents& parents) const {
    return VisitParts(*this, description, parents,
                      [&] { ReportAll(timelineItems, &IReportAssets::ReportAssetsPath, paths, parents); });
}
bool STimelineTrack::ReportPreloads(Paths& paths, Parents& parents) const {
    return VisitParts(*this, description, parents,
                      [&] { ReportAll(timelineItems, &IReportAssets::ReportPreloads, paths, parents); });
}

// --- Playing

void SEffectItem::Trigger(SkillXContext* skillCtx, SpellContext* spellCtx, engine::Transform*, bool) const {
    EffectManager::Instance()->OnEffect(this, skillCtx, spellCtx, {}, {});
}

void STimelineTrack::Trigger(SkillXContext* skillCtx, SpellContext* spellCtx, engine::Transform*,
                             bool) const {
    SkillManager::Instance()->OnSpell(this, skillCtx, spellCtx);
}

void STimelineTrack::CallbackFinishEvent() const {
    // Emptied before the call, so that a listener which registers again from inside it is kept for
    // the next time.
    const engine::Event<> listeners = std::exchange(onFinishTimelineCallback, {});
    listeners();
}

bool STimelineTrack::SortByFireTime(const std::shared_ptr<STimelineItem>& a,
                                    const std::shared_ptr<STimelineItem>& b) {
    return a->fireTime < b->fireTime;
}

void STimelineTrack::FieldsLoaded() {
    // A track that was saved with its hits keeps its order as it is. One without hits comes
    // through here at each load, which changes nothing if it is already sorted.
    if (hitItems.empty()) onExportEnd();
}

void STimelineTrack::onExportEnd() {
    // Has to come first, since SortByFireTime dereferences both pointers.
    std::erase(timelineItems, nullptr);
    // Stable, so items with the same fireTime fire in the order in which they were written.
    std::stable_sort(timelineItems.begin(), timelineItems.end(), &SortByFireTime);
    hitItems.clear();
    for (const auto& item : timelineItems) {
        // The hits share ownership with timelineItems and follow the same order. From a hit at
        // 0.8, a sound at 0.2 and a hit at 0.5, hitItems gets the hits at 0.5 and 0.8, and
        // hitCount becomes 2.
        if (auto hit = std::dynamic_pointer_cast<SOnHitEvent>(item)) hitItems.push_back(std::move(hit));
    }
    hitCount = static_cast<int>(hitItems.size());
}
