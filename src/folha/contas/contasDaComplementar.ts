/*
 * Turns a complementary folha into the expenses to be created for it. Each person's amounts are
 * split into salary and charges, divided among the postos of the closed folha, and then grouped
 * into one expense per posto and category. The result is a list of write operations; nothing is
 * written here.
 */
import type { Dia } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import type { DiasDosCompromissos } from '@/data/calendario/vencimentos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { type EscritaDeDespesa, ORIGEM_DA_COMPLEMENTAR } from '@/data/lancamentos/despesa'
import type { FolhaComplementar } from '../diferencas/tipos'
import type { FolhaFechada } from '../folhaFechada'
import { mesDaDeclaracao } from '../parametros/mesJaPago'
import { CATEGORIA_DA_FOLHA_SEM_POSTO, CATEGORIAS_DA_PONTE, ROTULOS_DAS_CATEGORIAS_DA_PONTE } from './categoriasDaFolha'
import { repartirPelosPostos } from './custoDaLinhaDaFolha'
import { diaDosEncargos } from './diasDaFolha'

/**
 * The id goes on with posto and category, as in complementar_X_p1_cus-salario, so the same
 * complementary folha produces the same ids again.
 */
export const prefixoDasContasDaComplementar = (complementarId: string): string => `complementar_${complementarId}_`

/** As guias são as do mês em que ela se declara; as que já venceram pagam-se com ela. */
function vencimentoDosEncargos(complementar: FolhaComplementar, dias: DiasDosCompromissos): Dia {
  // ISO days sort in date order, so the second of the two is the later one.
  return [complementar.pagamentoEm, diaDosEncargos(mesDaDeclaracao(complementar), dias)].sort()[1]!
}

/**
 * Uma conta por posto e categoria, nos postos do fechamento que ela corrige. O custo fica no mês em que se paga: o da
 * folha corrigida já pode ter sido entregue nos relatórios.
 */
export function contasDaComplementar(
  complementar: FolhaComplementar,
  fechada: Pick<FolhaFechada, 'linhas'>,
  dias: DiasDosCompromissos,
): EscritaDeDespesa[] {
  const { id, numero, competencia, empresaId, pagamentoEm } = complementar
  const lotacoes = new Map(fechada.linhas.map(linha => [linha.funcionarioId, linha]))
  const nomes = new Map(fechada.linhas.map(({ postoId, postoNome }) => [postoId, postoNome]))
  const partes = complementar.linhas.flatMap(({ funcionarioId, brutoCentavos, custoCentavos }) => {
    // Someone who is not in the closed folha is treated as having no posto and goes to Estrutura.
    const lotacao = lotacoes.get(funcionarioId) ?? { postoId: null }
    // With a gross of 1000 and a cost of 1280, a person with a posto gives 1000 of salary and 280
    // of charges; without one, a single part of 1280.
    const custos: [string, number][] = lotacao.postoId
      ? [
          [CATEGORIAS_DA_PONTE.salario, brutoCentavos],
          [CATEGORIAS_DA_PONTE.encargos, custoCentavos - brutoCentavos],
        ]
      : [[CATEGORIA_DA_FOLHA_SEM_POSTO, custoCentavos]]
    // Zero and negative amounts produce no part, so they open no expense.
    return custos.flatMap(([categoriaId, centavos]) =>
      centavos > 0 ? repartirPelosPostos(lotacao, centavos).map(parte => ({ ...parte, categoriaId })) : [],
    )
  })
  return [...agruparPor(partes, um => `${um.postoId || 'estrutura'}_${um.categoriaId}`)].map(([chave, doGrupo]) => {
    // Posto and category form the group's key, so the first part speaks for all.
    const { postoId, categoriaId } = doGrupo[0]!
    const alvo = postoId ? nomes.get(postoId) || 'Posto' : 'Estrutura'
    const campos = {
      descricao: `${ROTULOS_DAS_CATEGORIAS_DA_PONTE[categoriaId]} — ${alvo} (complementar nº ${numero} de ${mesBr(competencia)})`,
      categoriaId,
      ...(postoId && { postoId }),
      ...(empresaId && { empresaId }),
      valorCentavos: doGrupo.reduce((soma, { centavos }) => soma + centavos, 0),
      dataCompetencia: pagamentoEm,
      dataVencimento:
        categoriaId === CATEGORIAS_DA_PONTE.encargos ? vencimentoDosEncargos(complementar, dias) : pagamentoEm,
      origem: ORIGEM_DA_COMPLEMENTAR,
      pessoas: doGrupo.length,
    }
    return { op: 'criar', id: prefixoDasContasDaComplementar(id) + chave, campos }
  })
}
