// @vitest-environment happy-dom
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { renderHook, waitFor } from '@testing-library/react'
import { expect, test } from 'vitest'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { useBaseDaFicha } from './useBaseDaFicha'

const servidor = await abrirServidorDosTestes()

const gravar = (caminho: string, dados: object) =>
  servidor.banco.semGatilhos().gravar(`orgs/${AMBIENTE_DE_TESTE}/${caminho}`, dados)

/**
 * Until the reads finish the hook works from incomplete collections, so values taken earlier could
 * lack the company or client. Waiting on `carregando` avoids that.
 */
async function lerABase() {
  const { result } = renderHook(() => useBaseDaFicha(true), { wrapper: AuthProvider })
  await waitFor(() => expect(result.current.carregando).toBe(false))
  return result.current
}

test('com uma só empresa em atividade, é dela quem não tem empresa escrita na ficha', async () => {
  // This record has no `ativo` at all and still counts as active, because the hook excludes only
  // an explicit false.
  await gravar('empresas/norte', { nome: 'Norte Vigilância' })
  await gravar('empresas/antiga', { nome: 'Antiga', ativo: false })
  await gravar('funcionarios/ana', { nome: 'Ana Lima' })
  await gravar('funcionarios/bia', { nome: 'Bia Luz', empresaId: 'antiga' })
  await entrarNoTeste(servidor, 'RH')
  const { valoresDe } = await lerABase()
  const empresaDe = (nome: string, funcionarioId: string | null) => valoresDe({ nome, cpf: '', funcionarioId }).empresa
  // Ana has no company written, so she gets the single active one. Bia keeps hers although it is
  // inactive, since a written id is looked up among all companies. Rui has no record, so nothing
  // is assumed for him.
  expect([empresaDe('Ana', 'ana'), empresaDe('Bia', 'bia'), empresaDe('Rui', null)]).toEqual([
    'Norte Vigilância',
    'Antiga',
    '',
  ])
})

test('do posto que passa a outro cliente, o texto de hoje diz o de hoje', async () => {
  for (const [id, nome] of Object.entries({ atual: 'Shopping', seguinte: 'Hospital' }))
    await gravar(`clientes/${id}`, { nome })
  // The post already names the next client, but this entry says `clienteId` was `atual` up to the
  // end of 2099. Until then today's client is Shopping, which the test expects instead of
  // Hospital.
  const anteriores = [{ campo: 'clienteId', ate: '2099-12-31', valor: 'atual' }]
  await gravar('postos/p1', { nome: 'Portaria', clienteId: 'seguinte', anteriores })
  await gravar('funcionarios/caio', { nome: 'Caio Sá' })
  await gravar('escalas/l1', { funcionarioId: 'caio', postoId: 'p1', status: 'Ativo' })
  await entrarNoTeste(servidor, 'RH')
  expect((await lerABase()).valoresDe({ nome: 'Caio', cpf: '', funcionarioId: 'caio' }).cliente).toBe('Shopping')
})
