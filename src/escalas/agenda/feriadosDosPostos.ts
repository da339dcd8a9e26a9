/*
 * Maps each post and day of the period to its holiday, if there is one, and to whether the post
 * closes for it. Posts are first split by the version that was in force on each day, then the
 * holidays are computed once per place and handed out to the days of each version.
 */
import { calendarioDoPosto } from '@/data/calendario/calendarioDoPosto'
import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import { feriadosDoAno } from '@/data/calendario/feriados'
import { agruparPor } from '@/data/empresa/agruparPor'
import { naData } from '@/data/passado/passado'
import type { Posto } from '../tipos'
import { chaveDoDia, type FeriadoNoPosto } from './celulas'

export type FeriadosDoAmbiente = Parameters<typeof calendarioDoPosto>[1]

interface Pedido {
  dias: readonly { data: Dia }[]
  postos: readonly Posto[]
  config: FeriadosDoAmbiente
}

export function feriadosDosPostos({ dias, postos, config }: Pedido): Map<string, FeriadoNoPosto> {
  const datas = dias.map(({ data }) => data).filter(ehDiaIso)
  const anos = [...new Set(datas.map(data => Number(data.slice(0, 4))))]
  // Holidays by calendar place, so posts that share a place do not repeat the yearly calculation.
  const porLugar = new Map<string, [Dia, string][]>()
  const feriados = new Map<string, FeriadoNoPosto>()
  // O posto como era em cada dia: quase sempre, um só.
  const vividos = postos.flatMap(posto => [...agruparPor(datas, dia => naData(posto, dia))])
  for (const [posto, dias] of vividos) {
    const calendario = calendarioDoPosto(posto, config)
    const lugar = JSON.stringify(calendario.local)
    if (!porLugar.has(lugar))
      porLugar.set(
        lugar,
        anos.flatMap(ano => [...feriadosDoAno(ano, calendario)]).filter(([dia]) => datas.includes(dia)),
      )
    // Only the days on which this version of the post was in force take its fechaNoFeriado.
    for (const [dia, nome] of porLugar.get(lugar)!)
      if (dias.includes(dia)) feriados.set(chaveDoDia(posto.id, dia), { nome, fecha: posto.fechaNoFeriado === true })
  }
  return feriados
}
