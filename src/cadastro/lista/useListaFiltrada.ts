/*
 * Turns the people and the list's state into what is shown, in the order sort, filter, search.
 * Each stage is memoised on the one before, so typing repeats only the search and changing a
 * filter does not sort again.
 */
import { useMemo } from 'react'
import type { Dia } from '@/data/calendario/dias'
import type { EstadoDaLista } from './estadoDaLista'
import { filtrarPessoas, ordenarPessoas, procuradorDePessoas } from './filtrarPessoas'
import type { PessoaDaLista } from './pessoasDaLista'

const ACHOU_POUCAS = 5

export function useListaFiltrada(pessoas: readonly PessoaDaLista[], estado: EstadoDaLista, hoje: Dia) {
  const { busca, filtro, ordem, ordemEscolhida } = estado
  const ordenadas = useMemo(() => ordenarPessoas(pessoas, ordem), [pessoas, ordem])
  const filtradas = useMemo(() => filtrarPessoas(ordenadas, filtro, hoje), [ordenadas, filtro, hoje])
  const procurar = useMemo(() => procuradorDePessoas(filtradas), [filtradas])
  const visiveis = useMemo(() => procurar(busca, ordemEscolhida), [procurar, busca, ordemEscolhida])
  // Quem procura alguém pelo nome pode não saber que já saiu.
  const desligadas = useMemo(() => {
    // The extra search among those who left runs only with some text, no quadro or chip, and fewer
    // than five results: four visible people trigger it, five give 0.
    if (!busca.trim() || filtro.quadro || filtro.chip || visiveis.length >= ACHOU_POUCAS) return 0
    const desligadas = filtrarPessoas(ordenadas, { ...filtro, quadro: 'desligados' }, hoje)
    return procuradorDePessoas(desligadas)(busca, false).length
  }, [ordenadas, filtro, busca, visiveis, hoje])
  const ids = useMemo(() => visiveis.map(({ id }) => id), [visiveis])
  const escolhidas = useMemo(() => ids.filter(id => estado.selecao.has(id)).length, [ids, estado.selecao])
  return {
    visiveis,
    ids,
    desligadas,
    escolhidas,
    // Takes the text directly, so it need not match the busca already in the state.
    primeira: (texto: string) => procurar(texto, ordemEscolhida)[0],
  }
}
