"""The controller of each model, and templates that put skins on skeletons."""
import json

root = 'Assets/GameRoot/Model/'
figure = root + 'Materials/Figure.mat'

parameters = [['Speed'], ['Run', 'Trigger'], ['Hp', 'Float', 1], ['Die', 'Bool'], ['Fighting', 'Bool'], ['EndBegin', 'Bool'],
              ['EnterPose', 'Trigger'], ['LeavePose', 'Trigger'], ['ChangePose', 'Bool'], ['IdleTime'], ['Combo', 'Int'],
              ['MakeDie', 'Trigger'], ['EndLoop', 'Trigger']]


def way(to, *when, seconds=0.15, after=None):
    made = {'to': to}
    if when:
        made['when'] = [list(w) for w in when]
    if after is not None:
        made['exitTime'] = after
    made['seconds'] = seconds
    return made


moving, standing = ('Speed', 'Greater', 0.01), ('Speed', 'Less', 0.01)
fighting, calm = ('Fighting', 'Set'), ('Fighting', 'NotSet')
states = {
    'idle': [way('run-01', moving, calm), way('run-02', moving, fighting), way('standby', fighting, seconds=0.2),
             way('idleshow', ('IdleTime', 'Greater', 9), seconds=0.25), way('pose1', ('EnterPose', 'Set'), seconds=0.25)],
    'idleshow': [way('run-01', moving), way('standby', fighting), way('idle', after=0.9, seconds=0.25)],
    'standby': [way('run-02', moving, fighting), way('run-01', moving, calm), way('idle', calm, seconds=0.35)],
    'run-01': [way('run-02', fighting, moving), way('idle', standing, calm, seconds=0.18), way('standby', standing, fighting, seconds=0.18)],
    'run-02': [way('run-01', calm, moving, seconds=0.25), way('standby', standing, fighting, seconds=0.18), way('idle', standing, calm, seconds=0.18)],
    'attack-begin': [way('attack-loop', ('EndBegin', 'Set'), after=1, seconds=0.05)],
    'attack-loop': [way('attack-end', ('EndLoop', 'Set'), seconds=0.08), way('standby', ('EndBegin', 'NotSet'), after=0.95)],
    'attack-end': [way('run-02', moving, seconds=0.1), way('standby', after=0.9)],
    'hit-begin': [way('hit-loop', ('EndBegin', 'Set'), after=1, seconds=0.05), way('standby', after=1)],
    'hit-loop': [way('hit-end', ('EndLoop', 'Set'), seconds=0.08), way('standby', ('EndBegin', 'NotSet'), after=0.95)],
    'hit-end': [way('run-02', moving, seconds=0.1), way('standby', after=0.9)],
    'show-begin': [way('show-loop', ('EndBegin', 'Set'), after=1, seconds=0.1), way('idle', after=0.95, seconds=0.2)],
    'show-loop': [way('show-end', ('EndLoop', 'Set'), seconds=0.15), way('run-01', moving)],
    'show-end': [way('run-01', moving), way('idle', after=0.9, seconds=0.2)],
    'pose1': [way('run-01', moving), way('idle', ('LeavePose', 'Set'), seconds=0.25), way('pose2', ('ChangePose', 'Set'), seconds=0.25)],
    'pose2': [way('run-01', moving), way('idle', ('LeavePose', 'Set'), seconds=0.25), way('pose1', ('ChangePose', 'NotSet'), seconds=0.25)],
    'stun': [way('standby', ('EndLoop', 'Set'), seconds=0.2), way('run-02', moving)],
    'collect': [way('idle', ('EndLoop', 'Set'), seconds=0.25), way('run-01', moving)],
    'repell': [way('standby', after=0.95)],
    'death': [way('dead', after=1, seconds=0)],
    'dead': [way('standby', ('Die', 'NotSet'), after=0.1, seconds=0.3)],
}

# What the game hears of a state: all are told to weapons and to whoever waits for them, and these do more.
in_a_fight = ['attack-begin', 'attack-loop', 'attack-end', 'hit-begin', 'hit-loop', 'hit-end', 'repell']
nodes = {'idle': 'IdleActionNode', 'standby': 'StandbyActionNode', 'dead': 'DeadActionNode', 'stun': 'StunActionNode',
         **{name: 'FightingStateNode' for name in in_a_fight}}

# A sword is drawn for a fight and lies on the back at other times.
drawn = ['standby', 'run-02', 'stun'] + in_a_fight
sheathed = ['idle', 'idleshow', 'run-01', 'show-begin', 'show-loop', 'show-end', 'pose1', 'pose2']


def inside(model):
    """Each model has a folder of its own for what it is made of."""
    return f"{root}{model}/{model.split('/')[-1]}"


