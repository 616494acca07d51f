#include "terminal/windows/MainDialog.h"
#include "terminal/windows/AboutDialog.h"
#include "terminal/windows/Appearance.h"
#include "terminal/windows/LogOutput.h"
#include "terminal/windows/SettingsDialog.h"

using namespace std::chrono_literals;

namespace {

class FilterWindow : public QLabel {
public:
    FilterWindow(std::function<void()> onClick, QWidget* parent) : QLabel(parent), onClick(std::move(onClick)) {}

private:
    void mousePressEvent(QMouseEvent* event) override { event->setAccepted(event->button() == Qt::LeftButton); }
    void mouseReleaseEvent(QMouseEvent* event) override
    {
        if (event->button() == Qt::LeftButton) onClick();
    }

    const std::function<void()> onClick;
};

}

MainDialog::MainDialog(const QString& programFolder, const QString& userFolder, const QString& makerAddress)
    : QDialog(nullptr, Qt::Window), terminal(programFolder, userFolder, *this)
{
    const QString& caption = terminal.options.caption;
    setWindowTitle(caption.isEmpty() ? productTitle : caption + " - " + productTitle);
    AddPrivateFont(programFolder);
    Build();
    ConnectButtons(makerAddress);
    ConnectTerminal();
    ApplyOptions();
    RestorePlacement();
    terminal.Start();
    input.setFocus();
    pollTimer.start(Terminal::pollInterval);
}

void MainDialog::Build()
{
    auto* column = new QVBoxLayout(this);
    column->setContentsMargins(8, 8, 8, 8);
    const auto addLayout = [column]<class Layout>(Layout* layout) {
        column->addLayout(layout);
        return layout;
    };

    auto* top = addLayout(new QHBoxLayout);
    connection.setCheckable(true);
    connection.setMinimumWidth(fontMetrics().horizontalAdvance("COM21+22 230400 bps, 8N1, no handshake") + 32);
    for (QPushButton* button : {&connection, &settings, &clear, &about, &quit}) {
        button->setAutoDefault(false);
        if (button != &connection) button->setFixedWidth(settings.sizeHint().width());
        top->addWidget(button);
    }
    filterWindows = addLayout(new QVBoxLayout);
    filterWindows->setSpacing(0);
    column->addWidget(&log, 1);

    auto* bottom = addLayout(new QHBoxLayout);
    input.setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Minimum);
    bottom->addWidget(&input);
    bottom->addWidget(&send);
    send.setIcon(SendIcon());
    send.setAccessibleName("Send");
    send.setToolTip("Send");
    send.setDefault(true);
    send.setFocusPolicy(Qt::NoFocus);
}

void MainDialog::ConnectButtons(const QString& makerAddress)
{
    const auto onClick = [this](QPushButton& button, auto action) {
        connect(&button, &QPushButton::clicked, this, [this, action] {
            action();
            input.setFocus();
        });
    };
    onClick(connection, [this] { connection.isChecked() ? terminal.Connect() : terminal.Disconnect(); });
    onClick(settings, [this] { EditSettings(); });
    onClick(clear, [this] { terminal.ClearLog(); });
    onClick(about, [this, makerAddress] { AboutDialog(makerAddress, this).exec(); });
    onClick(quit, [this] { close(); });
    onClick(send, [this] { terminal.SendLine(input.Take()); });
    log.setContextMenuPolicy(Qt::CustomContextMenu);
    connect(&log, &QWidget::customContextMenuRequested, this, &MainDialog::ShowLogMenu);
}

void MainDialog::ConnectTerminal()
{
    connect(&pollTimer, &QTimer::timeout, this, &MainDialog::Poll);
    connect(&terminal, &Terminal::StateChanged, this, &MainDialog::ShowState);
    connect(&terminal, &Terminal::LogCleared, &log, &LogPane::Clear);
    connect(&terminal, &Terminal::Logged, &log, &LogPane::Append);
    // Later, so that polling goes on while the box is open.
    const auto warn = [this] { QMessageBox::warning(this, productName, "Forwarding port could not be opened"); };
    connect(&terminal.ports, &Ports::ForwardingFailed, this, warn, Qt::QueuedConnection);
}

