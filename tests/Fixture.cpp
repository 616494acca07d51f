#include "Fixture.h"

Database::Database() = default;
