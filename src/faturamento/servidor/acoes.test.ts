/*
 * Runs the invoice and month actions against a test server and checks both the answers and the
 * stored documents. `beforeEach` puts back one issued invoice of 1.000,00 for 03/2025, its
 * measurement and the settings; tests then bend that state with `guardar` or `mexer`, sign in with
 * `como` and call the actions. Where approval is involved, `pedir` files the request as Financeiro
 * and hands back the call that approves it. Several amounts sit one cent to either side of a
 * limit, so a small change in a rule shows up here.
 */
import { atualizarDocumento, documentoPorCaminho, gravarDocumento } from '@nuvem/cliente/banco'
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { novoId } from '@nuvem/comum/caminhos'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes, type PapelDeTeste } from '@nuvem/servidor/paraTestes'
import { beforeEach, expect, test } from 'vitest'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { idDoPedidoDoFaturamento } from '../aprovar/alcadaDoFaturamento'
import { pedidoDeCancelamento, pedidoDeDesconto, pedidoDeNotaDeCredito } from '../aprovar/pedidosDaFatura'
import type { NovoPedidoDoFaturamento } from '../aprovar/tipos'
import { acaoDaFatura } from '../fatura/acaoDaFatura'
import { saldoDaFatura } from '../fatura/dinheiroDaFatura'
import { registrarAcaoDoMes } from '../fechamento/registrarAcaoDoMes'
import { EMPRESA, notaDeTeste } from '../notas/paraTestes'
import { itemSobre } from '../retencoes/calcularRetencoes'
import { retencoesDosItens } from '../retencoes/contas'
import { saldoEmAbertoDaFatura } from '../retencoes/retencoesNaBaixa'
import type { Fatura } from '../tipos'

/**
 * One server serves the whole file, so a document outlives its test unless `beforeEach` deletes or
 * rewrites it. `contratos`, `faturas_cobranca` and `financeiro_fechamentos` are not among those it
 * clears.
 */
const servidor = await abrirServidorDosTestes()
const { banco, uids } = servidor
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
const ler = (caminho: string) => banco.ler<Record<string, unknown>>(`${RAIZ}/${caminho}`)
/**
 * Replaces the document, which is how `guardar('config/faturamento', {})` drops the limit and the
 * closing; `mexer` below changes the given fields and keeps the rest.
 */
const guardar = (caminho: string, dados: object) => banco.gravar(`${RAIZ}/${caminho}`, dados)
const mexer = (caminho: string, dados: object) => banco.atualizar(`${RAIZ}/${caminho}`, dados)
const como = (papel: PapelDeTeste) => entrarNoTeste(servidor, papel)
const SEM_DIREITO = { code: 'permission-denied' }
const motivo = 'Combinado com o cliente'
const DADOS = {
  status: 'Emitida',
  clienteId: 'c',
  empresaId: 'e',
  competencia: '2025-03',
  valorCentavos: 1000_00,
  medicaoId: 'm',
} as const
const FATURA: Fatura = { id: 'f', ...DADOS }
const NOTA = { valorCentavos: 300_00, motivo: 'glosa', descricao: 'Faltas', competencia: '2025-04' }

beforeEach(async () => {
  await mexer(`usuarios/${uids.Financeiro}`, { nome: 'Fábio', permissoes: {} })
  await mexer(`usuarios/${uids.Admin}`, { nome: 'Marta' })
  for (const colecao of ['faturamento_aprovacoes', 'faturas', 'notas_fiscais', 'empresas'])
    for (const { id } of await banco.buscar(`${RAIZ}/${colecao}`)) await banco.apagar(`${RAIZ}/${colecao}/${id}`)
  await guardar('faturas/f', DADOS)
  await guardar('medicoes/m', { status: 'Faturada', faturaGeradaId: 'f', competencia: '2025-03' })
  await guardar('config/faturamento', { alcada: { 'nota-de-credito': 100_00 } })
  await guardar('config/dp', {})
})

/**
 * Files the request through the client connection, so the checks on new requests apply. The id
 * comes from the action and its target, as in `cancelar-fatura__f`. `aprovar` runs as whoever is
 * signed in when it is called, so tests switch to Admin between the two.
 */
