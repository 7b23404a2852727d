#include "node-binding/class.h"

#include <map>
#include <vector>

namespace binding {
namespace {

/// The prototypes of an environment's classes, by the names of these.
using Prototypes = std::map<std::string, Reference, std::less<>>;

Result<Prototypes*> prototypes_of(napi_env env) {
  void* data = nullptr;
  TRY(check(napi_get_instance_data(env, &data), "Failed to get the data of the module"));
  if (data) return static_cast<Prototypes*>(data);
  auto prototypes = std::make_unique<Prototypes>();
  TRY(check(napi_set_instance_data(env, prototypes.get(), drop<Prototypes>, nullptr),
            "Failed to set the data of the module"));
  return prototypes.release();
}

}  // namespace

Result<napi_value> make_instance(napi_env env, const char* class_name) {
  const Prototypes* const prototypes = TRY(prototypes_of(env));
  const auto found = prototypes->find(class_name);
  if (found == prototypes->end()) {
    return failure(std::string("Failed to find the class `") + class_name + "`");
  }
  // The constructor refuses everybody.
  const napi_value object = TRY(get_property(env, TRY(global_object(env)), "Object"));
  const napi_value create = TRY(get_function(env, object, "create"));
  return call(env, object, create, {TRY(found->second.value())});
}

napi_value refuse_to_construct(napi_env env, napi_callback_info) noexcept {
  throw_error(env, {napi_generic_failure, "Class contains no `constructor`, can not new it!"});
  return nullptr;
}

Result<napi_value> define_class(napi_env env, const char* name, napi_callback constructor,
                                std::initializer_list<Member> members) {
  napi_value constructor_function;
  TRY(check(napi_define_class(env, name, NAPI_AUTO_LENGTH, constructor, nullptr, 0, nullptr,
                              &constructor_function),
            "Failed to define a class"));
  std::vector<napi_property_descriptor> properties;
  for (const Member& member : members) {
    napi_property_descriptor property{};
    property.utf8name = member.name;
    property.attributes = napi_default_jsproperty;
    if (member.kind == Member::Getter) {
      property.getter = member.callback;
    } else {
      property.value = TRY(create_function(env, member.name, member.callback));
    }
    properties.push_back(property);
  }
  const napi_value prototype = TRY(get_property(env, constructor_function, "prototype"));
  TRY(check(napi_define_properties(env, prototype, properties.size(), properties.data()),
            "Failed to define properties"));
  TRY(prototypes_of(env))->insert_or_assign(name, TRY(from_js<Reference>(env, prototype)));
  return constructor_function;
}

}  // namespace binding
