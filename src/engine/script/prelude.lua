-- The scripts' own ground, run first in every state. The build puts this file into the client.

-- Functions of C++: log an error, game time in seconds, the frame's number, compile a text, whether much of the
-- machine's stack is in use.
local report, now, frame, compile, isStackDeep = ...
local ffi = require "ffi"
-- C++ calls functions of this file while it holds places in its own lists and objects, and all scripts share those that run
-- in each frame. So nothing may run in them that a script has put into a global's place.
local setmetatable, type, tonumber, tostring, error = setmetatable, type, tonumber, tostring, error
local pcall, xpcall, traceback, IsNull = pcall, xpcall, debug.traceback, IsNull
local create, resume, status, running, yield =
    coroutine.create, coroutine.resume, coroutine.status, coroutine.running, coroutine.yield

-- Debian 12's interpreter compiles loops over `next` wrongly: one with another loop inside, run often enough, ends after its
-- first entry from then on. It knows them by that very function, so scripts get one of ours, also from `pairs`. The loop
-- inside of `table.foreach` can't be changed, so that one isn't compiled.
local findNext = next
local function Next(entries, key) return findNext(entries, key) end
debug.setupvalue(pairs, 1, Next)
next = Next
jit.off(table.foreach)

-- The interpreter's 64-bit integers need the module, yet don't keep it from being collected.
debug.getregistry().ffi = ffi

-- Scripts do without what reaches foreign memory, brings the process down or ends it behind the client's back. So of
-- the interpreter's own modules only those stay that are known to be harmless: others hand out pointers (string.buffer)
-- or the insides of compiled functions (jit.util). C++ adds the client's modules later.
for name in pairs(package.preload) do
    if name ~= "table.new" and name ~= "table.clear" then package.preload[name] = nil end
end
package.loadlib, package.searchpath = nil, nil
debug = { traceback = traceback, getinfo = debug.getinfo }
jit = { version = jit.version, version_num = jit.version_num, os = jit.os, arch = jit.arch, status = jit.status,
        on = jit.on, off = jit.off, flush = jit.flush }
package.loaded.ffi, package.loaded["jit.opt"], package.loaded.debug, package.loaded.jit = nil, nil, debug, jit
newproxy, os.exit = nil, nil

-- The interpreter doesn't notice when coroutines that run each other fill the machine's stack.
local function ResumeGuarded(...)
    if isStackDeep() then return false, "coroutines run each other without end" end
    return resume(...)
end
local function Unwrap(isSound, ...)
    if not isSound then error((...), 0) end
    return ...
end
coroutine.resume = ResumeGuarded
function coroutine.wrap(call)
    local thread = create(call)
    return function(...) return Unwrap(ResumeGuarded(thread, ...)) end
end

