/*
 * Holds the checks that stop a payroll from being closed, or a paid person's month from being
 * redone, when that would pay something twice or override a choice of the company. Most return the
 * message to show, or null when there is no obstacle. They compare what was paid (pagas) with the
 * new calculation and with the settlements made outside the month (acertos). The closing checks
 * take the plan, where escolhidos limits who is redone; the two for reopening look at a single
 * person. None of them changes data.
 */
import type { Ferias } from '@/afastamentos/tipos'
import type { Dia } from '@/data/calendario/dias'
import { chavesDe } from '@/data/empresa/chavesDe'
import { somaDe } from '@/data/empresa/somaDe'
import { comInicialMaiuscula, emLista } from '@/data/texto/basico'
import { empresasOferecidas } from '@/shell/empresa/empresasOferecidas'
import type { ContextoDaFolha } from '../calculo/contexto'
import type { PessoaDaPrevia } from '../calculo/pessoaDaPrevia'
import { adiantamentoPedido, descontosPedidos } from '../calculo/resultado'
import type { ResultadoDaFolha } from '../calculo/tipos'
import { type Acerto, comoSeCancela, ondeSeAcertou } from '../diferencas/acertos'
import { DEVOLUCOES, type Devolucao } from '../diferencas/comoReabrir'
import { mudancaDeAfastamento } from '../diferencas/mudancaDeAfastamento'
import { type CabecalhoDaFolha, folhaFechadaVigente, type LinhaDaFolhaFechada } from '../folhaFechada'
import type { NaturezaDoLancamento } from '../lancamentos/naturezas'
import type { LinhaAFechar } from './montarFolhaFechada'
import type { PlanoDoFechamento } from './planoDoFechamento'

export const JA_FECHADA = 'Esta competência já está fechada. Reabra antes de fechar de novo.'

/**
 * Keeps messages short: five names become the first three followed by " e mais 2", and exactly
 * three are listed with no ending.
 */
export const primeirosNomes = (nomes: readonly string[]): string =>
  nomes.slice(0, 3).join(', ') + (nomes.length > 3 ? ` e mais ${nomes.length - 3}` : '')

type MesPedido = Pick<ContextoDaFolha, 'competencia' | 'empresaId' | 'fechadas'>

/**
 * A reopened closing is not in force, so it does not count as closed here.
 */
export const jaEstaFechada = ({ fechadas, competencia, empresaId }: MesPedido): boolean =>
  !!folhaFechadaVigente(fechadas, competencia, empresaId)

export function travaDaEmpresa(mes: MesPedido & Pick<ContextoDaFolha, 'empresas'>): string | null {
  // With a company chosen there is nothing to ask; whether it is already closed is answered by
  // jaEstaFechada.
  if (mes.empresaId) return null
  // Two or more companies on offer require a choice. With a single one the code goes on, and any
  // closing of the month that was not reopened blocks, whichever company it carries.
  if (empresasOferecidas(mes.empresas).length > 1)
    return 'Escolha no topo QUAL empresa está fechando. A folha é por CNPJ — cada uma tem a sua guia e o seu eSocial, e cada uma fecha a sua.'
  // O fechamento de todas ao lado do de uma empresa contaria o FGTS e as contas dela duas vezes.
  return mes.fechadas.some(folha => folha.competencia === mes.competencia && !folha.reabertaEm) ? JA_FECHADA : null
}

export function mudouOAfastamento({ pagas }: PlanoDoFechamento, { func, r }: PessoaDaPrevia): boolean {
  // Someone absent from pagas has no earlier payment to compare with, so the answer is false even
  // if there is an absence in the month.
  const paga = pagas.get(func.id)
  return !!paga && !!mudancaDeAfastamento(paga.r, r)
}

export const SEM_PERMISSAO_DO_AFASTAMENTO =
  'refazer essa pessoa pede a permissão "Recalcular por afastamento o mês já pago"'

