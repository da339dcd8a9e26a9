/*
 * Carries one night's report from its first records to the e-mail, against a test server with two
 * client pages and a test mailbox. beforeAll seeds the event n1, and the tests then move that same
 * night forward: writes refused and accepted, closing and correcting up to version 2, changes made
 * after closing, and delivery. They must run in this order, because the later ones start from the
 * documents and versions the earlier ones left. Calls on banco go straight to the server, while
 * ref goes through a page and meets that page's permissions.
 */
import {
  apagarDocumento,
  atualizarDocumento,
  criarDocumento,
  documentoPorCaminho,
  gravarDocumento,
} from '@nuvem/cliente/banco'
import { noServidor } from '@nuvem/cliente/funcoes'
import { abrirPagina } from '@nuvem/cliente/paraTestes'
import { abrirSmtpDeTeste } from '@nuvem/servidor/correio/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { RelatorioDaNoite, VersaoCongeladaDoRelatorio } from '../../tiposDaNoite'

const assinatura = { nome: 'Ana', cargo: '', em: '2026-10-21T08:40:00Z', rubricaDataUrl: 'data:image/png;base64,aGE=' }
const efetivoConfirmado = { resumo: [{ qtd: 1, funcao: 'Vigilante' }], por: 'Ana' }
const FOTO = 'data:image/jpeg;base64,aGE='
/**
 * Opened before the server, which receives its mail settings from smtp.variaveis.
 */
const smtp = await abrirSmtpDeTeste()
const servidor = await abrirServidorDosTestes({
  variaveis: smtp.variaveis,
  enderecoPublico: 'https://sistema.example',
})
const { banco, gatilhos } = servidor
const RAIZ = 'orgs/alfa'
const coordenacao = await abrirPagina(servidor, 'Operacional')
const financeiro = await abrirPagina(servidor, 'Financeiro')
afterAll(() => Promise.all([coordenacao.fechar(), financeiro.fechar(), smtp.fechar()]))
const { nuvem } = coordenacao
const agir = noServidor<typeof import('./relatorioDaNoite.funcao')>('relatorioDaNoite', { nuvem })
const enviar = noServidor<typeof import('./enviarRelatorioNoite.funcao')>('enviarRelatorioNoite', { nuvem })
/**
 * Called from the finance page, though the page's role plays no part: the function goes by the
 * token, then requires orgId and eventoId to match what the token resolves to.
 */
const abrirComoACasa = noServidor<typeof import('./relatorioNoitePublico.funcao')>('relatorioNoitePublico', {
  nuvem: financeiro.nuvem,
})
/**
 * Paths are relative to RAIZ, and `de` chooses whose page makes the call, so one document can be
 * tried under two roles.
 */
const ref = (caminho: string, de = coordenacao) => documentoPorCaminho(de.nuvem.banco, `${RAIZ}/${caminho}`)
const daNoite = { eventoId: 'n1', localId: 'l' }
const foto = { ...daNoite, clienteId: 'casa', secao: 'equipe', refId: null, dataUrl: FOTO, legenda: null }
const ocorrencia = {
  ...daNoite,
  texto: 'Uma briga',
  foto: null,
  autorNome: 'Operacional',
  em: '2026-10-21T02:00:00Z',
}

beforeAll(async () => {
  await banco.gravar(`${RAIZ}/eventos/n1`, {
    nome: '',
    localId: 'l',
    localNome: 'Clube',
    clienteId: 'casa',
    data: '2026-10-20',
    horaInicio: '21:00',
    status: 'Encerrado',
    vagas: [],
    escalados: [],
  })
  await banco.gravar(`${RAIZ}/eventos_clientes/casa`, { nome: 'Clube', email: 'casa@clube.example', contatos: [] })
  // The name, CPF and daily rate are seeded so that a later test can check that none of them
  // reaches the house.
  await banco.gravar(`${RAIZ}/eventos_presencas/n1__ana`, {
    ...daNoite,
    prestadorId: 'ana',
    prestadorNome: 'Ana Silva',
    cpf: '111.444.777-35',
    funcao: 'Vigilante',
    diariaCentavos: 15_000,
    entradaEm: '2026-10-21T00:00:00Z',
    saidaEm: null,
  })
})

