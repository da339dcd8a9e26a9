// @vitest-environment happy-dom
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { act, renderHook, waitFor } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { hoje } from '@/data/calendario/fuso'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { configParaEnvio } from '../ajustes/config'
import { modeloEmBranco, papelPadrao } from '../modelos/modelo'
import type { ModeloDeAssinatura, PessoaDoEnvio } from '../tipos'
import { pessoaDeFora } from './pessoaDoEnvio'
import { rascunhoNovo } from './rascunho'
import { useDocumentoDoModelo } from './useDocumentoDoModelo'

/**
 * vi.mock is hoisted above the imports, so the mock it uses must be created in vi.hoisted. It
 * rejects every call because the tests only inspect the HTML passed in; gerar catches the
 * rejection and returns false.
 */
const { pdfDoPapel } = vi.hoisted(() => ({ pdfDoPapel: vi.fn(async (_html: string) => Promise.reject(new Error())) }))
// The rest of the module stays real, so the HTML is built by the actual papelDoModelo.
vi.mock('./documentoDoModelo', async original => ({ ...(await original<object>()), pdfDoPapel }))

const servidor = await abrirServidorDosTestes()

const config = configParaEnvio()
const gravar = (caminho: string, dados: object) =>
  servidor.banco.semGatilhos().gravar(`orgs/${AMBIENTE_DE_TESTE}/${caminho}`, dados)

const colaborador = (id: string, nome: string, papelDoModelo?: string): PessoaDoEnvio => ({
  ...pessoaDeFora(),
  nome,
  origem: 'ficha',
  funcionarioId: id,
  papelDoModelo,
})

/**
 * Runs the hook as far as the PDF step and returns the HTML handed to pdfDoPapel. Without papeis,
 * the roles of the blank model are used.
 */
async function papelFeito(corpo: string, pessoas: PessoaDoEnvio[], papeis?: ModeloDeAssinatura['papeis']) {
  await entrarNoTeste(servidor, 'RH')
  const texto = { titulo: 'Termo', corpo }
  const emBranco = modeloEmBranco('texto', config, 'RH')
  const modelo: ModeloDeAssinatura = { ...emBranco, id: 'm', texto, papeis: papeis ?? emBranco.papeis }
  const opcoes = {
    modelo,
    rascunho: { ...rascunhoNovo(config), pessoas },
    mudar: vi.fn(),
    tituloEditado: false,
    livres: {},
    aoGerar: vi.fn(),
  }
  const { result } = renderHook(() => useDocumentoDoModelo(opcoes), { wrapper: AuthProvider })
  // The company and the field values come from the employee records, so gerar has to wait until
  // they are loaded.
  await waitFor(() => expect(result.current.lendo).toBe(false))
  await act(() => result.current.gerar())
  return pdfDoPapel.mock.lastCall?.[0]
}

test('quem já tem a transferência marcada assina hoje em nome da empresa em que ainda está', async () => {
  await gravar('empresas/norte', { nome: 'Norte Vigilância', cnpj: '11222333000181' })
  await gravar('empresas/sul', { nome: 'Sul Limpeza', cnpj: '11444777000161' })
  // empresaId already points to 'sul', but the last day at 'norte' is today, so the text must
  // still name 'norte'. With two companies stored, the fallback to a single active one cannot
  // produce the answer.
  await gravar('funcionarios/ana', {
    nome: 'Ana Lima',
    empresaId: 'sul',
    empresasAnteriores: [{ transferenciaId: 't', empresaId: 'norte', ate: hoje().slice(0, 7), ultimoDia: hoje() }],
  })
  const papel = await papelFeito('{{nome}} trabalha para {{empresa}}.', [colaborador('ana', 'Ana Lima')])
  expect(papel).toContain('trabalha para Norte Vigilância')
  expect(papel).not.toContain('Sul Limpeza')
})

test('o texto é de quem preenche o papel do colaborador, ainda que outro colega assine antes', async () => {
  await gravar('funcionarios/bia', { nome: 'Bia Luz', cargo: 'Porteira' })
  await gravar('funcionarios/rui', { nome: 'Rui Paz', cargo: 'Supervisor' })
  const papeis = [
    papelPadrao(config, { id: 'p1', rotulo: 'Supervisor', origem: 'livre' }),
    papelPadrao(config, { id: 'p2', ordem: 2 }),
  ]
  // Rui comes first and also has origem 'ficha', so choosing by position or by origem would print
  // his name. Only matching papelDoModelo to 'p2' leads to Bia.
  const pessoas = [colaborador('rui', 'Rui Paz', 'p1'), colaborador('bia', 'Bia Luz', 'p2')]
  const papel = await papelFeito('Advertência a {{nome}}, {{cargo}}.', pessoas, papeis)
  // The pattern stops at the next tag, so the whole sentence is compared, not just part of it.
  expect(papel?.match(/Advertência a [^<]*/)?.[0]).toBe('Advertência a Bia Luz, Porteira.')
})
