/*
 * Boils what was read for one month down to a short text. The caller hands each person to somar,
 * which counts records by kind and keeps one hash per person, and then calls texto, which joins
 * the counts to a hash of those hashes. Both share quantas and resumos, so texto covers only the
 * people added so far.
 */
import type { Mes } from '@/data/calendario/dias'
import type { Ponto } from '@/ponto/tipos'
import type { BaseDoPedido } from '../pedidos/baseDoPedido'
import type { PontoDoMes } from './mesNaConta'
import { impressaoDe } from './somas'

/** A marca do que a apuração leu. Resume uma pessoa de cada vez, para as batidas de todos não ficarem na memória. */
export function impressaoDaBase(base: BaseDoPedido, mes: Mes) {
  const quantas = { p: 0, o: 0, f: 0, a: 0, e: 0 }
  const resumos: string[] = []
  const dia = (data?: string | null) => data?.slice(0, 10) ?? ''
  // Dates compare as text, so -31 closes shorter months too: 2026-06-30 sorts before 2026-06-31. A
  // span with no end counts as its first day alone, and one with no start is left out.
  const noMes = (de?: string | null, ate?: string | null) =>
    !!de && dia(de) <= `${mes}-31` && dia(ate || de) >= `${mes}-01`

  function somar(id: string, batidas: readonly Ponto[], { ajustes }: PontoDoMes): void {
    const linhas: string[] = []
    function anotar(tipo: keyof typeof quantas, registro: object, ...campos: unknown[]) {
      quantas[tipo]++
      linhas.push([tipo, 'id' in registro ? registro.id : '', id, ...campos].join('|'))
    }
    for (const p of batidas) anotar('p', p, p.data, p.tipo, p.postoId)
    for (const e of base.escalas.get(id) ?? [])
      if (e.status === 'Ativo') anotar('e', e, e.postoId, e.tipoJornada, e.horaEntrada, e.horaSaida, e.diaBase)
    for (const o of base.ocorrPorPessoa.get(id) ?? [])
      if (noMes(o.data, o.dataFim)) anotar('o', o, dia(o.data), dia(o.dataFim), o.status)
    for (const f of base.feriasPorPessoa.get(id) ?? [])
      if (noMes(f.inicio, f.fim)) anotar('f', f, dia(f.inicio), dia(f.fim), f.status, f.diasGozados)
    for (const a of ajustes.get(id) ?? []) if (noMes(a.data)) anotar('a', a, dia(a.data), a.status)
    // Sorting the lines keeps the hash free of the order in which the records arrived.
    resumos.push(`${impressaoDe(linhas.sort())}|`)
  }

  // Two clock-ins and one active roster entry give p2o0f0a0e1, a dash and the hash in hex, padded
  // to eight digits.
  const texto = (): string =>
    `${Object.entries(quantas).flat().join('')}-${impressaoDe(resumos.toSorted()).toString(16).padStart(8, '0')}`

  return { somar, texto }
}
