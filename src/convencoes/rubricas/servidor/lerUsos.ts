/*
 * Collects what still depends on a set of rubric codes and returns a function that answers for one
 * row at a time. Settings, launches and closings are read up front, so the returned function is
 * synchronous and can run inside a per-row loop. Launches are first spread into one entry per
 * month, and closed months are then discounted per employee.
 */
import type { ParametrosDoDp } from '@/cadastro/parametros'
import { type Mes, proximaCompetencia } from '@/data/calendario/dias'
import { diaNoFuso, hoje } from '@/data/calendario/fuso'
import { lerFechamentos } from '@/folha/lancamentos/servidor/lerFechamentos'
import type { LancamentoDaPrevia } from '@/folha/lancamentos/tipos'
import { travaDoMes } from '@/folha/lancamentos/travaDoMes'
import { liberacaoDaRubrica } from '../liberarRubrica'
import type { UsosDaRubrica } from '../podeDesativarLinha'
import { estaNoGoverno, type RubricaDaEmpresa, situacaoNoGoverno } from '../rubricaDaEmpresa'
import { mesmaRubrica } from '../rubricasLancaveis'
import type { TabelaDaEmpresa } from './tabelaDaEmpresa'

/** O que se repete sem fim conta até o mês que vem, que nunca está fechado. */
function mesesDe({ competencia, recorrente, ate }: LancamentoDaPrevia): Mes[] {
  if (!recorrente) return [competencia]
  // Months compare correctly as YYYY-MM text. With today in 2026-03, an endless launch from
  // 2026-01 yields 2026-01 to 2026-04, while one starting in 2026-07 yields only 2026-07.
  const ultimo = ate ?? [competencia, proximaCompetencia(hoje().slice(0, 7))].sort()[1]!
  const meses: Mes[] = []
  // The limit of 240 months keeps a distant ate from growing the list without bound; an ate
  // earlier than competencia gives an empty list.
  for (let mes = competencia; mes <= ultimo && meses.length < 240; mes = proximaCompetencia(mes)) meses.push(mes)
  return meses
}

/** O que ainda precisa de cada rubrica: a lista das que se lançam, e o que já se lançou com ela. */
export async function lerUsos(tabela: TabelaDaEmpresa, orgId: string, codigos: string[]) {
  const { t, empresa, ambiente } = tabela
  const dp = await t.ler<ParametrosDoDp>(`${tabela.colecao('config')}/dp`)
  const lancados = await t.buscar<LancamentoDaPrevia>(tabela.colecao('lancamentos_previa'), {
    filtros: [
      ['empresaId', '==', empresa.id],
      ['rubrica.codRubr', 'in', codigos],
    ],
  })
  const usos = lancados.flatMap(lancado =>
    lancado.situacao === 'ativo' ? mesesDe(lancado).map(mes => ({ mes, lancado })) : [],
  )
  const fechado = travaDoMes(
    await lerFechamentos(
      t,
      orgId,
      usos.map(({ mes }) => mes),
      [empresa.id],
    ),
  )

  return (linha: RubricaDaEmpresa): UsosDaRubrica => {
    // The query brought launches for all the requested codes together, so each row picks out its
    // own here.
    const dela = usos.filter(({ lancado }) => mesmaRubrica(lancado.rubrica!, linha.dados))
    // mesesComLancamento leaves out months already closed for that employee, whereas mesesQueCitam
    // keeps them.
    return {
      lancavel: !!liberacaoDaRubrica(dp?.rubricasLancaveis, linha),
      mesesComLancamento: dela.flatMap(({ mes, lancado }) =>
        fechado(mes, empresa.id, lancado.funcionarioId) ? [] : mes,
      ),
      // Com o eSocial desligado não há folha a enviar.
      foraDoGoverno: ambiente !== 'desligado' && !estaNoGoverno(situacaoNoGoverno(linha, ambiente)),
      mesesQueCitam: dela.map(({ mes }) => mes),
      verbaAte: diaNoFuso(linha.periodosDaVerba?.at(-1)?.ate),
    }
  }
}
