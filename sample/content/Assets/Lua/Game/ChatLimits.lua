-- What the server lets a player say; the client keeps to it, so that nothing gets lost.
return {
    mostBytes = 600,
    mostCharacters = 200, -- none has more than three bytes for each unit that an input field counts
    pause = 0.7, -- seconds between two lines
    mostSeconds = 30, -- of a voice message
    mostClipBytes = 200, -- of its address
}