async function pedir(pedido: NovoPedidoDoFaturamento) {
  const pedidoId = idDoPedidoDoFaturamento(pedido.acao, pedido.alvoId)
  const documento = documentoPorCaminho((await como('Financeiro')).banco, RAIZ, 'faturamento_aprovacoes', pedidoId)
  await gravarDocumento(documento, { ...pedido, status: 'pendente', porUid: uids.Financeiro, porNome: 'Fábio' })
  const aprovar = () =>
    acaoDaFatura({ acao: 'executar-pedido', faturaId: 'f', pedidoId, valorVistoCentavos: pedido.valorCentavos })
  return { documento, aprovar }
}

test('a nota acima da alçada espera outra pessoa, e vale uma vez só', async () => {
  const { documento, aprovar } = await pedir(pedidoDeNotaDeCredito(FATURA, NOTA, 'Glosa'))
  await expect(
    acaoDaFatura({ acao: 'lancar-nota-de-credito', faturaId: 'f', nota: NOTA, chave: 'acima-da-alcada' }),
  ).rejects.toThrow('alçada')
  await expect(aprovar()).rejects.toThrow('Ninguém aprova o próprio pedido.')
  const aprovado = { status: 'aprovado', decididoPorUid: uids.Financeiro, decididoPorNome: 'Fábio' }
  // Approval has to go through the action: writing the status straight into the document is
  // denied, even with the decision fields filled in.
  await expect(atualizarDocumento(documento, aprovado)).rejects.toMatchObject(SEM_DIREITO)
  for (const mudanca of [{ porUid: uids.Admin }, { 'dados.competencia': '2025-05' }])
    await expect(atualizarDocumento(documento, mudanca)).rejects.toThrow('Já há um pedido igual')
  await como('Admin')
  await aprovar()
  await expect(aprovar()).rejects.toThrow('já não aguarda')
  expect((await ler('faturas/f'))?.notasCredito).toMatchObject([{ ...NOTA, seq: 1, por: 'Fábio (aprovado por Marta)' }])
})

test('o pedido não mostra um valor e grava outro', async () => {
  await expect(pedir({ ...pedidoDeDesconto(FATURA, 900_00, motivo), valorCentavos: 1 })).rejects.toThrow(
    'O valor do pedido não confere.',
  )
})

// Of 1.000,00, 900,00 came in. A discount of 99,99 leaves one cent owed and the invoice stays
// issued; 100,00 settles it, and the payment date is that of the receipt, not of the approval.
test.each([
  [99_99, ['Emitida', undefined]],
  [100_00, ['Paga', '2025-04-10']],
])('faltando R$ 100,00, o desconto aprovado de %i a deixa %j', async (desconto, esperado) => {
  await mexer('faturas/f', { recebimentos: [{ em: '2025-04-10', valorCentavos: 900_00 }] })
  const { aprovar } = await pedir(pedidoDeDesconto(FATURA, desconto, motivo))
  await como('Admin')
  await aprovar()
  const fatura = await ler('faturas/f')
  expect([fatura?.status, fatura?.dataPagamento]).toEqual(esperado)
})

// 700,00 received plus 300,00 forgiven settles the invoice. The approval goes ahead although
// 03/2025 is closed, but its text must warn that the month's revenue changed.
test.each([
  ['a nota de crédito', pedidoDeNotaDeCredito(FATURA, NOTA, 'Glosa')],
  ['o desconto', pedidoDeDesconto(FATURA, 300_00, motivo)],
])('quem aprova %s que quita a prevista de um mês fechado fica a saber que a receita dele mudou', async (_, pedido) => {
  const recebimentos = [{ em: '2025-04-10', valorCentavos: 700_00 }]
  await guardar('faturas/f', { ...DADOS, status: 'Prevista', medicaoId: '', recebimentos })
  await guardar('config/dp', { fechadoAte: '2025-03' })
  const { aprovar } = await pedir(pedido)
  await como('Admin')
  expect(await aprovar()).toMatchObject({ texto: expect.stringMatching(/03\/2025 já fechou: a receita dele aumenta/) })
})

