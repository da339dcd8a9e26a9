/*
 * Follows one repair through the work order, the purchase of the part and the invoice, and checks
 * what is kept or announced when the client backs out. The client, company and bank account are
 * written once and shared by all the tests. The clock stays on 10 February 2027 until the last
 * test moves it past the invoice's due date. The purchase cases remove their expenses as they
 * finish, because each one looks for earlier payments to the same supplier.
 */
import { expect, test } from 'vitest'
import { abrirOrdemNumerada, alterarOrdem, moverOrdem } from '@/campo/ordens/gravarOrdem'
import { lerOrdem } from '@/campo/ordens/leituraDaOrdem'
import type { AceiteDaOrdem, OrdemServico } from '@/campo/ordens/ordemDeServico'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { updateItem } from '@/data/gravacao/itens'
import { planoDaRegua } from '@/faturamento/cobrar/planoDaRegua'
import { emitirUmaFatura } from '@/faturamento/emitir/emitirFaturas'
import { acaoDaFatura } from '@/faturamento/fatura/acaoDaFatura'
import type { Fatura } from '@/faturamento/tipos'
import { compraAcao } from '@/financeiro/comprar/compraAcao'
import { despesaAcao, gravarOuFalhar } from '@/financeiro/pagar/chamadas'
import { fluxoDasFaturas } from '@/financeiro/projecao/movimentos'
import { abrirCasa } from './paraTestes'

/* Uma visita acha o portão quebrado. O cliente aceita o conserto, e o que ele custa; depois recusa-se a pagá-lo. */

const { banco, em, gravar, ler, raiz, servidor } = await abrirCasa('2027-02-10')
await gravar('config/faturamento', { auditoria: { ligada: false } })
await gravar('clientes/parque', { nome: 'Parque', email: 'sindica@parque.test' })
await gravar('empresas/e', { nome: 'Atalaia', cnpj: '11222333000181' })
await gravar('contas_financeiras/banco', { apelido: 'Banco', empresaId: 'e' })

test('a ordem que se reabre guarda o que o cliente assinou', async () => {
  const autor = { uid: servidor.uids.Admin, nome: 'Marta' }
  // Reading an empty object gives an order with every default filled in. The id, number and
  // history are taken out so that blank ones are not handed to the opening.
  const { id: _, numero: __, historico: ___, ...emBranco } = lerOrdem({})
  const abertaEm = agoraEmISO()
  const conserto = { titulo: 'Conserto do portão', clienteId: 'parque', exigeAceite: true, abertaEm }
  const { id } = await abrirOrdemNumerada({ ...emBranco, ...conserto }, autor)
  const aceite: AceiteDaOrdem = {
    ...{ nome: 'Dora Lima', documento: '', cargo: 'Síndica', observacao: '', nota: 5, em: abertaEm },
    ...{ assinaturaUrl: 'orgs/x/ordens_servico/o/aceite-1.png', colhidoPor: autor },
  }
  // Each move starts from the state the one before it left, so they are awaited one by one. Only
  // the move to 'concluida' carries the signed acceptance.
  await moverOrdem(id, { para: 'execucao', em: abertaEm }, autor)
  await moverOrdem(id, { para: 'aceite', em: abertaEm }, autor)
  await moverOrdem(id, { para: 'concluida', em: abertaEm, aceite }, autor)
  await moverOrdem(id, { para: 'reaberta', em: abertaEm, motivo: 'O cliente não quer pagar' }, autor)
  // Quem a muda depois não apaga a prova.
  await alterarOrdem(id, () => ({ patch: { observacao: 'Falar com o jurídico' } }))
  // Cancelling is one more write after the signature, and so one more chance to lose it.
  await moverOrdem(id, { para: 'cancelada', em: abertaEm, motivo: 'O cliente não paga' }, autor)
  const [ordem] = await ler<OrdemServico>('ordens_servico')
  // Facts without an acceptance add nothing to the list, so this holds only if the signature is in
  // the history exactly once and unchanged.
  expect(lerOrdem(ordem!).historico.flatMap(fato => fato.aceite ?? [])).toEqual([aceite])
})

