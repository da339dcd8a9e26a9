import type { DimensoesDaLinha } from '@/data/base/linhas'
import { type Dia, somarDias } from '@/data/calendario/dias'
import type { ValorGlobal } from './tipos'

/** As linhas com o mesmo lugar disputam os mesmos dias. */
export const lugarDoValor = (chave: string, dimensoes: DimensoesDaLinha = {}): string =>
  [chave, ...Object.entries(dimensoes).map(String).sort()].join('|')

const inicioDe = ({ vigencia }: ValorGlobal): Dia => vigencia.inicio ?? ''
const fimDe = ({ fimPublicado, vigencia }: ValorGlobal): Dia | null =>
  fimPublicado === undefined ? vigencia.fim : fimPublicado

const ehDeTodos = ({ liberadaPara }: ValorGlobal) => (liberadaPara ?? 'todos') === 'todos'

/** Um valor com fim só passa por cima enquanto dura: o antigo continua depois dele. */
function cede(antiga: ValorGlobal, nova: ValorGlobal): boolean {
  const [inicio, fim] = [inicioDe(antiga), fimDe(antiga)]
  if (inicio > inicioDe(nova) || (fim !== null && fim < inicioDe(nova))) return false
  if (inicio === inicioDe(nova)) return !ehDeTodos(nova) || (antiga.paraTodosDesde ?? '') < (nova.paraTodosDesde ?? '')
  const ate = fimDe(nova)
  return ate === null || (fim !== null && fim <= ate)
}

const vespera = (linha: ValorGlobal): Dia => somarDias(inicioDe(linha), -1)

/**
 * Quem fecha quem, refeito com todas as linhas de um lugar: desfazer uma é refazer sem ela, e por isso dá certo em
 * qualquer ordem. A que só vale para alguns clientes não fecha a antiga para os outros: diz qual fecharia.
 */
export function encadear(linhas: readonly ValorGlobal[]): ValorGlobal[] {
  const deTodos = linhas.filter(linha => ehDeTodos(linha) && !linha.desfeita)
  return linhas.map(({ fechaAoValerParaTodos: _, ...linha }) => {
    if (linha.desfeita) return linha
    if (ehDeTodos(linha)) {
      const [fechada] = deTodos
        .filter(outra => outra.id !== linha.id && cede(linha, outra))
        .map(vespera)
        .sort()
      const fimPublicado = fimDe(linha)
      return { ...linha, fimPublicado, vigencia: { ...linha.vigencia, fim: fechada ?? fimPublicado } }
    }
    const antiga = deTodos
      .filter(outra => cede(outra, linha))
      .sort((a, b) => inicioDe(a).localeCompare(inicioDe(b)))
      .at(-1)
    return antiga ? { ...linha, fechaAoValerParaTodos: { linhaId: antiga.id, fimNovo: vespera(linha) } } : linha
  })
}
