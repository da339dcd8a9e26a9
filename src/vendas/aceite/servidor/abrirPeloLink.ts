/*
 * Turns the three parts of a public link into the proposal it names, or throws linkInvalido.
 * abrirPeloLink reads through the caller's transaction, while contandoOsErros wraps a whole
 * opening and hands it, with the caller's network, to a counter shared by the module.
 */
import { timingSafeEqual } from 'node:crypto'
import type { Transacao } from '@nuvem/servidor/banco'
import { linkInvalido } from '@nuvem/servidor/links'
import { resumoDe } from '@nuvem/servidor/segredos'
import { redeDe, Tentativas } from '@nuvem/servidor/tentativas'
import { z } from 'zod'
import type { PapelEnviado, Proposta } from '../../propostas/tipos'

export const enderecoDoLink = {
  orgId: z.string().max(300),
  propostaId: z.string().max(300),
  token: z.string().max(300),
}
export type EnderecoDoLink = z.output<z.ZodObject<typeof enderecoDoLink>>

export type PropostaDoLink = Proposta & { papelEnviado: PapelEnviado }

const TOKEN = /^[0-9a-f]{40}$/
const errosPorRede = new Tentativas(60, 10 * 60_000, 'resource-exhausted')

/** O token errado, o que foi trocado e a proposta que não existe ouvem a mesma coisa. */
export async function abrirPeloLink(
  t: Transacao,
  { orgId, propostaId, token }: EnderecoDoLink,
): Promise<PropostaDoLink> {
  // A slash inside an id would change the path being read, so nothing is read in that case.
  const legivel = [orgId, propostaId].every(parte => /^[\w-]+$/.test(parte))
  const proposta = legivel ? await t.ler<Proposta>(`orgs/${orgId}/propostas/${propostaId}`) : null
  const confere = timingSafeEqual(Buffer.from(resumoDe(token)), Buffer.from(resumoDe(String(proposta?.tokenPublico))))
  // A proposal without tokenPublico is compared as the text "undefined"; the forty-hex shape
  // required here keeps that word from opening it.
  if (!proposta?.papelEnviado || !confere || !TOKEN.test(token)) throw linkInvalido()
  return { ...proposta, papelEnviado: proposta.papelEnviado }
}

export const contandoOsErros = <R>(origem: string, abrir: () => Promise<R>): Promise<R> =>
  errosPorRede.seErrar(redeDe(origem), abrir)
