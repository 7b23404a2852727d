// What C libraries hand out, freed with its owner.
#pragma once

#include <memory>

template <auto free>
struct Free {
  template <class T>
  void operator()(T* pointer) const {
    free(pointer);
  }
};

/// `Owned<X509, X509_free>`
template <class T, auto free>
using Owned = std::unique_ptr<T, Free<free>>;
