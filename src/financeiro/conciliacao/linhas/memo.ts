import { capitalizarSeMaiusculas } from '@/cadastro/empresas/textoDeFora'
import { normalizarTexto, palavras, paraComparar, soDigitos } from '@/data/texto/basico'
import { cnpjValido, cpfValido, formatarCnpj, limparDocumento } from '@/data/texto/documento'
import { mascararCpf } from '@/folha/contracheques/documento'
import type { ContaFinanceira } from '../../contas/tipos'

export interface DocumentoDoMemo {
  tipo: 'CPF' | 'CNPJ'
  digitos: string
  mascarado: string
}

const DOCUMENTOS =
  /(^|[^a-z\d])([a-z\d]{2}\.?[a-z\d]{3}\.?[a-z\d]{3}\/?[a-z\d]{4}-?\d{2}|\d{3}\.?\d{3}\.?\d{3}-?\d{2})(?![a-z\d])/gi

// Só os verificadores separam um CPF de um número de conta ou de autenticação do mesmo tamanho.
const ehDocumento = (trecho: string) => cpfValido(trecho) || cnpjValido(trecho)

export const semDocumentos = (texto: string) =>
  texto.replace(DOCUMENTOS, (trecho, antes: string, numero: string) => (ehDocumento(numero) ? `${antes} ` : trecho))

