#include "node-binding/enumeration.h"

namespace binding {

Result<napi_value> Enumeration::to_object(napi_env env) const {
  napi_value object;
  TRY(check(napi_create_object(env, &object), "Failed to create object"));
  std::vector<napi_property_descriptor> properties;
  for (const Choice& choice : choices) {
    napi_property_descriptor property{};
    property.utf8name = choice.key;
    property.value = TRY(Js<std::string>::write(env, choice.text));
    properties.push_back(property);
  }
  TRY(check(napi_define_properties(env, object, properties.size(), properties.data()),
            "Failed to define properties"));
  return object;
}

Result<std::size_t> Enumeration::position_of(napi_env env, napi_value value) const {
  auto text = from_js<std::string>(env, value);
  if (!text) {
    return failure(text.error().status, std::string("Failed to convert napi value into enum `") +
                                            name + "`. " + text.error().message);
  }
  for (std::size_t i = 0; i < choices.size(); ++i) {
    if (choices[i].text == *text) return i;
  }
  return failure(napi_invalid_arg,
                 "value `" + *text + "` does not match any variant of enum `" + name + "`");
}

}  // namespace binding
