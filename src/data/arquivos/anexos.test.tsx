// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { CampoDeAnexo } from './CampoDeAnexo'
import { baixarArquivoProtegido } from './protegido'
import { enderecoSeguro, VisualizadorDeAnexo } from './VisualizadorDeAnexo'

// The download becomes a bare mock; the test that needs results queues them itself.
vi.mock('./protegido', () => ({ baixarArquivoProtegido: vi.fn() }))
// Without this, a window left by one test would still be in the document for the next one's
// queries.
afterEach(cleanup)

// The relative address resolves against the page's origin here. The variant with a leading space
// and capitals checks that the scheme is judged after parsing, not by how the text starts.
test.each([
  ['/api/arquivos/o/x?s=1', `${location.origin}/api/arquivos/o/x?s=1`],
  ['https://nuvem.example/a.pdf', 'https://nuvem.example/a.pdf'],
  ['javascript:alert(1)', ''],
  [' JavaScript:alert(1)', ''],
  ['data:text/html,<script>1</script>', ''],
  ['file:///etc/passwd', ''],
])('do registro %j abre-se %j', (guardado, aberto) => expect(enderecoSeguro(guardado)).toBe(aberto))

test('um anexo que não é endereço da web não se abre nem vira link', () => {
  render(<VisualizadorDeAnexo url="javascript:alert(1)//nota.pdf" aoFechar={() => {}} />)
  // The match is on the whole text, so it also proves that no "Use …" suggestion follows: the
  // rejected address leaves no button to suggest.
  expect(screen.getByText('Não consegui mostrar o arquivo aqui.')).toBeTruthy()
  // The address ends in .pdf on purpose: had it been accepted as it is, the viewer would at least
  // have offered a link.
  expect(document.querySelector('iframe, a')).toBeNull()
})

test('um protegido que falhou se tenta de novo, e só então se baixa', async () => {
  // The first call fails and the second delivers an image, so the retry button has to trigger a
  // real second request for the test to pass.
  vi.mocked(baixarArquivoProtegido)
    .mockRejectedValueOnce(new Error('O documento demorou demais para chegar.'))
    .mockResolvedValueOnce(new Blob(['x'], { type: 'image/png' }))
  render(<VisualizadorDeAnexo url="orgs/alfa/pessoal/p/1700000000000-rg.png" aoFechar={() => {}} />)
  fireEvent.click(await screen.findByRole('button', { name: 'Tentar de novo' }))
  // The name shown drops the numeric prefix of the path, and the image comes from the downloaded
  // bytes, hence the blob address.
  expect((await screen.findByRole('img', { name: 'rg.png' })).getAttribute('src')).toMatch(/^blob:/)
  expect(screen.getByRole('button', { name: 'Baixar' })).toBeTruthy()
})

test('o mesmo arquivo pode ser escolhido de novo depois de tirado', () => {
  const aoEscolher = vi.fn()
  const nota = new File(['x'], 'nota.pdf')
  const { container, rerender } = render(<CampoDeAnexo urlAtual="/a/antiga.pdf" aoEscolher={aoEscolher} />)
  const seletor = container.querySelector('input')!
  fireEvent.change(seletor, { target: { files: [nota] } })
  expect(aoEscolher).toHaveBeenLastCalledWith(nota)
  // An emptied input is what lets the browser report a change when the same file is picked again.
  expect(seletor.value).toBe('')
  // Plays the parent's part: the field does not store the chosen file, so it has to come back as a
  // prop to be shown.
  rerender(<CampoDeAnexo urlAtual="/a/antiga.pdf" arquivoNovo={nota} aoEscolher={aoEscolher} />)
  expect(screen.getByText('Vai ser anexado quando você gravar — e substitui o anexo atual.')).toBeTruthy()
  fireEvent.click(screen.getByRole('button', { name: 'Não anexar este arquivo' }))
  expect(aoEscolher).toHaveBeenLastCalledWith(null)
})
