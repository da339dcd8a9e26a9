import { abertoNoDia } from '@/cadastro/organizacao/situacaoDoPosto'
import { type Dia, diasDoMes, type Mes, mesAnterior } from '@/data/calendario/dias'
import { diaNoFuso, paraMs } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import type { ComPassado } from '@/data/passado/passado'
import type { Posto } from '@/escalas/tipos'
import { osQueJaHavia } from '@/faturamento/medir/montarMedicao'

type PostoNoTempo = ComPassado & Partial<Pick<Posto, 'nome' | 'criadoEm' | 'status' | 'fechaEm'>>

/** Os do contrato que estavam abertos em algum dia do mês: o que só existiu duas semanas não conta no resto do ano. */
export const abertosNoMes = <P extends PostoNoTempo>(doContrato: readonly P[], mes: Mes): P[] =>
  osQueJaHavia(doContrato, mes).filter(posto => diasDoMes(mes).some(dia => abertoNoDia(posto, dia)))

/** Os que abriram ou fecharam com o mês a meio, em palavras. */
export function abriramOuFecharam(doContrato: readonly PostoNoTempo[], mes: Mes): string[] {
  const jaHavia = new Set(osQueJaHavia(doContrato, mesAnterior(mes)))
  return abertosNoMes(doContrato, mes).flatMap(posto => {
    const desde = jaHavia.has(posto) ? '' : diaNoFuso(paraMs(posto.criadoEm))
    const aberto = (dia: Dia) => dia >= desde && abertoNoDia(posto, dia)
    const [primeiro, ...outros] = diasDoMes(mes)
    const noComeco = aberto(primeiro!)
    const mudou = outros.find(dia => aberto(dia) !== noComeco)
    return mudou ? `${posto.nome} ${noComeco ? 'fechou' : 'abriu'} em ${diaBr(mudou)}` : []
  })
}
