/*
 * Runs the order functions against a test server, with two people in the portal and three office
 * roles signed in at once. The clock is faked because numbers and deadlines depend on the day, and
 * one test moves it forward. Database, sessions and clock are shared by the whole file, so
 * configuration written in one test still holds in the next ones, and bia's access ends in the
 * last test.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { entrarComo, PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes, SENHA_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { afterAll, expect, test, vi } from 'vitest'
import type { ResumoDoPortal } from '../../inicio/servidor/resumo'
import { comPasso } from '../andamento'
import { normalizarConfigDosPedidos } from '../configuracao'
import { lerPedidosDoPortal } from '../fila'
import { pedidoComOPapel } from '../papelNoPedido'
import type { PedidoDoPortal } from '../tipos'
import type { AnexoAberto } from './anexos'
import type { PedidosNoPortal } from './pedidos'
import { passouDoPrazo } from './pedidosVencidos.rotina'
import type { PedidoEnviado, PedidoNoPortal } from './portalPedido.funcao'

// Uma quarta-feira.
vi.useFakeTimers({ toFake: ['Date'], shouldAdvanceTime: true, now: new Date('2026-03-11T15:00:00Z') })
// Only Date is faked, so timers and network waits run as usual.
afterAll(() => vi.useRealTimers())

const servidor = await abrirServidorDosTestes()
const { banco, contas } = servidor
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
// Each person needs all three: the employee record, the active portal entry and an account whose
// marks point to that record.
for (const pessoa of ['ana', 'bia']) {
  await banco.gravar(`${RAIZ}/funcionarios/${pessoa}`, { nome: pessoa, empresaId: pessoa === 'ana' ? 'norte' : 'sul' })
  await banco.gravar(`${RAIZ}/portal_pessoas/${pessoa}`, { funcionarioId: pessoa, ativo: true })
  await contas.criar({
    email: `${pessoa}@alfa.portal.example`,
    senha: SENHA_DE_TESTE,
    marcas: { orgId: AMBIENTE_DE_TESTE, tipo: 'portal', funcionarioId: pessoa },
  })
}
await banco.gravar(`${RAIZ}/postos/portaria`, { nome: 'Portaria A', clienteId: 'c' })
// This active assignment is where the order's `postoNome`, "Portaria A", comes from.
await banco.gravar(`${RAIZ}/escalas/da-ana`, { funcionarioId: 'ana', postoId: 'portaria', status: 'Ativo' })
/**
 * Every page opened goes in here, so that the end of the run can close them all.
 */
const abertas: PaginaDeTeste[] = []
afterAll(() => Promise.all(abertas.map(pagina => pagina.fechar())))
async function entrarNoPortal(pessoa: string) {
  const pagina = new PaginaDeTeste(servidor.endereco, { privada: true })
  abertas.push(pagina)
  await pagina.nuvem.autenticacao.entrar(`${pessoa}@alfa.portal.example`, SENHA_DE_TESTE)
  return pagina
}
async function noPortal(pessoa: string) {
  const { nuvem } = await entrarNoPortal(pessoa)
  return noServidor<typeof import('./portalPedido.funcao')>('portalPedido', { nuvem })
}
async function noEscritorio(papel: 'RH' | 'Admin' | 'Financeiro') {
  const pagina = await entrarComo(servidor, papel)
  abertas.push(pagina)
  return noServidor<typeof import('./portalPedidoDecidir.funcao')>('portalPedidoDecidir', { nuvem: pagina.nuvem })
}
const [ana, bia, rh, admin, financeiro] = await Promise.all([
  noPortal('ana'),
  noPortal('bia'),
  noEscritorio('RH'),
  noEscritorio('Admin'),
  noEscritorio('Financeiro'),
])

const PNG = 'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNkYPhfDwAChwGA60e6kgAAAABJRU5ErkJggg=='
/**
 * The name has a folder and a false extension while the bytes are a PNG, so the stored name must
 * become "relógio.png".
 */