/** Por que não se refaz quem teve o afastamento mudado depois do pagamento; nulo, quando se pode. */
export function porQueNaoRefaz({ config }: ContextoDaFolha, podeRefazer: boolean): string | null {
  // The company's setting comes before the personal permission: with 'nunca', even a user who may
  // redo is refused.
  if (config.refazerPorAfastamento === 'nunca') return 'a empresa escolheu manter o valor pago (Parâmetros DP)'
  return podeRefazer ? null : SEM_PERMISSAO_DO_AFASTAMENTO
}

export function travaDoAfastamento(plano: PlanoDoFechamento, pessoas: readonly PessoaDaPrevia[], podeRefazer: boolean) {
  const porque = porQueNaoRefaz(plano.contexto, podeRefazer)
  // Without escolhidos everyone is redone. With it, a person left out keeps the paid amount and
  // cannot trigger the block.
  const refeitas = pessoas.filter(({ func }) => !plano.escolhidos || plano.escolhidos.has(func.id))
  const nomes = refeitas.filter(pessoa => mudouOAfastamento(plano, pessoa)).map(({ func }) => func.nome)
  // Both are needed: a reason to refuse and at least one person affected. A changed absence passes
  // when the user may redo it.
  if (!porque || !nomes.length) return null
  return `${primeirosNomes(nomes)}: o afastamento mudou depois do pagamento, e ${porque}. Use "Só as pessoas marcadas" sem ela.`
}

/**
 * The default list lets callers pass the result of a Map lookup directly. Settlements whose vale
 * is false are ignored, so a cancelled one stops blocking.
 */
export const queValem = (acertos: readonly Acerto[] = [], natureza: NaturezaDoLancamento): Acerto[] =>
  acertos.filter(acerto => acerto.vale && acerto.natureza === natureza)

type OQueFechou = Pick<ContextoDaFolha, 'fechadas' | 'hoje'>

/** Só se aconselha a cancelar o que ainda se cancela: o que já se pagou fica. */
export const seCancelam = (conselho: string, acertos: readonly Acerto[], { fechadas, hoje }: OQueFechou): string =>
  acertos.every(acerto => comoSeCancela(acerto, fechadas, hoje)) ? conselho : ''

interface NomeComAcertos {
  nome: string
  acertos: readonly Acerto[]
}

const dizerQuem = (pessoas: readonly NomeComAcertos[]): string => primeirosNomes(pessoas.map(({ nome }) => nome))

/** Refeito com o salário de hoje, o mês pagaria outra vez o aumento que já se pagou à parte. */
export function travaDaDiferencaSalarial(
  { escolhidos, pagas, contexto }: PlanoDoFechamento,
  pessoas: readonly PessoaDaPrevia[],
  acertosDe: ReadonlyMap<string, readonly Acerto[]>,
): string | null {
  // Closing only the marked people keeps the salary already paid, so the raise cannot enter twice
  // and the check does not apply.
  if (escolhidos) return null
  const comDiferenca = pessoas.flatMap(({ func: { id, nome } }) => {
    // Somebody not yet paid this month is skipped: there is no paid salary for the difference to
    // have been added to.
    const acertos = pagas.has(id) ? queValem(acertosDe.get(id), 'diferencaSalarial') : []
    return acertos.length ? { nome, acertos } : []
  })
  if (!comDiferenca.length) return null
  // All settlements are pooled before the advice is chosen. If one of two can no longer be
  // cancelled, the suggestion to cancel is left out for the whole message.
  const acertos = comDiferenca.flatMap(pessoa => pessoa.acertos)
  return `${dizerQuem(comDiferenca)}: a diferença salarial deste mês já foi paga ou lançada. Feche com "Só as pessoas marcadas", que mantém o salário pago${seCancelam(', ou cancele antes a diferença', acertos, contexto)}.`
}

