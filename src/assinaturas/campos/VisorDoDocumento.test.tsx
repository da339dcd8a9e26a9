// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { entregarPdf } from '@/data/pdf/entrega'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { baixarArquivoDeAssinatura } from '../cliente'
import { type ArquivoDoVisor, VisorDoDocumento } from './VisorDoDocumento'

vi.mock('../cliente', () => ({ baixarArquivoDeAssinatura: vi.fn() }))
vi.mock('@/data/pdf/entrega', () => ({ entregarPdf: vi.fn() }))
// Prints the bytes as text, so a test can tell from the screen which file is being shown.
vi.mock('./PaginasDoPdf', () => ({
  PaginasDoPdf: ({ dados }: { dados: ArrayBuffer }) => <p>páginas de {new TextDecoder().decode(dados)}</p>,
}))

/**
 * The path is derived from the key: "contrato" is fetched as "c/contrato", and the key is also the
 * label of its radio button.
 */
const arquivo = (chave: string, nome: string): ArquivoDoVisor => ({ chave, nome, caminho: `c/${chave}`, rotulo: chave })
const ARQUIVOS = [arquivo('contrato', 'Contrato'), arquivo('anexo', 'Anexo.PDF')]
const bytes = (texto: string) => new TextEncoder().encode(texto).buffer as ArrayBuffer
const baixar = vi.mocked(baixarArquivoDeAssinatura)
const aoAbrir = vi.fn()

const abrir = () =>
  render(
    <ProvedorDeAvisos>
      <VisorDoDocumento arquivos={ARQUIVOS} aoAbrir={aoAbrir} aoFechar={() => {}} revisaoDoLote />
    </ProvedorDeAvisos>,
  )

afterEach(() => {
  cleanup()
  vi.clearAllMocks()
})

test('quem troca de arquivo nunca vê as páginas do anterior, ainda que cheguem depois', async () => {
  // Downloads still pending, by path, so the test can make the second file arrive before the
  // first.
  const chegadas = new Map<string, (dados: ArrayBuffer) => void>()
  baixar.mockImplementation(caminho => new Promise(pronto => chegadas.set(caminho, pronto)))
  abrir()
  expect(baixar).toHaveBeenCalledWith('c/contrato', { revisaoDoLote: true })
  fireEvent.click(screen.getByRole('radio', { name: 'anexo' }))
  chegadas.get('c/anexo')!(bytes('anexo'))
  await screen.findByText('páginas de anexo')
  // The first file arrives after the switch and must change nothing on the screen.
  chegadas.get('c/contrato')!(bytes('contrato'))
  // Gives the late answer's handler a turn to run before the screen is checked.
  await Promise.resolve()
  expect(screen.getByText('páginas de anexo')).toBeTruthy()
  // Only the file that arrived while selected is reported as opened.
  expect(aoAbrir.mock.calls).toEqual([[ARQUIVOS[1]]])
})

test('o que falhou tenta-se de novo, e baixa-se com o nome que tem', async () => {
  // The first download fails; later ones answer with their own path as content.
  baixar.mockRejectedValueOnce(new Error('rede')).mockImplementation(async caminho => bytes(caminho))
  abrir()
  // There is nothing to save until the bytes arrive.
  expect(screen.getByRole<HTMLButtonElement>('button', { name: 'Baixar' }).disabled).toBe(true)
  fireEvent.click(await screen.findByRole('button', { name: 'Tentar de novo' }))
  await screen.findByText('páginas de c/contrato')
  fireEvent.click(screen.getByRole('button', { name: 'Baixar' }))
  fireEvent.click(screen.getByRole('radio', { name: 'anexo' }))
  await screen.findByText('páginas de c/anexo')
  fireEvent.click(screen.getByRole('button', { name: 'Baixar' }))
  // Names go through untouched: no extension is added to the first, and the second keeps its
  // capitals.
  expect(vi.mocked(entregarPdf).mock.calls.map(([, nome]) => nome)).toEqual(['Contrato', 'Anexo.PDF'])
})
