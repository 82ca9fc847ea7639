// The clock and the date. They wake once a second, and between two seconds nothing runs.

var DAYS = ["Sunday", "Monday", "Tuesday", "Wednesday", "Thursday", "Friday", "Saturday"];
var MONTHS = ["January", "February", "March", "April", "May", "June", "July", "August",
              "September", "October", "November", "December"];

var timeLabel = addLabel(this, {x: 222, y: 56, width: 240, size: 68});
var dayLabel = addLabel(this, {x: 226, y: 138, width: 236, size: 22, color: 0xFFC78F});
var dateLabel = addLabel(this, {x: 226, y: 168, width: 236, size: 18, color: 0xD9D4F5});

var shownMinute;

function twoDigits(number) {
    return number < 10 ? "0" + number : String(number);
}

function showMinute(now) {
    clock.minutes._rotation = now.getMinutes() * 6;
    clock.hours._rotation = now.getHours() % 12 * 30 + now.getMinutes() / 2;
    timeLabel.text = twoDigits(now.getHours()) + ":" + twoDigits(now.getMinutes());
    dayLabel.text = DAYS[now.getDay()];
    dateLabel.text = now.getDate() + " " + MONTHS[now.getMonth()] + " " + now.getFullYear();
}

function showTime() {
    var now = new Date();
    clock.seconds._rotation = now.getSeconds() * 6;

    var minute = Math.floor(now.getTime() / 60000);
    if (minute != shownMinute) showMinute(now);
    shownMinute = minute;

    // A steady interval would drift, and now and then leave out a second.
    setTimeout(showTime, 1000 - now.getMilliseconds());
}

showTime();