-- Compiled code can reach any memory, so only text is taken. The interpreter's own `load` is gone: from behind a function
-- of ours, debug.getinfo could still hand it out.
local function Gather(next)
    local pieces = {}
    repeat
        local piece = next()
        pieces[#pieces + 1] = piece
    until not piece or piece == ""
    return table.concat(pieces)
end
function load(chunk, name, _, environment)
    if type(chunk) == "function" then
        local isFine, text = pcall(Gather, chunk)
        if not isFine then return nil, text end
        chunk, name = text, name or "=(load)"
    end
    local compiled, message = compile(chunk, name)
    if not compiled then return nil, message end
    return setfenv(compiled, environment or _G)
end
loadstring = load

-- 64-bit integers ---------------------------------------------------------------------------------------
-- A plain number where that is exact, else a value of its own. Equal ones are one value, so they serve as keys.

local exact = 2 ^ 53
local int64, uint64, istype = ffi.typeof "int64_t", ffi.typeof "uint64_t", ffi.istype
local known = setmetatable({}, { __mode = "v" })
local meta, Signed, Unsigned = {}

local function Whole(value)  -- takes the interpreter's own 64-bit integers
    if istype(uint64, value) and value < 0x8000000000000000ULL then value = int64(value) end
    if value <= exact and (value >= -exact or istype(uint64, value)) then return tonumber(value) end
    local key = tostring(value)
    local number = known[key]
    if not number then
        number = (istype(int64, value) and Signed or Unsigned)(value)
        known[key] = number
    end
    return number
end

-- The other way, also for literals such as 5LL and for plain numbers without a fraction; nil for anything else.
local function Raw(value)
    if type(value) == "number" then
        return value % 1 == 0 and value >= -2 ^ 63 and value < 2 ^ 63 and int64(value) or nil
    elseif type(value) == "cdata" then
        if istype(Signed, value) or istype(Unsigned, value) then return value.value end
        if istype(int64, value) or istype(uint64, value) then return value end
    end
end

local function ToNumber(value)
    return type(value) == "number" and value or tonumber(Raw(value) or error("number expected, got " .. type(value), 3))
end

-- With a fraction in play the result is a plain number.
local function Operation(whole, plain)
    return function(a, b)
        local x, y = Raw(a), Raw(b)
        if x and y then return Whole(whole(x, y)) end
        return plain(ToNumber(a), ToNumber(b))
    end
end
local function Add(a, b) return a + b end
local function Subtract(a, b) return a - b end
local function Multiply(a, b) return a * b end
local function Rest(a, b) return a % b end
meta.__add, meta.__sub, meta.__mul = Operation(Add, Add), Operation(Subtract, Subtract), Operation(Multiply, Multiply)
meta.__mod = Operation(function(a, b)
    if b == 0 then error("division by zero", 3) end
    local rest = a % b
    return rest ~= 0 and (rest < 0) ~= (b < 0) and rest + b or rest
end, Rest)
function meta.__div(a, b) return ToNumber(a) / ToNumber(b) end
function meta.__pow(a, b) return ToNumber(a) ^ ToNumber(b) end
function meta.__unm(a) return Whole(-a.value) end

local function IsNegative(value) return istype(int64, value) and value < 0 end
local function IsBelow(a, b)
    local x, y = Raw(a), Raw(b)
    if not x or not y then return ToNumber(a) < ToNumber(b) end
    if IsNegative(x) ~= IsNegative(y) then return IsNegative(x) end
    return x < y
end
function meta.__eq(a, b)
    local x, y = Raw(a), Raw(b)
    return x ~= nil and y ~= nil and x == y and IsNegative(x) == IsNegative(y)
end
meta.__lt = IsBelow
function meta.__le(a, b) return not IsBelow(b, a) end
function meta.__tostring(a) return (tostring(a.value):gsub("U?LL$", "")) end
function meta.__concat(a, b) return tostring(a) .. tostring(b) end
Signed = ffi.metatype("struct { int64_t value; }", meta)
Unsigned = ffi.metatype("struct { uint64_t value; }", meta)

-- From its digits or from a number; nil for any other text, and for more than 64 bits hold.
function Int64(value)
    if type(value) ~= "string" then
        return Whole(Raw(value) or error("number without a fraction expected, got " .. tostring(value), 2))
    end
    local sign, digits = value:match "^%s*(-?)(%d+)%s*$"
    if not digits then return nil end
    local number, most = 0ULL, sign == "-" and 0x8000000000000000ULL or 0xffffffffffffffffULL
    for digit in digits:gmatch "%d" do
        if number > (most - tonumber(digit)) / 10 then return nil end
        number = number * 10 + tonumber(digit)
    end
    return Whole(sign == "-" and -int64(number) or number)
end

local function Join(low, high, isUnsigned)
    local value = uint64(high) * 0x100000000ULL + uint64(low)
    return Whole(isUnsigned and value or int64(value))
end
local function Split(value)
    value = Raw(value)
    if not value then return nil end
    local bits = uint64(value)
    return tonumber(bits % 0x100000000ULL), tonumber(bits / 0x100000000ULL), not IsNegative(value) and bits >= 0x8000000000000000ULL
end

-- Vectors, rotations, colours -----------------------------------------------------------------------------

local close = 0.00001 ^ 2  -- nearer vectors count as equal

local function Class(make)
    return setmetatable({}, { __call = make })
end

local vector2 = {}
local function V2(x, y) return setmetatable({ x = x, y = y }, vector2) end
Vector2 = Class(function(_, x, y) return V2(x or 0, y or 0) end)
vector2.__index = Vector2
function vector2.__add(a, b) return V2(a.x + b.x, a.y + b.y) end
function vector2.__sub(a, b) return V2(a.x - b.x, a.y - b.y) end
function vector2.__unm(a) return V2(-a.x, -a.y) end
function vector2.__mul(a, b)
    if type(a) == "number" then a, b = b, a end
    if type(b) == "number" then return V2(a.x * b, a.y * b) end
    return V2(a.x * b.x, a.y * b.y)
end
function vector2.__div(a, b) return V2(a.x / b, a.y / b) end
function vector2.__eq(a, b) return (a.x - b.x) ^ 2 + (a.y - b.y) ^ 2 < close end
function vector2.__tostring(a) return ("(%g, %g)"):format(a.x, a.y) end

local vector3 = {}
local function V3(x, y, z) return setmetatable({ x = x, y = y, z = z }, vector3) end
Vector3 = Class(function(_, x, y, z) return V3(x or 0, y or 0, z or 0) end)
vector3.__index = Vector3
function vector3.__add(a, b) return V3(a.x + b.x, a.y + b.y, a.z + b.z) end
function vector3.__sub(a, b) return V3(a.x - b.x, a.y - b.y, a.z - b.z) end
function vector3.__unm(a) return V3(-a.x, -a.y, -a.z) end
function vector3.__mul(a, b)
    if type(a) == "number" then a, b = b, a end
    if type(b) == "number" then return V3(a.x * b, a.y * b, a.z * b) end
    return V3(a.x * b.x, a.y * b.y, a.z * b.z)
end
function vector3.__div(a, b) return V3(a.x / b, a.y / b, a.z / b) end
function vector3.__eq(a, b) return (a.x - b.x) ^ 2 + (a.y - b.y) ^ 2 + (a.z - b.z) ^ 2 < close end
function vector3.__tostring(a) return ("(%g, %g, %g)"):format(a.x, a.y, a.z) end

local vector4 = {}
local function V4(x, y, z, w) return setmetatable({ x = x, y = y, z = z, w = w }, vector4) end
Vector4 = Class(function(_, x, y, z, w) return V4(x or 0, y or 0, z or 0, w or 0) end)
vector4.__index = Vector4
function vector4.__add(a, b) return V4(a.x + b.x, a.y + b.y, a.z + b.z, a.w + b.w) end
function vector4.__sub(a, b) return V4(a.x - b.x, a.y - b.y, a.z - b.z, a.w - b.w) end
function vector4.__unm(a) return V4(-a.x, -a.y, -a.z, -a.w) end
function vector4.__mul(a, b)
    if type(a) == "number" then a, b = b, a end
    if type(b) == "number" then return V4(a.x * b, a.y * b, a.z * b, a.w * b) end
    return V4(a.x * b.x, a.y * b.y, a.z * b.z, a.w * b.w)
end
function vector4.__div(a, b) return V4(a.x / b, a.y / b, a.z / b, a.w / b) end
function vector4.__eq(a, b)
    return (a.x - b.x) ^ 2 + (a.y - b.y) ^ 2 + (a.z - b.z) ^ 2 + (a.w - b.w) ^ 2 < close
end
function vector4.__tostring(a) return ("(%g, %g, %g, %g)"):format(a.x, a.y, a.z, a.w) end

local quaternion = {}
local function Q(x, y, z, w) return setmetatable({ x = x, y = y, z = z, w = w }, quaternion) end
Quaternion = Class(function(_, x, y, z, w) return Q(x or 0, y or 0, z or 0, w or 1) end)
quaternion.__index = Quaternion
-- One rotation after another, or a vector turned.
function quaternion.__mul(a, b)
    if b.w then
        return Q(a.w * b.x + a.x * b.w + a.y * b.z - a.z * b.y, a.w * b.y + a.y * b.w + a.z * b.x - a.x * b.z,
                 a.w * b.z + a.z * b.w + a.x * b.y - a.y * b.x, a.w * b.w - a.x * b.x - a.y * b.y - a.z * b.z)
    end
    local x, y, z = 2 * (a.y * b.z - a.z * b.y), 2 * (a.z * b.x - a.x * b.z), 2 * (a.x * b.y - a.y * b.x)
    return V3(b.x + a.w * x + a.y * z - a.z * y, b.y + a.w * y + a.z * x - a.x * z, b.z + a.w * z + a.x * y - a.y * x)
end
quaternion.__eq, quaternion.__tostring = vector4.__eq, vector4.__tostring

local color = {}
local function C(r, g, b, a) return setmetatable({ r = r, g = g, b = b, a = a }, color) end
Color = Class(function(_, r, g, b, a) return C(r or 1, g or 1, b or 1, a or 1) end)
color.__index = Color
function color.__add(a, b) return C(a.r + b.r, a.g + b.g, a.b + b.b, a.a + b.a) end
function color.__sub(a, b) return C(a.r - b.r, a.g - b.g, a.b - b.b, a.a - b.a) end
function color.__mul(a, b)
    if type(a) == "number" then a, b = b, a end
    if type(b) == "number" then return C(a.r * b, a.g * b, a.b * b, a.a * b) end
    return C(a.r * b.r, a.g * b.g, a.b * b.b, a.a * b.a)
end
function color.__eq(a, b) return a.r == b.r and a.g == b.g and a.b == b.b and a.a == b.a end
function color.__tostring(a) return ("(%g, %g, %g, %g)"):format(a.r, a.g, a.b, a.a) end

-- Members of the client's objects --------------------------------------------------------------------------
-- What is used for the first time goes through C++, which puts the function for it into one of the tables.

local function Access(methods, getters, setters, firstGet, firstSet)
    return function(object, key)
        local method = methods[key]
        if method then return method end
        local getter = getters[key]
        if getter then return getter(object) end
        return firstGet(object, key)
    end, function(object, key, value)
        local setter = setters[key]
        if setter then return setter(object, value) end
        return firstSet(object, key, value)
    end
end

-- Vectors come and go as numbers, since tables are made and read much faster here than from C++. A getter's table is
-- there before C++ is called: then the interpreter compiles what comes before the call and what comes after it.
local function VectorGetter(kind, get)
    if kind == 0 then
        return function(object)
            local value = setmetatable({ x = 0, y = 0 }, vector2)
            value.x, value.y = get(object)
            return value
        end
    elseif kind == 1 then
        return function(object)
            local value = setmetatable({ x = 0, y = 0, z = 0 }, vector3)
            value.x, value.y, value.z = get(object)
            return value
        end
    elseif kind == 4 then
        return function(object)
            local value = setmetatable({ r = 0, g = 0, b = 0, a = 0 }, color)
            value.r, value.g, value.b, value.a = get(object)
            return value
        end
    end
    local meta = kind == 2 and vector4 or quaternion
    return function(object)
        local value = setmetatable({ x = 0, y = 0, z = 0, w = 0 }, meta)
        value.x, value.y, value.z, value.w = get(object)
        return value
    end
end

-- `refuse` takes what is no table, and says so.
local function VectorSetter(kind, set, refuse)
    if kind == 0 then
        return function(object, value)
            if type(value) ~= "table" then return refuse(object, value) end
            return set(object, value.x, value.y)
        end
    elseif kind == 1 then
        return function(object, value)
            if type(value) ~= "table" then return refuse(object, value) end
            return set(object, value.x, value.y, value.z)
        end
    elseif kind == 4 then
        return function(object, value)
            if type(value) ~= "table" then return refuse(object, value) end
            return set(object, value.r, value.g, value.b, value.a)
        end
    end
    return function(object, value)
        if type(value) ~= "table" then return refuse(object, value) end
        return set(object, value.x, value.y, value.z, value.w)
    end
end

-- Per-frame lists -----------------------------------------------------------------------------------------

-- The message may be any value, also one that fails to give its text.
local function TextOf(message)
    local isFine, text = pcall(tostring, message)
    return isFine and text or "error without a message"
end

local function Report(message)
    report(traceback(TextOf(message), 2))
end

-- Without those entries whose `part` has gone, in the same order.
local function Compact(list, part)
    local count = 0
    for i = 1, #list do
        local entry = list[i]
        list[i] = nil
        if entry[part] then
            count = count + 1
            list[count] = entry
        end
    end
end

-- A listener's error is logged and doesn't keep the others from running. One that is removed meanwhile isn't
-- called any more, one that is added waits for the next time.
local function NewBeat()
    local listeners, hasEnded = {}, false
    local beat = {}
    function beat:Add(call, object)
        if type(call) ~= "function" then error("Add: function expected, got " .. type(call), 2) end
        listeners[#listeners + 1] = { call = call, object = object }
    end
    function beat:Remove(call, object)
        for i = #listeners, 1, -1 do
            local listener = listeners[i]
            if listener.call == call and listener.object == object then
                listener.call, hasEnded = nil, true
                return
            end
        end
    end
    return beat, function(seconds)
        for i = 1, #listeners do
            local listener = listeners[i]
            local call, object = listener.call, listener.object
            if type(object) == "userdata" and IsNull(object) then
                listener.call, hasEnded = nil, true
            elseif call and object ~= nil then
                xpcall(call, Report, object, seconds)
            elseif call then
                xpcall(call, Report, seconds)
            end
        end
        if hasEnded then Compact(listeners, "call") end
        hasEnded = false
    end
end

local runUpdate, runLateUpdate, runFixedUpdate
UpdateBeat, runUpdate = NewBeat()
LateUpdateBeat, runLateUpdate = NewBeat()
FixedUpdateBeat, runFixedUpdate = NewBeat()

-- Routines ------------------------------------------------------------------------------------------------

local routines, byThread = {}, setmetatable({}, { __mode = "k" })

local function Resume(routine, ...)
    local thread = routine.thread
    routine.due, routine.frame = 0, frame() + 1  -- for one that yields without a wait
    local isSound, message = ResumeGuarded(thread, ...)
    if not isSound then report(traceback(thread, TextOf(message))) end
    if status(thread) == "dead" then routine.thread = nil end
end

local starts, mostStarts = 0, 100  -- within each other; the interpreter doesn't notice when its own stack is full

-- Runs at once up to the first wait. The result is for StopRoutine.
function StartRoutine(call, ...)
    if type(call) ~= "function" then error("StartRoutine: function expected, got " .. type(call), 2) end
    if starts == mostStarts then error("StartRoutine: routines start each other without end", 2) end
    local routine = { thread = create(call) }
    byThread[routine.thread] = routine
    starts = starts + 1
    Resume(routine, ...)
    starts = starts - 1
    if routine.thread then routines[#routines + 1] = routine end
    return routine
end

-- One that stops itself runs on to its next wait.
function StopRoutine(routine)
    if type(routine) ~= "table" then
        error("StopRoutine: the result of StartRoutine expected, got " .. type(routine), 2)
    end
    routine.thread = nil
end

local function WaitFor(name, expected, seconds, frames)
    if not seconds or not frames then error(name .. ": " .. expected .. " expected", 3) end
    local routine = byThread[running()]
    if not routine then error(name .. " works only in a function that StartRoutine runs", 3) end
    routine.due, routine.frame = now() + seconds, frame() + frames
    if not pcall(yield) then
        error(name .. " can't wait in a function that the client calls: give StartRoutine what is to wait", 3)
    end
end
function Wait(seconds) WaitFor("Wait", "a number of seconds", tonumber(seconds), 1) end
function WaitFrames(frames)
    WaitFor("WaitFrames", "a number of frames", 0, frames == nil and 1 or tonumber(frames) and math.max(frames, 1))
end

local function RunRoutines()
    local last = #routines
    if last == 0 then return end
    local time, number, hasEnded = now(), frame(), false
    for i = 1, last do
        local routine = routines[i]
        if routine.thread and time >= routine.due and number >= routine.frame then Resume(routine) end
        hasEnded = hasEnded or not routine.thread
    end
    if hasEnded then Compact(routines, "thread") end
end

return Join, Split, V2, V3, V4, Q, C, Access, VectorGetter, VectorSetter, runUpdate, runLateUpdate, runFixedUpdate, RunRoutines
