import { recusa } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import type { Mes } from '@/data/calendario/dias'
import type { IdDeEmpresa } from '@/folha/fechamento/mesFechado'
import type { PeriodoNormalizado } from '../../jornada/escalaZerada'

interface MesFechado {
  competencia: Mes
  empresaId?: string | null
  reabertaEm?: unknown
}

/** Os meses já pagos em que estes dias caem. Sem `confirmado`, havendo algum, o pedido volta como pergunta. */
export async function conferirMesesFechados(
  t: Transacao,
  raiz: string,
  { inicio, fim }: PeriodoNormalizado,
  empresaIds: readonly IdDeEmpresa[],
  confirmado: boolean | undefined,
): Promise<(empresaId: IdDeEmpresa) => Mes[]> {
  const desde = await t.buscar<MesFechado>(`${raiz}/meses_fechados`, {
    filtros: [['competencia', '>=', inicio.slice(0, 7)]],
  })
  const tocados = desde.filter(({ competencia, reabertaEm }) => !reabertaEm && (!fim || competencia <= fim.slice(0, 7)))
  const das = (ids: readonly IdDeEmpresa[]) =>
    [...new Set(tocados.filter(m => !m.empresaId || ids.includes(m.empresaId)).map(m => m.competencia))].sort()
  const competenciasFechadas = das(empresaIds)
  if (competenciasFechadas.length && !confirmado)
    throw recusa(
      'Este lançamento mexe em dias de folha já fechada. O que foi pago não muda: a diferença aparece na Prévia da Folha.',
      { competenciasFechadas },
    )
  return empresaId => das([empresaId])
}
