/*
 * Reads the invoice filters from the address, applies them and returns the lists that the page
 * shows and adds up. The work is split in stages, each memoised by what it depends on: index and
 * order, then filters, then search. Typing therefore repeats only the search. The typed text lives
 * in local state and reaches the address once typing stops; until then the visible list runs ahead
 * of the one being summed.
 */
import { useCallback, useEffect, useEffectEvent, useMemo, useState } from 'react'
import { agruparPor } from '@/data/empresa/agruparPor'
import { useCollection } from '@/data/leituras/ganchos'
import { compararTexto } from '@/data/texto/basico'
import { useDigitando } from '@/data/ui/listas/useDigitando'
import { competenciaDaFatura } from '../../fatura/faturaNoTempo'
import type { Fatura } from '../../tipos'
import { passaNoFiltroDeCobrador } from '../carteiraPorCobrador'
import { alvoDaBusca, buscaDeFaturas, faturaPassaNosFiltros } from '../faturaPassaNosFiltros'
import { type FiltrosDaCentral, gravarFiltrosNaUrl, lerFiltrosDaUrl } from '../filtrosDaCentral'
import type { Central } from '../useCentral'

/** A busca responde a cada tecla, mas só vai para o endereço quando a pessoa para de digitar. */
function useFiltrosDoEndereco({ parametros, trocarParametros }: Central) {
  // Reading and writing back leaves only the filters, in a single form. Being text, it compares by
  // value, so changing another parameter such as the view does not produce a new `filtros` or
  // repeat the filtering.
  const escritos = gravarFiltrosNaUrl(lerFiltrosDaUrl(parametros)).toString()
  const filtros = useMemo(() => lerFiltrosDaUrl(new URLSearchParams(escritos)), [escritos])
  // Null means the person has no text of their own, and the box follows the address.
  const [digitado, setDigitado] = useState<string | null>(null)
  const digitando = useDigitando(digitado ?? '')
  const busca = digitado ?? filtros.q

  const mudar = useCallback(
    (mudanca: Partial<FiltrosDaCentral>) => {
      // A change that brings a search, such as clearing or applying a view, must also replace the
      // typed text, or the box would keep the old one.
      if (mudanca.q !== undefined) setDigitado(mudanca.q)
      // Starts from the current parameters so that two changes in a row do not undo each other,
      // and replaces the history entry so that Back does not go through every filter.
      trocarParametros(atuais => gravarFiltrosNaUrl({ ...lerFiltrosDaUrl(atuais), ...mudanca }, atuais), {
        replace: true,
      })
    },
    [trocarParametros],
  )
  // Compares the trimmed text, so a space at the end does not count as a new search.
  const gravarBusca = useEffectEvent(() => busca.trim() !== filtros.q && mudar({ q: busca }))
  useEffect(() => {
    if (!digitando && digitado !== null) gravarBusca()
  }, [digitando, digitado])
  // When the address search changes to something else, the typed text gives way to it. If only
  // outer spaces differ the text stays, so typing "ana " does not lose its space.
  useEffect(() => setDigitado(texto => (texto?.trim() === filtros.q ? texto : null)), [filtros.q])

  return { filtros, busca, digitar: (texto: string) => setDigitado(texto.slice(0, 200)), mudar }
}

function buscar(indice: readonly { fatura: Fatura; alvo: ReturnType<typeof alvoDaBusca> }[], q: string): Fatura[] {
  const casa = buscaDeFaturas(q)
  const achadas: Fatura[] = []
  for (const { fatura, alvo } of indice) if (casa(alvo)) achadas.push(fatura)
  return achadas
}

/** Nos registros, o período vale para o dia de cada lançamento, e não para a fatura. */
export function useListaDeFaturas(central: Central, paraRegistro: boolean) {
  const { faturas, clientesPorId, hoje } = central
  const { uid } = central.controles.quem
  const endereco = useFiltrosDoEndereco(central)
  const { filtros, busca } = endereco
  const { data: postos, erro: erroDosPostos } = useCollection('postos')

  // Prepares the search target of each invoice once. The latest month comes first: March against
  // February gives 0 − 1, a negative result. Within a month the arguments are swapped, so numbers
  // run downwards.
  const indice = useMemo(
    () =>
      faturas
        .map(fatura => ({
          fatura,
          mes: competenciaDaFatura(fatura),
          alvo: alvoDaBusca(fatura, clientesPorId.get(fatura.clienteId)),
        }))
        .sort(
          (a, b) => Number(a.mes < b.mes) - Number(a.mes > b.mes) || compararTexto(b.fatura.numero, a.fatura.numero),
        ),
    [faturas, clientesPorId],
  )
  // Leaves the search out on purpose, so that a key does not test every filter again.
  const filtradas = useMemo(() => {
    const porContrato = agruparPor(postos, ({ contratoId }) => contratoId)
    const contexto = {
      hoje,
      cliente: (id: string) => clientesPorId.get(id),
      // A contract without stations gives an empty list and not undefined.
      postosDoContrato: (id: string) => porContrato.get(id)?.map(posto => posto.id) ?? [],
    }
    // Blanks the search, which is applied later, and for the registers the period too. Spreading
    // `false` adds nothing, so the list keeps its dates.
    const semBusca = { ...filtros, q: '', ...(paraRegistro && { de: '', ate: '' }) }
    return indice.filter(
      ({ fatura }) =>
        faturaPassaNosFiltros(fatura, semBusca, contexto) &&
        passaNoFiltroDeCobrador(fatura, filtros.cobrador, clientesPorId, uid),
    )
  }, [indice, filtros, paraRegistro, postos, clientesPorId, hoje, uid])
  // Somar milhares de faturas espera a pessoa acabar de digitar.
  const somadas = useMemo(() => buscar(filtradas, filtros.q), [filtradas, filtros.q])

  // Once the box and the address agree, the summed list is reused as it is, with no second search.
  const visiveis = useMemo(
    () => (busca.trim() === filtros.q ? somadas : buscar(filtradas, busca)),
    [filtradas, busca, filtros.q, somadas],
  )

  return { ...endereco, postos, erroDosPostos, visiveis, somadas }
}

export type Lista = ReturnType<typeof useListaDeFaturas>
