/*
 * Works out, for a set of days, which checklists were expected and what became of each. Executions
 * are first reduced to the earliest one per model and day. Each day then takes the models in
 * force, looks up that instant and turns it into a situation, which is also tallied for the
 * summary. Throughout, an undefined instant means not done, while "" means done at an unknown
 * time. Days and hours are compared as text, which works because both are zero-padded.
 */
import { type Dia, diaDaSemana, ehDiaIso } from '@/data/calendario/dias'
import { diaNoFuso, horaDoInstante, paraMs } from '@/data/calendario/fuso'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { type ComPassado, todosNaData } from '@/data/passado/passado'
import { compararTexto } from '@/data/texto/basico'
import { porcentagem } from '@/data/texto/numeros'
import { naoSeEsperaNinguem } from '@/escalas/valendo/lugarSemServico'
import type { ExecucaoChecklist, ModeloChecklist } from './checklistMotor'

export type SituacaoDaRotina = 'no-prazo' | 'com-atraso' | 'feito' | 'perdido' | 'pendente' | 'vencido'

export const ROTULOS_DA_ROTINA: Record<SituacaoDaRotina, string> = {
  'no-prazo': 'No prazo',
  'com-atraso': 'Com atraso',
  feito: 'Feito',
  perdido: 'Não foi feito',
  pendente: 'A fazer',
  vencido: 'Passou da hora',
}

export interface ItemDaRotina {
  modeloId: string
  nome: string
  situacao: SituacaoDaRotina
  /** O instante da primeira execução do dia, ou "". */
  em: string
}

export interface RotinaDosChecklists {
  dias: { data: Dia; itens: ItemDaRotina[] }[]
  resumo: {
    previstos: number
    noPrazo: number
    comAtraso: number
    feitos: number
    perdidos: number
    pendentes: number
    pctNoPrazo: number | null
  }
}

type ModeloDaRotina = Pick<
  ModeloChecklist,
  'id' | 'nome' | 'postoId' | 'horaLimite' | 'diasSemana' | 'status' | 'criadoEm' | 'semServico'
> &
  ComPassado
type FeitoNoDia = Pick<ExecucaoChecklist, 'checklistId' | 'visitaPostoId'> & { data?: unknown; em?: unknown }

/**
 * An overdue item can still be done today, so it counts as pending rather than lost. The satisfies
 * clause makes a new situation fail to compile until it has a counter.
 */
const CONTADOR = {
  'no-prazo': 'noPrazo',
  'com-atraso': 'comAtraso',
  feito: 'feitos',
  perdido: 'perdidos',
  pendente: 'pendentes',
  vencido: 'pendentes',
} as const satisfies Record<SituacaoDaRotina, string>

/**
 * The leading zero is required: "9:30" is refused, since as text it would sort after "10:00". A
 * refused limit becomes "", which means no deadline.
 */
const HORA = /^([01]\d|2[0-3]):[0-5]\d$/
export const horaLimiteDe = ({ horaLimite }: Pick<ModeloDaRotina, 'horaLimite'>): string =>
  typeof horaLimite === 'string' && HORA.test(horaLimite) ? horaLimite : ''

const diaDe = (instante: unknown): Dia => diaNoFuso(typeof instante === 'string' ? instante : paraMs(instante))

export const modeloAtivo = ({ status }: Pick<ModeloDaRotina, 'status'>): boolean => !status || status === 'Ativo'

/** Num dia da semana dele, e não antes de existir. */
export function previstoNoDia({ diasSemana, criadoEm }: ModeloDaRotina, dia: Dia): boolean {
  // No weekdays, or a value that is not a list, means the checklist is due on any day.
  const dias = Array.isArray(diasSemana) ? diasSemana : []
  return (!dias.length || dias.includes(diaDaSemana(dia))) && dia >= diaDe(criadoEm)
}

/** O supervisor faz o mesmo checklist em todos os postos da rota: só o deste posto conta como a rotina dele. */
export const fazARotina = (
  { postoId }: Pick<ModeloDaRotina, 'postoId'>,
  { visitaPostoId }: Pick<FeitoNoDia, 'visitaPostoId'>,
): boolean => !visitaPostoId || !postoId || visitaPostoId === postoId

type PorDia = Map<Dia, string>

