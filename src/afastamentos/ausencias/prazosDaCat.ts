/*
 * Works out, for work accidents with a valid first day, by when the CAT must be issued and how
 * that stands today. prazosDaCat sets the deadline and passes it to andamento, which compares days
 * to pick one of three situations; an issued CAT goes on to catEmitida, which tells on time from
 * late. Days are ISO strings, so a plain > orders them by date. Nothing is read or stored here:
 * today and the extra holidays come from the caller.
 */
import { type Dia, diasEntre, ehDiaIso, somarDias } from '@/data/calendario/dias'
import { proximoDiaUtil } from '@/data/calendario/diasUteis'
import type { Calendario } from '@/data/calendario/feriados'
import { diaBr } from '@/data/calendario/textos'

interface Acidente {
  funcionarioId: string
  funcionarioNome?: string
  de: Dia
  catEmitidaEm?: Dia | null
  obito?: boolean
}

/**
 * The order matters: prazosDaCat sorts by the index in this list, so overdue cases come first and
 * issued ones last.
 */
const SITUACOES = ['atrasada', 'no-prazo', 'emitida'] as const
const BASE = 'Lei 8.213, art. 22 — até o primeiro dia útil seguinte ao acidente; de imediato em caso de morte.'

interface Andamento {
  situacao: (typeof SITUACOES)[number]
  emitidaEmISO: Dia | null
  emitidaComAtraso?: boolean
  oQue: string
  comoResolver: string
}

export interface PrazoDaCat extends Andamento {
  funcionarioId: string
  funcionarioNome: string
  acidenteEmISO: Dia
  prazoISO: Dia
  /**
   * Counted from today to prazoISO; 0 also stands in when diasEntre gives no number.
   */
  diasRestantes: number
  base: string
}

function catEmitida(emitidaEmISO: Dia, prazo: Dia): Andamento {
  const emitidaComAtraso = emitidaEmISO > prazo
  const quando = emitidaComAtraso ? ` — depois do prazo, que era ${diaBr(prazo)}` : ', dentro do prazo'
  return {
    situacao: 'emitida',
    emitidaEmISO,
    emitidaComAtraso,
    oQue: `CAT emitida em ${diaBr(emitidaEmISO)}${quando}.`,
    comoResolver: emitidaComAtraso
      ? 'Nada a fazer agora; a comunicação vale. Guarde o protocolo no dossiê — atraso de CAT costuma vir acompanhado de multa, e o papel é a defesa.'
      : 'Guarde o protocolo no dossiê da pessoa.',
  }
}

function andamento({ de, catEmitidaEm, obito }: Acidente, prazo: Dia, hoje: Dia): Andamento {
  // A valid issue date settles the case before today is looked at, so a CAT sent late is 'emitida'
  // with emitidaComAtraso true, not 'atrasada'.
  if (ehDiaIso(catEmitidaEm)) return catEmitida(catEmitidaEm, prazo)
  // Strictly after: on the deadline day itself the CAT is still 'no-prazo'.
  if (hoje > prazo)
    return {
      situacao: 'atrasada',
      emitidaEmISO: null,
      oQue: `Acidente em ${diaBr(de)} e a CAT não foi comunicada — o prazo era ${diaBr(prazo)}.`,
      comoResolver:
        'Emitir AGORA no portal do INSS. Sem CAT o afastamento vira auxílio COMUM: a empresa deixa de recolher o FGTS do período e a garantia de emprego dos 12 meses não nasce — os dois voltam depois, com juros.',
    }
  return {
    situacao: 'no-prazo',
    emitidaEmISO: null,
    oQue: obito
      ? `Óbito em ${diaBr(de)} — a comunicação é IMEDIATA, não no dia útil seguinte.`
      : `Acidente em ${diaBr(de)} — a CAT vence em ${diaBr(prazo)}.`,
    comoResolver:
      'Emitir no portal do INSS e registrar a data aqui. Sem CAT o afastamento não entra na via acidentária, e é ela que garante o FGTS do período e os 12 meses de estabilidade depois da alta.',
  }
}

interface Pedido {
  acidentes: readonly Acidente[]
  hoje: Dia
  feriadosExtras?: Calendario['feriadosExtras']
}

/**
 * Within one situation, the most recent accident comes first.
 */
export const prazosDaCat = ({ acidentes, hoje, feriadosExtras = [] }: Pedido): PrazoDaCat[] =>
  acidentes
    .filter(({ de }) => ehDiaIso(de))
    .map(acidente => {
      const { funcionarioId, funcionarioNome, de, obito } = acidente
      // A death is due on the day itself. Otherwise the search for a working day starts the day
      // after: an accident on Friday 2025-03-14 starts from Saturday and falls due on Monday
      // 2025-03-17, or later if that is a holiday.
      const prazoISO = obito ? de : proximoDiaUtil(somarDias(de, 1), { feriadosExtras })
      return {
        funcionarioId,
        funcionarioNome: funcionarioNome || funcionarioId,
        acidenteEmISO: de,
        prazoISO,
        diasRestantes: diasEntre(hoje, prazoISO) ?? 0,
        base: BASE,
        ...andamento(acidente, prazoISO, hoje),
      }
    })
    .sort(
      (a, b) =>
        SITUACOES.indexOf(a.situacao) - SITUACOES.indexOf(b.situacao) || b.acidenteEmISO.localeCompare(a.acidenteEmISO),
    )
