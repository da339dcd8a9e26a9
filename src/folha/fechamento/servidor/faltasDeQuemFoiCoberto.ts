import type { ContextoDaFolha } from '../../calculo/contexto'
import type { PessoaDaPrevia } from '../../calculo/pessoaDaPrevia'
import type { RessalvaDaFolha } from '../../folhaFechada'
import { primeirosNomes } from '../travasDoFechamento'
import { faltasPorFaltaDeBatida } from './faltasPorFaltaDeBatida'

/** A empresa já sabia que não vinham, e ninguém disse porquê: a carteira vencida não se desconta como quem não apareceu. */
export function ressalvaDeQuemFoiCoberto(
  contexto: ContextoDaFolha,
  pessoas: readonly PessoaDaPrevia[],
): RessalvaDaFolha[] {
  const faltasDe = faltasPorFaltaDeBatida(contexto)
  const nomes = pessoas.flatMap(pessoa => (faltasDe(pessoa).cobertas.length ? (pessoa.func.nome ?? '') : []))
  if (!nomes.length) return []
  return [
    {
      chave: `falta-coberta:${nomes.length}`,
      texto: `Com falta num dia em que outra pessoa já estava marcada no lugar: ${primeirosNomes(nomes)}. Se não foi falta, lance a ausência antes de fechar.`,
      quantos: nomes.length,
    },
  ]
}
