import type { Banco } from '@nuvem/servidor/banco'
import type { ResumoDasVagas } from '../../tipos'
import { resumosAGuardar } from '../vagasDoQuadro'
import type { VagasDoDia } from './lerVagas'

/** Troca os resumos de um dia. De duas contas ao mesmo tempo fica a mais nova; sem `email`, o que já se sabia da carta. */
export async function guardarVagas(
  banco: Banco,
  ambiente: string,
  contadas: VagasDoDia,
  email?: ResumoDasVagas['email'],
): Promise<void> {
  const colecao = `orgs/${ambiente}/escalas_resumos` as const
  const { data } = contadas
  await banco.transacao(async t => {
    const deAntes = await t.buscar<ResumoDasVagas>(colecao, { filtros: [['data', '==', data]] })
    const guardado = deAntes.find(({ id }) => id === data)
    const { porPosto, totalVagos, em } = guardado && guardado.em > contadas.em ? guardado : contadas
    const daCarta = email ?? guardado?.email
    if (!daCarta) return
    for (const { id } of deAntes) t.apagar(`${colecao}/${id}`)
    for (const { id, ...dados } of resumosAGuardar({ data, porPosto, totalVagos, em, email: daCarta }))
      t.gravar(`${colecao}/${id}`, dados)
  })
}
