#include "devices/handhelds/HandheldFrames.h"
#include "core/Text1252.h"

// A control character in a name would end its field or its frame.
static QByteArray Field(const QString& text)
{
    QByteArray bytes = To1252(text);
    for (char& byte : bytes)
        if (uchar(byte) < ' ' || byte == '\x7F') byte = ' ';
    return bytes;
}

QList<QByteArray> StartListFrames(const CSqlTable& boats)
{
    const int bib = boats.GetColumnIndex("Dossard"), name = boats.GetColumnIndex("Bateau");
    QList<QByteArray> frames{QByteArray("\x04") + '0'};
    for (int row = 0; row < boats.GetNbRows(); ++row)
        frames << '\x02' + Field(boats.GetCell(row, bib)) + '\t' + Field(boats.GetCell(row, name)) +
                      "\t \t \t\x03\x13\x10";
    return frames << QByteArray(boats.GetNbRows() + 1, '\x05');
}

int GateValue(int gate, bool isTeamRace) { return isTeamRace ? gate * 65536 + 1 : gate; }

TimingRecord GateRecord(int run, int gateValue) { return {run, run, 'M', 0, gateValue}; }

std::vector<TimingRecord> RankListRecords(const CSqlTable& boats, int run, int gateValue)
{
    std::vector<TimingRecord> records;
    for (int row = boats.GetNbRows() - 1, bib = boats.GetColumnIndex("Dossard"); row >= 0; --row)
        records.push_back({boats.GetCellInt(row, bib), run, 'R', 1, gateValue});
    records.push_back({0, run, 'F', 1, gateValue});
    return records;
}

// Odd, but it is what handhelds have been met with: an answer counts when its check digits are not those of its sum.
static bool HasCountingCheckDigits(const QByteArray& answer)
{
    uchar sum = 0;
    for (char byte : answer.chopped(4)) sum += uchar(byte);
    return QByteArray(1, char(sum)).toHex().toUpper() != answer.right(3).left(2);
}

bool AnswersText(const QByteArray& received, const QByteArray& text)
{
    const qsizetype start = received.indexOf('\x13');
    if (start < 0 || received.size() - start < 4 || text.size() < 5) return false;
    const QByteArray answer = received.sliced(start);
    const char letter = answer[2];
    return HasCountingCheckDigits(answer) && QByteArray("RFM").contains(letter) && letter == text[text.size() - 5];
}
