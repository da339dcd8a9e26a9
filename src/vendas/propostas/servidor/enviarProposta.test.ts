/*
 * Tests sending against the test environment, signed in as 'Financeiro', and closes with two
 * refusals of the AI draft. Two doors to the database matter here: `banco` is the server's and
 * sets up or inspects documents, while `pagina.banco` writes as the page does and meets its access
 * rules. The base documents are written again before each test, and the tests change the proposal
 * from there. Expected totals come from the same pricing function the server uses, not from fixed
 * amounts.
 */
import { atualizarDocumento, documentoPorCaminho } from '@nuvem/cliente/banco'
import { noServidor } from '@nuvem/cliente/funcoes'
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { beforeEach, expect, test } from 'vitest'
import type { Oportunidade } from '@/cadastro/clientes/lead/tipos'
import { PARAMETROS_DO_DP_PADRAO } from '@/cadastro/parametros/padrao'
import { fonteDaBase } from '@/data/base/fonte'
import { hoje } from '@/data/calendario/fuso'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { type PropostaComPreco, precificarProposta } from '../precoDaProposta'
import type { Proposta } from '../tipos'

const { servidor, pagina } = await entrarNoAmbienteDeTeste('Financeiro')
const { banco } = servidor
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
/**
 * The role's base salary is 220_000 cents here and 260_000 in the convention below. The gap is
 * what lets a test see whether the convention's floor was applied.
 */
const config = { ...PARAMETROS_DO_DP_PADRAO, cargos: [{ nome: 'Vigilante', salarioBaseCentavos: 220_000 }] }
const CONVENCAO = {
  id: 'cct',
  nome: 'Vigilantes',
  categoria: 'vigilancia',
  vigenteDe: '2026-03-01',
  tabelaDeFuncoes: [{ nome: 'Vigilante', centavos: 260_000 }],
}
/**
 * A draft that can be sent as it is: client, company, lead and one priced post. The refusal cases
 * each spoil one part of it.
 */
const RASCUNHO: Omit<Proposta, 'id'> = {
  status: 'Rascunho',
  clienteId: 'c',
  empresaId: 'e',
  oportunidadeId: 'l',
  inicioVigencia: '2027-03',
  descontoPct: 5,
  abertura: 'Oi',
  itens: [{ cargo: 'Vigilante', quantidade: 4, modo: 'pessoas', jornada: '12x36' }],
}

/**
 * Only `config/dp` is stored with these roles, and the server adds the same defaults, so both
 * sides price from equal settings.
 */
const totalDe = (proposta: PropostaComPreco) =>
  precificarProposta(proposta, { config, convencoes: [CONVENCAO], dia: hoje(), baseLegal: fonteDaBase() }).negociacao
    .precoNegociadoCentavos
const ler = async (id = 'p') => (await banco.ler<Proposta>(`${RAIZ}/propostas/${id}`))!
/**
 * Without a total, it plays a page that is up to date and computes the price from the stored
 * proposal. Passing one plays a page showing another amount.
 */
const enviar = async (id = 'p', totalCentavos?: number) =>
  noServidor<typeof import('./enviarProposta.funcao')>('enviarProposta')({
    id,
    totalCentavos: totalCentavos ?? totalDe(await ler(id)),
  })

// `config/dp` gets only the roles; the rest of the settings must come from the defaults the server
// fills in.
beforeEach(async () => {
  await banco.gravar(`${RAIZ}/config/dp`, { cargos: config.cargos })
  await banco.gravar(`${RAIZ}/clientes/c`, { nome: 'Solar', email: 'solar@exemplo.com' })
  await banco.gravar(`${RAIZ}/empresas/e`, { nome: 'Atalaia', cnpj: '11222333000181' })
  await banco.gravar(`${RAIZ}/oportunidades/l`, { nome: 'Solar', etapa: 'Visita' })
  await banco.gravar(`${RAIZ}/propostas/p`, RASCUNHO)
})

test('o envio numera e congela a proposta, e o lead anda com ela', async () => {
  const { numero, tokenPublico } = await enviar()
  expect([numero, tokenPublico]).toEqual([
    expect.stringMatching(/^\d{4}\/\d{4}$/),
    expect.stringMatching(/^[0-9a-f]{40}$/),
  ])
  const enviada = await ler()
  // The draft constant serves for the expected total because sending does not change the fields
  // that make the price.
  const total = totalDe(RASCUNHO)
  expect(enviada).toMatchObject({ status: 'Enviada', numero, valores: { totalMensalCentavos: total, pessoas: 4 } })
  expect(enviada.papelEnviado).toMatchObject({
    dados: { numero, clienteNome: 'Solar', emitidaEm: hoje() },
    marca: { empresa: 'Atalaia' },
    itens: RASCUNHO.itens,
    inicioVigencia: '2027-03',
    empresaId: 'e',
    clienteId: 'c',
  })
  // As condições que ninguém reescreveu também ficam como o cliente as leu.
  expect(enviada.papelEnviado!.dados.textos).toHaveProperty(['cond.clausula'], expect.stringContaining('nada mais'))
  const lead = (await banco.ler<Oportunidade>(`${RAIZ}/oportunidades/l`))!
  expect(lead).toMatchObject({ etapa: 'Proposta', propostaId: 'p' })
  expect(lead.atividades).toMatchObject([{ tipo: 'Proposta', texto: expect.stringContaining(numero) }])

  // This edit goes through the page's door, as a user's would: an already sent proposal can still
  // be changed, and the change reaches the frozen copy only with the next send.
  await atualizarDocumento(documentoPorCaminho(pagina.banco, `${RAIZ}/propostas/p`), { abertura: 'Mudou' })
  const denovo = await enviar()
  // The second send must reuse both the number and the token.
  expect(denovo).toEqual({ numero, tokenPublico })
  expect((await ler()).papelEnviado!.dados.abertura).toBe('Mudou')
})

