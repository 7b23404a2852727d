// JavaScript values that outlive the call in which they came.
#pragma once

#include <utility>

#include "node-binding/convert.h"

namespace binding {

/// Keeps a JavaScript value alive. It belongs into objects that JavaScript owns: they are dropped
/// on the thread of their environment and at the latest when it ends.
class Reference {
 public:
  Reference() = default;
  Reference(napi_env env, napi_ref reference) : env_(env), reference_(reference) {}
  Reference(Reference&& other) noexcept
      : env_(other.env_), reference_(std::exchange(other.reference_, nullptr)) {}
  Reference& operator=(Reference&& other) noexcept {
    std::swap(env_, other.env_);
    std::swap(reference_, other.reference_);
    return *this;
  }
  ~Reference() {
    if (reference_) napi_delete_reference(env_, reference_);
  }

  Result<napi_value> value() const {
    napi_value value;
    TRY(check(napi_get_reference_value(env_, reference_, &value), "Get reference value failed"));
    return value;
  }

 private:
  napi_env env_ = nullptr;
  napi_ref reference_ = nullptr;
};

template <>
struct Js<Reference> {
  static Result<Reference> read(napi_env env, napi_value value) {
    napi_ref reference;
    TRY(check(napi_create_reference(env, value, 1, &reference), "Create reference failed"));
    return Reference(env, reference);
  }
};

}  // namespace binding
