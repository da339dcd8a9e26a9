/*
 * Moves a job description between its stored shape and a form of plain text fields, then saves it
 * or deletes the record to return to the default. abrirCargo and registroDoCargo are opposites,
 * except that the second trims, drops blank lines and cuts the list of questions at its limit.
 */
import { gravarEdicao } from '@/data/gravacao/edicao'
import { deleteItem } from '@/data/gravacao/itens'
import type { CargoDaBase, ConhecimentoDoGestor } from './baseDeCargos'
import { LIMITES_DO_CARGO } from './baseDeCargos'

export interface FormularioDoCargo {
  missao: string
  /** Uma pergunta por linha. */
  acompanha: string
  diaria: string
  semanal: string
  mensal: string
  grave: string
}

export const abrirCargo = ({ missao, acompanha, rotina, grave }: CargoDaBase): FormularioDoCargo => ({
  missao,
  acompanha: acompanha.join('\n'),
  ...rotina,
  grave,
})

export const registroDoCargo = (form: FormularioDoCargo, uid: string): Omit<ConhecimentoDoGestor, 'id'> => ({
  missao: form.missao.trim(),
  acompanha: form.acompanha
    .split('\n')
    .map(linha => linha.trim())
    .filter(Boolean)
    .slice(0, LIMITES_DO_CARGO.perguntas),
  rotina: { diaria: form.diaria.trim(), semanal: form.semanal.trim(), mensal: form.mensal.trim() },
  grave: form.grave.trim(),
  atualizadoPorUid: uid,
})

const CAMPOS = ['missao', 'acompanha', 'rotina', 'grave', 'atualizadoPorUid']

/**
 * Refuses the whole save, before writing anything, when the new object has a field outside CAMPOS.
 * A field added to registroDoCargo must be added there too.
 */
export async function salvarConhecimento(id: string, antes: object, agora: object): Promise<void> {
  if (Object.keys(agora).some(campo => !CAMPOS.includes(campo))) throw new Error('campo fora da base')
  await gravarEdicao('gestor_conhecimento', id, antes, agora, { criar: true })
}

export const voltarAoPadrao = (id: string): Promise<void> => deleteItem('gestor_conhecimento', id)
