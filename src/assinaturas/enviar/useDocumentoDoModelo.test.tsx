// @vitest-environment happy-dom
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { act, renderHook, waitFor } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { hoje } from '@/data/calendario/fuso'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { configParaEnvio } from '../ajustes/config'
import { modeloEmBranco } from '../modelos/modelo'
import type { ModeloDeAssinatura, PessoaDoEnvio } from '../tipos'
import { pessoaDeFora } from './pessoaDoEnvio'
import { rascunhoNovo } from './rascunho'
import { useDocumentoDoModelo } from './useDocumentoDoModelo'

const { pdfDoPapel } = vi.hoisted(() => ({ pdfDoPapel: vi.fn(async (_html: string) => Promise.reject(new Error())) }))
vi.mock('./documentoDoModelo', async original => ({ ...(await original<object>()), pdfDoPapel }))

const servidor = await abrirServidorDosTestes()

test('quem já tem a transferência marcada assina hoje em nome da empresa em que ainda está', async () => {
  const gravar = (caminho: string, dados: object) =>
    servidor.banco.semGatilhos().gravar(`orgs/${AMBIENTE_DE_TESTE}/${caminho}`, dados)
  await gravar('empresas/norte', { nome: 'Norte Vigilância', cnpj: '11222333000181' })
  await gravar('empresas/sul', { nome: 'Sul Limpeza', cnpj: '11444777000161' })
  await gravar('funcionarios/ana', {
    nome: 'Ana Lima',
    empresaId: 'sul',
    empresasAnteriores: [{ transferenciaId: 't', empresaId: 'norte', ate: hoje().slice(0, 7), ultimoDia: hoje() }],
  })
  await entrarNoTeste(servidor, 'RH')

  const config = configParaEnvio()
  const texto = { titulo: 'Termo', corpo: '{{nome}} trabalha para {{empresa}}.' }
  const modelo = { ...modeloEmBranco('texto', config, 'RH'), id: 'm', texto } as ModeloDeAssinatura
  const ana: PessoaDoEnvio = { ...pessoaDeFora(), nome: 'Ana Lima', origem: 'ficha', funcionarioId: 'ana' }
  const opcoes = {
    modelo,
    rascunho: { ...rascunhoNovo(config), pessoas: [ana] },
    mudar: vi.fn(),
    tituloEditado: false,
    livres: {},
    aoGerar: vi.fn(),
  }
  const { result } = renderHook(() => useDocumentoDoModelo(opcoes), { wrapper: AuthProvider })
  await waitFor(() => expect(result.current.lendo).toBe(false))
  await act(() => result.current.gerar())
  const [[papel]] = pdfDoPapel.mock.calls as [[string]]
  expect(papel).toContain('trabalha para Norte Vigilância')
  expect(papel).not.toContain('Sul Limpeza')
})
