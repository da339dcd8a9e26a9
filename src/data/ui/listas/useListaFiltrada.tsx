import { buscarEOrdenar } from './busca'
import { CaixaDeBusca } from './CaixaDeBusca'
import { type Criterio, filtrarPorValores, opcoesDosValores } from './opcoes'
import type { ListaDaTela } from './TelaDeLista'
import { type MudarFiltros, useFiltrosDaTela } from './useFiltrosDaTela'

interface FiltroDaLista<L, Campo extends string> {
  /** O nome dele no endereço. */
  campo: Campo
  /** Sem ele, não é uma das caixas de escolha: muda-se por outra peça da tela. */
  rotulo?: string
  de: Criterio<L>['de']
}

interface ComoFiltrar<L, Campo extends string> {
  nomeDoItem: readonly [singular: string, plural: string]
  /** O que a caixa de busca diz que procura. */
  busca: string
  nomeDe: (linha: L) => string | null | undefined
  /** O que a busca também procura. */
  extraDe?: (linha: L) => string | null | undefined
  filtros?: readonly FiltroDaLista<L, Campo>[]
}

interface ListaFiltrada<L, Campo extends string> extends ListaDaTela<L> {
  escolhidos: Readonly<Record<Campo | 'busca', string>>
  filtrar: MudarFiltros<Record<Campo | 'busca', string>>
}

/** A busca e os filtros de uma `TelaDeLista`, guardados no endereço; cada filtro oferece os valores que as linhas têm. */
export function useListaFiltrada<L, Campo extends string = never>(
  linhas: readonly L[],
  { nomeDoItem, busca, nomeDe, extraDe, filtros = [] }: ComoFiltrar<L, Campo>,
): ListaFiltrada<L, Campo> {
  const semFiltros = Object.fromEntries(['busca', ...filtros.map(({ campo }) => campo)].map(campo => [campo, '']))
  const [escolhidos, filtrar] = useFiltrosDaTela(semFiltros as Record<Campo | 'busca', string>)
  const criterios = filtros.map(filtro => ({ ...filtro, valor: escolhidos[filtro.campo] }))
  const mudar = (campo: string, valor: string) => filtrar({ [campo]: valor } as Partial<typeof escolhidos>)
  return {
    linhas,
    visiveis: buscarEOrdenar(filtrarPorValores(linhas, criterios), escolhidos.busca, nomeDe, {
      extraDe,
      manterOrdemSemBusca: true,
    }),
    filtros: {
      busca: <CaixaDeBusca valor={escolhidos.busca} aoMudar={texto => mudar('busca', texto)} placeholder={busca} />,
      filtros: criterios.flatMap(({ campo, rotulo, de, valor }) => {
        if (!rotulo) return []
        const valores = linhas.flatMap(linha => de(linha) ?? [])
        return { rotulo, valor, aoMudar: novo => mudar(campo, novo), opcoes: opcoesDosValores(valores, String) }
      }),
      extraAtivo: criterios.some(({ rotulo, valor }) => !rotulo && valor),
      nomeDoItem,
      aoLimpar: () => filtrar(semFiltros as typeof escolhidos),
    },
    escolhidos,
    filtrar,
  }
}
