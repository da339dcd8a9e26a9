/*
 * Exercises billing end to end against a test server and a test SMTP: receipts, grouped charges,
 * the invoice e-mail, the reguaDeCobranca routine and the client portal. The tests share the
 * server, its database and smtp, and beforeEach brings them back to two invoices, a and b, of
 * 1,000.00 each and three days overdue. A test arranges records directly with guardar and mexer,
 * acts through the app's actions and server functions, then checks the database or smtp.cartas.
 * Whatever beforeEach does not reset, such as config/whatsapp, outlives a test unless that test
 * removes it.
 */
import { documentoPorCaminho, lerDocumento } from '@nuvem/cliente/banco'
import { noServidor } from '@nuvem/cliente/funcoes'
import { entrarNoTeste, perderRespostas } from '@nuvem/cliente/paraTestes'
import { novoId } from '@nuvem/comum/caminhos'
import { abrirSmtpDeTeste } from '@nuvem/servidor/correio/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { afterAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { ligarNumeroDeTeste } from '@/comunicacao/atender/servidor/paraTestes'
import type { ItemDaFilaWhatsApp, MensagemWhatsApp } from '@/comunicacao/tipos'
import { subirPdfParaEnvio } from '@/data/arquivos/envios'
import { somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { pdfParaEnvio } from '@/data/pdf/pdfParaEnvio'
import { ligarAmbiente } from '@/sessao/ambiente'
import { acaoDaFatura } from '../../fatura/acaoDaFatura'
import { saldoDaFatura } from '../../fatura/dinheiroDaFatura'
import { notaDeTeste } from '../../notas/paraTestes'
import { nfseDeEnsaio } from '../../notas/servidor/nfseDeEnsaio'
import { xmlDaDps } from '../../notas/servidor/xmlDaNota'
import type { Fatura } from '../../tipos'
import { acaoDaCobrancaAgrupada } from '../agrupada/acoes'
import type { CobrancaAgrupada } from '../agrupada/tipos'
import { mandarEmLote } from '../envio/mandarAoCliente'
import { papelDaCobrancaParaEnvio } from '../envio/papeis'

// Without a factory, Vitest swaps the module's functions for mocks that return undefined until a
// test supplies a value, as the batch test does.
vi.mock('@/data/pdf/pdfParaEnvio')

/**
 * Has to be open before the server starts, because the server receives its SMTP settings from
 * here.
 */
const smtp = await abrirSmtpDeTeste()
afterAll(() => smtp.fechar())
const servidor = await abrirServidorDosTestes({
  // O número oficial não responde: basta ver o que se lhe pede.
  variaveis: { ...smtp.variaveis, WHATSAPP_ENDERECO: 'http://127.0.0.1:1' },
})
ligarAmbiente(AMBIENTE_DE_TESTE)
const { banco, uids } = servidor
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
const guardar = (caminho: string, dados: object) => banco.gravar(`${RAIZ}/${caminho}`, dados)
const mexer = (caminho: string, dados: object) => banco.atualizar(`${RAIZ}/${caminho}`, dados)
const ler = (id: string) => banco.ler<Fatura>(`${RAIZ}/faturas/${id}`)
const lerGrupo = (id: string) => banco.ler<CobrancaAgrupada>(`${RAIZ}/cobrancas_agrupadas/${id}`)
const enviar = noServidor<typeof import('./enviarFaturaAoCliente.funcao')>('enviarFaturaAoCliente')
const link = noServidor<typeof import('./linkPortalFinanceiro.funcao')>('linkPortalFinanceiro')
const portal = noServidor<typeof import('./portalFinanceiro.funcao')>('portalFinanceiro')
const rodarARegua = () => servidor.rotinas.rodar('reguaDeCobranca', AMBIENTE_DE_TESTE)
const SEM_DIREITO = { code: 'permission-denied' }
/**
 * Three days late makes step 3 of the régua the one due today, with steps -3 and 0 already behind;
 * the régua tests count on this.
 */
const VENCIMENTO = somarDias(hoje(), -3)
const FATURA = {
  status: 'Emitida',
  clienteId: 'c',
  empresaId: 'e',
  competencia: '2025-03',
  valorCentavos: 1000_00,
  dataVencimento: VENCIMENTO,
}
/**
 * A new chave on each call makes two calls two separate requests, even when the amounts are equal.
 * saldoVistoCentavos is the balance the person had on screen.
 */
const dinheiro = (valorCentavos: number, saldoVistoCentavos: number) => ({
  chave: novoId(),
  em: hoje(),
  valorCentavos,
  saldoVistoCentavos,
})
const juntar = (vencimento?: string) => acaoDaCobrancaAgrupada({ acao: 'criar', faturaIds: ['a', 'b'], vencimento })

/** Até ao fim do teste, é meio-dia. */
function noDia(dia: string): void {
  // Only Date is faked, so real timers keep running for the server and for awaited work. The
  // explicit -03:00 keeps it the same instant whatever the time zone of the machine.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(`${dia}T12:00:00-03:00`) })
  onTestFinished(() => void vi.useRealTimers())
}

beforeEach(async () => {
  // Changes the shared object in place; otherwise a test that set modo to 'recusa' would make the
  // next one fail to send.
  Object.assign(smtp, { cartas: [], modo: 'aceita' })
  for (const colecao of ['faturas', 'cobrancas_agrupadas', 'cartas_enviadas', 'faturas_cobranca', 'notas_fiscais'])
    for (const { id } of await banco.buscar(`${RAIZ}/${colecao}`)) await banco.apagar(`${RAIZ}/${colecao}/${id}`)
  // Lifts the company restriction that the portal link test puts on this user.
  await mexer(`usuarios/${uids.Financeiro}`, { permissoes: {} })
  // The invoices have competencia 2025-03, so they fall inside the closed period from the start.
  await guardar('config/dp', { fechadoAte: '2025-03', cobrancaAutomatica: { ativo: true } })
  await guardar('empresas/e', { nome: 'Guarda', cnpj: '11222333000181', chavePix: '11222333000181', pixCidade: 'Rio' })
  // The account belongs to irma while the invoices belong to e, so a receipt through it crosses
  // companies.
  await guardar('contas_financeiras/alheia', { apelido: 'Da irmã', empresaId: 'irma' })
  await guardar('clientes/c', { nome: 'Aurora', email: 'sindico@aurora.example' })
  for (const id of ['a', 'b']) await guardar(`faturas/${id}`, { ...FATURA, numero: id })
  // Signs in again for each test, because some end signed in as RH or Cliente.
  await entrarNoTeste(servidor, 'Financeiro')
})

test('duas pessoas lançam o mesmo dinheiro, e ele entra uma vez, mesmo no mês fechado; o estorno o tira', async () => {
  // Both requests claim to have seen a balance of 1,000.00. Once the first lands the balance is
  // 600.00, so the second no longer matches and is refused.
  const receber = () => acaoDaFatura({ acao: 'receber', faturaId: 'a', ...dinheiro(400_00, 1000_00) })
  // Sorting the statuses makes the check independent of which request wins.
  expect((await Promise.allSettled([receber(), receber()])).map(({ status }) => status).sort()).toEqual([
    'fulfilled',
    'rejected',
  ])
  expect((await ler('a'))?.valorPagoCentavos).toBe(400_00)
  const desfazer = (recebidoVistoCentavos?: number) =>
    acaoDaFatura({ acao: 'desfazer-baixa', faturaId: 'a', motivo: 'Era de outro', recebidoVistoCentavos })
  // The reversal is guarded by the amount seen as well: 100.00 is not the 400.00 received, so
  // nothing is undone.
  await expect(desfazer(100_00)).rejects.toThrow(/mudou entretanto: agora são .*400,00/)
  await desfazer(400_00)
  await expect(desfazer()).rejects.toThrow('não tem baixa')
  expect(await ler('a')).not.toHaveProperty('recebimentos')

  await receber()
  // One bank line of 900.00 paid two titles, and only 400.00 of it belongs here, so the reversal
  // is refused from this invoice alone.
  const rateio = { titulos: 2, totalCentavos: 900_00, parteCentavos: 400_00 }
  await mexer('faturas/a', { conciliacao: { fitid: '1', em: '2026-05-10', memo: '', rateio } })
  await expect(desfazer()).rejects.toThrow('a linha pagou também outros lançamentos')
})

test('o grupo só recebe pela conta de outra empresa com o "Entendi", e então não se desfaz', async () => {
  const { id } = await juntar()
  const receber = (entreEmpresas: boolean) =>
    acaoDaFatura({
      acao: 'receber-cobranca',
      cobrancaId: id,
      contaBancariaId: 'alheia',
      entreEmpresas,
      ...dinheiro(1500_00, 2000_00),
    })
  await expect(receber(false)).rejects.toThrow('Marque "Entendi"')
  // Under 'bloquear' not even the confirmation gets through; 'confirmar' is the setting in which
  // entreEmpresas decides.
  await mexer('config/dp', { transferenciaEntreEmpresas: 'bloquear' })
  await expect(receber(true)).rejects.toThrow('este ambiente bloqueia')
  await mexer('config/dp', { transferenciaEntreEmpresas: 'confirmar' })
  await receber(true)
  // Lets pending triggers finish, so the checks below do not race them.
  await servidor.gatilhos.esperar()
  // The 1,500.00 fills a first with 1,000.00 and leaves 500.00 for b, so the group still owes
  // 500.00 of its 2,000.00.
  expect((await ler('b'))?.recebimentos).toMatchObject([
    { valorCentavos: 500_00, entreEmpresas: { empresaDaContaId: 'irma' } },
  ])
  expect((await lerGrupo(id))?.resumo).toEqual({
    estado: 'parcial',
    saldoCentavos: 500_00,
    saldos: { a: 0, b: 500_00 },
  })
  await expect(acaoDaCobrancaAgrupada({ acao: 'desfazer', id, motivo: 'O cliente desistiu' })).rejects.toThrow(
    'Já entrou dinheiro',
  )
})

test('a lista das cobranças segue a lei do dia, sem que fatura nenhuma mude', async () => {
  // The stored figures agree with each other: 4.65% of 10,000.00 is 465.00 withheld, leaving
  // 9,535.00 net.
  const pcc = { id: 'pcc', rotulo: 'PIS/COFINS/CSLL', pct: 4.65, baseCentavos: 10_000_00, valorCentavos: 465_00 }
  const retencoes = { brutoCentavos: 10_000_00, totalRetidoCentavos: 465_00, liquidoCentavos: 9535_00, itens: [pcc] }
  await mexer('faturas/a', { dataVencimento: '2026-12-30', valorCentavos: 10_000_00, retencoes })
  await mexer('faturas/b', { dataVencimento: '2026-12-30' })
  noDia('2026-12-29')
  const { id } = await juntar()
  expect((await lerGrupo(id))?.resumo?.saldos).toEqual({ a: 9535_00, b: 1000_00 })
  noDia('2027-01-03')
  // Between the two dates only the clock moves and this routine runs; no invoice is written. The
  // balance expected for a rises to 9,900.00, that is 100.00 withheld instead of the stored
  // 465.00, and the due date of 30 December has passed.
  await servidor.rotinas.rodar('resumosDasCobrancas', AMBIENTE_DE_TESTE)
  expect((await lerGrupo(id))?.resumo).toMatchObject({ estado: 'vencida', saldos: { a: 9900_00, b: 1000_00 } })
})

test('o vencimento escolhido vai para as faturas, e desfazer devolve o delas', async () => {
  const { id, numero } = await juntar(hoje())
  expect([numero.length, (await ler('a'))?.dataVencimento]).toEqual([8, hoje()])
  await expect(juntar()).rejects.toThrow('já está na cobrança')
  await acaoDaCobrancaAgrupada({ acao: 'desfazer', id, motivo: 'O cliente desistiu' })
  // Compares the whole document, so a leftover group field on the invoice would fail the test, not
  // just a wrong due date.
  expect(await ler('a')).toEqual({ ...FATURA, id: 'a', numero: 'a', atualizadoEm: expect.anything() })
})

test('a fatura vai ao e-mail do contrato, só com o PDF de quem pede, e a falha fica anotada', async () => {
  await guardar('contratos/k', { clienteId: 'c', faturamento: { email: 'contas@aurora.example' } })
  await mexer('faturas/a', { contratoId: 'k' })
  const caminho = await subirPdfParaEnvio(uids.Financeiro, new Blob(['%PDF-1.4\n%%EOF']))
  // One path points into another user's folder and the other climbs out of the right one with
  // '../'; both must be refused.
  for (const alheio of [caminho.replace(uids.Financeiro, uids.Admin), caminho.replace(/[^/]+$/, '../x/a.pdf')])
    await expect(enviar({ faturaId: 'a', caminho: alheio })).rejects.toThrow('sua pasta')
  expect(await enviar({ faturaId: 'a', caminho })).toMatchObject({
    paraMascarado: 'co***@aurora.example',
    origemDoEmail: 'contrato',
  })
  expect(smtp.cartas).toMatchObject([{ para: ['contas@aurora.example'], anexos: [{ nome: 'Fatura-a.pdf' }] }])
  // A prevista que ele já pagou ainda não tem número nem nota.
  await mexer('faturas/b', { status: 'Paga', numero: '', quitadaComoPrevista: true })
  await expect(enviar({ faturaId: 'b', caminho })).rejects.toThrow('Só a fatura emitida vai ao cliente.')
  smtp.modo = 'recusa'
  await expect(enviar({ faturaId: 'a', caminho })).rejects.toThrow('recusou')
  // A refused delivery is still recorded, after the successful one, so envios keeps the attempts
  // in order.
  expect((await ler('a'))?.envios).toMatchObject([{ ok: true }, { ok: false }])
})

test('passado o contrato a outro cliente, o que ele diz a quem escrever e quem paga já não serve ao de antes', async () => {
  await guardar('clientes/novo', { nome: 'Novo', email: 'sindico@novo.example' })
  await guardar('clientes/matriz', { nome: 'Matriz', email: 'contas@matriz.example' })
  // The contract now belongs to novo, with its own billing e-mail and matriz as payer, while
  // invoices a and b still carry client c.
  const doNovo = { faturamento: { email: 'contas@novo.example' }, cobranca: { pagadorClienteId: 'matriz' } }
  await guardar('contratos/k', { clienteId: 'novo', ...doNovo })
  // String comparison splits the ids: 'a' and 'b' sort before 'c' and stay with client c, while
  // 'x' and 'y' go to novo. All four point to the same contract.
  const enviados = ['a', 'b', 'x', 'y'].map(id => ({ id, clienteId: id < 'c' ? 'c' : 'novo' }))
  for (const { id, clienteId } of enviados)
    await guardar(`faturas/${id}`, { ...FATURA, numero: id, clienteId, contratoId: 'k' })
  const pdf = () => subirPdfParaEnvio(uids.Financeiro, new Blob(['%PDF-1.4\n%%EOF']))
  for (const faturaId of ['a', 'x']) await enviar({ faturaId, caminho: await pdf() })
  expect(smtp.cartas.map(({ para }) => para)).toEqual([['sindico@aurora.example'], ['contas@novo.example']])

  const quemPaga = async (faturaIds: string[]) =>
    (await lerGrupo((await acaoDaCobrancaAgrupada({ acao: 'criar', faturaIds })).id))?.pagadorClienteId
  // The contract's payer counts only for x and y, whose client is the contract's own; a and b fall
  // back to their client.
  expect([await quemPaga(['a', 'b']), await quemPaga(['x', 'y'])]).toEqual(['c', 'matriz'])
})

test('a cópia da fatura de uma cobrança agrupada só manda pagar enquanto ela tem saldo', async () => {
  const { numero } = await juntar()
  const pdf = () => subirPdfParaEnvio(uids.Financeiro, new Blob(['%PDF-1.4\n%%EOF']))
  await enviar({ faturaId: 'a', caminho: await pdf() })
  // Paid in full, a has a balance of 0 although b keeps the group open, so the second letter must
  // not ask for payment.
  await mexer('faturas/a', { status: 'Paga', dataPagamento: hoje(), valorPagoCentavos: 1000_00 })
  await enviar({ faturaId: 'a', caminho: await pdf() })
  const [emAberto, paga] = smtp.cartas.map(({ texto }) => texto)
  expect(emAberto).toContain(`faz parte da cobrança ${numero}: pague`)
  expect(paga).not.toMatch(/pague|Pix|Valor a pagar/i)
})

test('a régua não registra o que não saiu, respeita a promessa, e duas rodadas juntas mandam uma carta', async () => {
  // A promise for today keeps b out of the régua, so the letters counted below can only be about
  // a.
  await guardar('faturas_cobranca/b', { faturaId: 'b', promessaPara: hoje() })
  smtp.modo = 'recusa'
  await rodarARegua()
  // A refused letter leaves no entry, so the step stays due and the next run can try it again.
  expect((await ler('a'))?.cobrancas).toBeUndefined()
  smtp.modo = 'aceita'
  await Promise.all([rodarARegua(), rodarARegua()])
  expect(smtp.cartas).toMatchObject([{ assunto: 'Cobrança de atraso: fatura a — Guarda' }])
  // At three days late, the first two steps are recorded as skipped and only the third as sent.
  // Two simultaneous runs must not add a second set.
  expect((await ler('a'))?.cobrancas?.map(({ situacao }) => situacao)).toEqual(['pulada', 'pulada', 'enviada'])
})

test('com o mês fechado, o vencimento combinado escreve-se com o motivo, e a régua começa de novo', async () => {
  await mexer('faturas/a', { dataEmissao: '2025-03-31' })
  await rodarARegua()
  // Throws away the letters of the first run, so the final check counts only what follows the new
  // due date.
  smtp.cartas = []
  const editar = (campos: Partial<Fatura>, motivo = 'Acordo de 15/12') =>
    acaoDaFatura({ acao: 'editar', faturaId: 'a', campos, motivo })
  await expect(editar({ dataVencimento: hoje() }, '')).rejects.toThrow()
  // The due date alone may change in a closed month, but adding a new amount gets the whole edit
  // refused.
  await expect(editar({ dataVencimento: hoje(), valorCentavos: 900_00 })).rejects.toThrow('está FECHADA')
  await editar({ dataVencimento: hoje(), descricao: 'Vigilância, empenho 2026NE41' })
  await Promise.all([rodarARegua(), rodarARegua()])
  await rodarARegua()
  expect(smtp.cartas).toMatchObject([{ assunto: 'Aviso de vencimento: fatura a — Guarda' }])
  // The first three entries belong to the old due date. With the date moved to today the steps
  // start over: -3 is skipped and 0 is sent, once over three runs.
  expect((await ler('a'))?.cobrancas?.map(({ etapa }) => etapa)).toEqual(['-3', '0', '3', '-3', '0'])
})

test('a etapa que pede WhatsApp cobra pelo número oficial, uma vez, com o modelo da empresa', async () => {
  await ligarNumeroDeTeste(servidor, AMBIENTE_DE_TESTE, ['cobranca_regua'])
  await mexer('clientes/c', { telefone: '(21) 98765-4321' })
  const etapas = [{ dias: 3, tom: 'atraso', ativo: true, canais: ['whatsapp'] }]
  const whatsappModelo = { nome: 'cobranca_fatura', idioma: 'pt_BR' }
  await guardar('config/dp', { cobrancaAutomatica: { ativo: true, etapas, whatsappModelo } })
  // Left in place, b is just as overdue and would queue a message of its own.
  await banco.apagar(`${RAIZ}/faturas/b`)
  await rodarARegua()
  await rodarARegua()
  await servidor.gatilhos.esperar()
  const fila = await banco.buscar<ItemDaFilaWhatsApp>(`${RAIZ}/wa_fila`)
  expect(fila).toMatchObject([{ item: 'cobranca_regua', refColecao: 'faturas', refId: 'a', nomeContato: 'Aurora' }])
  // Only one step is configured, so there are no skipped entries before it.
  expect((await ler('a'))?.cobrancas).toMatchObject([{ etapa: '3', canais: ['whatsapp'] }])
  expect(smtp.cartas).toEqual([])
  // beforeEach does not touch this record; left behind, the number would stay connected for the
  // tests that follow.
  await banco.apagar(`${RAIZ}/config/whatsapp`)
})

/**
 * The due date is provisional: it runs 30 days from an attestation that has not happened, and
 * estimado marks that.
 */
const POR_ATESTAR = { condicao: { tipo: 'apos-atesto', dias: 30 }, regra: '30 dias após o atesto', estimado: true }

test('quem ainda não atestou não lê que está atrasado: nem na carta, nem no WhatsApp, nem no link', async () => {
  // De noite, o WhatsApp espera pela manhã.
  noDia(hoje())
  await ligarNumeroDeTeste(servidor, AMBIENTE_DE_TESTE, ['cobranca_regua'])
  await mexer('clientes/c', { telefone: '(21) 98765-4321' })
  // The step is configured as 'urgente', yet both channels must mention the missing attestation
  // instead of a delay, although dataVencimento is three days past.
  const etapas = [{ dias: 3, tom: 'urgente', ativo: true, canais: ['email', 'whatsapp'] }]
  const whatsappModelo = { nome: 'cobranca_fatura', idioma: 'pt_BR' }
  await guardar('config/dp', { cobrancaAutomatica: { ativo: true, etapas, whatsappModelo } })
  for (const id of ['a', 'b']) await banco.apagar(`${RAIZ}/faturas/${id}`)
  await guardar('faturas/por-atestar', { ...FATURA, numero: '12', vencimentoPor: POR_ATESTAR })
  await rodarARegua()
  await servidor.gatilhos.esperar()
  const [carta] = smtp.cartas
  expect(carta?.assunto).toBe('Falta o atesto: fatura 12 — Guarda')
  expect(carta?.texto).toContain(
    'A fatura 12 vence 30 dias após o atesto, e ainda não recebemos o atesto da medição. Se já atestou, desconsidere esta mensagem.',
  )
  expect(carta?.texto).toContain('\nVencimento: 30 dias após o atesto\n')
  const mensagens = await banco.buscar<MensagemWhatsApp>(`${RAIZ}/wa_mensagens`)
  // Looks for one matching message instead of comparing the whole list, since wa_mensagens is not
  // cleared between tests.
  expect(mensagens.map(({ texto }) => texto)).toContainEqual(
    expect.stringMatching(/^Olá, Aurora\. A fatura 12, .* vencimento em 30 dias após o atesto\./),
  )
  await banco.apagar(`${RAIZ}/config/whatsapp`)

  const { faturas } = await portal({ token: (await link({ clienteId: 'c' })).token })
  expect(faturas).toMatchObject([
    { situacao: { rotulo: 'Vence 30 dias após o atesto' }, fatura: { vencimentoPor: POR_ATESTAR } },
  ])
})

test('a que sai da cobrança agrupada depois de o cliente atestar vence pelo dia do atesto', async () => {
  await mexer('faturas/a', { medicaoId: 'm', vencimentoPor: POR_ATESTAR, dataEmissao: '2025-04-01' })
  const { id } = await juntar(hoje())
  await guardar('medicoes/m', { atesto: { atestadoEm: '2025-04-10T15:00:00.000Z' } })
  await acaoDaCobrancaAgrupada({ acao: 'desfazer', id, motivo: 'O cliente desistiu' })
  // Undoing the group recalculates the date instead of restoring the old one: 2025-04-10 plus 30
  // days is 2025-05-10, and it stops being an estimate.
  expect(await ler('a')).toMatchObject({ dataVencimento: '2025-05-10', vencimentoPor: { estimado: false } })
})

test('a régua cobra o grupo, pelo total, e não as faturas dele; sem e-mail, avisa', async () => {
  const { id } = await juntar()
  await mexer('clientes/c', { email: '' })
  await rodarARegua()
  expect((await lerGrupo(id))?.avisoDaRegua?.texto).toContain('não há e-mail')
  await mexer('clientes/c', { email: 'sindico@aurora.example' })
  await rodarARegua()
  // In a Pix code, field 54 holds the amount preceded by its length: 07 characters, 2000.00, the
  // sum of both invoices. A single letter shows that a and b were not charged separately as well.
  expect(smtp.cartas).toMatchObject([{ texto: expect.stringContaining('54072000.00') }])
  // The run that manages to send also clears the warning left by the earlier one.
  expect((await lerGrupo(id))?.avisoDaRegua).toBeNull()
})

test('a pausa sem dia de uma fatura já cancelada não cala o grupo dela; o dia que o cliente prometeu vale para todas', async () => {
  await juntar()
  await guardar('faturas_cobranca/a', { faturaId: 'a', pausada: true })
  await rodarARegua()
  await mexer('faturas/a', { status: 'Cancelada' })
  // a is cancelled by now, so its pause no longer counts, but a promise recorded on it still holds
  // back the whole group. The empty list below covers both runs.
  await mexer('faturas_cobranca/a', { promessaPara: hoje() })
  await rodarARegua()
  expect(smtp.cartas).toEqual([])
  await mexer('faturas_cobranca/a', { promessaPara: null })
  await rodarARegua()
  // With the promise gone, the letter leaves even though a is still marked pausada. The amount is
  // 1000.00, since only b remains to be paid.
  expect(smtp.cartas).toMatchObject([{ texto: expect.stringContaining('54071000.00') }])
})

test('a cobrança agrupada espera pela fatura que o cliente contestou, e diz-lhe o mesmo que ela', async () => {
  const { id } = await juntar()
  // Only a is contested. The whole group waits and shows 'Em análise', while b on its own keeps
  // its overdue label.
  await mexer('faturas/a', { contestacao: { em: hoje(), por: 'Aurora', motivo: 'Faltou gente', valorCentavos: null } })
  await rodarARegua()
  expect(smtp.cartas).toEqual([])
  const { faturas, cobrancas } = await portal({ token: (await link({ clienteId: 'c' })).token })
  const situacoes = [...cobrancas, ...faturas].map(({ fatura, situacao }) => [fatura.numero, situacao.rotulo])
  const grupo = (await lerGrupo(id))!
  expect(Object.fromEntries(situacoes)).toEqual({
    [grupo.numero]: 'Em análise',
    a: 'Em análise',
    b: 'Vencida há 3 dias',
  })
  const cadastros = { clientes: [], empresas: [], contas: [], hoje: hoje() }
  const { html } = await papelDaCobrancaParaEnvio(grupo, mapaPorId([(await ler('a'))!, (await ler('b'))!]), cadastros)
  expect(html).toContain('Em análise')
})

test('quem abre o link, não ouve a resposta e tenta outra vez vê o que é verdade agora', async () => {
  const { token } = await link({ clienteId: 'c' })
  perderRespostas()
  await expect(portal({ token })).rejects.toMatchObject({ code: 'unavailable' })
  await mexer('faturas/a', { status: 'Cancelada' })
  // The same token is used again after a was cancelled in between. The retry must read the
  // invoices anew; replaying the answer that got lost would still show a.
  expect((await portal({ token })).faturas.map(({ fatura }) => fatura.id)).toEqual(['b'])
})

test('o link mostra só as emitidas do cliente, sem o que é interno, e nada além do que via quem o gerou', async () => {
  await mexer('faturas/a', { observacao: 'caloteiro' })
  await mexer('faturas/b', { empresaId: 'irma' })
  await guardar('faturas/p', { ...FATURA, status: 'Prevista' })
  // Each invoice tries a different filter: a passes, b belongs to a company out of reach, p is not
  // issued yet and o is another client's.
  await guardar('faturas/o', { ...FATURA, clienteId: 'outro' })
  await mexer(`usuarios/${uids.Financeiro}`, { permissoes: { empresasPermitidas: ['e'] } })
  await entrarNoTeste(servidor, 'Financeiro')
  const { token } = await link({ clienteId: 'c' })
  const lido = await portal({ token })
  expect(lido.faturas).toMatchObject([
    { fatura: { id: 'a' }, pagamento: { copiaECola: expect.stringContaining('1000.00') } },
  ])
  expect(JSON.stringify(lido)).not.toContain('caloteiro')
  expect(lido.empresaDoAmbiente.nome).not.toBe('')
  // Keeps the first 16 characters of a real token and pads with x up to 48, so a matching
  // beginning is not enough.
  await expect(portal({ token: token.slice(0, 16).padEnd(48, 'x') })).rejects.toThrow('não é válido')
  // The group would include b, whose company this user no longer reaches.
  await expect(juntar()).rejects.toMatchObject(SEM_DIREITO)
  await entrarNoTeste(servidor, 'RH')
  await expect(link({ clienteId: 'c' })).rejects.toMatchObject(SEM_DIREITO)
})

// Only the note from producao travels with the letter; one from homologacao leaves the invoice PDF
// alone. The names also fix the order: invoice, note PDF, note XML.
test.each([
  ['producao', ['Fatura-a.pdf', 'NFS-e 77.pdf', 'NFS-e 77.xml']],
  ['homologacao', ['Fatura-a.pdf']],
] as const)('com a nota de %s, a carta leva %j', async (ambiente, nomes) => {
  const autorizada = { numeroNfse: '77', chaveAcesso: '3'.repeat(50), autorizadaEm: '2026-11-20T12:00:00.000Z' }
  const nota = notaDeTeste({ faturaId: 'a', ambiente, ...autorizada })
  const nfse = nfseDeEnsaio(xmlDaDps(nota, nota.criadaEm), {
    ...autorizada,
    prestador: 'Guarda',
    municipio: 'Rio',
    issPct: 5,
  })
  // Stores the note already authorised, without setting off the triggers that a normal write
  // would.
  await banco.semGatilhos().gravar(`${RAIZ}/notas_fiscais/a`, nota)
  await guardar('notas_fiscais_xml/a', { nfse })
  await enviar({ faturaId: 'a', caminho: await subirPdfParaEnvio(uids.Financeiro, new Blob(['%PDF-1.4\n%%EOF'])) })
  expect(smtp.cartas[0]?.anexos.map(({ nome }) => nome)).toEqual(nomes)
})

test('no lote, o PDF vazio ou grande demais fica, e a fatura seguinte sai', async () => {
  // The mocked PDFs are used up in this order: empty, 15 × 2^20 bytes, and a small valid one. A
  // size of 15 MB already counts as too large.
  for (const corpo of ['', new Uint8Array(15 * 2 ** 20), '%PDF-1.4\n%%EOF'])
    vi.mocked(pdfParaEnvio).mockResolvedValueOnce(new Blob([corpo]))
  const fatura = (await ler('a'))!
  const cadastros = { clientes: [], empresas: [], contas: [], hoje: hoje(), uid: uids.Financeiro }
  // The same invoice goes in three times, so only the PDF differs, and the third line proves that
  // two failures do not stop the batch.
  const linhas = await mandarEmLote([fatura, fatura, fatura], 'separado', cadastros)
  expect(linhas).toMatchObject([
    { ok: false, texto: 'O PDF da fatura saiu vazio — tente de novo.' },
    { ok: false, texto: 'O PDF ficou grande demais (15 MB; o limite é 15 MB).' },
    { ok: true, texto: expect.stringContaining('(e-mail do cliente). Atenção: foi SEM Pix') },
  ])
  expect(smtp.cartas).toHaveLength(1)
})

test('o cliente recebe o dinheiro da fatura dele, sem o extrato, os motivos da casa nem as previstas', async () => {
  const ato = { motivo: 'segredo' }
  // The same word is planted in several internal fields, so one search over the serialised invoice
  // catches a leak from whichever of them.
  await mexer('faturas/a', {
    observacao: 'segredo',
    conciliacao: { memo: 'segredo' },
    conciliacoesAnteriores: [{ memo: 'segredo' }],
    estornos: [ato],
    correcoes: [ato],
    contestacao: ato,
    notasCredito: [{ valorCentavos: 7, cancelada: ato }],
    recebimentos: [{ em: hoje(), valorCentavos: 400_00, entreEmpresas: { confirmadoPor: 'segredo' } }],
  })
  await mexer(`usuarios/${uids.Cliente}`, { clienteId: 'c' })
  await mexer('faturas/b', { status: 'Prevista' })
  const doCliente = (await entrarNoTeste(servidor, 'Cliente')).banco
  // A denied read rejects the promise; it is turned into undefined, the same result as a document
  // that does not exist.
  const lerComoCliente = (id: string) =>
    lerDocumento(documentoPorCaminho(doCliente, RAIZ, 'faturas', id)).then(
      lido => lido.data() as Fatura | undefined,
      () => undefined,
    )
  const lida = (await lerComoCliente('a'))!
  expect(JSON.stringify(lida)).not.toContain('segredo')
  // 1,000.00 less the 400.00 received; the credit note of 7 cents is cancelled and does not count.
  // The client's copy must still carry enough to reach this figure.
  expect(saldoDaFatura(lida)).toBe(600_00)
  expect(await lerComoCliente('b')).toBeUndefined()
})