// 100,00 was fine when asked for; after a receipt of 950,00 just 50,00 is owed, so the balance is
// checked again at approval and nothing is stored.
test('o desconto que passou a ser mais do que falta pagar não se aprova', async () => {
  const { aprovar } = await pedir(pedidoDeDesconto(FATURA, 100_00, motivo))
  await mexer('faturas/f', { recebimentos: [{ em: '2025-04-10', valorCentavos: 950_00 }] })
  await como('Admin')
  await expect(aprovar()).rejects.toThrow(/só deve R\$\s50,00/)
  expect((await ler('faturas/f'))?.descontoCentavos).toBeUndefined()
})

test('a exclusão aprovada fica em nome de quem pediu e devolve a medição', async () => {
  const { aprovar } = await pedir(pedidoDeCancelamento(FATURA, motivo, true))
  await como('Admin')
  expect((await aprovar()).texto).toContain('A medição dela voltou')
  const fatura = await ler('faturas/f')
  const medicao = await ler('medicoes/m')
  // The client leaves the invoice itself and is kept in `exclusao` with the former status; `por`
  // holds the requester, and the approver appears in the reason.
  expect(fatura?.exclusao).toMatchObject({
    por: 'Fábio',
    clienteId: 'c',
    statusAnterior: 'Emitida',
    motivo: `${motivo} (pedido de Fábio, aprovado por Marta)`,
  })
  expect([fatura?.status, fatura?.clienteId]).toEqual(['Cancelada', undefined])
  expect([medicao?.status, medicao?.faturaGeradaId, medicao?.faturasCanceladas]).toEqual(['Fechada', undefined, ['f']])
})

// Each row changes one document between request and approval: the rules have to be checked on the
// current data, not on what held when the request was filed.
test.each([
  ['config/faturamento', { fechamento: { fechadoAte: '2025-03' } }, '03/2025 do FATURAMENTO está FECHADA'],
  ['config/dp', { fechadoAte: '2025-05' }, 'relatórios já entregues'],
  ['faturas/f', { agrupamento: { id: 'g', numero: 'CB000001' } }, 'cobrança agrupada CB000001'],
  ['faturas/f', { valorPagoCentavos: 1 }, 'já tem recebimento'],
])('o que mudou em %s depois do pedido (%j) barra a aprovação', async (caminho, mudanca, frase) => {
  const { aprovar } = await pedir(pedidoDeCancelamento(FATURA, motivo, true))
  await mexer(caminho, mudanca)
  await como('Admin')
  await expect(aprovar()).rejects.toThrow(frase)
  expect([(await ler('faturas/f'))?.status, (await ler('faturamento_aprovacoes/cancelar-fatura__f'))?.status]).toEqual([
    'Emitida',
    'pendente',
  ])
})

// `false` asks for cancelling, not deleting. The request was made with nothing received, so the
// 400,00 that arrived later must stop it rather than vanish from the accounts.
test('o que a fatura recebeu depois de se pedir o cancelamento dela não se perde com a aprovação', async () => {
  const { aprovar } = await pedir(pedidoDeCancelamento(FATURA, motivo, false))
  await mexer('faturas/f', { recebimentos: [{ em: '2025-04-10', valorCentavos: 400_00 }] })
  await como('Admin')
  await expect(aprovar()).rejects.toThrow(/mudou entretanto: agora são R\$\s400,00/)
  expect((await ler('faturas/f'))?.status).toBe('Emitida')
})