test('não sai com outro total, com pendência, sem cliente nem depois de aceita', async () => {
  // One cent matches no real price of this draft, so the send stops at the comparison of totals.
  await expect(enviar('p', 1)).rejects.toThrow('O preço agora é')
  // 'Piloto' is not among the configured roles, so that post has no price; the empty list leaves
  // nothing to charge.
  const recusas: [mudanca: Partial<Proposta>, frase: string][] = [
    [{ itens: [{ ...RASCUNHO.itens[0]!, cargo: 'Piloto' }] }, 'Resolva as pendências antes de enviar.'],
    [{ itens: [] }, 'Resolva as pendências antes de enviar.'],
    [{ clienteId: '' }, 'Escolha o cliente da proposta.'],
    [{ status: 'Aceita' }, 'O cliente já aceitou'],
  ]
  for (const [mudanca, frase] of recusas) {
    // Here `enviar` computes the total from the spoiled draft itself, so a wrong total is not what
    // causes these refusals.
    await banco.gravar(`${RAIZ}/propostas/p`, { ...RASCUNHO, ...mudanca })
    await expect(enviar()).rejects.toThrow(frase)
    expect(await ler()).not.toHaveProperty('papelEnviado')
  }
  // The total is given by hand because there is no stored 'outra' to compute it from.
  await expect(enviar('outra', 1)).rejects.toThrow('não existe mais')
})

test('com uma convenção escolhida, o servidor cobra o piso dela, como a página', async () => {
  const convencao = { id: 'cct', nome: 'Vigilantes' }
  await banco.gravar('convencoes/cct', CONVENCAO)
  // The proposal carries just the convention's id and name; the salary table has to come from the
  // library document written above.
  await banco.gravar(`${RAIZ}/propostas/p`, { ...RASCUNHO, convencao })
  const total = totalDe({ ...RASCUNHO, convencao })
  // Without this check the test could pass with the convention ignored, because both totals would
  // be the same.
  expect(total).toBeGreaterThan(totalDe(RASCUNHO))
  await enviar('p', total)
  expect((await ler()).valores!.totalMensalCentavos).toBe(total)
})

test('uma proposta grande sai mais de uma vez, e um lead que sumiu não desfaz o envio', async () => {
  // The first send leaves a frozen copy in the document, so the second one starts from a larger
  // document and must still go through. The lead 'sumiu' is never created, which gives the reason
  // in `leadParado`.
  await banco.gravar(`${RAIZ}/propostas/p`, { ...RASCUNHO, oportunidadeId: 'sumiu', observacao: 'a'.repeat(300_000) })
  expect(await enviar()).toMatchObject({ leadParado: 'o lead não existe mais' })
  expect(await enviar()).toHaveProperty('numero')
  // At 430_000 characters the note is refused on the first send, while 300_000 passed twice: the
  // limit lies between them.
  await banco.gravar(`${RAIZ}/propostas/p`, { ...RASCUNHO, observacao: 'a'.repeat(430_000) })
  await expect(enviar()).rejects.toThrow('grande demais')
})

test('a página não envia por conta própria, nem muda o que o cliente recebeu', async () => {
  const proposta = documentoPorCaminho(pagina.banco, `${RAIZ}/propostas/p`)
  // Before a send, the page may set neither the sent status, nor a number, nor a token.
  for (const mudanca of [{ status: 'Enviada' }, { numero: '2027/9999' }, { tokenPublico: 'a'.repeat(40) }])
    await expect(atualizarDocumento(proposta, mudanca)).rejects.toThrow()
  await enviar()
  // The dotted path aims at a single field inside the frozen copy, to show that a partial change
  // is refused too.
  await expect(atualizarDocumento(proposta, { 'papelEnviado.dados.numero': '1' })).rejects.toThrow()
  // Once there is a sent proposal, the page may exchange the token for another.
  await atualizarDocumento(proposta, { tokenPublico: 'b'.repeat(40) })
  expect((await ler()).tokenPublico).toBe('b'.repeat(40))
})

test('sem a IA configurada, o rascunho diz por quê; pagamento e custo nem entram no pedido', async () => {
  const pedir = noServidor<typeof import('./rascunhoDaProposta.funcao')>('rascunhoDaProposta')
  const contexto = { cliente: 'Solar', local: '', postos: [], equipamentos: [], abertura: '' }
  const pedido = { notas: 'Oi', contexto, blocos: [], modelosTexto: [], modelosApresentacao: [] }
  expect(await pedir(pedido)).toEqual({ ok: false, motivo: expect.stringContaining('não está configurada') })
  // The extra key alone must make the request fail, since the same request without it was answered
  // just above.
  const comSalario = { ...contexto, salarioCentavos: 1 }
  await expect(pedir({ ...pedido, contexto: comSalario })).rejects.toThrow()
})
