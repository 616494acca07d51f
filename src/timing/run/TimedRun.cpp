#include "timing/run/TimedRun.h"
#include "timing/run/KeptModes.h"

static PerChannel<ChannelState> MakeChannels(int competition, Light light)
{
    const auto make = [&](Channel channel, int delay) { return ChannelState{{channel, competition}, light, delay}; };
    return {{make(Channel::Start, 10), make(Channel::Finish, 1), make(Channel::Inter1, 1), make(Channel::Inter2, 1)}};
}

TimedRun::TimedRun(const CBase& race, const TimingSettings& settings, TimingListener& listener, Clock computer)
    : settings(settings),
      listener(listener),
      base(race),
      clock(std::move(computer), settings.impulseMode),
      channels(MakeChannels(competition, settings.light))
{
    modes.Set(Mode::Beep, settings.beeps);
}

QString TimedRun::GetName(const QString& bib) const
{
    if (IsOuvreur(bib)) return ouvreurs.GetName(bib);
    const int row = results.FindRow(bib);
    return row < 0 ? QString() : results.All().GetCell(row, "Bateau");
}

void TimedRun::TellRefusal()
{
    if (base.driver.GetTransactionLevel() > 0) return; // no failure: a long operation of this program has it
    out.TellOnce(toldRefusal,
        "La base de données refuse d'écrire !\nLes impulsions et les corrections attendent, et seront enregistrées "
        "dès que possible.\n\n" +
            base.driver.GetEngine().GetLastError());
}

void TimedRun::Store(WaitingWork::Write write)
{
    work.Store([this, write = std::move(write)] {
        if (write()) return true;
        TellRefusal();
        return false;
    });
}

void TimedRun::EndStep()
{
    if (toldRefusal && !willTryPending && work.GetNbRefused() == 0) {
        listener.Log("La base de données écrit de nouveau.");
        toldRefusal = false;
    }
    toldDanger &= !pending.AreAtLeast(Impulse::InFile);
    KeepModes(*this);
    results.Sort();
    listener.Changed();
    for (Channel channel : allChannels)
        if (const auto shown = std::exchange(toShow[channel], {}))
            listener.ShowRow(channel, Sequences(channel).FindSeq(shown->seq), shown->awaitsBib);
}
