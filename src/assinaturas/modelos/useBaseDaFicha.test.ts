// @vitest-environment happy-dom
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { renderHook, waitFor } from '@testing-library/react'
import { expect, test } from 'vitest'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { useBaseDaFicha } from './useBaseDaFicha'

const servidor = await abrirServidorDosTestes()

test('com uma só empresa em atividade, é dela quem não tem empresa escrita na ficha', async () => {
  const gravar = (caminho: string, dados: object) =>
    servidor.banco.semGatilhos().gravar(`orgs/${AMBIENTE_DE_TESTE}/${caminho}`, dados)
  await gravar('empresas/norte', { nome: 'Norte Vigilância' })
  await gravar('empresas/antiga', { nome: 'Antiga', ativo: false })
  await gravar('funcionarios/ana', { nome: 'Ana Lima' })
  await gravar('funcionarios/bia', { nome: 'Bia Luz', empresaId: 'antiga' })
  await entrarNoTeste(servidor, 'RH')
  const { result } = renderHook(() => useBaseDaFicha(true), { wrapper: AuthProvider })
  await waitFor(() => expect(result.current.carregando).toBe(false))
  const empresaDe = (nome: string, funcionarioId: string | null) =>
    result.current.valoresDe({ nome, cpf: '', funcionarioId }).empresa
  expect([empresaDe('Ana', 'ana'), empresaDe('Bia', 'bia'), empresaDe('Rui', null)]).toEqual([
    'Norte Vigilância',
    'Antiga',
    '',
  ])
})
