import type { Banco } from '@nuvem/servidor/banco'
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { DispositivoPareado } from '../../tipos'
import { ehDeviceId, ehRelogioDePonto, estaAtivo } from '../dispositivo'
import { type DonoDoId, perfisDoRelogio, reservarId, soltarId } from './pareamentos'
import { anotarDesligadoSemSinal } from './relogioQueParou'

/**
 * Sem o relógio no perfil a conta não tem direito nenhum, nem se ele for reativado. O perfil fica: é por ele que o
 * tablet sabe dizer que foi desconectado. Quem se pareou depois do desligamento não é atingido.
 */
const desligarTablets = (banco: Banco, dono: DonoDoId, em: Date) =>
  banco.transacao(async t => {
    for (const perfil of await perfisDoRelogio(t, dono)) {
      const { id, dispositivoId, dispositivoTipo, pareadoEmMs = 0, substituidoEmMs = +em } = perfil
      if (dispositivoId && pareadoEmMs <= +em)
        t.atualizar(`orgs/${dono.orgId}/usuarios/${id}`, {
          dispositivoId: null,
          desligadoDe: dispositivoId,
          ...(dispositivoTipo === 'eventos' && { substituidoEmMs: Math.min(substituidoEmMs, +em) }),
        })
    }
  })

export default gatilho<DispositivoPareado>({
  colecao: 'dispositivos',
  quando: ({ antes, depois }) =>
    !antes || !depois || antes.deviceId !== depois.deviceId || estaAtivo(antes) !== estaAtivo(depois),
  async executar({ ambiente, id, antes, depois, em }, { banco }) {
    const dono = { orgId: ambiente, dispositivoId: id }
    if (!estaAtivo(depois)) await desligarTablets(banco, dono, em)
    if (antes && estaAtivo(antes) && !estaAtivo(depois) && ehRelogioDePonto(antes))
      await anotarDesligadoSemSinal(banco, ambiente, { ...antes, id }, +em)
    if (ehDeviceId(antes?.deviceId) && antes.deviceId !== depois?.deviceId) await soltarId(banco, antes.deviceId, dono)
    await reservarId(banco, dono)
  },
})
