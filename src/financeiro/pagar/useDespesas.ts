import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import type { Periodo } from '@/data/calendario/dias'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { type Despesa, ORIGEM_DA_PONTE } from '@/data/lancamentos/despesa'
import { juntarLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { periodoValido } from '@/data/ui/listas/periodo'
import { CATEGORIAS_DA_PONTE } from '@/folha/contas/categoriasDaFolha'

const PENDENTE = onde('status', '==', 'Pendente')

/** O que há para pagar, de qualquer época e de todas as empresas que a pessoa alcança. */
export function useDespesasEmAberto() {
  // As provisões da folha ficam pendentes para sempre, e crescem a cada mês: nem saem do servidor.
  const { provisoes } = CATEGORIAS_DA_PONTE
  const comuns = useCollection('despesas', PENDENTE, onde('categoriaId', '!=', provisoes))
  const queUsamAProvisao = useCollection(
    'despesas',
    PENDENTE,
    onde('categoriaId', '==', provisoes),
    onde('origem', '!=', ORIGEM_DA_PONTE),
  )
  return {
    despesas: useMemo(() => [...comuns.data, ...queUsamAProvisao.data], [comuns.data, queUsamAProvisao.data]),
    ...juntarLeituras(comuns, queUsamAProvisao),
  }
}

const useDoPeriodo = (campo: keyof Despesa, periodo: Periodo) =>
  useCollection(
    periodoValido(periodo) ? 'despesas' : semColecao,
    onde(campo, '>=', periodo.de),
    onde(campo, '<=', periodo.ate),
  )

/** As abertas, mais as que têm a competência, o vencimento ou o pagamento no período: o resto do passado não se lê. */
export function useDespesas(periodo: Periodo) {
  const abertas = useDespesasEmAberto()
  const daCompetencia = useDoPeriodo('dataCompetencia', periodo)
  const vencem = useDoPeriodo('dataVencimento', periodo)
  const pagas = useDoPeriodo('dataPagamento', periodo)
  const despesas = useMemo(
    () => [...mapaPorId([...abertas.despesas, ...daCompetencia.data, ...vencem.data, ...pagas.data]).values()],
    [abertas.despesas, daCompetencia.data, vencem.data, pagas.data],
  )
  return {
    despesas,
    ...juntarLeituras(abertas, daCompetencia, vencem, pagas),
  }
}
