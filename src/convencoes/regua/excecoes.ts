/*
 * Reads which manual exception is in force on a day and adds new ones to the dated list, comparing
 * dates as ISO text.
 */
import type { ExcecaoDaRegua } from '@/cadastro/tipos'
import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import { primeiroErro } from '@/data/ui/formulario/errosPorCampo'

type Lista = readonly ExcecaoDaRegua[] | null | undefined

const porData = (a: ExcecaoDaRegua, b: ExcecaoDaRegua) => a.desde.localeCompare(b.desde)

/**
 * The latest entry already started wins, and a voltaARegua entry ends those before it: with A from
 * 2026-01-01 and a return from 2026-05-01, 2026-03-10 gives A and 2026-05-01 gives null.
 */
export function excecaoNaData(lista: Lista, dia: Dia): ExcecaoDaRegua | null {
  const ultima = lista?.toSorted(porData).findLast(({ desde }) => desde <= dia)
  return ultima && !ultima.voltaARegua ? ultima : null
}

const LETRAS_DO_MOTIVO = 10

export const errosDaExcecao = ({ desde, motivo }: Pick<ExcecaoDaRegua, 'desde' | 'motivo'>) => ({
  desde: !ehDiaIso(desde) && 'Diga a partir de que data vale.',
  motivo:
    motivo.trim().length < LETRAS_DO_MOTIVO && 'Escreva o motivo (pelo menos 10 letras) — fica no histórico da ficha.',
})

/** A lista da ficha com mais esta decisão; só a da mesma data sai. */
export function mudancaDatadaDoInstrumento(
  atual: Lista,
  { instrumentoId, desde, motivo, por, em, voltaARegua }: ExcecaoDaRegua,
): { lista: ExcecaoDaRegua[] } | { erro: string } {
  const erro = primeiroErro(errosDaExcecao({ desde, motivo }))
  if (erro) return { erro }
  const nova: ExcecaoDaRegua = {
    desde,
    motivo: motivo.trim(),
    por,
    em,
    ...(voltaARegua ? { instrumentoId: null, voltaARegua } : { instrumentoId: instrumentoId || null }),
  }
  // filter makes a new array, so the sort leaves atual as it was.
  return { lista: [...(atual ?? []).filter(outra => outra.desde !== desde), nova].sort(porData) }
}
