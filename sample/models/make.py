#!/usr/bin/env python3
"""Makes the sample game's characters, creatures and weapons: run it after a change here and commit what it writes.
The same sources always give the same files. Templates (*.prefab.json) beside them put the parts together."""
import json
import os

import creatures
import hall
import looks
import people
import templates
import weapons
from gltf import write
from looks import color, skin_tones

models = os.path.normpath(os.path.join(os.path.dirname(os.path.abspath(__file__)), '../content/Assets/GameRoot/Model'))


def put(name, text):
    path = f'{models}/{name}.json'
    os.makedirs(os.path.dirname(path), exist_ok=True)
    with open(path, 'w') as file:
        file.write(text if isinstance(text, str) else json.dumps(text, indent=1, ensure_ascii=False) + '\n')


def save(name, bones, meshes, clips=(), has_controller=True, **options):
    path = f"{models}/{name}/{name.split('/')[-1]}.glb"
    os.makedirs(os.path.dirname(path), exist_ok=True)
    write(path, bones, meshes, clips, **options)
    if clips and has_controller:
        put(f"{name}/{name.split('/')[-1]}.controller", templates.controller(name, {clip[0] for clip in clips}))
    print(f'{name}: {os.path.getsize(path) // 1024} KB')


def animal(name, rig, shape, clips, is_heard=False, limbs=()):
    save(name, rig.bones(), {'Body': shape}, clips)
    width, _, length = (1.1 * (max(side) - min(side)) for side in zip(*shape.places))
    template = templates.skeleton(name, clips, width, length)
    template['children'] += [templates.skin(name, 'Body'), *limbs]
    if is_heard:
        template['AnimatorHelper']['enableFootWwiseAudio'] = True
    put(f'{name}.prefab', template)


def people_meshes():
    fair, tan, pale = skin_tones['fair'], skin_tones['tan'], skin_tones['pale']
    brown, ashen = color('#a06a48'), color('#dcdcea')
    ranger = color('#4f8a54'), color('#8a5a3c'), color('#5a3b30')
    noble = color('#8f2438'), color('#e6b450')
    return {
        'SwordsmanMale': looks.swordsman(1), 'SwordsmanFemale': looks.swordsman(2),
        'VampireMale': looks.vampire(1), 'VampireFemale': looks.vampire(2),
        'RangerMale': looks.swordsman(1, *ranger), 'RangerFemale': looks.swordsman(2, *ranger),
        'NobleMale': looks.vampire(1, *noble), 'NobleFemale': looks.vampire(2, *noble),
        'PilgrimMale': looks.pilgrim(1), 'PilgrimFemale': looks.pilgrim(2),
        'Healer': looks.healer(), 'Merchant': looks.merchant(), 'Guardian': creatures.golem(),
        'HeadMale': looks.head(fair, color('#4a7fb0'), color('#6a4228'), 1),
        'HeadFemale': looks.head(fair, color('#5a9a6a'), color('#8a5030'), 2),
        'HeadPaleMale': looks.head(pale, color('#c03848'), color('#2d2735'), 1),
        'HeadPaleFemale': looks.head(pale, color('#c03848'), color('#4a3a55'), 2),
        'HeadTanMale': looks.head(tan, color('#8a6a2a'), color('#3a2a20'), 1),
        'HeadTanFemale': looks.head(tan, color('#8a6a2a'), color('#4a3024'), 2),
        'HeadBrownMale': looks.head(brown, color('#4a3020'), color('#241a16'), 1),
        'HeadBrownFemale': looks.head(brown, color('#4a3020'), color('#2a1c18'), 2),
        'HeadGoldMale': looks.head(pale, color('#d8a020'), color('#5a4a58'), 1),
        'HeadGoldFemale': looks.head(pale, color('#d8a020'), color('#5a4a58'), 2),
        'HeadIceMale': looks.head(ashen, color('#58b8e0'), color('#8a8898'), 1),
        'HeadIceFemale': looks.head(ashen, color('#58b8e0'), color('#8a8898'), 2),
        'HeadTan': looks.join(looks.head(tan, color('#7a5a3a'), color('#5a4030'), 1), looks.moustache(color('#6a4a34'))),
        'HairPlain': looks.hair_plain(color('#6a4a34')), 'HairShort': looks.hair_short(color('#a5673a')),
        'HairTail': looks.hair_tail(color('#e0a04c'), color('#c8493f')),
        'HairBob': looks.hair_bob(color('#b0583a'), color('#fbf3e2')),
        'HairBobDark': looks.hair_bob(color('#4a3844'), color('#f3a0b4')),
        'HairShortDark': looks.hair_short(color('#3a3046')), 'HairSweptBrown': looks.hair_swept(color('#7a4a2c')),
        'HairTailWhite': looks.hair_tail(color('#e9e6ee'), color('#b8344a')),
        'HairSwept': looks.hair_swept(color('#e9e6ee')), 'HairSweptDark': looks.hair_swept(color('#3a3046')),
        'Hat': looks.hat(color('#6d7f4a'), color('#e6b450')),
    }


