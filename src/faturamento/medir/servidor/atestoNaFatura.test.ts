/*
 * Carries a measurement from closing to invoice and back: reopening, correcting, the client's
 * answer through the link, and the trigger that copies that answer onto the invoice. Before each
 * test beforeEach puts back the same open measurement under one contract, and the tests then
 * either call the real functions or write documents straight through banco to set up a state. The
 * trigger works apart from the write that wakes it, so gatilhos.esperar() has to come between the
 * client's answer and the reading of the invoice. Amounts are in cents.
 */
import { apagarCampo, atualizarDocumento, documentoPorCaminho } from '@nuvem/cliente/banco'
import { noServidor } from '@nuvem/cliente/funcoes'
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { beforeEach, expect, test } from 'vitest'
import { somarDias } from '@/data/calendario/dias'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { ligarAmbiente } from '@/sessao/ambiente'
import { planoDaRegua } from '../../cobrar/planoDaRegua'
import { emitirUmaFatura } from '../../emitir/emitirFaturas'
import { acaoDaFatura } from '../../fatura/acaoDaFatura'
import { comSaldoParaCliente, situacaoDaFaturaParaCliente, vencimentoParaCliente } from '../../papeis/faturaParaCliente'
import { itemSobre } from '../../retencoes/calcularRetencoes'
import { retencoesDosItens } from '../../retencoes/contas'
import type { Contrato, Fatura } from '../../tipos'
import { fechamentoDaMedicao } from '../faturaDaMedicao'
import { fecharMedicao, gravarMedicao, reabrirMedicao } from '../gravarMedicao'
import { paraMontar } from '../montarMedicao'
import type { Medicao } from '../tipos'

const servidor = await abrirServidorDosTestes()
const { banco, gatilhos } = servidor
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
/**
 * Both go through the server's handle, so they can set states that the signed-in page would be
 * refused. mexer also takes dotted paths such as 'atesto.atestadoEm', to change one field and keep
 * its neighbours.
 */
const guardar = (caminho: string, dados: object) => banco.gravar(`${RAIZ}/${caminho}`, dados)
const mexer = (caminho: string, dados: object) => banco.atualizar(`${RAIZ}/${caminho}`, dados)
const lerMedicao = async () => (await banco.ler<Medicao>(`${RAIZ}/medicoes/m`))!
const lerFatura = async (id: string) => (await banco.ler<Fatura>(`${RAIZ}/faturas/${id}`))!
const atesto = noServidor<typeof import('./atestoMedicao.funcao')>('atestoMedicao')

/**
 * The same forty characters go into the stored atesto and into LINK; if they differed, the calls
 * made with LINK would not match the measurement's link.
 */
const token = 'a1'.repeat(20)
const LINK = { orgId: AMBIENTE_DE_TESTE, medicaoId: 'm', token }
/**
 * 100_000_00 is 100,000.00. The INSS retention is on so that the first test can tell the gross of
 * an invoice from its net.
 */
const CONTRATO = {
  clienteId: 'c',
  empresaId: 'e',
  status: 'Ativo',
  vigenciaInicio: '2024-01-01',
  diaVencimento: 10,
  valorMensalCentavos: 100_000_00,
  retencoes: { inssRetido: true },
}
/**
 * With 100 expected shifts worth 100,000.00, each uncovered shift takes off 1,000.00: posto(95) is
 * worth 95,000.00.
 */
const posto = (turnosCobertos: number) => ({
  postoId: 'p',
  nome: 'Prefeitura',
  funcao: 'Vigilante',
  quantidadeContratada: 4,
  valorMensalCentavos: 100_000_00,
  turnosPrevistos: 100,
  turnosCobertos,
})

beforeEach(async () => {
  // Issued invoices get ids of their own and would pile up from test to test; the other documents
  // have fixed ids and are simply written over.
  for (const { id } of await banco.buscar(`${RAIZ}/faturas`)) await banco.apagar(`${RAIZ}/faturas/${id}`)
  await guardar('clientes/c', { nome: 'Prefeitura' })
  await guardar('empresas/e', { nome: 'Guarda' })
  await guardar('contratos/k', CONTRATO)
  await guardar('config/faturamento', { auditoria: { ligada: false } })
  // Starts with every shift covered and a link sent but unanswered, so each test decides whether
  // the client attests, diverges or says nothing.
  await guardar('medicoes/m', {
    ...{ contratoId: 'k', clienteId: 'c', clienteNome: 'Prefeitura', competencia: '2025-10', status: 'Aberta' },
    ...{ postos: [posto(100)], indicadores: [], atesto: { token, enviadoEm: agoraEmISO() } },
    montadaCom: paraMontar(CONTRATO as unknown as Contrato, '2025-10'),
  })
  await entrarNoTeste(servidor, 'Financeiro')
  ligarAmbiente(AMBIENTE_DE_TESTE)
})

