// @vitest-environment happy-dom

import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { renderHook, waitFor } from '@testing-library/react'
import type { PropsWithChildren } from 'react'
import { expect, test } from 'vitest'
import { useAuth } from '@/sessao/contexto'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { quemDirigia } from './multa'
import { useUsosPerto } from './useUsosPerto'

/**
 * Opened once, before the test is registered; the helper and the sign-in below share this
 * instance.
 */
const servidor = await abrirServidorDosTestes()
/**
 * Holds the hook back until useAuth has an ator, so its reads do not start before the session
 * exists.
 */
const SoDepoisDeEntrar = ({ children }: PropsWithChildren) => (useAuth().ator ? children : null)
const wrapper = ({ children }: PropsWithChildren) => (
  <AuthProvider>
    <SoDepoisDeEntrar>{children}</SoDepoisDeEntrar>
  </AuthProvider>
)

// The null passed as veiculo stands for the erased car, so the driver has to come out of the
// vistorias alone.
test('do carro que já se apagou da frota ainda se sabe quem dirigia', async () => {
  const vistoria = (id: string, tipo: string, hora: string, par: object) =>
    servidor.banco.criar(`orgs/alfa/vistorias/${id}`, {
      ...{ veiculoId: 'vendido', tipo, em: `2026-06-03T${hora}:00.000Z`, ...par },
      ...{ motoristaUid: 'bia', motoristaNome: 'Bia' },
    })
  // The infraction at 15:00 falls between this pair, so 'r' arrives through the query for earlier
  // records and 'd' through the one for later records. Both times must stay on their own side of
  // it.
  await vistoria('r', 'Retirada', '11:00', { devolucaoId: 'd' })
  await vistoria('d', 'Devolução', '21:00', { retiradaId: 'r' })
  await entrarNoTeste(servidor, 'Operacional')
  const infracaoEm = '2026-06-03T15:00:00.000Z'
  const { result } = renderHook(() => useUsosPerto('vendido', null, infracaoEm), { wrapper })
  await waitFor(() => expect(result.current).toMatchObject({ carregando: false, erro: null }))
  const { condutor } = quemDirigia(infracaoEm, result.current.historia, '2026-06-30T12:00:00.000Z')
  expect(condutor).toMatchObject({ nome: 'Bia', usoId: 'r' })
})
