/*
 * Decides whether an invoice without a contract may be linked to one, and builds the patch that
 * would do it; nothing here writes to the database. `contratosParaLigar` offers the candidates,
 * and `conferirLigacaoAoContrato` runs the refusals of `motivoParaNaoLigar` and then splits: a
 * forecast invoice takes the withholdings of the contract, an issued one keeps its own and may get
 * a warning. `planoDeLigacaoEmLote` runs both over the unlinked forecasts, keeping its own tally
 * of what it has already linked so that later invoices see earlier choices.
 */
import type { BaseParaCalculo } from '@/data/base/linhas'
import type { Dia, Mes } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { faturaCancelada, faturaPrevista } from '@/data/empresa/faturas'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { compararTexto } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { contratosPorCliente } from '@/escalas/jornada/horarioDoPosto'
import { motivoBasta } from '../aprovar/alcadaDoFaturamento'
import { contratoDaFatura, recusaDeOutroCliente } from '../contratos/contratoNoMes'
import { deveOMes } from '../contratos/contratoSituacao'
import { duvidaDoQueCobra, type OQueCobra, respostaDoQueCobra } from '../contratos/mesCobrado'
import { saldoDaFatura } from '../fatura/dinheiroDaFatura'
import { normalizarCompetencia, paraCentavos } from '../fatura/leitura'
import { faturasVivasDoContratoNoMes } from '../fechamento/travaFaturamento'
import { comDeducoesDoMes } from '../retencoes/deducoes'
import { retencoesComALei } from '../retencoes/lei/compararComALei'
import type { ContextoDaLei } from '../retencoes/lei/fatosDaNota'
import type { Contrato, Fatura } from '../tipos'

interface PedidoDeLigacao {
  fatura: Fatura | null | undefined
  contrato: Contrato | null | undefined
  faturasDoMes: readonly Fatura[]
  motivo?: string
  hoje: Dia
  lei?: ContextoDaLei | null
  /** Com ele, a fatura que talvez não seja a do mês só se liga depois de alguém dizer o que é. */
  valorDoMesCentavos?: number
  cobra?: OQueCobra
}

/**
 * Test `recusa` first: a text means there is no patch, and null opens the other fields. `apagar`
 * is apart from `patch` because it names fields to remove, which a merge of values does not
 * express.
 */
export type LigacaoAoContrato =
  | { recusa: string }
  | { recusa: null; tipo: 'prevista' | 'emitida'; patch: Partial<Fatura>; apagar: 'retencoes'[]; avisos: string[] }

export const opcoesDeContrato = (contratos: readonly Contrato[]) =>
  contratos
    .map(({ id, numero, descricao }) => ({ id, rotulo: [numero, descricao].filter(Boolean).join(' · ') || id }))
    .sort((a, b) => compararTexto(a.rotulo, b.rotulo))

/** Os que o cliente tem no mês da fatura, e os que já não tem, pelos quais ainda se lhe cobra a mais. */
export function contratosParaLigar(fatura: Fatura, contratos: readonly Contrato[]) {
  const mes = normalizarCompetencia(fatura.competencia)
  // An invoice already linked, or without a client, gets no candidates. When its month cannot be
  // read, the status `Ativo` stands in for the check of the month.
  const valem =
    fatura.contratoId || !fatura.clienteId
      ? []
      : contratos.filter(um => (mes ? deveOMes(um, mes) : um.status === 'Ativo'))
  const { clienteId } = fatura
  const que = (adicional: boolean) =>
    opcoesDeContrato(valem.filter(um => !recusaDeOutroCliente(um, { competencia: mes, clienteId, adicional })))
  // The same filter runs twice, strictly and then as an additional charge, which also admits
  // former clients. What the second list has beyond the first is `jaNaoTem`.
  const [doMes, todos] = [que(false), que(true)]
  const jaNaoTem = todos.filter(({ id }) => !doMes.some(um => um.id === id))
  // A suggestion needs exactly one contract valid for the month; those in `jaNaoTem` are offered
  // but not suggested.
  return { sugerido: doMes.length === 1 ? doMes[0]!.id : null, opcoes: doMes, jaNaoTem }
}

/** A fatura de um contrato sai pela empresa dele. */
export const recusaDeOutraEmpresa = (
  fatura: Pick<Fatura, 'empresaId'>,
  doMes: Pick<Contrato, 'empresaId'>,
): string | null =>
  fatura.empresaId && doMes.empresaId && fatura.empresaId !== doMes.empresaId
    ? 'O contrato é de outra empresa do grupo — é a empresa que define o imposto e a numeração. Corrija a empresa da fatura (ou do contrato) antes.'
    : null

