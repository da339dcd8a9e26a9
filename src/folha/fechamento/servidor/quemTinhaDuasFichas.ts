/*
 * Warns about people who received the month through two records later merged into one. The
 * previous closing held in the plan is compared with the lines about to be closed, and whoever
 * already got more than the new net pay is summed up in a warning. People whose month another
 * company paid are reached separately, since they have no line here to compare.
 */
import { agruparPor } from '@/data/empresa/agruparPor'
import { somaDe } from '@/data/empresa/somaDe'
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { RessalvaDaFolha } from '../../folhaFechada'
import type { LinhaAFechar } from '../montarFolhaFechada'
import { recebidoPelaLinha } from '../partesDoPagamento'
import { folhaReabertaDepoisDePaga, type PlanoDoFechamento, pagasPorOutraEmpresa } from '../planoDoFechamento'
import { primeirosNomes } from '../travasDoFechamento'

type QuemRecebeu = { nome: string; centavos: number }

/** Uma das fichas era de outra empresa, que já fechou o mês: a linha sai desta folha, e o dinheiro continua com a pessoa. */
function pelasDuasEmpresas(plano: PlanoDoFechamento): QuemRecebeu[] {
  const { anterior, pagas, contexto } = plano
  if (!anterior || !folhaReabertaDepoisDePaga(contexto, anterior)) return []
  return [...pagasPorOutraEmpresa(plano).keys()].flatMap(id => {
    const { juntouFichas, nome = '' } = contexto.quadro.get(id) ?? {}
    // Without merged records, or without a paid line in this payroll, the person yields nothing.
    const paga = juntouFichas?.length && pagas.get(id)
    return paga ? { nome, centavos: recebidoPelaLinha(paga.r.liquido, paga.r) } : []
  })
}

function recebeuAMais(aMais: readonly QuemRecebeu[], oQueFazer: string): RessalvaDaFolha[] {
  if (!aMais.length) return []
  const total = somaDe(aMais, ({ centavos }) => centavos)
  // The key carries head count and total, so an acceptance checked by exigirQueAsViu lapses when
  // either changes.
  return [
    {
      chave: `duas-fichas:${aMais.length}:${total}`,
      texto: `Recebeu este mês por duas fichas, que se juntaram: ${primeirosNomes(aMais.map(({ nome }) => nome))}, ${formatarCentavos(total)} a mais. ${oQueFazer}`,
      quantos: aMais.length,
    },
  ]
}

/** Juntadas as fichas com o mês reaberto, o que a pessoa recebeu por uma delas a mais ninguém lho desconta sozinho. */
export function ressalvaDeQuemTinhaDuasFichas(
  plano: PlanoDoFechamento,
  linhas: readonly Pick<LinhaAFechar, 'funcionarioId' | 'funcionarioNome' | 'r'>[],
): RessalvaDaFolha[] {
  const { anterior, pagas } = plano
  const antes = agruparPor(anterior?.linhas ?? [], ({ funcionarioId }) => funcionarioId)
  const nesta = linhas.flatMap(({ funcionarioId, funcionarioNome: nome, r }): QuemRecebeu | [] => {
    // Two lines under one id in the previous closing are the sign of a merge; a single line is
    // skipped.
    if ((antes.get(funcionarioId)?.length ?? 0) < 2) return []
    const recebido = somaDe(pagas.get(funcionarioId)?.r.pagoAntes ?? [], parte => parte.centavos)
    // With 100000 and 80000 cents already paid and a new net of 150000, 30000 is reported; an
    // equal or larger net reports nothing.
    return recebido > r.liquido ? { nome, centavos: recebido - r.liquido } : []
  })
  return [
    ...recebeuAMais(nesta, 'Desconte-o num mês aberto, em "Corrigir sem reabrir".'),
    ...recebeuAMais(
      pelasDuasEmpresas(plano),
      'A folha não o desconta: lance-o num mês aberto, ou combine a devolução.',
    ),
  ]
}
