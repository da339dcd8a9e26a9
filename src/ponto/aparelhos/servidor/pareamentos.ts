import type { Banco, Transacao } from '@nuvem/servidor/banco'
import type { PerfilDeUsuario } from '@/sessao/tipos'
import type { DispositivoPareado } from '../../tipos'
import { ehDeviceId, novoCodigoDePareamento, novoDeviceId } from '../dispositivo'

/** Coleção `pareamentos`, na raiz e fechada a todos: de quem é cada ID, pois o tablet não sabe dizer o ambiente. */
export interface DonoDoId {
  orgId: string
  dispositivoId: string
}

export interface PerfilDoTablet extends Omit<PerfilDeUsuario, 'dispositivoId'> {
  dispositivoId: string | null
}

export const caminhoDoId = (deviceId: string): string => `pareamentos/${deviceId}`
export const caminhoDoDispositivo = ({ orgId, dispositivoId }: DonoDoId) =>
  `orgs/${orgId}/dispositivos/${dispositivoId}` as const

/** As contas que são, ou foram, este relógio. */
export async function perfisDoRelogio(leitor: Pick<Transacao, 'buscar'>, { orgId, dispositivoId }: DonoDoId) {
  const tablets = await leitor.buscar<PerfilDoTablet>(`orgs/${orgId}/usuarios`, {
    filtros: [['role', '==', 'Dispositivo']],
  })
  return tablets.filter(perfil => (perfil.dispositivoId ?? perfil.desligadoDe) === dispositivoId)
}

async function ehDeOutro(t: Transacao, deviceId: string, dono: DonoDoId): Promise<boolean> {
  const atual = await t.ler<DonoDoId>(caminhoDoId(deviceId))
  if (!atual || caminhoDoDispositivo(atual) === caminhoDoDispositivo(dono)) return false
  return (await t.ler<DispositivoPareado>(caminhoDoDispositivo(atual)))?.deviceId === deviceId
}

/** Reserva o ID do relógio. O que é de outro não se toma: o registro ganha um novo, e o que lhe faltar para parear. */
export const reservarId = (banco: Banco, dono: DonoDoId): Promise<void> =>
  banco.transacao(async t => {
    const caminho = caminhoDoDispositivo(dono)
    const registro = await t.ler<DispositivoPareado>(caminho)
    if (!registro) return
    let { deviceId } = registro
    while (!ehDeviceId(deviceId) || (await ehDeOutro(t, deviceId, dono))) deviceId = novoDeviceId()
    t.gravar(caminhoDoId(deviceId), dono)
    if (deviceId !== registro.deviceId || !registro.codigo)
      t.atualizar(caminho, { deviceId, codigo: registro.codigo || novoCodigoDePareamento() })
  })

export const soltarId = (banco: Banco, deviceId: string, dono: DonoDoId): Promise<void> =>
  banco.transacao(async t => {
    if (!(await ehDeOutro(t, deviceId, dono))) t.apagar(caminhoDoId(deviceId))
  })

/** Para os relógios gravados sem gatilho, como os de exemplo: cada instalação sorteia os seus IDs e códigos. */
export async function reservarIdsDoAmbiente(banco: Banco, orgId: string): Promise<void> {
  for (const { id } of await banco.buscar(`orgs/${orgId}/dispositivos`))
    await reservarId(banco, { orgId, dispositivoId: id })
}
