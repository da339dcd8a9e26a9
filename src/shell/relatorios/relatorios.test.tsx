// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { PortaoDoRelatorio } from './PortaoDoRelatorio'
import { apagarSessaoDoRelatorio, guardarSessaoDoRelatorio, lerSessaoDoRelatorio } from './sessao'

afterEach(() => {
  cleanup()
  // The stub has to go before the clear: in the blocked-storage test, reading anything from
  // `localStorage` throws.
  vi.unstubAllGlobals()
  localStorage.clear()
})

test('cada página guarda a sua sessão', () => {
  // The key uses only the path, so '/relatorio/um?x=1' and '/relatorio/um#fim' share one entry,
  // while '/relatorio/dois' finds nothing.
  history.replaceState(null, '', '/relatorio/um?x=1')
  guardarSessaoDoRelatorio('abc')
  history.replaceState(null, '', '/relatorio/um#fim')
  expect(lerSessaoDoRelatorio()).toBe('abc')
  history.replaceState(null, '', '/relatorio/dois')
  expect(lerSessaoDoRelatorio()).toBe('')
  history.replaceState(null, '', '/relatorio/um')
  apagarSessaoDoRelatorio()
  expect(lerSessaoDoRelatorio()).toBe('')
})

test('num navegador que nem deixa tocar no armazenamento, nada falha', () => {
  const alvo = {
    get localStorage(): Storage {
      throw new DOMException('não', 'SecurityError')
    },
  }
  // The proxy throws on every property read, so `localStorage.getItem` and its siblings fail
  // inside the `try` of each function, as in a browser that blocks storage.
  vi.stubGlobal('localStorage', new Proxy({}, { get: () => alvo.localStorage }))
  guardarSessaoDoRelatorio('abc')
  apagarSessaoDoRelatorio()
  expect(lerSessaoDoRelatorio()).toBe('')
})

test('o portão pede o código, mostra a resposta do servidor e entrega a sessão já guardada', async () => {
  // The first confirmation is refused and the second accepted, to cover a retry with the same code
  // still in the field.
  const confirmar = vi.fn().mockRejectedValueOnce(new Error('Código vencido.')).mockResolvedValueOnce('sessao-1')
  const aoEntrar = vi.fn(() => expect(lerSessaoDoRelatorio()).toBe('sessao-1'))
  render(<PortaoDoRelatorio pedirCodigo={async e => `Veja ${e}`} confirmar={confirmar} aoEntrar={aoEntrar} />)
  fireEvent.change(screen.getByLabelText('Seu e-mail'), { target: { value: 'ana@cliente.example' } })
  fireEvent.click(screen.getByText('Receber o código'))
  await screen.findByText('Veja ana@cliente.example')
  // The spaces are deliberate: the last assertion expects '123456', so the code must be trimmed
  // before it is sent.
  fireEvent.change(screen.getByLabelText('Código recebido'), { target: { value: ' 123456 ' } })
  fireEvent.click(screen.getByText('Abrir o relatório'))
  await screen.findByText('Código vencido.')
  // A refused code leaves the form on the code step, so the same button can be used again without
  // asking for another code.
  fireEvent.click(screen.getByText('Abrir o relatório'))
  await vi.waitFor(() => expect(aoEntrar).toHaveBeenCalledWith('sessao-1'))
  expect(confirmar).toHaveBeenLastCalledWith('ana@cliente.example', '123456')
})
