/*
 * Defines the state of the route form and the pure functions around it: starting values, edits to
 * the stops, validation and conversion to the stored record. A form starts blank, from a saved
 * route, as a copy or as a follow-up to the one just made. The stop functions then return new
 * arrays, `errosDaRota` checks the result and `registroDaRota` turns it into what is saved.
 * Throughout, a stop's `ordem` is its position in the array plus one.
 */
import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { distanciaEmMetros } from '@/data/mapa/posicao'
import type { Posto } from '@/escalas/tipos'
import type { ParadaDaRota, RotaDeVisita } from '../../visitar/tipos'

const OBRIGACOES_DE_SEMPRE = [
  'Foto da fachada / portaria',
  'Vigilante presente e uniformizado',
  'Livro de ocorrências em dia',
]

export interface ObrigacaoNoFormulario {
  /**
   * Lives only in the form: it is drawn anew on each load, and `registroDaRota` keeps just the
   * name.
   */
  id: string
  nome: string
}

export interface FormularioDaRota {
  nome: string
  supervisorId: string
  data: Dia
  /**
   * Empty means a route for `data` alone. With any weekday chosen, the route does not count as
   * past, however old `data` is.
   */
  diasSemana: number[]
  horaInicio: string
  /** Como se digita. */
  permanencia: string
  enviarRelatorioAoConcluir: boolean
  paradas: ParadaDaRota[]
  obrigacoes: ObrigacaoNoFormulario[]
  checklistId: string
}

/**
 * Passed straight to `map`, which also supplies the index, so a second parameter here would
 * receive that number.
 */
export const obrigacaoNova = (nome = ''): ObrigacaoNoFormulario => ({ id: crypto.randomUUID(), nome })

export const rotaEmBranco = (hoje: Dia): FormularioDaRota => ({
  nome: '',
  supervisorId: '',
  data: hoje,
  diasSemana: [],
  horaInicio: '',
  permanencia: '',
  enviarRelatorioAoConcluir: false,
  paradas: [],
  obrigacoes: OBRIGACOES_DE_SEMPRE.map(obrigacaoNova),
  checklistId: '',
})

/** Quem acabou de marcar uma rota quase sempre marca outra para a mesma pessoa, no mesmo dia. */
export const seguinteA = (feita: FormularioDaRota, hoje: Dia): FormularioDaRota => ({
  ...rotaEmBranco(hoje),
  supervisorId: feita.supervisorId,
  data: feita.data,
  diasSemana: feita.diasSemana,
  horaInicio: feita.horaInicio,
  permanencia: feita.permanencia,
})

/**
 * The stops and weekdays are the same arrays the route holds, so edits must replace them and not
 * mutate them. A null minimum or checklist becomes an empty string, which `registroDaRota` turns
 * back into null.
 */
export const formularioDaRota = (rota: RotaDeVisita): FormularioDaRota => ({
  nome: rota.nome,
  supervisorId: rota.supervisorId,
  data: rota.data,
  diasSemana: rota.diasSemana,
  horaInicio: rota.horaInicio,
  permanencia: String(rota.permanenciaMinMin ?? ''),
  enviarRelatorioAoConcluir: rota.enviarRelatorioAoConcluir,
  paradas: rota.paradas,
  obrigacoes: rota.obrigacoes.map(obrigacaoNova),
  checklistId: rota.checklistId ?? '',
})

export const copiaDaRota = (rota: RotaDeVisita, hoje: Dia): FormularioDaRota => ({
  ...formularioDaRota(rota),
  nome: `${rota.nome || 'Rota'} (cópia)`,
  data: hoje,
})

// As paradas

const numeradas = (paradas: readonly ParadaDaRota[]): ParadaDaRota[] =>
  paradas.map((parada, i) => ({ ...parada, ordem: i + 1 }))

type Com = { paradas: ParadaDaRota[] } | { erro: string }

export function comOPosto(
  paradas: readonly ParadaDaRota[],
  { id, nome, clienteId, geo }: Pick<Posto, 'id' | 'nome' | 'clienteId' | 'geo'>,
  clienteNome: string | null,
): Com {
  if (!geo) return { erro: 'Este posto ainda não tem cerca no mapa.' }
  // `postoId` identifies a stop, also for `semOPosto`, which would remove both copies of a
  // repeated post.
  if (paradas.some(({ postoId }) => postoId === id)) return { erro: 'Este posto já está na rota.' }
  const { lat, lng, raioM } = geo
  const nova = { postoId: id, postoNome: nome, clienteId: clienteId || null, clienteNome, lat, lng, raioM }
  return { paradas: [...paradas, { ...nova, ordem: paradas.length + 1 }] }
}

