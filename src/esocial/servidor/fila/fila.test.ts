/*
 * Exercises the queue from end to end, with a real server, pages signed in as Admin and RH, and a
 * test government whose answers can be replaced. The tests share these and create a company of
 * their own, so they do not meet each other's events. Most of them approve an S-1000, distort what
 * the government returns and check where the event ends up. What they guard above all is that a
 * resend repeats the same bytes and yields a single receipt.
 */
import { cpSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { noServidor } from '@nuvem/cliente/funcoes'
import { abrirPagina } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { afterAll, afterEach, expect, onTestFinished, test } from 'vitest'
import { abrirServidor } from '@/servidor'
import { empresaPronta } from '../../empregador/paraTestes'
import { errosNoEsquema } from '../../montagem/esquemasDeTeste'
import { errosDoEvento, testeComEsquemas } from '../../montagem/paraTestes'
import type { EventoEsocial, LoteEsocial } from '../../tipos'
import { respostaDaConsulta, respostaDoEnvio } from '../governo/ensaio/governoDoEnsaio'
import { abrirGovernoDeTeste, certificadoDeTeste, type RespostaDeTeste } from '../governo/paraTestes'

const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
const pasta = mkdtempSync(join(tmpdir(), 'fila-'))
afterAll(() => rmSync(pasta, { recursive: true, force: true }))
const governo = await abrirGovernoDeTeste()
const { variaveis, responder: deSempre } = governo
/**
 * The data lives on disk because the last test copies this folder to imitate a crash.
 */
const servidor = await abrirServidorDosTestes({ variaveis, memoria: false, dados: join(pasta, 'vivo') })
const admin = await abrirPagina(servidor, 'Admin')
const rh = await abrirPagina(servidor, 'RH')
afterAll(() => Promise.all([admin.fechar(), rh.fechar(), governo.fechar()]))
// Requests are cleared after each test, but governo.aceitos is not, which is why tests compare it
// with an earlier size.
afterEach(() => {
  governo.responder = deSempre
  governo.pedidos.length = 0
})

/**
 * Direct writes through this handle set off no triggers; in these tests the queue moves through
 * pedir or the routine.
 */
const banco = servidor.banco.semGatilhos()
const A1 = certificadoDeTeste(empresaPronta().cnpj)
const ler = async (id: string, de = banco) => (await de.ler<EventoEsocial>(`${RAIZ}/esocial_eventos/${id}`))!
const envios = () =>
  governo.pedidos.filter(({ operacao }) => operacao === 'EnviarLoteEventos').map(({ corpo }) => corpo)

async function pedir(acao: string, resto: object, { nuvem } = admin) {
  const resposta = await noServidor<typeof import('../esocialAcao.funcao')>('esocialAcao', { nuvem })({
    acao,
    ...resto,
  })
  if (!resposta.ok) throw new Error(resposta.motivo)
  // Waiting for the triggers means the queue has already run when pedir returns, so callers can
  // read the outcome at once.
  await servidor.gatilhos.esperar()
  return resposta as unknown as { eventoId: string }
}

let empresas = 0
/**
 * The 'falso' environment gets no certificate unless asked, as nothing is sent from it.
 */
async function empresa(ambiente: string, comCertificado = ambiente !== 'falso') {
  const empresaId = `e${++empresas}`
  await banco.gravar(`${RAIZ}/empresas/${empresaId}`, empresaPronta({}, { id: empresaId }))
  await banco.gravar(`${RAIZ}/esocial_config/${empresaId}`, { ambiente })
  if (comCertificado) await pedir('enviarCertificado', { empresaId, ...A1 })
  const gerar = async (codigo: string) => (await pedir('gerar', { empresaId, codigo })).eventoId
  const eventoId = await gerar('S-1000')
  const aprovar = () => pedir('aprovar', { eventoIds: [eventoId] }).then(() => ler(eventoId))
  const tentarAgora = () => pedir('reenviar', { eventoId }).then(() => ler(eventoId))
  return { empresaId, eventoId, gerar, aprovar, tentarAgora }
}

test('no ensaio, o aprovado fora de ordem espera e depois vai sozinho, sem que nada saia do servidor', async () => {
  const { gerar, aprovar } = await empresa('falso')
  const eventoIds = [await gerar('S-1020'), await gerar('S-1005')]
  await pedir('aprovar', { eventoIds }, rh)
  expect((await ler(eventoIds[0]!)).situacao).toBe('aguardando_dependencia')
  // The items are awaited in order: the S-1000 is approved and the queue runs before the other two
  // events are read.
  const eventos = [await aprovar(), await ler(eventoIds[0]!), await ler(eventoIds[1]!)]
  expect(eventos.map(({ situacao }) => situacao)).toEqual(['aceito', 'aceito', 'aceito'])
  expect(new Set(eventos.map(({ recibo }) => recibo)).size).toBe(3)
  expect(governo.pedidos).toEqual([])
})

test('só o Admin troca o certificado, e o recusado não tira o guardado, que ninguém lê', async () => {
  const { empresaId } = await empresa('restrita')
  await expect(pedir('enviarCertificado', { empresaId, ...A1 }, rh)).rejects.toThrow('não permite')
  // A wrong password must leave the earlier certificate in place, which the next request confirms.
  await expect(pedir('enviarCertificado', { empresaId, ...A1, senha: 'outra' })).rejects.toThrow('A senha não abre')
  expect(await pedir('situacao', { empresaId }, rh)).toEqual({
    ok: true,
    ambiente: 'restrita',
    certificado: { guardado: true, cnpj: '11222333000181', validade: '2045-01-01', vencido: false },
  })
  expect(JSON.stringify(await banco.buscar(`${RAIZ}/cofre`))).not.toContain('PRIVATE')
})

testeComEsquemas('o lote assinado e a consulta são os dos esquemas', async () => {
  expect((await (await empresa('restrita')).aprovar()).situacao).toBe('aceito')
  // The first request is the sending and the second the consultation that follows it at once.
  const [lote, consulta] = governo.pedidos.map(({ corpo }) => /<eSocial.*<\/eSocial>/.exec(corpo)![0])
  expect(errosNoEsquema(lote!, 'esocial/comunicacao/EnvioLoteEventos-v1_1_1.xsd')).toEqual([])
  expect(errosNoEsquema(consulta!, 'esocial/comunicacao/ConsultaLoteEventos-v1_0_0.xsd')).toEqual([])
  const evento = /<evento Id="\w+">(.*)<\/evento>/.exec(lote!)![1]!
  expect(errosDoEvento(evento).filter(erro => !/indOptRegEletron/.test(erro))).toEqual([])
})

test('sem certificado o evento espera por ele, e sai quando chega; o que mudou de ambiente nesse meio-tempo não sai', async () => {
  const { empresaId, eventoId, aprovar } = await empresa('restrita', false)
  const adiado = await aprovar()
  expect(adiado).toMatchObject({ situacao: 'na_fila', tentativas: 1, emDuvida: false })
  expect(adiado.ultimoErro).toContain('não tem certificado')
  await pedir('enviarCertificado', { empresaId, ...A1 })
  // No new approval or retry was requested: storing the certificate is enough to release the
  // event.
  expect((await ler(eventoId)).situacao).toBe('aceito')

  const outra = await empresa('producao', false)
  await outra.aprovar()
  // From here on the company counts as one already sending by other means, so its waiting event
  // must be refused before it leaves. The single sending counted below belongs to the first
  // company.
  await banco.mesclar(`${RAIZ}/empresas/${outra.empresaId}`, { esocial: { jaNoGoverno: { desde: '2020-01' } } })
  await pedir('enviarCertificado', { empresaId: outra.empresaId, ...A1 })
  expect(await ler(outra.eventoId)).toMatchObject({ situacao: 'rejeitado', ocorrencias: [{ codigo: 'CONVIVENCIA' }] })
  expect(envios()).toHaveLength(1)
})

test.each<[string, RespostaDeTeste]>([
  ['a conexão cai', 'derrubar'],
  ['vem uma página de erro', { status: 503, texto: 'fora do ar' }],
  ['a resposta não se lê', { texto: '<html>manutenção' }],
  ['a resposta traz um DTD', { texto: `<!DOCTYPE eSocial []>${respostaDoEnvio(201, 'Recebido.', '1')}` }],
])('o governo fica com o lote e %s: os mesmos bytes vão de novo, e o recibo é um só', async (_, resposta) => {
  const { aprovar, tentarAgora } = await empresa('restrita')
  const antes = governo.aceitos.size
  // processar() runs first, so the government really keeps the batch; the answer is swapped
  // afterwards.
  governo.responder = (_pedido, processar) => processar() && resposta
  expect(await aprovar()).toMatchObject({ situacao: 'na_fila', tentativas: 1, emDuvida: true })
  // A 402 normally rejects the events, but this one is in doubt, so it is postponed and tentativas
  // goes to 2.
  governo.responder = () => ({ texto: respostaDoEnvio(402, 'Lote incorreto.') })
  expect(await tentarAgora()).toMatchObject({ situacao: 'na_fila', tentativas: 2, emDuvida: true })
  governo.responder = deSempre
  expect(await tentarAgora()).toMatchObject({ situacao: 'aceito', emDuvida: false })
  // Three attempts, one distinct body and one more accepted event: the resend reused the stored
  // bytes instead of signing anew.
  expect([new Set(envios()).size, governo.aceitos.size - antes]).toEqual([1, 1])
})

// In '$1409' the pattern has one group, so JavaScript reads $1 followed by the text 409, not group
// 14. Patterns without the g flag change the first match alone, which is how /201/ reaches the
// code of the batch and not that of the event. The cut answer cannot be read, so the batch stays
// open and the event remains 'enviado'.
test.each([
  ['processado, mas sem o evento', /<retornoEventos>.*<\/retornoEventos>/, '', { situacao: 'na_fila', emDuvida: true }],
  ['evento aceito sem recibo', /<recibo>.*<\/recibo>/, '', { situacao: 'na_fila', emDuvida: true }],
  ['cadastros fora do ar', /(<processamento><cdResposta>)201/, '$1409', { situacao: 'na_fila', emDuvida: false }],
  ['evento recusado', /(<processamento><cdResposta>)201/, '$1401', { situacao: 'rejeitado' }],
  ['lote recusado', /201/, '403', { situacao: 'rejeitado' }],
  ['resposta cortada', /<\/eSocial>.*/, '', { situacao: 'enviado' }],
])('consulta: %s', async (_, de, para, esperado) => {
  governo.responder = ({ operacao }, processar) => {
    const { texto } = processar() as { texto: string }
    // The sending keeps its true answer, so the batch gets a protocol and the distortion reaches
    // the consultation alone.
    return { texto: operacao === 'ConsultarLoteEventos' ? texto.replace(de, para) : texto }
  }
  const evento = await (await empresa('restrita')).aprovar()
  expect(evento).toMatchObject(esperado)
  expect(evento.recibo).toBeUndefined()
})

test('o lote em processamento espera o tempo que o governo deu, a não ser que alguém peça', async () => {
  const aguarde = {
    texto: respostaDaConsulta({ cdResposta: 101, descResposta: 'Aguarde.', tempoEstimadoConclusao: 600 }),
  }
  governo.responder = ({ operacao }, processar) => (operacao === 'ConsultarLoteEventos' ? aguarde : processar())
  const { id, loteId } = await (await empresa('restrita')).aprovar()
  governo.responder = deSempre
  // The routine does call the queue, but the 600 seconds have not passed, so the event must still
  // be 'enviado' even though the government would now answer in full.
  await servidor.rotinas.rodar('chamarAFilaDoEsocial')
  await servidor.gatilhos.esperar()
  expect((await ler(id)).situacao).toBe('enviado')
  await pedir('consultarAgora', { loteId }, rh)
  expect((await ler(id)).situacao).toBe('aceito')
  expect((await banco.ler<LoteEsocial>(`${RAIZ}/esocial_lotes/${loteId}`))?.situacao).toBe('processado')
})

// The crash is imitated by copying the data folder, so the test is skipped when DATABASE_URL is
// set.
test.skipIf(process.env.DATABASE_URL)(
  'morto depois de o governo ficar com o lote, o servidor volta ao mesmo recibo',
  async () => {
    const { eventoId, aprovar } = await empresa('restrita')
    const dados = join(pasta, 'morto')
    governo.responder = (_, processar) => {
      // Restored on the first request, so the copy is made once, during the sending and before any
      // answer is recorded.
      governo.responder = deSempre
      // O disco como uma queda o deixaria neste instante.
      cpSync(join(pasta, 'vivo'), dados, { recursive: true })
      return processar()
    }
    const { recibo, idEvento } = await aprovar()
    const aceitos = governo.aceitos.size
    const renascido = await abrirServidor({ porta: 0, dados, variaveis, registro: 'calado' })
    onTestFinished(() => renascido.fechar())
    // Read before waiting for the triggers: the copied disk still shows the event as sent, with no
    // outcome.
    expect((await ler(eventoId, renascido.banco)).situacao).toBe('enviado')
    await renascido.gatilhos.esperar()
    expect(await ler(eventoId, renascido.banco)).toMatchObject({ situacao: 'aceito', recibo, idEvento })
    // One sending from each server, both with the same bytes, and nothing further accepted by the
    // government.
    expect([envios().length, new Set(envios()).size, governo.aceitos.size]).toEqual([2, 1, aceitos])
  },
)
