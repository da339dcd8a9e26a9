import { type Dia, ehMes, type Mes } from '@/data/calendario/dias'
import { passaNaEmpresa } from '@/data/empresa/escopo'
import { faturaEmitidaOuPaga } from '@/data/empresa/faturas'
import { competenciaDaFatura } from '@/faturamento/fatura/faturaNoTempo'
import type { Fatura } from '@/faturamento/tipos'
import { type Despesa, mesDaFolha, ORIGEM_DA_PONTE } from '../despesa'
import { mesDaData } from '../plano/classificacao'
import { CATEGORIAS_DA_FOLHA } from './categorias'
import { podeSerFolhaFeitaAMao } from './despesaDaFolha'

const ehFolhaLancadaAMao = (despesa: Despesa) =>
  podeSerFolhaFeitaAMao(despesa) && CATEGORIAS_DA_FOLHA.has(despesa.categoriaId ?? '')

export const mesesComFolhaLancada = (despesas: readonly Despesa[]): Set<Mes> =>
  new Set(despesas.filter(ehFolhaLancadaAMao).flatMap(({ dataCompetencia }) => mesDaData(dataCompetencia) || []))

interface Pedido {
  despesas: readonly Despesa[]
  meses: readonly Mes[]
  hoje: Dia
  empresaId?: string | null
  /** As desta empresa: num mês faturado, a margem sem salários engana também antes da primeira folha. */
  faturas?: readonly Fatura[]
}

/** Antes da primeira folha lançada só falta a dos meses faturados: nos outros, a empresa ainda não usava o sistema. */
export function mesesSemFolha({ despesas, meses, hoje, empresaId, faturas = [] }: Pedido): Mes[] {
  const daEmpresa = despesas.filter(despesa => passaNaEmpresa(despesa.empresaId, empresaId))
  const daPonte = daEmpresa.filter(({ origem, status }) => origem === ORIGEM_DA_PONTE && status !== 'Cancelada')
  const comFolha = new Set([...mesesComFolhaLancada(daEmpresa), ...daPonte.map(mesDaFolha)])
  const [primeiro] = [...comFolha].sort()
  const faturados = new Set(faturas.filter(faturaEmitidaOuPaga).map(competenciaDaFatura))
  const conta = (mes: Mes) => faturados.has(mes) || (!!primeiro && mes >= primeiro)
  return [...new Set(meses)]
    .filter(mes => ehMes(mes) && conta(mes) && mes <= hoje.slice(0, 7) && !comFolha.has(mes))
    .sort()
}
