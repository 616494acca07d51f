#pragma once
#include <array>
#include <optional>

/// Where along the course an impulse is taken.
enum class Channel { Start, Finish, Inter1, Inter2 };
inline constexpr Channel allChannels[] = {Channel::Start, Channel::Finish, Channel::Inter1, Channel::Inter2};

constexpr bool IsInter(Channel channel) { return channel == Channel::Inter1 || channel == Channel::Inter2; }

/// A value for each channel.
template <class Value> struct PerChannel : std::array<Value, 4> {
    constexpr Value& operator[](Channel channel) { return this->at(std::size_t(channel)); }
    constexpr const Value& operator[](Channel channel) const { return this->at(std::size_t(channel)); }
};

/// What the database, the devices, the other computers and the operator call a channel.
struct ChannelNames {
    char origin, record, frame;
    const char *line, *title, *ofImpulse, *ofWaiting;
};
inline constexpr PerChannel<ChannelNames> channelNames{{{
    {'D', 'H', 'd', "D", "Départ", "de Départ", "de départ"},
    {'A', 'F', 'a', "A", "Arrivée", "d'Arrivée", "d'arrivée"},
    {'1', 'N', 'i', "I1", "Inter 1", "Inter1", "Inter-1"},
    {'2', 'M', 'j', "I2", "Inter 2", "Inter2", "Inter-2"},
}}};

/// The channel that has this name: ChannelNamed(&ChannelNames::origin, 'D').
template <class Name, class Given> std::optional<Channel> ChannelNamed(Name ChannelNames::* name, const Given& given)
{
    for (Channel channel : allChannels)
        if (channelNames[channel].*name == given) return channel;
    return {};
}

/// What a channel does with the impulses of this computer's device.
enum class Light { Closed, WithoutBib, WithBib };
