/*
 * Runs five results through the work that follows issuing, with stubs for notes, reading and mail,
 * and checks which invoices were sent and what row each one got. Doing it in a single run also
 * shows that a failure does not stop the invoices after it.
 */
import { expect, test } from 'vitest'
import type { Fatura } from '../../tipos'
import type { ResultadoDaLinha } from '../emitirLote'
import { concluirEmitidas } from './concluirEmitidas'

const criada = (faturaId: string, empresaId = 'emite') =>
  ({ estado: 'criada', faturaId, numero: faturaId, item: { empresaId } }) as ResultadoDaLinha

test('a nota que falha só segura o envio da sua fatura, e a de quem não emite notas vai sem ela', async () => {
  const enviadas: string[] = []
  const linhas = await concluirEmitidas(
    [
      criada('1'),
      { ...criada('2'), estado: 'ja-estava', texto: 'Já estava' },
      criada('3'),
      criada('4'),
      criada('5', 'nao-emite'),
    ],
    {
      emitirNota: async id => (id === '1' ? Promise.reject(new Error('sem certificado')) : { ok: true, texto: '' }),
      semNota: new Set(['nao-emite']),
      // Invoice 4 gets its note but cannot be read back, so its delivery fails before `enviar` is
      // reached.
      lerFatura: async id => (id === '4' ? null : ({ id } as Fatura)),
      async enviar({ id }) {
        enviadas.push(id)
        return { ok: true, texto: 'enviada' }
      },
      nomeDoCliente: () => 'Aurora',
      avisar() {},
    },
  )
  // 1 is held by its note, and 2 was not issued in this run.
  expect(enviadas).toEqual(['3', '5'])
  expect(linhas.map(({ ok, emitida, texto }) => [ok, emitida, texto])).toEqual([
    [false, true, 'fatura nº 1 · nota não saiu: sem certificado · não enviada ao cliente (resolva a nota antes)'],
    [false, false, 'Já estava'],
    [true, true, 'fatura nº 3 · nota enviada à prefeitura · enviada'],
    [false, true, 'fatura nº 4 · nota enviada à prefeitura · não achei a fatura para enviar'],
    [true, true, 'fatura nº 5 · enviada'],
  ])
})
