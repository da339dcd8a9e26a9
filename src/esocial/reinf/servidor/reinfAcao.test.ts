/*
 * Runs the Reinf actions end to end, through real function calls on a test server, against a local
 * HTTP server that stands for the tax authority. Companies set to `falso` are answered without
 * HTTP; those in `restrita` or `producao` send batches to that server, which replies through
 * processarLoteDaReinf unless `mexer` changes the reply. The database, the client and the contract
 * are shared by the tests, so empresaEm gives each scenario its own companies, and a test that
 * changes shared records puts them back.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { abrirPagina } from '@nuvem/cliente/paraTestes'
import { SEMPRE } from '@nuvem/comum/anteriores'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { afterAll, beforeEach, expect, test } from 'vitest'
import { agoraEmISO } from '@/data/calendario/fuso'
import type { Ator } from '@/sessao/permissoes/ator'
import { errosNoEsquema } from '../../montagem/esquemasDeTeste'
import { testeComEsquemas } from '../../montagem/paraTestes'
import {
  abrirGovernoDeTeste,
  assinaturaConfere,
  certificadoDeTeste,
  type RespostaDeTeste,
} from '../../servidor/governo/paraTestes'
import { conferirMesDaReinf } from '../conferencia'
import { declaraAReceita, ligaOEnvioAReceita } from '../direitos'
import { guiaDoMes } from '../esperadoDaDctfweb'
import { CATALOGO, CLIENTE, CONTRATO, EMPRESA, fatura, retido } from '../paraTestes'
import type { EventoReinf } from '../tipos'
import { processarLoteDaReinf } from './receitaDoEnsaio'
import type { PedidoAReinf } from './reinfAcao.funcao'

const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
const governo = await abrirGovernoDeTeste()
const servidor = await abrirServidorDosTestes({ variaveis: { ...governo.variaveis, REINF_ENDERECO: governo.endereco } })
const [admin, rh, operacional] = await Promise.all(
  (['Admin', 'RH', 'Operacional'] as const).map(papel => abrirPagina(servidor, papel)),
)
afterAll(() => Promise.all([admin, rh, operacional, governo].map(aberto => aberto!.fechar())))

const banco = servidor.banco.semGatilhos()
/**
 * The id goes into the path and stays out of the stored data.
 */
const gravar = (colecao: string, { id, ...dados }: { id: string; cnpj?: string }) =>
  banco.gravar(`${RAIZ}/${colecao}/${id}`, dados)
await Promise.all([gravar('clientes', CLIENTE), gravar('contratos', CONTRATO)])
await banco.gravar(`${RAIZ}/config/servicos_fiscais`, CATALOGO)
const A1 = certificadoDeTeste(EMPRESA.cnpj)

/**
 * Query answers by protocol, stored when a batch is received and served when that protocol is
 * queried.
 */
const consultas = new Map<string, string>()
const lotes = () => governo.pedidos.filter(({ url }) => url === '/recepcao/lotes').map(({ corpo }) => corpo)
/**
 * The lookahead forbids a second opening tag inside a match, so an outer batch envelope is skipped
 * and just the event documents within it are returned.
 */
const documentosDe = (xml: string) => xml.match(/<Reinf (?:(?!<Reinf ).)*?<\/Reinf>/g) ?? []
/**
 * Receives the normal reply and whether it answers a send. Returning undefined lets the normal
 * reply through.
 */
let mexer: (texto: string, ehEnvio: boolean) => RespostaDeTeste | undefined

beforeEach(() => {
  // Emptied in place, since `governo` keeps using this same array.
  governo.pedidos.length = 0
  mexer = () => undefined
  governo.responder = ({ url, corpo }) => {
    const texto = consultas.get(url.replace('/consulta/lotes/', ''))
    if (texto) return mexer(texto, false) ?? { texto }
    // No accepted events are passed, so a closing sent over HTTP gets totals without any service
    // taker.
    const { protocolo, recepcao, consulta } = processarLoteDaReinf(corpo, [], agoraEmISO())
    consultas.set(protocolo, consulta)
    return mexer(recepcao, true) ?? { status: 201, texto: recepcao }
  }
})

