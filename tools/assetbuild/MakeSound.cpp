// make-sound RECIPE OUTPUT.wav: each line of the recipe adds a layer. Times in seconds, frequencies in hertz
// or as notes (C5, F#4, Bb3).
//   tone START FROM TO DECAY GAIN        a gliding tone
//   mode START DECAY GAIN FREQUENCY...   a struck body
//   bell, wood START NOTE DECAY GAIN     struck metal or wood at that pitch
//   noise START LENGTH LOW HIGH GAIN     a burst within a band
//   rumble START LENGTH LOW HIGH GAIN    noise that swells and fades
//   repeat COUNT SPREAD JITTER           scatters everything above: over that time, at changing pitch
//   room SECONDS GAIN                    the echo of a hall on everything above
//   loop LENGTH                          repeats without a seam
//   volume 0..1
#include "tools/assetbuild/Program.h"
#include "tools/assetbuild/Sound.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <random>
#include <sstream>
#include <stdexcept>

namespace {

constexpr double kTurn = 2 * 3.14159265358979;
constexpr double kRate = Sound::kRate;

// A note such as "F#4": its letter, perhaps # or b, and its octave.
double HertzOf(const std::string& note) {
    constexpr int kHalfTones[] = {9, 11, 0, 2, 4, 5, 7}; // of A to G above the octave's C
    constexpr int kA = 9;
    int halfTone = kHalfTones[note[0] - 'A'];
    if (note[1] == '#') halfTone++;
    if (note[1] == 'b') halfTone--;
    return 440 * std::pow(2, (note.back() - '4') + (halfTone - kA) / 12.0);
}

struct Pitch {
    double hertz = 0;
};

std::istream& operator>>(std::istream& in, Pitch& pitch) {
    std::string word;
    in >> word;
    if (!word.empty() && word[0] >= 'A' && word[0] <= 'G') {
        pitch.hertz = HertzOf(word);
        return in;
    }
    std::istringstream number(word);
    if (!(number >> pitch.hertz)) in.setstate(std::ios::failbit);
    return in;
}

// The tones of a struck body, each by what it has of the note's pitch, decay and gain.
struct Partial {
    double hertz, decay, gain;
};
const std::map<std::string, std::vector<Partial>> kStruck = {
    {"bell", {{1, 1, 1}, {2.002, 0.6, 0.35}, {2.76, 0.35, 0.3}, {5.4, 0.15, 0.2}}},
    {"wood", {{1, 1, 1}, {3.93, 0.3, 0.4}, {9.5, 0.1, 0.2}}}};

// Mixes the layers as their lines are read.
class Mixer {
public:
    explicit Mixer(unsigned seed) : random(seed) {}

    void ReadLine(const std::string& line) {
        std::istringstream words(line);
        std::string kind;
        if (!(words >> kind) || kind[0] == '#') return;
        double start = 0, length = 0, decay = 0, gain = 0;
        Pitch pitch;
        if (kind == "tone") {
            Pitch end;
            if (words >> start >> pitch >> end >> decay >> gain)
                AddGlide(start, pitch.hertz, end.hertz, decay, gain);
        } else if (kind == "mode") {
            words >> start >> decay >> gain;
            int partials = 0;
            while (words >> pitch) { // each is shorter and softer than the one before
                partials++;
                AddTone(start, pitch.hertz, decay / std::sqrt(partials), gain / partials);
            }
            if (partials > 0) words.clear(); // the last one read was the line's end
        } else if (kStruck.contains(kind)) {
            if (words >> start >> pitch >> decay >> gain)
                for (const Partial& part : kStruck.at(kind))
                    AddTone(start, pitch.hertz * part.hertz, decay * part.decay, gain * part.gain);
        } else if (kind == "noise" || kind == "rumble") {
            double low = 0, high = 0;
            if (words >> start >> length >> low >> high >> gain)
                AddNoise(kind == "rumble", start, length, low, high, gain);
        } else if (kind == "repeat") {
            int count = 0;
            double spread = 0, jitter = 0;
            if (words >> count >> spread >> jitter) Scatter(count, spread, jitter);
        } else if (kind == "room") {
            if (words >> length >> gain) AddEcho(length, gain);
        } else if (kind == "loop") {
            words >> loop;
        } else if (kind == "volume") {
            words >> volume;
        } else {
            throw std::runtime_error("what is " + kind);
        }
        if (!words) throw std::runtime_error("not enough in: " + line);
    }

