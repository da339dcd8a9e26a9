/*
 * Turns the month's lines of one benefit into the list on screen: it sorts them first, then
 * narrows them by label, post, operadora and search text. Filters and sort order are separate
 * states, so typing in the search does not sort again.
 */
import { useDeferredValue, useMemo, useState } from 'react'
import { textoCasa } from '@/data/ui/listas/busca'
import { filtrarPorValores } from '@/data/ui/listas/opcoes'
import { type Direcao, ordenarLinhas } from '@/data/ui/listas/tabela'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import type { Beneficio } from '../../compraDeBeneficio'
import { type ChaveDaOrdem, etiquetasDaLinha, ORDENS } from './linhas'
import { naOperadora } from './operadorasDoMes'
import type { Central } from './useCentral'

const SEM_FILTRO = { busca: '', etiqueta: '', postoId: '', operadora: '' }

export function useFiltrosDaCentral({ linhas: doMes, fornecedoraDe }: Central, beneficio: Beneficio) {
  const [filtros, filtrar] = useFiltrosDaTela(SEM_FILTRO)
  const [ordem, setOrdem] = useState<{ chave: ChaveDaOrdem; direcao: Direcao }>({ chave: 'nome', direcao: 'crescente' })
  // The fields show filtros at once, while the list follows this deferred copy and may lag behind
  // quick typing.
  const emUso = useDeferredValue(filtros)
  const ordenadas = useMemo(
    () => ordenarLinhas(doMes[beneficio], ORDENS[ordem.chave], ordem.direcao),
    [doMes, beneficio, ordem],
  )
  const linhas = useMemo(() => {
    const { busca, etiqueta, postoId, operadora } = emUso
    return filtrarPorValores(ordenadas, [
      { valor: etiqueta, de: linha => etiquetasDaLinha(linha, beneficio) },
      { valor: postoId, de: ({ posto }) => posto?.id },
    ])
      .filter(linha => !operadora || naOperadora(linha, operadora, beneficio, fornecedoraDe))
      .filter(({ func, posto }) => textoCasa(busca, func.nome, func.matricula, func.cargo, posto?.nome))
  }, [ordenadas, emUso, beneficio, fornecedoraDe])
  // filtrado reads the deferred values, so it agrees with the lines returned beside it; a search
  // of spaces alone does not count.
  return {
    linhas,
    ordem,
    filtros,
    filtrado: Object.values(emUso).some(valor => valor.trim()),
    mudar: (qual: keyof typeof SEM_FILTRO) => (valor: string) => filtrar({ [qual]: valor }),
    limpar: () => filtrar(SEM_FILTRO),
    // Starting at nome crescente, choosing nome gives decrescente, and choosing another column
    // starts it at crescente.
    ordenar: (chave: ChaveDaOrdem) =>
      setOrdem({
        chave,
        direcao: chave === ordem.chave && ordem.direcao === 'crescente' ? 'decrescente' : 'crescente',
      }),
  }
}