test.each([
  [
    'com o sinal já pago',
    600_00,
    600_00,
    'ATENÇÃO: em 10/02/2027 já se pagaram R$ 600,00 a Portões Sul (Sinal do motor). Se foi pelo que já não vem, peça o dinheiro de volta.',
  ],
  [
    'com o boleto já lançado',
    600_00,
    0,
    'ATENÇÃO: já há em aberto, para Portões Sul, R$ 600,00 (vence em 20/02/2027). Se é do que já não vem, exclua-a.',
  ],
  [
    'com metade do boleto já paga',
    1_200_00,
    600_00,
    'ATENÇÃO: em 10/02/2027 já se pagaram R$ 600,00 a Portões Sul (Sinal do motor). Se foi pelo que já não vem, peça o dinheiro de volta.\nATENÇÃO: já há em aberto, para Portões Sul, R$ 600,00 (vence em 20/02/2027). Se é do que já não vem, exclua-a.',
  ],
])('cancela-se a compra %s, e quem a cancela sabe o que falta acertar', async (caso, valorCentavos, pago, aviso) => {
  const itens = [{ id: 'i', descricao: 'Motor do portão', quantidade: 1 }]
  const { id: compraId } = await compraAcao({ acao: 'criar', empresaId: 'e', requisicao: { itens } })
  const cotacao = { fornecedorNome: 'Portões Sul', valorTotalCentavos: 1_200_00 }
  const { cotacoes } = await compraAcao({ acao: 'cotar', compraId, cotacao })
  await compraAcao({ acao: 'escolher', compraId, cotacaoId: cotacoes[0]!.id })
  // The approval is written straight into the document instead of going through `compraAcao`, so
  // that the purchase can go on to 'pedido'.
  await gravar(`compras/${compraId}`, { estado: 'aprovado', aprovadoEm: hoje() })
  await compraAcao({ acao: 'mudar', compraId, estado: 'pedido' })
  const id = caso.replaceAll(' ', '-')
  // The expense does not carry the purchase's id. What the two share is the supplier's name and
  // the company, which is why the warnings say "if" and leave the decision to the reader.
  const sinal = { descricao: 'Sinal do motor', fornecedorNome: 'Portões Sul', empresaId: 'e', valorCentavos }
  const datas = { dataCompetencia: '2027-02-10', dataVencimento: '2027-02-20' }
  await gravarOuFalhar([{ op: 'criar', id, campos: { ...sinal, ...datas } }])
  // Nothing has been paid yet, so the balance seen is the whole value. The case with 0 skips the
  // payment and leaves the bill open.
  const pagamento = { em: hoje(), contaBancariaId: 'banco', valorCentavos: pago, saldoVistoCentavos: valorCentavos }
  if (pago) await despesaAcao({ acao: 'pagar', despesaId: id, ...pagamento })

  const cancelada = await compraAcao({ acao: 'mudar', compraId, estado: 'cancelado' })
  // Currency formatting puts a non-breaking space after R$, while the expected texts use a plain
  // one.
  expect(cancelada.aviso?.replaceAll('\u00a0', ' ')).toBe(aviso)
  // An expense left behind would appear in the next case's warning, since the supplier is the
  // same.
  for (const despesa of await ler('despesas')) await banco.apagar(`${raiz}/despesas/${despesa.id}`)
})

test('a fatura que ele contesta não se cobra sozinha, e o caixa diz que pode não entrar', async () => {
  const doConserto = { descricao: 'Conserto do portão', valorCentavos: 1_800_00, competencia: '2027-02' }
  const campos = { ...doConserto, clienteId: 'parque', empresaId: 'e', dataVencimento: '2027-03-10' }
  const { faturaId } = await acaoDaFatura({ acao: 'criar-prevista', chave: 'conserto', campos })
  await emitirUmaFatura({ tipo: 'prevista', faturaId: faturaId! })
  // Five days after the due date of 10 March, so the invoice is overdue and a reminder is
  // expected.
  em('2027-03-15')
  // Reads everything again on each call, so the three checks below see the current state: how many
  // reminders would go out, and the note on each invoice in the cash forecast.
  const oQueSeDiz = async () => {
    const faturas = await ler<Fatura>('faturas')
    const { enviar } = planoDaRegua({ clientes: await ler('clientes'), faturas, hoje: hoje() })
    return [enviar.length, fluxoDasFaturas(faturas, hoje()).map(({ nota }) => nota)]
  }
  expect(await oQueSeDiz()).toEqual([1, [undefined]])
  const contestacao = { em: hoje(), por: 'Marta', motivo: 'Diz que não autorizou', valorCentavos: null }
  await updateItem('faturas', faturaId!, { contestacao })
  // A disputed invoice gets no reminder but stays in the forecast, now with a note. Only the
  // cancellation below takes it out, which leaves the list empty.
  expect(await oQueSeDiz()).toEqual([0, ['o cliente contestou-a, e pode não a pagar']])
  await acaoDaFatura({ acao: 'cancelar', faturaId: faturaId!, motivo: 'O conserto fica por nossa conta' })
  expect(await oQueSeDiz()).toEqual([0, []])
})
