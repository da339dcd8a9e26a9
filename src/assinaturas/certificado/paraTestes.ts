import forge from 'node-forge'
import { type Emitido, emitir } from '@/esocial/servidor/governo/paraTestes'
import { OID_DO_CPF } from './servidor/certificadoDaPessoa'

const { asn1, pkcs12, pki } = forge
const { UNIVERSAL, CONTEXT_SPECIFIC } = asn1.Class

/** Uma raiz feita na hora, com uma autoridade abaixo dela. */
export function autoridadeDeTeste(nome = 'Autoridade de teste') {
  const deAutoridade = [{ name: 'basicConstraints', cA: true }]
  const raiz = emitir(`Raiz de ${nome}`, deAutoridade)
  const intermediaria = emitir(nome, deAutoridade, raiz)
  return { raizPem: pki.certificateToPem(raiz.certificado), intermediaria }
}

const doCpf = (cpf: string) => [
  asn1.create(UNIVERSAL, asn1.Type.OID, false, asn1.oidToDer(OID_DO_CPF).getBytes()),
  asn1.create(CONTEXT_SPECIFIC, 0, true, [
    asn1.create(UNIVERSAL, asn1.Type.OCTETSTRING, false, `01011980${cpf}${'0'.repeat(26)}`),
  ]),
]

interface Jeito {
  validoAte?: string
  senha?: string
}

/** O certificado A1 de uma pessoa: o arquivo, com a senha, e o que há dentro dele. */
export function certificadoDaPessoaDeTeste(
  emissor: Emitido,
  nome: string,
  cpf: string,
  { validoAte, senha = 'senha-do-a1' }: Jeito = {},
) {
  const nomes = asn1.create(UNIVERSAL, asn1.Type.SEQUENCE, true, [asn1.create(CONTEXT_SPECIFIC, 0, true, doCpf(cpf))])
  const dele = emitir(`${nome}:${cpf}`, [{ name: 'subjectAltName', value: nomes }], emissor, validoAte)
  const { certificado, chave } = dele
  const pfx = pkcs12.toPkcs12Asn1(chave, [emissor.certificado, certificado], senha, { algorithm: 'aes256' })
  return {
    pfx: new Uint8Array(Buffer.from(asn1.toDer(pfx).getBytes(), 'binary')),
    senha,
    chave: pki.privateKeyToPem(chave),
    titular: pki.certificateToPem(certificado),
    cadeia: [pki.certificateToPem(emissor.certificado)],
  }
}