void MainDialog::ApplyOptions()
{
    const Options& options = terminal.options;
    log.setFont(LogFont(options.fontType));
    log.setLineWrapMode(options.wordWrap ? LogPane::WidgetWidth : LogPane::NoWrap);
    input.setFont(log.font());
    input.history = options.immediateMode ? nullptr : &terminal.history;

    if (options.topmost == windowFlags().testFlag(Qt::WindowStaysOnTopHint)) return;
    const bool wasVisible = isVisible();
    const QRect place = geometry();
    setWindowFlag(Qt::WindowStaysOnTopHint, options.topmost); // which hides the window
    if (!wasVisible) return;
    setGeometry(place);
    show();
}

void MainDialog::ShowState()
{
    const bool isOpen = terminal.ports.IsOpen(), hasOpened = isOpen && !input.isEnabled();
    connection.setText(terminal.StatusText());
    connection.setChecked(isOpen || terminal.IsWaiting());
    if (!isOpen && input.hasFocus()) log.setFocus(); // on a button, the next blank that is typed would press it
    input.setEnabled(isOpen);
    send.setEnabled(isOpen);
    if (hasOpened) input.setFocus();
}

// ---- Commands

void MainDialog::Poll()
{
    terminal.Poll();
    if (terminal.options.immediateMode && !input.text().isEmpty()) terminal.SendTyped(input.Take());
}

void MainDialog::EditSettings()
{
    terminal.StopWaiting();
    if (SettingsDialog(terminal, this).exec() == Accepted) ApplyOptions();
}

void MainDialog::ShowLogMenu(const QPoint& at)
{
    QMenu menu(this);
    menu.addAction("&Copy", this, [this] { log.Copy(); });
    menu.addAction("&Save...", this, [this] { SaveLog(log, terminal.file); });
    menu.addAction("&Select all", &log, &LogPane::SelectAll);
    menu.addSeparator();
    menu.addAction("&Find...", &finder, &QWidget::show)->setEnabled(!finder.isVisible());
    menu.addSeparator();
    menu.addAction("&Print...", this, [this] { PrintLog(log); });
    menu.exec(log.viewport()->mapToGlobal(at));
}

QObject* MainDialog::CreateFilterWindow(const QString& filter, int height)
{
    auto* window = new FilterWindow([this, filter] { terminal.filters.Configure(filter); }, this);
    window->setFixedHeight(height);
    window->setAccessibleName(filter);
    filterWindows->addWidget(window);
    return window;
}

void MainDialog::reject()
{
    if (terminal.options.closeOnCancel) close();
}

// QDialog would take this for Cancel.
void MainDialog::closeEvent(QCloseEvent* event)
{
    if (placementTimer.isActive()) SavePlacement();
    event->accept();
}

// ---- Where the window stands

void MainDialog::RestorePlacement()
{
    placementTimer.setSingleShot(true);
    connect(&placementTimer, &QTimer::timeout, this, &MainDialog::SavePlacement);

    QRect place(0, 0, 720, 450);
    place.moveCenter(screen()->availableGeometry().center());
    QString stored = terminal.file.Text("Options", "Window");
    qint16 x, y, width, height;
    if ((QTextStream(&stored) >> x >> y >> width >> height).status() == QTextStream::Ok) place = {x, y, width, height};

    const QScreen* shown = QGuiApplication::screenAt(place.center());
    const QRect room = (shown ? shown : screen())->availableGeometry();
    resize(place.size().expandedTo(minimumSizeHint()).boundedTo(room.size()));
    move(std::max(std::min(place.x(), room.right() + 1 - size().width()), room.left()),
        std::max(std::min(place.y(), room.bottom() + 1 - size().height()), room.top()));
}

// Nothing tells when the user lets go of the frame.
void MainDialog::OnPlaced()
{
    if (isVisible()) placementTimer.start(500ms);
}

void MainDialog::SavePlacement()
{
    placementTimer.stop();
    if (isMaximized() || isMinimized()) return;
    terminal.file.Write("Options", {{"Window", QString("%1 %2 %3 %4").arg(x()).arg(y()).arg(width()).arg(height())}});
}
