/*
 * Turns the bytes of a PKCS#12 file and its password into PEM strings, a CNPJ and an expiry
 * instant, or throws a refusal that says why not. The file is parsed to ASN.1, then opened into
 * bags of keys and certificates, from which the first matching pair is taken. Validity and CNPJ
 * are checked on that pair alone; the other certificates become the chain. The variant for a given
 * company does all this first and then compares CNPJ roots.
 */
import { createPrivateKey, X509Certificate } from 'node:crypto'
import { recusa } from '@nuvem/comum/erros'
import forge from 'node-forge'
import { diaNoFuso } from '@/data/calendario/fuso'
import { comPontoFinal } from '@/data/texto/basico'
import { formatarCnpj, raizDaInscricao } from '@/data/texto/documento'
import type { Certificado } from './certificado'

const { asn1, pkcs12, pki, util } = forge
type Asn1 = forge.asn1.Asn1

export const OID_DO_CNPJ = '2.16.76.1.3.3'

const partesDe = (no: Asn1 | undefined): Asn1[] => (Array.isArray(no?.value) ? no.value : [])
/**
 * Flattens a node to its text leaves in document order, which is why `cnpjDo` can read the type at
 * position 0 and the value at 1.
 */
const folhasDe = (no: Asn1): string[] => (typeof no.value === 'string' ? [no.value] : no.value.flatMap(folhasDe))
const dataPorExtenso = (data: Date) => diaNoFuso(data).split('-').reverse().join('/')

function estruturaDo(arquivo: Buffer): Asn1 {
  try {
    const estrutura = asn1.fromDer(arquivo.toString('binary'))
    // A PKCS#12 file opens with its version, the integer 3, held in a single byte. Other valid
    // DER, such as a bare certificate, stops here.
    if (partesDe(estrutura)[0]?.value === '\x03') return estrutura
  } catch {}
  throw recusa('Este arquivo não é um certificado A1 (.pfx ou .p12).')
}

function abrirComASenha(estrutura: Asn1, senha: string): forge.pkcs12.Bag[] {
  // Nos arquivos em AES a cifra quer a senha em UTF-8 e o selo em UTF-16: com acento, só se abre sem o selo.
  const semSelo = { ...estrutura, value: partesDe(estrutura).slice(0, 2) }
  const emUtf8 = util.encodeUtf8(senha)
  // The password as typed goes first, with the whole file. The second attempt exists only when
  // UTF-8 changes the password: "ação" gets two, "abc" gets one.
  const jeitos = [[estrutura, senha] as const, ...(emUtf8 === senha ? [] : [[semSelo, emUtf8] as const])]
  for (const [conteudo, segredo] of jeitos)
    try {
      return pkcs12.pkcs12FromAsn1(conteudo, false, segredo).safeContents.flatMap(({ safeBags }) => safeBags)
    } catch {}
  throw recusa('A senha não abre este certificado.')
}

function cnpjDo(certificado: forge.pki.Certificate): string | undefined {
  const { value } = (certificado.getExtension('subjectAltName') ?? {}) as { value?: string }
  const oid = asn1.oidToDer(OID_DO_CNPJ).getBytes()
  const nomes = value ? partesDe(asn1.fromDer(value, { decodeBitStrings: false } as never)).map(folhasDe) : []
  // Twelve digits or capital letters and two check digits, so 12ABC34501DE35 is accepted as well
  // as an all-numeric CNPJ. Without the name of that type the result is undefined.
  return /[0-9A-Z]{12}\d{2}/.exec(nomes.find(([tipo]) => tipo === oid)?.[1] ?? '')?.[0]
}

/** Abre o arquivo e recusa, dizendo o que há com ele, o que não serve. A senha não é guardada. */
export function abrirA1(arquivo: Buffer, senha: string): Certificado {
  const conteudo = abrirComASenha(estruturaDo(arquivo), senha)
  const chaves = conteudo.flatMap(({ key }) => (key ? pki.privateKeyToPem(key) : []))
  const certificados = conteudo.flatMap(({ cert }) => (cert ? { cert, pem: pki.certificateToPem(cert) } : []))
  // Every key is tried against every certificate, because the order inside the file says nothing
  // about which one is the holder's.
  const [par] = chaves.flatMap(chave =>
    certificados
      .filter(({ pem }) => new X509Certificate(pem).checkPrivateKey(createPrivateKey(chave)))
      .map(doTitular => ({ ...doTitular, chave })),
  )
  if (!par) throw recusa('O arquivo não traz a chave privada do certificado. Exporte-o de novo, com a chave.')
  const { notBefore, notAfter } = par.cert.validity
  // The expiry instant itself already counts as expired, the same limit `estaVencido` uses.
  if (+notAfter <= Date.now()) throw recusa(`Este certificado venceu em ${dataPorExtenso(notAfter)}.`)
  if (+notBefore > Date.now()) throw recusa(`Este certificado só vale a partir de ${dataPorExtenso(notBefore)}.`)
  const cnpj = cnpjDo(par.cert)
  if (!cnpj) throw recusa('Este certificado não traz um CNPJ: envie o e-CNPJ da empresa.')
  const cadeia = certificados.map(({ pem }) => pem).filter(pem => pem !== par.pem)
  return { cnpj, validoAte: notAfter.toISOString(), chave: par.chave, titular: par.pem, cadeia }
}

/** O de uma empresa: recusa também o que é de outra. */
export function abrirCertificado(arquivo: Buffer, senha: string, empresa: { nome: string; cnpj: string }): Certificado {
  const certificado = abrirA1(arquivo, senha)
  const { cnpj } = certificado
  // Only the roots are compared, so the certificate of one establishment serves another of the
  // same root.
  if (raizDaInscricao(1, cnpj) !== raizDaInscricao(1, empresa.cnpj))
    throw recusa(
      `Este certificado é do CNPJ ${formatarCnpj(cnpj)}, de outra raiz que a de ${comPontoFinal(empresa.nome)}`,
    )
  return certificado
}
