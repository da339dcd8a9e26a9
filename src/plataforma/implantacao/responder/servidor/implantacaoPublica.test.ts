/*
 * Tests the public function from the client call to the database, with a test mail server catching
 * the letters. The tests share one server, one organisation and one page; the reset before each of
 * them empties letters and answers and starts the implantation again. Requests go out with versao
 * 0 unless a test says otherwise, so the version numbers are the thread to follow in the conflict
 * cases.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import { abrirSmtpDeTeste } from '@nuvem/servidor/correio/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { afterAll, beforeEach, expect, test, vi } from 'vitest'
import { caminhoDaImplantacao, caminhoDaResposta, caminhoDoLink, type LinkDaImplantacao } from '../../colecoes'
import { abrirLinkDeTeste, comecarImplantacao } from '../../paraTestes'
import type { AreaDaImplantacao } from '../../tipos'
import type { AcoesDaPagina, PedidoDeResposta } from '../contrato'

const smtp = await abrirSmtpDeTeste()
/**
 * The mail server has to be open first, because its variables go into this server's settings.
 */
const servidor = await abrirServidorDosTestes({ variaveis: { ...smtp.variaveis, SAIDA_LIBERADA: '127.0.0.1' } })
const { banco } = servidor
/**
 * Nobody signs in on this page: what it may do comes from the token and session sent with each
 * request.
 */
const estranho = new PaginaDeTeste(servidor.endereco)
afterAll(async () => {
  await estranho.fechar()
  await smtp.fechar()
})

const ORG = 'alfa'
const ANA = { nome: 'Ana', email: 'ana@cliente.example' }
const BIA = { nome: 'Bia', email: 'bia@cliente.example' }
const EM = '2026-12-01T12:00:00.000Z'

/**
 * Sends the token both as passe and in the body, like the page's own channel. Leaving sessao out
 * plays a visitor who has not confirmed an e-mail.
 */
const pedir = <A extends keyof AcoesDaPagina>(
  acao: A,
  token: string,
  pedido: AcoesDaPagina[A]['pede'],
  sessao?: string,
): Promise<AcoesDaPagina[A]['responde']> => {
  const opcoes = { nuvem: estranho.nuvem, passe: token }
  const chamar = noServidor<typeof import('./implantacaoPublica.funcao')>('implantacaoPublica', opcoes)
  return chamar({ acao, token, ...pedido, ...(sessao && { sessao }) } as Parameters<typeof chamar>[0]) as never
}

const abrirLink = (setor: LinkDaImplantacao['setor'], mais: Partial<LinkDaImplantacao> = {}) =>
  abrirLinkDeTeste(servidor, ORG, setor, { responsavel: { ...ANA, whatsapp: '' }, ...mais })

beforeEach(async () => {
  // Emptied so that cartas[0] is a letter of the running test.
  smtp.cartas.length = 0
  // A leftover answer would keep its version, and a test expecting versao 1 would meet a conflict
  // or a higher number.
  for (const { id } of await banco.buscar('implantacoes_respostas')) await banco.apagar(`implantacoes_respostas/${id}`)
  await comecarImplantacao(servidor, ORG, 'Alfa Serviços')
})

/**
 * Gives each request its own envio, so it is not taken for a repeat of another; a test that wants
 * a repeat sets the same envio twice.
 */
let envios = 0
const resposta = (
  setor: AreaDaImplantacao,
  perguntaId: string,
  valor: PedidoDeResposta['valor'],
  mais: Partial<PedidoDeResposta> = {},
): PedidoDeResposta => ({
  setor,
  perguntaId,
  valor,
  naoSei: false,
  nota: '',
  versao: 0,
  envio: `e${++envios}`,
  quem: ANA,
  ...mais,
})

const contador = (nome: string) => ({ forma: 'unica', valores: { nome, email: 'rui@contador.example' } }) as const

test('o link revogado e o da implantação encerrada respondem como o que nunca existiu', async () => {
  const falha = (token: string) => pedir('abrir', token, {}).catch(({ code, message }) => ({ code, message }))
  // A token that matches no link sets the reference. The other failures must equal its code and
  // message exactly, or the reply would reveal that the link once existed.
  const desconhecido = await falha('x'.repeat(48))
  expect(desconhecido).toMatchObject({ code: 'not-found' })
  expect(await falha(await abrirLink('fiscal', { revogadoEm: EM }))).toEqual(desconhecido)
  const token = await abrirLink('unificado')
  expect(await pedir('abrir', token, {})).toMatchObject({ empresa: 'Alfa Serviços', setores: { length: 5 } })
  // The same token has just worked, so the refusals that follow come from the closed implantation,
  // for writing as well as for opening.
  await banco.mesclar(caminhoDaImplantacao(ORG), { situacao: 'encerrada' })
  expect(await falha(token)).toEqual(desconhecido)
  await expect(pedir('responder', token, resposta('fiscal', 'contador', contador('Rui')))).rejects.toMatchObject({
    code: 'not-found',
  })
})

