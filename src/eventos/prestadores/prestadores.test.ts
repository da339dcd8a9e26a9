/*
 * Checks the provider register from search to deletion. The first tests call filter, form and
 * permission functions directly on records built in memory. From the opening of the test server
 * on, they seed the database, act through an Admin page or an Operacional page, and read back what
 * was stored. Sensitive steps go through one server action, while plain edits are written straight
 * to the database and may be refused there. Some effects come from triggers, so those tests wait
 * for them before reading. The server is opened once for the whole suite, so records written by
 * one test can still be there in the next.
 */
import { documentoPorCaminho, novoLote } from '@nuvem/cliente/banco'
import { noServidor } from '@nuvem/cliente/funcoes'
import { abrirPagina, type PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { afterAll, describe, expect, test, vi } from 'vitest'
import type { Prestador } from '@/cadastro/prestador'
import { chaveDaConversa } from '@/comunicacao/conversas/telefone'
import { somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { idDaReserva } from '@/data/chaves/catalogo'
import { descritorDeExemplo } from '@/ponto/rosto/demonstracao/descritorDeExemplo'
import type { BiometriaFacial } from '@/ponto/tipos'
import { podeTrocarPix } from '@/sessao/permissoes/direitos'
import { extratoDoMesDoPrestador } from '../noite/contasDoPrestador'
import type { BloqueioDeCadastro, Evento, HistoricoDoPrestador, ModeloDeEquipe } from '../tipos'
import { medianaDaPorta } from './BlocoDoRostoNaFicha'
import { avisoDaExclusao } from './excluirPrestador'
import { gruposRepetidos } from './FichasRepetidas'
import {
  contarFiltros,
  estadoDaValidade,
  filtrarPrestadores,
  filtrosDoAtalho,
  resumoDoCadastro,
} from './filtrosDosPrestadores'
import {
  errosDoPrestador,
  formularioDoPrestador,
  mudancasDoPrestador,
  prestadorParaGravar,
} from './formularioDoPrestador'
import { montarDemonstrativo } from './papelDoDemonstrativo'
import { perguntaDeAprovar } from './perguntasDosPedidos'
import { pixTravado } from './pixDoPrestador'

/**
 * The overrides are spread last, so they win over the defaults. The name repeats the id, which
 * lets a test recognise a record without naming it.
 */
const pessoa = (id: string, mais: Partial<Prestador> = {}): Prestador => ({
  id,
  nome: id,
  status: 'Ativo',
  funcoes: ['Copa'],
  ...mais,
})

describe('achar no cadastro', () => {
  // A fixed day keeps the validity cases still: 2026-10-19 is always yesterday here, whatever the
  // real clock says.
  const HOJE = '2026-10-20'
  const contexto = { hoje: HOJE, comRosto: new Set(['ana']) }
  // The three differ where the filters must cope: height is the text "1,85" with a comma in one
  // and the number 1.7 in another, and caio is inactive, so he should drop out of what is counted
  // among active people.
  const todos = [
    pessoa('ana', { cpf: '123.456.789-09', pixChave: 'x', camposExtras: { altura: '1,85', cnh: true } }),
    pessoa('beto', {
      funcoes: ['Vigilante'],
      reciclagemValidade: '2026-10-19',
      cnvValidade: HOJE,
      camposExtras: { altura: 1.7 },
    }),
    pessoa('caio', { status: 'Inativo', origemCadastro: 'link' }),
  ]
  const achar = (filtros: object) => filtrarPrestadores(todos, filtros, contexto).map(p => p.id)
  // A minimum of 1.80 keeps ana, because "1,85" is read as 1.85, and drops beto at 1.7 and caio,
  // who has no height. The "sem-rosto" shortcut returns beto alone: caio has no face either, but
  // he is inactive.
  test.each([
    [{ busca: '123.456' }, ['ana']],
    [{ faixas: { altura: { min: '1.80' } } }, ['ana']],
    [{ extras: { cnh: 'sim' } }, ['ana']],
    [{ extras: { cnh: '__sem__' } }, ['beto', 'caio']],
    [{ origem: 'link' }, ['caio']],
    [filtrosDoAtalho('reciclagem-vencida'), ['beto']],
    [filtrosDoAtalho('sem-rosto'), ['beto']],
  ])('%j', (filtros, ids) => expect(achar(filtros)).toEqual(ids))
  test('conta os filtros e o que falta em quem está ativo; o que vence hoje ainda vale', () => {
    // Status and the height-like range count, which makes two. A search holding just a space is
    // not a filter, so it must not raise the number shown.
    expect(contarFiltros({ busca: ' ', status: 'Ativo', faixas: { a: { min: '1' } }, extras: { b: '' } })).toBe(2)
    // Beto accounts for every shortfall here: no face, no key, one card expired yesterday and
    // another that ends today. Caio lacks a face and a key too, but being inactive he adds to the
    // total and to nothing else.
    expect(resumoDoCadastro(todos, contexto)).toMatchObject({
      total: 3,
      ativos: 2,
      semRosto: 1,
      semPix: 1,
      reciclagemVencida: 1,
      cnvVencendo: 1,
    })
    // The limits are tested at their edges: one day before today is expired, today itself is still
    // valid but expiring, and 31 days ahead is already in order.
    expect([somarDias(HOJE, -1), HOJE, somarDias(HOJE, 31), ''].map(d => estadoDaValidade(d, HOJE))).toEqual([
      'vencida',
      'vencendo',
      'em-dia',
      'sem',
    ])
  })
})

describe('a ficha', () => {
  const autor = { nome: 'Rosa', agora: 'agora' }
  test('o vigilante precisa das carteiras; a chave do tipo CPF é o CPF', () => {
    // The key is typed as "outra" on purpose, to show below that a key of the CPF type ignores
    // what was typed and takes the number in the CPF field.
    const form = {
      ...formularioDoPrestador(),
      nome: 'Ana',
      cpf: '111',
      funcoes: ['Vigilante'],
      pixChave: 'outra',
      autorizaTrocas: true,
    }
    expect(errosDoPrestador(form, {}, [])).toMatchObject({
      cnv: expect.stringContaining('CNV'),
      reciclagem: expect.stringContaining('reciclagem'),
    })
    // Turning the authorisation on for someone who did not have it records who granted it, here
    // the author of the save.
    expect(prestadorParaGravar(form, null, {}, autor)).toMatchObject({
      pixChave: '111',
      autorizadorConcedidoPor: 'Rosa',
    })
    const jaTinha = pessoa('ana', { podeAutorizarSubstituicao: true })
    // When the permission was already there, the field is left out of the write altogether.
    // Sending it would replace the name of whoever first granted it with that of whoever happens
    // to save next.
    expect(prestadorParaGravar(form, jaTinha, {}, autor)).not.toHaveProperty('autorizadorConcedidoPor')
    // Withdrawing the permission has to write null: leaving the field out, as in the case above,
    // would keep the old name on the record.
    expect(prestadorParaGravar({ ...form, autorizaTrocas: false }, jaTinha, {}, autor)).toMatchObject({
      autorizadorConcedidoPor: null,
    })
    const bloqueada = { ...form, status: 'Bloqueado', motivoBloqueio: ' Faltou três vezes ' }
    expect(prestadorParaGravar(bloqueada, null, {}, autor).motivoBloqueio).toBe('Faltou três vezes')
    expect(prestadorParaGravar({ ...bloqueada, status: 'Ativo' }, null, {}, autor).motivoBloqueio).toBe('')
    // The equal name is not reported, and a daily rate going from 0 to 15000 cents is. Zero has to
    // be compared as a value, not skipped as if it were missing.
    expect(
      mudancasDoPrestador({ nome: 'A', diariaPadraoCentavos: 0 }, { nome: 'A', diariaPadraoCentavos: 15000 }),
    ).toHaveLength(1)
  })
  test('a chave acompanha o CPF corrigido por quem a pode trocar; a que ficou com outro número espera por alguém', () => {
    const [certo, antigo, novo] = ['529.982.247-25', '111.444.777-35', '390.533.447-05']
    // Builds the form from the stored record and then applies the edit, as a screen would. Saving
    // can then compare the old record with the new form, which is what decides whether the key
    // follows the CPF.
    const gravada = (guardado: Partial<Prestador>, mudanca: object = {}) => {
      const ficha = pessoa('ana', { cpf: certo, pixTipo: 'cpf', ...guardado })
      return prestadorParaGravar({ ...formularioDoPrestador(ficha), ...mudanca }, ficha, {}, autor).pixChave
    }
    // The stored key has the same digits as the old CPF, only without punctuation, so it counts as
    // that CPF and moves to the new one.
    expect(gravada({ pixChave: '52998224725' }, { cpf: novo })).toBe(novo)
    // A key that already differed from the CPF is not corrected silently by an unrelated save. It
    // changes once someone edits the key, as in the next case.
    expect(gravada({ pixChave: antigo })).toBe(antigo)
    expect(gravada({ pixChave: antigo }, { pixChave: certo })).toBe(certo)
    // Changing the type to CPF is itself a choice of key, so the e-mail gives way to the CPF on
    // the record.
    expect(gravada({ pixTipo: 'email', pixChave: 'ana@x.com' }, { pixTipo: 'cpf' })).toBe(certo)
  })
  // The right can come from the main role or from an extra one: Financeiro as an extra opens it to
  // Operacional. Admin as an extra does not.
  test.each([
    ['Operacional', ['Financeiro'], true],
    ['Operacional', ['Admin'], false],
    ['Financeiro', [], true],
  ])('%s com %j troca o PIX: %s', (papel, extras, pode) => {
    expect(podeTrocarPix(papel, extras)).toBe(pode)
    // With a key already on the record, the lock is the exact opposite of the right to change it.
    expect(pixTravado({ pixChave: 'x' }, pode)).toBe(!pode)
  })
})

/**
 * Nothing in this suite clears the server between tests, so they mostly keep their ids apart.
 * Assertions over a whole collection or folder depend on what ran before, which matters when a
 * test is added or moved.
 */
const servidor = await abrirServidorDosTestes()
const { banco } = servidor
const RAIZ = 'orgs/alfa'
/**
 * Two sessions with different roles. The same request sent through each shows what the role alone
 * decides, while the server's own database handle sets up the scene and reads the result.
 */
const admin = await abrirPagina(servidor, 'Admin')
const operacao = await abrirPagina(servidor, 'Operacional')
afterAll(() => Promise.all([admin.fechar(), operacao.fechar()]))
/**
 * Calls the server action as the person signed in on the given page, so permission is judged by
 * that session. The type import gives the call its signature, and the cast lets each test send a
 * loose object with just the fields its action needs.
 */
const agir = (pagina: PaginaDeTeste, pedido: object) =>
  noServidor<typeof import('./servidor/acaoDoPrestador.funcao')>('acaoDoPrestador', { nuvem: pagina.nuvem })(
    pedido as never,
  )
const ficha = (id: string) => banco.ler<Prestador>(`${RAIZ}/prestadores/${id}`)

test('a operação corrige a ficha e não a chave de quem já recebe; quem decide o pedido é quem cuida do dinheiro', async () => {
  // The "em" value identifies the request. Approval must quote it, so that a decision taken over
  // an old screen cannot fall on a newer request.
  const pedido = { pixTipo: 'celular', pixChave: '21999990000', em: 'p1' }
  await banco.gravar(`${RAIZ}/prestadores/ana`, {
    nome: 'Ana',
    pixTipo: 'cpf',
    pixChave: '111',
    alteracaoPendente: pedido,
  })
  // This writes from the page straight to the database, not through the server action, so the
  // refusals below come from the database's own checks and not from a form.
  const gravar = (dados: Partial<Prestador>) =>
    novoLote(operacao.banco)
      .atualizar(documentoPorCaminho(operacao.banco, `${RAIZ}/prestadores/ana`), dados)
      .confirmar()
  await gravar({ telefone: '21' })
  await expect(gravar({ pixChave: 'minha' })).rejects.toMatchObject({ code: 'permission-denied' })
  // A chave é o CPF: com outro número, o dinheiro iria para outra pessoa. O que já é a chave pode entrar na ficha.
  await expect(gravar({ cpf: '222' })).rejects.toMatchObject({ code: 'permission-denied' })
  // "1-11" has the same digits as the key "111", so the CPF and the key still agree and the write
  // passes, unlike "222" just above.
  await gravar({ cpf: '1-11' })
  // Juntada a outra, as diárias dela passariam a sair na chave da outra.
  for (const doServidor of [{ antifraudeLiberadoPor: 'Rosa' }, { juntadaEm: 'outra' }])
    await expect(gravar(doServidor)).rejects.toMatchObject({ code: 'permission-denied' })
  await expect(agir(operacao, { acao: 'aprovarPedido', prestadorId: 'ana', pedidoEm: 'p1' })).rejects.toMatchObject({
    code: 'permission-denied',
  })
  // Even Admin is refused when the quoted request is p0 and the stored one is p1. The pending
  // request must survive this call, because the next one approves it.
  await expect(agir(admin, { acao: 'aprovarPedido', prestadorId: 'ana', pedidoEm: 'p0' })).rejects.toThrow(
    'mudou o pedido',
  )
  await agir(admin, { acao: 'aprovarPedido', prestadorId: 'ana', pedidoEm: 'p1' })
  const ana = await ficha('ana')
  // The former key is kept beside the new one, so whoever pays can see what it replaced. The
  // request itself leaves the record, which keeps it from being approved twice.
  expect(ana).toMatchObject({ pixChave: '21999990000', pixAlteradoPeloLink: { deChave: '111' } })
  expect(ana).not.toHaveProperty('alteracaoPendente')
  const [historia] = await banco.buscar<HistoricoDoPrestador>(`${RAIZ}/prestadores_historico`)
  // The history keeps the keys masked, with at most their last four characters: "21999990000"
  // becomes "••••0000", and "111", being shorter, shows whole after the dots.
  expect(historia!.mudancas).toEqual([
    { campo: 'Chave PIX (pedido aprovado)', de: 'CPF ••••111', para: 'Celular ••••0000' },
  ])

  // Quem paga fica sabendo da chave que alguém trocou na ficha, e não da que só se escreveu de outro modo.
  const trocada = async (pixChave: string) => {
    const caminho = documentoPorCaminho(admin.banco, `${RAIZ}/prestadores/ana`)
    await novoLote(admin.banco).atualizar(caminho, { pixChave }).confirmar()
    // The mark of who changed the key is set by a trigger that runs after the write is confirmed.
    // Reading without this wait could find the record before the trigger had touched it.
    await servidor.gatilhos.esperar()
    return (await ficha('ana'))?.pixTrocadoNaFicha?.por
  }
  // The order of the two calls matters. The first rewrites the key already stored with other
  // punctuation and leaves no mark; the second brings a different number and leaves the author's.
  expect([await trocada('(21) 99999-0000'), await trocada('21988880000')]).toEqual([undefined, expect.any(String)])
})

test('a chave pedida do tipo CPF é a do CPF da ficha, ainda que ele se corrija depois do pedido', async () => {
  const [errado, certo] = ['111.444.777-35', '529.982.247-25']
  const pedido = { pixTipo: 'cpf', pixChave: errado, em: 'p1' }
  // The record already has the right CPF while the pending request still carries the wrong one.
  // Approval must therefore read the CPF at that moment, not copy the key out of the request.
  const rui = { nome: 'Rui', cpf: certo, pixTipo: 'email', pixChave: 'rui@x.com', alteracaoPendente: pedido }
  await banco.gravar(`${RAIZ}/prestadores/rui`, rui)
  await agir(admin, { acao: 'aprovarPedido', prestadorId: 'rui', pedidoEm: 'p1' })
  expect(await ficha('rui')).toMatchObject({ pixTipo: 'cpf', pixChave: certo })
})

test('corrigido o CPF depois do pedido, quem aprova vê o número que vai receber, e que não é o de então', () => {
  // The requested key stays the same and the CPF on the record varies, so any difference in the
  // question comes from comparing the two.
  const aprovar = (cpf: string) =>
    perguntaDeAprovar(
      pessoa('rui', { cpf, alteracaoPendente: { pixTipo: 'cpf', pixChave: '111.444.777-35', em: '2026-10-20' } }),
    )
  const corrigida = aprovar('529.982.247-25')
  // The mask takes the last four characters of the formatted CPF, punctuation included:
  // "529.982.247-25" ends in "7-25". It is the current CPF that shows, not the one in the request.
  expect(corrigida.detalhes).toContainEqual({ rotulo: 'Chave PIX nova', valor: 'CPF ••••7-25' })
  expect(corrigida.aviso).toContain('O CPF desta ficha mudou depois do pedido')
  // The same digits without punctuation are the same CPF, so no warning appears.
  expect(aprovar('11144477735').aviso).not.toContain('O CPF desta ficha mudou')
})

test('quem põe outra foto na ficha não escolhe desde quando ela lá está: é com ela que se compara quem pede uma chave', async () => {
  const velha = '2020-01-01T10:00:00.000Z'
  await banco.gravar(`${RAIZ}/prestadores/lia`, { nome: 'Lia', fotoUrl: 'dela.jpg', biometriaAtualizadaEm: velha })
  const doc = documentoPorCaminho(operacao.banco, `${RAIZ}/prestadores/lia`)
  // Writes as Operacional and returns just the day of the face's date, its first ten characters,
  // since the exact time set on the server is not known here.
  const desde = async (dados: Partial<Prestador>) => {
    await novoLote(operacao.banco).atualizar(doc, dados).confirmar()
    return (await ficha('lia'))!.biometriaAtualizadaEm!.slice(0, 10)
  }
  expect(await desde({ telefone: '21' })).toBe('2020-01-01')
  expect(await desde({ fotoUrl: 'minha.jpg' })).not.toBe('2020-01-01')
  // Sending the old date outright does not bring it back. The photo was replaced in the previous
  // step, and an old date would make the new face look long established to whoever approves a
  // request.
  expect(await desde({ biometriaAtualizadaEm: velha })).not.toBe('2020-01-01')
})

test('quem aprova sabe que o rosto da ficha é novo, e com ele as duas fotos, ou que a chave já mudou depois do pedido', () => {
  const aviso = (biometriaAtualizadaEm?: string) =>
    perguntaDeAprovar(
      pessoa('ana', { biometriaAtualizadaEm, alteracaoPendente: { telefone: '21', em: '2026-10-20T10:00:00.000Z' } }),
    ).aviso
  // A face changed two days before the request or one day after it is new enough to warn. One from
  // about five months earlier, or with no date, gives no warning.
  for (const em of ['2026-10-18T10:00:00.000Z', '2026-10-21T10:00:00.000Z'])
    expect(aviso(em)).toContain('as duas fotos são dela')
  expect([aviso('2026-05-01T10:00:00.000Z'), aviso()]).toEqual([undefined, undefined])

  const comChave = (pixChave: string) =>
    perguntaDeAprovar(
      pessoa('ana', {
        pixChave,
        alteracaoPendente: { pixChave: 'nova@x.com', chaveDeEntao: '529.982.247-25', em: '2026-10-20' },
      }),
    ).aviso
  // The warning compares the present key with the one noted when the request was made. The mask
  // shows the last four characters, so an address ending in "x.com" appears as "••••.com".
  expect(comChave('outra@x.com')).toContain('já mudou depois do pedido, para ••••.com')
  // The key is the same CPF written without punctuation, so it has not changed since the request.
  expect(comChave('52998224725')).not.toContain('já mudou')
})

test('o cadastro barrado entra com ficha e rosto de uma vez, ou não entra', async () => {
  const caso = (cpf: string): Partial<BloqueioDeCadastro> => ({
    nome: 'Bia',
    pendente: { nome: 'Bia', cpf, telefone: '21', funcoes: ['Copa'], descriptor: descritorDeExemplo('bia') },
  })
  await banco.gravar(`${RAIZ}/cadastro_bloqueios/b1`, caso('529.982.247-25'))
  // Both cases carry the same CPF. Accepting the first ties the number to a record, and the second
  // must then be refused.
  await banco.gravar(`${RAIZ}/cadastro_bloqueios/b2`, caso('529.982.247-25'))
  const { prestadorId } = (await agir(operacao, { acao: 'aceitarBloqueio', bloqueioId: 'b1' })) as {
    prestadorId: string
  }
  expect(await ficha(prestadorId)).toMatchObject({ provisorio: true, temBiometria: true, origemCadastro: 'link' })
  const rostos = await banco.buscar<BiometriaFacial>(`${RAIZ}/biometria_eventos`, {
    filtros: [['funcionarioId', '==', prestadorId]],
  })
  // The list must match in length too, so this also proves that one face was created, not several.
  expect(rostos).toMatchObject([{ ativo: true }])
  await expect(agir(operacao, { acao: 'aceitarBloqueio', bloqueioId: 'b2' })).rejects.toThrow('já tem a ficha de Bia')
  // The refused acceptance leaves its pending data in place. Had it been cleared before the
  // failure, the case could no longer be decided.
  expect((await banco.ler<BloqueioDeCadastro>(`${RAIZ}/cadastro_bloqueios/b2`))!.pendente).toBeTruthy()
})

test('juntar leva presenças e escalas; excluir tira só das noites que ainda vêm', async () => {
  // The block sits on the record that goes away. The one that stays must inherit it, or merging
  // would be a way of lifting a block.
  const bloqueio = { status: 'Bloqueado', motivoBloqueio: 'Faltou três vezes' }
  await banco.gravar(`${RAIZ}/prestadores/um`, { nome: 'um', status: 'Ativo' })
  await banco.gravar(`${RAIZ}/prestadores/dois`, { nome: 'dois', ...bloqueio })
  const membro = { prestadorId: 'dois', nome: 'dois', funcao: 'Copa' }
  const noite = (data: string) => ({
    localId: 'l',
    localNome: 'Clube',
    data,
    status: 'Planejado',
    escalados: [membro],
    vagas: [],
  })
  // Yesterday's event is still "Planejado", so it is open although its date has passed. That is
  // what holds the merge back; tomorrow's, equally open, does not.
  await banco.gravar(`${RAIZ}/eventos/ontem`, noite(somarDias(hoje(), -1)))
  await banco.gravar(`${RAIZ}/eventos/amanha`, noite(somarDias(hoje(), 1)))
  // The id joins event and provider, "ontem__dois". Moving the attendance to another person
  // therefore means a new document, and each place that quotes the old id has to follow.
  await banco.gravar(`${RAIZ}/eventos_presencas/ontem__dois`, {
    eventoId: 'ontem',
    prestadorId: 'dois',
    diariaCentavos: 100,
    data: somarDias(hoje(), -1),
  })
  // The payment batch quotes the attendance in three ways: in a list, as the value of a link, and
  // as a key inside the receipt. The entry "outra" belongs to someone else and must come through
  // untouched.
  await banco.gravar(`${RAIZ}/eventos_remessas/r1`, {
    data: hoje(),
    presencaIds: ['ontem__dois', 'outra'],
    vinculos: { R000001P00001: 'ontem__dois' },
    recibo: { porPresenca: { ontem__dois: { brutoCentavos: 100 } } },
  })
  const reservas = async () =>
    (await banco.ler<ModeloDeEquipe>(`${RAIZ}/eventos_modelos/sabado`))!.vagas[0]!.reservadaPara!.map(
      r => r.prestadorId,
    )
  await banco.gravar(`${RAIZ}/eventos_modelos/sabado`, { nome: 'Sábado', vagas: [{ reservadaPara: [membro] }] })
  const pedido = { acao: 'juntar', manterId: 'um', sairIds: ['dois'], rostoDe: 'um', pixDe: 'um' }
  // Um tablet sem rede ainda pode ter a saída dele.
  const naNoite = 'dois está na equipe de Clube, que ainda não foi encerrado. Junte as fichas depois.'
  expect(await agir(admin, { ...pedido, ensaio: false })).toMatchObject({ ok: false, motivos: [naNoite] })
  await banco.atualizar(`${RAIZ}/eventos/ontem`, { status: 'Encerrado' })
  // The rehearsal answers with what the merge would involve, one attendance worth 100 cents, so it
  // can be shown before anyone confirms.
  expect(await agir(admin, { ...pedido, ensaio: true })).toMatchObject({
    ok: true,
    antes: { presencas: 1, diariasCentavos: 100 },
  })
  await agir(admin, { ...pedido, ensaio: false })
  expect(await banco.ler(`${RAIZ}/eventos_presencas/ontem__um`)).toMatchObject({ prestadorId: 'um' })
  expect(await banco.ler(`${RAIZ}/eventos_presencas/ontem__dois`)).toBeNull()
  // The merged record is not erased: it becomes inactive and points to the one that took its
  // place.
  expect(await ficha('dois')).toMatchObject({ status: 'Inativo', juntadaEm: 'um' })
  expect(await ficha('um')).toMatchObject(bloqueio)
  expect(await reservas()).toEqual(['um'])
  // A remessa que a pagou continua a achá-la, e o INSS do mês, a contá-la.
  expect(await banco.ler(`${RAIZ}/eventos_remessas/r1`)).toMatchObject({
    presencaIds: ['ontem__um', 'outra'],
    vinculos: { R000001P00001: 'ontem__um' },
    recibo: { porPresenca: { ontem__um: { brutoCentavos: 100 } } },
  })

  expect(await agir(admin, { acao: 'excluir', prestadorId: 'um' })).toMatchObject({ retirado: 1 })
  const escalados = async (id: string) =>
    (await banco.ler<Evento>(`${RAIZ}/eventos/${id}`))!.escalados.map(e => e.prestadorId)
  // Deletion takes the person out of tomorrow's team and leaves yesterday's as it was, since that
  // work was done. This is the single removal counted above.
  expect([await escalados('ontem'), await escalados('amanha')]).toEqual([['um'], []])
  expect(await reservas()).toEqual([])
})

test('juntar não perde o CPF, o rosto, a chave, a diária nem a história de quem sai', async () => {
  const cpf = '111.444.777-35'
  // The record that stays has the least data: no CPF, key or face. Whatever it holds at the end
  // has come from the other one.
  await banco.gravar(`${RAIZ}/prestadores/porta`, { nome: 'Caio Reis', provisorio: true, alteracaoPendente: null })
  await banco.gravar(`${RAIZ}/prestadores/velha`, {
    nome: 'Caio Reis',
    cpf,
    telefone: '21',
    pixTipo: 'cpf',
    pixChave: cpf,
    temBiometria: true,
    alteracaoPendente: { telefone: '22', em: 'p1' },
  })
  // The CPF is held by a reservation whose id is built from its digits and which points to its
  // owner. Merging has to hand it over, which the later refusal of another record with the same
  // CPF puts to the test.
  await banco.gravar(`${RAIZ}/chaves_prestadores/${idDaReserva('alfa', 'documento', '11144477735')}`, { ref: 'velha' })
  await banco.gravar(`${RAIZ}/biometria_eventos/r1`, { funcionarioId: 'velha', ativo: true })
  await banco.gravar(`${RAIZ}/prestadores_historico/h1`, { prestadorId: 'velha', em: 'x', mudancas: [] })
  const linha = (prestadorId: string, confirmacao: string) => ({
    prestadorId,
    nome: 'Caio',
    funcao: 'Copa',
    confirmacao,
  })
  // Both records are on the same team with opposite answers, and their daily rates below differ
  // too. After the merge a single line must remain, with the confirmation and the 300 cents of the
  // one that leaves.
  await banco.gravar(`${RAIZ}/eventos/festa`, {
    localId: 'l',
    data: somarDias(hoje(), 3),
    status: 'Planejado',
    escalados: [linha('porta', 'recusado'), linha('velha', 'confirmado')],
    vagas: [{ funcao: 'Copa', quantidade: 1, reservadaPara: [{ prestadorId: 'velha', nome: 'Caio' }] }],
  })
  await banco.gravar(`${RAIZ}/eventos_valores/festa`, {
    escalados: [
      { prestadorId: 'porta', diariaCentavos: 100 },
      { prestadorId: 'velha', diariaCentavos: 300 },
    ],
  })
  // The face and the key are asked from "porta", which has neither. The merge is still expected to
  // bring those of "velha" rather than lose them.
  const juntar = (mais: object = {}, pagina = admin) =>
    agir(pagina, {
      acao: 'juntar',
      manterId: 'porta',
      sairIds: ['velha'],
      rostoDe: 'porta',
      pixDe: 'porta',
      ensaio: false,
      ...mais,
    })
  // A pending request stops the merge with a reason instead of an exception, and once it is
  // decided the same call goes through.
  expect(await juntar()).toMatchObject({ ok: false, motivos: [expect.stringContaining('decida-o antes')] })
  await banco.atualizar(`${RAIZ}/prestadores/velha`, { alteracaoPendente: null })
  expect(await juntar()).toMatchObject({ ok: true })
  const comORostoDeOutra = { temBiometria: true, biometriaAtualizadaEm: expect.any(String) }
  expect(await ficha('porta')).toMatchObject({ cpf, telefone: '21', pixChave: cpf, ...comORostoDeOutra })
  expect(await banco.ler(`${RAIZ}/biometria_eventos/r1`)).toMatchObject({ funcionarioId: 'porta', ativo: true })
  expect(await banco.ler(`${RAIZ}/prestadores_historico/h1`)).toMatchObject({ prestadorId: 'porta' })
  expect(await banco.ler(`${RAIZ}/eventos/festa`)).toMatchObject({
    escalados: [{ prestadorId: 'porta', confirmacao: 'confirmado' }],
    vagas: [{ reservadaPara: [{ prestadorId: 'porta' }] }],
  })
  expect(await banco.ler(`${RAIZ}/eventos_valores/festa`)).toMatchObject({
    escalados: [{ prestadorId: 'porta', diariaCentavos: 300 }],
  })
  // O CPF continua preso à pessoa: outra ficha não o toma.
  await banco.gravar(`${RAIZ}/cadastro_bloqueios/b3`, { pendente: { nome: 'Outro', cpf, funcoes: [], descriptor: [] } })
  await expect(agir(admin, { acao: 'aceitarBloqueio', bloqueioId: 'b3' })).rejects.toThrow('já tem a ficha de Caio')

  // Juntar a uma ficha com outra chave mandaria para ela as diárias de quem sai.
  await banco.gravar(`${RAIZ}/prestadores/outra`, { nome: 'Caio Reis', pixTipo: 'email', pixChave: 'eu@x.com' })
  await expect(juntar({ manterId: 'outra', sairIds: ['porta'] }, operacao)).rejects.toThrow('chaves PIX diferentes')

  const foto = (id: string) =>
    servidor.arquivos.guardar({ caminho: `${RAIZ}/prestadores/${id}/pedido-1.jpg`, bytes: Buffer.from(id) })
  // The last id has files and records but no provider document: it stands for someone deleted
  // earlier whose papers were left behind.
  for (const id of ['porta', 'velha', 'outra', 'excluida-antes']) {
    await foto(id)
    await banco.gravar(`${RAIZ}/prestadores_fiscal/${id}`, { prestadorId: id, nit: '1' })
    await banco.gravar(`${RAIZ}/prestadores_links/${id}`, { salvamentos: 1 })
  }
  await banco.atualizar(`${RAIZ}/prestadores/outra`, { fotoUrl: `${RAIZ}/prestadores/outra/pedido-1.jpg` })
  // Returns the owners of what is left: first of photos, then of tax records and links. In
  // "orgs/alfa/prestadores/porta/pedido-1.jpg" the owner is piece 3 of the path, counting from
  // zero.
  const restam = async () => {
    const fotos = (await servidor.arquivos.listar(`${RAIZ}/prestadores`)).map(({ caminho }) => caminho.split('/')[3])
    const registros = ['prestadores_fiscal', 'prestadores_links'].map(colecao => banco.buscar(`${RAIZ}/${colecao}`))
    return [fotos, ...(await Promise.all(registros)).map(lista => lista.map(({ id }) => id).sort())]
  }
  // A declaração que a Polícia Federal deu dela também é um papel da pessoa.
  const declaracao = { caminho: `${RAIZ}/pessoal/declaracoes-pf/porta/1-declaracao.pdf`, tipo: 'application/pdf' }
  await servidor.arquivos.guardar({ ...declaracao, bytes: new Uint8Array([1]) })
  await agir(admin, { acao: 'excluir', prestadorId: 'porta' })
  expect(await servidor.arquivos.listar(`${RAIZ}/pessoal`)).toEqual([])
  // Deleting a person also deletes the records once merged into theirs, so "velha" goes together
  // with "porta".
  expect([await ficha('porta'), await ficha('velha')]).toEqual([null, null])
  const comAsAntigas = ['excluida-antes', 'outra']
  expect(await restam()).toEqual([comAsAntigas, comAsAntigas, comAsAntigas])
  // De madrugada saem também as de quem foi excluído sem isto.
  vi.setSystemTime(Date.now() + 8 * 86_400_000)
  await servidor.rotinas.rodar('esquecerExcluidos', 'alfa')
  vi.useRealTimers()
  expect(await restam()).toEqual([['outra'], ['outra'], ['outra']])
  expect(await banco.ler(`${RAIZ}/eventos/festa`)).toMatchObject({ escalados: [], vagas: [{ reservadaPara: [] }] })
})

test('de quem se exclui não ficam o e-mail nem o telefone no que se mandou; os que são também de um cliente, sim', async () => {
  const dela = { email: 'eva@x.com', telefone: '(21) 97777-0000' }
  // The client's e-mail and phone are kept in two different collections below, so both have to be
  // consulted before a provider's contact is wiped.
  const deClientes = { email: 'contas@casa.com', telefone: '(21) 98888-0000' }
  await banco.gravar(`${RAIZ}/contatos_dos_clientes/c`, {
    contatosPorSetor: { financeiro: { contatos: [{ email: deClientes.email }] } },
  })
  await banco.gravar(`${RAIZ}/eventos_clientes/c`, { nome: 'Casa', contatos: [{ whatsapp: deClientes.telefone }] })
  for (const [id, { email, telefone }] of Object.entries({ dela, deClientes })) {
    await banco.gravar(`${RAIZ}/prestadores/${id}`, { nome: id, email, telefone })
    await banco.gravar(`${RAIZ}/emails_enviados/${id}`, { para: email, assunto: 'Convite' })
    // The conversation key is derived from the phone, so wiping the phone alone would still leave
    // a trace of the number.
    await banco.gravar(`${RAIZ}/wa_fila/${id}`, { estado: 'enviado', telefone, chave: chaveDaConversa(telefone) })
    await agir(admin, { acao: 'excluir', prestadorId: id })
  }
  await servidor.gatilhos.esperar()
  const mandado = (id: string) =>
    Promise.all([`emails_enviados/${id}`, `wa_fila/${id}`].map(um => banco.ler(`${RAIZ}/${um}`)))
  expect(await mandado('dela')).toMatchObject([{ para: '' }, { telefone: '', chave: '' }])
  expect(await mandado('deClientes')).toMatchObject([{ para: deClientes.email }, { telefone: deClientes.telefone }])
})

test('removida a foto, sai o retrato e o arquivo dele, e a porta continua a reconhecer o rosto', async () => {
  const guardar = async (id: string) =>
    servidor.arquivos.endereco(
      await servidor.arquivos.guardar({ caminho: `${RAIZ}/prestadores/${id}/rosto.png`, bytes: Buffer.from(id) }),
    )
  await banco.gravar(`${RAIZ}/prestadores/nina`, { nome: 'Nina', fotoUrl: await guardar('nina') })
  // O endereço é um campo da ficha: o arquivo de outra pessoa fica.
  const rosto = { funcionarioId: 'nina', ativo: true, descriptor: [1], fotoUrl: await guardar('zeca') }
  await banco.gravar(`${RAIZ}/biometria_eventos/r-nina`, rosto)
  await agir(operacao, { acao: 'removerFoto', prestadorId: 'nina' })
  expect(await ficha('nina')).not.toHaveProperty('fotoUrl')
  // The face stays active and keeps its descriptor, which is what recognition needs. Only the
  // photo address goes.
  expect(await banco.ler(`${RAIZ}/biometria_eventos/r-nina`)).toMatchObject({ ...rosto, fotoUrl: null })
  const ficaram = (await servidor.arquivos.listar(`${RAIZ}/prestadores`)).map(({ caminho }) => caminho.split('/')[3])
  expect(ficaram).toContain('zeca')
  expect(ficaram).not.toContain('nina')
})

test('quem muda de nome é chamado pelo de hoje à porta, e na equipe das noites que ainda vêm', async () => {
  // The two people on the team share the old name, so a rename that searched by name instead of id
  // would change the wrong one too.
  const naNoite = (data: string, mais: Partial<Evento> = {}) => ({
    ...{ localId: 'l', localNome: 'Clube', data, status: 'Planejado', ...mais },
    // Cada vez que se salva a noite, quem tem lugar reservado entra na equipe como está na reserva.
    vagas: [{ funcao: 'Copa', quantidade: 1, reservadaPara: [{ prestadorId: 'lia', nome: 'Pedro Sá' }] }],
    escalados: ['lia', 'outro'].map(prestadorId => ({ prestadorId, nome: 'Pedro Sá', funcao: 'Copa' })),
  })
  await banco.gravar(`${RAIZ}/prestadores/lia`, { nome: 'Pedro Sá' })
  const rosto = { funcionarioId: 'lia', nome: 'Pedro Sá', ativo: true, descriptor: descritorDeExemplo('lia') }
  await banco.gravar(`${RAIZ}/biometria_eventos/r-lia`, rosto)
  await banco.gravar(`${RAIZ}/eventos/da-lia`, naNoite(somarDias(hoje(), 7)))
  await banco.gravar(`${RAIZ}/eventos/encerrado`, naNoite(hoje(), { status: 'Encerrado' }))
  await banco.atualizar(`${RAIZ}/prestadores/lia`, { nome: 'Lia Sá' })
  await servidor.gatilhos.esperar()
  // The light collection keeps faces in lists inside its documents, so they are flattened before
  // looking for one person. A document without a list counts as empty.
  const naPorta = (await banco.buscar(`${RAIZ}/biometria_eventos_leve`)).flatMap(({ rostos = [] }) => rostos)
  expect(naPorta.find(({ funcionarioId }) => funcionarioId === 'lia')?.nome).toBe('Lia Sá')
  const nomes = async (id: string) => {
    const { escalados, vagas } = (await banco.ler<Evento>(`${RAIZ}/eventos/${id}`))!
    return [...escalados, ...vagas[0]!.reservadaPara!].map(({ nome }) => nome)
  }
  // The order is the team and then the reserved places: Lia renamed, the namesake untouched, Lia
  // renamed again. In the closed event the names stay as they were on the night.
  expect(await nomes('da-lia')).toEqual(['Lia Sá', 'Pedro Sá', 'Lia Sá'])
  expect(await nomes('encerrado')).toEqual(['Pedro Sá', 'Pedro Sá', 'Pedro Sá'])
})

test('um caso já decidido não se decide de novo; do recusado fica o nome, e ele pode ser liberado', async () => {
  const fotoTentativaUrl = `${RAIZ}/cadastro_bloqueios/b5/retrato-1.jpg`
  await servidor.arquivos.guardar({ caminho: fotoTentativaUrl, bytes: Buffer.from('foto') })
  // The case had already been released once. Refusing it must undo that release as well, or the
  // person would be refused and released at the same time.
  const caso = { nome: 'Lia', telefone: '21', fotoTentativaUrl, pendente: { nome: 'Lia' }, liberadoEm: 'ontem' }
  await banco.gravar(`${RAIZ}/cadastro_bloqueios/b5`, caso)
  await agir(admin, { acao: 'recusarBloqueio', bloqueioId: 'b5' })
  const recusado = await banco.ler(`${RAIZ}/cadastro_bloqueios/b5`)
  expect(recusado).toMatchObject({ nome: 'Lia', decisao: 'recusado', pendente: null, liberadoEm: null })
  for (const campo of ['telefone', 'fotoTentativaUrl']) expect(recusado).not.toHaveProperty(campo)
  expect(await servidor.arquivos.listar(`${RAIZ}/cadastro_bloqueios/b5`)).toEqual([])
  await agir(admin, { acao: 'liberarBloqueio', bloqueioId: 'b5' })
  const liberado = await banco.ler(`${RAIZ}/cadastro_bloqueios/b5`)
  expect(liberado).toMatchObject({ liberadoEm: expect.any(String) })
  // Releasing removes the refusal, so the case is open again. An accepted case, tested next, can
  // be neither refused nor released.
  expect(liberado).not.toHaveProperty('decisao')
  await banco.gravar(`${RAIZ}/cadastro_bloqueios/b4`, { nome: 'Ivo', decisao: 'aceito' })
  for (const acao of ['recusarBloqueio', 'liberarBloqueio'])
    await expect(agir(admin, { acao, bloqueioId: 'b4' })).rejects.toThrow('já foi decidido')
})

test('o demonstrativo de quem só vê algumas casas diz que pode faltar trabalho', () => {
  const extrato = extratoDoMesDoPrestador('ana', '2026-10', [], [], '2026-10-20')
  const marca = { empresa: 'Grupo' }
  // Only the flag for partial view changes between the two papers, so the sentence found in one
  // and not in the other depends on it alone.
  const papel = (soAlgumasCasas: boolean) =>
    montarDemonstrativo({ prestador: pessoa('ana'), extrato, veValores: true, soAlgumasCasas, marca })
  expect([papel(true), papel(false)].map(html => html.includes('pode ter trabalhado noutras'))).toEqual([true, false])
})

test('quem exclui alguém bloqueado sabe que o bloqueio vai com a ficha', () => {
  expect(avisoDaExclusao({ status: 'Ativo' }, 0)).toBeUndefined()
  // The pattern is anchored at the start: the daily rates come first, in the singular for one, and
  // the block is mentioned after them.
  expect(avisoDaExclusao({ status: 'Bloqueado' }, 1)).toMatch(/^1 diária .* O bloqueio vai com a ficha/)
})

test('a mediana da porta só existe com três leituras', () => {
  const leituras = (...confiancas: number[]) => confiancas.map(confiancaFacial => ({ confiancaFacial }))
  // The reading of 0 is left out, which leaves 0.6, 0.7 and 0.8. Their median is 0.7, and the
  // result is 1 minus that, about 0.3. With two readings there is no result.
  expect(medianaDaPorta(leituras(0.7, 0.8, 0.6, 0))).toBeCloseTo(0.3)
  expect(medianaDaPorta(leituras(0.7, 0.8))).toBeNull()
})

test('dois homônimos com CPF não são uma ficha repetida', () => {
  const homonimo = (id: string, cpf: string) => pessoa(id, { nome: 'José Silva', cpf })
  // Same name, different CPFs: the numbers prove them to be two people, so the name alone must not
  // group them.
  const dois = [homonimo('a', '529.982.247-25'), homonimo('b', '111.444.777-35')]
  expect(gruposRepetidos(dois)).toEqual([])
  expect(gruposRepetidos([...dois, homonimo('c', '')])).toHaveLength(1)
})
