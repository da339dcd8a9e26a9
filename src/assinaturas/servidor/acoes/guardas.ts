import { recusa } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import { guardasDaPessoa } from '../../envelope/guarda'
import type { Envelope, GuardaDaPessoa } from '../../tipos'

export const colecaoDasGuardas = (ambiente: string): string => `orgs/${ambiente}/assinaturas_guardas`

/** Se a guarda judicial, a do documento ou a de uma pessoa dele, proíbe que se apague. */
export async function estaGuardado(
  t: Pick<Transacao, 'buscar'>,
  ambiente: string,
  { guardaJudicial, signatarios = [] }: Envelope,
): Promise<boolean> {
  if (guardaJudicial?.ligadaEm) return true
  const ativas = await t.buscar<GuardaDaPessoa>(colecaoDasGuardas(ambiente), { filtros: [['ativa', '==', true]] })
  return signatarios.some(pessoa => guardasDaPessoa(pessoa, ativas).length > 0)
}

export async function recusarSeGuardado(t: Transacao, ambiente: string, envelope: Envelope): Promise<void> {
  if (await estaGuardado(t, ambiente, envelope))
    throw recusa('Este documento está guardado por processo judicial: desligue a guarda antes de o excluir.')
}
