// An announcement board of another make:  node server.js CERTIFICATE KEY
const fs = require('fs');
const https = require('https');
const [, , cert, key] = process.argv;

const web = https.createServer({cert: fs.readFileSync(cert), key: fs.readFileSync(key)});
const board = new (require('socket.io').Server)(web, {pingInterval: 200, pingTimeout: 1000});
board.on('connection', (player) => {
    player.on('login', (who) => player.emit('msg', [2, `hello ${who.uid}`]));
    // still there after a few pings?
    setTimeout(() => player.emit('msg', [2, 'still there']), 1000);
    player.on('disconnect', (reason) => {
        console.log(reason);
        process.exit();
    });
});
web.listen(0, 'localhost', () => console.log(web.address().port));