/** Refeito, o mês pagaria outra vez as horas que chegaram depois das férias e já se acertaram à parte. */
export function travaDasHorasDasFerias(
  { escolhidos, pagas, contexto }: PlanoDoFechamento,
  linhas: readonly LinhaAFechar[],
  acertosDe: ReadonlyMap<string, readonly Acerto[]>,
): string | null {
  const comDiferenca = linhas.flatMap(({ funcionarioId: id, funcionarioNome: nome, r }) => {
    const paga = pagas.get(id)
    // The opposite case from the salary check: it applies just to people marked for redoing. With
    // 100 paid and 150 now, a valid settlement blocks; with 100 in both, the month would pay
    // nothing more and it passes.
    const paraMais = paga && escolhidos?.has(id) && r.diferencaDeFerias > paga.r.diferencaDeFerias
    const acertos = paraMais ? queValem(acertosDe.get(id), 'diferencaSalarial') : []
    return acertos.length ? { nome, acertos } : []
  })
  if (!comDiferenca.length) return null
  const acertos = comDiferenca.flatMap(pessoa => pessoa.acertos)
  return `${dizerQuem(comDiferenca)}: a diferença das férias deste mês já foi paga ou lançada. Use "Só as pessoas marcadas" sem ela${seCancelam(', ou cancele antes a diferença', acertos, contexto)}.`
}

const O_QUE_FALTA = 'o que falta em "Corrigir sem reabrir"; o que lá só se mostra, lance-o à mão num mês aberto.'

/** O mesmo, de quem se reabre sozinho: depois de reaberto, já não se podia deixar de fora. */
export function travaDeReabrirQuemRecebeuAsHoras(
  acertos: readonly Acerto[] | undefined,
  paga: LinhaDaFolhaFechada | undefined,
  ferias: readonly Ferias[],
  oQueFechou: OQueFechou,
): string | null {
  // Compares each vacation receipt in the paid month with the current vacation of the same id. A
  // missing value counts as 0, so nothing paid then and 5000 cents now means more hours arrived,
  // while a vacation no longer found does not. Without a paid line there is nothing to compare and
  // the result is null.
  const chegaramMais = paga?.r.ferias?.recibos.some(({ feriasId, mediaDepoisCentavos }) => {
    const deAgora = ferias.find(({ id }) => id === feriasId)?.valores?.mediaDepoisCentavos
    return (deAgora ?? 0) > (mediaDepoisCentavos ?? 0)
  })
  const diferencas = queValem(acertos, 'diferencaSalarial')
  // More hours alone do not block. They must also have been settled separately, otherwise redoing
  // the month is the way to pay them.
  if (!chegaramMais || !diferencas.length) return null
  // When every settlement can be cancelled the text offers both ways out; otherwise it starts at
  // "Acerte" and leaves only the correction without reopening.
  const saida = `${seCancelam('Cancele antes essa diferença, ou acerte', diferencas, oQueFechou) || 'Acerte'} ${O_QUE_FALTA}`
  return `As horas que chegaram depois das férias deste mês já se pagaram ou lançaram à parte: refazer o mês as pagaria outra vez. ${saida}`
}

type LevaMenos = (agora: ResultadoDaFolha, pago: ResultadoDaFolha) => boolean

/** Um a um: outro desconto que entrasse no mês esconderia o que saiu. */
const levaMenosDeUmDesconto: LevaMenos = (agora, pago) => {
  // Adds up the discounts that share a description before comparing, so one discount split into
  // two entries of the same total is not taken as a drop.
  const pediu = (r: ResultadoDaFolha, nome: string) =>
    somaDe(descontosPedidos(r), ({ descricao, valorCentavos }) => (descricao === nome ? valorCentavos : 0))
  // One decrease is enough. With a loan of 200 paid, then 150 now plus a new 80 discount, the
  // total rises from 200 to 230, yet the loan fell and the answer is true. Discounts that carry a
  // verba stay out of the comparison by description.
  return (
    adiantamentoPedido(agora) < adiantamentoPedido(pago) ||
    agora.descontoVT < pago.descontoVT ||
    agora.descontoVR < pago.descontoVR ||
    descontosPedidos(pago).some(({ descricao, verba }) => !verba && pediu(agora, descricao) < pediu(pago, descricao))
  )
}

