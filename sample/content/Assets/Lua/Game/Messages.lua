-- The ids of the messages between the game and its server. Protos/game.proto tells what is in them.
return {
    Login = 101,
    Welcome = 102,
    ChooseRole = 103,
    EnterLevel = 104,
    Entered = 105,
    Appeared = 106,
    Move = 107,
    Moved = 108,
    Left = 109,
    WhoIsOnline = 110,
    Online = 111,
    Refused = 112,
}