test('a área com CPF só se abre a quem está na lista e provou o e-mail, e fecha-se a quem sai dela', async () => {
  const clientes = {
    forma: 'lista',
    itens: [{ _id: 'c1', valores: { nome: 'Zélia', pessoa: 'PF', cpf: '529.982.247-25' } }],
  } as const
  const token = await abrirLink('unificado')
  const salvar = (sessao?: string, quem = ANA) =>
    pedir('responder', token, resposta('operacao', 'clientes', clientes, { quem }), sessao)
  expect(await salvar()).toEqual({ ok: false, motivo: 'codigo' })

  const aoEstranho = await pedir('pedirCodigo', token, { quem: BIA })
  // Bia is not on the link's list and still gets the same reply as Ana.
  expect(await pedir('pedirCodigo', token, { quem: ANA })).toEqual(aoEstranho)
  // The function replies without waiting for the letter, so the test waits here. Bia asked first,
  // yet the list must hold Ana's address alone.
  await vi.waitFor(() => expect(smtp.cartas.map(({ para }) => para)).toEqual([[ANA.email]]))
  const codigo = /\b\d{6}\b/.exec(smtp.cartas[0]!.texto)![0]
  // Ana's code fails under Bia's e-mail, and the failed attempt does not use it up: Ana confirms
  // with it next.
  await expect(pedir('confirmarCodigo', token, { quem: BIA, codigo })).rejects.toMatchObject({
    code: 'permission-denied',
  })
  const { sessao } = await pedir('confirmarCodigo', token, { quem: ANA, codigo })

  expect(await salvar(sessao)).toMatchObject({ ok: true, versao: 1 })
  // Em nome de outra pessoa, não.
  expect(await salvar(sessao, BIA)).toMatchObject({ motivo: 'codigo' })
  // The CPF was typed with dots and a dash but is kept as digits, so the digits are what to look
  // for.
  const doCpf = expect.stringContaining('52998224725')
  expect(JSON.stringify(await pedir('abrir', token, {}))).not.toEqual(doCpf)
  const aberta = await pedir('abrir', token, {}, sessao)
  expect(aberta.listas.clientes).toEqual([{ id: 'c1', nome: 'Zélia', documento: '52998224725' }])

  // The session stays the same and only the link's responsavel changes, which shows that the list
  // is consulted on each request and not just when the code is confirmed.
  await banco.mesclar(caminhoDoLink(ORG, 'unificado'), { responsavel: { ...BIA, whatsapp: '' } })
  expect(JSON.stringify(await pedir('abrir', token, {}, sessao))).not.toEqual(doCpf)
  expect(await salvar(sessao)).toMatchObject({ motivo: 'codigo' })
})

test('quem não viu a mudança do outro não a desfaz; a própria, que chegou sem a página saber, não é conflito', async () => {
  const token = await abrirLink('fiscal')
  const responder = (valor: PedidoDeResposta['valor'], mais: Partial<PedidoDeResposta>) =>
    pedir('responder', token, resposta('fiscal', 'contador', valor, mais))

  expect(await responder(contador('Rui'), { envio: 'a' })).toMatchObject({
    ok: true,
    versao: 1,
    progresso: { estado: 'amarelo', respondidas: 1, obrigatorias: 2 },
  })
  // Version 1 is stored and this request still says 0; it passes because the envio is the same
  // 'a', as when a reply is lost and the person goes on typing.
  expect(await responder(contador('Rui Lima'), { envio: 'a' })).toMatchObject({ ok: true, versao: 2 })
  // Also versao 0, but with a new envio, so it meets the stored version 2 and is refused.
  expect(await responder(contador('Davi'), { quem: BIA })).toMatchObject({
    ok: false,
    motivo: 'conflito',
    atual: { versao: 2, porNome: 'Ana', valor: contador('Rui Lima') },
  })
  // O mesmo que já está guardado não é mudança de ninguém.
  expect(await responder(contador('Rui Lima'), { quem: BIA })).toMatchObject({ ok: true, versao: 2 })

  // Clearing is a change like any other: the document stays, blank, as version 3.
  expect(await responder(null, { versao: 2, quem: BIA })).toMatchObject({ ok: true, versao: 3 })
  // Versao 2 is behind the stored 3, so this is a conflict although nothing is written there;
  // atual is null because a blank answer has nothing to show.
  expect(await responder(contador('Eva'), { versao: 2 })).toEqual({ ok: false, motivo: 'conflito', atual: null })
  // Versao 0 may write over a blank answer, and the count goes on to 4 instead of starting again
  // at 1.
  expect(await responder(contador('Eva'), { versao: 0 })).toMatchObject({ ok: true, versao: 4 })
})