    Sound Result() {
        Sound sound;
        sound.values.assign(mix.begin(), mix.end());
        if (loop > 0) sound.FoldAfter(loop);
        sound.Level(float(volume));
        if (loop == 0) sound.TrimEnd();
        return sound;
    }

private:
    double Chance() { return random() / 4294967296.0; } // 0 to 1
    double& At(double time) {                           // the mix grows as far as it is asked for
        auto index = std::size_t(time * kRate);
        if (index >= mix.size()) mix.resize(index + 1);
        return mix[index];
    }
    void AddGlide(double start, double from, double to, double decay, double gain) {
        double phase = 0;
        for (double t = 0; t < decay * 6; t += 1 / kRate) {
            phase += kTurn * (from + (to - from) * (1 - std::exp(-t / decay))) / kRate;
            At(start + t) += gain * std::sin(phase) * std::exp(-t / decay) * std::min(1., t * 800);
        }
    }
    void AddTone(double start, double hertz, double decay, double gain) {
        for (double t = 0; t < decay * 7; t += 1 / kRate)
            At(start + t) += gain * std::sin(kTurn * hertz * t) * std::exp(-t / decay);
    }
    void AddNoise(bool swells, double start, double length, double low, double high, double gain) {
        double lowPassed = 0, lowest = 0;
        double lowShare = 1 - std::exp(-kTurn * low / kRate), highShare = 1 - std::exp(-kTurn * high / kRate);
        for (double t = 0; t < length; t += 1 / kRate) {
            lowPassed += highShare * (Chance() * 2 - 1 - lowPassed);
            lowest += lowShare * (lowPassed - lowest);
            double left = 1 - t / length;
            double shape = swells ? std::sin(kTurn / 2 * left) : left * left * std::min(1., t * 300);
            At(start + t) += gain * (lowPassed - lowest) * shape;
        }
    }
    void Scatter(int count, double spread, double jitter) {
        const std::vector<double> once = mix;
        mix.clear();
        for (int i = 0; i < count; i++) {
            const double speed = 1 + jitter * (Chance() * 2 - 1);
            const double start = i == 0 ? 0 : spread * Chance() * Chance();
            const double gain = 0.5 + 0.5 * Chance();
            for (std::size_t k = 0; double(k) * speed + 1 < double(once.size()); k++) {
                double place = double(k) * speed;
                auto index = std::size_t(place);
                At(start + double(k) / kRate) +=
                    gain * (once[index] + (once[index + 1] - once[index]) * (place - double(index)));
            }
        }
    }
    // Four echoes of unlike length, each feeding itself, then two that blur them.
    void AddEcho(double seconds, double gain) {
        std::vector<double> dry = mix, wet(dry.size() + std::size_t(seconds * kRate));
        dry.resize(wet.size());
        for (double delay : {0.0297, 0.0371, 0.0411, 0.0437}) {
            auto length = std::size_t(delay * kRate);
            double back = std::pow(0.001, delay / seconds);
            std::vector<double> line(wet.size());
            for (std::size_t i = 0; i < line.size(); i++) {
                line[i] = dry[i] + (i >= length ? back * line[i - length] : 0);
                wet[i] += i >= length ? line[i - length] / 4 : 0;
            }
        }
        for (double delay : {0.005, 0.0017}) {
            auto length = std::size_t(delay * kRate);
            std::vector<double> in = wet;
            for (std::size_t i = length; i < wet.size(); i++)
                wet[i] = -0.7 * in[i] + in[i - length] + 0.7 * wet[i - length];
        }
        mix = dry;
        for (std::size_t i = 0; i < wet.size(); i++) mix[i] += gain * wet[i];
    }

    std::vector<double> mix; // Sound::kRate values a second
    std::mt19937 random;
    double loop = 0; // seconds; 0: it doesn't repeat
    double volume = 0.9;
};

// Each sound gets its own chance, and the same in every build.
unsigned SeedOf(const std::string& path) {
    unsigned seed = 0;
    for (char c : path.substr(path.rfind('/') + 1)) seed = seed * 31 + unsigned(c);
    return seed;
}

}

int main(int count, char** arguments) {
    return RunProgram("make-sound RECIPE OUTPUT.wav", count, arguments, [&] {
        Mixer mixer(SeedOf(arguments[1]));
        ForEachLine(arguments[1], [&](const std::string& line) { mixer.ReadLine(line); });
        WriteWav(arguments[2], mixer.Result());
    });
}
