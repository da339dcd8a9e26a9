// @vitest-environment happy-dom

import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { cleanup, renderHook, waitFor } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { batidasDoTexto } from '../../frequencia/paraTestes'
import { SEM_FILTROS } from './marcacoes'
import { useAuditoria } from './useAuditoria'

/**
 * Opened once, before the test is registered; the test writes to its database and signs in against
 * it.
 */
const servidor = await abrirServidorDosTestes()
afterEach(cleanup)

test('as exceções medem as horas de cada dia pelas do contrato, quando nem a lotação nem o posto as dizem', async () => {
  const guardar = (caminho: string, dados: object) => servidor.banco.gravar(`orgs/alfa/${caminho}`, dados)
  // The only record here that carries hours: 07:00 to 19:00, twelve in all. Neither the post nor
  // the allocation below has any, which forces the fallback to the contract.
  const linha = { funcao: 'Porteiro', quantidade: 1, horaInicio: '07:00', horaFim: '19:00' }
  await guardar('contratos/k', { clienteId: 'c', status: 'Ativo', enderecos: [{ postoId: 'p' }], funcoes: [linha] })
  await guardar('postos/p', { nome: 'Doca', clienteId: 'c', contratoId: 'k' })
  await guardar('funcionarios/ana', { nome: 'Ana', cargo: 'Porteiro', status: 'Ativo', admissao: '2026-01-05' })
  await guardar('escalas/ana', { funcionarioId: 'ana', postoId: 'p', status: 'Ativo', tipoJornada: '5x2' })
  // The id goes into the path and stays out of the stored fields.
  for (const { id, ...batida } of batidasDoTexto('E07:00 S19:00'))
    await guardar(`pontos/${id}`, { ...batida, funcionarioId: 'ana' })
  await entrarNoTeste(servidor, 'RH')
  const { result } = renderHook(() => useAuditoria({ de: '2026-03-10', ate: '2026-03-10' }, SEM_FILTROS), {
    wrapper: AuthProvider,
  })
  // Twelve hours worked against twelve in the contract leave only the missing break. The
  // comparison is exact, so an extra overtime exception would fail it; waitFor is needed because
  // the list is empty while the readings load.
  await waitFor(() => expect(result.current.excecoes.map(({ tipo }) => tipo)).toEqual(['sem-intervalo']))
})