const FOTO = { nome: '../relógio.exe', base64: PNG }
/**
 * 32 characters, within the 16 to 80 that the function accepts as a key.
 */
const CHAVE = 'a'.repeat(32)
const PONTO = { acao: 'criar', tipo: 'ponto_esquecido', dados: { dia: '2026-03-10', horarios: '7h' } } as const
/**
 * Reads the raw record, with fields that the person's view leaves out.
 */
const guardado = async (id: string) => (await banco.ler<PedidoDoPortal>(`${RAIZ}/portal_pedidos/${id}`))!

test('do pedido à resposta, a pessoa e o RH veem a mesma história, menos as anotações', async () => {
  // The fixed key is what lets the second call return the first order instead of creating another.
  const pedido = { ...PONTO, anexos: [FOTO], chaveDoCliente: CHAVE }
  const { id, recado } = (await ana(pedido)) as PedidoEnviado
  // A resposta se perdeu, e a pessoa tocou de novo.
  expect(await ana(pedido)).toMatchObject({ id })
  // Wednesday 11 plus three working days, 12, 13 and 16, gives Monday 16.
  expect(recado).toBe(`Recebemos o seu pedido. Nº ${id}. Resposta até 16/03/2026.`)
  expect(id).toMatch(/^260311-[A-Z0-9]+$/)

  await rh({ acao: 'abrir', id })
  await rh({ acao: 'anotar', id, texto: 'Ver com o posto.' })
  await rh({ acao: 'devolver', id, texto: 'A que horas você saiu?' })
  expect(await ana({ acao: 'ver', id })).toMatchObject({ oQueFalta: 'A que horas você saiu?' })
  // The order waits for ana from Wednesday to Friday, so the deadline moves from 16/03 by two
  // working days to 18/03.
  vi.setSystemTime(new Date('2026-03-13T15:00:00Z'))
  await ana({ acao: 'responder', id, texto: 'Às 19h.' })
  // Dois dias úteis esperaram pela pessoa, e voltam ao prazo.
  expect(await guardado(id)).toMatchObject({ estado: 'recebido', prazoEm: '2026-03-18', postoNome: 'Portaria A' })
  await rh({ acao: 'resolver', id, texto: 'Lançamos a batida.' })

  const visto = (await ana({ acao: 'ver', id })) as PedidoNoPortal
  expect(visto).toMatchObject({
    estado: 'resolvido',
    resposta: 'Lançamos a batida.',
    oQueFalta: '',
    anexos: [{ nome: 'relógio.png' }],
  })
  // The office's note was stored too, but it has no title in the portal and must not show up among
  // these five.
  expect(visto.linha.map(({ titulo }) => titulo)).toEqual([
    'Você pediu',
    'A empresa recebeu',
    'A empresa pediu mais',
    'Você respondeu',
    'Respondido',
  ])
  // The attachment must come back from storage with exactly the base64 that was sent.
  const aberto = (await rh({ acao: 'verAnexo', id, anexoId: visto.anexos[0]!.id })) as AnexoAberto
  expect(aberto).toEqual({ nome: 'relógio.png', tipo: 'image/png', base64: PNG })
  await expect(rh({ acao: 'recusar', id, texto: 'Não.', motivo: 'x' })).rejects.toThrow('já foi encerrado')
  await ana({ acao: 'reabrir', id, texto: 'Ainda falta.' })
  // Reopening clears the decision and the answer, which would otherwise look current.
  expect(await guardado(id)).toMatchObject({ aberto: true, reaberturas: 1, decididoEm: null, resposta: null })
})

