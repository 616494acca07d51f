#pragma once
#include "competition/windows/CourseGestion.h"
#include "data/OrpaDoc.h"
#include "Fixture.h"
#include "User.h"
#include <gtest/gtest.h>
#include <QtTest/QTest>

/// The list of competitions on a new database.
struct View : Database {
    using Database::Database;
    std::optional<COrpaDoc> document;
    std::optional<CCourseGestion> view;
    CGridCtrlTable* grid = nullptr;

    void Open()
    {
        view.reset();
        document.emplace(base);
        view.emplace(*document);
        view->resize(1200, 700);
        view->show();
        EXPECT_TRUE(QTest::qWaitForWindowActive(&*view));
        grid = dynamic_cast<CGridCtrlTable*>(Control(*view, "Compétitions"));
        grid->setFocus();
    }
    void Click(int row, Qt::KeyboardModifiers keys = {})
    {
        QTest::mouseClick(grid->viewport(), Qt::LeftButton, keys, grid->CellRect({row + 1, 1}).center());
    }
    QString Listed() const
    {
        QStringList ids;
        for (int row = 0; row < grid->GetTable()->GetNbRows(); ++row) ids << grid->GetTable()->GetCell(row, "Id");
        return ids.join(' ');
    }
    void Choose(const QString& branch, const QString& leaf = {})
    {
        auto* tree = qobject_cast<QTreeWidget*>(Control(*view, "Activités"));
        QTreeWidgetItem* item = tree->findItems(branch, Qt::MatchExactly).value(0);
        for (int i = 0; item && !leaf.isEmpty() && i < item->childCount(); ++i)
            if (item->child(i)->text(0) == leaf) {
                item = item->child(i);
                break;
            }
        tree->setCurrentItem(item);
    }
};
