#include "Judges.h"
#include <gtest/gtest.h>
#include <QDeadlineTimer>
#include <QThread>
#include <QUrlQuery>
#include <tyx.h>

namespace {

/// A home folder whose mail program writes down what the real xdg-email gives it.
struct PageMail : testing::Test, Judges {
    using Judges::Run;

    PageMail()
    {
        Run(R"(mkdir -p .config .local/share/applications cache
            printf '[Default Applications]\nx-scheme-handler/mailto=post.desktop\n' > .config/mimeapps.list
            printf "[Desktop Entry]\nType=Application\nExec=$PWD/post %%u\n" > .local/share/applications/post.desktop
            printf '#!/bin/sh\ncd; printf %%s "$1" > part; mv part got\n' > post; chmod +x post)");
        for (const char* name :
            {"XDG_CURRENT_DESKTOP", "DESKTOP_SESSION", "XDG_CONFIG_HOME", "XDG_DATA_HOME", "MAILER"})
            Set(name, {});
        Set("HOME", Path("").c_str());
        Set("XDG_CACHE_HOME", Path("cache").c_str());
        Set("DISPLAY", "none");
        Set("BROWSER", "false");
        TyxPrint(doc, 2, 2, "Bonjour");
    }

    ~PageMail() override
    {
        TyxCloseDoc(doc);
        for (const auto& [name, value] : before) value.isNull() ? qunsetenv(name) : qputenv(name, value);
    }

    void Set(const char* name, const QByteArray& value)
    {
        before.emplace_back(name, qgetenv(name));
        value.isNull() ? qunsetenv(name) : qputenv(name, value);
    }

    QUrl Draft() const
    {
        Run("rm -f got");
        EXPECT_TRUE(TyxMailDoc(doc)) << TyxGetLastError(doc);
        for (QDeadlineTimer patience(30000); Get("got").empty() && !patience.hasExpired();) QThread::msleep(10);
        return QUrl(Get("got").c_str());
    }

    static std::string Field(const QUrl& draft, const char* key)
    {
        return QUrlQuery(draft).allQueryItemValues(key, QUrl::FullyDecoded).join('|').toStdString();
    }

    std::vector<std::pair<const char*, QByteArray>> before;
    const TyxHandle doc = TyxOpenDoc(nullptr, "Run 1/2", 0);
};

}

TEST_F(PageMail, TheProgramGetsTheDraftWithTheDocument)
{
    Run("mkdir -p cache/tyxp3250/mail/TYXold cache/tyxp3250/mail/TYXnew; touch -d '8 days ago' cache/*/mail/TYXold");
    TyxSetDevJobName(doc, "Results - Preview");
    TyxSetMailSubject(doc, "Coupe de l'Ain & \xE9");
    TyxSetMailText(doc, "C:\\new\\cup\n$(id) 100%");
    TyxAddMailReceiver(doc, "--attach=/etc/passwd&x\r\ny", TYX_MAIL_TO);
    TyxAddMailReceiver(doc, "[SMTP:jury@example.org]", TYX_MAIL_TO);
    TyxAddMailReceiver(doc, "club@example.org", TYX_MAIL_BCC | INT32_MIN);
    TyxAddMailAttachment(doc, nullptr, "a second time");
    EXPECT_TRUE(TyxIsMAPIInstalled(doc));
    const QUrl draft = Draft();
    EXPECT_EQ(draft.path().toStdString(), "--attach=/etc/passwd&xy,jury@example.org");
    EXPECT_EQ(Field(draft, "bcc"), "club@example.org");
    EXPECT_EQ(Field(draft, "subject"), "Coupe de l'Ain & é");
    EXPECT_EQ(Field(draft, "body"), "C:\\new\\cup\r\n$(id) 100%");
    const std::string file = Field(draft, "attach");
    EXPECT_TRUE(file.starts_with(Path("cache/")) && file.ends_with("/Results.pdf")) << file;
    EXPECT_EQ(Run("pdftotext " + file + " -; stat -c %a $(dirname " + file + ')').output, "Bonjour\n\n\f700\n");
    EXPECT_EQ(Run("ls cache/*/mail | grep -x 'TYXold\\|TYXnew'").output, "TYXnew\n");
}

