import type { Banco, Transacao } from '@nuvem/servidor/banco'
import type { AssinaturasConfig } from '../../tipos'
import { OUTRO_MOTIVO } from '../montarResposta'

const PADRAO = [
  'Os dados estão errados',
  'Não reconheço este documento',
  'Quero falar com quem enviou antes de assinar',
]

/** Os que a pessoa escolhe ao recusar; o último abre o texto livre. */
export async function motivosDeRecusaDo(banco: Pick<Banco | Transacao, 'ler'>, ambiente: string): Promise<string[]> {
  const config = await banco.ler<Partial<AssinaturasConfig>>(`orgs/${ambiente}/config/assinaturas`)
  const escritos = (config?.motivosDeRecusa ?? []).map(motivo => motivo.trim()).filter(Boolean)
  return [...(escritos.length ? escritos : PADRAO).filter(motivo => motivo !== OUTRO_MOTIVO), OUTRO_MOTIVO]
}
