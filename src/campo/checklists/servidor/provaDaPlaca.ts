import { novoId } from '@nuvem/comum/caminhos'
import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import { lerQrDoLocal, textoDoQrDoLocal } from '../qrDoLocal'

const nomeNoCofre = (modeloId: string): string => `placa-do-checklist:${modeloId}`

/** O que a placa do modelo diz. O segredo nasce com a primeira impressão, e as seguintes saem iguais. */
export const textoDaPlaca = ({ banco, cofre }: Meios, orgId: string, modeloId: string): Promise<string> =>
  banco.transacao(async t => {
    const nome = nomeNoCofre(modeloId)
    // Um segredo que já não se lê dá lugar a outro: a placa nova volta a valer.
    const guardado = await cofre.ler(orgId, nome, t).catch(() => null)
    const prova = guardado ?? novoId(24)
    if (!guardado) await cofre.guardar(orgId, nome, prova, t)
    return textoDoQrDoLocal({ orgId, modeloId, prova })
  })

/** Nulo quando o segredo guardado não se lê: não se acusa ninguém por isso. */
export async function conferirPlaca(
  { cofre }: Meios,
  orgId: string,
  modeloId: string,
  lido: string,
): Promise<'conferido' | 'nao-confere' | null> {
  const qr = lerQrDoLocal(lido)
  try {
    const prova = await cofre.ler(orgId, nomeNoCofre(modeloId))
    const confere = !!prova && qr?.prova === prova && qr.orgId === orgId && qr.modeloId === modeloId
    return confere ? 'conferido' : 'nao-confere'
  } catch {
    return null
  }
}
