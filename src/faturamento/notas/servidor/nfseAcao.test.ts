/*
 * Exercises the whole life of a service note, from issue to replacement and cancellation, against
 * a test server and a test Sefin whose replies each case can swap. The setup loads a company
 * certificate once, and every test starts from the same documents, signed in as Financeiro.
 * Actions only start the work, so the helpers wait for the triggers before reading the notes back.
 * Many cases let the Sefin process a request and then spoil the reply, to check that no second
 * note comes out.
 */
import { documentoPorCaminho, gravarDocumento, lerDocumento } from '@nuvem/cliente/banco'
import { entrarComo, entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { afterAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { errosNoEsquema } from '@/esocial/montagem/esquemasDeTeste'
import { testeComEsquemas } from '@/esocial/montagem/paraTestes'
import { certificadoDeTeste, type RespostaDeTeste } from '@/esocial/servidor/governo/paraTestes'
import { ligarAmbiente } from '@/sessao/ambiente'
import { emitirNotaEEsperar } from '../../emitir/assistente/emitirNotaEEsperar'
import type { Fatura, NotaFiscalServico } from '../../tipos'
import { consultarMunicipioDaNota, emitirNotaDaFatura, nfseAcao, pedirCancelamentoDaNfse } from '../nfse'
import { CLIENTE, CONTRATO, EMPRESA, FATURA, FISCAIS, faturaDe, notaDeTeste } from '../paraTestes'
import { abrirSefinDeTeste, recusaDaSefin } from './paraTestes'
import { compactar, descompactar } from './sefin'
import { xmlDaDps } from './xmlDaNota'

const sefin = await abrirSefinDeTeste()
afterAll(sefin.fechar)
/**
 * The normal responder is kept under its own name because tests overwrite `sefin.responder` and
 * need a way back to it.
 */
const { variaveis, responder: deSempre } = sefin
const servidor = await abrirServidorDosTestes({ variaveis })
const { banco, uids } = servidor
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
const MOTIVO = 'Faturado em duplicidade — era “outubro”'
const mexer = (caminho: string, dados: object) => banco.atualizar(`${RAIZ}/${caminho}`, dados)
const guardar = (colecao: string, { id, ...dados }: { id: string }) => banco.gravar(`${RAIZ}/${colecao}/${id}`, dados)

await guardar('empresas', EMPRESA)
const doAdmin = await entrarComo(servidor, 'Admin')
// The certificate goes in through the real action, which is why an Admin session is opened just
// for this step.
await nfseAcao({ acao: 'enviarCertificado', empresaId: EMPRESA.id, ...certificadoDeTeste(EMPRESA.cnpj!) })
await doAdmin.fechar()
/**
 * The company is read back with the certificate in it, so each test can restore it without
 * uploading again.
 */
const comCertificado = (await banco.ler(`${RAIZ}/empresas/${EMPRESA.id}`))!

beforeEach(async () => {
  // Undoes what a test may have changed in the shared Sefin: its responder, its 5% rate and its
  // deadline switch.
  Object.assign(sefin, { responder: deSempre, issPct: 5, foraDoPrazo: false })
  sefin.notas.clear()
  sefin.eventos.clear()
  // Clearing the counters along with the notes makes numbering start at 1 again, which several
  // tests rely on.
  for (const colecao of ['notas_fiscais', 'notas_fiscais_contadores', 'faturamento_aprovacoes'])
    for (const { id } of await banco.buscar(`${RAIZ}/${colecao}`)) await banco.apagar(`${RAIZ}/${colecao}/${id}`)
  // Whole documents are written again, since tests alter the company, contract, invoice and
  // permissions in place.
  await Promise.all([
    guardar('empresas', comCertificado),
    guardar('clientes', CLIENTE),
    guardar('contratos', CONTRATO),
    guardar('faturas', FATURA),
    guardar('config', { id: 'servicos_fiscais', ...FISCAIS }),
    guardar('config', { id: 'faturamento' }),
    mexer(`usuarios/${uids.Financeiro}`, { permissoes: {} }),
  ])
  await entrarNoTeste(servidor, 'Financeiro')
})

async function asNotas() {
  // Notes move forward in triggers, so reading before they settle would show a half-way status.
  await servidor.gatilhos.esperar()
  return (await banco.buscar<NotaFiscalServico>(`${RAIZ}/notas_fiscais`)).sort((a, b) => a.numeroDps - b.numeroDps)
}
async function depoisDe(acao: Promise<unknown>) {
  await acao
  // The list is sorted by DPS number, so the last one is the most recently numbered note.
  return (await asNotas()).at(-1)!
}
function noDia(dia: string) {
  onTestFinished(() => void vi.useRealTimers())
  // Only `Date` is faked; timers keep running, so the waits of the server and the triggers still
  // end.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(`${dia}T12:00:00-03:00`) })
}
const emitir = () => depoisDe(emitirNotaDaFatura(FATURA.id))
const naRodadaSeguinte = () => {
  // The normal responder must be back before the routine runs, or the round would meet the same
  // spoiled replies.
  sefin.responder = deSempre
  return depoisDe(servidor.rotinas.rodar('consultarAsNotas', AMBIENTE_DE_TESTE))
}
const xmlNaSefin = () => [...sefin.notas.values()].at(-1)!.xml

test('dois cliques dão uma nota só, com a conta do governo e os arquivos', async () => {
  noDia('2026-11-20')
  sefin.issPct = 3
  // Both calls start before either finishes. The statuses are sorted because it does not matter
  // which click wins.
  const cliques = await Promise.allSettled([1, 2].map(() => emitirNotaDaFatura(FATURA.id)))
  expect(cliques.map(({ status }) => status).sort()).toEqual(['fulfilled', 'rejected'])
  const notas = await asNotas()
  expect(notas).toMatchObject([
    { situacao: 'autorizada', numeroNfse: '1', valores: { issPct: 3, issCentavos: 300_00, liquidoCentavos: 8_135_00 } },
  ])
  // The pattern also checks tag order and the signature method. At 3% the ISS on 10,000.00 is
  // 300.00, and a net of 8,135.00 means 1,865.00 withheld in all.
  expect(xmlNaSefin()).toMatch(
    /-03:00<\/dhEmi>.*<vPis>65.00<.*>3<\/tpRetPisCofins>.*<vRetCP>1100.00<\/vRetCP><vRetCSLL>465.00<.*<imovel>.*rsa-sha1/,
  )
  const arquivo = async (tipo: 'xml' | 'pdf') =>
    Buffer.from((await nfseAcao({ acao: 'arquivo', notaId: notas[0]!.id, tipo })).base64, 'base64').toString()
  // The stored XML must equal the Sefin's text exactly; for the PDF the five-character file
  // signature is enough.
  expect([await arquivo('xml'), (await arquivo('pdf')).slice(0, 5)]).toEqual([xmlNaSefin(), '%PDF-'])
})

// With the clock in January 2027 only the 100.00 of CSLL is still withheld. The PIS and COFINS
// that drop out add up to 365.00, the amount by which the invoice's withheld total must fall.
test('a nota de dezembro que só sai em janeiro destaca o que então se retém, e a fatura fica igual a ela', async () => {
  noDia('2027-01-05')
  expect(await emitir()).toMatchObject({ valores: { pisCentavos: 0, cofinsCentavos: 0, csllCentavos: 100_00 } })
  const fatura = (await banco.ler<Fatura>(`${RAIZ}/faturas/${FATURA.id}`))!
  expect(fatura.retencoes?.totalRetidoCentavos).toBe(FATURA.retencoes!.totalRetidoCentavos - 365_00)
})

test.each([
  ['', CLIENTE.id],
  [', também no que já passou a outro cliente', 'novo'],
])('a fatura do mês não diz o posto, e a nota acha a cidade no do contrato%s', async (_, clienteId) => {
  const endereco = CONTRATO.enderecos![0]
  const posto = { clienteId, contratoId: CONTRATO.id, municipio: 'Niterói', uf: 'RJ', endereco }
  // The contract loses its addresses, so the city can only come from the post linked to it.
  await mexer(`contratos/${CONTRATO.id}`, { enderecos: [], clienteId, valeDesde: '2026-12-01' })
  await banco.gravar(`${RAIZ}/postos/sede`, posto)
  const nota = await emitir()
  // Removed before the assertion because `beforeEach` does not clear posts, and a failure here
  // would leave it for the next test.
  await banco.apagar(`${RAIZ}/postos/sede`)
  expect(nota).toMatchObject({ situacao: 'autorizada', servico: { municipioPrestacaoNome: 'Niterói' } })
})

test.each<[string, RespostaDeTeste]>([
  ['a conexão cai', 'derrubar'],
  ['vem um 500', { status: 500, texto: '{"erros":[{"codigo":"E999"}]}' }],
  ['o 201 não se lê', { status: 201, texto: '{"chaveAcesso":"1","nfseXmlGZipB64":"eA=="}' }],
  ['o 400 não diz por quê', { status: 400, texto: '<html>' }],
])('autorizou, mas %s: a nota espera, e a rodada seguinte a acha sem emitir outra', async (_, resposta) => {
  // `processar()` makes the Sefin record the note first; the spoiled reply then takes the place of
  // the real one. The same happens to queries until the responder is restored.
  sefin.responder = (_, processar) => processar() && resposta
  expect(await emitir()).toMatchObject({ situacao: 'erro_transitorio', ultimaFalha: expect.stringMatching(/./) })
  // Number 1 and a single note in the Sefin show that the round found the first submission instead
  // of sending a new one.
  expect(await naRodadaSeguinte()).toMatchObject({ situacao: 'autorizada', numeroDps: 1, ultimaFalha: '' })
  expect(sefin.notas.size).toBe(1)
})

test('a recusa do reenvio não esconde o primeiro envio, que entrou atrasado', async () => {
  let oAtrasado = () => {}
  sefin.responder = (_, processar) => {
    // The first request is held without being processed, as if it were still on its way when the
    // connection fell.
    oAtrasado = processar
    return 'derrubar'
  }
  const { id: notaId } = await emitir()
  sefin.responder = ({ corpo }, processar) => {
    // A request without a body is a query. It finds nothing at first, because the held submission
    // only enters during the resend below, just before that resend is refused.
    if (!corpo) return processar()
    oAtrasado()
    return recusaDaSefin('E0008')
  }
  expect((await depoisDe(nfseAcao({ acao: 'consultar', notaId }))).situacao).toBe('autorizada')
  await expect(emitirNotaDaFatura(FATURA.id)).rejects.toThrow('já tem nota')
})

test('um 201 que traz outra nota não autoriza esta, nem derruba a que ela substitui', async () => {
  const { id: notaId } = await emitir()
  // The reply carries the first note's XML. It lacks the key of the replaced note, so it does not
  // match the replacement, which must wait while the first stays authorised.
  sefin.responder = () => ({ status: 201, texto: JSON.stringify({ nfseXmlGZipB64: compactar(xmlNaSefin()) }) })
  await nfseAcao({ acao: 'substituir', notaId, motivo: MOTIVO })
  expect(await asNotas()).toMatchObject([{ situacao: 'autorizada' }, { situacao: 'erro_transitorio' }])
})

test('a fatura com nota emitida fora só ganha outra de quem sabe disso', async () => {
  await mexer(`faturas/${FATURA.id}`, { numeroNotaFiscal: '77' })
  await expect(emitirNotaDaFatura(FATURA.id)).rejects.toThrow('nota nº 77')
  // The second argument is the caller's confirmation that a note issued elsewhere is already
  // known.
  expect((await depoisDe(emitirNotaDaFatura(FATURA.id, true))).situacao).toBe('autorizada')
})

test('o número que outro sistema usou, ainda que com o mesmo tomador e valor, é pulado', async () => {
  // Another month gives the first note the same customer and value but a different competence, the
  // one difference that tells it apart later.
  await mexer(`faturas/${FATURA.id}`, { competencia: '2026-09' })
  const { id } = await emitir()
  // Erasing the note and the counter leaves number 1 known only to the Sefin. The next issue tries
  // 1, finds it belongs to another note and moves on to 2.
  for (const caminho of [`notas_fiscais/${id}`, 'notas_fiscais_contadores/11222333000181_homologacao_1'])
    await banco.apagar(`${RAIZ}/${caminho}`)
  await guardar('faturas', FATURA)
  expect(await emitir()).toMatchObject({ situacao: 'autorizada', numeroDps: 2, numeroNfse: '2' })
})

test('tira a inscrição, põe a alíquota e baixa a base do PIS quando a recusa pede, uma vez só', async () => {
  // The same refusal every time: the first adds the rate, the second finds the code already
  // attended and becomes the rejection reason.
  sefin.responder = () => recusaDaSefin('E0619', 'Falta a alíquota.')
  expect((await emitir()).motivoRejeicao).toEqual({ codigo: 'E0619', texto: 'Falta a alíquota.' })
  sefin.responder = ({ corpo }, processar) => {
    const dps = descompactar(JSON.parse(corpo).dpsXmlGZipB64)
    // The conditions are checked in turn, so authorisation comes only when all three adjustments
    // are together in one DPS. The base of 9999.99 is one centavo below the 10,000.00 service.
    if (dps.includes('<IM>')) return recusaDaSefin('E0120')
    if (!dps.includes('<vBCPisCofins>9999.99<')) return recusaDaSefin('E0680')
    return dps.includes('<pAliq>5.00<') ? processar() : recusaDaSefin('E0619')
  }
  // Number 2, because the rejected note before it used number 1.
  expect(await emitir()).toMatchObject({ situacao: 'autorizada', numeroDps: 2 })
})

test('a substituta leva o valor novo e derruba a antiga, mas não muda a competência', async () => {
  const { id: notaId, chaveAcesso } = await emitir()
  const substituir = () => nfseAcao({ acao: 'substituir', notaId, motivo: MOTIVO })
  // The invoice is moved to another month first, to show the replacement being refused; it is then
  // restored with a new value and accepted.
  await mexer(`faturas/${FATURA.id}`, { competencia: '2026-09' })
  await expect(substituir()).rejects.toThrow('não pode mudar a competência')
  await guardar('faturas', faturaDe(9_000_00))
  await substituir()
  expect(await asNotas()).toMatchObject([
    { situacao: 'substituida' },
    { situacao: 'autorizada', substitui: notaId, valores: { servicoCentavos: 9_000_00 } },
  ])
  // The replacement names the old note by its access key, which is also what `nfseEhDaNota`
  // compares.
  expect(xmlNaSefin()).toContain(`<chSubstda>${chaveAcesso}</chSubstda><cMotivo>99<`)
})

test('o cancelamento acima da alçada espera a aprovação, e a resposta perdida não o desfaz', async () => {
  const { id } = await emitir()
  // The limit is 100.00 and the note is worth 10,000.00, so cancelling needs an approval.
  await mexer('config/faturamento', { alcada: { 'cancelar-nfse': 100_00 } })
  const pedido = { id: `cancelar-nfse__${id}`, status: 'aprovado', valorCentavos: 10_000_00 }
  // Two approvals that must not count: one still pending, and one granted for a value of a single
  // centavo.
  for (const outro of [{ status: 'pendente' }, { valorCentavos: 1 }]) {
    await guardar('faturamento_aprovacoes', { ...pedido, ...outro })
    await expect(pedirCancelamentoDaNfse(id, MOTIVO)).rejects.toThrow('alçada')
  }
  await guardar('faturamento_aprovacoes', pedido)
  // The reason has 14 characters, one short of the minimum.
  await expect(pedirCancelamentoDaNfse(id, 'Catorze letras')).rejects.toThrow('15 letras')
  // The Sefin records the cancellation but the reply is lost, so the note stays as requested until
  // the next round learns the outcome.
  sefin.responder = (_, processar) => processar() && 'derrubar'
  expect((await depoisDe(pedirCancelamentoDaNfse(id, MOTIVO))).situacao).toBe('cancelamento_solicitado')
  expect((await naRodadaSeguinte()).situacao).toBe('cancelada')
})

// Each row pairs an event type with the status it must lead to: the first cancels the note, the
// second denies the cancellation on the city's behalf.
test.each([
  ['105104', { situacao: 'cancelada' }],
  ['105105', { situacao: 'cancelamento_indeferido', negadoPor: 'prefeitura' }],
])('fora do prazo vai à análise fiscal e espera o evento %s', async (tipo, desfecho) => {
  const { id, chaveAcesso } = await emitir()
  sefin.foraDoPrazo = true
  await depoisDe(pedirCancelamentoDaNfse(id, MOTIVO))
  expect((await naRodadaSeguinte()).situacao).toBe('em_analise_fiscal')
  // The event is placed straight in the test Sefin, standing for the tax office's decision
  // arriving between two rounds.
  sefin.eventos.add(`${chaveAcesso}/${tipo}/1`)
  expect(await naRodadaSeguinte()).toMatchObject(desfecho)
})

test('a simulada nunca é de produção nem fala com a Sefin', async () => {
  // The company asks for production on purpose; the simulated provider must still produce a
  // `homologacao` note and leave the Sefin empty.
  await mexer(`empresas/${EMPRESA.id}`, { 'fiscal.provedor': 'simulado', 'fiscal.ambiente': 'producao' })
  const nota = await emitir()
  expect([nota, sefin.notas.size]).toMatchObject([
    { situacao: 'autorizada', simulada: true, ambiente: 'homologacao' },
    0,
  ])
  expect((await nfseAcao({ acao: 'arquivo', notaId: nota.id, tipo: 'pdf' })).nome).toBe('NFS-e 1 TESTE.pdf')
})

test.each([
  ['a confirmar', { 'fiscal.ambiente': 'producao' }],
  ['não configurado', { 'fiscal.provedor': 'focus' }],
  ['não tem certificado', { certificadoFiscal: null }],
  ['entre 1 e 49999', { 'fiscal.serieDps': '70000' }],
])('recusa sem gastar número: %s', async (frase, mudanca) => {
  await mexer(`empresas/${EMPRESA.id}`, mudanca)
  await expect(emitirNotaDaFatura(FATURA.id)).rejects.toThrow(frase)
  // No counter exists, which shows that these checks run before a DPS number is taken.
  expect(await banco.contar(`${RAIZ}/notas_fiscais_contadores`)).toBe(0)
})

test('ninguém grava a nota nem lê o XML por fora, e quem não alcança a empresa não age nela', async () => {
  const { id: notaId } = await emitir()
  const admin = await entrarNoTeste(servidor, 'Admin')
  // Uses the client's own database access, not the server's, so the access rules are what is being
  // tested, and even an Admin is refused.
  const documento = (colecao: string) => documentoPorCaminho(admin.banco, RAIZ, colecao, notaId)
  const semDireito = (acao: Promise<unknown>) => expect(acao).rejects.toMatchObject({ code: 'permission-denied' })
  await semDireito(gravarDocumento(documento('notas_fiscais'), { situacao: 'cancelada' }))
  await semDireito(lerDocumento(documento('notas_fiscais_xml')))
  // Limits Financeiro to another company, so the role alone is no longer enough; `beforeEach`
  // gives the permissions back.
  await mexer(`usuarios/${uids.Financeiro}`, { permissoes: { empresasPermitidas: ['outra'] } })
  for (const papel of ['RH', 'Financeiro'] as const) {
    await entrarNoTeste(servidor, papel)
    await semDireito(nfseAcao({ acao: 'arquivo', notaId, tipo: 'xml' }))
    await semDireito(pedirCancelamentoDaNfse(notaId, MOTIVO))
    await semDireito(emitirNotaDaFatura(FATURA.id))
  }
})

// The rate is compared without issuing anything: 5% agrees, 3% brings a warning, and a dropped
// connection resolves with `ok: false` instead of throwing.
test('a consulta ao município acusa a alíquota diferente, e a falta de resposta', async () => {
  expect(await consultarMunicipioDaNota(FATURA.id)).toMatchObject({ ok: true, avisos: [] })
  sefin.issPct = 3
  expect((await consultarMunicipioDaNota(FATURA.id)).avisos).toEqual([expect.stringContaining('aplica 3%')])
  sefin.responder = () => 'derrubar'
  expect((await consultarMunicipioDaNota(FATURA.id)).ok).toBe(false)
})

testeComEsquemas('a DPS de cada regime passa no esquema e leva só o que o regime pode', () => {
  const doSimples = { ...EMPRESA, regimeTributario: 'simples' } as const
  // The patterns also check absence: the first closes `tribMun` right after the withholding, with
  // no rate, and the last goes from `tribMun` straight to `totTrib`, with no federal group.
  const casos = [
    [{ ...EMPRESA, regimeTributario: 'real' }, /<\/tpRetISSQN><\/tribMun>.*<pAliqCofins>7.60</],
    [doSimples, /<regApTribSN>1<.*<pAliq>5.00<.*<CST>00</],
    [{ ...doSimples, fiscal: { ...EMPRESA.fiscal, regime: 'mei' } }, /<\/tribMun><totTrib><indTotTrib>/],
  ] as const
  for (const [empresa, esperado] of casos) {
    const dps = xmlDaDps(notaDeTeste({}, empresa), new Date())
    // The XML sits in the compared array so that a failure prints it next to the schema errors.
    expect([errosNoEsquema(dps, 'nfse/DPS_v1.01.xsd'), dps]).toEqual([[], expect.stringMatching(esperado)])
  }
})

test('a emissão do mês espera a prefeitura: a recusa não passa por nota enviada', async () => {
  ligarAmbiente(AMBIENTE_DE_TESTE)
  const { enderecoFiscal, ...semEndereco } = CLIENTE
  // Without a fiscal address the customer leads to a rejection, whose text must reach the caller
  // as the result.
  await guardar('clientes', semEndereco)
  expect(await emitirNotaEEsperar(FATURA.id)).toEqual({ ok: false, texto: (await asNotas())[0]!.motivoRejeicao!.texto })
  await guardar('clientes', CLIENTE)
  await guardar('faturas', { ...FATURA, id: 'outra' })
  expect(await emitirNotaEEsperar('outra')).toMatchObject({ ok: true })
  // Only the second invoice produced a note; the rejected one left nothing in the Sefin.
  expect(sefin.notas.size).toBe(1)
})