let empresas = 0
async function empresaEm(ambiente: string, cnpj = EMPRESA.cnpj) {
  const empresaId = `e${++empresas}`
  // `resto` is spread last, so a test can replace the default month. The page defaults to the RH
  // one.
  const pedir = (acao: string, resto: object = {}, { nuvem } = rh!) =>
    noServidor<typeof import('./reinfAcao.funcao')>('reinfAcao', { nuvem })({
      acao,
      empresaId,
      perApur: '2024-03',
      ...resto,
    } as PedidoAReinf)
  const faturar = (resto = {}) => gravar('faturas', fatura({ id: empresaId, empresaId, ...resto }))
  const eventos = async (tipo = 'R-2020') => {
    const todos = await banco.buscar<EventoReinf>(`${RAIZ}/reinf_eventos`, {
      filtros: [['empresaId', '==', empresaId]],
    })
    // Expectations read the list by position, oldest first, so the order must not depend on the
    // query.
    return todos.filter(um => um.tipo === tipo).sort((a, b) => a.id.localeCompare(b.id))
  }
  const situacoes = async () => (await eventos()).map(({ situacao }) => situacao)
  async function declarar() {
    // One at a time: sending needs what preparing queued, and the query needs what sending
    // delivered.
    for (const acao of ['preparar', 'enviar']) await pedir(acao)
    return pedir('consultar')
  }
  await Promise.all([gravar('empresas', { ...EMPRESA, cnpj, id: empresaId }), faturar()])
  const esocialAcao = noServidor<typeof import('../../servidor/esocialAcao.funcao')>('esocialAcao', admin)
  // The certificate goes in before the environment is configured; `falso` works without one.
  if (ambiente !== 'falso') await esocialAcao({ acao: 'enviarCertificado', empresaId, ...A1 })
  expect(await pedir('configurar', { ambiente }, admin)).toEqual({ ok: true })
  return { empresaId, pedir, faturar, eventos, situacoes, declarar }
}

test('só vai o que mudou; o mês só fecha em dia com as notas, e fechado não se retifica', async () => {
  const { pedir, faturar, eventos, situacoes, declarar } = await empresaEm('falso')
  const fechar = () => pedir('fechar', { confirmado: true })
  expect((await pedir('preparar')).entrou).toMatchObject([{ tipo: 'R-1000' }, { tipo: 'R-2020', tomador: 'Porto' }])
  // Nothing changed since the previous preparation, so nothing enters.
  expect((await pedir('preparar')).entrou).toEqual([])
  // Changing an invoice whose event is still queued replaces that event. The query after it has
  // nothing sent to ask about and must leave both as they are.
  await faturar({ retencoes: retido(10_000) })
  await pedir('preparar')
  await pedir('consultar')
  expect(await situacoes()).toEqual(['substituido', 'na_fila'])
  expect((await fechar()).ok).toBe(false)

  // The two are the R-1000 and the current R-2020; the replaced one stays behind.
  expect(await pedir('enviar')).toEqual({ ok: true, enviados: 2 })
  // Changed while the event awaits its answer: preparing must refuse, because it is not yet known
  // whether there is a receipt to rectify.
  await faturar({ retencoes: retido(9_000) })
  expect((await pedir('preparar')).motivo).toContain('a caminho')
  expect(await pedir('consultar')).toEqual({ ok: true, aceitos: 1, recusados: 0 })
  // The accepted event says 10,000 centavos and the invoice now says 9,000, so closing asks for a
  // new preparation.
  expect((await fechar()).problemas?.[0]?.comoResolver).toContain('Preparar o mês')
  await declarar()
  expect(await situacoes()).toEqual(['substituido', 'substituido', 'aceito'])

  // Fails for lack of `confirmado`. On the next line the confirmed closing passes once and its
  // repetition is refused.
  expect((await pedir('fechar')).ok).toBe(false)
  expect([(await fechar()).ok, (await fechar()).ok]).toEqual([true, false])
  await pedir('consultar')
  // The total is 9,000, not 19,000: the replaced event no longer counts.
  expect(await eventos('R-2099')).toMatchObject([{ totalizador: { prestados: [{ retPrincCentavos: 9_000 }] } }])
  await faturar()
  expect((await pedir('preparar')).motivo).toContain('R-2098')
  // Proves that nothing in the `falso` environment reached the HTTP server.
  expect(governo.pedidos).toEqual([])
})

