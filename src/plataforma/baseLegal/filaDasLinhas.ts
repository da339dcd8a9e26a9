import { type Dia, somarDias } from '@/data/calendario/dias'
import type { ValorGlobal } from './tipos'

const inicioDe = ({ vigencia }: ValorGlobal): Dia => vigencia.inicio ?? ''
const fimDe = ({ fimPublicado, vigencia }: ValorGlobal): Dia | null =>
  fimPublicado === undefined ? vigencia.fim : fimPublicado

const ehDeTodos = ({ liberadaPara }: ValorGlobal) => (liberadaPara ?? 'todos') === 'todos'

/** Nunca dá empate: de duas que começam no mesmo dia, uma só vale. */
const vez = ({ liberadaEm = '', id }: ValorGlobal): string => `${liberadaEm} ${id}`

/** Um valor com fim só passa por cima enquanto dura: o antigo continua depois dele. */
function cede(antiga: ValorGlobal, nova: ValorGlobal): boolean {
  const inicio = inicioDe(antiga)
  const fim = fimDe(antiga)
  if (inicio > inicioDe(nova) || (fim !== null && fim < inicioDe(nova))) return false
  if (inicio === inicioDe(nova)) return vez(antiga) < vez(nova)
  const ate = fimDe(nova)
  return ate === null || (fim !== null && fim <= ate)
}

const vespera = (linha: ValorGlobal): Dia => somarDias(inicioDe(linha), -1)

/**
 * Quem fecha quem, refeito com todas as linhas de um lugar: desfazer uma é refazer sem ela, e por isso dá certo em
 * qualquer ordem. A que só vale para alguns clientes não fecha a antiga para os outros: diz qual fecharia.
 */
export function encadear(linhas: readonly ValorGlobal[]): ValorGlobal[] {
  const vivas = linhas.filter(linha => ehDeTodos(linha) && !linha.desfeita)
  // A que outra do mesmo dia substituiu já não fecha ninguém.
  const deTodos = vivas.filter(
    linha => !vivas.some(outra => inicioDe(outra) === inicioDe(linha) && vez(outra) > vez(linha)),
  )
  return linhas.map(({ fechaAoValerParaTodos: _, ...linha }) => {
    if (linha.desfeita) return linha
    const [fechada] = deTodos
      .filter(outra => outra.id !== linha.id && cede(linha, outra))
      .map(vespera)
      .sort()
    const fimPublicado = fimDe(linha)
    const comFim = { ...linha, fimPublicado, vigencia: { ...linha.vigencia, fim: fechada ?? fimPublicado } }
    if (ehDeTodos(linha)) return comFim
    const antiga = deTodos
      .filter(outra => cede(outra, linha))
      .sort((a, b) => inicioDe(a).localeCompare(inicioDe(b)) || vez(a).localeCompare(vez(b)))
      .at(-1)
    return antiga ? { ...comFim, fechaAoValerParaTodos: { linhaId: antiga.id, fimNovo: vespera(linha) } } : comFim
  })
}
