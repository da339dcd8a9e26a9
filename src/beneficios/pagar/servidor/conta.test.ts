/*
 * Follows the payable account of a benefit order through approval, reopening, sending, crediting
 * and cancelling, with the finance side paying, cancelling or closing months in between. `comprar`
 * yields the order id, `agir` moves the order, and `conta` reads the resulting account straight
 * from the database. The tests share one server and its closing date, so each buys a different
 * month and sets the closing it depends on.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import type { Despesa } from '@/data/lancamentos/despesa'
import { pedidoTemConta } from '../contaDoPedidoBeneficio'
import { rateioValidoDoBeneficio } from '../rateioDoBeneficio'
import { adminQueCompra } from './paraTestes'

const { servidor, comprar, agir, previa, ler } = await adminQueCompra()
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
/**
 * The account id is derived from the order id, so `_compl1` added to the order id reaches the
 * first complement.
 */
const conta = (id: string) => servidor.banco.ler<Despesa>(`${RAIZ}/despesas/beneficio_${id}`)
const mexer = (id: string, campos: object) => servidor.banco.atualizar(`${RAIZ}/despesas/beneficio_${id}`, campos)
const fechar = (fechadoAte: string) => servidor.banco.atualizar(`${RAIZ}/config/dp`, { fechadoAte })
const acertar = noServidor<typeof import('./beneficioPedidoConta.funcao')>('beneficioPedidoConta')
const ENVIO = { numeroOperadora: '77', formaPagamento: 'boleto', vencimento: '2026-05-20' }

/**
 * Takes a reopened order back to approved with a chosen amount for one employee. The preview comes
 * after the adjustment because its warnings depend on the new amount, and they are acknowledged
 * before the order goes to approval.
 */
async function aprovarCom(id: string, paraCentavos: number) {
  await agir('rh', id, 'ajustar', { funcionarioId: 'ana', paraCentavos, justificativa: 'Combinado com o posto' })
  const { avisos } = await previa(id)
  if (avisos.length) await agir('rh', id, 'ciente', { avisos })
  await agir('rh', id, 'enviar-para-aprovacao')
  await agir('financeiro', id, 'aprovar')
}

test('a conta nasce na aprovação, cai na reabertura, volta sem a aprovação antiga e segue o envio', async () => {
  const id = await comprar('2026-06', 'VR')
  expect(await conta(id)).toMatchObject({ valorCentavos: 600_00, dataVencimento: (await ler(id)).datas!.pagarAte })
  // Marks the first account as approved; the last check of this block expects that approval to be
  // gone once the order is approved again.
  await mexer(id, { aprovadoPor: 'Otávio' })
  await agir('rh', id, 'reabrir')
  expect([(await conta(id))!.status, pedidoTemConta(await ler(id))]).toEqual(['Cancelada', false])
  await aprovarCom(id, 600_00)
  await agir('rh', id, 'marcar-enviado', ENVIO)
  expect(await conta(id)).toMatchObject({ status: 'Pendente', aprovadoPor: null, dataVencimento: '2026-05-20' })

  // June closes before the crediting on purpose. Crediting changes only the part of the signature
  // before the first `|`, so the account is not planned again and the closed month cannot block
  // it.
  await fechar('2026-06')
  await agir('rh', id, 'marcar-creditado', { dia: '2026-06-01' })
  expect((await ler(id)).contaAPagar).toMatchObject({
    situacao: 'lancada',
    assinatura: expect.stringMatching(/^creditado/),
  })
})

