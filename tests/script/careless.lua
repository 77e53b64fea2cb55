-- A script writer who reads the reference, but not well: he calls everything that there is, with what it wants, with
-- something else, with nothing, with what is long gone and with numbers that no list has. Before it stand four locals:
-- referencePath; diary, a file whose last line names the call under way; seconds; and seed.

local file = io.open(referencePath)
local reference = file:read "*a"
file:close()
math.randomseed(seed)
local function Either(list) return list[math.random(#list)] end

-- What the reference says

local classes, members, isEnum = {}, {}, {}
do
    local class
    for line in reference:gmatch "[^\n]+" do
        local title, base = line:match "^## ([%w_.]+)$", line:match "^Is a ([%w_.]+)%.$"
        local name, arguments = line:match "^    ([%w_.:]+)%((.*)%)$"
        if not name then name, arguments = line:match "^    ([%w_.:]+)%((.-)%) %-> " end
        local field, kind = line:match "^    ([%w_]+): (.+)$"
        if title then
            class = {name = title}
            classes[title] = class
        elseif base then
            class.base = base
        elseif name then
            local call = {class = class, name = name, arguments = {}}
            for argument in arguments:gmatch "[^,]+" do table.insert(call.arguments, (argument:gsub("^ ", ""))) end
            call.method, call.static = name:match ":([%w_]+)$", name:match "([%w_]+)$"
            call.isConstructor = class and name == class.name
            members[#members + 1] = call
        elseif field then
            members[#members + 1] = {class = class, field = field, name = class.name .. "." .. field, isReadOnly = kind:find ", read%-only" ~= nil,
                isClassWide = kind:find ", of the class" ~= nil, kind = kind:match "^[^,]+"}
        elseif line:find "^    [%w_]+ = " then
            isEnum[class.name] = true
        end
    end
end
local forms = {}
for _, member in ipairs(members) do forms[member.name] = (forms[member.name] or 0) + 1 end

local function Global(name)
    local value = _G
    for part in name:gmatch "[^.]+" do value = type(value) == "table" and rawget(value, part) end
    return value
end
local function IsA(name, base)
    while name and name ~= base do name = classes[name] and classes[name].base end
    return name == base
end

-- What he has at hand

local things, mostThings = {}, 12 -- by class
local scriptsObject = GameHelper.GetLuaManager().sceneObject -- without it his own scripts end
local function Keep(value)
    if type(value) ~= "userdata" or value == scriptsObject then return end
    local name = getmetatable(value)
    if type(name) ~= "string" then return end
    local list = things[name] or {}
    things[name] = list
    if #list < mostThings then list[#list + 1] = value else list[math.random(mostThings)] = value end
end

-- These start the game anew, or end his own scripts.
local function EndsAll(name)
    return name:find "Start$" or name:find "Main$" or name:find "LuaManager" or name:find "AppEngine" or name:find "LauncherUpdate" or
        name:find "^Wait" or name:find "Routine$" or name == "dofile" or name:find "^Time"
end

local function Make(name)
    local global, class = Global(name), classes[name]
    if EndsAll(name) then
        return
    elseif IsA(name, "Component") then
        local isMade, part = pcall(function() return SceneObject.Create "part":AddComponent(global or name) end)
        if isMade then Keep(part) end
    elseif name == "SceneObject" then
        Keep(SceneObject.Create "thing")
    elseif class and global then
        local isMade, record = pcall(function() return global() end)
        if isMade then Keep(record) end
    end
end

local function Thing(name)
    local fitting = {}
    for other, list in pairs(things) do
        if list[1] and IsA(other, name) then fitting[#fitting + 1] = other end
    end
    if #fitting == 0 or math.random() < 0.1 then Make(name) end
    if #fitting == 0 then return things[name] and Either(things[name]) end
    return Either(things[Either(fitting)])
end

local numbers = {0, 1, 2, -1, 0.5, 100, 1e5, 2 ^ 31 - 1, -2 ^ 31, 2 ^ 31, 2 ^ 32 - 1, 2 ^ 53, 1e30, 1e300, -1e300, 1 / 0, -1 / 0, 0 / 0}
local texts = {"", "x", "thing", "ID", "%s%n%d", "{0}{9}", "a/../../b", "\0\1", "\255\254", "长", "<color=", ("long"):rep(20000), "-1", "1e99"}
local function Number() return Either(numbers) end
local function Function()
    return function(...)
        Keep((...))
        if math.random() < 0.3 then error "his mistake" end
        local thing = Thing "SceneObject"
        if math.random() < 0.1 and thing and not IsNull(thing) and thing.name == "part" then thing:DestroyNow() end
        return Either {true, false, 1, "x"}
    end
end

local plain = {
    boolean = function() return math.random() < 0.5 end,
    number = Number, integer = Number,
    string = function() return Either(texts) end,
    ["function"] = Function,
    table = function() return Either {{}, {1, 2, 3}, {x = 1}, {a = {}}} end,
    class = function() return Either {Transform, SceneObject, Text, "Image", "Nothing", Camera, Button, "Component"} end,
    Vector2 = function() return Vector2(Number(), Number()) end,
    Vector3 = function() return Vector3(Number(), Number(), Number()) end,
    Vector4 = function() return Vector4(Number(), Number(), Number(), Number()) end,
    Quaternion = function() return Quaternion(Number(), Number(), Number(), Number()) end,
    Color = function() return Color(Number(), Number(), Number(), Number()) end,
}
plain["any value"] = function() return plain[Either {"number", "string", "table", "function", "boolean", "Vector3"}]() end
plain["..."], plain.object = plain["any value"], plain["any value"]

local function Right(kind)
    kind = kind:gsub("%?$", ""):gsub(" or nil$", "")
    local entry = kind:match "^list of (.+)$"
    if entry then
        local list = {}
        for i = 1, math.random(0, 3) do list[i] = Right(entry) end
        return list
    elseif plain[kind] then
        return plain[kind]()
    elseif isEnum[kind] then
        return Number()
    end
    return Thing(kind)
end

-- What no function of that kind can take.
local function Wrong(kind)
    if kind:find "^any value" or kind:find "^object" or kind:find "^%.%.%." then return nil end
    if kind:find "^number" or kind:find "^integer" or kind:find "^string" or kind:find "^boolean" or isEnum[(kind:gsub("%?$", ""))] then return print end
    local name = kind:gsub("%?$", ""):gsub(" or nil$", "")
    return (classes[name] or plain[name] or name:find "^list of ") and true or nil
end

-- His work

local function Show(value)
    if type(value) == "string" then return ("%q"):format(#value > 30 and value:sub(1, 30) .. "..." or value) end
    return type(value) == "userdata" and IsNull(value) and "gone" or tostring(value)
end

local book = io.open(diary, "w")
local slow, accepted, count, failures = {}, {}, 0, 0
local function Try(member, run, values, number, isWrong)
    local shown = {}
    for i = 1, number do shown[i] = Show(values[i]) end
    book:write(member.name, "(", table.concat(shown, ", "), ")\n")
    book:flush()
    local before = os.clock()
    local results = {pcall(run, unpack(values, 1, number))}
    local seconds = os.clock() - before
    if seconds > 0.5 then slow[member.name] = math.max(slow[member.name] or 0, seconds) end
    if isWrong and results[1] then accepted[member.name] = table.concat(shown, ", ") end
    count, failures = count + 1, failures + (results[1] and 0 or 1)
    if results[1] then
        for i = 2, #results do Keep(results[i]) end
    end
end

-- Whether the object's own class, or one in between, has that method in a form of its own.
local function HasOwnForm(object, member)
    local name = getmetatable(object)
    while classes[name] and name ~= member.class.name do
        if forms[name .. ":" .. member.method] then return true end
        name = classes[name].base
    end
    return false
end

local function Call(member)
    local global = Global(member.name:match "^(.-):" or member.name:match "^(.*)%.[%w_]+$" or member.name)
    local values, number, isWrong = {}, 0, false
    if member.method then
        number, values[1] = 1, Thing(member.class.name)
        if values[1] == nil then return false end
        if math.random() < 0.03 then values[1] = Either {false, 5, "x", Thing "SceneObject" or 1} end
    end
    local mistake = math.random() < 0.25 and #member.arguments > 0 and math.random(#member.arguments)
    for i, kind in ipairs(member.arguments) do
        number = number + 1
        if i == mistake then
            values[number] = Wrong(kind)
            isWrong = values[number] ~= nil and forms[member.name] == 1 and not (member.method and HasOwnForm(values[1], member))
        elseif math.random() > 0.06 then
            values[number] = Right(kind)
        end
    end
    local run
    if member.method then
        run = function(self, ...) return self[member.method](self, ...) end
    elseif member.isConstructor or not member.name:find "%." then
        run = Global(member.name)
    else
        run = function(...) return global[member.static](...) end
    end
    if not run then return false end
    Try(member, run, values, number, isWrong)
    return true
end

local function Use(member)
    local owner = member.isClassWide and Global(member.class.name) or Thing(member.class.name)
    if owner == nil then return false end
    Try(member, function(self) return self[member.field] end, {owner}, 1)
    if not member.isReadOnly then
        local isMistake = math.random() < 0.3
        local value = isMistake and Wrong(member.kind) or Right(member.kind)
        Try(member, function(self, new) self[member.field] = new end, {owner, value}, 2, isMistake and value == Wrong(member.kind) and value ~= nil)
    end
    return true
end

local function Tell(title, list)
    local names = {}
    for name, what in pairs(list) do names[#names + 1] = name .. "  " .. tostring(what) end
    table.sort(names)
    print(title .. ": " .. #names)
    for _, name in ipairs(names) do print("  " .. name) end
end

StartRoutine(function()
    local untried = {}
    for name in pairs(classes) do pcall(function() Keep(Global(name).Instance) end) end
    local ends = os.time() + seconds
    repeat
        for i = #members, 2, -1 do
            local other = math.random(i)
            members[i], members[other] = members[other], members[i]
        end
        for number, member in ipairs(members) do
            if not EndsAll(member.class and member.class.name or member.name) then
                local isTried = (member.field and Use or Call)(member)
                if isTried then untried[member.name] = false elseif untried[member.name] == nil then untried[member.name] = true end
            end
            if number % 50 == 0 then WaitFrames(1) end
        end
    until os.time() >= ends
    local never = {}
    for name, is in pairs(untried) do never[name] = is or nil end
    Tell("slow", slow)
    Tell("accepted", accepted)
    Tell("never tried", never)
    print(count .. " uses, " .. failures .. " errors")
    print "done"
end)