def save_people(rig):
    """The player's heroes and all who look like them share their bones and movements."""
    meshes, clips = people_meshes(), people.clips(rig)
    save('Role/People', rig.bones(), meshes, clips)
    put('Role/Skeleton.prefab', templates.skeleton('Role/People', clips, 0.75, 0.75, LookAtIK={'bones': ['Bip001 Neck', 'Bip001 Head']}))
    for mesh in meshes:
        put(f'Role/Skin/{mesh}.prefab', templates.skin('Role/People', mesh))
    for name, template in templates.people.items():
        put(f'{name}.prefab', template)


def save_animals():
    for name, make, fierce, *gaits in (('Npc/Wolf', creatures.wolf, True, (0.46, 0.34, 3.7), (0.7, 0.52, 1.44)),
                                       ('Mount/Stag', creatures.stag, False, (0.42, 0.26, 9.0)),
                                       ('Pet/Fox', creatures.fox, True, (0.30, 0.25, 5.4))):
        beast, shape = make()
        clips, is_wolf = creatures.beast_clips(beast, fierce, *gaits), name == 'Npc/Wolf'
        animal(name, beast.rig, shape, clips + creatures.as_shape(clips) if is_wolf else clips, is_heard=not fierce,
               limbs=templates.limbs(beast) if is_wolf else ())
    animal('Npc/Jelly', *creatures.jelly())


def save_elder(rig):
    white = color('#e4e2e6')
    head = looks.join(looks.head(skin_tones['tan'], color('#6a7a8a'), white, 1), looks.beard(white))
    ways = [people.record(rig, 'tell', 6.0, people.tell, True),
            people.record(rig, 'run-01', 0.72, people.amble, True, people.steps('Play_footstep', 0.72, 0.02, 0.52))]
    save('Npc/Elder', rig.bones(), {'Body': looks.elder(), 'Head': head, 'Hair': looks.hair_old(white)}, ways, has_controller=False)
    template = templates.villager(clips=['Npc/Elder/tell', 'Npc/Elder/run-01'])
    template['children'] += [templates.skin('Npc/Elder', mesh) for mesh in ('Body', 'Head', 'Hair')]
    put('Npc/Elder.prefab', template)


def save_weapons():
    save('Weapon/Weapons', [], weapons.all_weapons(), is_skinned=False)
    save('Weapon/Slash', [], {'Light': weapons.slash()}, is_skinned=False)
    for name in weapons.all_weapons():
        put(f'Weapon/{name}.prefab', templates.weapon(name))


rig = people.make_rig()
save_people(rig)
save_animals()
save_elder(rig)
save('Hall', [], hall.meshes(), is_skinned=False)
save_weapons()