test('o cadastro e o fechamento são um só para os estabelecimentos do mesmo CNPJ', async () => {
  // Both numbers start with 12.345.678, which makes them establishments of one taxpayer.
  const matriz = await empresaEm('falso', '12.345.678/0001-95')
  const filial = await empresaEm('falso', '12.345.678/0002-76')
  const fechar = ({ pedir }: typeof matriz) => pedir('fechar', { confirmado: true })
  await matriz.declarar()
  // The branch has an invoice not yet declared, so the head office cannot close for both.
  expect((await fechar(matriz)).problemas?.[0]?.texto).toContain('do mesmo CNPJ')
  await filial.declarar()
  // The head office's registration already covers the branch, which sends its R-2020 and no
  // R-1000.
  expect([await filial.eventos('R-1000'), await filial.situacoes()]).toEqual([[], ['aceito']])
  expect((await fechar(matriz)).ok).toBe(true)
  await matriz.pedir('consultar')
  expect(await matriz.eventos('R-2099')).toMatchObject([
    { situacao: 'aceito', deOutras: [{ retencaoCentavos: 11_000 }] },
  ])
  // The closing done by one establishment also blocks the other, both for closing again and for
  // preparing changes.
  expect((await fechar(filial)).motivo).toContain(`já foi pedido por ${EMPRESA.nome}`)
  await filial.faturar({ retencoes: retido(9_000) })
  expect((await filial.pedir('preparar')).motivo).toContain('R-2098')
})

test('a guia é uma só: a matriz e a filial esperam o mesmo valor, tenha fechado quem for e com a Reinf noutro ambiente', async () => {
  const matriz = await empresaEm('falso', '45.723.174/0001-10')
  const filial = await empresaEm('falso', '45.723.174/0002-00')
  await matriz.faturar({ retencoes: retido(110_000, 1_000_000, 1_000_000), valorCentavos: 1_000_000 })
  await filial.faturar({ retencoes: retido(55_000, 500_000, 500_000), valorCentavos: 500_000 })
  // The eSocial setting and the totals are stored under the head office alone, and the branch must
  // still reach the same guide.
  await banco.gravar(`${RAIZ}/esocial_config/${matriz.empresaId}`, { ambiente: 'restrita' })
  const total = { empresaId: matriz.empresaId, competencia: '2024-03' }
  // Just the second row may count. The first is newer but from an environment other than the
  // configured `restrita`; the third is from `restrita` but older.
  for (const [ambiente, totalCr, recebidoEm] of [
    ['producao', 7, '2024-04-12'],
    ['restrita', 1_000_000, '2024-04-10'],
    ['restrita', 8, '2024-04-09'],
  ] as const)
    await gravar('esocial_totalizadores', {
      ...{ id: `${matriz.empresaId}${totalCr}`, codigo: 'S-5011' },
      ...{ ...total, ambiente, recebidoEm, valores: { totalCr } },
    })
  const guia = async ({ empresaId, eventos }: typeof matriz) => {
    const previa = noServidor<typeof import('./previaDaReinf.funcao')>('previaDaReinf', rh)
    const { doCnpj, eventos: calculado } = await previa({ empresaId, perApur: '2024-03' })
    const daReinf = [...(await eventos()), ...(await eventos('R-2099'))]
    return guiaDoMes(conferirMesDaReinf({ eventos: daReinf, perApur: '2024-03', calculado, ...doCnpj }), doCnpj)
  }
  // The credit is 110,000 + 55,000 = 165,000, and 1,000,000 - 165,000 leaves 835,000.
  const esperada = { creditoCentavos: 165_000, esperadoCentavos: 835_000 }
  // Before anything is declared the credit comes from the invoices, so the amount is already right
  // but not confirmed.
  for (const uma of [matriz, filial]) expect(await guia(uma)).toMatchObject({ ...esperada, creditoConfirmado: false })
  for (const uma of [matriz, filial]) await uma.declarar()
  expect((await matriz.pedir('fechar', { confirmado: true })).ok).toBe(true)
  await matriz.pedir('consultar')
  for (const uma of [matriz, filial]) expect(await guia(uma)).toMatchObject({ ...esperada, creditoConfirmado: true })
})

