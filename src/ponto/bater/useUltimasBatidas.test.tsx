// @vitest-environment happy-dom

import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { act, cleanup, renderHook, waitFor } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { lotado } from './relogio/paraTestes'
import { useUltimasBatidas } from './useUltimasBatidas'

/**
 * One server and database serve the whole file; cleanup only unmounts what was rendered.
 */
const servidor = await abrirServidorDosTestes()
const { banco, gatilhos, uids } = servidor
afterEach(cleanup)

test('o supervisor de alguns postos continua a ver a sua entrada, ainda que o posto dela seja outro', async () => {
  for (const nome of ['visto', 'sede']) await banco.gravar(`orgs/alfa/postos/${nome}`, { nome })
  await banco.gravar('orgs/alfa/escalas/sup', lotado('sup', 'sede'))
  // Limits this user to visto while the assignment above is at sede, which makes the hook read the
  // monthly lists as well.
  await banco.atualizar(`orgs/alfa/usuarios/${uids.Operacional}`, { 'permissoes.postosPermitidos': ['visto'] })
  await entrarNoTeste(servidor, 'Operacional')
  const { result } = renderHook(
    () =>
      useUltimasBatidas(['sup'])
        .get('sup')
        ?.map(({ tipo }) => tipo),
    {
      wrapper: AuthProvider,
    },
  )
  // The empty list, unlike undefined, says that both lists have arrived; only then is the punch
  // written, so the test sees a live update.
  await waitFor(() => expect(result.current).toEqual([]))
  // Written without a post; the check on the stored punch shows it filled in as sede, outside what
  // the user may see.
  const entrada = { funcionarioId: 'sup', tipo: 'Entrada', data: new Date().toISOString(), postoId: null }
  await act(async () => {
    await banco.gravar('orgs/alfa/pontos/e', entrada)
    // The triggers must finish before the stored punch is read back.
    await gatilhos.esperar()
  })
  expect(await banco.ler('orgs/alfa/pontos/e')).toMatchObject({ postoId: 'sede' })
  await waitFor(() => expect(result.current).toEqual(['Entrada']))
})