/**
 * combinado only reaches the contract used in this calculation and is not stored; a test that also
 * needs it when issuing must write it to contratos/k as well. The measurement is read afresh, so
 * the last correction is what gets closed.
 */
async function fechar(combinado: Partial<Contrato> = {}) {
  const medicao = await lerMedicao()
  const contrato = { ...CONTRATO, ...combinado, id: 'k' } as unknown as Contrato
  await fecharMedicao('m', medicao, fechamentoDaMedicao(medicao, { contrato }, agoraEmISO()))
}
const emitir = async () => (await emitirUmaFatura({ tipo: 'medicao', medicaoId: 'm' })).faturaId!

test('o que o fiscal glosou corrige-se na medição, e a fatura nova sai com o que ele aceita', async () => {
  await fechar()
  // Kept for the end of the test: its fechadaEm belongs to the first closing, and so stands for a
  // page opened before the correction.
  const vista = await atesto({ ...LINK, acao: 'ler' })
  const errada = await emitir()
  // While invoice 1 stands the measurement cannot be reopened, which fixes the order: cancel,
  // reopen, correct, close, issue.
  await expect(reabrirMedicao(await lerMedicao())).rejects.toThrow('Cancele antes a fatura 1.')
  await acaoDaFatura({ acao: 'cancelar', faturaId: errada, motivo: 'O fiscal glosou cinco turnos' })

  await reabrirMedicao(await lerMedicao())
  const reaberta = await lerMedicao()
  // Nothing of the first closing may survive the reopening, neither its values nor the invoice
  // prepared from them.
  expect([reaberta.status, reaberta.valores, reaberta.faturaPronta]).toEqual(['Aberta', undefined, undefined])
  await gravarMedicao({ ...reaberta, postos: [posto(95)] }, reaberta)
  await fechar()
  // 95 shifts out of 100 give 95,000.00; the 11% withheld is 10,450.00, which leaves 84,550.00.
  expect(await lerFatura(await emitir())).toMatchObject({
    valorCentavos: 95_000_00,
    retencoes: { brutoCentavos: 95_000_00, liquidoCentavos: 84_550_00 },
  })

  // O fiscal que ainda tem aberta a página de antes não atesta números que não viu.
  const atestar = (fechadaEm: string | null | undefined) => atesto({ ...LINK, acao: 'atestar', fechadaEm })
  // Sending no closing stamp is refused like sending an old one, so a page cannot skip the
  // comparison by leaving it out.
  for (const deAntes of [vista.fechadaEm, undefined])
    await expect(atestar(deAntes)).rejects.toThrow('A medição mudou desde que você a abriu. Confira de novo.')
  const { fechadaEm, cobertura } = await atesto({ ...LINK, acao: 'ler' })
  // This net is what remains after the uncovered shifts, before any tax is withheld; hence
  // 95,000.00 here and 84,550.00 on the invoice.
  expect(cobertura.liquidoCentavos).toBe(95_000_00)
  expect((await atestar(fechadaEm)).atestadoEm).toBeTruthy()
})

test('reabrir não muda mais nada, e a que o cliente atestou já não se reabre', async () => {
  await fechar()
  // Writes as the signed-in page does. The server's banco would not meet these refusals: mexer
  // changes the closed measurement below without one.
  const { banco: pagina } = await entrarNoTeste(servidor, 'Financeiro')
  // resto comes last, so it can add a field to an otherwise valid reopening or put a value where
  // the field would have been deleted.
  const reabrir = (resto: object) =>
    atualizarDocumento(documentoPorCaminho(pagina, RAIZ, 'medicoes/m'), {
      ...{ status: 'Aberta', valores: apagarCampo(), faturaPronta: apagarCampo(), ...resto },
    })
  for (const resto of [{ postos: [posto(1)] }, { valores: { liquidoCentavos: 1 } }, { competencia: '2025-11' }])
    await expect(reabrir(resto)).rejects.toThrow('Esta medição já está fechada')
  await mexer('medicoes/m', { 'atesto.atestadoEm': agoraEmISO() })
  // Here the reopening carries nothing extra, so the client's attestation alone is what refuses
  // it.
  await expect(reabrir({})).rejects.toThrow('atestada pelo cliente, e não muda mais')
})

test('a fatura excluída não volta a cobrar o que a medição, entretanto corrigida, já não vale', async () => {
  await fechar()
  const faturaId = await emitir()
  await acaoDaFatura({ acao: 'excluir', faturaId, motivo: 'O fiscal glosou cinco turnos' })
  await reabrirMedicao(await lerMedicao())
  const reaberta = await lerMedicao()
  await gravarMedicao({ ...reaberta, postos: [posto(95)] }, reaberta)
  await fechar()
  // Restoring would bring back 100,000.00 for a measurement that is now closed at 95,000.00.
  await expect(acaoDaFatura({ acao: 'restaurar', faturaId, motivo: 'Foi engano' })).rejects.toThrow(
    'foi corrigida depois',
  )
})