export const semOPosto = (paradas: readonly ParadaDaRota[], postoId: string): ParadaDaRota[] =>
  numeradas(paradas.filter(parada => parada.postoId !== postoId))

/**
 * `para` is the index after the removal: in A, B, C, moving 0 to 1 leaves B, C and then gives B,
 * A, C. Both indexes must be in range, since a `para` of -1 would count from the end.
 */
export const comOutroLugar = (paradas: readonly ParadaDaRota[], de: number, para: number): ParadaDaRota[] =>
  numeradas(paradas.toSpliced(de, 1).toSpliced(para, 0, paradas[de]!))

/** Do primeiro posto ao vizinho mais próximo, e assim até o fim. */
export function paradasComMenosKm(paradas: readonly ParadaDaRota[]): Com {
  // The rest pattern creates a new array, so the `splice` below does not touch the caller's list.
  const [primeira, ...faltam] = paradas
  // The first stop stays where it is, so two stops have just one possible order.
  if (!primeira || paradas.length < 3) return { erro: 'Com menos de 3 postos não há o que otimizar.' }
  const ordem = [primeira]
  while (faltam.length) {
    // Each round takes the stop nearest to the last one placed; on a tie, the one listed earlier
    // wins. This is greedy, so the total is not guaranteed to be the shortest.
    const distancias = faltam.map(parada => distanciaEmMetros(ordem.at(-1)!, parada))
    ordem.push(...faltam.splice(distancias.indexOf(Math.min(...distancias)), 1))
  }
  return { paradas: numeradas(ordem) }
}

// O que se grava

/** Em branco, a rota não tem mínimo; o que não for um número positivo vale 1. */
export function minimoDigitado(digitado: string): number | null {
  if (!digitado.trim()) return null
  // "0,4" rounds to 0 and so becomes 1. Text that is no number gives NaN, which also fails the
  // comparison below.
  const minutos = Math.round(Number(digitado.replace(',', '.')))
  return minutos > 0 ? minutos : 1
}

/**
 * ISO days sort as text in calendar order, so a plain comparison is enough.
 */
const jaPassou = ({ data, diasSemana }: Pick<FormularioDaRota, 'data' | 'diasSemana'>): boolean =>
  !diasSemana.length && data < hoje()

function erroDoDia(form: FormularioDaRota, guardada: FormularioDaRota | null): string | false {
  // Has to come first: an empty date would compare as earlier than today and get the wrong
  // message.
  if (!ehDiaIso(form.data)) return 'Escolha o dia da rota.'
  // A que já tinha passado ainda se corrige.
  const some = jaPassou(form) && !(guardada && jaPassou(guardada))
  return some && 'Este dia já passou: a rota não apareceria no telefone de ninguém.'
}

/** `guardada`: como estava a rota que se edita; nula numa nova. */
export const errosDaRota = (
  form: FormularioDaRota,
  checklists: readonly { id: string }[],
  guardada: FormularioDaRota | null,
) => ({
  supervisorId: !form.supervisorId && 'Escolha o supervisor.',
  paradas: !form.paradas.length && 'Adicione pelo menos 1 posto à rota.',
  checklistId:
    !!form.checklistId &&
    !checklists.some(({ id }) => id === form.checklistId) &&
    'O checklist escolhido não existe mais — escolha outro.',
  data: erroDoDia(form, guardada),
})

interface NomesDaRota {
  supervisorNome: string
  checklistNome: string | null
}

/**
 * The names are stored beside the ids as they are at saving time. Obligations left blank are
 * dropped, and without a checklist its name is null whatever the caller passed.
 */
export const registroDaRota = (form: FormularioDaRota, { supervisorNome, checklistNome }: NomesDaRota) => ({
  nome: form.nome.trim(),
  supervisorId: form.supervisorId,
  supervisorNome,
  data: form.data,
  diasSemana: form.diasSemana,
  horaInicio: form.horaInicio,
  permanenciaMinMin: minimoDigitado(form.permanencia),
  paradas: form.paradas,
  obrigacoes: form.obrigacoes.map(({ nome }) => nome.trim()).filter(Boolean),
  status: 'Ativa',
  enviarRelatorioAoConcluir: form.enviarRelatorioAoConcluir,
  checklistId: form.checklistId || null,
  checklistNome: form.checklistId ? checklistNome : null,
})
