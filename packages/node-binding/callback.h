// C++ functions that JavaScript calls. The parameters of the C++ function say which arguments there
// are and how they are read, in their order; its result says what is returned.
#pragma once

#include <array>
#include <tuple>

#include "node-binding/convert.h"

namespace binding {

/// Runs the body of a callback.
template <class Body>
napi_value guarded(napi_env env, void (*fail)(napi_env, const Error&), Body body) noexcept {
  const Result<napi_value> result = caught(body);
  if (result) return *result;
  fail(env, result.error());
  return nullptr;
}

/// The finaliser of C++ objects that JavaScript owns.
template <class T>
void drop(napi_env, void* data, void*) {
  delete static_cast<T*>(data);
}

/// What JavaScript passed; arguments that it left out are `undefined`.
template <std::size_t count>
struct Call {
  std::array<napi_value, count> arguments;
  napi_value receiver;
  void* data;

  static Result<Call> from(napi_env env, napi_callback_info info,
                           const char* message = "Failed to initialize napi function call.") {
    Call call;
    std::size_t room = count;
    TRY(check(napi_get_cb_info(env, info, &room, call.arguments.data(), &call.receiver, &call.data),
              message));
    return call;
  }
};

/// Reads the arguments from first to last and stops at the first that fails.
template <class... Types>
Result<std::tuple<Types...>> read_arguments(
    napi_env env, const std::array<napi_value, sizeof...(Types)>& values) {
  std::tuple<Types...> arguments;
  Result<void> result;
  auto value = values.begin();
  const auto read = [&]<class T>(T& argument) {
    auto converted = from_js<T>(env, *value++);
    if (converted) {
      argument = *std::move(converted);
    } else {
      result = Failure(std::move(converted).error());
    }
    return result.has_value();
  };
  std::apply([&](auto&... each) { return (read(each) && ...); }, arguments);
  TRY(result);
  return arguments;
}

template <class T>
Result<napi_value> write_result(napi_env env, Result<T> result) {
  if constexpr (std::is_void_v<T>) {
    TRY(result);
    return Js<void>::write(env);
  } else {
    return Js<T>::write(env, TRY(std::move(result)));
  }
}

template <auto function>
struct Function;

/// The callback for a plain function.
template <class T, class... Arguments, Result<T> (*function)(Arguments...)>
struct Function<function> {
  static napi_value callback(napi_env env, napi_callback_info info) noexcept {
    return guarded(env, throw_error, [&]() -> Result<napi_value> {
      const auto call = TRY(Call<sizeof...(Arguments)>::from(env, info));
      auto arguments = TRY(read_arguments<Arguments...>(env, call.arguments));
      return write_result(env, std::apply(function, std::move(arguments)));
    });
  }
};

}  // namespace binding
