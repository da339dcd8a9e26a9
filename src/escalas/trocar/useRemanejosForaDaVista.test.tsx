// @vitest-environment happy-dom

import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { cleanup, renderHook, waitFor } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import type { Permissoes } from '@/sessao/tipos'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { useRemanejosForaDaVista } from './useRemanejosForaDaVista'

const servidor = await abrirServidorDosTestes()
afterEach(cleanup)

// Someone limited to cais sees neither destination, so both shifts are rebuilt. Someone limited to
// the client porto sees cais and doca, so only farol, of another client, is.
test.each<[string, Permissoes, string[]]>([
  ['a origem', { postosPermitidos: ['cais'] }, ['doca', 'farol']],
  ['um cliente', { clientesPermitidos: ['porto'] }, ['farol']],
])('quem vê %s refaz os plantões de remanejo que não recebe', async (_, permissoes, refeitos) => {
  const gravar = (caminho: string, dados: object) => servidor.banco.mesclar(`orgs/alfa/${caminho}`, dados)
  for (const [id, clienteId] of Object.entries({ cais: 'porto', doca: 'porto', farol: 'marinha' }))
    await gravar(`postos/${id}`, { clienteId })
  // A move of a single day gives one shift per record, so the list of posts can be compared as it
  // is.
  const dia = '2027-01-03'
  const comum = { funcionarioId: 'odete', dePostoId: 'cais', deISO: dia, ateISO: dia, dias: [dia], estado: 'valendo' }
  for (const paraPostoId of ['doca', 'farol'])
    await gravar(`escalas_remanejos/${paraPostoId}`, { ...comum, paraPostoId, lancadoPor: { nome: 'RH' } })
  // The permissions are saved before signing in, so the session opens with them.
  await servidor.banco.atualizar(`orgs/alfa/usuarios/${servidor.uids.Operacional}`, { permissoes })
  await entrarNoTeste(servidor, 'Operacional')
  const { result } = renderHook(() => useRemanejosForaDaVista('2027-01-01'), { wrapper: AuthProvider })
  // The records arrive after the first render; waitFor repeats the comparison until they have.
  await waitFor(() => expect(result.current.data.map(({ postoId }) => postoId).sort()).toEqual(refeitos))
})
