import { chaveDoDia } from '@/escalas/agenda/celulas'
import { coberturasMarcadas } from '@/escalas/agenda/cobrir/coberturasMarcadas'
import type { ContextoDaFolha } from '../../calculo/contexto'
import type { PessoaDaPrevia } from '../../calculo/pessoaDaPrevia'
import type { RessalvaDaFolha } from '../../folhaFechada'
import { primeirosNomes } from '../travasDoFechamento'
import { faltasPorFaltaDeBatida } from './relogiosParados'

/** A empresa já sabia que não vinham, e ninguém disse porquê: a carteira vencida não se desconta como quem não apareceu. */
export function ressalvaDeQuemFoiCoberto(
  contexto: ContextoDaFolha,
  pessoas: readonly PessoaDaPrevia[],
): RessalvaDaFolha[] {
  const cobertos = new Set(
    coberturasMarcadas(contexto.coberturas).map(({ cobre, data }) => chaveDoDia(cobre.funcionarioId, data)),
  )
  const nomes = pessoas.flatMap(pessoa => {
    const { id, nome } = pessoa.func
    return faltasPorFaltaDeBatida(contexto, pessoa).some(dia => cobertos.has(chaveDoDia(id, dia))) ? (nome ?? '') : []
  })
  if (!nomes.length) return []
  return [
    {
      chave: `falta-coberta:${nomes.length}`,
      texto: `Com falta num dia em que outra pessoa já estava marcada no lugar: ${primeirosNomes(nomes)}. Se não foi falta, lance a ausência antes de fechar.`,
      quantos: nomes.length,
    },
  ]
}