test('o mês fecha com as pendências justificadas, só aceita crédito num mês aberto, e só o Admin o reabre', async () => {
  await mexer('medicoes/m', { status: 'Fechada', clienteNome: 'Aurora' })
  await como('Financeiro')
  const mes = '2025-03'
  // No reason lets a month this far ahead close, whereas the next two calls differ in the reason
  // alone: 14 characters are too few, the 23 of `motivo` are enough.
  await expect(registrarAcaoDoMes({ acao: 'fechar', mes: '2999-01', motivo })).rejects.toThrow('Ainda não dá')
  await expect(registrarAcaoDoMes({ acao: 'fechar', mes, motivo: 'x'.repeat(14) })).rejects.toThrow('Há 1 pendência —')
  await registrarAcaoDoMes({ acao: 'fechar', mes, motivo })
  await expect(registrarAcaoDoMes({ acao: 'fechar', mes: '2025-01' })).rejects.toThrow('já está fechado')
  await expect(registrarAcaoDoMes({ acao: 'reabrir', mes, motivo })).rejects.toThrow('Só o Admin')

  // 100,00 equals the limit and passes. The key depends on the month, so the second
  // `abater('2025-04')` repeats the first one's key and adds no second note.
  const abater = (competencia: string) =>
    acaoDaFatura({
      acao: 'lancar-nota-de-credito',
      faturaId: 'f',
      nota: { ...NOTA, valorCentavos: 100_00, competencia },
      chave: `abatimento-de-${competencia}`,
    })
  await expect(abater(mes)).rejects.toThrow('lance a nota de crédito em 04/2025')
  const antes = agoraEmISO()
  await abater('2025-04')
  await abater('2025-04')
  const notas = (await ler('faturas/f'))?.notasCredito as { id: string; em: string }[]
  expect(notas).toHaveLength(1)
  // A nota fiscal do mesmo dia não diz o abatimento que se fez depois dela.
  expect(notas[0]!.em >= antes).toBe(true)
  const desfazer = () => acaoDaFatura({ acao: 'cancelar-nota-de-credito', faturaId: 'f', notaId: notas[0]!.id, motivo })
  // The credit is in 04/2025, still open, but the invoice's month is closed. The same call passes
  // below, once Admin has reopened it.
  await expect(desfazer()).rejects.toThrow('não se cancela mais')

  await como('Admin')
  expect(await registrarAcaoDoMes({ acao: 'reabrir', mes, motivo })).toEqual({ fechadoAte: '2025-02' })
  await desfazer()
  // The trail must have exactly these two entries, as `toMatchObject` compares array lengths.
  // Since this record is not cleared between tests, a test placed above that closed 2025-03 would
  // break it. `fechadoPor` survives the reopening because the action merges.
  expect((await ler(`financeiro_fechamentos/${mes}`))?.faturamento).toMatchObject({
    estado: 'reaberto',
    fechadoPor: 'Fábio',
    trilha: [{ acao: 'fechar', pendencias: ['1 medição sem fatura (Aurora)'] }, { acao: 'reabrir' }],
  })
})

test('cancelada a fatura, diz-se o que a seguinte não leva sozinha: o abatimento, e o dia que o cliente prometeu', async () => {
  const notasCredito = [NOTA, { ...NOTA, valorCentavos: 50_00, cancelada: { em: hoje(), por: 'Fábio', motivo } }]
  await mexer('faturas/f', { notasCredito })
  await guardar('faturas_cobranca/f', { faturaId: 'f', promessaPara: hoje() })
  await como('Financeiro')
  const { texto } = await acaoDaFatura({ acao: 'cancelar', faturaId: 'f', motivo })
  // Currency text may hold a non-breaking space, which `\s` also matches; without the replacement
  // the plain spaces would not compare equal.
  expect(texto.replace(/\s/g, ' ')).toBe(
    `Fatura cancelada. A medição dela voltou a aguardar fatura. A fatura tinha R$ 300,00 em notas de crédito: se outra sair no lugar dela, lance-as de novo. O cliente prometeu pagá-la em ${diaBr(hoje())}: se outra sair no lugar dela, anote-o nessa.`,
  )
  const excluida = await acaoDaFatura({ acao: 'excluir', faturaId: 'f', motivo })
  expect(excluida.texto).not.toMatch(/notas de crédito|prometeu/)
  await banco.apagar(`${RAIZ}/faturas_cobranca/f`)
})

test('quitada por um abatimento e excluída, a fatura não volta como paga depois de ele se cancelar', async () => {
  await guardar('config/faturamento', {})
  await mexer('faturas/f', { medicaoId: null })
  await como('Financeiro')
  const nota = { ...NOTA, valorCentavos: 1000_00 }
  await acaoDaFatura({ acao: 'lancar-nota-de-credito', faturaId: 'f', nota, chave: 'abatida-inteira' })
  const [{ id: notaId }] = (await ler('faturas/f'))!.notasCredito as [{ id: string }]
  await acaoDaFatura({ acao: 'excluir', faturaId: 'f', motivo })
  const desfazer = () => acaoDaFatura({ acao: 'cancelar-nota-de-credito', faturaId: 'f', notaId, motivo })
  // Deleted, the invoice counts as cancelled and its credit is frozen. Restoring comes first, and
  // undoing the credit then leaves 1.000,00 owed, hence `Emitida` and not the paid status it had
  // when deleted.
  await expect(desfazer()).rejects.toThrow('está cancelada')
  await acaoDaFatura({ acao: 'restaurar', faturaId: 'f', motivo })
  await desfazer()
  expect((await ler('faturas/f'))?.status).toBe('Emitida')
})

