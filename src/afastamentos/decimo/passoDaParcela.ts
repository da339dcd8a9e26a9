/*
 * Builds what is shown for one parcel of one company. If its closing is `fechada`, the stored
 * lines are returned, with the people left out of it and, in the January after, those whose amount
 * December changes. Otherwise the lines are computed as if closing now, and for a reopened parcel
 * the choice of people decides whose line is redone. `quemMudaria` supplies the comparison in both
 * cases.
 */
import type { BaseParaCalculo } from '@/data/base/linhas'
import type { Dia } from '@/data/calendario/dias'
import {
  comOQueSePagouAntes,
  type DecimoFechado,
  idDoDecimoFechado,
  type LinhaDoDecimoFechado,
  O_QUE_A_PARCELA_PAGA,
  type ParcelaDoDecimo,
  primeiroDiaDoDecimo,
  recebidoPelaParcela,
  VALORES_DO_DECIMO,
} from '@/folha/decimo/decimoFechado'
import { type EscolhaDaReaberta, escolhidosDaReaberta, type QuemMudaria } from '@/folha/fechamento/escolhaDaReaberta'
import { type AnoDoDecimo, linhasAFechar, type PessoaDoDecimo } from './itensDoDecimo'

interface Pedido {
  empresaId: string
  parcela: ParcelaDoDecimo
  escolha: EscolhaDaReaberta
  hoje: Dia
}

function quemMudaria(
  comoEstava: readonly LinhaDoDecimoFechado[],
  deHoje: readonly LinhaDoDecimoFechado[],
  parcela: ParcelaDoDecimo,
  valores: readonly (keyof LinhaDoDecimoFechado)[] = [...VALORES_DO_DECIMO, 'maternidadeCentavos'],
): QuemMudaria[] {
  const [antes, agora] = [comoEstava, deHoje].map(linhas => new Map(linhas.map(linha => [linha.funcionarioId, linha])))
  const campo = O_QUE_A_PARCELA_PAGA[parcela]
  // Today's people come first, then those found only in the earlier lines. For someone on both
  // sides the earlier line overwrites the value, so the name shown is the stored one.
  return [...new Map([...agora!, ...antes!])].flatMap(([id, { nome }]) => {
    const [paga, linha] = [antes!.get(id), agora!.get(id)]
    // A missing line counts as zero in each field, so a person who appears on one side only, with
    // nothing but zeros, is not reported.
    if (valores.every(valor => (paga?.[valor] ?? 0) === (linha?.[valor] ?? 0))) return []
    return {
      id,
      nome,
      pagoCentavos: paga ? recebidoPelaParcela(parcela, paga) : 0,
      deHojeCentavos: linha?.[campo] ?? 0,
    }
  })
}

/** Fechado em dezembro, o 13º completo não tinha as horas desse mês: em janeiro diz-se a quem elas mudam o que se pagou. */
function quemMudaComDezembro(
  pessoas: readonly PessoaDoDecimo[],
  doAno: AnoDoDecimo,
  fechamento: DecimoFechado,
  hoje: Dia,
  baseLegal: BaseParaCalculo,
): QuemMudaria[] {
  const { ano, parcela, empresaId, linhas } = fechamento
  if (parcela !== 'anual' || !hoje.startsWith(`${ano + 1}-01`)) return []
  const reaberto: DecimoFechado = { ...fechamento, situacao: 'reaberta', reabertaEm: `${hoje}T12:00:00.000Z` }
  // The swap is by object identity, so `fechamento` must be the very object held in
  // `doAno.fechamentos`. The reopened copy exists just for this calculation.
  const fechamentos = doAno.fechamentos.map(um => (um === fechamento ? reaberto : um))
  const refeitas = linhasAFechar(pessoas, { ...doAno, fechamentos, parcela, empresaId }, baseLegal)
  return quemMudaria(linhas, refeitas, parcela, [O_QUE_A_PARCELA_PAGA[parcela]])
}

/** Uma parcela da empresa como está: fechada, ou o que pagaria se fechasse agora. */
export function passoDaParcela(
  pessoas: readonly PessoaDoDecimo[],
  doAno: AnoDoDecimo,
  { empresaId, parcela, escolha, hoje }: Pedido,
  baseLegal: BaseParaCalculo,
) {
  const { ano, fechamentos } = doAno
  const fechamento = fechamentos.find(({ id }) => id === idDoDecimoFechado(ano, parcela, empresaId))
  const pedido = { ...doAno, parcela, empresaId }
  const deHoje = linhasAFechar(pessoas, pedido, baseLegal)
  if (fechamento?.situacao === 'fechada') {
    const jaTemOCompleto = fechamentos.some(f => f.ano === ano && f.parcela === 'anual' && f.empresaId === empresaId)
    const admissaoDe = new Map(pessoas.map(({ funcionarioId, entrada }) => [funcionarioId, entrada.admissao ?? '']))
    // Da 1ª parcela, quem entrou depois dela, ou já passou ao 13º completo, recebe tudo na 2ª.
    const deviaEstar = ({ funcionarioId }: LinhaDoDecimoFechado) =>
      parcela === 'anual' || (!jaTemOCompleto && admissaoDe.get(funcionarioId)! <= fechamento.pagamentoEm)
    const fora = deHoje.filter(deviaEstar).map(({ nome }) => nome)
    const mudariam = quemMudaComDezembro(pessoas, doAno, fechamento, hoje, baseLegal)
    return { fechamento, fechada: true, linhas: fechamento.linhas, fora, mudariam, escolhidos: null }
  }
  // `null` means nobody was singled out and today's lines are used. A list, even an empty one,
  // makes `linhasAFechar` run again with that choice.
  const comEscolhidos = (quais: readonly string[] | null) => {
    const linhas = quais ? linhasAFechar(pessoas, { ...pedido, escolhidos: quais }, baseLegal) : deHoje
    return fechamento ? comOQueSePagouAntes(linhas, fechamento) : linhas
  }
  // The empty list gives the baseline: the parcel with no one chosen to be redone. Comparing it
  // with today's lines shows whom the reopening could affect.
  const comoEstava = fechamento ? comEscolhidos([]) : []
  const mudariam = fechamento ? quemMudaria(comoEstava, deHoje, parcela) : []
  const escolhidos = fechamento
    ? escolhidosDaReaberta(mudariam, escolha, primeiroDiaDoDecimo(fechamento) <= hoje)
    : null
  return { fechamento, fechada: false, linhas: comEscolhidos(escolhidos), fora: [], mudariam, escolhidos }
}

export type PassoDaParcela = ReturnType<typeof passoDaParcela>