test('a mudança com data inclui outro cadastro a partir dela; a correção altera o que vale no mês', async () => {
  const { empresaId, pedir, eventos, declarar } = await empresaEm('falso')
  const mudar = (optanteCprb: boolean, valeDesde: string) =>
    banco.atualizar(`${RAIZ}/empresas/${empresaId}`, { 'reinf.optanteCprb': optanteCprb, valeDesde })
  const cadastros = async () => (await eventos('R-1000')).map(um => `${um.iniValid} ${um.situacao} ${!!um.retifica}`)
  await declarar()
  await mudar(true, '2024-03-01')
  // The change starts in March, so preparing February must not bring it in.
  await pedir('preparar', { perApur: '2024-02' })
  expect(await cadastros()).toEqual(['2024-01 aceito false'])
  await declarar()
  const asDuas = ['2024-01 aceito false', '2024-03 aceito false']
  expect(await cadastros()).toEqual(asDuas)
  // A later start month must not disturb registrations already accepted.
  await banco.atualizar(`${RAIZ}/empresas/${empresaId}`, { 'reinf.inicio': '2024-02' })
  await pedir('preparar')
  await pedir('preparar', { perApur: '2024-02' })
  expect(await cadastros()).toEqual(asDuas)
  // Without a date of its own, the change corrects the registration in force in March: it enters
  // as a rectification of 2024-03, not as a third period.
  await mudar(false, SEMPRE)
  await pedir('preparar')
  expect(await cadastros()).toEqual([...asDuas, '2024-03 na_fila true'])
})

test('a nota aceita fica com o tomador e o serviço com que foi, mude o cliente ou o contrato', async () => {
  const { pedir, declarar } = await empresaEm('falso')
  await declarar()
  await gravar('clientes', { ...CLIENTE, cnpj: '11.222.333/0001-81' })
  await banco.atualizar(`${RAIZ}/contratos/${CONTRATO.id}`, { 'retencoes.familia': 'monitoramento' })
  const { entrou } = await pedir('preparar')
  // Restored before the assertion, so that a failure here does not leave altered records for the
  // tests that follow.
  await Promise.all([gravar('clientes', CLIENTE), gravar('contratos', CONTRATO)])
  expect(entrou).toEqual([])
})

test('a nota que saiu no lugar da declarada, com o CNPJ corrigido, vai em nome do novo', async () => {
  const { faturar, pedir, declarar } = await empresaEm('falso')
  await declarar()
  await gravar('clientes', { ...CLIENTE, cnpj: '11.222.333/0001-81' })
  // The new number makes this another invoice, so it does not keep the old taker. The old one
  // appears in `aExcluir` because its accepted event still stands in the month.
  await faturar({ numeroNotaFiscal: '8' })
  const resposta = await pedir('preparar')
  await gravar('clientes', CLIENTE)
  expect(resposta).toMatchObject({ entrou: [{ tipo: 'R-2020' }], aExcluir: ['Porto'] })
})

test('a nota cancelada antes do envio não vai', async () => {
  const { pedir, faturar, situacoes, declarar } = await empresaEm('falso')
  await pedir('preparar')
  await faturar({ status: 'Cancelada' })
  await declarar()
  // The queued event was withdrawn and no other took its place.
  expect(await situacoes()).toEqual(['substituido'])
})

test('a fatura antiga entra pelo mês da nota emitida pelo sistema', async () => {
  const { empresaId, faturar, eventos, pedir } = await empresaEm('falso')
  await faturar({ dataEmissao: '2023-10-01', numeroNotaFiscal: '', dataNotaFiscal: '' })
  // 02:00 UTC on April 1 is still 23:00 on March 31 in Brasília, so the invoice belongs to March
  // despite its own date of October 2023.
  const nota = { faturaId: empresaId, situacao: 'autorizada', numeroNfse: '5', dhEmi: '2024-04-01T02:00:00Z' }
  await gravar('notas_fiscais', { id: 'n', ...nota })
  await pedir('preparar')
  expect(await eventos()).toHaveLength(1)
})