// The invoice is for 05/2025, still open; what blocks is the credit in 04/2025, the last closed
// month. Taking the closing away lets the same call through.
test('a que se cobrou antes do mês dela não se cancela depois de fechar o mês em que se abateu', async () => {
  await mexer('faturas/f', { competencia: '2025-05', notasCredito: [NOTA] })
  await guardar('config/faturamento', { fechamento: { fechadoAte: '2025-04' } })
  await como('Financeiro')
  const cancelar = () => acaoDaFatura({ acao: 'cancelar', faturaId: 'f', motivo })
  await expect(cancelar()).rejects.toThrow('abatimento em 04/2025')
  await guardar('config/faturamento', {})
  await cancelar()
})

// On deletion the credit was in 04/2025, which then closed. Putting it back there would change a
// closed month, so restoring moves it to the invoice's own 05/2025.
test('restaurada, a fatura conta no mês dela o que se abateu, e o que fechou entretanto não muda', async () => {
  await mexer('faturas/f', { medicaoId: null, competencia: '2025-05', notasCredito: [NOTA] })
  await como('Financeiro')
  await acaoDaFatura({ acao: 'excluir', faturaId: 'f', motivo })
  await guardar('config/faturamento', { fechamento: { fechadoAte: NOTA.competencia } })
  await acaoDaFatura({ acao: 'restaurar', faturaId: 'f', motivo })
  expect(await ler('faturas/f')).toMatchObject({ status: 'Emitida', notasCredito: [{ competencia: '2025-05' }] })
})

// The invoice belongs to company `e`, outside the permitted list. The month is refused too, even
// to start it, though the same role closes months in other tests.
test('quem só cuida de outra empresa não cancela a fatura nem fecha o mês', async () => {
  await mexer(`usuarios/${uids.Financeiro}`, { permissoes: { empresasPermitidas: ['outra'] } })
  await como('Financeiro')
  await expect(acaoDaFatura({ acao: 'cancelar', faturaId: 'f', motivo })).rejects.toMatchObject(SEM_DIREITO)
  await expect(registrarAcaoDoMes({ acao: 'iniciar', mes: '2025-03' })).rejects.toMatchObject(SEM_DIREITO)
})

// With 01/2025 closed, closing 04/2025 closes three months at once. CT-1 has the invoice of March
// and lacks February and April; CT-2 ended in February and lacks that one; CT-3 ran out unrenewed
// but still counts, and lacks all three; CT-4 starts in May and lacks none. That makes 2 + 1 + 3 =
// 6, of which the text names three.
test('o contrato que ficou sem fatura em qualquer dos meses que fecham é pendência', async () => {
  const contrato = {
    numero: 'CT-1',
    clienteId: 'c',
    status: 'Ativo',
    vigenciaInicio: '2024-01-01',
    valorMensalCentavos: 1,
  }
  await guardar('contratos/k', { ...contrato, faturamento: { automatico: false } })
  await guardar('contratos/z', { ...contrato, numero: 'CT-2', status: 'Encerrado', vigenciaFim: '2025-02-20' })
  // Venceu, e ninguém o renovou nem encerrou.
  await guardar('contratos/v', { ...contrato, numero: 'CT-3', vigenciaFim: '2025-03-31' })
  // Antes de maio, a empresa deste cobrava noutro sistema.
  await guardar('contratos/n', { ...contrato, numero: 'CT-4', empresaId: 'nova' })
  await mexer('faturas/f', { contratoId: 'k' })
  const inicioNoSistema = { nova: { competencia: '2025-05' } }
  await guardar('config/faturamento', { fechamento: { fechadoAte: '2025-01' }, inicioNoSistema })
  await como('Financeiro')
  await registrarAcaoDoMes({ acao: 'fechar', mes: '2025-04', motivo })
  expect((await ler('financeiro_fechamentos/2025-04'))?.faturamento).toMatchObject({
    trilha: [{ pendencias: ['6 meses de contrato sem fatura (CT-1 em 02/2025, CT-3 em 02/2025, CT-2 em 02/2025)'] }],
  })
})