/**
 * The order of the checks decides which reason the person reads, and the later ones rely on the
 * earlier: the month must be readable before the term of the contract or the duplicates can be
 * looked at.
 */
function motivoParaNaoLigar(
  fatura: Fatura,
  contrato: Contrato,
  { faturasDoMes, valorDoMesCentavos, cobra }: PedidoDeLigacao,
): string | null {
  const mes = normalizarCompetencia(fatura.competencia)
  const numero = contrato.numero || contrato.id
  if (faturaCancelada(fatura)) return 'A fatura está cancelada — não se liga fatura cancelada.'
  if (fatura.contratoId)
    return `A fatura já está ligada a ${fatura.contratoId === contrato.id ? 'este' : 'outro'} contrato.`
  const deQuem = { competencia: mes, clienteId: fatura.clienteId, adicional: cobra === 'a-mais' }
  // Asked first in the lenient form: who fails even as an additional charge has no tie to the
  // contract. A former client passes here and meets the more precise refusal of the strict form
  // below.
  if (recusaDeOutroCliente(contrato, { ...deQuem, adicional: true }))
    return 'O contrato é de outro cliente — a fatura sairia no nome errado.'
  const deOutra =
    recusaDeOutroCliente(contrato, deQuem) ?? recusaDeOutraEmpresa(fatura, contratoDaFatura(contrato, deQuem))
  if (deOutra) return deOutra
  if (!mes) return 'A fatura não diz o mês de referência (competência) — corrija a fatura antes de ligar.'
  if (!deveOMes(contrato, mes)) return `O contrato ${numero} não vale em ${mesBr(mes)} (fora da vigência ou suspenso).`
  // An additional charge may stand beside the invoice of the month, so it skips the duplicate
  // check and the doubt about the amount. It has still had to pass the client, company and term
  // checks.
  if (cobra === 'a-mais') return null
  // The invoice itself is left out, or it could count as its own duplicate.
  const outras = faturasVivasDoContratoNoMes(faturasDoMes, contrato.id, mes).filter(({ id }) => id !== fatura.id)
  if (outras.length)
    return `O contrato ${numero} já tem a fatura ${outras.map(uma => uma.numero || uma.id).join(', ')} em ${mesBr(mes)} — ligar esta duplicaria a cobrança do mês. Se for cobrança a mais, lance como faturamento adicional.`
  // The doubt is raised when nobody has said what the invoice charges and the caller gave the
  // value of the month; an answer in `cobra` settles it.
  return cobra || valorDoMesCentavos === undefined ? null : duvidaDoQueCobra(fatura, valorDoMesCentavos)
}

export function conferirLigacaoAoContrato(pedido: PedidoDeLigacao, baseLegal?: BaseParaCalculo): LigacaoAoContrato {
  const { fatura, contrato, motivo, hoje, lei = null } = pedido
  if (!fatura) return { recusa: 'A fatura não existe mais — recarregue a página.' }
  if (!contrato) return { recusa: 'O contrato escolhido não existe mais — recarregue a página.' }
  // A que perdeu o contrato com o posto ainda diz que é uma cobrança a mais.
  const cobra = pedido.cobra ?? (fatura.adicional ? 'a-mais' : undefined)
  const recusa = motivoParaNaoLigar(fatura, contrato, { ...pedido, cobra })
  if (recusa) return { recusa }

  const valor = paraCentavos(fatura.valorCentavos)
  const prevista = faturaPrevista(fatura)
  const ligada = `Ligada ao contrato ${contrato.numero || contrato.id}`
  // With an answer, both marks are cleared before the new one is set, so an invoice marked
  // `adicional` and now answered as `o-mes` does not keep the two. Without one, neither is
  // touched. The company is filled in just when the invoice has none.
  const patch = {
    contratoId: contrato.id,
    ...(cobra && { adicional: undefined, cobraOMes: undefined, ...respostaDoQueCobra(cobra) }),
    ...(!fatura.empresaId && contrato.empresaId && { empresaId: contrato.empresaId }),
  }
  const doMes = (fatura.deducoesInss && comDeducoesDoMes(contrato, fatura.deducoesInss)) || contrato
  // A forecast is calculated as if issued today, even if it carries an issue date; an issued one
  // uses its own date, with today as the fallback.
  const datas = { emissao: (!prevista && fatura.dataEmissao) || hoje, vencimento: fatura.dataVencimento }
  // Null when there is no positive value. That refuses a forecast, while for an issued invoice it
  // merely skips the comparison.
  const conta = valor > 0 ? retencoesComALei(valor, doMes, lei, datas, baseLegal) : null

  if (prevista) {
    if (!conta) return { recusa: 'A prevista está sem valor (ou com valor ilegível) — corrija antes de ligar.' }
    if (conta.bloqueio) return { recusa: conta.bloqueio }
    const { gravadas } = conta
    const liquido = formatarCentavos(gravadas?.liquidoCentavos ?? valor)
    return {
      recusa: null,
      tipo: 'prevista',
      patch: { ...patch, ...(gravadas && { retencoes: gravadas }) },
      apagar: !gravadas && fatura.retencoes ? ['retencoes'] : [],
      avisos: [
        `${ligada}: a prevista passa a reter pelo contrato (líquido ${liquido}) e a nota usa o serviço fiscal dele.`,
      ],
    }
  }

  // Asked for after the other refusals, so nobody writes a reason for a link that could not be
  // made anyway.
  if (!motivoBasta(motivo))
    return {
      recusa:
        'A fatura já foi emitida: escreva por que está ligando ao contrato (fica registrado na fatura, com o seu nome).',
    }
  const avisos = [`${ligada}. A nota fiscal passa a usar o serviço fiscal do contrato.`]
  // For an issued invoice the two totals are compared and not applied: with 50,00 recorded and
  // 110,00 by the contract, a warning is added and `retencoes` stays out of the patch.
  const [gravado, peloContrato] = [fatura.retencoes, conta?.gravadas].map(uma => paraCentavos(uma?.totalRetidoCentavos))
  if (conta && !conta.bloqueio && gravado !== peloContrato) {
    const oQueFazer = saldoDaFatura(fatura)
      ? 'Se o valor está errado, corrija a fatura (com o motivo) antes de emitir a nota.'
      : 'Ela já foi paga: se o cliente reteve, registre em "Retenções do cliente".'
    avisos.push(
      `As retenções desta fatura emitida continuam as gravadas (${formatarCentavos(gravado!)}); pelo contrato seriam ${formatarCentavos(peloContrato!)}. ${oQueFazer}`,
    )
  }
  return { recusa: null, tipo: 'emitida', patch, apagar: [], avisos }
}

