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
#include "tools/assetbuild/Sound.h"

#include <algorithm>
#include <cmath>
#include <fstream>
#include <iostream>
#include <random>
#include <sstream>
#include <stdexcept>
#include <utility>

namespace {

constexpr double kTurn = 2 * 3.14159265358979;
constexpr double kRate = Sound::kRate;

struct Pitch {
    double hertz = 0;
};

std::istream& operator>>(std::istream& in, Pitch& pitch) {
    std::string word;
    in >> word;
    if (word.empty() || word[0] < 'A' || word[0] > 'G') {
        std::istringstream number(word);
        if (!(number >> pitch.hertz)) in.setstate(std::ios::failbit);
        return in;
    }
    static constexpr int steps[] = {9, 11, 0, 2, 4, 5, 7};
    int step = steps[word[0] - 'A'] + (word[1] == '#') - (word[1] == 'b');
    pitch.hertz = 440 * std::pow(2, (word.back() - '4') + (step - 9) / 12.0);
    return in;
}

class Recipe {
public:
    explicit Recipe(unsigned seed) : random(seed) {}

    void Read(const std::string& line) {
        std::istringstream words(line);
        std::string kind;
        if (!(words >> kind) || kind[0] == '#') return;
        double start = 0, a = 0, b = 0, c = 0, d = 0;
        Pitch pitch, end;
        if (kind == "tone") {
            if (words >> start >> pitch >> end >> a >> b) Tone(start, pitch.hertz, end.hertz, a, b);
        } else if (kind == "mode") {
            words >> start >> a >> b;
            int count = 0;
            while (words >> pitch) {
                count++;
                Decaying(start, pitch.hertz, a / std::sqrt(count), b / count);
            }
            if (count) words.clear();
        } else if (kind == "bell" || kind == "wood") {
            if (words >> start >> pitch >> a >> b) Struck(kind == "bell", start, pitch.hertz, a, b);
        } else if (kind == "noise" || kind == "rumble") {
            if (words >> start >> a >> b >> c >> d) Noise(kind == "rumble", start, a, b, c, d);
        } else if (kind == "repeat") {
            if (words >> a >> b >> c) Repeat(int(a), b, c);
        } else if (kind == "room") {
            if (words >> a >> b) Room(a, b);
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
    std::vector<double> mix;
    std::mt19937 random;
    double loop = 0, volume = 0.9;

    double Chance() { return random() / 4294967296.0; }
    double& At(double time) {
        auto index = std::size_t(time * kRate);
        if (index >= mix.size()) mix.resize(index + 1);
        return mix[index];
    }
    void Tone(double start, double from, double to, double decay, double gain) {
        double phase = 0;
        for (double t = 0; t < decay * 6; t += 1 / kRate) {
            phase += kTurn * (from + (to - from) * (1 - std::exp(-t / decay))) / kRate;
            At(start + t) += gain * std::sin(phase) * std::exp(-t / decay) * std::min(1., t * 800);
        }
    }
    void Decaying(double start, double hertz, double decay, double gain) {
        for (double t = 0; t < decay * 7; t += 1 / kRate)
            At(start + t) += gain * std::sin(kTurn * hertz * t) * std::exp(-t / decay);
    }
    void Struck(bool metal, double start, double hertz, double decay, double gain) {
        if (metal) {
            Decaying(start, hertz, decay, gain);
            Decaying(start, hertz * 2.002, decay * 0.6, gain * 0.35);
            Decaying(start, hertz * 2.76, decay * 0.35, gain * 0.3);
            Decaying(start, hertz * 5.4, decay * 0.15, gain * 0.2);
        } else {
            Decaying(start, hertz, decay, gain);
            Decaying(start, hertz * 3.93, decay * 0.3, gain * 0.4);
            Decaying(start, hertz * 9.5, decay * 0.1, gain * 0.2);
        }
    }
    void Noise(bool swells, double start, double length, double low, double high, double gain) {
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
    void Repeat(int count, double spread, double jitter) {
        std::vector<double> once = std::exchange(mix, {});
        for (int i = 0; i < count; i++) {
            double speed = 1 + jitter * (Chance() * 2 - 1), start = i ? spread * Chance() * Chance() : 0;
            double gain = 0.5 + 0.5 * Chance();
            for (std::size_t k = 0; double(k) * speed + 1 < double(once.size()); k++) {
                double place = double(k) * speed;
                auto index = std::size_t(place);
                At(start + double(k) / kRate) +=
                    gain * (once[index] + (once[index + 1] - once[index]) * (place - double(index)));
            }
        }
    }
    // Four echoes of unlike length, each feeding itself, then two that blur them.
    void Room(double seconds, double gain) {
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
};

}

int main(int, char** arguments) {
    int number = 0;
    try {
        std::string path = arguments[1];
        std::ifstream source(path);
        unsigned seed = 0;
        for (char c : path.substr(path.rfind('/') + 1)) seed = seed * 31 + unsigned(c);
        Recipe recipe(seed);
        for (std::string line; std::getline(source, line);) {
            number++;
            recipe.Read(line);
        }
        WriteWav(arguments[2], recipe.Result());
    } catch (const std::exception& error) {
        std::cerr << arguments[1] << ':' << number << ": " << error.what() << '\n';
        return 1;
    }
}
