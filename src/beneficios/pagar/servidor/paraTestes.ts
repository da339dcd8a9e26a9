import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { beforeEach } from 'vitest'
import { empresaDeEnsaio } from '../../contaCorrente/servidor/paraTestes'

/** Uma vigilante a 40,00 por plantão, e um Admin que pode aprovar o que ele mesmo prepara. */
export async function adminQueCompra() {
  const servidor = await abrirServidorDosTestes()
  const empresa = await empresaDeEnsaio(servidor.banco, AMBIENTE_DE_TESTE, '2026-06', { rh: {}, financeiro: {} })
  await empresa.admitir('ana', '52998224725')
  const compras = { adminPreparaEAprovaBeneficio: true }
  await servidor.banco.mesclar(`orgs/${AMBIENTE_DE_TESTE}/config/dp`, { compras })
  beforeEach(async () => {
    await entrarNoTeste(servidor, 'Admin')
  })
  return { servidor, ...empresa }
}
