/*
 * Runs the support flow against a test server, using the same functions the pages call. Five
 * signed-in pages play the author, an administrator, a colleague, someone from another company and
 * the platform team, and como picks who speaks next. One request is opened before the tests, and
 * later tests count on what earlier ones left behind, so their order matters.
 */
import { atualizarDocumento, documentoPorCaminho, lerConsulta, onde } from '@nuvem/cliente/banco'
import { usarNuvem } from '@nuvem/cliente/nuvem'
import { PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import type { Consulta } from '@nuvem/cliente/referencias'
import { abrirServidorDosTestes, SENHA_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { afterAll, expect, test } from 'vitest'
import { criarConta } from '@/contador/paraTestes'
import { criarAmbiente } from '@/sessao/servidor/ambientes'
import { acaoDoSuporte } from '../acaoDoSuporte'
import { buscarAnexoDoSuporte, enviarAnexoDoSuporte } from '../anexos'
import { consultaDasMensagens, consultaDosPedidos, daEmpresa, doAutor } from '../consultas'
import type { PedidoDeSuporte } from '../tipos'

const servidor = await abrirServidorDosTestes()
const { banco, uids } = servidor
const RECUSADA = { code: 'permission-denied' }
const NAO_EXISTE = { code: 'not-found' }

async function entrar(email: string, senha = SENHA_DE_TESTE) {
  const pagina = new PaginaDeTeste(servidor.endereco)
  await pagina.nuvem.autenticacao.entrar(email, senha)
  afterAll(() => pagina.fechar())
  return pagina
}
// Gives the outsider full administration of another company, so being an administrator somewhere
// is shown not to open alfa's requests.
await criarAmbiente(
  servidor,
  { id: 'beta', nome: 'Beta' },
  { nome: 'De fora', email: 'admin@beta.example', senha: SENHA_DE_TESTE },
)
const daPlataforma = await criarConta(servidor, 'equipe@plataforma.example', { equipe: true })
const autora = await entrar(servidor.emailDe('RH'))
const admin = await entrar(servidor.emailDe('Admin'))
const colega = await entrar(servidor.emailDe('Financeiro'))
const deFora = await entrar('admin@beta.example')
const equipe = await entrar(daPlataforma.email, daPlataforma.senha)
const AUTORA = uids.RH

/**
 * Changes the current cloud for all calls that follow, so a test that skips it speaks for whoever
 * came last.
 */
const como = ({ nuvem }: PaginaDeTeste) => usarNuvem(nuvem)
/**
 * The default chave is fixed: a second call without another one counts as a repeat of the first
 * request.
 */
const abrir = (dados: Partial<Parameters<typeof acaoDoSuporte<'abrir'>>[0]> = {}) =>
  acaoDoSuporte({
    acao: 'abrir',
    chave: 'pedido-1',
    assunto: 'O espelho não abre',
    categoria: 'erro',
    urgencia: 'parou',
    texto: 'Desde hoje cedo.',
    anexos: [],
    ...dados,
  })
const pedido = async (id: string) => (await banco.ler<PedidoDeSuporte>(`pedidos_de_suporte/${id}`))!
const contar = async (consulta: Consulta) => (await lerConsulta(consulta)).size

como(autora)
/**
 * Built without a type, so the upload takes it from the .png extension. The same File object is
 * reused further down, where enviarAnexoDoSuporte recalls its last upload.
 */
const tela = new File([new Uint8Array([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a])], 'tela.png')
const anexo = await enviarAnexoDoSuporte(tela, AUTORA)
const { pedidoId } = await abrir({ anexos: [anexo] })

test('o mesmo pedido, repetido, entra uma vez; o seguinte tem o número seguinte', async () => {
  como(autora)
  // Repeats the call made during setup, key included, and expects the same id with the first
  // number, 101.
  expect(await abrir({ anexos: [anexo] })).toEqual({ pedidoId, numero: 101 })
  expect((await abrir({ chave: 'pedido-2' })).numero).toBe(102)
})

test('só leem um pedido quem o abriu, o Admin da empresa e a plataforma; ninguém o grava pela página', async () => {
  const DO_PEDIDO = onde('pedidoId', '==', pedidoId)
  // Each of the three sees two requests, the second left by the previous test, but one message,
  // since this filter keeps to the first request.
  for (const [quem, ve] of [
    [autora, 2],
    [admin, 2],
    [equipe, 2],
  ] as const) {
    como(quem)
    // The team asks without filters, the administrator by company, and the author by company and
    // by her own uid.
    const filtros = quem === equipe ? [] : [daEmpresa('alfa'), ...(quem === autora ? [doAutor(AUTORA)] : [])]
    expect(await contar(consultaDosPedidos(...filtros))).toBe(ve)
    expect(await contar(consultaDasMensagens(...filtros, DO_PEDIDO))).toBe(1)
    expect((await buscarAnexoDoSuporte(pedidoId, anexo)).size).toBe(tela.size)
  }
  for (const quem of [colega, deFora]) {
    como(quem)
    // Three sets of filters on two collections make six refusals per person. The last set is the
    // one the author uses with success, so copying her query does not help.
    for (const consulta of [consultaDosPedidos, consultaDasMensagens])
      for (const filtros of [[], [daEmpresa('alfa')], [daEmpresa('alfa'), doAutor(AUTORA)]])
        await expect(lerConsulta(consulta(...filtros))).rejects.toMatchObject(RECUSADA)
    // Through the function the refusal is not-found, the same answer as for a request that does
    // not exist.
    await expect(buscarAnexoDoSuporte(pedidoId, anexo)).rejects.toMatchObject(NAO_EXISTE)
    const intrometida = acaoDoSuporte({ acao: 'responder', pedidoId, texto: 'Olá', anexos: [] })
    await expect(intrometida).rejects.toMatchObject(NAO_EXISTE)
  }
  // Even the author cannot write to her own request directly; changes go through the function.
  const naPagina = documentoPorCaminho(autora.banco, `pedidos_de_suporte/${pedidoId}`)
  await expect(atualizarDocumento(naPagina, { situacao: 'resolvido' })).rejects.toMatchObject(RECUSADA)
})

test('quem só administra uma parte da empresa não lê o que os colegas das outras pediram', async () => {
  const perfil = `orgs/alfa/usuarios/${uids.Admin}`
  // With a limit on companies, the administrator no longer counts as administering the whole
  // company, and loses both the list and the attachment.
  await banco.atualizar(perfil, { permissoes: { empresasPermitidas: ['sua'] } })
  como(admin)
  await expect(contar(consultaDosPedidos(daEmpresa('alfa')))).rejects.toMatchObject(RECUSADA)
  await expect(buscarAnexoDoSuporte(pedidoId, anexo)).rejects.toMatchObject(NAO_EXISTE)
  // Lifts the limit again, because the next test needs this administrator to reach the request.
  await banco.atualizar(perfil, { permissoes: {} })
})

test('a resposta avisa quem pediu até ela a ler; a mensagem do cliente reabre o que se resolveu', async () => {
  const responder = (texto: string, situacao?: string) =>
    acaoDoSuporte({ acao: 'responder', pedidoId, texto, anexos: [], ...(situacao && { situacao }) })
  como(equipe)
  await expect(responder(' a ')).rejects.toThrow('Escreva a mensagem.')
  // The file is already remembered under the author's folder, which does not match this uid, so it
  // is uploaded again and the new path takes the old one's place.
  const daEquipe = await enviarAnexoDoSuporte(tela, daPlataforma.uid)
  // An empty text is accepted because a file goes with it.
  await acaoDoSuporte({ acao: 'responder', pedidoId, texto: '', anexos: [daEquipe] })
  expect(await responder('Já voltou.', 'resolvido')).toEqual({ situacao: 'resolvido' })
  expect(await pedido(pedidoId)).toMatchObject({ naoLidoPeloCliente: true, resolvidoEm: expect.any(String) })

  como(admin)
  await acaoDoSuporte({ acao: 'ler', pedidoId })
  // The administrator's reading does not clear the mark, as the request is not theirs; the
  // author's, below, does.
  expect((await pedido(pedidoId)).naoLidoPeloCliente).toBe(true)
  como(autora)
  // The file lies in the team's folder, yet the author gets it because a message of her request
  // cites it.
  expect((await buscarAnexoDoSuporte(pedidoId, daEquipe)).size).toBe(tela.size)
  await acaoDoSuporte({ acao: 'ler', pedidoId })
  expect((await pedido(pedidoId)).naoLidoPeloCliente).toBe(false)

  // A situação é a plataforma que a escolhe: a página do cliente não a impõe.
  expect(await responder('Parou outra vez.', 'resolvido')).toEqual({ situacao: 'em-atendimento' })
  // Reopening clears the resolution date, and a message from the client's own side raises no
  // unread mark.
  expect(await pedido(pedidoId)).toMatchObject({ resolvidoEm: null, naoLidoPeloCliente: false })
})

test('ninguém anexa o arquivo que outra pessoa enviou', async () => {
  como(colega)
  // The path starts with the author's folder, not the colleague's, so conferirAnexos refuses it
  // before a request is created.
  await expect(abrir({ chave: 'alheio', anexos: [anexo] })).rejects.toThrow('não foi enviado por você')
  // Counts on the team's upload above: the remembered path is now in their folder, so this call
  // really tries to write to the author's folder, and the file rule refuses the colleague.
  await expect(enviarAnexoDoSuporte(tela, AUTORA)).rejects.toThrow('não permite')
})