def controller(model, clips):
    lines = []
    for name, ways in states.items():
        state = {'name': name}
        if name in clips:
            state['clip'] = f'{root}{model}/{name}.anim'
        state['transitions'] = ways
        state['behaviours'] = [{'class': node} for node in ('BrocastAnimState', nodes.get(name)) if node]
        lines.append('        ' + json.dumps(state))
    return ('{ "class": "AnimatorController",\n  "parameters": ' + json.dumps(parameters) +
            ',\n  "layers": [ { "name": "Base",\n      "fromAny": [' + json.dumps(way('death', ('MakeDie', 'Set'), seconds=0.1)) +
            '],\n      "states": [\n' + ',\n'.join(lines) + ' ] } ] }\n')


def skin(model, mesh):
    return {'name': mesh, 'SkinnedRenderer': {'mesh': f'{inside(model)}.{mesh}.mesh', 'materials': [figure]},
            'SkinBinding': {'skin': f'{inside(model)}.bones.skin'}}


def skeleton(model, clips, width, length, **more):
    """`width` and `length` of what its body shades on the ground."""
    shade = {'name': 'shade', 'pos': [0, 0.02, 0], 'scale': [round(width, 2), 1, round(length, 2)],
             'MeshRenderer': {'shape': 'plane', 'castsShadows': False, 'materials': [root + 'Materials/Shade.mat']}}
    return {**more, 'Animator': {'skeleton': f'{inside(model)}.skeleton', 'controller': f'{inside(model)}.controller'},
            'AnimatorHelper': {'animationPaths': [f'{root}{model}/{clip[0]}.anim' for clip in clips]},
            'children': [{'name': 'root', 'BoneSocket': {}}, shade]}


def limbs(beast):
    """What an animal falls down with when it dies of a blow: a body for each limb, joined to the next one."""
    def limb(bone, joined_to, mass, swing=35, **collider):
        body = {'isKinematic': True, 'mass': mass}
        if joined_to:
            body |= {'joinedTo': f'../{joined_to}', 'swing': swing}
        return {'name': bone, 'layer': 28, 'BoneSocket': {}, **collider, 'RigidBody': body}

    hip, chest, head = 'Bip001', 'Bip001 Spine1', 'Bip001 Head'
    wide = round(beast.wide, 3)
    leg = {'center': [0, round(-beast.hip / 2, 3), 0], 'radius': 0.05, 'height': round(beast.hip, 3)}
    return ([limb(hip, None, 16, SphereCollider={'radius': wide}), limb(chest, hip, 12, SphereCollider={'radius': wide}),
             limb(head, chest, 4, 50, SphereCollider={'radius': wide})] +
            [limb(f'Bip001 {side} {end} Upper', chest if end == 'F' else hip, 2, 50, CapsuleCollider=leg) for end in 'FB' for side in 'LR'])


def person(*skins, scale=None):
    made = {'like': root + 'Role/Skeleton.prefab'}
    if scale:
        made['scale'] = scale
    made['children'] = [{'name': name, 'like': f'{root}Role/Skin/{name}.prefab'} for name in skins]
    return made


def villager(*skins, clips):
    """Somebody with ways of his own."""
    made = person(*skins)
    own = ('Role/People/idle', 'Role/People/idleshow', *clips)
    made['AnimatorHelper'] = {'animationPaths': [f'{root}{clip}.anim' for clip in own]}
    return made


def weapon(name):
    made = {'MeshRenderer': {'mesh': f"{inside('Weapon/Weapons')}.{name}.mesh", 'materials': [figure]}}
    if 'Sword' in name:
        made['WeaponControl'] = {'weaponSockets': [
            {'class': 'WeaponSocket', 'states': drawn, 'show': True, 'socket': 'guadian_r_hand'},
            {'class': 'WeaponSocket', 'states': sheathed, 'show': True, 'socket': 'x_Weapon_B1'}]}
    return made


people = {
    'Role/Male': person('SwordsmanMale', 'HeadMale', 'HairShort'), 'Role/Female': person('SwordsmanFemale', 'HeadFemale', 'HairTail'),
    'Role/VampireMale': person('VampireMale', 'HeadPaleMale', 'HairSwept'),
    'Role/VampireFemale': person('VampireFemale', 'HeadPaleFemale', 'HairSweptDark'),
    'Npc/Mira': person('Healer', 'HeadFemale', 'HairBob'),
    'Npc/Odo': villager('Merchant', 'HeadTan', 'HairPlain', 'Hat', clips=['Npc/Elder/run-01']),
    'Npc/Guardian': person('Guardian', scale=2.1),
}