test('fatiar a nota, ou baixar o valor da emitida, não escapa da alçada', async () => {
  await guardar('faturas/f', { ...DADOS, medicaoId: '' })
  await como('Financeiro')
  const abater = (valorCentavos: number) =>
    acaoDaFatura({ acao: 'lancar-nota-de-credito', faturaId: 'f', nota: { ...NOTA, valorCentavos }, chave: novoId() })
  const corrigir = (valorCentavos: number) =>
    acaoDaFatura({ acao: 'editar', faturaId: 'f', campos: { valorCentavos }, motivo })
  await abater(60_00)
  await expect(abater(40_01)).rejects.toThrow('alçada')
  // Credits and reductions add up against the same 100,00. Lowering 1.000,00 to 970,00 uses 30,00,
  // so with the first credit 90,00 is spent. Going to 959,99 would make it 60,00 + 40,01, and
  // another credit of 10,01 would also reach 100,01; 10,00 lands exactly on the limit.
  await corrigir(970_00)
  await expect(corrigir(959_99)).rejects.toThrow('alçada')
  await expect(abater(10_01)).rejects.toThrow('alçada')
  await abater(10_00)
  // Raising the value forgives nothing, so it passes with the limit used up.
  await corrigir(5000_00)
})

test('a prevista não se abate inteira noutro mês, nem no dela já fechado: ele ganharia uma receita que ninguém cobrou', async () => {
  await guardar('faturas/f', { ...DADOS, status: 'Prevista', medicaoId: '' })
  await guardar('config/faturamento', {})
  await guardar('config/dp', { fechadoAte: '2025-03' })
  await como('Financeiro')
  const abater = (valorCentavos: number, competencia = NOTA.competencia) => {
    const nota = { ...NOTA, valorCentavos, competencia }
    return acaoDaFatura({ acao: 'lancar-nota-de-credito', faturaId: 'f', nota, chave: novoId() })
  }
  // The credit defaults to 04/2025, and it is refused with 03/2025 closed and, below, with it
  // open: the whole forecast may not be wiped out in a month other than its own.
  await expect(abater(1000_00)).rejects.toThrow('nunca se cobrou')
  await guardar('config/dp', {})
  await expect(abater(1000_00)).rejects.toThrow('nunca se cobrou')
  await abater(300_00, '2025-03')
  // What counts is the credit that brings the balance to zero: 300,00 is already credited, so
  // 700,00 in April would finish it and is refused, while the same amount in 03/2025 passes.
  await expect(abater(700_00)).rejects.toThrow('nunca se cobrou')
  await abater(700_00, '2025-03')
  expect((await ler('faturas/f'))?.status).toBe('Paga')
})

test('a nota fiscal que falta é pendência do mês; a que espera a prefeitura também, e segura a fatura', async () => {
  await guardar('empresas/e', { ...EMPRESA, fiscal: { ...EMPRESA.fiscal, ambiente: 'producao' } })
  // Invoice `g` has no fiscal note at all, while `f` gets one below that still awaits an answer;
  // they give two separate pending items.
  await guardar('faturas/g', { ...DADOS, numero: '8' })
  const nota = notaDeTeste({
    faturaId: 'f',
    competencia: '2025-03',
    ambiente: 'producao',
    situacao: 'erro_transitorio',
  })
  await banco.semGatilhos().gravar(`${RAIZ}/notas_fiscais/n`, nota)
  await como('Financeiro')
  await expect(acaoDaFatura({ acao: 'cancelar', faturaId: 'f', motivo })).rejects.toThrow('espera a resposta')
  await registrarAcaoDoMes({ acao: 'fechar', mes: '2025-03', motivo })
  const { faturamento } = (await ler('financeiro_fechamentos/2025-03'))!
  // Looks for a fragment because contracts left by an earlier test may add pending items of their
  // own to this month.
  expect(JSON.stringify(faturamento)).toContain(
    '"1 fatura sem nota fiscal (8)","1 nota fiscal à espera da prefeitura (DPS 1)"',
  )
})