test('por empresa, fica o que se disse das que estão no grupo, saiba a página delas ou não', async () => {
  const token = await abrirLink('unificado')
  const empresas = (...ids: string[]) =>
    ({ forma: 'lista', itens: ids.map(_id => ({ _id, valores: { nome: _id } })) }) as const
  await pedir('responder', token, resposta('empresas', 'empresas', empresas('a', 'b')))
  // The page does not mention b, which is in the group, and still sends saiu, which is not. Only a
  // remains: saiu is dropped, and no empty entry is made for b.
  const tributos = { forma: 'porEmpresa', porEmpresa: { a: { regime: 'real' }, saiu: { regime: 'real' } } } as const
  expect(await pedir('responder', token, resposta('fiscal', 'tributos', tributos))).toMatchObject({ ok: true })
  const guardada = await banco.ler<{ valor: object }>(caminhoDaResposta(ORG, 'tributos'))
  expect(guardada?.valor).toEqual({ forma: 'porEmpresa', porEmpresa: { a: { regime: 'real' } } })
})

test('a nota só fica com o "ainda não sei", que conta como respondida', async () => {
  const token = await abrirLink('fiscal')
  const guardada = () => banco.ler(caminhoDaResposta(ORG, 'contador'))
  await pedir('responder', token, resposta('fiscal', 'contador', contador('Rui'), { nota: 'solta' }))
  expect(await guardada()).toMatchObject({ nota: '', por: ANA })
  // Versao 1 is needed, since the answer already stored is not blank.
  const semSaber = resposta('fiscal', 'contador', null, { versao: 1, naoSei: true, nota: 'ver com o Rui' })
  expect(await pedir('responder', token, semSaber)).toMatchObject({ ok: true, progresso: { respondidas: 1 } })
  expect(await guardada()).toMatchObject({ valor: null, naoSei: true, nota: 'ver com o Rui' })
})

test('a área termina quando nada falta, uma mudança a reabre, e a conferida já não muda', async () => {
  const token = await abrirLink('fiscal')
  const concluir = () => pedir('concluir', token, { setor: 'fiscal', quem: ANA })
  // With nothing answered, both required questions of the area come back as missing.
  expect(await concluir()).toEqual({ ok: false, faltam: ['contador', 'tributos'] })
  await pedir('responder', token, resposta('fiscal', 'contador', contador('Rui')))
  await pedir('responder', token, resposta('fiscal', 'tributos', null, { naoSei: true }))
  expect(await concluir()).toEqual({ ok: true })
  const area = async () => (await pedir('abrir', token, {})).setores[0]!
  expect(await area()).toMatchObject({ progresso: { estado: 'verde' }, concluidoEm: expect.any(String) })

  // Versao stays at 1 for the three calls. The first repeats the stored name and leaves the
  // version alone, so the second still matches it.
  const mudar = (nome: string) =>
    pedir('responder', token, resposta('fiscal', 'contador', contador(nome), { versao: 1 }))
  expect(await mudar('Rui')).toMatchObject({ reabriu: false })
  // Both questions remain answered, yet the state falls from verde to amarelo: answers alone do
  // not make an area green, it must also be finished.
  expect(await mudar('Eva')).toMatchObject({ reabriu: true, progresso: { estado: 'amarelo' } })
  expect(await area()).toMatchObject({ concluidoEm: null })

  await banco.mesclar(caminhoDaImplantacao(ORG), { setores: { fiscal: { conferidoEm: EM } } })
  // Version 2 is stored by now, so versao 1 is out of date; the reason is still 'conferido'
  // because the checked area is tested before the version.
  expect(await mudar('Caio')).toEqual({ ok: false, motivo: 'conferido' })
})

test('o que não é resposta da pergunta, nem deste link, é recusado com o porquê', async () => {
  const token = await abrirLink('empresas')
  // The cast lets the test send shapes that the contract's types would refuse.
  const mandar = (valor: unknown, setor: AreaDaImplantacao = 'empresas', perguntaId = 'empresas') =>
    pedir('responder', token, resposta(setor, perguntaId, valor as PedidoDeResposta['valor']))
  const itens = (quantos: number, valores = {}) => ({
    forma: 'lista',
    itens: Array.from({ length: quantos }, (_, i) => ({ _id: `i${i}`, valores })),
  })
  expect(await mandar(itens(1, { senha: 'x' }))).toMatchObject({
    ok: false,
    erros: [{ item: 'i0', campo: 'senha', mensagem: 'Este campo não é desta pergunta.' }],
  })
  // A thousand empty items fit in the request body, so it is the question's own limit that refuses
  // them, as a reply with erros.
  expect(await mandar(itens(1_000))).toMatchObject({ erros: [{ mensagem: 'No máximo 50 itens.' }] })
  // Ten million characters exceed the 1,048,576 allowed for the body, so this one fails as an
  // exception instead.
  await expect(mandar(itens(1, { nome: 'a'.repeat(10_000_000) }))).rejects.toMatchObject({ code: 'invalid-argument' })
  // Here the area is outside the link; in the next line the area is right but the question belongs
  // to another.
  await expect(mandar(contador('Rui'), 'fiscal', 'contador')).rejects.toMatchObject({ code: 'invalid-argument' })
  await expect(mandar(contador('Rui'), 'empresas', 'contador')).rejects.toMatchObject({ code: 'invalid-argument' })
  // None of the refused requests may leave a document behind.
  expect(await banco.contar('implantacoes_respostas')).toBe(0)
})
