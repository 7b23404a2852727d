// What an addon shows to JavaScript, in the order in which it is added.
#pragma once

#include "node-binding/class.h"
#include "node-binding/enumeration.h"

namespace binding {

class Exports {
 public:
  Exports(napi_env env, napi_value exports) : env_(env), exports_(exports) {}

  template <auto function>
  Result<void> add_function(const char* name) const {
    return add(name, create_function(env_, name, Function<function>::callback));
  }
  Result<void> add_enumeration(const Enumeration& enumeration) const {
    return add(enumeration.name, enumeration.to_object(env_));
  }
  template <class T>
  Result<void> add_class(std::initializer_list<Member> members) const {
    napi_callback constructor = refuse_to_construct;
    if constexpr (Constructible<T>) constructor = construct<T>;
    return add(T::kClassName, define_class(env_, T::kClassName, constructor, members));
  }

 private:
  Result<void> add(const char* name, Result<napi_value> value) const {
    const napi_status status = napi_set_named_property(env_, exports_, name, TRY(value));
    if (status == napi_ok) return {};
    return failure(status, std::string("Failed to register export `") + name + "`");
  }

  napi_env env_;
  napi_value exports_;
};

}  // namespace binding