test('a fatura cujo INSS retido já foi compensado não se cancela; a que já estava cancelada exclui-se', async () => {
  await mexer('faturas/f', { retencoes: { brutoCentavos: 1000_00, itens: [], creditoCompensadoEm: '2025-05-20' } })
  await como('Financeiro')
  await expect(acaoDaFatura({ acao: 'cancelar', faturaId: 'f', motivo })).rejects.toThrow('já foi compensado')
  // The status is set directly, since the action refuses to cancel. The compensated credit is
  // still recorded, yet deleting passes because the invoice already counts as cancelled.
  await mexer('faturas/f', { status: 'Cancelada' })
  await acaoDaFatura({ acao: 'excluir', faturaId: 'f', motivo })
})

test('da fatura que se paga com a retenção de 2027 perdoa-se também o que a nota retinha a mais', async () => {
  // At 4,65% the note withholds 93,00 of 2.000,00 and leaves 1.907,00. The due date puts the
  // expected payment in 2027, when 1% applies: 20,00 withheld, which is kept because it exceeds
  // 10,00, and 1.980,00 to pay.
  const pcc = itemSobre('pcc', 'PIS/COFINS/CSLL (4,65%)', 2000_00, 4.65)
  await guardar('config/faturamento', {})
  await mexer('faturas/f', {
    valorCentavos: 2000_00,
    dataVencimento: '2027-01-08',
    retencoes: retencoesDosItens(2000_00, [pcc]),
  })
  await como('Financeiro')
  const fatura = async () => (await ler('faturas/f')) as unknown as Fatura
  // Takes the balance as of the expected payment day, unlike `saldoDaFatura`, which goes by the
  // retentions stored on the invoice.
  const deve = async () => [(await fatura()).status, saldoEmAbertoDaFatura(await fatura())]
  const abater = (valorCentavos: number) =>
    acaoDaFatura({ acao: 'lancar-nota-de-credito', faturaId: 'f', nota: { ...NOTA, valorCentavos }, chave: novoId() })
  // São 1.980,00 a pagar em janeiro; a nota diz 1.907,00.
  await expect(abater(1980_01)).rejects.toThrow('maior do que o cliente ainda deve')
  await abater(1950_00)
  expect(await deve()).toEqual(['Emitida', 30_00])
  const dinheiro = {
    chave: novoId(),
    em: hoje(),
    valorCentavos: 30_00,
    saldoVistoCentavos: saldoDaFatura(await fatura()),
  }
  await acaoDaFatura({ acao: 'receber', faturaId: 'f', ...dinheiro })
  await acaoDaFatura({ acao: 'desfazer-baixa', faturaId: 'f', motivo })
  expect(await deve()).toEqual(['Emitida', 30_00])
  // 1.950,00 + 30,00 reaches the 1.980,00 due in 2027, so the invoice is paid; cancelling this
  // last credit brings the 30,00 back.
  await abater(30_00)
  expect(await deve()).toEqual(['Paga', 0])
  const ultima = (await fatura()).notasCredito!.at(-1)!
  await acaoDaFatura({ acao: 'cancelar-nota-de-credito', faturaId: 'f', notaId: ultima.id, motivo })
  expect(await deve()).toEqual(['Emitida', 30_00])
})

test('cancelada a que se recebeu em parte pelo extrato, só se pede que se lance de novo o que se digitou', async () => {
  const recebimento = (valorCentavos: number, contaBancariaId: string) => ({
    em: '2025-04-10',
    valorCentavos,
    contaBancariaId,
  })
  // The reconciliation names account `banco`, so the 700,00 came from the statement and the 300,00
  // in `gaveta` was typed in.
  await mexer('faturas/f', {
    recebimentos: [recebimento(700_00, 'banco'), recebimento(300_00, 'gaveta')],
    conciliacao: { fitid: '1', em: '2025-04-10', memo: 'TED', contaId: 'banco' },
  })
  await como('Admin')
  const cancelar = (recebidoVistoCentavos: number) =>
    acaoDaFatura({ acao: 'cancelar', faturaId: 'f', motivo, recebidoVistoCentavos })
  // The seen amount must be the full 1.000,00 received, not the part from the bank; the text then
  // names just the 300,00 to enter again.
  await expect(cancelar(700_00)).rejects.toThrow('mudou entretanto')
  const { texto } = await cancelar(1000_00)
  expect(texto).toMatch(/Os .*300,00 que ela tinha recebido saíram das contas/)
})
