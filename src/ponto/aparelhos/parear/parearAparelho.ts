import { autenticacao } from '@nuvem/cliente/contas'
import { noServidor } from '@nuvem/cliente/funcoes'
import { guardarVinculoDoAparelho, type PareamentoDoAparelho } from '@/shell/aparelho/vinculo'
import { comoSePareia } from '../dispositivo'

const pairDevice = noServidor<typeof import('../servidor/pairDevice.funcao')>('pairDevice')

/** Faz deste aparelho o relógio do ID e do código, no lugar do que o era. O ambiente dele chega à página com o token renovado. */
export async function parearAparelho(
  deviceId: string,
  codigo: string,
  substituir: boolean,
): Promise<PareamentoDoAparelho> {
  const conta = autenticacao()
  await conta.sair()
  // Um relógio não pode se desligar porque a última pessoa que entrou aqui não quis ficar conectada.
  conta.definirPermanencia('aparelho')
  await conta.entrarAnonimo()
  const { orgId: _, ...pareamento } = await pairDevice({
    deviceId: comoSePareia(deviceId),
    codigo: comoSePareia(codigo),
    substituir,
  })
  await conta.token(true)
  guardarVinculoDoAparelho(pareamento)
  return pareamento
}
