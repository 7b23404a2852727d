// C++ objects behind JavaScript objects. A class `T` that JavaScript can make has
//   static constexpr const char* kClassName;
//   static constexpr napi_type_tag kTypeTag;       its own, the same in every build
//   using Options = ...;                           the constructor's argument
//   static Result<std::unique_ptr<T>> create(Options options);
#pragma once

#include <initializer_list>
#include <memory>

#include "node-binding/callback.h"
#include "node-binding/object.h"

namespace binding {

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
    return failure(status, std::string("Failed to unwrap exclusive reference of `") +
                               T::kClassName + "` type from napi value");
  }
  bool has_tag = false;
  TRY(check(napi_check_object_type_tag(env, object, &T::kTypeTag, &has_tag),
            "type tag check failed"));
  if (has_tag) return static_cast<T*>(native);
  return failure(napi_invalid_arg,
                 std::string("Value is not an instance of class `") + T::kClassName + "`");
}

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
template <class T>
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