/** O que, depois de devolvido, o mês refeito já não leva. */
const LEVA_MENOS: Record<Devolucao, LevaMenos> = {
  // Income tax is a single amount, so a direct comparison is enough: 300 paid and 250 now means 50
  // less is taken. The other return covers several discounts and needs the item by item test.
  estornoIrrfAnterior: (agora, pago) => agora.irrf < pago.irrf,
  estornoDescontoAnterior: levaMenosDeUmDesconto,
}

const oQueSeDevolveu = (natureza: Devolucao): string =>
  `${DEVOLUCOES[natureza].oQue} ${DEVOLUCOES[natureza].aMais} neste mês`

/** Refeito, o mês já leva menos: quem recebeu de volta o que se levou a mais recebia-o duas vezes. */
export function travaDoQueSeDevolveu(
  { escolhidos, pagas, contexto }: PlanoDoFechamento,
  linhas: readonly LinhaAFechar[],
  acertosDe: ReadonlyMap<string, readonly Acerto[]>,
): string | null {
  // People outside escolhidos keep the paid result, so a refund they received is not repeated.
  const refeitas = linhas.filter(({ funcionarioId }) => !escolhidos || escolhidos.has(funcionarioId))
  // Goes through the kinds of return one at a time and stops at the first with somebody affected.
  // If both kinds block, the second message appears only after the first is solved.
  for (const natureza of chavesDe(DEVOLUCOES)) {
    const comDevolucao = refeitas.flatMap(({ funcionarioId: id, funcionarioNome: nome, r }) => {
      const paga = pagas.get(id)
      // Three things must meet: the person was paid, the new result takes less than the paid one,
      // and a valid return of that same kind exists. If the discount is unchanged, redoing the
      // month repeats nothing and the return is no obstacle.
      const acertos = paga && LEVA_MENOS[natureza](r, paga.r) ? queValem(acertosDe.get(id), natureza) : []
      return acertos.length ? { nome, acertos } : []
    })
    const acertos = comDevolucao.flatMap(pessoa => pessoa.acertos)
    if (acertos.length)
      return `${dizerQuem(comDevolucao)}: ${oQueSeDevolveu(natureza)} já foi devolvido. Use "Só as pessoas marcadas" sem ela${seCancelam(', ou cancele antes a devolução', acertos, contexto)}.`
  }
  return null
}

export function travaDeReabrirQuemRecebeuDeVolta(
  acertos: readonly Acerto[] | undefined,
  fechadas: readonly CabecalhoDaFolha[],
  hoje: Dia,
): string | null {
  // No new result is received here, so amounts cannot be compared as in the closing check: a valid
  // return of either kind is enough to block. The first kind found is the one described.
  const devolucao = chavesDe(DEVOLUCOES).find(natureza => queValem(acertos, natureza).length)
  if (!devolucao) return null
  const devolvido = queValem(acertos, devolucao)
  const onde = devolvido.map(ondeSeAcertou)
  // Com uma parte já paga, cancelar as outras não deixa reabrir.
  const cancelam = devolvido.flatMap(acerto => comoSeCancela(acerto, fechadas, hoje) ?? [])
  // Cancelling is suggested only if each return has a way to be cancelled. With three returns and
  // two cancellable, the lengths differ and cancela is false, so the text starts at "Acerte". The
  // Set removes repeated instructions when several returns are cancelled the same way.
  const cancela = cancelam.length === devolvido.length && emLista([...new Set(cancelam)])
  const saida = `${cancela ? `Cancele antes ${cancela}, ou acerte` : 'Acerte'} ${O_QUE_FALTA}`
  // Places are also deduplicated, so two returns made in the same place are mentioned once.
  return `${comInicialMaiuscula(oQueSeDevolveu(devolucao))} já foi devolvido a esta pessoa ${emLista([...new Set(onde)])}: refazer o mês o devolveria outra vez. ${saida}`
}
