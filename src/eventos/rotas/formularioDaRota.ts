/*
 * Converts a night route between its stored shape and the one the form edits, and checks the form
 * before saving. Form fields hold text where the record holds null or a number, so
 * formularioDaRota fills the gaps and rotaParaGravar turns blanks back into null. Names and
 * coordinates are not kept in the form; they are looked up again from NomesDaRota at conversion
 * time.
 */
import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import { inteiroPositivo } from '@/data/texto/numeros'
import type { LocalDeEvento, ParadaDaRota, RotaDaNoite } from '../tipos'

interface ParadaNoFormulario {
  /**
   * The house's `localId`, not an id of the stop itself.
   */
  id: string
  horaPrevista: string
}

export interface FormularioDaRota {
  nome: string
  supervisorUid: string
  data: Dia
  diasSemana: number[]
  horaInicio: string
  permanencia: string
  /** Pela casa: ninguém passa duas vezes na mesma rota. */
  paradas: ParadaNoFormulario[]
  obrigacoes: { id: string; texto: string }[]
}

/**
 * The id exists only to key the row on screen. It is new on every call and rotaParaGravar drops
 * it, so two forms of the same route differ in these ids but not in the record they produce.
 */
export const obrigacaoNova = (texto = '') => ({ id: crypto.randomUUID(), texto })

export const formularioDaRota = (rota: RotaDaNoite | null, hoje: Dia): FormularioDaRota => ({
  nome: rota?.nome ?? '',
  supervisorUid: rota?.supervisorUid ?? '',
  data: rota?.data ?? hoje,
  diasSemana: rota?.diasSemana ?? [],
  horaInicio: rota?.horaInicio ?? '',
  permanencia: rota?.permanenciaMinMin ? String(rota.permanenciaMinMin) : '',
  paradas: (rota?.paradas ?? []).map(({ localId, horaPrevista = '' }) => ({ id: localId, horaPrevista })),
  obrigacoes: (rota?.obrigacoes ?? []).map(obrigacaoNova),
})

/**
 * Each entry is false when the field is fine and the message otherwise.
 */
export const errosDaRota = ({ supervisorUid, paradas, data }: FormularioDaRota) => ({
  supervisorUid: !supervisorUid && 'Escolha quem vai fazer a rota.',
  paradas: !paradas.length && 'A rota precisa de pelo menos uma casa.',
  data: !ehDiaIso(data) && 'Escolha a noite: sem ela, a rota não aparece a ninguém.',
})

export interface NomesDaRota {
  casas: readonly LocalDeEvento[]
  pessoas: readonly { id: string; nome?: string }[]
  /** A rota que se edita: guarda o nome de quem já não está na lista. */
  rota: RotaDaNoite | null
}

/**
 * Prefers the house's current data and falls back to what the route had stored, so a deleted house
 * keeps its name and position. A blank time is left out of the object instead of being saved
 * empty.
 */
function paradaParaGravar({ id, horaPrevista }: ParadaNoFormulario, { casas, rota }: NomesDaRota): ParadaDaRota {
  const casa = casas.find(c => c.id === id)
  const antes = rota?.paradas.find(p => p.localId === id)
  return {
    localId: id,
    localNome: casa?.nome ?? antes?.localNome ?? '',
    lat: casa?.geo?.lat ?? antes?.lat ?? null,
    lng: casa?.geo?.lng ?? antes?.lng ?? null,
    ...(horaPrevista && { horaPrevista }),
  }
}

/**
 * The stored supervisor name is reused only if the supervisor is unchanged; otherwise the old name
 * would be attached to another person. Tasks are trimmed and blank ones dropped: [' Portas ', ' ']
 * is saved as ['Portas'].
 */
export function rotaParaGravar(form: FormularioDaRota, nomes: NomesDaRota): Omit<RotaDaNoite, 'id'> {
  const { pessoas, rota } = nomes
  const pessoa = pessoas.find(p => p.id === form.supervisorUid)
  return {
    nome: form.nome.trim() || null,
    supervisorUid: form.supervisorUid,
    supervisorNome: pessoa?.nome ?? (rota?.supervisorUid === form.supervisorUid ? rota.supervisorNome : ''),
    data: form.data,
    diasSemana: form.diasSemana,
    horaInicio: form.horaInicio || null,
    permanenciaMinMin: inteiroPositivo(form.permanencia) || null,
    paradas: form.paradas.map(parada => paradaParaGravar(parada, nomes)),
    obrigacoes: form.obrigacoes.map(o => o.texto.trim()).filter(Boolean),
    status: 'Ativa',
  }
}
