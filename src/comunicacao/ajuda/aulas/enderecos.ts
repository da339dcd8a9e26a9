/*
 * Builds the links to one lesson, to a trail and to a hand-picked list of lessons, adding the
 * company to the query when there is one. A lesson link also resumes at the step where the
 * recorded progress stopped, provided the lesson was started and not finished.
 */
import type { Aula } from '../tipos'
import { midiaDaAula } from './midiaDaAula'
import { type ProgressoDasAulas, progressoDaAula } from './progressoDasAulas'

/** Quem recebe o link de um colega entra, no fim da aula, na empresa certa. */
function comEmpresa(endereco: string, empresa: string): string {
  if (!empresa) return endereco
  const [caminho, parte] = endereco.split('#')
  // The query has to precede the fragment: "/aulas/ferias/#pedir-2" with "alfa" becomes
  // "/aulas/ferias/?empresa=alfa#pedir-2".
  return `${caminho}?empresa=${encodeURIComponent(empresa)}${parte === undefined ? '' : `#${parte}`}`
}

const enderecoParaContinuar = (endereco: string, { chave, passo }: { chave: string; passo: number }): string =>
  chave ? `${endereco.split('#')[0]}#${chave}-${passo}` : endereco

export function enderecoDaAula(aula: Aula, progresso: ProgressoDasAulas, empresa: string): string {
  const ponto = progressoDaAula(midiaDaAula(aula), progresso)
  const noMeio = ponto.comecou && !ponto.concluida
  return comEmpresa(noMeio ? enderecoParaContinuar(aula.endereco, ponto) : aula.endereco, empresa)
}

export const enderecoDaTrilha = (trilhaId: string, empresa: string): string =>
  comEmpresa(`/aulas/trilha/#${trilhaId}`, empresa)

export const enderecoDeAulasAvulsas = (ids: readonly string[], empresa: string): string =>
  comEmpresa(`/aulas/trilha/#aulas=${ids.join(',')}`, empresa)
