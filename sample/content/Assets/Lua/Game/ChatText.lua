-- A chat line on its way. The player types [微笑] for an emoji and the name of an item in brackets for a link; the server
-- gets the markers [0#smile] and [1#item;name;colour;id]; a RichLinkText gets its tags. Others may send any text, so
-- nothing of it counts as markup but emoji that there are, and links, whose words come from the item itself.

local Hero = require "Game/Hero"
local Items = require "Game/Items"

local ChatText = {
    faces = { -- `signs` are what a phone's keyboard has for them
        {name = "smile", word = "微笑", signs = "🙂😊☺😀😃😄😉😇🤗😋😎"}, {name = "laugh", word = "大笑", signs = "😂🤣😆😁😅😹"},
        {name = "cry", word = "大哭", signs = "😭😢😥😿😞😔"}, {name = "angry", word = "生气", signs = "😠😡🤬😤👿"},
        {name = "heart", word = "爱心", signs = "❤♥💕💖💗💓💙💚💛💜🧡😍🥰😘"}, {name = "thumb", word = "点赞", signs = "👍👌👏💪"},
    },
}

local letter = "[\1-\127\194-\244][\128-\191]*"
local names, words, signs = {}, {}, {}
for _, face in ipairs(ChatText.faces) do
    names[face.word], words[face.name] = face.name, face.word
    for sign in face.signs:gmatch(letter) do signs[sign] = "[" .. face.word .. "]" end
end

local alike = {["<"] = "＜", ["["] = "［", ["\n"] = " ", ["\r"] = " "}
function ChatText.Plain(text) return (text:gsub("[<%[\r\n]", alike)) end

-- What an emoji and an item become is up to the caller; both may answer nil.
local function Translate(text, showFace, showItem)
    local pieces, from = {}, 1
    while true do
        local first, last, kind, payload = text:find("%[([01])#([^%[%]]+)%]", from)
        pieces[#pieces + 1] = ChatText.Plain(text:sub(from, (first or 0) - 1))
        if not first then return table.concat(pieces) end
        local item = kind == "1" and tonumber(payload:match "^item;[^;]*;[^;]*;(%d+)$")
        local row = item and Hero.RowOf(item)
        pieces[#pieces + 1] = row and showItem(row) or kind == "0" and words[payload] and showFace(payload) or
            ChatText.Plain(text:sub(first, last))
        from = last + 1
    end
end

-- For a RichLinkText, with emoji of that size. A tap on an item gives "item;id;colour".
function ChatText.Rich(text, size)
    return Translate(text, function(face) return "<quad name=" .. face .. " size=" .. size .. " width=1/>" end, function(row)
        local color = Items.ColorOf(row)
        return "<a href=item;" .. row.Id .. ";" .. color .. ">【" .. row.ItemName .. "】</a>"
    end)
end

-- For a ChatBubble, which takes the markers themselves.
function ChatText.Marked(text)
    return Translate(text, function(face) return "[0#" .. face .. "]" end, function(row)
        return "[1#item;【" .. row.ItemName .. "】;" .. Items.ColorOf(row) .. ";" .. row.Id .. "]"
    end)
end

-- The emoji of a phone's keyboard become those that there are here; nobody would see the others, nor what joins several to one.
local between, variant = "\226\128\141", "\239\184\143"
function ChatText.FromKeyboard(typed)
    return (typed:gsub(letter, function(sign) return signs[sign] or sign:find "^\240\159" and "" or nil end):gsub(between, ""):gsub(variant, ""))
end

-- As the player types it himself.
function ChatText.Typed(row) return "[" .. row.ItemName .. "]" end

-- What he has typed, for the server. `items` are the rows that he may show.
function ChatText.ToSend(typed, items)
    local rows = {}
    for _, row in ipairs(items) do rows[row.ItemName] = row end
    return (typed:gsub("%[([^%[%]]+)%]", function(word)
        local row = rows[word]
        return names[word] and "[0#" .. names[word] .. "]" or
            row and "[1#item;" .. row.ItemName .. ";" .. Items.ColorOf(row) .. ";" .. row.Id .. "]" or nil
    end))
end

return ChatText