/**
 * As previstas sem contrato que têm um candidato só. A segunda do mesmo contrato e mês fica recusada e, para quem diz quanto
 * vale o mês, também a que talvez não seja a fatura dele: essas abrem-se uma a uma.
 */
export function planoDeLigacaoEmLote(
  faturas: readonly Fatura[],
  contratos: readonly Contrato[],
  hoje: Dia,
  valorDoMes?: (contrato: Contrato, mes: Mes) => number,
) {
  // `filter` gives a new array, so sorting leaves the caller's list alone. Month and then id make
  // the result independent of the order received: of two forecasts for one contract and month, the
  // lower id is tried first.
  const soltas = faturas
    .filter(uma => faturaPrevista(uma) && !uma.contratoId)
    .sort((a, b) => (a.competencia ?? '').localeCompare(b.competencia ?? '') || a.id.localeCompare(b.id))
  const contratoPorId = mapaPorId(contratos)
  const doCliente = contratosPorCliente(contratos)
  // Built from all the invoices and not just the loose ones, so one already linked blocks a second
  // in the same month.
  const doContrato = agruparPor(faturas, uma => uma.contratoId)
  const sozinhas: { faturaId: string; contratoId: string }[] = []
  const recusadas: { faturaId: string; motivo: string }[] = []
  const plano = { total: soltas.length, sozinhas, escolher: 0, semContrato: 0, recusadas }
  for (const fatura of soltas) {
    const { sugerido: contratoId, opcoes } = contratosParaLigar(fatura, doCliente.get(fatura.clienteId) ?? [])
    if (!contratoId) {
      // Several contracts leave the choice to a person; none counts as `semContrato`, even if a
      // former contract would accept an additional charge.
      plano[opcoes.length ? 'escolher' : 'semContrato']++
      continue
    }
    const faturasDoMes = doContrato.get(contratoId) ?? []
    const contrato = contratoPorId.get(contratoId)!
    const valorDoMesCentavos = valorDoMes?.(contrato, normalizarCompetencia(fatura.competencia))
    const { recusa } = conferirLigacaoAoContrato({ fatura, contrato, faturasDoMes, hoje, valorDoMesCentavos })
    if (recusa) {
      recusadas.push({ faturaId: fatura.id, motivo: recusa })
      continue
    }
    sozinhas.push({ faturaId: fatura.id, contratoId })
    // The accepted invoice joins its contract's group as if already linked. Without this, two
    // forecasts of the same month would both be accepted, since nothing is saved between one turn
    // and the next.
    doContrato.set(contratoId, [...faturasDoMes, { ...fatura, contratoId }])
  }
  return plano
}
