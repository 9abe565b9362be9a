// make-sound RECIPE OUTPUT.wav: each line adds a layer. In seconds, and hertz or notes (C5, F#4, Bb3):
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
#include <functional>
#include <map>
#include <random>
#include <sstream>
#include <stdexcept>
#include <tuple>

namespace {

constexpr double kTurn = 2 * 3.14159265358979;
constexpr double kRate = Sound::kRate;

// A note such as "F#4": its letter from A to G, perhaps # or b, and its octave.
double HertzOf(const std::string& note) {
    constexpr int kHalfTones[] = {9, 11, 0, 2, 4, 5, 7}; // of A to G above the octave's C
    constexpr int kA = 9;
    if (note.back() < '0' || note.back() > '9') throw std::runtime_error("which octave has " + note);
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
    if (!(in >> word)) return in;
    std::istringstream number(word);
    if (word[0] >= 'A' && word[0] <= 'G')
        pitch.hertz = HertzOf(word);
    else if (!(number >> pitch.hertz))
        throw std::runtime_error("no pitch: " + word);
    return in;
}

// The tones of a struck body, each by what it has of the note's pitch, decay and gain.
struct Partial {
    double hertz, decay, gain;
};
constexpr Partial kBell[] = {{1, 1, 1}, {2.002, 0.6, 0.35}, {2.76, 0.35, 0.3}, {5.4, 0.15, 0.2}};
constexpr Partial kWood[] = {{1, 1, 1}, {3.93, 0.3, 0.4}, {9.5, 0.1, 0.2}};

// Mixes the layers as their lines are read.
class Mixer {
public:
    explicit Mixer(unsigned seed) : random(seed) {}

    void ReadLine(const std::string& line) {
        std::istringstream words(line);
        std::string kind;
        if (!(words >> kind) || kind[0] == '#') return;
        static const std::map<std::string, Reader> kinds = {
            {"tone", Layer(&Mixer::AddGlide)},
            {"mode", &Mixer::AddBody},
            {"bell", Layer(&Mixer::AddStruck<kBell>)},
            {"wood", Layer(&Mixer::AddStruck<kWood>)},
            {"noise", Layer(&Mixer::AddNoise<Swell::No>)},
            {"rumble", Layer(&Mixer::AddNoise<Swell::Yes>)},
            {"repeat", Layer(&Mixer::Scatter)},
            {"room", Layer(&Mixer::AddEcho)},
            {"loop", [](Mixer& mixer, std::istream& words) { words >> mixer.loop; }},
            {"volume", [](Mixer& mixer, std::istream& words) { words >> mixer.volume; }}};
        const auto found = kinds.find(kind);
        if (found == kinds.end()) throw std::runtime_error("what is " + kind);
        found->second(*this, words);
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
    enum class Swell { No, Yes };
    using Reader = std::function<void(Mixer&, std::istream&)>; // of the rest of a line
    // Reads a function's arguments in their order, and calls it.
    template <class... T> static Reader Layer(void (Mixer::*add)(T...)) {
        return [add](Mixer& mixer, std::istream& words) {
            std::tuple<T...> values;
            std::apply([&](T&... value) { (words >> ... >> value); }, values);
            if (words) std::apply([&](T... value) { (mixer.*add)(value...); }, values);
        };
    }

    double Chance() { return random() / 4294967296.0; } // 0 to 1
    double& At(double time) {                           // the mix grows as far as it is asked for
        if (time < 0) throw std::runtime_error("starts before the sound");
        auto index = std::size_t(time * kRate);
        if (index >= mix.size()) mix.resize(index + 1);
        return mix[index];
    }
    // After six or seven decays, nothing is heard any more. What would click rises for a few milliseconds.
    void AddGlide(double start, Pitch from, Pitch to, double decay, double gain) {
        double phase = 0;
        for (double t = 0; t < decay * 6; t += 1 / kRate) {
            phase += kTurn * (from.hertz + (to.hertz - from.hertz) * (1 - std::exp(-t / decay))) / kRate;
            At(start + t) += gain * std::sin(phase) * std::exp(-t / decay) * std::min(1., t * 800);
        }
    }
    void AddTone(double start, double hertz, double decay, double gain) {
        for (double t = 0; t < decay * 7; t += 1 / kRate)
            At(start + t) += gain * std::sin(kTurn * hertz * t) * std::exp(-t / decay);
    }
    // Each tone is shorter and softer than the one before.
    void AddBody(std::istream& words) {
        double start = 0, decay = 0, gain = 0;
        words >> start >> decay >> gain;
        int tones = 0;
        for (Pitch pitch; words >> pitch;) {
            tones++;
            AddTone(start, pitch.hertz, decay / std::sqrt(tones), gain / tones);
        }
        if (tones > 0) words.clear(); // the last one read was the line's end
    }
    template <const auto& partials> void AddStruck(double start, Pitch pitch, double decay, double gain) {
        for (const Partial& part : partials)
            AddTone(start, pitch.hertz * part.hertz, decay * part.decay, gain * part.gain);
    }
    template <Swell swell> void AddNoise(double start, double length, double low, double high, double gain) {
        double lowPassed = 0, lowest = 0;
        double lowShare = 1 - std::exp(-kTurn * low / kRate), highShare = 1 - std::exp(-kTurn * high / kRate);
        for (double t = 0; t < length; t += 1 / kRate) {
            lowPassed += highShare * (Chance() * 2 - 1 - lowPassed);
            lowest += lowShare * (lowPassed - lowest);
            double left = 1 - t / length;
            double shape = left * left * std::min(1., t * 300);
            if (swell == Swell::Yes) shape = std::sin(kTurn / 2 * left);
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