testeComEsquemas('tudo o que vai, e o que o ensaio responde, cabe nos esquemas oficiais', async () => {
  const { empresaId, pedir, faturar, eventos, declarar } = await empresaEm('restrita')
  const comecar = (mes: string) => banco.atualizar(`${RAIZ}/empresas/${empresaId}`, { 'reinf.inicio': mes })
  await comecar('2024-02')
  await declarar()
  const [original] = await eventos()
  // Five centavos also exercise the writing of amounts below one real.
  await faturar({ retencoes: retido(5) })
  // Moving the start back after acceptance forces an alteration with a new validity, checked below
  // in the third document.
  await comecar('2024-01')
  await pedir('preparar', { perApur: '2024-01' })
  await declarar()
  await pedir('fechar', { confirmado: true })
  const ESQUEMAS = [
    'R-1000-evtInfoContribuinte',
    'R-2020-evtPrestadorServicos',
    'R-2099-evtFechamento',
    'R-9001-evtTotal',
    'R-9011-evtTotalContrib',
  ]
  // slice(7) drops a prefix such as R-9001-. The slashes around the name keep evtTotal from
  // matching evtTotalContrib.
  const errosDe = (xml: string) =>
    errosNoEsquema(xml, `reinf/${ESQUEMAS.find(nome => xml.includes(`/${nome.slice(7)}/`))}-v2_01_02_B.xsd`)
  const enviados = lotes().flatMap(documentosDe)
  // In order: registration, R-2020, altered registration, rectified R-2020 and closing. The
  // indexes 2 and 3 below depend on it.
  expect(enviados.map(assinaturaConfere)).toEqual([true, true, true, true, true])
  expect(enviados.flatMap(errosDe)).toEqual([])
  expect(enviados[2]).toMatch(/<alteracao><idePeriodo><iniValid>2024-02<.*<novaValidade><iniValid>2024-01</)
  expect(enviados[3]).toContain(`<indRetif>2</indRetif><nrRecibo>${original!.recibo}<`)
  expect(lotes().flatMap(xml => errosNoEsquema(xml, 'reinf/envioLoteEventosAssincrono-v1_00_00.xsd'))).toEqual([])
  const respostas = [...consultas.values()]
  expect(respostas.flatMap(xml => errosNoEsquema(xml, 'reinf/retornoLoteEventosAssincrono-v1_00_00.xsd'))).toEqual([])
  const totais = respostas.flatMap(documentosDe).flatMap(errosDe)
  // The simulated returns carry no signature, so the schema errors about it are set aside.
  expect(totais.filter(erro => !erro.includes('Signature'))).toEqual([])
})

const RECUSA = '<cdRetorno>1</cdRetorno><regOcorrs><codResp>MS1</codResp><dscResp>Não.</dscResp></regOcorrs>'
/**
 * With a string pattern, replace changes just the first occurrence.
 */
const trocando = (de: string, por: string) => (texto: string) => ({ texto: texto.replace(de, por) })

