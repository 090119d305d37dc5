/*
 * Runs a small game for one client at a time on a thread of its own. The thread accepts a
 * connection, sends the greeting, then reads frame after frame: each is deciphered, recorded and
 * handed to the answer kept for its id, which replies through Send. The state that this thread
 * shares with callers lies behind mutex_, which is not held while an answer runs. Frames from the
 * client are enciphered after their length; those to the client go out plain.
 */
#include "world/game_server.h"

#include <sys/socket.h>
#include <unistd.h>

#include <numeric>
#include <stdexcept>

#include "host/app/log.h"
#include "host/threads.h"
#include "protocol/msg/login.h"
#include "protocol/msg/player.h"
#include "protocol/msg/stage.h"

namespace velmora {

namespace {

constexpr std::string_view key = "the key of the loopback server";

// Highest byte first: 0, 0, 1, 2 gives 1 * 256 + 2 = 258.
uint32_t ReadNumber(const uint8_t* at) {
  uint32_t number = 0;
  for (int i = 0; i < 4; ++i) number = number * 256 + at[i];
  return number;
}

void AddNumber(Bytes& bytes, size_t number) {
  for (const int shift : {24, 16, 8, 0}) bytes.push_back(static_cast<uint8_t>(number >> shift));
}

// The length counts itself and the id, four bytes each: a body of 3 bytes gives 11, an empty one
// 8, the least that Listen accepts.
Bytes Frame(int id, std::span<const uint8_t> body) {
  Bytes frame;
  AddNumber(frame, body.size() + 8);
  AddNumber(frame, static_cast<uint32_t>(id));
  frame.insert(frame.end(), body.begin(), body.end());
  return frame;
}

/// The keystream of RC4, byte by byte, written down from its definition.
class Keystream {
 public:
  // Shuffles the numbers 0 to 255 by swaps that the key steers, repeating the key as needed. As
  // entries are only swapped, each value stays in the table exactly once.
  Keystream() {
    std::iota(std::begin(state_), std::end(state_), 0);
    for (unsigned n = 0, m = 0; n < 256; ++n) {
      m = (m + state_[n] + static_cast<unsigned char>(key[n % key.size()])) % 256;
      std::swap(state_[n], state_[m]);
    }
  }
  // Each call moves the state on, so exactly one byte must be drawn for each enciphered byte, in
  // order; skipping one would garble all that follows.
  uint8_t Next() {
    a_ = (a_ + 1) % 256;
    b_ = (b_ + state_[a_]) % 256;
    std::swap(state_[a_], state_[b_]);
    return static_cast<uint8_t>(state_[(state_[a_] + state_[b_]) % 256]);
  }

