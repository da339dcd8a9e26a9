/*
 * Makes certificates for tests on the spot: an authority, a person's A1 file and a revocation
 * list. The intermediate returned by autoridadeDeTeste is what the other two functions take, to
 * issue a person's certificate or to sign a list. Forge builds the certificates and files, while
 * pkijs builds the list.
 */
import { createPrivateKey, X509Certificate } from 'node:crypto'
import { Integer } from 'asn1js'
import forge from 'node-forge'
import { Certificate, CertificateRevocationList, RevokedCertificate, Time } from 'pkijs'
import { type Emitido, emitir } from '@/esocial/servidor/governo/paraTestes'
import { OID_DO_CPF } from './servidor/certificadoDaPessoa'

const { asn1, pkcs12, pki } = forge
const { UNIVERSAL, CONTEXT_SPECIFIC } = asn1.Class

/** Uma raiz feita na hora, com uma autoridade abaixo dela. */
export function autoridadeDeTeste(nome = 'Autoridade de teste') {
  // Marks both certificates as authorities; without cA, a chain check would not accept them as
  // issuers.
  const deAutoridade = [{ name: 'basicConstraints', cA: true }]
  const raiz = emitir(`Raiz de ${nome}`, deAutoridade)
  const intermediaria = emitir(nome, deAutoridade, raiz)
  return { raizPem: pki.certificateToPem(raiz.certificado), intermediaria }
}

/**
 * Builds the two parts of an otherName: the OID and its tagged value. The CPF starts after eight
 * digits, so it fills positions 8 to 18 of 45 characters.
 */
const doCpf = (cpf: string) => [
  asn1.create(UNIVERSAL, asn1.Type.OID, false, asn1.oidToDer(OID_DO_CPF).getBytes()),
  asn1.create(CONTEXT_SPECIFIC, 0, true, [
    asn1.create(UNIVERSAL, asn1.Type.OCTETSTRING, false, `01011980${cpf}${'0'.repeat(26)}`),
  ]),
]

/** Onde a autoridade publica os que revogou. */
const comLista = (endereco: string) =>
  [
    [CONTEXT_SPECIFIC, 0],
    [CONTEXT_SPECIFIC, 0],
    [UNIVERSAL, asn1.Type.SEQUENCE],
    [UNIVERSAL, asn1.Type.SEQUENCE],
  ].reduce(
    (dentro, [classe, tipo]) => asn1.create(classe!, tipo!, true, [dentro]),
    asn1.create(CONTEXT_SPECIFIC, 6, false, endereco),
  )

interface Jeito {
  validoAte?: string
  senha?: string
  lista?: string
}

/** O certificado A1 de uma pessoa: o arquivo, com a senha, e o que há dentro dele. */
export function certificadoDaPessoaDeTeste(
  emissor: Emitido,
  nome: string,
  cpf: string,
  { validoAte, senha = 'senha-do-a1', lista }: Jeito = {},
) {
  const nomes = asn1.create(UNIVERSAL, asn1.Type.SEQUENCE, true, [asn1.create(CONTEXT_SPECIFIC, 0, true, doCpf(cpf))])
  // The revocation address goes in only when lista is given. The helper comLista works from the
  // inside out: each pair wraps the result so far, so the last SEQUENCE is the outermost.
  const extensoes = [
    { name: 'subjectAltName', value: nomes },
    ...(lista ? [{ id: '2.5.29.31', value: comLista(lista) }] : []),
  ]
  // The common name joins name and CPF with a colon, the form that nomeDe cuts apart.
  const dele = emitir(`${nome}:${cpf}`, extensoes, emissor, validoAte)
  const { certificado, chave } = dele
  // The issuer comes before the person, so a reader that takes the first certificate as the owner
  // of the key gets the wrong one.
  const pfx = pkcs12.toPkcs12Asn1(chave, [emissor.certificado, certificado], senha, { algorithm: 'aes256' })
  return {
    pfx: new Uint8Array(Buffer.from(asn1.toDer(pfx).getBytes(), 'binary')),
    senha,
    chave: pki.privateKeyToPem(chave),
    titular: pki.certificateToPem(certificado),
    cadeia: [pki.certificateToPem(emissor.certificado)],
  }
}

/**
 * Serial numbers 1 to 5,000, built once and reused by each list.
 */
const DE_OUTROS = Array.from({ length: 5_000 }, (_, i) => new Integer({ value: i + 1 }))

/** A lista que uma autoridade publica, com os que já não valem: estes, entre os milhares de outra gente. */
export async function listaDeTeste(
  { certificado, chave }: Emitido,
  revogados: readonly string[],
): Promise<Uint8Array<ArrayBuffer>> {
  // Node turns the PEM into the DER bytes that pkijs reads.
  const ler = (pem: string) => Certificate.fromBER(new Uint8Array(new X509Certificate(pem).raw))
  // Counts days from now, at 86,400,000 ms each. The list is dated yesterday and lasts seven days
  // more, so it is current whenever the test runs.
  const aos = (dias: number) => new Time({ type: 0, value: new Date(Date.now() + dias * 86_400_000) })
  const lista = new CertificateRevocationList({ version: 1, thisUpdate: aos(-1), nextUpdate: aos(7) })
  // Must equal the subject of the signing certificate, which is how a verifier ties the list to
  // its authority.
  lista.issuer = ler(pki.certificateToPem(certificado)).subject
  // With nobody revoked the field is left out, as the format does not allow an empty one, and the
  // 5,000 others stay out too. One revoked certificate gives 5,001 entries.
  if (revogados.length)
    lista.revokedCertificates = [...DE_OUTROS, ...revogados.map(pem => ler(pem).serialNumber)].map(
      userCertificate => new RevokedCertificate({ userCertificate, revocationDate: aos(-1) }),
    )
  // Forge writes the key in the older RSA form, and WebCrypto wants PKCS#8, so Node converts it.
  const pkcs8 = createPrivateKey(pki.privateKeyToPem(chave)).export({ type: 'pkcs8', format: 'der' })
  const algoritmo = { name: 'RSASSA-PKCS1-v1_5', hash: 'SHA-256' }
  const para = await crypto.subtle.importKey('pkcs8', new Uint8Array(pkcs8), algoritmo, false, ['sign'])
  await lista.sign(para, 'SHA-256')
  return new Uint8Array(lista.toSchema(true).toBER())
}
