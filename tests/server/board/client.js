// A listener of another make:  node client.js ADDRESS CERTIFICATE UID TOKEN
const fs = require('fs');
const [, , address, certificate, uid, token] = process.argv;

const board = require('socket.io-client').io(address, {ca: fs.readFileSync(certificate), transports: ['websocket']});
board.on('connect', () => {
    board.emit('login', {uid, token});
    console.log('connected');
});
board.on('connect_error', (error) => console.log(error.message));
board.on('msg', (message) => {
    console.log(JSON.stringify(message));
    board.close();
});
