/*
 * Tells whether a legal hold covers an envelope, and refuses the exclusion when one does. The
 * active holds are read through the caller's `t`, so the answer belongs to the same transaction as
 * the change it guards.
 */
import { recusa } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import { guardadoPorProcesso } from '../../envelope/guarda'
import type { Envelope, GuardaDaPessoa } from '../../tipos'

export const colecaoDasGuardas = (ambiente: string) => `orgs/${ambiente}/assinaturas_guardas` as const

export async function estaGuardado(
  t: Pick<Transacao, 'buscar'>,
  ambiente: string,
  envelope: Envelope,
): Promise<boolean> {
  // Not narrowed by the actor's reach: a hold that another company turned on counts too.
  const ativas = await t.buscar<GuardaDaPessoa>(colecaoDasGuardas(ambiente), { filtros: [['ativa', '==', true]] })
  return guardadoPorProcesso(envelope, ativas)
}

export async function recusarSeGuardado(t: Transacao, ambiente: string, envelope: Envelope): Promise<void> {
  if (await estaGuardado(t, ambiente, envelope))
    throw recusa('Este documento está guardado por processo judicial: desligue a guarda antes de o excluir.')
}
