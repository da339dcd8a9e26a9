import { type Dia, ehMes, type Mes } from '@/data/calendario/dias'
import { passaNaEmpresa } from '@/data/empresa/escopo'
import { type Despesa, ORIGEM_DA_PONTE } from '../despesa'
import { mesDaData } from '../plano/classificacao'
import { CATEGORIAS_DA_FOLHA } from './categorias'
import { podeSerFolhaFeitaAMao } from './despesaDaFolha'

const ehFolhaLancadaAMao = (despesa: Despesa) =>
  podeSerFolhaFeitaAMao(despesa) && CATEGORIAS_DA_FOLHA.has(despesa.categoriaId ?? '')

const mesesDe = (despesas: readonly Despesa[]): Set<Mes> =>
  new Set(despesas.flatMap(({ dataCompetencia }) => mesDaData(dataCompetencia) || []))

export const mesesComFolhaLancada = (despesas: readonly Despesa[]): Set<Mes> =>
  mesesDe(despesas.filter(ehFolhaLancadaAMao))

interface Pedido {
  despesas: readonly Despesa[]
  meses: readonly Mes[]
  hoje: Dia
  empresaId?: string | null
}

/** Antes da primeira folha lançada não falta nenhuma: a empresa ainda não usava o sistema. */
export function mesesSemFolha({ despesas, meses, hoje, empresaId }: Pedido): Mes[] {
  const daEmpresa = despesas.filter(despesa => passaNaEmpresa(despesa.empresaId, empresaId))
  const daPonte = daEmpresa.filter(({ origem, status }) => origem === ORIGEM_DA_PONTE && status !== 'Cancelada')
  const comFolha = new Set([...mesesComFolhaLancada(daEmpresa), ...mesesDe(daPonte)])
  const [primeiro] = [...comFolha].sort()
  if (!primeiro) return []
  return [...new Set(meses)]
    .filter(mes => ehMes(mes) && mes >= primeiro && mes <= hoje.slice(0, 7) && !comFolha.has(mes))
    .sort()
}
