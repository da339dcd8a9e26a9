import { expect, test, vi } from 'vitest'
import { trabalhar, vaiParaARede } from './trabalhador'

test.each([
  ['/app/tarvo-campo.apk?v=1800000000000', true],
  ['/app/TARVO.APK', true],
  ['/v', true],
  ['/v/3f9a', true],
  ['/v?codigo=3f9a', true],
  ['/c/x1', true],
  ['/assinatura/org/token', true],
  ['/api/arquivos/contrato.pdf?s=1', true],
  ['/vistorias', false],
  ['/app/clientes', false],
  ['/app/campo?arquivo=manual.apk.pdf', false],
  ['/', false],
])('%s vai para a rede: %s', (caminho, vai) => expect(vaiParaARede(caminho)).toBe(vai))

function abrirTrabalhador(janelas: readonly string[] = []) {
  const ouvintes = new Map<string, (evento: object) => void>()
  const showNotification = vi.fn(async () => {})
  const openWindow = vi.fn(async () => {})
  const navigate = vi.fn(async () => {})
  const focus = vi.fn(async () => {})
  trabalhar({
    addEventListener: (tipo: string, ouvinte: (evento: object) => void) => ouvintes.set(tipo, ouvinte),
    registration: { showNotification },
    clients: {
      matchAll: async () => janelas.map(rota => ({ url: `https://casa.example${rota}`, focus, navigate })),
      openWindow,
    },
  } as never)
  const receber = async (tipo: string, evento: object) => {
    const trabalhos: unknown[] = []
    ouvintes.get(tipo)!({ ...evento, waitUntil: (trabalho: unknown) => trabalhos.push(trabalho) })
    await Promise.all(trabalhos)
  }
  const tocar = (tela: unknown) => receber('notificationclick', { notification: { close() {}, data: tela } })
  return { receber, tocar, showNotification, openWindow, navigate, focus }
}

test.each([
  ['escalas', '/app/escalas'],
  ['a'.repeat(60), `/app/${'a'.repeat(60)}`],
  ['a'.repeat(61), null],
  ['../login', null],
  ['escalas.html', null],
  ['Escalas', null],
  ['', null],
  [undefined, null],
])('o toque no aviso da tela %j abre %j', async (tela, endereco) => {
  const { tocar, openWindow } = abrirTrabalhador(['/relogio'])
  await tocar(tela)
  expect(openWindow.mock.calls).toEqual(endereco ? [[endereco]] : [])
})

test('com o sistema aberto, o toque muda de tela nele; na mesma tela, ou sem tela, só o traz para a frente', async () => {
  const { tocar, openWindow, navigate, focus } = abrirTrabalhador(['/app/escalas?mes=2026-12'])
  await tocar('escalas')
  await tocar(undefined)
  expect(focus).toHaveBeenCalledTimes(2)
  expect(navigate).not.toHaveBeenCalled()
  await tocar('mensagens')
  expect(navigate).toHaveBeenCalledExactlyOnceWith('/app/mensagens')
  expect(openWindow).not.toHaveBeenCalled()
})

test('o push que não se entende também mostra um aviso: sem nenhum, o navegador corta os próximos', async () => {
  const { receber, showNotification } = abrirTrabalhador()
  await receber('push', { data: { json: () => JSON.parse('oi') } })
  await receber('push', { data: null })
  expect(showNotification).toHaveBeenCalledTimes(2)
  expect(showNotification).toHaveBeenCalledWith('Aviso da central', expect.anything())
})
