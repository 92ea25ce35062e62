"""A new player's first session, played by a client that shares no code with the server.

Usage: first_session.py DEPLOYMENT_FILE
"""
import base64
import gzip
import hashlib
import hmac
import json
import secrets
import sys
import urllib.request


def signing_key(secret, constant):
    mixed = bytes(s ^ constant[i] if i < len(constant) else 0 for i, s in enumerate(secret))
    return mixed.hex().encode()


def sign(key, message):
    return hmac.new(key, message, hashlib.sha1).hexdigest()


class Client:
    def __init__(self, deployment):
        self.url = deployment["server_url"]
        self.app_key = deployment["app_key"]
        self.key = signing_key(bytes.fromhex(deployment["app_secret"]), bytes.fromhex(deployment["client_constant"]))
        self.session = None

    def send(self, path, body, nonce, hash):
        headers = {"content-type": "application/json", "nonce": nonce, "rhash": hash}
        with urllib.request.urlopen(urllib.request.Request(self.url + path, body, headers)) as reply:
            assert reply.headers["content-type"] == "application/json"
            return json.load(reply)

    def request(self, arguments):
        nonce = secrets.token_hex(32)
        message = dict(arguments, **({"session_id": self.session} if self.session else {}))
        message.update(app_version="1.0.0", nonce=nonce)
        message = json.dumps(message, separators=(",", ":"), ensure_ascii=False).encode()
        hash = sign(self.key, message)
        body = b'{"msg":%s,"key":"%s","hash":"%s"}' % (message, self.app_key.encode(), hash.encode())
        return body, nonce, hash

    def post(self, path, **arguments):
        return self.send(path, *self.request(arguments))


def refuses(reply):
    return reply["error"]["code"] == 1000 and isinstance(reply["error"]["message"], str)


def check_signature():
    key = signing_key(bytes(range(20)), bytes([0x5A] * 16))
    assert key == b"5a5b58595e5f5c5d525350515657545500000000"
    message = b'{"alias":"Ana","session_id":"s1","app_version":"1.0","nonce":"ab"}'
    assert sign(key, message) == "f6319f7e04599d33137c22c66e4c53a48accd638"
    assert sign(key, b"") == "0c791765a286a019cfac5b816177138348bd4e40"


def play(client):
    assert client.post("/handshake") == {"address": ""}
    assert client.post("/time")["utc"] > 1.7e9

    user = client.post("/user/login/create", login={"type": "guid"})["user"]
    assert 1000 <= user["id"] < 2**31
    token = next(service["token"] for service in user["services"] if "primary" in service)
    login = client.post("/user/login/login", login={"platform": "android", "type": "guid", "token": token})["login"]
    assert login["user"] == user
    client.session = login["session_id"]

    assert client.post("/user/alias", alias="Zoë ⚽") == {"alias": "Zoë ⚽"}
    assert client.post("/device/set", device_id_type="odin1_id", device_identifier="d1", device="Phone") == {}

    resources = {r["resource_name"]: r for r in client.post("/remote_app_config/v2/get", platform="android")["resources"]}
    balancing = resources["balancing_data"]["key_values"]
    tables, settings = (json.loads(gzip.decompress(base64.b64decode(balancing[key]))) for key in ("data", "settings"))
    assert tables["Chests"] and "Settings" not in tables and settings[0]["ab_versions"]
    assert json.loads(resources["Season"]["key_values"]["Easter"])["start"]

    assert client.post("/user/state/load", state="") == {"state": {}}
    version = client.post("/user/state/update", state={"version": "", "data": {"coins": 1.5}})["state"]["version"]
    assert client.post("/user/state/load", state="")["state"] == {"version": version, "data": {"coins": 1.5}}

    assert client.post("/consent/v1/check", platform="android")["status"] == "needed"
    assert client.post("/inbox/v1.2/get", platform="android")["app"]


def cheat(client):
    body, nonce, hash = client.request({"alias": "Ana"})
    assert refuses(client.send("/user/alias", body.replace(b"Ana", b"Bob"), nonce, hash))
    assert client.send("/user/alias", body, nonce, hash) == {"alias": "Ana"}
    assert refuses(client.send("/user/alias", body, nonce, hash))
    assert refuses(client.send("/user/alias", b"{}", nonce, sign(client.key, b"")))


check_signature()
with open(sys.argv[1], encoding="utf-8") as file:
    player = Client(json.load(file))
play(player)
cheat(player)