export function documentoDoMemo(memo: string): DocumentoDoMemo | null {
  const numeros = Array.from(memo.matchAll(DOCUMENTOS), ([, , numero]) => numero!)
  const digitos = limparDocumento(numeros.find(ehDocumento))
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

/** O que se levou ao balcão, ou de lá se trouxe: um Pix, ou uma compra no cartão, nunca é uma nota que se contou. */
export const podeSerEmDinheiro = (memo: string): boolean =>
  /\b(saque|dep|depos\w*)\b/.test(normalizarTexto(memo)) ||
  (!PREFIXO.test(normalizarTexto(memo)) && !documentoDoMemo(memo))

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

const LIGAM = new Set('de da do dos das e'.split(' '))
const DIZEM_QUE_FIRMA_E = new Set('ltda eireli epp me sa'.split(' '))

/** Há bancos que colam o dia ao nome: "RITA COS05/04". */
export const partesDoTexto = (texto: string): string[] => normalizarTexto(texto).match(/\p{L}+|\d+/gu) ?? []

const queDistinguem = (partes: readonly string[]): string[] =>
  partes.filter(parte => !LIGAM.has(parte) && !DIZEM_QUE_FIRMA_E.has(parte))

export const partesDoNome = (nome: string): string[] => queDistinguem(partesDoTexto(nome))

/**
 * Quantas letras do nome de uma pessoa o texto traz: o primeiro nome e, ainda que só a inicial, outro dos que ela tem. Os dois já
 * em partes: uma folha tem milhares de nomes.
 */
export function letrasDaPessoa([primeiro, ...outros]: readonly string[], texto: readonly string[]): number {
  const aPartirDe = (inicio: number): number => {
    let [letras, vistos] = [0, 0]
    for (const parte of texto.slice(inicio + 1)) {
      const qual = outros.findIndex((outro, i) => i >= vistos && outro.startsWith(parte))
      if (qual < 0 && LIGAM.has(parte)) continue
      if (qual < 0) break
      // "PAULO CO" é antes Paulo Costa do que Paulo Barbosa Costa.
      letras += parte.length - (qual > vistos ? 0.5 : 0)
      vistos = qual + 1
    }
    return letras || !outros.length ? primeiro!.length + letras : 0
  }
  return Math.max(0, ...texto.flatMap((parte, i) => (parte === primeiro ? aPartirDe(i) : [])))
}

const DO_BANCO = new RegExp(`^(?:${MEIOS}|${COMPLEMENTOS}|cobranca|liquidacao)$`)
/** Da primeira palavra sozinha; da segunda, basta uma. */
export const LETRAS_DE_UM_NOME = 8

/** Os nomes que um texto do banco pode trazer, do mais comprido ao mais curto: os inteiros, e os que o banco cortou. */
export function nomesNoTexto(memo: string): { nome: string; cortado: boolean }[] {
  const texto = partesDoTexto(memo)
  const nomes = texto.flatMap((primeira, inicio) => {
    if (/\d/.test(primeira) || LIGAM.has(primeira)) return []
    const fim = texto.findIndex((parte, i) => i > inicio && (/\d/.test(parte) || NAO_SAO_NOME.has(parte)))
    const seguidas = texto.slice(inicio, fim < 0 ? undefined : fim)
    const dele = queDistinguem(seguidas)
    const inteiros = queDistinguem(texto.slice(inicio)).map((_, i, todas) => ({
      nome: todas.slice(0, i + 1).join(' '),
      cortado: false,
    }))
    // "CONDOMINIO E" tanto pode ser o começo de "Edifício" como um "e" que ficou no fim; "FIO D", o de "Fio de Ouro".
    const ultima = seguidas.at(-1)!
    const cortados = [LIGAM.has(ultima) ? [...dele, ultima] : [], dele, ultima === 'd' ? dele.slice(0, -1) : []]
      .filter(partes => partes[1] || (partes[0] && partes[0].length >= LETRAS_DE_UM_NOME))
      .map(partes => ({ nome: partes.join(' '), cortado: true }))
    return [...inteiros, ...cortados].filter(({ nome }) => !DO_BANCO.test(nome))
  })
  return nomes.sort((a, b) => b.nome.length - a.nome.length || Number(a.cortado) - Number(b.cortado))
}

/** Também o de quem o banco só escreve a primeira palavra, ou a inicial da segunda. */
export function nomeiaNoTexto(nome: string, memo: string): boolean {
  if (nomeAparece(nome, memo)) return true
  const inteiro = partesDoNome(nome).join(' ')
  return nomesNoTexto(memo).some(um => (um.cortado ? inteiro.startsWith(um.nome) : inteiro === um.nome))
}

const DIGITOS_DE_UMA_CONTA = 5

const formasDoNumero = (numero = '') => [soDigitos(numero), soDigitos(numero.replace(/-\w$/, ''))]

export function contaCitadaNoMemo(
  memo: string,
  contas: readonly ContaFinanceira[],
  contaDoExtratoId?: string,
): ContaFinanceira | null {
  if (!contas.length) return null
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
const COMPRA_NO_DEBITO = /\bcompra\b.*\b(cartao|deb|debito|elo|visa|mastercard|maestro)\b|\bcartao (de )?deb/

/** Paga-se na hora a quem está no balcão, e não uma conta que outro mandou. */
export const ehCompraNoDebito = (memo: string): boolean =>
  /compra|cart/i.test(memo) && COMPRA_NO_DEBITO.test(paraComparar(memo))

const PAGO_PELO_CODIGO = /\b(boletos?|titulos?|darf|gps|fgts|concess\w*|deb(ito)? aut\w*)\b/

/** O que se paga no balcão, ou por um código de barras: um salário, ainda que em nome de outro, vai sempre a uma conta. */
export const naoVaiAUmaPessoa = (memo: string): boolean =>
  ehCompraNoDebito(memo) || PAGO_PELO_CODIGO.test(normalizarTexto(memo))

/** O cartão da casa cuja fatura esta saída paga: as compras feitas com ele já estão lançadas. */
function cartaoPagoNoMemo(
  memo: string,
  contas: readonly ContaFinanceira[],
  contaDoExtratoId?: string,
): ContaFinanceira | null {
  const cartoes = contas.filter(
    ({ id, tipo, ativo }) => tipo === 'cartao' && ativo !== false && id !== contaDoExtratoId,
  )
  if (!cartoes.length) return null
  const texto = paraComparar(memo)
  if (!PAGA_UM_CARTAO.test(texto) || COMPRA_COM_ELE.test(texto)) return null
  return cartoes.find(({ apelido }) => nomeAparece(apelido, memo)) ?? cartoes[0] ?? null
}

/** A conta, ou o cartão, da casa para onde o texto diz que o dinheiro foi, ou de onde veio. */
export const contaDaCasaNoMemo = (
  { memo, valorCentavos }: { memo: string; valorCentavos: number },
  contas: readonly ContaFinanceira[],
  contaDoExtratoId?: string | null,
): ContaFinanceira | null =>
  contaCitadaNoMemo(memo, contas, contaDoExtratoId ?? undefined) ??
  (valorCentavos < 0 ? cartaoPagoNoMemo(memo, contas, contaDoExtratoId ?? undefined) : null)
