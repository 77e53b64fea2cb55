-- What those who haven't played a class yet are told of it.

return {
    [0] = "血族在夜里最强。他们撕咬敌人，用血雾和血箭从远处取胜。",
    [1] = "剑士身披轻甲，剑不离手。他们冲入敌阵，一招接着一招。",
}