/** Modelo → dia → o instante mais cedo em que foi feito; "" quando não se sabe a hora. */
function primeirasDoDia(
  modelos: readonly ModeloDaRotina[],
  execucoes: readonly FeitoNoDia[],
): ReadonlyMap<string, PorDia> {
  const porId = mapaPorId(modelos)
  const porModelo = new Map<string, PorDia>()
  for (const execucao of execucoes) {
    const { checklistId, data, em } = execucao
    // The day written on the execution wins, and the instant is used only when that day is not
    // valid. Work sent late therefore stays on the day it was done for.
    const dia = ehDiaIso(data) ? data : diaDe(em)
    const modelo = porId.get(checklistId)
    if (!modelo || !dia || !fazARotina(modelo, execucao)) continue
    const doModelo: PorDia = porModelo.get(checklistId) ?? new Map()
    porModelo.set(checklistId, doModelo)
    const instante = paraMs(em) === null ? '' : String(em)
    const anterior = doModelo.get(dia)
    // An empty anterior gives way to a known time, but an unknown time does not replace a known
    // one. Executions at "", 10:00 and 08:00 leave 08:00.
    if (!anterior || (instante && instante < anterior)) doModelo.set(dia, instante)
  }
  return porModelo
}

interface Relogio {
  hoje: Dia
  hora: string
}

/**
 * The limit minute itself is still in time. With a limit of 08:00, undone work is "pendente" at
 * 08:00 and "vencido" at 08:01, and work done at 08:00 is "no-prazo". Without a limit or a known
 * time, done work is just "feito".
 */
function situacaoNoDia(limite: string, em: string | undefined, dia: Dia, { hoje, hora }: Relogio): SituacaoDaRotina {
  if (em === undefined) {
    if (dia < hoje) return 'perdido'
    return limite && hora > limite ? 'vencido' : 'pendente'
  }
  if (!limite || !em) return 'feito'
  return horaDoInstante(em) <= limite ? 'no-prazo' : 'com-atraso'
}

/** O que se esperava em cada dia, e o que aconteceu. Os dias que ainda vão chegar não contam. */
export function rotinaDosChecklists(
  modelos: readonly ModeloDaRotina[],
  execucoes: readonly FeitoNoDia[],
  dias: readonly Dia[],
  agora: string,
): RotinaDosChecklists {
  const relogio = { hoje: diaNoFuso(agora), hora: horaDoInstante(agora) }
  const feitos = primeirasDoDia(modelos, execucoes)
  const emOrdem = modelos.toSorted((a, b) => compararTexto(a.nome, b.nome))
  const contados = { noPrazo: 0, comAtraso: 0, feitos: 0, perdidos: 0, pendentes: 0 }
  // A repeated day would be tallied twice, so duplicates go before the counting.
  const passados = [...new Set(dias)].filter(dia => ehDiaIso(dia) && dia <= relogio.hoje).sort()
  const comItens = passados.map(data => ({
    data,
    itens: todosNaData(emOrdem, data)
      .filter(modelo => modeloAtivo(modelo) && previstoNoDia(modelo, data))
      .flatMap(modelo => {
        const em = feitos.get(modelo.id)?.get(data)
        // Must test for undefined, not for an empty value: a checklist done on a day when nobody
        // was expected still counts, even if its time is unknown. useRotinaDeHoje empties
        // semServico beforehand so that its undone items survive this line.
        if (em === undefined && naoSeEsperaNinguem(modelo, data)) return []
        const situacao = situacaoNoDia(horaLimiteDe(modelo), em, data, relogio)
        // The tally is filled while the items are built, so the totals below must be read after
        // this pass.
        contados[CONTADOR[situacao]]++
        return { modeloId: modelo.id, nome: modelo.nome, situacao, em: em ?? '' }
      }),
  }))
  const { noPrazo, comAtraso, feitos: semHora, perdidos, pendentes } = contados
  // Pending items are left out of the percentage, so a day in progress does not lower it. With 3
  // on time, 1 "feito", 1 late, 1 lost and 2 pending, 8 were expected and the share is 4 of 6.
  const encerrados = noPrazo + semHora + comAtraso + perdidos
  return {
    dias: comItens.filter(({ itens }) => itens.length),
    resumo: {
      previstos: encerrados + pendentes,
      ...contados,
      pctNoPrazo: porcentagem(noPrazo + semHora, encerrados),
    },
  }
}
