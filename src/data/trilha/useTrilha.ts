/*
 * Reads the audit trail page by page for a filter, with a separate total and a watch for newer
 * entries. The filter becomes query restrictions once, and the page query and the count share that
 * same array. Paging keeps the last entry of each page already passed and starts the next query
 * after it. State is matched to the filter by object identity, so callers must keep the same
 * filter object between renders, or the list returns to page one and the count starts again.
 */
import { contarConsulta, depoisDe, limitar, onde, ordenarPor, type Restricao } from '@nuvem/cliente/banco'
import { useEffect, useMemo, useState } from 'react'
import { useAuth } from '@/sessao/contexto'
import { useCollection } from '../leituras/ganchos'
import { consultaDaPessoa } from '../leituras/portao'
import { semColecao } from '../leituras/referencias'
import { useLeitura } from '../leituras/useLeitura'
import type { EntradaDaTrilha } from './mudanca'
import { comNomes } from './nomes'
import { instantesDoPeriodo, type PeriodoDaTrilha } from './periodo'

export interface FiltroDaTrilha {
  periodo: PeriodoDaTrilha
  setor: string
  acao: string
  quemUid: string
}

const POR_PAGINA = 50

/**
 * Each key left after removing `periodo` is used as the field name in the query, so a key added to
 * the filter becomes an equality test. Empty values add no restriction.
 */
const restricoesDosCampos = ({ periodo: _, ...campos }: FiltroDaTrilha): Restricao[] =>
  Object.entries(campos).flatMap(([campo, valor]) => (valor ? [onde(campo, '==', valor)] : []))

/** O filtro como o servidor o entende; nulo quando o período escolhido não existe. */
function restricoesDoFiltro(filtro: FiltroDaTrilha): Restricao[] | null {
  const instantes = instantesDoPeriodo(filtro.periodo)
  if (!instantes) return null
  return [...restricoesDosCampos(filtro), onde('quando', '>=', instantes.de), onde('quando', '<=', instantes.ate)]
}

/**
 * The count is stored with the restrictions it was made for, so a changed filter gives null rather
 * than the previous total. A failed count is logged and also leaves null.
 */
function useTotal(restricoes: Restricao[] | null): number | null {
  const { ator } = useAuth()
  const [contado, setContado] = useState<{ de: Restricao[]; total: number } | null>(null)
  useEffect(() => {
    if (!restricoes || !ator) return
    let vale = true
    contarConsulta(consultaDaPessoa(ator, 'logs', ...restricoes)).then(
      total => vale && setContado({ de: restricoes, total }),
      erro => console.warn('[trilha] total não contado', erro),
    )
    // A slow answer for earlier restrictions must not overwrite a newer one.
    return () => {
      vale = false
    }
  }, [ator, restricoes])
  return contado && contado.de === restricoes ? contado.total : null
}

/** Uma página da trilha, da mais nova para a mais antiga. */
export function useTrilha(filtro: FiltroDaTrilha) {
  const restricoes = useMemo(() => restricoesDoFiltro(filtro), [filtro])
  const [caminho, setCaminho] = useState<{ de: FiltroDaTrilha; ultimas: EntradaDaTrilha[] }>({
    de: filtro,
    ultimas: [],
  })
  // Outro filtro começa da primeira página.
  const ultimas = caminho.de === filtro ? caminho.ultimas : []
  // The cursor is the last entry of the page before this one; on the first page there is none.
  const anterior = ultimas.at(-1)

  const { data, carregando, erro } = useCollection(
    restricoes ? 'logs' : semColecao,
    ...(restricoes ?? []),
    ordenarPor('quando', 'desc'),
    ...(anterior ? [depoisDe({ id: anterior.id, data: <T>() => anterior as T })] : []),
    // Uma a mais, para saber se há outra página.
    limitar(POR_PAGINA + 1),
  )
  // The extra entry only proves that another page exists. It is not shown, and the cursor comes
  // from the fiftieth entry, so the extra one opens the next page.
  const entradas = data.slice(0, POR_PAGINA)
  const { atual } = useLeitura(entradas.map(({ id }) => id).join(), () => comNomes(entradas))
  const ultima = entradas.at(-1)
  // Stores the filter along with the path, so the path stops counting as soon as the filter
  // changes. With two pages passed, the first position is 2 × 50 + 1 = 101.
  const irPara = (novas: EntradaDaTrilha[]) => setCaminho({ de: filtro, ultimas: novas })
  return {
    entradas: atual?.valor ?? entradas,
    carregando,
    erro,
    restricoes,
    total: useTotal(restricoes),
    primeira: ultimas.length * POR_PAGINA + 1,
    voltar: ultimas.length ? () => irPara(ultimas.slice(0, -1)) : undefined,
    avancar: ultima && data.length > POR_PAGINA ? () => irPara([...ultimas, ultima]) : undefined,
  }
}

const MAIOR_AVISO = 100

/** Quantas entradas chegaram depois que a lista foi aberta: ela não anda sozinha enquanto alguém lê. */
export function useNovasNaTrilha(filtro: FiltroDaTrilha): { quantas: number; ultimo: string } {
  // Counting starts where the chosen period ends. With hand-picked dates, or no end, `desde` is
  // empty and no trail collection is read.
  const desde = filtro.periodo.atalho === 'datas' ? '' : filtro.periodo.ate
  const { data } = useCollection(
    desde ? 'logs' : semColecao,
    ...restricoesDosCampos(filtro),
    onde('quando', '>', desde),
    ordenarPor('quando', 'desc'),
    limitar(MAIOR_AVISO),
  )
  // The limit caps this at 100, so 100 means "100 or more". Descending order puts the newest
  // instant first.
  return { quantas: data.length, ultimo: data[0]?.quando ?? '' }
}