test('paga, a conta não muda: o aumento vira complemento, e a redução trava', async () => {
  const id = await comprar('2026-07', 'VR')
  const { valorCentavos: pago } = (await conta(id))!
  await mexer(id, { status: 'Pago' })
  await agir('rh', id, 'reabrir')
  // The paid account keeps its value, so the extra 50,00 lands in `_compl1`, whose split adds up
  // to exactly 5000 centavos.
  await aprovarCom(id, pago + 50_00)
  expect(rateioValidoDoBeneficio((await conta(`${id}_compl1`))!)).toEqual([{ postoId: 'ensaio-sede', centavos: 50_00 }])
  await agir('rh', id, 'reabrir')
  // Now the order is worth less than what was paid: the complement is cancelled, but the paid
  // account cannot shrink.
  await aprovarCom(id, pago - 50_00)
  expect(await conta(id)).toMatchObject({ status: 'Pago', valorCentavos: pago })
  expect((await conta(`${id}_compl1`))!.status).toBe('Cancelada')
  await agir('rh', id, 'cancelar')
  expect((await ler(id)).contaAPagar).toMatchObject({ situacao: 'bloqueada', fonte: true })
})

test('mês fechado e cancelamento à mão travam a conta, até o financeiro mandar lançar', async () => {
  // Closing August before the purchase leaves the approved order with no account at all, which is
  // the starting point for the retry below.
  await fechar('2026-08')
  const id = await comprar('2026-08', 'VR')
  expect([await conta(id), pedidoTemConta(await ler(id))]).toEqual([null, false])
  expect((await acertar({ pedidoId: id })).motivo).toContain('está FECHADA')
  // Moving the closing back to July opens August again, and the same call now succeeds with a null
  // reason.
  await fechar('2026-07')
  expect(await acertar({ pedidoId: id })).toEqual({ motivo: null })
  // An account cancelled by hand stays cancelled when the order is sent, because sending is not an
  // approval and does not revive it.
  await mexer(id, { status: 'Cancelada', canceladaPor: 'Otávio' })
  await agir('rh', id, 'marcar-enviado', ENVIO)
  expect([(await conta(id))!.status, (await ler(id)).contaAPagar!.situacao]).toEqual(['Cancelada', 'bloqueada'])
  await entrarNoTeste(servidor, 'RH')
  await expect(acertar({ pedidoId: id })).rejects.toMatchObject({ code: 'permission-denied' })
})

test('o pedido que encareceu num mês fechado põe só a diferença no seguinte; o que barateou trava', async () => {
  const id = await comprar('2026-10', 'VR')
  const { valorCentavos: antes } = (await conta(id))!
  await fechar('2026-10')
  await agir('rh', id, 'reabrir')
  // The account was created while October was open, so it stays as it was and only the 50,00
  // difference goes to a complement dated in November.
  await aprovarCom(id, antes + 50_00)
  expect((await ler(id)).contaAPagar).toMatchObject({ situacao: 'lancada', motivo: null })
  expect(await conta(id)).toMatchObject({ status: 'Pendente', valorCentavos: antes })
  expect(await conta(`${id}_compl1`)).toMatchObject({ valorCentavos: 50_00, dataCompetencia: '2026-11-01' })
  await agir('rh', id, 'reabrir')
  await aprovarCom(id, antes - 50_00)
  expect((await ler(id)).contaAPagar).toMatchObject({
    situacao: 'bloqueada',
    motivo: expect.stringContaining('FECHADA'),
  })
})

test('se a empresa quer, quem aprova o pedido aprova a conta, até o financeiro mexer nela', async () => {
  // Replaces the closing date the previous test left at 2026-10, which would have covered the
  // September bought here.
  await servidor.banco.atualizar(`${RAIZ}/config/dp`, { fechadoAte: '', 'compras.pagamentoDoBeneficio': 'ja-aprovado' })
  const id = await comprar('2026-09', 'VR')
  expect((await conta(id))!.aprovadoPorUid).toBe((await ler(id)).aprovadoPorUid)
  // Stands for finance withdrawing the approval. Sending the order must not restore it:
  // `herdaAAprovacao` asks for an existing `aprovadoPor` unless the account is new or being
  // revived.
  await mexer(id, { aprovadoPor: null })
  await agir('rh', id, 'marcar-enviado', ENVIO)
  expect((await conta(id))!.aprovadoPor).toBeNull()
})
