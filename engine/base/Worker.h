// Does on other threads what would stall a frame. The main thread starts the jobs. All that they are given
// belongs to them alone, as the compiler checks: whoever has started one may be gone before it ends.
#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <ranges>
#include <stop_token>
#include <tuple>
#include <type_traits>

namespace engine {
template <class T> class Handle;
}

namespace engine::Worker {

// Whether a value holds all that it needs, however long it is used. Pointers, references and views don't, nor
// do functions that have captured anything. What others share with it has to be constant. This can't look
// into structs: theirs has to be seen to by hand.
template <class T> struct Owns : std::bool_constant<!std::ranges::borrowed_range<T>> {};
template <class T> struct Owns<T&> : std::false_type {};
template <class T> struct Owns<T*> : std::is_function<T> {};
template <class T>
    requires requires { &T::operator(); }
struct Owns<T> : std::is_empty<T> {}; // functions
template <template <class...> class Holder, class... T>
    requires(!std::ranges::borrowed_range<Holder<T...>> && !requires { &Holder<T...>::operator(); })
struct Owns<Holder<T...>> : std::conjunction<Owns<T>...> {}; // lists, pairs and the like
template <class T> struct Owns<std::reference_wrapper<T>> : std::false_type {};
template <class T> struct Owns<std::weak_ptr<T>> : std::false_type {};
template <class T> struct Owns<std::shared_ptr<T>> : std::false_type {};
template <class T> struct Owns<std::shared_ptr<const T>> : Owns<T> {};
template <class T> struct Owns<Handle<T>> : std::false_type {}; // of the main thread
static_assert(Owns<std::vector<std::string>>::value && !Owns<std::vector<int*>>::value);
static_assert(!Owns<std::string_view>::value && !Owns<std::function<void()>>::value);

// A function that captures nothing: all that it uses is moved to it.
template <class F, class... Args>
concept Job = std::is_empty_v<F> && std::is_default_constructible_v<F> && (Owns<Args>::value && ...) &&
              std::is_invocable_v<F, Args...>;

namespace detail {

using Work = std::function<void(const std::stop_token&)>;
enum class Length { Short, Long };
// Does `work`, then calls `done` on the main thread.
void Add(Length length, Work work, std::function<void()> done);

template <class F, class Done, class... Args> void Start(Length length, Done done, Args... args) {
    using Result = std::invoke_result_t<F, const std::stop_token&, Args...>;
    // Shared, since std::function copies what it holds, and some of it can only be moved.
    const auto given = std::make_shared<std::tuple<Args...>>(std::move(args)...);
    const auto run = [given](const std::stop_token& stop) {
        return std::apply([&](Args&... each) { return F()(stop, std::move(each)...); }, *given);
    };
    if constexpr (std::is_void_v<Result>) {
        Add(length, run, std::move(done));
    } else {
        const auto result = std::make_shared<Result>();
        Add(
            length, [run, result](const std::stop_token& stop) { *result = run(stop); },
            [result, done = std::move(done)] { done(std::move(*result)); });
    }
}

}

// Jobs run one after another. What one returns goes to `done`, on the main thread. If it throws, that is
// logged, and `done` gets an empty result.
//     Worker::Run([](std::string text) { return Count(text); }, [](int words) { … }, std::move(text));
template <class F, class Done, class... Args>
    requires Job<F, Args...>
void Run(F, Done done, Args... args) {
    constexpr auto job = [](const std::stop_token&, Args... each) { return F()(std::move(each)...); };
    detail::Start<decltype(job)>(detail::Length::Short, std::move(done), std::move(args)...);
}
// The same on a thread of its own and the lowest priority, for jobs that take seconds and nobody waits for.
// The job should watch the token, its first argument, which is set when the program ends.
template <class F, class Done, class... Args>
    requires Job<F, std::stop_token, Args...>
void RunLong(F, Done done, Args... args) {
    detail::Start<F>(detail::Length::Long, std::move(done), std::move(args)...);
}
// Before the program ends: what waits is dropped, and what runs is awaited.
void Finish();
// For reproducible runs: from now on, a job is done before Run returns.
void SetSynchronous(bool synchronous);

}
