#pragma once
#include <memory>
#include <QString>
#include <QStringList>
#include <vector>

/// An XML document as a tree of elements, which scripts load, walk, build and save. Names, values and texts are held as
/// they stand in a file ("a &amp; b"); XmlEncode and XmlDecode lead there and back.

QString XmlEncode(const QString& text); // leaves character references such as "&#233;" alone
QString XmlDecode(const QString& text);

class CXmlElement {
public:
    struct Variable {
        QString name, value;
    };
    /// What stands between the children: before the child at `position`, or after the last.
    struct Text {
        enum Kind { Comment, Content, CData, Instruction } kind;
        QString text;
        int position;
    };

    explicit CXmlElement(const QString& tag); // a name, or a start tag with its variables: <boat bib="12">

    const QString& GetName() const { return name; }
    CXmlElement* GetParent() const { return parent; }
    const std::vector<std::unique_ptr<CXmlElement>>& GetChildren() const { return children; }
    const std::vector<Variable>& GetVariables() const { return variables; }
    const std::vector<Text>& GetTexts() const { return texts; }

    CXmlElement* AddChild(std::unique_ptr<CXmlElement> child);
    void AddVariable(const QString& name, const QString& value); // both are encoded, as is a content
    void AddContent(const QString& text, int position = 0);
    void AddStored(Text::Kind kind, const QString& text); // as it stands in a file, after the children so far
    int FindChild(const CXmlElement* child) const;        // -1: none
    void RemoveChildren() { children.clear(); }
    void RemoveVariables() { variables.clear(); }
    void RemoveTexts(Text::Kind kind);

private:
    QString name;
    CXmlElement* parent = nullptr;
    std::vector<std::unique_ptr<CXmlElement>> children;
    std::vector<Variable> variables;
    std::vector<Text> texts;
};

class CXmlTree {
public:
    CXmlTree() { Load({}); } // an element named root
    explicit CXmlTree(const QString& path) { LoadFile(path); }

    enum Status {
        Loaded,    // also when there was no such file or no text: an element named root
        Completed, // the text had no declaration, or nothing after it
        Truncated  // an element does not end; it and what follows are left out
    };
    Status LoadFile(const QString& path);
    Status Load(const QByteArray& document); // in UTF-8, UTF-16 or Windows-1252
    Status GetStatus() const { return status; }

    CXmlElement* GetRootElement() const { return root.get(); } // null when no element was whole
    void SetRootElement(std::unique_ptr<CXmlElement> element) { root = std::move(element); }

    enum class Encoding { Utf8, Utf16 };
    /// Without a path, to the file that it was loaded from, unless that would lose some of it. False without a root.
    bool Save(const QString& path = {}, Encoding encoding = Encoding::Utf8) const;
    QString ToText() const;

private:
    void Parse(QStringView text);
    QString Written(const QString& start, const QString& lineEnd) const;

    Status status = Loaded;
    QString fileName, declaration;
    QStringList before, after; // the markup around the root
    std::unique_ptr<CXmlElement> root;
};
