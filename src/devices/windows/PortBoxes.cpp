#include "devices/windows/PortBoxes.h"
#include "serial/SerialPorts.h"

PortBoxes::PortBoxes()
{
    port.setEditable(true);
    port.setInsertPolicy(QComboBox::NoInsert);
    port.setMinimumContentsLength(14);
}

Item PortBoxes::Rows()
{
    return Column(Row("Port", &port),
        Row("Vitesse", &rate),
        Row("Nombre de bits", &dataBits),
        Row("Bit de stop", &stopBits),
        Row("Parité", &parity),
        Row("Flux", &flow));
}

void PortBoxes::Offer(const LineChoices& choices)
{
    const auto fill = [](QComboBox& box, const QStringList& texts) {
        box.clear();
        box.addItems(texts);
    };
    fill(rate, choices.rates);
    fill(dataBits, choices.dataBits);
    fill(stopBits, choices.stopBits);
    fill(parity, choices.parities);
    fill(flow, choices.flows);
}

void PortBoxes::ListPorts(const QString& taken)
{
    for (const SSerInfo& each : ListSerialPorts())
        if (each.name != taken) port.addItem(each.name);
}