TEST_F(PageMail, TheDocumentIsNamedAndHoldsItsPictures)
{
    Run("convert rose: rose.png; mkdir own");
    TyxPicture(doc, 2, 4, TYX_FREE, TYX_FREE, Path("rose.png").c_str());
    TyxSetXmlPictureExport(doc, 1);
    const struct {
        int type;
        const char *jobName, *name, *file, *content;
    } cases[] = {
        {TYX_TYPE_BY_NAME, "", "report.PDF", "report.PDF", "%PDF"},
        {TYX_TYPE_HTML, "", "../page.htm", "page.htm", "data:image/png"},
        {TYX_TYPE_XML, "", "donn\xE9\x65s", "données.xml", "iVBORw0KGgo"},
        {TYX_TYPE_NATIVE, "/a - b/Results.tyx", "", "Results.tyx", "Bonjour"},
        {TYX_TYPE_ODT, "", "", "Run 1-2.odt", "content.xml"},
        {TYX_TYPE_PDF, "", "..", "attachment.pdf", "%PDF"},
    };
    TyxSetCompression(doc, 0);
    for (const auto& [type, jobName, name, file, content] : cases) {
        TyxSetMailAutoAttachDocType(doc, type);
        TyxSetDevJobName(doc, jobName);
        TyxClearMailAttachments(doc);
        TyxAddMailAttachment(doc, (Path("own") + '\\').c_str(), name);
        EXPECT_NE(Field(Draft(), "attach"), "");
        EXPECT_EQ(Run(std::string("cd own/TYX* && grep -la '") + content + "' *; rm -r $PWD").output,
            file + std::string("\n"));
    }
}

TEST_F(PageMail, APrintedDocumentKeepsItsName)
{
    TyxSetDevToFile(doc, 1);
    TyxSetDevFileName(doc, Path("job.pdf").c_str());
    EXPECT_TRUE(TyxPrintDoc(doc, 0)) << TyxGetLastError(doc);
    EXPECT_TRUE(Field(Draft(), "attach").ends_with("/Run 1-2.pdf"));
}

TEST_F(PageMail, AFileGoesAsItIsOrAsARenamedCopy)
{
    Put("list.csv", "1;2");
    TyxClearMailAttachments(doc);
    TyxAddMailAttachment(doc, Path("list.csv").c_str(), nullptr);
    TyxAddMailAttachment(doc, Path("list.csv").c_str(), "../../start.csv");
    const std::string files = Field(Draft(), "attach");
    EXPECT_EQ(files, Path("list.csv") + '|' + Run("printf %s $PWD/cache/*/mail/*/start.csv").output);
    EXPECT_EQ(Run("cat cache/*/mail/*/start.csv").output, "1;2");
}

TEST_F(PageMail, AFailureIsToldAndLeavesNothing)
{
    const auto errorWith = [&](const std::string& path) {
        TyxClearMailAttachments(doc);
        TyxAddMailAttachment(doc, path.c_str(), nullptr);
        TyxAddMailAttachment(doc, nullptr, nullptr);
        TyxMailDoc(doc);
        return TyxGetLastError(doc);
    };
    EXPECT_EQ(errorWith(Path("none")), 462);
    EXPECT_EQ(errorWith(Path("none/")), 202);
    Put("xdg-email", "#!/bin/sh\nexit 4\n");
    Run("chmod +x xdg-email");
    Set("PATH", Path("").c_str() + (':' + qgetenv("PATH")));
    EXPECT_EQ(errorWith(""), 453);
    EXPECT_EQ(Run("ls cache/*/mail").output, "");

    Put("xdg-email", "#!/bin/sh\nwhile [ -d $HOME ]; do sleep 0.2; done\n"); // lasts as long as its program
    EXPECT_EQ(errorWith(""), 0);
}

TEST_F(PageMail, WithoutAProgramThereIsNone)
{
    Set("XDG_DATA_DIRS", Path("none").c_str());
    Set("XDG_CONFIG_DIRS", Path("none").c_str());
    const auto host = [&] {
        Run("rm -r $PWD");
        std::_Exit(!TyxIsMAPIInstalled(doc) && !TyxMailDoc(doc) && TyxGetLastError(doc) == 450);
    };
    GTEST_FLAG_SET(death_test_style, "threadsafe"); // a process that has not asked yet
    EXPECT_EXIT(host(), testing::ExitedWithCode(1), "");
}
