import { expect, test } from 'vitest'
import type { CabecalhoDoPedido } from '../pedidos/tipos'
import { avisosDaPessoa, faixaDoPedido, type Momento } from './faixaDoPedido'

const MOMENTO: Momento = {
  uid: 'eu',
  hoje: '2026-06-01',
  prepara: true,
  gravando: false,
  conferido: true,
  temValor: true,
  travas: 0,
  semCiente: 0,
  aprovacao: { pode: true, motivo: 'Você pode aprovar.' },
}
const CANCELOU = { acao: 'cancelar', de: 'rascunho', para: 'cancelado', porNome: 'Ana', em: '2026-06-02T01:00:00Z' }

test.each([
  [
    { estado: 'rascunho' },
    { prepara: false, temValor: false },
    'Quem prepara o pedido (DP/RH) confere as linhas e congela.',
  ],
  [{}, { travas: 2 }, 'Para mandar à aprovação: resolva 2 trava(s).'],
  [{}, { uid: 'outra' }, 'Só quem preparou o pedido pode mandá-lo para a aprovação.'],
  [{ emAprovacao: true }, { conferido: false }, 'Conferindo as travas e os avisos de hoje…'],
  [
    { estado: 'cancelado', trilha: [{ ...CANCELOU, motivo: 'em dobro' }] },
    {},
    'Cancelado por Ana em 01/06/2026: “em dobro”.',
  ],
])('a faixa do pedido (%#)', (como, momento, texto) => {
  const pedido = { estado: 'conferencia', preparadores: ['eu'], ...como } as CabecalhoDoPedido
  expect(faixaDoPedido(pedido, { ...MOMENTO, ...momento }).texto).toBe(texto)
})

test('o aviso de Ana Lima não é de Ana', () => {
  const avisos = [{ chave: 'a', texto: '', pessoas: ['Ana Lima — sem cartão'] }]
  expect([avisosDaPessoa(avisos, 'Ana'), avisosDaPessoa(avisos, 'Ana Lima')]).toEqual([[], avisos])
})
