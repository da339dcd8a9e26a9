/*
 * Reads a company's rubricas and works out, for each one, what the list needs to show and allow.
 * Rows are sorted by code, then joined with natureza suggestions, repetitions and the open S-1010
 * events of the current environment. The result is memoized in stages, so a change in the open
 * events doesn't redo the suggestions.
 */
import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import { type RubricaDaEmpresa, soRubricas } from '@/convencoes/rubricas/rubricaDaEmpresa'
import { situacaoDaRubrica } from '@/convencoes/rubricas/tabela/situacaoDaRubrica'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import { compararTexto } from '@/data/texto/basico'
import type { Central } from '../../central/useCentral'
import { COLECOES_DO_ESOCIAL } from '../../eventos/colecoes'
import { rubricasRepetidas } from '../rubricasRepetidas'
import { sugestoesDaTabela } from '../sugestao/sugerirNatureza'

export function useTabelaDeRubricas({ empresa, ambiente, abertos }: Central) {
  const { data, carregando, erro } = useColecaoConferida<RubricaDaEmpresa>(
    COLECOES_DO_ESOCIAL.tabelas,
    onde('empresaId', '==', empresa.id),
  )
  const linhas = useMemo(() => soRubricas(data).sort((a, b) => compararTexto(a.codigo, b.codigo)), [data])
  const sugestoes = useMemo(() => sugestoesDaTabela(linhas), [linhas])
  const itens = useMemo(() => {
    const repetidas = rubricasRepetidas(linhas)
    // Indexed by rubrica code. If a code has more than one open event, the last in `abertos` wins.
    const emAberto = new Map(
      abertos.filter(e => e.codigo === 'S-1010' && e.ambiente === ambiente).map(e => [e.referencia?.codRubr, e]),
    )
    return linhas.map(linha => {
      const { codigo } = linha
      const evento = emAberto.get(codigo)
      const situacao = situacaoDaRubrica(linha, evento, ambiente)
      // A rejected event doesn't hold the rubrica back: it can be generated again. Any other open
      // event does, so `aGerar` is false while a draft is pending, even if the rubrica has a
      // natureza and is active.
      const parada = !evento || evento.situacao === 'rejeitado'
      return {
        codigo,
        linha,
        ...situacao,
        sugestao: sugestoes.get(codigo),
        repete: repetidas.get(codigo),
        aGerar: parada && !situacao.semNatureza && !situacao.desativada && situacao.governo !== 'aceita',
      }
    })
  }, [linhas, sugestoes, abertos, ambiente])
  return { linhas, itens, carregando, erro }
}

/**
 * Derived from the hook itself, so a field added to the items reaches the list, the row and the
 * confirmations without a second declaration.
 */
export type ItemDaTabela = ReturnType<typeof useTabelaDeRubricas>['itens'][number]