 private:
  unsigned state_[256], a_ = 0, b_ = 0;
};

// The world: its stages are rows of the table ConfScene.
enum Stage {
  village = 1,
  meadow = 2,
};

/// Who stands there besides the player; of 100 health.
constexpr struct {
  Stage stage;
  int64_t id;
  const char* name;
  float x, z;
  int64_t health;
} people[] = {
    {village, 20001, "Torben", 9, 37, 80},
    {village, 20002, "Mirela", 15, 37, 55},
    {meadow, 20003, "Oswin", 28, 10, 90},
};

msg::DVector2 Place(float x, float z) {
  msg::DVector2 place;
  place.x = x;
  place.y = z;
  return place;
}

/// Where an area leads that has this parameter, and where one arrives.
constexpr struct {
  Stage from;
  std::string_view area;
  Stage to;
  float x, z;
} ways[] = {
    {village, "meadow", meadow, 20, 8},
    {meadow, "village", village, 13, 48},
};

/// False when the connection has ended.
bool Read(int client, std::span<uint8_t> into) {
  // MSG_WAITALL makes recv wait until the span is full, so a smaller count means an end or an
  // error.
  return into.empty() || recv(client, into.data(), into.size(), MSG_WAITALL) == static_cast<ssize_t>(into.size());
}

}  // namespace

GameServer::GameServer() {
  // Comes before the thread starts, or the first client could find neither greeting nor answers.
  Play();
  serving_ = host::Thread("game server", [this](const std::stop_token& stop) {
    for (int client; (client = listener_.Accept()) >= 0;) Serve(client, stop);
  });
}

GameServer::~GameServer() {
  // Makes Accept return -1, which ends the loop. Then serving_ is destroyed before the other
  // members: it requests the stop that breaks off a connection still being served, and joins the
  // thread.
  listener_.Shut();
}

void GameServer::Play() {
  Greet(Greeting());
  struct Player {
    std::string account;
    int64_t id = 10001;
    std::string name = "Aila";
    Stage stage = village;
    msg::DVector2 pos = Place(12, 34);
    bool changesStage = false;  // until he enters the next one, what he says of his place belongs to the last
  };
  // Shared by the answers below and bound to no connection, so a client that comes back finds its
  // stage and place; another call of Play starts a new player. Only answers touch it, and they run
  // on the serving thread, so it needs no lock.
  const auto player = std::make_shared<Player>();

  On<msg::CSPing>([this](const auto&) { Send(msg::SCPing()); });
  On<msg::CSLogin>([this, player](const msg::CSLogin& login) {
    player->account = login.account.value_or("");
    Send(msg::SCLoginResult());
  });
  On<msg::CSQueryCharacters>([this, player](const auto&) {
    msg::SCQueryCharactersResult result;
    msg::DCharacter& character = result.characters.emplace_back();
    character.id = player->id;
    character.name = player->name;
    character.profession = 1;
    character.level = 20;
    Send(result);
  });
  On<msg::CSCharacterLogin>([this, player](const msg::CSCharacterLogin& login) {
    msg::SCCharacterLoginResult result;
    result.resultCode = login.humanId == player->id ? 0 : -1;
    Send(result);
  });
  On<msg::CSInitData>([this, player](const auto&) {
    msg::SCInitData data;
    msg::DHuman human;
    human.id = player->id;
    human.name = player->name;
    human.level = 20;
    data.human = human;
    msg::DInitDataStage stage;
    stage.id = stage.sn = player->stage;
    stage.posNow = player->pos;
    data.stage = stage;
    Send(data);
  });
  On<msg::CSStageEnter>([this, player](const auto&) {
    player->changesStage = false;
    msg::SCStageEnterResult result;
    const auto add = [&result](int64_t id, const std::string& name, const msg::DVector2& place, int64_t health) {
      msg::DStageHuman human;
      human.hpCur = health;
      human.hpMax = 100;
      msg::DStageObject& seen = result.obj.emplace_back();
      seen.objId = id;
      seen.name = name;
      seen.pos = place;
      seen.human = human;
    };
    add(player->id, player->name, player->pos, 100);
    for (const auto& one : people) {
      if (one.stage == player->stage) add(one.id, one.name, Place(one.x, one.z), one.health);
    }
    Send(result);
  });
  On<msg::CSStageSwitch>([this, player](const msg::CSStageSwitch& wish) {
    for (const auto& way : ways) {
      // In the village the key "meadow" leads to stage 2 at (20, 8). On the meadow the same key
      // fits no row and ends in the warning below, without an answer.
      if (way.from != player->stage || way.area != wish.areaSwitchKey) continue;
      player->changesStage = true;
      player->stage = way.to;
      player->pos = Place(way.x, way.z);
      msg::SCStageSwitch answer;
      answer.stageId = answer.stageSn = player->stage;
      answer.pos = player->pos;
      return Send(answer);
    }
    host::LogWarning("game_server.cpp: no way \"{0}\" leads out of stage {1}", wish.areaSwitchKey, +player->stage);
  });
  On<msg::CSStageMove>([this, player](const msg::CSStageMove& move) {
    // A late move from the old stage would overwrite the place of arrival, which the switch has
    // already set.
    if (player->changesStage) return;
    if (!move.posEnd.empty()) player->pos = move.posEnd.back();
    msg::SCStageMove seen;
    seen.objId = player->id;
    seen.posBegin = move.posBegin;
    seen.posEnd = move.posEnd;
    Send(seen);
  });
  On<msg::CSStageMoveStop>([player](const msg::CSStageMoveStop& stop) {
    if (stop.posEnd && !player->changesStage) player->pos = *stop.posEnd;
  });
  On<msg::CSAccountReconnect>([this, player](const msg::CSAccountReconnect& request) {
    msg::SCAccountReconnectResult result;
    // 1 is a match here and 0 is none, unlike the character login above, where 0 is the match.
    result.resultCode = request.name == player->account && request.roleId == player->id;  // the client counts the bytes
    Send(result);
  });
}

void GameServer::Serve(int client, const std::stop_token& stop) {
  {
    // Wakes a recv or send that blocks on this client. It takes no lock, as Write may hold mutex_
    // while it blocks. The inner block ends its life before the close, so it cannot hit a
    // descriptor number that was given out again.
    const std::stop_callback end(stop, [client] { shutdown(client, SHUT_RDWR); });
    bool isWelcome = false;
    {
      std::lock_guard lock(mutex_);
      ++connections_;
      isWelcome = !isMaintained_;
      if (isWelcome) {
        // Done under one lock with the greeting, so that no Send from another thread gets in ahead
        // of it.
        client_ = client;
        Write(greeting_);
      }
    }
    if (isWelcome) Listen(client, stop);
  }
  std::lock_guard lock(mutex_);
  client_ = -1;
  close(client);
}

void GameServer::Listen(int client, const std::stop_token& stop) {
  // One for each connection, running on over all its frames: a client that reconnects must start
  // its cipher anew.
  Keystream keystream;
  while (true) {
    {
      std::unique_lock lock(mutex_);
      // A requested stop ends the wait too, even in a stall; the Read below then fails on the shut
      // connection.
      changed_.wait(lock, stop, [this] { return !stalls_; });
    }
    uint8_t size[4];
    if (!Read(client, size)) return;
    const uint32_t length = ReadNumber(size);
    if (length < 8 || length > 65536) throw std::runtime_error("A frame of " + std::to_string(length) + " bytes came");
    Bytes rest(length - 4);
    if (!Read(client, rest)) return;
    for (uint8_t& byte : rest) byte ^= keystream.Next();

    const int id = static_cast<int>(ReadNumber(rest.data()));
    const auto body = std::span(rest).subspan(4);
    Answer answer;
    {
      std::lock_guard lock(mutex_);
      received_.emplace_back(id, Bytes(body.begin(), body.end()));
      // Copied, because the answer must run after the lock is released: it may call Send, which
      // takes mutex_ again. The copy also survives when On replaces the entry meanwhile. A message
      // without an answer is only recorded.
      if (const auto known = answers_.find(id); known != answers_.end()) answer = known->second;
    }
    if (answer) answer(body);
  }
}

void GameServer::On(int id, Answer answer) {
  std::lock_guard lock(mutex_);
  answers_[id] = std::move(answer);
}

void GameServer::Send(const MsgUtils::msg_base& message) {
  Send(message._msgid(), MsgUtils::Encode(message));
}

void GameServer::Send(int id, std::span<const uint8_t> body) {
  SendBytes(Frame(id, body));
}

void GameServer::SendBytes(std::span<const uint8_t> bytes) {
  std::lock_guard lock(mutex_);
  Write(bytes);
}

void GameServer::Write(std::span<const uint8_t> bytes) {
  // One send may take only a part, so the rest is tried again. The caller's lock keeps frames of
  // two threads from mixing.
  while (client_ >= 0 && !bytes.empty()) {
    const ssize_t count = send(client_, bytes.data(), bytes.size(), MSG_NOSIGNAL);
    if (count < 0) return;
    bytes = bytes.subspan(static_cast<size_t>(count));
  }
}

void GameServer::Kick(const std::string& reason) {
  msg::SCHumanKick kick;
  kick.reason = reason;
  Send(kick);
}

void GameServer::Greet(Bytes first) {
  std::lock_guard lock(mutex_);
  greeting_ = std::move(first);
}

Bytes GameServer::Greeting() {
  Bytes first = KeyFrame();
  const Bytes handshake = Frame(msg::SCHandShake()._msgid(), {});
  first.insert(first.end(), handshake.begin(), handshake.end());
  return first;
}

Bytes GameServer::KeyFrame() {
  Bytes frame;
  // This frame has no id: its length counts only itself and the key, 30 + 4 = 34.
  AddNumber(frame, key.size() + 4);
  frame.insert(frame.end(), key.begin(), key.end());
  return frame;
}

void GameServer::Maintain(bool on) {
  std::lock_guard lock(mutex_);
  // Serve looks at this once, when a connection comes; a client already being served stays.
  isMaintained_ = on;
}

void GameServer::Stall(bool stall) {
  std::lock_guard lock(mutex_);
  stalls_ = stall;
  changed_.notify_all();
}

void GameServer::HangUp() {
  std::lock_guard lock(mutex_);
  // Closes only the sending side, so the client still gets what was sent, then an end. The thread
  // reads on until the client closes too, which is why a stall is lifted here.
  if (client_ >= 0) shutdown(client_, SHUT_WR);
  stalls_ = false;
  changed_.notify_all();
}

void GameServer::Reset() {
  std::lock_guard lock(mutex_);
  // Lingering for zero seconds makes the later close drop unsent data and send a reset in place of
  // an orderly end.
  const linger now{1, 0};
  setsockopt(client_, SOL_SOCKET, SO_LINGER, &now, sizeof(now));
  shutdown(client_, SHUT_RD);  // the serving thread sees an end and closes
  stalls_ = false;
  changed_.notify_all();
}

int GameServer::Connections() const {
  std::lock_guard lock(mutex_);
  return connections_;
}

std::vector<int> GameServer::Received() const {
  std::lock_guard lock(mutex_);
  std::vector<int> ids;
  for (const auto& [id, body] : received_) ids.push_back(id);
  return ids;
}

std::optional<Bytes> GameServer::LastBody(int id) const {
  std::lock_guard lock(mutex_);
  const auto last = std::find_if(received_.rbegin(), received_.rend(), [id](const auto& m) { return m.first == id; });
  return last == received_.rend() ? std::nullopt : std::optional(last->second);
}

}  // namespace velmora
