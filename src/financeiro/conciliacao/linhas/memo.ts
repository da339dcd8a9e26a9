import { capitalizarSeMaiusculas } from '@/cadastro/empresas/textoDeFora'
import { mascararCpf } from '@/convencoes/contracheques/documento'
import { normalizarTexto, palavras, soDigitos } from '@/data/texto/basico'
import { cnpjValido, cpfValido, formatarCnpj, limparDocumento } from '@/data/texto/documento'
import type { ContaFinanceira } from '../../contas/tipos'

export interface DocumentoDoMemo {
  tipo: 'CPF' | 'CNPJ'
  digitos: string
  mascarado: string
}

const DOCUMENTOS =
  /(?<![a-z\d])(?:[a-z\d]{2}\.?[a-z\d]{3}\.?[a-z\d]{3}\/?[a-z\d]{4}-?\d{2}|\d{3}\.?\d{3}\.?\d{3}-?\d{2})(?![a-z\d])/gi

// Só os verificadores separam um CPF de um número de conta ou de autenticação do mesmo tamanho.
const ehDocumento = (trecho: string) => cpfValido(trecho) || cnpjValido(trecho)

const semDocumentos = (texto: string) => texto.replace(DOCUMENTOS, trecho => (ehDocumento(trecho) ? ' ' : trecho))

export function documentoDoMemo(memo: string): DocumentoDoMemo | null {
  const digitos = limparDocumento(memo.match(DOCUMENTOS)?.find(ehDocumento))
  if (!digitos) return null
  const cpf = digitos.length === 11 && mascararCpf(digitos)
  return cpf ? { tipo: 'CPF', digitos, mascarado: cpf } : { tipo: 'CNPJ', digitos, mascarado: formatarCnpj(digitos) }
}

const MEIOS = 'pix|ted|doc|tef|transf|transferencia|pagto|pgto|pagamento|boleto|sispag|deb|debito|compra|recebimento'
const COMPLEMENTOS =
  'enviad[oa]|recebid[oa]|emitid[oa]|efetuado|pago|aut|autorizado|automatico|eletronic[oa]|cartao|qrs|qr code|fornecedor(?:es)?|salarios?|titulo|de boleto'
const PREFIXO = new RegExp(`^(?:${MEIOS})\\.?(?: (?:- )?(?:${MEIOS}|${COMPLEMENTOS})\\.?)*(?: |$)`)

const NAO_SAO_NOME = new Set(
  'entre contas conta ag agencia cc c cp poupanca corrente mesma titularidade propria aplicacao resgate cpf cnpj'.split(
    ' ',
  ),
)

export function favorecidoDoMemo(memo: string): string {
  const texto = normalizarTexto(memo)
    .replace(/[|;:_*\s]+/g, ' ')
    .trim()
  if (!PREFIXO.test(texto)) return ''
  const nome = semDocumentos(texto.replace(PREFIXO, ''))
    .replace(/[^a-z]+/g, ' ')
    .trim()
    .replace(/^(para|de|do|da) /, '')
    .split(' ')
    .filter(palavra => !NAO_SAO_NOME.has(palavra))
    .join(' ')
  return nome.length >= 3 ? capitalizarSeMaiusculas(nome.toUpperCase()) : ''
}

const NAO_DISTINGUEM = new Set(['ltda', 'eireli', 'epp', 'dos', 'das'])

export const palavrasQueDistinguem = (nome: string): string[] =>
  palavras(nome).filter(palavra => palavra.length >= 3 && !NAO_DISTINGUEM.has(palavra))

/** O banco corta os nomes: bastam as duas primeiras palavras, e a segunda pode vir pela metade. */
export function comecoAparece([primeira, segunda]: readonly string[], doTexto: readonly string[]): boolean {
  if (!primeira || !doTexto.includes(primeira)) return false
  return !segunda || doTexto.some(palavra => palavra.length >= 3 && segunda.startsWith(palavra))
}

export const nomeAparece = (nome: string, texto: string): boolean =>
  comecoAparece(palavrasQueDistinguem(nome), palavras(texto))

const DIGITOS_DE_UMA_CONTA = 5

const formasDoNumero = (numero = '') => [soDigitos(numero), soDigitos(numero.replace(/-\w$/, ''))]

export function contaCitadaNoMemo(
  memo: string,
  contas: readonly ContaFinanceira[],
  contaDoExtratoId?: string,
): ContaFinanceira | null {
  const numeros = (semDocumentos(memo).match(/\d(?:[\d.-]*\d)?/g) ?? [])
    .map(soDigitos)
    .filter(numero => numero.length >= DIGITOS_DE_UMA_CONTA)
  if (!numeros.length) return null
  const citada = ({ id, ativo, conta, ofxAcctId }: ContaFinanceira) =>
    ativo !== false &&
    id !== contaDoExtratoId &&
    [...formasDoNumero(conta), ...formasDoNumero(ofxAcctId)].some(forma => numeros.includes(forma))
  return contas.find(citada) ?? null
}

const PAGA_UM_CARTAO =
  /\b(fat(ura)?|pagto|pgto|pagamento|deb aut|debito automatico)\b.*\bcart(ao|oes)\b|\bcartao\b.*\bfatura\b/
const COMPRA_COM_ELE = /\bcompra|\bcartao (de )?deb/

/** O cartão da casa cuja fatura esta saída paga: as compras feitas com ele já estão lançadas. */
export function cartaoPagoNoMemo(
  memo: string,
  contas: readonly ContaFinanceira[],
  contaDoExtratoId?: string,
): ContaFinanceira | null {
  const texto = palavras(memo).join(' ')
  if (!PAGA_UM_CARTAO.test(texto) || COMPRA_COM_ELE.test(texto)) return null
  const cartoes = contas.filter(
    ({ id, tipo, ativo }) => tipo === 'cartao' && ativo !== false && id !== contaDoExtratoId,
  )
  return cartoes.find(({ apelido }) => nomeAparece(apelido, memo)) ?? cartoes[0] ?? null
}
