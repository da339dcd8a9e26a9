import type { Banco, Transacao } from '@nuvem/servidor/banco'
import { finalDoTelefone } from '../../conversas/telefone'
import type { AjustesDoConector, EstadoDoConector } from '../tipos'
import { normalizarRitmo } from '../waQrMotor/ritmo'
import { lugarDe } from './lugares'

export const lerAjustes = async (banco: Pick<Banco, 'ler'>, ambiente: string): Promise<AjustesDoConector> =>
  (await banco.ler<AjustesDoConector>(lugarDe(ambiente, 'wa_qr_ajustes'))) ?? {}

/** O que as telas sabem deles: do número reserva, só o final. */
export const ajustesAVista = ({
  reserva,
  ritmo,
  usoDoDia,
}: AjustesDoConector): Pick<EstadoDoConector, 'reserva' | 'ritmo' | 'usoDoDia'> => ({
  reserva: reserva ? { final: finalDoTelefone(reserva) } : null,
  ritmo: normalizarRitmo(ritmo),
  ...(usoDoDia && { usoDoDia }),
})

/** Sem um computador pareado não há estado que os mostre: eles voltam a ver-se quando houver outro. */
export async function mudarAjustes(t: Transacao, ambiente: string, mudanca: AjustesDoConector): Promise<void> {
  const caminhoDoEstado = lugarDe(ambiente, 'wa_qr_estado')
  const [atuais, estado] = await Promise.all([lerAjustes(t, ambiente), t.ler(caminhoDoEstado)])
  t.mesclar(lugarDe(ambiente, 'wa_qr_ajustes'), mudanca)
  if (estado) t.mesclar(caminhoDoEstado, ajustesAVista({ ...atuais, ...mudanca }))
}
