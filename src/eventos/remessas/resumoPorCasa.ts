/*
 * Groups the diárias of a lote by casa and turns them into totals plus a short and a long label.
 * Grouping comes first, then the casas are ranked, and the wording depends on whether there are
 * none, one or several. Nights go through the same helper for one casa and for the whole lote, so
 * both show day and month, without repeats.
 */
import { agruparPor } from '@/data/empresa/agruparPor'
import { compararTexto } from '@/data/texto/basico'
import { diaDaNoite } from './estadoDasDiarias'

const NOITES_POR_EXTENSO = 4

interface Item {
  data: string
  localNome: string
  valorCentavos: number
}

export interface ResumoPorCasa {
  casas: { nome: string; noites: string[]; diarias: number; centavos: number }[]
  totalDiarias: number
  rotuloCurto: string
  rotuloLongo: string
}

const emLista = (noites: readonly string[]): string =>
  noites.length < 2 ? noites.join('') : `${noites.slice(0, -1).join(', ')} e ${noites.at(-1)}`

/** Por mês e dia, sem o ano. */
const noitesDe = (itens: readonly Item[]): string[] =>
  [...new Set(itens.map(({ data }) => data))]
    .sort((a, b) => (a.slice(5) < b.slice(5) ? -1 : 1))
    .map(diaDaNoite)
    .filter((noite, i, todas) => todas.indexOf(noite) === i)

/**
 * Up to 4 nights are written out; five of them, from 01/11 to 05/11, become '5 noites (01/11 a
 * 05/11)'. The list must come already sorted, since its ends are taken as the range.
 */
function noitesEmPoucas(noites: readonly string[]): string {
  return noites.length <= NOITES_POR_EXTENSO
    ? emLista(noites)
    : `${noites.length} noites (${noites[0]} a ${noites.at(-1)})`
}

export function resumoPorCasa(itens: readonly Item[]): ResumoPorCasa {
  // A missing or blank localNome falls under 'Sem casa informada', so its diária still counts.
  const casas = [...agruparPor(itens, ({ localNome }) => localNome?.trim() || 'Sem casa informada')]
    .map(([nome, dela]) => ({
      nome,
      noites: noitesDe(dela),
      diarias: dela.length,
      centavos: dela.reduce((soma, { valorCentavos }) => soma + valorCentavos, 0),
    }))
    .sort((a, b) => b.diarias - a.diarias || compararTexto(a.nome, b.nome))
  const base = { casas, totalDiarias: itens.length }
  const [unica, outra] = casas
  if (!unica) return { ...base, rotuloCurto: '—', rotuloLongo: 'Sem diárias identificadas neste lote.' }
  // Worked out from the items again, because two casas sharing a night would repeat it if their
  // lists were joined.
  const todas = noitesDe(itens)
  if (!outra)
    return {
      ...base,
      rotuloCurto: `${unica.nome} · ${noitesEmPoucas(unica.noites)}`,
      rotuloLongo: `Diárias de ${unica.nome}, ${unica.noites.length === 1 ? 'na noite de' : 'nas noites de'} ${emLista(unica.noites)}.`,
    }
  return {
    ...base,
    rotuloCurto: `${casas.length} casas · ${noitesEmPoucas(todas)}`,
    rotuloLongo: `Diárias de ${casas.length} casas — ${casas.map(({ nome, noites }) => `${nome} (${emLista(noites)})`).join('; ')}.`,
  }
}
