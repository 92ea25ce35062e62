#!/usr/bin/env python3
"""Checks what a phone has recorded of a new player's first run: each event's attributes in their order, the counters,
and the milestones. Whoever reads the events elsewhere relies on all of it.

Usage: check_events.py FILE
"""
import json
import sys

COUNTERS = "ov:LevelStarts ov:LevelEnds ov:IVIsCompleted"
SESSION = "ov:PlayTime ov:Sessions ov:ActiveDays ov:Cohort"  # Once there is one.
REST = "ov:PurchaseCount ov:PurchaseAmount ov:PurchaseCurrency? OrvaneID AdvertizingID"
LEVEL = "LevelID StartingPosition UsersPlaying"

# With the common attributes behind them; "?" marks what may be missing.
COMMON = {
    "LevelStart": f"InstanceUID {LEVEL} BotsPlaying RoomID RoomSize Mode UserStatus GameMode EntryMethod",
    "LevelEnd": f"InstanceUID {LEVEL} UsersPending BotsPlaying RoomID RoomSize Mode UserStatus GameMode BoostsUsed "
                "ShotsTaken EmotesUsed Rank Ball Trail Flag HoleEffect Icon PlayTime FirstShot HoleFinished WonByPlayer "
                "MaximumLatency AverageLatency",
    "CurrencyGained": "ExchangedFor CurrencyType Amount Balance",
    "CurrencySpent": "ExchangedFor CurrencyType Amount Balance",
    "Equip": "Action EquipFrom EquipmentName EquipmentType",
    "AdTracking": "AdPurpose EventType Skipped ViewTime",
    "Level Up": "Subject Level SubType? Type",
    "CTAEvent": "ImpressionName CountType CTA_Category CTA_SubCategory ImpressionsThisSession SecondsIntoSession "
                "RecentScreen ov:ImpressionCount ov:ConversionCount",
    "funnel.nuf": "Progression Version StepDetail Completed?",
}
PLAIN = {
    "Load": "LoadType LoadDetail LoadTime",
    "ad_impression": "ad_platform ad_source ad_unit_name ad_format currency value?",
    "Error": "ErrorType ErrorReason",
    "UserInfo": "OrvaneID Cohort MediaSource AdNetworkPublisherID AttributionSdkID AdvertizingID publisherID AdCampaign "
                "AdSetID AdSetName FormFactor Device OSVersion PrivacyStatus Timezone Boottime? Coldboot",
}


def names_of(event, values):
    if event in PLAIN:
        expected = PLAIN[event]
    else:
        session = SESSION if "ov:Cohort" in values else ""
        expected = f"{COMMON[event]} {COUNTERS} {session} {REST}"
    return [name.rstrip("?") for name in expected.split() if not name.endswith("?") or name[:-1] in values]


def check(lines):
    counts = {"LevelStart": 0, "LevelEnd": 0, "AdTracking": 0}
    has_session = False
    step = 0
    levels = []  # All that have begun.
    ended = []
    for number, line in enumerate(lines, 1):
        record = json.loads(line)
        assert list(record) == ["event", "session", "values"], f"line {number}: {list(record)}"
        event, values = record["event"], record["values"]
        place = f"line {number}, {event}"
        assert list(values) == names_of(event, values), f"{place}: {list(values)}"

        if event in counts:
            counts[event] += 1
        if event in COMMON:
            told = [values[name] for name in COUNTERS.split()]
            assert told == list(counts.values()), f"{place}: counts {told}, not {counts}"
            assert ("ov:Cohort" in values) == has_session, place
        if event == "UserInfo":
            assert not has_session and values["MediaSource"] == "organic", place
            has_session = True
        if event == "funnel.nuf":
            step += 1
            assert values["Progression"] == step, f"{place}: {values['Progression']}, not {step}"
        if event == "LevelStart":
            assert values["InstanceUID"] not in levels, f"{place}: again"
            assert len(levels) == len(ended) or not has_left(levels[-1], values), f"{place}: the last one has no end"
            levels.append(values["InstanceUID"])
        if event == "LevelEnd":
            assert values["InstanceUID"] == levels[-1] and levels[-1] not in ended, f"{place}: not begun"
            ended.append(levels[-1])
    assert has_session and step > 0, "there is no start"
    return counts


def has_left(last, values):
    """Whether a level of the same match was left behind."""
    return last.split("~")[:2] == values["InstanceUID"].split("~")[:2]


if __name__ == "__main__":
    with open(sys.argv[1], encoding="utf-8") as file:
        print(check(file.read().splitlines()))