const APOS_O_ATESTO = { condicao: { tipo: 'apos-atesto', dias: 30 }, regra: '30 dias após o atesto', estimado: true }
/**
 * The due date is provisional, 30 days from issue: 5 November gives 5 December. The attestation is
 * what replaces it.
 */
const EMITIDA = {
  ...{ contratoId: 'k', clienteId: 'c', medicaoId: 'm', competencia: '2026-10', status: 'Emitida', numero: '12' },
  ...{
    valorCentavos: 95_000_00,
    dataEmissao: '2026-11-05',
    dataVencimento: '2026-12-05',
    vencimentoPor: APOS_O_ATESTO,
  },
}

// The first row moves the date, 30 November plus 30 days being 30 December; each of the others
// changes one thing that keeps it where it was.
test.each<[string, object, string]>([
  ['conta-se do atesto', {}, '2026-12-30'],
  ['fica, se alguém o escreveu', { vencimentoPor: null }, '2026-12-05'],
  ['fica, se ela está numa cobrança agrupada', { agrupamento: { id: 'g', numero: 'CB1' } }, '2026-12-05'],
  ['fica, se já se pagou', { status: 'Paga' }, '2026-12-05'],
])('emitida antes de o cliente atestar, o vencimento %s', async (_, resto, vencimento) => {
  await guardar('faturas/f', { ...EMITIDA, ...resto })
  // Linked in a write of its own, with no answer from the client yet, so the trigger does nothing
  // here and the next write tests the attestation alone.
  await mexer('medicoes/m', { status: 'Faturada', faturaGeradaId: 'f' })
  await mexer('medicoes/m', { 'atesto.atestadoEm': '2026-11-30T15:00:00.000Z' })
  await gatilhos.esperar()
  const { dataVencimento, correcoes } = await lerFatura('f')
  expect(dataVencimento).toBe(vencimento)
  const mudancas = [{ campo: 'Vencimento', de: '05/12/2026', para: '30/12/2026' }]
  // When the date stays, correcoes must be absent: the invoice shows no correction that did not
  // happen.
  expect(correcoes).toEqual(vencimento === '2026-12-30' ? [expect.objectContaining({ mudancas })] : undefined)
})

test('até atestar, o cliente lê o prazo que combinou; depois, o dia', async () => {
  const combinado = { calendarioFaturamento: { condicao: { tipo: 'apos-atesto', dias: 30 } } }
  // Stored as well as passed to fechar, because fechar builds its contract from the constant and
  // not from the database.
  await mexer('contratos/k', combinado)
  await fechar(combinado)
  const id = await emitir()
  const paraOCliente = async () => vencimentoParaCliente(await lerFatura(id))
  expect(await paraOCliente()).toBe('30 dias após o atesto')
  const { fechadaEm } = await atesto({ ...LINK, acao: 'ler' })
  await atesto({ ...LINK, acao: 'atestar', fechadaEm })
  await gatilhos.esperar()
  // The attestation goes through the real function and is dated now, so the expected day is
  // counted from today and not from a fixed date.
  expect(await paraOCliente()).toBe(diaBr(somarDias(hoje(), 30)))
})

test('o atesto que leva o vencimento a 2027 muda o que a nota fiscal ainda por sair retém', async () => {
  // 4.65% of 95,000.00 is 4,417.50. Attested on 15 December, the invoice falls due on 14 January
  // 2027, and what it withholds drops to 950.00, or 1%.
  const pcc = itemSobre('pcc', 'PIS/COFINS/CSLL (4,65%)', 95_000_00, 4.65)
  await guardar('faturas/f', { ...EMITIDA, retencoes: retencoesDosItens(95_000_00, [pcc]) })
  await mexer('medicoes/m', { status: 'Faturada', faturaGeradaId: 'f' })
  await mexer('medicoes/m', { 'atesto.atestadoEm': '2026-12-15T15:00:00.000Z' })
  await gatilhos.esperar()
  expect(await lerFatura('f')).toMatchObject({
    dataVencimento: '2027-01-14',
    retencoes: { totalRetidoCentavos: 950_00 },
  })
})