test('o papel que a pessoa fotografou não se lhe pede outra vez, até a empresa encerrar o pedido', async () => {
  const { nuvem } = await entrarNoPortal('ana')
  const portalMeu = noServidor<typeof import('../../meu/servidor/portalMeu.funcao')>('portalMeu', { nuvem })
  const oQueFazer = async () => {
    const resposta = await portalMeu({ acao: 'resumo' })
    return resposta.ok && (resposta.dados as ResumoDoPortal).precisaDeVoce.map(({ titulo }) => titulo)
  }
  const RG = 'Documento de identidade'
  expect(await oQueFazer()).toContain(RG)
  const dados = { assunto: 'documento', sobre: RG }
  // A new key each time, because a repeated one would return the earlier order instead of trying
  // again.
  const mandar = (anexos: object[]) =>
    ana({ acao: 'criar', tipo: 'duvida', dados, anexos: anexos as [], chaveDoCliente: crypto.randomUUID() })
  // Without a file the order is refused; with the photo, the same data is accepted.
  await expect(mandar([])).rejects.toThrow('Preencha')
  const { id } = (await mandar([FOTO])) as PedidoEnviado
  expect(await oQueFazer()).not.toContain(RG)
  const { lista } = ((await portalMeu({ acao: 'pedidos' })) as { dados: PedidosNoPortal }).dados
  expect(pedidoComOPapel(RG, lista)).toMatchObject({ id })
  // Resolving closes the order, and a closed order no longer counts as the paper having been
  // delivered.
  await rh({ acao: 'resolver', id, texto: 'Não se lê o número. Mande outra.' })
  expect(await oQueFazer()).toContain(RG)
})

test('ninguém mexe no pedido alheio, e o que não serve ouve uma frase', async () => {
  const { id } = (await ana({ ...PONTO, chaveDoCliente: 'b'.repeat(32) })) as PedidoEnviado
  // The answer is not-found rather than a refusal, so bia doesn't learn that the order exists.
  for (const acao of ['ver', 'cancelar'] as const)
    await expect(bia({ acao, id })).rejects.toMatchObject({ code: 'not-found' })
  await expect(financeiro({ acao: 'abrir', id })).rejects.toMatchObject({ code: 'permission-denied' })
  const novo = (mudancas: object) => ana({ ...PONTO, chaveDoCliente: crypto.randomUUID(), ...mudancas })
  // The space and the "é" are outside the base64 alphabet.
  await expect(novo({ anexos: [{ nome: 'a.png', base64: 'bao é' }] })).rejects.toThrow('chegou estragado')
  // The slice leaves "MZ", since btoa throws on "…". It is valid base64 but no accepted type.
  await expect(novo({ anexos: [{ nome: 'a.png', base64: btoa('MZ…'.slice(0, 2)) }] })).rejects.toThrow('foto ou um PDF')
  const perda = { tipo: 'material_perda', dados: { material: 'almox_x', dia: '2026-03-10', texto: 'Ficou no ônibus' } }
  await expect(novo(perda)).rejects.toThrow('não está registrado com você')

  // The wording check stops RH with or without `liberarTexto`; below, only the administrator's
  // release goes through, and the step records it.
  await expect(rh({ acao: 'resolver', id, texto: 'Isso é mentira.' })).rejects.toThrow('"mentira" soa como acusação')
  await expect(rh({ acao: 'resolver', id, texto: 'Isso é mentira.', liberarTexto: true })).rejects.toThrow('acusação')
  // With deciders chosen, RH loses the decision although its role hasn't changed, while the
  // administrator keeps it.
  await banco.gravar(`${RAIZ}/config/portal_pedidos`, { tipos: { ponto_esquecido: { decidem: ['outra'] } } })
  await expect(rh({ acao: 'resolver', id, texto: 'Feito.' })).rejects.toThrow('decidido por outras pessoas')
  await admin({ acao: 'resolver', id, texto: 'Isso é mentira.', liberarTexto: true })
  expect((await guardado(id)).linha.at(-1)).toMatchObject({ textoLiberado: true })
})

