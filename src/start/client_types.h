#pragma once

// Makes every class findable that templates, windows, tables and scripts name. Once, before content is read
// or packed.
void RegisterClientTypes();