// The flag says whether the reply altered is the one to the send (true) or to the query (false). A
// dropped connection leaves it unknown whether the batch arrived, hence `emDuvida`; a refused
// certificate leaves no such doubt.
test.each<[string, boolean, (texto: string) => RespostaDeTeste, Partial<EventoReinf>]>([
  ['a conexão cai', true, () => 'derrubar', { situacao: 'na_fila', emDuvida: true, tentativas: 1 }],
  ['o certificado é recusado', true, () => ({ status: 495, texto: '' }), { situacao: 'atencao', emDuvida: false }],
  ['o lote é recusado', true, texto => ({ status: 422, texto }), { situacao: 'recusado' }],
  ['a resposta é ilegível', false, () => ({ texto: '<html>ok' }), { situacao: 'enviado', tentativas: 1 }],
  ['o lote é desconhecido', false, trocando('Resposta>2', 'Resposta>9'), { situacao: 'atencao', emDuvida: true }],
  ['o evento ainda espera', false, trocando('Retorno>0', 'Retorno>2'), { situacao: 'enviado' }],
  [
    'o evento é recusado',
    false,
    trocando('<cdRetorno>0</cdRetorno>', RECUSA),
    { situacao: 'recusado', ocorrencias: [{ codigo: 'MS1', descricao: 'Não.' }] },
  ],
])('quando %s', async (_, noEnvio, resposta, esperado) => {
  const { pedir, eventos } = await empresaEm('restrita')
  await pedir('preparar')
  // The first batch carries the registration and must pass, so interference starts with the
  // second, which has the R-2020.
  mexer = (texto, ehEnvio) => (ehEnvio === noEnvio && lotes().length > 1 ? resposta(texto) : undefined)
  await pedir('enviar')
  await pedir('consultar')
  expect(await eventos()).toMatchObject([esperado])
})

test('morto no meio do envio, o servidor manda sozinho os mesmos bytes e fica com o recibo do primeiro', async () => {
  const { pedir, eventos } = await empresaEm('restrita')
  // Makes the event due now instead of waiting, runs the queue routine and waits for the triggers
  // it sets off.
  async function passarUmMinuto(mudanca = {}) {
    const [evento] = await eventos()
    await banco.atualizar(`${RAIZ}/reinf_eventos/${evento!.id}`, { ...mudanca, proximaVezEm: agoraEmISO() })
    await servidor.rotinas.rodar('chamarAFilaDoEsocial')
    await servidor.gatilhos.esperar()
  }
  for (const acao of ['preparar', 'enviar']) await pedir(acao)
  // Recreates the state left by a crash: marked as sending, with no protocol stored.
  await passarUmMinuto({ situacao: 'enviando', protocolo: null })
  // After the registration batch there are exactly two sends, with identical content.
  expect(lotes().slice(1)).toEqual([lotes()[1], lotes()[1]])
  // Marks the event as a duplicate with an error code but keeps the receipt, which must still end
  // as accepted.
  mexer = texto => ({ texto: texto.replace('<evento ', '<evento evtDupl="true" ').replace('Retorno>0', 'Retorno>1') })
  await passarUmMinuto()
  expect(await eventos()).toMatchObject([{ situacao: 'aceito', emDuvida: false, recibo: expect.any(String) }])
})

test('a produção é só do Admin da própria empresa, e o que foi aceito em teste não vale nela', async () => {
  const { pedir, declarar, eventos } = await empresaEm('restrita')
  await declarar()
  await expect(pedir('preparar', {}, operacional)).rejects.toMatchObject({ code: 'permission-denied' })
  await expect(pedir('configurar', { ambiente: 'producao' })).rejects.toThrow('Só um Admin')
  await pedir('configurar', { ambiente: 'producao' }, admin)
  // Leaving production takes an Admin just as entering it does.
  await expect(pedir('configurar', { ambiente: 'falso' })).rejects.toThrow('Só um Admin')
  // Each send now fails, which leaves the production events stopped and ready for a manual resend.
  mexer = () => ({ status: 496, texto: '' })
  await declarar()
  mexer = () => undefined
  // Production got its own R-1000, since the one accepted in `restrita` does not count there.
  const [emTeste, parado] = await eventos('R-1000')
  expect((await pedir('reenviar', { idEvento: emTeste!.id })).ok).toBe(false)
  expect(await pedir('reenviar', { idEvento: parado!.id })).toEqual({ ok: true, enviados: 2 })
  // It goes as an original, not as a rectification of the event accepted in testing, and with the
  // production environment code.
  expect(lotes().at(-1)).toMatch(/<indRetif>1<.*<tpAmb>1</)

  // Holding the Admin role is not enough for a support user without a profile in the organization.
  const suporte = { isSuperAdmin: true, perfil: null, role: 'Admin', papeis: ['Admin'] } as unknown as Ator
  expect([declaraAReceita(suporte), ligaOEnvioAReceita(suporte)]).toEqual([false, false])
})
