// @vitest-environment happy-dom

import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { cleanup, renderHook, waitFor } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { calendariosDosPostos } from '@/data/calendario/calendarioDoPosto'
import type { Lotacao } from '@/escalas/tipos'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { useFrequenciaDoMes } from './useFrequencia'

const servidor = await abrirServidorDosTestes()
// Takes down the rendered hook after a test, so it does not stay mounted into the next one.
afterEach(cleanup)

test('na lista da equipe, quem divide a semana por dois postos falta nos dias de ambos', async () => {
  const ana = { id: 'ana', nome: 'Ana', admissao: '2026-01-05' }
  const dela = { funcionarioId: ana.id, status: 'Ativo', tipoJornada: 'Escala Especial', horaEntrada: '08:00' } as const
  // The id is split from the written fields because the document's path already carries it; the
  // lotacao below joins them again.
  const { id, ...primeira } = { ...dela, id: 'a', postoId: 'a', diasFolga: [0, 4, 5, 6] } satisfies Lotacao
  await servidor.banco.gravar('orgs/alfa/escalas/a', primeira)
  await servidor.banco.gravar('orgs/alfa/escalas/b', { ...dela, postoId: 'b', diasFolga: [0, 1, 2, 3, 6] })
  await entrarNoTeste(servidor, 'RH')
  const lotacao = { id, ...primeira }
  const fontes = {
    mes: '2026-03',
    agora: new Date('2026-03-31T23:00:00-03:00'),
    calendarios: calendariosDosPostos([], null),
  }
  const { result } = renderHook(() => useFrequenciaDoMes(ana, lotacao, fontes), { wrapper: AuthProvider })
  // March 2026 starts on a Sunday: post a takes Monday to Wednesday, 5 + 5 + 4 = 14 days, and post
  // b Thursday and Friday, 4 + 4 = 8. Going only by the lotacao passed in would stop at 14. The
  // result is undefined until the readings arrive, hence the wait.
  await waitFor(() => expect(result.current?.mes.faltas).toBe(22))
})
