/*
 * Exercises the account stamp and the bank balance through the service, then reads the stored
 * document back to see what was kept. The tests share one account document, written once before
 * them. The second test relies on the balance dated 2024-03-10 from that first write, and the last
 * one writes its own starting point.
 */
import { expect, test } from 'vitest'
import { hoje } from '@/data/calendario/fuso'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import type { ContaFinanceira } from '../../../contas/tipos'
import { servicoDeConciliacao } from '../../casar/servicoDeConciliacao'

const { servidor } = await entrarNoAmbienteDeTeste('Financeiro')
const CONTA = 'orgs/alfa/contas_financeiras/c'
await servidor.banco.gravar(CONTA, {
  apelido: 'Folha',
  saldo: { valorCentavos: 1, em: '2024-03-10', origem: 'digitado' },
})

// The time is cut off, so the first call stamps 2024-03-10; the 9th is earlier and changes
// nothing. A day in 2999 is stored as today.
test('o dia conferido só anda para a frente, e nunca passa de hoje', async () => {
  const carimbar = (ate: string) => servicoDeConciliacao.carimbarConciliadoAte({ contaId: 'c', ate })
  expect([await carimbar('2024-03-10T12:00'), await carimbar('2024-03-09')]).toEqual(['carimbado', 'ja-estava'])
  expect(await servidor.banco.ler(CONTA)).toMatchObject({ conciliadoAte: '2024-03-10', conciliadoPor: 'Marta' })
  await expect(carimbar('ontem')).rejects.toThrow('data do extrato ilegível (ontem)')
  await carimbar('2999-01-01')
  expect(await servidor.banco.ler(CONTA)).toMatchObject({ conciliadoAte: hoje() })
})

test('o saldo de um arquivo velho não apaga o mais novo; o do mesmo dia corrige', async () => {
  const gravar = (em: string) =>
    servicoDeConciliacao.gravarSaldo({ contaId: 'c', valorCentavos: -500, em, ofxAcctId: '123' })
  await expect(gravar('2024-03-09')).rejects.toThrow('saldo mais recente')
  await gravar('2024-03-10')
  expect(await servidor.banco.ler(CONTA)).toMatchObject({
    saldo: { valorCentavos: -500, origem: 'ofx' },
    ofxAcctId: '123',
  })
})

// The second write, on 2024-12-31, checks that a later bank balance does not replace the typed one
// set aside by the first. When the first write has the typed balance's own day, it corrects that
// balance and nothing is set aside.
test('o número do banco guarda à parte o saldo digitado antes, e o do mesmo dia o corrige', async () => {
  const digitado = { valorCentavos: 10_000_00, em: '2024-11-30', origem: 'digitado' }
  const guardado = async (em: string) => {
    await servidor.banco.gravar(CONTA, { apelido: 'Folha', saldo: digitado })
    for (const dia of [em, '2024-12-31'])
      await servicoDeConciliacao.gravarSaldo({ contaId: 'c', valorCentavos: 1, em: dia })
    return (await servidor.banco.ler<ContaFinanceira>(CONTA))?.saldoDigitado
  }
  expect([await guardado('2024-12-15'), await guardado('2024-11-30')]).toEqual([digitado, undefined])
})
