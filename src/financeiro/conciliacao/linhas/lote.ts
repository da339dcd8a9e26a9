/*
 * Decides which statement lines may be handled together, words the confirmation and runs the
 * batch. Each kind of batch gives separar its own reason for refusal, and separar returns the
 * accepted lines, their total and the refused ones with their motives. The accepted lines then go
 * to executarLote, which acts on them in sequence and reports counts that textoDoFimDoLote turns
 * into the closing message.
 */
import { agruparPor } from '@/data/empresa/agruparPor'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { estaFeita, type LinhaNaTela } from './tipos'

export type TipoDeLote = 'aceite' | 'criar' | 'ignorar'

export interface LoteDeLinhas {
  itens: LinhaNaTela[]
  totalCentavos: number
  fora: { fitid: string; motivo: string }[]
}

export interface AndamentoDoLote {
  feitas: number
  falhas: number
  total: number
}

/** Em valor absoluto: uma entrada e uma saída iguais não somam zero. */
export const somaDasLinhas = (linhas: readonly LinhaNaTela[]): number =>
  linhas.reduce((soma, { valorCentavos }) => soma + Math.abs(valorCentavos), 0)

/**
 * The callback returns the motive for leaving a line out, or undefined to let it in. Lines already
 * done are refused first, so callbacks need not check for that.
 */
function separar(linhas: readonly LinhaNaTela[], motivoDeFicarFora: (linha: LinhaNaTela) => string | undefined) {
  const itens: LinhaNaTela[] = []
  const fora: LoteDeLinhas['fora'] = []
  for (const linha of linhas) {
    const motivo = estaFeita(linha) ? 'já está feita' : motivoDeFicarFora(linha)
    if (motivo) fora.push({ fitid: linha.fitid, motivo })
    else itens.push(linha)
  }
  return { itens, fora, totalCentavos: somaDasLinhas(itens) }
}

/**
 * Joins side and id, so titles from different sides cannot be confused by equal ids.
 */
const tituloSugerido = ({ sugestaoUnica }: LinhaNaTela) => sugestaoUnica && `${sugestaoUnica.lado}:${sugestaoUnica.id}`

export function loteDeAceite(linhas: readonly LinhaNaTela[]): LoteDeLinhas {
  // Groups all the lines received, even those refused for other reasons, so one of them can still
  // make a title count as repeated.
  const porTitulo = agruparPor(linhas, tituloSugerido)
  return separar(linhas, linha => {
    if (linha.alerta) return 'pode ser a mesma transação já baixada — confira no detalhe'
    if (!linha.sugestaoUnica || linha.situacao !== 'exata') return 'não tem sugestão exata e única'
    // Neither line wins a shared title: both stay out. The lookup comes after the check for a
    // suggestion, so the key exists.
    if (porTitulo.get(tituloSugerido(linha))!.length > 1)
      return `${linha.sugestaoUnica.descricao} aparece em mais de uma linha`
  })
}

export const loteDeDespesas = (linhas: readonly LinhaNaTela[]): LoteDeLinhas =>
  separar(linhas, ({ valorCentavos, alerta, situacao }) => {
    // Zero is refused here too.
    if (valorCentavos >= 0) return 'é entrada — o recebimento precisa do cliente, faça pelo detalhe'
    if (alerta) return 'pode ser a mesma transação já baixada'
    if (situacao !== 'sem')
      return 'tem sugestão (lançamento que já existe, parte da folha ou transferência) — confira no detalhe'
  })

/** A que se sugere a todas; vazia, se uma só pede outra. */
export function categoriaDeTodas(linhas: readonly LinhaNaTela[]): string {
  // A line without a suggestion adds its own empty value to the set, so it counts as disagreement.
  const [primeira, ...outras] = new Set(linhas.map(({ categoriaSugeridaId }) => categoriaSugeridaId))
  return (!outras.length && primeira) || ''
}

export const loteDeIgnorar = (linhas: readonly LinhaNaTela[]): LoteDeLinhas => separar(linhas, () => undefined)

/** `complemento` é o motivo de ignorar, ou o nome da categoria. */
export function textoDoLote(tipo: TipoDeLote, { itens, totalCentavos }: LoteDeLinhas, complemento = ''): string {
  const linhas = pluralizar(itens.length, 'linha', 'linhas')
  const somando = `somando ${formatarCentavos(totalCentavos)}`
  if (tipo === 'aceite')
    return `Conciliar ${linhas} com o título sugerido de cada uma, ${somando}. Cada título fica baixado com a data do banco.`
  if (tipo === 'ignorar')
    return `Ignorar ${linhas}, ${somando}, com o motivo "${complemento.trim() || '…'}". Nenhum dinheiro é lançado; dá para desfazer uma a uma.`
  const despesas = pluralizar(itens.length, 'despesa já paga', 'despesas já pagas')
  return `Criar ${despesas}${complemento && ` em "${complemento}"`}, ${somando}, cada uma ligada à sua linha do banco.`
}

/** Uma linha de cada vez: a que falha não para as seguintes. */
export async function executarLote(
  itens: readonly LinhaNaTela[],
  agir: (linha: LinhaNaTela) => Promise<boolean>,
  aoAndar: (andamento: AndamentoDoLote) => void,
): Promise<AndamentoDoLote> {
  const andamento = { feitas: 0, falhas: 0, total: itens.length }
  // Announces the zeros before any work. Each call gets a copy, so later increments do not alter
  // what the caller kept.
  aoAndar({ ...andamento })
  for (const linha of itens) {
    // Failure means agir resolving to false; a rejected promise ends the loop.
    andamento[(await agir(linha)) ? 'feitas' : 'falhas']++
    aoAndar({ ...andamento })
  }
  return andamento
}

export const textoDoFimDoLote = ({ feitas, falhas, total }: AndamentoDoLote): string =>
  falhas
    ? `${feitas} de ${total} feitas — ${falhas} não foram (o motivo de cada uma apareceu acima).`
    : `${pluralizar(feitas, 'linha feita', 'linhas feitas')} em lote.`
