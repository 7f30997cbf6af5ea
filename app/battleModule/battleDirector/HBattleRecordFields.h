/*
 * Walks the values of a record and passes each to a visitor with its name. The visit overloads do
 * not call each other: nested structs go through v.group, and indexes and ranges go to visitor
 * methods that know the side lists. Values are passed as references that may be written, so one
 * walk can serve for reading out and for filling in. The order of the calls is part of the result
 * for a visitor such as the checksum, which mixes values in sequence.
 */
#pragma once

#include "app/battleModule/battleDirector/HBattleRecord.h"

// Every value of a record by its name, told once for all who go through records: the checksum, the text form and its
// reader. A visitor takes numbers, and knows where the parts of varying length are kept.

namespace recordFields {

template <class V>
void visit(V& v, KeyValue& pair)
{
    v("key", pair.key);
    v("value", pair.value);
}

// The two ranges are handed over whole; the visitor looks up the numbers behind them.
template <class V>
void visit(V& v, RecCastTarget& target)
{
    v("skillCellID", target.skillCellID);
    v("skillCellCate", target.skillCellCate);
    v("cellObject", target.cellObject);
    v("cellTargetCate", target.cellTargetCate);
    v.numbers("targetUidVec", target.targetUidVec);
    v.numbers("rangeVec", target.rangeVec);
}

template <class V>
void visit(V& v, RecFightPer& per)
{
    v("uid", per.uid);
    v("armyCate", per.armyCate);
    v("times", per.times);
    v("oid", per.oid);
    v("personCate", per.personCate);
    v("curHP", per.curHP);
    v("curMorale", per.curMorale);
    v("pos", per.pos);
    v("activeSkillId", per.activeSkillId);
    v.properties("propertyVec", per.propertyVec);
    // The visitor decides whether the troop part is there. One that only reads gives the flag back
    // unchanged; one that fills a record can answer by whether "count" is present. The flag must
    // be set before the test below, which otherwise leaves the last three values untouched.
    per.isTroop = v.has("count", per.isTroop);
    if (!per.isTroop)
        return;
    v("survivalCount", per.survivalCount);
    v("count", per.count);
    v("heroID", per.heroID);
}

template <class V>
void visit(V& v, HSingleRecord::SkillCast& cast)
{
    v("skillID", cast.skillID);
    v("skillType", cast.skillType);
    v.castTargets("recCastTargetVec", cast.recCastTargetVec);
}

template <class V>
void visit(V& v, HSingleRecord::CellTarget& target)
{
    v("skillID", target.skillID);
    // This is an index into the list of cast targets, hence its own visitor method instead of a
    // plain number.
    v.castTarget("recCastTarget", target.recCastTarget);
}

template <class V>
void visit(V& v, HSingleRecord::SkillCellTri& cell)
{
    v("cellUid", cell.cellUid);
    v("fromUid", cell.fromUid);
    v("skillCellID", cell.skillCellID);
    v("skillCellCate", cell.skillCellCate);
    v("skillID", cell.skillID);
    v("targetUid", cell.targetUid);
}

template <class V>
void visit(V& v, HSingleRecord::Dodge& dodge)
{
    v("dodgeType", dodge.dodgeType);
    v("cellUid", dodge.cellUid);
}

template <class V>
void visit(V& v, HSingleRecord::ModifyProp& change)
{
    v("propCate", change.propCate);
    v("propValue", change.propValue);
    v("cellUid", change.cellUid);
}

template <class V>
void visit(V& v, HSingleRecord::DamageHP& damage)
{
    v("damageHP", damage.damageHP);
    v("cellUid", damage.cellUid);
}

template <class V>
void visit(V& v, HSingleRecord::AddHP& healing)
{
    v("addHP", healing.addHP);
    v("cellUid", healing.cellUid);
}

template <class V>
void visit(V& v, HSingleRecord::ChangeMorale& change)
{
    v("changeType", change.changeType);
    v("changeValue", change.changeValue);
}

template <class V>
void visit(V& v, HSingleRecord::ModifySurv& change)
{
    v("survValue", change.survValue);
    v("cellUid", change.cellUid);
}

template <class V>
void visit(V& v, HSingleRecord::ResultKey& key)
{
    v("key", key.key);
    v("cellUid", key.cellUid);
}

// The category comes before the value because it chooses the union member. A new member needs a
// RecordField, a case here and, if it is a struct, its own visit overload above.
template <class V>
void visit(V& v, HSingleRecord& record)
{
    v("uid", record.uid);
    v("times", record.times);
    v("step", record.step);
    // The enum travels as an int, since visitors take numbers. It is written back before the
    // switch, so that a category just filled in by the visitor selects the member.
    int cate = record.cate;
    v("cate", cate);
    record.cate = static_cast<HBattleWholeDefine::HActionCate>(cate);
    switch (recordField(record.cate)) {
    case RecordField::None: break;
    case RecordField::iValue: v("value", record.iValue); break;
    case RecordField::dValue: v("value", record.dValue); break;
    // Text, like the fighter below, is held as an index; as a plain number it would say where the
    // text lies instead of what it says.
    case RecordField::strValue: v.text("value", record.strValue); break;
    case RecordField::perValue: v.fightPer("value", record.perValue.index); break;
    case RecordField::skillCastValue: v.group("value", record.skillCastValue); break;
    case RecordField::cellTargetValue: v.group("value", record.cellTargetValue); break;
    case RecordField::cellTriValue: v.group("value", record.cellTriValue); break;
    case RecordField::dodgeValue: v.group("value", record.dodgeValue); break;
    case RecordField::modifyPropValue: v.group("value", record.modifyPropValue); break;
    case RecordField::damageHPValue: v.group("value", record.damageHPValue); break;
    case RecordField::addHPValue: v.group("value", record.addHPValue); break;
    case RecordField::changeMoraleValue: v.group("value", record.changeMoraleValue); break;
    case RecordField::modifySurvValue: v.group("value", record.modifySurvValue); break;
    case RecordField::resultKeyValue: v.group("value", record.resultKeyValue); break;
    }
}

}