test('a divergência do cliente segura a cobrança da fatura, até ele atestar', async () => {
  await guardar('faturas/f', EMITIDA)
  await mexer('medicoes/m', { status: 'Faturada', faturaGeradaId: 'f' })
  // Attests unless resposta says otherwise, since its acao comes last. No fechadaEm is sent: the
  // measurement was marked as invoiced by hand, without a closing that would have stamped one.
  const responder = async (resposta: object) => {
    await atesto({ ...LINK, acao: 'atestar', ...resposta })
    await gatilhos.esperar()
    return (await lerFatura('f')).contestacao
  }
  const dizer = (divergencia: string) => responder({ acao: 'divergir', divergencia })
  expect(await dizer('Faltou gente no dia 12.')).toMatchObject({ por: 'Prefeitura', motivo: 'Faltou gente no dia 12.' })
  const motivo = 'Faltou gente nos dias 12 e 13.'
  // The second divergence replaces the first because the open contest still carries the client's
  // previous words.
  expect(await dizer(motivo)).toMatchObject({ motivo })
  expect(await responder({})).toMatchObject({ motivo, resolvidaPor: 'Prefeitura', resolvidaEm: expect.any(String) })

  // O que a casa anotou, por outra razão, é a casa que resolve.
  const daCasa = { em: '2026-11-20', por: 'Fábio', motivo: 'O IRRF está errado', valorCentavos: null }
  await guardar('faturas/f', { ...EMITIDA, contestacao: daCasa })
  await mexer('medicoes/m', { atesto: { token, enviadoEm: agoraEmISO() } })
  // The reason on the invoice is not what the client had said before, so the trigger leaves it
  // alone; toEqual also proves that the attestation below adds no resolution to it.
  expect(await dizer(motivo)).toEqual(daCasa)
  expect(await responder({})).toEqual(daCasa)
})

test('a medição recusada antes de faturada dá uma fatura contestada, até alguém responder ao cliente', async () => {
  await fechar()
  await atesto({ ...LINK, acao: 'divergir', divergencia: 'Faltou gente no dia 12.' })
  // The client refused before there was an invoice, so the trigger only acts once issuing links
  // one to the measurement; hence the wait before reading it.
  const faturar = async () => {
    const id = await emitir()
    await gatilhos.esperar()
    return lerFatura(id)
  }
  const cancelar = (faturaId: string) => acaoDaFatura({ acao: 'cancelar', faturaId, motivo: 'O CNPJ estava errado' })

  const recusada = await faturar()
  expect(recusada.contestacao).toMatchObject({ por: 'Prefeitura', motivo: 'Faltou gente no dia 12.' })
  // In 2030 the invoice is long overdue, so only the contest can explain the label 'Em análise'.
  const paraOCliente = situacaoDaFaturaParaCliente(comSaldoParaCliente(recusada), '2030-01-01')
  expect(paraOCliente.rotulo).toBe('Em análise')
  const clientes = [{ id: 'c', nome: 'Prefeitura', cnpj: '', email: 'fiscal@prefeitura.example' }]
  const cartas = (faturas: Fatura[]) => planoDaRegua({ clientes, faturas, hoje: '2030-01-01' }).enviar.length
  // The same invoice without its contest gets one letter, which shows that the zero comes from the
  // contest and not from the date or the address.
  expect([cartas([recusada]), cartas([{ ...recusada, contestacao: undefined }])]).toEqual([0, 1])

  // Resolvida numa, está resolvida na que sai no lugar dela.
  await mexer(`faturas/${recusada.id}`, { 'contestacao.resolvidaEm': agoraEmISO() })
  // Cancelled only after it is resolved: the trigger looks among the cancelled invoices for the
  // same reason with a resolution later than the client's divergence.
  await cancelar(recusada.id)
  const refeita = await faturar()
  expect(refeita.contestacao).toBeUndefined()
  // A quem a resposta não serviu, basta repetir o que disse.
  await atesto({ ...LINK, acao: 'divergir', divergencia: 'Faltou gente no dia 12.' })
  // The words are the same but divergenciaEm is new, so the trigger contests again without asking
  // whether it was already answered.
  await gatilhos.esperar()
  expect(await lerFatura(refeita.id)).toMatchObject({ contestacao: { motivo: 'Faltou gente no dia 12.' } })

  // E a medição que se corrigiu é a resposta ao que ele disse.
  await cancelar(refeita.id)
  // Takes away the resolved contest, so that the lower amount is the only answer left: 95,000.00
  // is below the 100,000.00 refused.
  await mexer(`faturas/${recusada.id}`, { contestacao: null })
  await reabrirMedicao(await lerMedicao())
  const reaberta = await lerMedicao()
  await gravarMedicao({ ...reaberta, postos: [posto(95)] }, reaberta)
  await fechar()
  const { id, valorCentavos, contestacao } = await faturar()
  expect([valorCentavos, contestacao]).toEqual([95_000_00, undefined])

  // A que se corrigiu para mais não lhe responde.
  await cancelar(id)
  await mexer('medicoes/m', { 'atesto.recusadoCentavos': 90_000_00 })
  // 95,000.00 is not below the 90,000.00 now given as refused, and no cancelled invoice holds a
  // resolution, so the new one is born contested.
  expect((await faturar()).contestacao).toBeDefined()
})
