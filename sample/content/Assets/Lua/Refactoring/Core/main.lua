-- The game's scripts begin here.
print("The scripts are running")