test('no balcão, o pedido é de quem está na equipe, e o material se escreve', async () => {
  const ficha = { nome: 'Caio', cpf: '52998224725', status: 'Ativo' }
  await banco.gravar(`${RAIZ}/funcionarios/caio`, ficha)
  await banco.gravar(`${RAIZ}/funcionarios/saiu`, { ...ficha, status: 'Desligado' })
  // This material id isn't on Caio's list, so the desk must write the item by hand.
  const dados = { motivo: 'gasto', material: 'almox_de-outra-pessoa' }
  const registrar = (funcionarioId: string, mudancas: object) =>
    rh({
      acao: 'registrarNoBalcao',
      tipo: 'uniforme_troca',
      funcionarioId,
      dados: { ...dados, ...mudancas },
      chave: crypto.randomUUID(),
    }) as Promise<{ pedido: { id: string } }>
  await expect(registrar('caio', {})).rejects.toThrow('escreva qual é')
  await expect(registrar('saiu', { item: 'Bota' })).rejects.toThrow('a situação na ficha dela')
  const { pedido } = await registrar('caio', { item: 'Bota' })
  // An order registered at the desk starts in analysis, not as merely sent.
  expect(await guardado(pedido.id)).toMatchObject({ estado: 'em_analise', dados: { motivo: 'gasto', item: 'Bota' } })
})

test('o que passou do prazo sobe uma vez só, e de novo depois de reaberto', () => {
  const config = normalizarConfigDosPedidos({ diasParaSubir: 1 })
  const [pedido] = lerPedidosDoPortal([
    { id: 'p', tipo: 'duvida', estado: 'recebido', aberto: true, prazoEm: '2026-03-13' },
  ])
  const subiu = comPasso(pedido!, { lado: 'sistema', evento: 'prazo' }, '2026-03-17T11:00:00Z')
  // Friday 13 plus one working day is Monday 16, and the order goes up only after that: false on
  // Monday, true on Tuesday. Once the step is in its history, it is false again.
  const em = (um: PedidoDoPortal, dia: string) => passouDoPrazo(um, config, dia)
  // Venceu na sexta: na segunda ainda não sobe.
  expect([em(pedido!, '2026-03-16'), em(pedido!, '2026-03-17'), em(subiu, '2026-03-18')]).toEqual([false, true, false])
  // Thursday 19 plus one working day is Friday 20, already past on Monday 23, and the earlier step
  // belonged to the old deadline.
  expect(em({ ...subiu, prazoEm: '2026-03-19' }, '2026-03-23')).toBe(true)
  // A returned order waits for the person, so it doesn't go up however late it is.
  expect(em({ ...pedido!, estado: 'devolvido' }, '2026-03-30')).toBe(false)
})

test('quem perdeu o celular fecha o portal, e repetir o pedido responde o mesmo', async () => {
  const chaveDoCliente = 'd'.repeat(32)
  expect(await bia({ acao: 'bloquearAcesso', chaveDoCliente })).toEqual({ bloqueado: true })
  // Same key, same answer, although the first call has already shut the access.
  expect(await bia({ acao: 'bloquearAcesso', chaveDoCliente })).toEqual({ bloqueado: true })
  const pedidos = await banco.buscar<PedidoDoPortal>(`${RAIZ}/portal_pedidos`, {
    filtros: [['tipo', '==', 'perda_do_celular']],
  })
  // The array must match in length too, so this also proves that the repeat created no second
  // order.
  expect(pedidos).toMatchObject([{ urgente: true, funcionarioId: 'bia' }])
  await expect(bia({ acao: 'cancelar', id: pedidos[0]!.id })).rejects.toMatchObject({ code: 'permission-denied' })
  // A new key is a new request, and it is refused because the access is gone.
  await expect(bia({ acao: 'bloquearAcesso', chaveDoCliente: 'e'.repeat(32) })).rejects.toMatchObject({
    code: 'permission-denied',
  })
})
