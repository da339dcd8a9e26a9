import { onde } from '@nuvem/cliente/banco'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { lerUmaVez } from '@/data/leituras/umaVez'
import { pluralizar } from '@/data/texto/basico'
import type { CredencialDeTerceiro } from '../tipos'

/** Sair da equipe não cancela o que já se credenciou, e quem a tira dela tem de o saber: a porta ainda a deixa entrar. */
export function avisoDasQueFicam(credenciais: readonly CredencialDeTerceiro[], dia: Dia): string | undefined {
  // A de ontem ainda pode estar a decorrer.
  const valem = credenciais.filter(c => c.status === 'autorizada' && c.eventoData >= somarDias(dia, -1)).length
  return valem
    ? `${pluralizar(valem, 'credencial já feita continua', 'credenciais já feitas continuam')} a abrir a porta: cancele em "Credenciais".`
    : undefined
}

export const credenciaisQueFicam = async (de: 'pessoaId' | 'empresaId', id: string): Promise<string | undefined> => {
  const delas = await lerUmaVez('terceiros_credenciais', onde(de, '==', id)).catch(() => null)
  return delas
    ? avisoDasQueFicam(delas, hoje())
    : 'Confira em "Credenciais" se alguma já feita continua a abrir a porta.'
}