test('quem fecha registra em nome próprio, e a situação do relatório é do servidor', async () => {
  const recusa = { code: 'permission-denied' }
  await expect(
    criarDocumento(ref('eventos_ocorrencias/x'), { ...ocorrencia, autorNome: 'Outra' }),
  ).rejects.toMatchObject(recusa)
  // Here the name is the page's own, so it is the role that gets refused.
  await expect(
    criarDocumento(ref('eventos_ocorrencias/x', financeiro), { ...ocorrencia, autorNome: 'Financeiro' }),
  ).rejects.toMatchObject(recusa)
  await criarDocumento(ref('eventos_ocorrencias/o1'), ocorrencia)
  // Once recorded, the text cannot be rewritten, not even from the page that created it.
  await expect(atualizarDocumento(ref('eventos_ocorrencias/o1'), { texto: 'Nada' })).rejects.toMatchObject(recusa)

  const guardado = { ...daNoite, clienteId: 'casa', data: '2026-10-20', publicoAproximado: 900 }
  // The same document without `status` is accepted right after, which pins the refusal on that one
  // field.
  await expect(
    gravarDocumento(ref('eventos_fechamentos/n1'), { ...guardado, status: 'fechado' }),
  ).rejects.toMatchObject(recusa)
  await gravarDocumento(ref('eventos_fechamentos/n1'), guardado)
  await criarDocumento(ref('eventos_fechamento_fotos/f1'), { ...foto, em: '1', porNome: 'Operacional' })
  await criarDocumento(ref('eventos_fechamento_fotos/f2'), { ...foto, em: '2', porNome: 'Operacional' })
  // Deleting a photo is still possible before the first closing; once version 1 exists, the same
  // call on f1 is denied.
  await apagarDocumento(ref('eventos_fechamento_fotos/f2'))
  // The headcount has not been confirmed yet, so closing fails, and the read that follows checks
  // that the failed attempt left no frozen version behind.
  await expect(agir({ eventoId: 'n1', pedido: { acao: 'fechar' } })).rejects.toThrow('Confirme o efetivo')
  expect(await banco.ler(`${RAIZ}/eventos_fechamento_versoes/n1_v1`)).toBeNull()
})

test('a casa vê a versão em vigor enquanto se corrige, sem CPF, nome ou dinheiro, e depois a nova', async () => {
  await atualizarDocumento(ref('eventos_fechamentos/n1'), { efetivoConfirmado, assinatura })
  // Two possible issuers: alfa is configured when the report closes and beta takes over
  // afterwards, to show which one the house goes on seeing.
  for (const id of ['alfa', 'beta']) await banco.gravar(`${RAIZ}/empresas/${id}`, { nome: id, cnpj: '' })
  await banco.mesclar(`${RAIZ}/config/eventos`, { empresaEmissoraId: 'alfa' })
  await expect(agir({ eventoId: 'n1', pedido: { acao: 'link' } })).rejects.toThrow('Feche o relatório primeiro')
  // Version 1 freezes 900 people, photo f1, occurrence o1 and Ana as the only presence.
  expect(await agir({ eventoId: 'n1', pedido: { acao: 'fechar' } })).toEqual({ versao: 1 })
  await expect(atualizarDocumento(ref('eventos_fechamentos/n1'), { publicoAproximado: 1 })).rejects.toThrow(
    'O relatório desta noite já foi fechado.',
  )
  const { token = '' } = await agir({ eventoId: 'n1', pedido: { acao: 'link' } })
  const link = { orgId: 'alfa', eventoId: 'n1', token }
  // Os eventos passam a outra empresa do grupo, e não esta noite.
  await banco.mesclar(`${RAIZ}/config/eventos`, { empresaEmissoraId: 'beta' })

  // O check-in de um tablet que estava sem rede.
  const tarde = { ...daNoite, prestadorId: 'rui', funcao: 'Copa', entradaEm: '2026-10-21T00:10:00Z' }
  // criadoEm is the present moment, so this record is newer than version 1 whatever its entradaEm
  // says.
  await banco.gravar(`${RAIZ}/eventos_presencas/n1__rui`, { ...tarde, saidaEm: null, criadoEm: new Date() })
  // The list copy is updated by triggers after the write; reading it without waiting could still
  // find the old state.
  await gatilhos.esperar()
  const naLista = () => banco.ler(`${RAIZ}/eventos_fechamentos_em_lista/n1`)
  expect(await naLista()).toMatchObject({ status: 'fechado', mudouDepois: true })

  await agir({ eventoId: 'n1', pedido: { acao: 'reabrir', motivo: 'O público foi outro nesta noite' } })
  await expect(apagarDocumento(ref('eventos_fechamento_fotos/f1'))).rejects.toMatchObject({
    code: 'permission-denied',
  })
  // Hiding takes the place of deleting: version 1 keeps only the id of f1, so the document has to
  // survive for that version to show it.
  await atualizarDocumento(ref('eventos_fechamento_fotos/f1'), { escondida: true })
  await atualizarDocumento(ref('eventos_fechamentos/n1'), { publicoAproximado: 1100 })
  await criarDocumento(ref('eventos_ocorrencias/o2'), { ...ocorrencia, texto: 'Chegou depois' })
  await expect(agir({ eventoId: 'n1', pedido: { acao: 'link' } })).rejects.toThrow('Conclua a correção')
  // The draft now has 1100 people, f1 hidden and o2 added, yet the link still opens version 1,
  // with 900, f1 and o1. Rui appears apart, in chegaramDepois, and the issuer is still alfa
  // because the frozen report's own issuer comes before the configured one.
  const primeira = await abrirComoACasa(link)
  expect(primeira).toMatchObject({
    fechamento: { versao: 1, status: 'fechado', publicoAproximado: 900 },
    presencas: [{ funcao: 'Vigilante' }],
    chegaramDepois: [{ funcao: 'Copa' }],
    marca: { empresa: 'alfa' },
  })
  expect(primeira.fotos.map(({ id }) => id)).toEqual(['f1'])
  expect(primeira.ocorrencias.map(({ id }) => id)).toEqual(['o1'])
  // Searches the whole serialized answer, so a leak in any field fails the test; the 15_000
  // centavos would show up as 15000.
  expect(JSON.stringify(primeira)).not.toMatch(/Ana Silva|111\.444|15000/)

  // The two changes are the attendance, 900 to 1100, and the hidden photo. The added occurrence o2
  // enters version 2 without counting as a change.
  expect(await agir({ eventoId: 'n1', pedido: { acao: 'concluir' } })).toEqual({ versao: 2, mudancas: 2 })
  const segunda = await abrirComoACasa(link)
  expect(segunda).toMatchObject({ fechamento: { versao: 2, publicoAproximado: 1100 }, marca: { empresa: 'alfa' } })
  // Rui is now among the frozen presences, so nobody is left in chegaramDepois.
  expect([segunda.presencas.length, segunda.chegaramDepois]).toEqual([2, []])
  expect(await naLista()).toMatchObject({ mudouDepois: null })
  expect(segunda.fechamento.alteracoes?.[0]).toMatchObject({
    mudancas: [{ campo: 'Público aproximado' }, { campo: 'Fotos' }],
  })
  expect([segunda.fotos.length, segunda.ocorrencias.length]).toEqual([0, 2])
  // Concluding a correction adds a version and leaves the earlier one as it was, with 900 people
  // and no correction reason.
  const v1 = await banco.ler<VersaoCongeladaDoRelatorio>(`${RAIZ}/eventos_fechamento_versoes/n1_v1`)
  expect(v1).toMatchObject({ motivoDaCorrecao: null, fechamento: { publicoAproximado: 900 } })

  // Each variant spoils one part of a valid link, and all three must get the same message, so the
  // answer does not tell which part was wrong.
  for (const errado of [{ token: `${token.slice(0, -1)}_` }, { orgId: 'beta' }, { eventoId: 'n2' }])
    await expect(abrirComoACasa({ ...link, ...errado })).rejects.toThrow('Este link não é válido ou já venceu.')
})

