// Converts sounds to WAV files. A sound is written as a JSON recipe with voices, which are mixed. A voice
// plays notes one after another, or slides from one frequency to another, in Hz. With "start", it begins
// after that many seconds. The tempo is in beats per minute. Example:
//
// { "tempo": 96, "voices": [ { "wave": "bell", "volume": 0.4, "decay": 0.6, "notes": "C4:1 E4:0.5 -:0.5" },
//                            { "wave": "sine", "from": 900, "to": 500, "seconds": 0.08 } ], "loop": true }
#include <algorithm>
#include <cmath>
#include <cstdint>
#include <numbers>
#include <regex>
#include <set>

#include "pack/Pack.h"

namespace Pack {

namespace {

constexpr int sampleRate = 44100;

double NumberOr(const SourceJson& object, const char* name, double defaultValue) {
    auto* found = object.Find(name);
    return found && found->kind == SourceJson::Kind::Number ? found->number : defaultValue;
}

// A note consists of its name, octave and length in beats: "C4:1", "F#3:0.5", "Bb5". "-:2" is a rest. Without
// an octave or a length, the octave is 4, and the length one beat.
bool IsNote(const std::string& note) {
    static const std::regex form("(-|[A-G][#b]*[0-9]?)(:[0-9]*\\.?[0-9]+)?");
    return std::regex_match(note, form);
}
// In Hz; 0 for a rest. The note must be valid, and without its length.
double Frequency(const std::string& note) {
    static constexpr int steps[] = {9, 11, 0, 2, 4, 5, 7};  // semitones of A to G above C
    if (note == "-") return 0;
    int step = steps[note[0] - 'A'];
    size_t at = 1;
    for (; at < note.size() && (note[at] == '#' || note[at] == 'b'); ++at) step += note[at] == '#' ? 1 : -1;
    int octave = at < note.size() ? note[at] - '0' : 4;
    // A4, 9 semitones above C4, has 440 Hz.
    return 440 * std::pow(2.0, (step - 9 + (octave - 4) * 12) / 12.0);
}

// Reports misspelt fields and invalid values, which would otherwise silently change the sound.
bool IsValidVoice(const SourceJson& voice) {
    static const std::set<std::string> waves{"sine", "square", "triangle", "saw", "noise", "bell"},
        numbers{"start", "from", "to", "seconds", "attack", "decay", "volume"};
    for (auto& [name, value] : voice.members) {
        if (name == "wave" && !waves.contains(value.text))
            return value.ReportError("unknown wave \"", value.text, "\""), false;
        if (numbers.contains(name) && (value.kind != SourceJson::Kind::Number || value.number < 0))
            return value.ReportError(name, " must be a number, and not below 0"), false;
        if (name != "wave" && name != "notes" && !numbers.contains(name))
            return value.ReportError("a voice has no field \"", name, "\""), false;
    }
    return true;
}

// A sample of a wave form, from -1 to 1. periods: how many have passed since the start of the tone.
double Sample(const std::string& wave, double periods) {
    double phase = periods - std::floor(periods);
    if (wave == "square") return phase < 0.5 ? 0.6 : -0.6;
    if (wave == "triangle") return 4 * std::abs(phase - 0.5) - 1;
    if (wave == "saw") return 2 * phase - 1;
    if (wave == "noise") {
        static uint32_t state = 1;  // of a linear congruential random generator
        state = state * 1664525 + 1013904223;
        return state / 2147483648.0 - 1;
    }
    double angle = 2 * std::numbers::pi * periods;
    if (wave == "bell") return 0.7 * std::sin(angle) + 0.3 * std::sin(angle * 2.76);
    return std::sin(angle);
}

// Adds a note or a slide to the mix, a list of samples. The frequency goes from startFrequency to
// endFrequency within `seconds`. The voice's fields "attack" and "decay" are times from the start of the
// tone: it reaches its full volume after "attack", and has faded to 5 % after "decay". It sounds for
// `seconds` and half of "decay".
void AddTone(std::vector<double>& mix, const SourceJson& voice, double start, double seconds,
             double startFrequency, double endFrequency) {
    double attack = NumberOr(voice, "attack", 0.005), decay = NumberOr(voice, "decay", seconds);
    constexpr double longest = 600;  // in seconds; a typing error could otherwise use up all memory
    if (!(start + seconds + decay < longest)) return voice.ReportError("lasts longer than ten minutes");
    double volume = NumberOr(voice, "volume", 0.5), periods = 0;
    auto wave = voice.TextOf("wave");
    auto first = static_cast<size_t>(start * sampleRate),
         count = static_cast<size_t>((seconds + decay * 0.5) * sampleRate);
    if (mix.size() < first + count) mix.resize(first + count);
    for (size_t i = 0; i < count; ++i) {
        double time = double(i) / sampleRate, progress = std::min(time / seconds, 1.0);
        periods += (startFrequency + (endFrequency - startFrequency) * progress) / sampleRate;
        // Fades out in the last 10 ms, to avoid a click.
        double fadeOut = std::min((count - i) / (0.01 * sampleRate), 1.0);
        double loudness = std::min(time / attack, 1.0) * std::exp(-3 * time / decay) * fadeOut;
        mix[first + i] += Sample(wave, periods) * loudness * volume;
    }
}

}  // namespace

void PackSound(const Source& source, Bundle& bundle) {
    auto recipe = Platform::ParseSourceJson(source.path, source.bytes);
    if (!recipe) return;  // The parser has reported the error.
    auto* voices = recipe->Find("voices");
    if (!voices) return source.ReportError(/*line=*/1, "a sound needs \"voices\"");
    double beat = 60 / NumberOr(*recipe, "tempo", 60);  // in seconds
    double endOfNotes = 0;                              // in seconds
    std::vector<double> mix;
    for (auto& voice : voices->items) {
        if (!IsValidVoice(voice)) continue;
        auto notes = voice.TextOf("notes");
        double at = NumberOr(voice, "start", 0);
        if (notes.empty()) {
            double from = NumberOr(voice, "from", 440);
            AddTone(mix, voice, at, NumberOr(voice, "seconds", 0.2), from, NumberOr(voice, "to", from));
        }
        for (size_t i = 0; i < notes.size();) {
            auto blank = std::min(notes.find(' ', i), notes.size());
            auto note = notes.substr(i, blank - i);
            i = blank + 1;
            if (note.empty()) continue;
            if (!IsNote(note)) {
                voice.Find("notes")->ReportError("\"", note, "\" is not a note such as C4:1");
                continue;
            }
            auto colon = note.find(':');
            double seconds = (colon == note.npos ? 1 : std::atof(note.c_str() + colon + 1)) * beat;
            double frequency = Frequency(note.substr(0, colon));
            if (frequency > 0) AddTone(mix, voice, at, seconds, frequency, frequency);
            at += seconds;
        }
        endOfNotes = std::max(endOfNotes, at);
    }
    // In a loop, notes that still sound at its end continue at its beginning.
    auto* loop = recipe->Find("loop");
    auto loopLength = static_cast<size_t>(endOfNotes * sampleRate);  // in samples
    if (loop && loop->boolean && loopLength > 0 && mix.size() > loopLength) {
        for (size_t i = loopLength; i < mix.size(); ++i) mix[(i - loopLength) % loopLength] += mix[i];
        mix.resize(loopLength);
    }
    // If samples are above 1, all are divided by the loudest one.
    double loudest = 1;
    for (double sample : mix) loudest = std::max(loudest, std::abs(sample));

    // A WAV file with 16 bits per sample and one channel.
    std::string wav;
    auto append = [&](uint32_t n, int bytes) {  // the lowest byte first
        for (int i = 0; i < bytes; ++i) wav += static_cast<char>(n >> (8 * i));
    };
    auto size = static_cast<uint32_t>(mix.size() * 2);
    wav += "RIFF";
    append(36 + size, 4);  // size of the rest of the file
    wav += "WAVEfmt ";
    append(16, 4);  // size of this block
    append(1, 2);   // format: uncompressed
    append(1, 2);   // channels
    append(sampleRate, 4);
    append(sampleRate * 2, 4);  // bytes per second
    append(2, 2);               // bytes per sample
    append(16, 2);              // bits per sample
    wav += "data";
    append(size, 4);
    for (double sample : mix)
        append(static_cast<uint16_t>(static_cast<int16_t>(sample / loudest * 32000)), 2);
    bundle.Add(source.name, "sound", wav);
}

}  // namespace Pack
