// C++ objects behind JavaScript objects. A class `T` has
//   static constexpr const char* kClassName;
//   static constexpr napi_type_tag kTypeTag;       its own, the same in every build
// and if JavaScript can construct it
//   using Options = ...;                           the constructor's argument
//   static Result<std::unique_ptr<T>> create(Options options);
// Objects of other classes come from functions that return a `std::unique_ptr<T>`.
#pragma once

#include <initializer_list>
#include <memory>

#include "node-binding/callback.h"
#include "node-binding/object.h"
#include "node-binding/reference.h"

namespace binding {

template <class T>
concept Constructible = requires {
  typename T::Options;
};

/// Gives the C++ object to the JavaScript object, which drops it when it is collected.
template <class T>
Result<void> wrap(napi_env env, napi_value object, std::unique_ptr<T> native) {
  TRY(check(napi_wrap(env, object, native.get(), drop<T>, nullptr, nullptr),
            "Failed to initialize class `constructor`"));
  native.release();
  return check(napi_type_tag_object(env, object, &T::kTypeTag),
               "Failed to tag object with class identity");
}

/// The C++ object behind a JavaScript object. Another addon may have wrapped something else: the
/// pointer counts only with the right tag.
template <class T>
Result<T*> unwrap(napi_env env, napi_value object) {
  void* native = nullptr;
  napi_status status = napi_unwrap(env, object, &native);
  if (status != napi_ok) {
    const std::string attempt = Constructible<T> ? "unwrap exclusive reference of" : "recover";
    return failure(status,
                   "Failed to " + attempt + " `" + T::kClassName + "` type from napi value");
  }
  bool has_tag = false;
  TRY(check(napi_check_object_type_tag(env, object, &T::kTypeTag, &has_tag),
            "type tag check failed"));
  if (has_tag) return static_cast<T*>(native);
  return failure(napi_invalid_arg,
                 std::string("Value is not an instance of class `") + T::kClassName + "`");
}

/// An object that a function was given, kept from being collected as long as this lives.
template <class T>
struct Held {
  T* native = nullptr;
  Reference object = {};

  T* operator->() const { return native; }
};

template <class T>
struct Js<Held<T>> {
  static Result<Held<T>> read(napi_env env, napi_value object) {
    Held<T> held;
    held.native = TRY(unwrap<T>(env, object));
    held.object = TRY(from_js<Reference>(env, object));
    return held;
  }
};

/// A new object of a class that was exported under this name.
Result<napi_value> make_instance(napi_env env, const char* class_name);

template <class T>
struct Js<std::unique_ptr<T>> {
  static Result<napi_value> write(napi_env env, std::unique_ptr<T> native) {
    const napi_value object = TRY(make_instance(env, T::kClassName));
    TRY(wrap(env, object, std::move(native)));
    return object;
  }
};

/// The callback for a method: the arguments are read before the receiver is looked at.
template <class T, class Value, class... Arguments,
          Result<Value> (T::*method)(napi_env, Arguments...)>
struct Function<method> {
  static napi_value callback(napi_env env, napi_callback_info info) noexcept {
    return guarded(env, throw_error, [&]() -> Result<napi_value> {
      const auto call = TRY(Call<sizeof...(Arguments)>::from(env, info));
      auto arguments = TRY(read_arguments<Arguments...>(env, call.arguments));
      T* const native = TRY(unwrap<T>(env, call.receiver));
      const auto run = [&](Arguments&... each) {
        return (native->*method)(env, std::move(each)...);
      };
      return write_result(env, std::apply(run, arguments));
    });
  }
};

/// The callback for the constructor.
template <Constructible T>
napi_value construct(napi_env env, napi_callback_info info) noexcept {
  return guarded(env, throw_error, [&]() -> Result<napi_value> {
    napi_value new_target = nullptr;
    TRY(check(napi_get_new_target(env, info, &new_target), "Failed to get the new target"));
    if (!new_target) {
      return failure(napi_invalid_arg, std::string("Class constructor ") + T::kClassName +
                                           " cannot be invoked without 'new'");
    }
    const auto call = TRY(Call<1>::from(env, info));
    auto options = TRY(from_js<typename T::Options>(env, call.arguments[0]));
    TRY(wrap(env, call.receiver, TRY(T::create(std::move(options)))));
    return call.receiver;
  });
}

/// The same where JavaScript has none.
napi_value refuse_to_construct(napi_env env, napi_callback_info info) noexcept;

struct Member {
  const char* name;
  napi_callback callback;
  enum Kind { Method, Getter } kind = Method;
};

/// The members stand on the prototype as ordinary properties: those that the host defines together
/// with a class refuse a foreign receiver with a message of their own.
Result<napi_value> define_class(napi_env env, const char* name, napi_callback constructor,
                                std::initializer_list<Member> members);

}  // namespace binding
