/*
 * Tells who signed a program, by a detached CMS message beside it. `verify_signature` reads the
 * message, hashes the open file, checks the signature against that hash, then the signer's chain
 * against the machine's own certificates, and at last reads the names. The hash comes before the
 * chain, so an altered file is reported as altered even if its signer is unknown as well. The
 * content comes from the descriptor and the path merely leads to the signature. `hold_unchanged`
 * keeps writers away from such a file.
 */
#include "platform/signatures.h"

#include <fcntl.h>
#include <openssl/cms.h>
#include <openssl/err.h>
#include <openssl/pem.h>
#include <openssl/x509v3.h>
#include <signal.h>

#include "base/owned.h"
#include "platform/files.h"
#include "platform/machine_folder.h"

namespace platform {
namespace {

namespace fs = std::filesystem;

constexpr std::size_t kLongestSignature = 1 << 16;

using Bio = Owned<BIO, BIO_free_all>;

void free_certificates(STACK_OF(X509) * certificates) { sk_X509_pop_free(certificates, X509_free); }

/// Leaves nothing in the thread's queue of errors, which others would find there.
struct ErrorQueue {
  ~ErrorQueue() { ERR_clear_error(); }
};

/// The certificates that may vouch for others.
Owned<X509_STORE, X509_STORE_free> trusted_certificates() {
  Owned<X509_STORE, X509_STORE_free> store(X509_STORE_new());
  // Without the folder the store stays empty, and no chain can end in it. A file that doesn't load
  // leaves its error in the queue, which `ErrorQueue` clears.
  for (const fs::path& file : entries_of(machine_folder() / "trust").value_or(Paths())) {
    X509_STORE_load_file(store.get(), file.c_str());
  }
  return store;
}

// `others` come from the message itself. They help to build the chain but vouch for nothing: it
// has to end in the store.
Result<void> verify_chain(X509* signer, STACK_OF(X509) * others) {
  const auto store = trusted_certificates();
  const Owned<X509_STORE_CTX, X509_STORE_CTX_free> context(X509_STORE_CTX_new());
  if (!X509_STORE_CTX_init(context.get(), store.get(), signer, others)) {
    return failure(kBrokenChain);
  }
  if (X509_verify_cert(context.get()) > 0) return {};
  switch (X509_STORE_CTX_get_error(context.get())) {
    case X509_V_ERR_CERT_HAS_EXPIRED:
    case X509_V_ERR_CERT_NOT_YET_VALID:
      return failure(kExpired);
    // A signer who signed their own certificate, a root that came along in the message and an
    // issuer found nowhere have one thing in common: `trust/` doesn't hold what the chain needs.
    case X509_V_ERR_DEPTH_ZERO_SELF_SIGNED_CERT:
    case X509_V_ERR_SELF_SIGNED_CERT_IN_CHAIN:
    case X509_V_ERR_UNABLE_TO_GET_ISSUER_CERT_LOCALLY:
      return failure(kUntrustedRoot);
    default:
      return failure(kBrokenChain);
  }
}

/// Computes what a signature says of a file. It may list thousands of methods beside its own, and
/// OpenSSL itself would use them all.
Result<Bio> compute_digest(const Descriptor& file, const X509_ALGOR* algorithm, const Event* stop) {
  const ASN1_OBJECT* name;
  X509_ALGOR_get0(&name, nullptr, nullptr, algorithm);
  const EVP_MD* const method = EVP_get_digestbyobj(name);
  if (!method) return failure(kAltered);
  // A filter that hashes what passes through, in front of a sink that drops it. Freeing the first
  // frees both.
  Bio digest(BIO_new(BIO_f_md()));
  BIO_set_md(digest.get(), method);
  BIO_push(digest.get(), BIO_new(BIO_s_null()));

  // The position belongs to the open file, so it may stand anywhere before, and stands at the end
  // afterwards.
  lseek(file.number(), 0, SEEK_SET);
  std::string piece(1 << 20, '\0');
  while (const std::size_t size = TRY(read_some(file, piece.data(), piece.size()))) {
    // Asked between pieces, so after a stop at most the read under way, of up to 1 MiB, is
    // finished.
    if (stop && stop->is_set()) return failure(kAborted);
    BIO_write(digest.get(), piece.data(), static_cast<int>(size));
  }
  return digest;
}

/// Most signatures are of attributes, one of which is the digest.
bool is_signed(CMS_SignerInfo* signature, const Bio& digest) {
  // The count is -1 without attributes; then the signature is of the content's digest, and the
  // second check verifies it. With attributes that check merely compares digests, so the first has
  // to prove that the attributes are the signer's.
  const bool has_attributes = CMS_signed_get_attr_count(signature) >= 0;
  return (!has_attributes || CMS_SignerInfo_verify(signature) > 0) &&
         CMS_SignerInfo_verify_content(signature, digest.get()) > 0;
}

/// Empty where the subject has no such name; nothing where it has one that is no text.
std::optional<std::string> subject_name(const X509* certificate, int type) {
  const X509_NAME* const subject = X509_get_subject_name(certificate);
  // Searches from the start, so of several such names the first counts.
  const int index = X509_NAME_get_index_by_NID(subject, type, -1);
  if (index < 0) return "";
  unsigned char* text = nullptr;
  const int size =
      ASN1_STRING_to_UTF8(&text, X509_NAME_ENTRY_get_data(X509_NAME_get_entry(subject, index)));
  if (size < 0) return std::nullopt;
  std::string name(reinterpret_cast<char*>(text), static_cast<std::size_t>(size));
  OPENSSL_free(text);
  return name;
}

std::string dotted(const ASN1_OBJECT* object) {
  // The first call writes nothing and returns the length. "1.3.6.1.5.5.7.3.3" has 17 characters,
  // so the text gets 18 for the closing zero, which goes again at the end. The last argument asks
  // for numbers even where OpenSSL knows a name.
  std::string text(static_cast<std::size_t>(OBJ_obj2txt(nullptr, 0, object, 1)) + 1, '\0');
  OBJ_obj2txt(text.data(), static_cast<int>(text.size()), object, 1);
  text.pop_back();
  return text;
}

std::optional<Signer> read_signer(const X509* certificate) {
  auto common_name = subject_name(certificate, NID_commonName);
  auto organization = subject_name(certificate, NID_organizationName);
  if (!common_name || !organization) return std::nullopt;
  Signer signer = {*std::move(common_name), *std::move(organization), {}, {}};

  const Owned<EXTENDED_KEY_USAGE, EXTENDED_KEY_USAGE_free> usages(static_cast<EXTENDED_KEY_USAGE*>(
      X509_get_ext_d2i(certificate, NID_ext_key_usage, nullptr, nullptr)));
  // Without the extension the list is null and its count -1, so the usages stay empty.
  for (int i = 0; i < sk_ASN1_OBJECT_num(usages.get()); ++i) {
    signer.enhanced_key_usages.push_back(dotted(sk_ASN1_OBJECT_value(usages.get(), i)));
  }
  X509_digest(certificate, EVP_sha1(), signer.sha1_thumbprint.data(), nullptr);
  return signer;
}

}  // namespace

Result<std::optional<Signer>> verify_signature(const Descriptor& file, const fs::path& path,
                                               const Event* stop) {
  // Declared first, so it goes last, after whatever the other objects do when they are freed.
  const ErrorQueue errors;
  const auto signature = read_file(path.native() + ".p7s", kLongestSignature);
  if (!signature) return failure(kNotSigned);
  // A copy of the pointer, as parsing moves it on.
  auto* bytes = reinterpret_cast<const unsigned char*>(signature->data());
  const Owned<CMS_ContentInfo, CMS_ContentInfo_free> message(
      d2i_CMS_ContentInfo(nullptr, &bytes, static_cast<long>(signature->size())));
  if (!message) return failure(kNotSigned);
  const auto* const signers = CMS_get0_SignerInfos(message.get());
  // A message that isn't signed data has no such list; its count of -1 ends here too.
  if (sk_CMS_SignerInfo_num(signers) != 1) return failure(kNotSigned);

  CMS_SignerInfo* const signature_of_one = sk_CMS_SignerInfo_value(signers, 0);
  // Matches the signer with a certificate in the message. Before this, `signer` would be null
  // below; it still is if the message lacks the certificate.
  CMS_set1_signers_certs(message.get(), nullptr, 0);
  X509* signer;
  X509_ALGOR* method;
  CMS_SignerInfo_get0_algs(signature_of_one, nullptr, &signer, &method, nullptr);
  if (!signer) return failure(kAltered);
  const Bio digest = TRY(compute_digest(file, method, stop));
  if (!is_signed(signature_of_one, digest)) return failure(kAltered);

  // This list holds references of its own, while `signer` and `method` belong to `message`.
  const Owned<STACK_OF(X509), free_certificates> certificates(CMS_get1_certs(message.get()));
  TRY(verify_chain(signer, certificates.get()));
  return read_signer(signer);
}

// A read lease, which the system grants on descriptors opened just for reading. The signal is
// chosen first, so that no lease exists with the default one; programs ignore `SIGURG` unless they
// handle it.
Result<void> hold_unchanged(const Descriptor& file) {
  // The system tells that somebody waits, by a signal that ends programs unless it is another one.
  if (fcntl(file.number(), F_SETSIG, SIGURG) != 0 ||
      fcntl(file.number(), F_SETLEASE, F_RDLCK) != 0) {
    return last_failure();
  }
  return {};
}

}  // namespace platform