test('o que muda com o relatório fechado pede, na lista, que alguém o reabra, até voltar a ser o que a casa lê', async () => {
  const mudouDepois = async () => {
    await gatilhos.esperar()
    return (await banco.ler<RelatorioDaNoite>(`${RAIZ}/eventos_fechamentos_em_lista/n1`))?.mudouDepois
  }
  const corrigir = (funcao: string) => banco.mesclar(`${RAIZ}/eventos_presencas/n1__ana`, { funcao })
  // Version 2 has Ana as Vigilante. The flag follows the difference in content, not the mere fact
  // of a write: Copa raises it, and going back to Vigilante clears it.
  await corrigir('Copa')
  expect(await mudouDepois()).toBe(true)
  await corrigir('Vigilante')
  expect(await mudouDepois()).toBeNull()
  await banco.gravar(`${RAIZ}/eventos_ocorrencias/o3`, ocorrencia)
  expect(await mudouDepois()).toBe(true)
})

test('o e-mail leva o link da versão fechada, e só sai com ela concluída', async () => {
  expect(await enviar({ eventoId: 'n1', chave: 'primeiravez' })).toEqual({ ok: true, para: 'casa@clube.example' })
  const [carta] = smtp.cartas
  // o3 already exists by now, but the letter still counts 2 occurrences, because it speaks of
  // version 2 and not of the current records.
  expect(carta!.texto).toContain('2 profissional(is) em campo, 2 ocorrência(s)')
  const token = /\/relatorio-noite\/alfa\/n1\/(\w+)/.exec(carta!.texto)![1]!
  // Version 2 was frozen before the e-mail went out, so enviadoVia can only come from the live
  // report.
  expect((await abrirComoACasa({ orgId: 'alfa', eventoId: 'n1', token })).fechamento.enviadoVia).toBe('email')
  await agir({ eventoId: 'n1', pedido: { acao: 'reabrir', motivo: 'Faltou uma ocorrência do fim' } })
  // With a correction open, sending answers ok: false instead of throwing, and the mailbox still
  // holds just the first letter.
  expect(await enviar({ eventoId: 'n1', chave: 'segundavez' })).toMatchObject({ ok: false })
  expect(smtp.cartas).toHaveLength(1)
})
