import { X509Certificate } from 'node:crypto'
import { fromBER } from 'asn1js'
import { Certificate } from 'pkijs'
import { cpfValido } from '@/data/texto/documento'

export const OID_DO_CPF = '2.16.76.1.3.1'
const OUTROS_NOMES = '2.5.29.17'
const LISTAS_DE_REVOGACAO = '2.5.29.31'
/** Antes do CPF vem a data de nascimento, com oito algarismos. */
const LUGAR_DO_CPF = [8, 19] as const

export interface DadosDoCertificado {
  /** O nome de quem o tem. */
  titular: string
  /** A autoridade que o emitiu. */
  ac: string
  /** Vazio num certificado que não é de pessoa. */
  cpf: string
}

interface No {
  valueBlock?: { value?: unknown; valueHexView?: Uint8Array; toString?: () => string }
}

/** Os textos e códigos de dentro de uma extensão, na ordem em que aparecem. */
function folhasDe(no: No): string[] {
  const { value, valueHexView } = no.valueBlock ?? {}
  if (Array.isArray(value) && value.length) return value.flatMap(folhasDe)
  if (typeof value === 'string') return [value]
  return valueHexView?.length ? [Buffer.from(valueHexView).toString('latin1')] : [String(no.valueBlock ?? '')]
}

function folhasDaExtensao(der: Uint8Array, oid: string): string[] {
  const extensao = Certificate.fromBER(new Uint8Array(der)).extensions?.find(({ extnID }) => extnID === oid)
  return extensao ? folhasDe(fromBER(extensao.extnValue.valueBlock.valueHexView).result as No) : []
}

const nomeComum = (nomes: string): string => /^CN=(.*)$/m.exec(nomes)?.[1]?.trim() ?? ''
const semNumero = (nome: string): string => nome.split(':')[0]!.trim()

function cpfDo(der: Uint8Array, nome: string): string {
  const folhas = folhasDaExtensao(der, OUTROS_NOMES)
  const doCampo = folhas[folhas.indexOf(OID_DO_CPF) + 1]?.slice(...LUGAR_DO_CPF) ?? ''
  if (folhas.includes(OID_DO_CPF) && cpfValido(doCampo)) return doCampo
  // Nem toda autoridade preenche o campo; o nome, que ela também confere, termina no mesmo número.
  const doNome = /:(\d{11})$/.exec(nome)?.[1] ?? ''
  return cpfValido(doNome) ? doNome : ''
}

export function lerCertificado(der: Uint8Array): DadosDoCertificado {
  const { subject, issuer } = new X509Certificate(der)
  const nome = nomeComum(subject)
  return { titular: semNumero(nome), ac: semNumero(nomeComum(issuer)), cpf: cpfDo(der, nome) }
}

/** Onde a autoridade publica os que deixaram de valer. */
export const listasDeRevogacaoDo = (der: Uint8Array): string[] =>
  folhasDaExtensao(der, LISTAS_DE_REVOGACAO).filter(folha => /^https?:\/\//.test(folha))
