#include "node-binding/class.h"

#include <vector>

namespace binding {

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
  return constructor_function;
}

}  // namespace binding
