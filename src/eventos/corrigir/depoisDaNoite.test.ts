/*
 * Runs the night's server actions through two signed-in pages, one per role, against a test
 * server, and then reads the database to see what was left. Before each test the same night is
 * written again: ana with a daily rate still to be paid, beto already paid, caio on the roster but
 * without a presence. Most tests chain several actions, so each step starts from the state the
 * previous one left. Refusals are recognised by a piece of their message or by the permission
 * code.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { abrirPagina, type PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { afterAll, beforeEach, expect, test } from 'vitest'
import { somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { acesso } from '../acesso'
import { pixTrocadoHaPouco } from '../alinhar/pixTrocado'
import { DA_NOITE } from '../encerrar/servidor/registrosDaNoite'
import { mensagemDoFaturamentoAssinado } from '../faturas/faturamentoAssinado'
import type { Evento, ValoresDoEvento } from '../tipos'
import type { PresencaDeEvento } from '../tiposDaNoite'

/**
 * One server and two pages serve all the tests, so whatever the setup below does not rewrite
 * passes from one test to the next.
 */
const servidor = await abrirServidorDosTestes()
const { banco } = servidor
const RAIZ = 'orgs/alfa'
const admin = await abrirPagina(servidor, 'Admin')
const operacao = await abrirPagina(servidor, 'Operacional')
afterAll(() => Promise.all([admin.fechar(), operacao.fechar()]))

/**
 * Relative to today, so the night is already over whenever the tests run.
 */
const ONTEM = somarDias(hoje(), -1)
/**
 * The cast turns off type checking of the request, which lets a test send incomplete ones and see
 * the server refuse them.
 */
const naNoite = (pagina: PaginaDeTeste, pedido: object) =>
  noServidor<typeof import('../encerrar/servidor/acaoDoEvento.funcao')>('acaoDoEvento', { nuvem: pagina.nuvem })({
    eventoId: 'n',
    pedido: pedido as never,
  })
const naPresenca = (pagina: PaginaDeTeste, pedido: object) =>
  noServidor<typeof import('./servidor/acaoDaPresenca.funcao')>('acaoDaPresenca', { nuvem: pagina.nuvem })({
    eventoId: 'n',
    pedido: pedido as never,
  })
/**
 * Reads straight from the database, without going through either page's permissions.
 */
const noite = () => banco.ler<Evento>(`${RAIZ}/eventos/n`)
/**
 * The id joins event and person, which gives one presence per person per night.
 */
const presenca = (quem: string) => banco.ler<PresencaDeEvento>(`${RAIZ}/eventos_presencas/n__${quem}`)
const porque = 'Saiu às cinco sem passar no tablet'

beforeEach(async () => {
  const membro = (prestadorId: string, funcao = 'Vigilante') => ({
    prestadorId,
    nome: prestadorId,
    funcao,
    confirmacao: 'confirmado',
  })
  await banco.gravar(`${RAIZ}/eventos/n`, {
    nome: '',
    localId: 'l',
    localNome: 'Clube',
    clienteId: null,
    data: ONTEM,
    status: 'Confirmado',
    horaInicio: '08:00',
    horaFim: '09:00',
    horaChegada: '',
    vagas: [
      { funcao: 'Vigilante', quantidade: 2 },
      { funcao: 'Limpeza', quantidade: 1 },
    ],
    escalados: [membro('ana'), membro('beto'), membro('caio', 'Limpeza')],
  })
  // The index ties each amount to the line in the same position of the event's own list: 0 is
  // Vigilante, 1 is Limpeza.
  const vaga = (i: number, funcao: string, diariaCentavos: number, cobradoCentavos: number) => ({
    i,
    funcao,
    diariaCentavos,
    cobradoCentavos,
  })
  // Amounts live in a document apart from the event, under the same id.
  const valores: Partial<ValoresDoEvento> = {
    vagas: [vaga(0, 'Vigilante', 15000, 25000), vaga(1, 'Limpeza', 9000, 14000)],
    escalados: [],
    materiais: [],
  }
  await banco.gravar(`${RAIZ}/eventos_valores/n`, valores)
  // Caio's presence is deleted too, because some tests create it and others need him without one.
  for (const id of ['ana', 'beto', 'caio']) {
    await banco.gravar(`${RAIZ}/prestadores/${id}`, { nome: id, status: 'Ativo' })
    await banco.apagar(`${RAIZ}/eventos_presencas/n__${id}`)
  }
  // 11:00 UTC is 08:00 local, the start of the night. Neither presence has an exit, so closing has
  // two to account for.
  const dados = { eventoId: 'n', data: ONTEM, funcao: 'Vigilante', entradaEm: `${ONTEM}T11:00:00.000Z`, saidaEm: null }
  // 14000 against the 15000 of the line: aligning has R$ 10,00 to add here.
  await banco.gravar(`${RAIZ}/eventos_presencas/n__ana`, {
    ...dados,
    prestadorId: 'ana',
    prestadorNome: 'ana',
    diariaCentavos: 14000,
  })
  // Also below the line's 15000, but already paid, so aligning must leave it at 13000.
  await banco.gravar(`${RAIZ}/eventos_presencas/n__beto`, {
    ...dados,
    prestadorId: 'beto',
    prestadorNome: 'beto',
    diariaCentavos: 13000,
    pagamento: 'pago',
  })
})

test('encerrar cobra as saídas que faltam; reabrir desfaz só as que o encerramento justificou', async () => {
  // With exits missing, an empty justification is refused.
  await expect(naNoite(operacao, { acao: 'encerrar', motivo: 'fim', justificativa: '' })).rejects.toThrow('Justifique')
  // Ana's exit is justified on its own beforehand, which leaves only beto's for the closing to
  // cover.
  await naPresenca(operacao, { acao: 'justificarSaida', presencaId: 'n__ana', motivo: porque })
  await naNoite(operacao, { acao: 'encerrar', motivo: 'fim do show', justificativa: 'liberados' })
  expect(await noite()).toMatchObject({
    status: 'Encerrado',
    encerradoSemCheckout: 1,
    saidasJustificadasNoEncerramento: ['n__beto'],
  })
  await naNoite(operacao, { acao: 'reativar', motivo: 'faltou gente' })
  // The closing had listed only beto, so only his justification goes back to null; ana's was
  // written separately and stays.
  expect([(await presenca('ana'))!.saidaJustificada, (await presenca('beto'))!.saidaJustificada]).toEqual([
    porque,
    null,
  ])
  const aberta = await noite()
  expect(aberta).toMatchObject({
    status: 'Confirmado',
    historicoEncerramentos: [{ encerradoMotivo: 'fim do show', reabertoMotivo: 'faltou gente' }],
  })
  // Accepts the field either absent or null, since both mean an open night.
  expect(aberta!.encerradoEm ?? null).toBeNull()
})

test('a última saída justificada encerra a noite sozinha; a cancelada não volta por aí', async () => {
  await naPresenca(operacao, { acao: 'justificarSaida', presencaId: 'n__ana', motivo: porque })
  // Beto's exit is still missing, so the night stays open.
  expect((await noite())!.encerradoEm).toBeUndefined()
  const frase = await naPresenca(operacao, { acao: 'justificarSaida', presencaId: 'n__beto', motivo: porque })
  expect(frase).toContain('ENCERRADO automaticamente')
  expect(await noite()).toMatchObject({ encerradoPor: 'automatico' })
  await naNoite(operacao, { acao: 'cancelar', motivo: 'a casa pediu' })
  // A cancelled night has to be reactivated first; closing is not a way back.
  await expect(naNoite(operacao, { acao: 'encerrar', motivo: 'x', justificativa: 'x' })).rejects.toThrow('CANCELADO')
  await naNoite(operacao, { acao: 'reativar', motivo: 'aconteceu' })
  // This night had closed by itself before being cancelled, but carries no signature, and it comes
  // back as Confirmado. The signed one in the next test comes back as Encerrado.
  expect(await noite()).toMatchObject({ status: 'Confirmado' })
})

test('a noite assinada e cancelada por engano volta como estava, e quem trabalhou recebe', async () => {
  await naNoite(operacao, { acao: 'encerrar', motivo: 'fim do show', justificativa: 'liberados' })
  await banco.mesclar(`${RAIZ}/eventos/n`, { assinaturaLocal: { nome: 'Gerente' } })
  // Puts ana's rate on its way to the bank, so the cancellation has something to warn about.
  // Beto's is already paid and does not enter the count of 1.
  await banco.mesclar(`${RAIZ}/eventos_presencas/n__ana`, { pagamento: 'em_remessa' })
  // Signed and closed, the night cannot simply be reopened; the cancellation that follows is
  // accepted.
  await expect(naNoite(operacao, { acao: 'reativar', motivo: 'x' })).rejects.toThrow('TERMO ASSINADO')
  const aviso = await naNoite(operacao, { acao: 'cancelar', motivo: 'cartão errado' })
  expect(aviso).toContain('1 diária está numa remessa')
  await naNoite(operacao, { acao: 'reativar', motivo: 'aconteceu' })
  // The reason of the first closing is back in place, and the cancellation, with its own reason,
  // has moved to the history.
  expect(await noite()).toMatchObject({
    status: 'Encerrado',
    encerradoMotivo: 'fim do show',
    assinaturaLocal: { nome: 'Gerente' },
    historicoEncerramentos: [{ encerradoMotivo: 'cartão errado', reabertoMotivo: 'aconteceu' }],
  })
  // Unlike an ordinary reopening, this one keeps the justifications that came with the closing.
  expect((await presenca('beto'))!.saidaJustificada).toBe('liberados')
})

test('o mês já se entregou: cada gesto que muda o custo dele o diz, e a quem não vê dinheiro, sem o valor', async () => {
  await naNoite(admin, { acao: 'encerrar', motivo: 'fim do show', justificativa: 'liberados' })
  // The first seven characters are year and month, so the month of the night counts as delivered.
  await banco.mesclar(`${RAIZ}/config/dp`, { fechadoAte: ONTEM.slice(0, 7) })
  const motivo = 'A casa pediu e o tablet travou'
  // The order matters, as each amount depends on the gesture before it. Ana goes from 14000 to
  // 15000 (+10); caio comes in at 9000 and goes out again (+90, -90); ana moves to Limpeza, 15000
  // to 9000 (-60). Cancelling then takes away her 90, while beto's paid rate stays. Reactivating
  // says nothing about cost, and closing brings the 90 back.
  const gestos: [typeof naNoite, object, string][] = [
    [naPresenca, { acao: 'alinhar' }, 'aumenta R$ 10,00'],
    [naPresenca, { acao: 'lancar', prestadorId: 'caio', entrada: '08:10', saida: '09:00', motivo }, 'aumenta R$ 90,00'],
    [naPresenca, { acao: 'anular', presencaId: 'n__caio', motivo }, 'diminui R$ 90,00'],
    [
      naPresenca,
      { acao: 'corrigirFuncao', presencaId: 'n__ana', funcao: 'Limpeza', apagarVaga: false },
      'diminui R$ 60,00',
    ],
    [naNoite, { acao: 'cancelar', motivo }, 'diminui R$ 90,00'],
    [naNoite, { acao: 'reativar', motivo }, ''],
    [naNoite, { acao: 'encerrar', motivo, justificativa: motivo }, 'aumenta R$ 90,00'],
  ]
  // Non-breaking spaces become plain ones so the amounts can be compared as typed. A sentence that
  // does not mention the closed month gives an empty string.
  const custo = (frase: string) => /já fechou: o custo dele (.*)\.$/.exec(frase.replaceAll('\u00a0', ' '))?.[1] ?? ''
  // The request is compared along with the result, so a failure shows which gesture it came from.
  for (const [fazer, pedido, muda] of gestos)
    expect([pedido, custo(await fazer(admin, pedido))]).toEqual([pedido, muda])
  // Same cancellation seen by the other role: the direction is told, the amount is not.
  expect(custo(await naNoite(operacao, { acao: 'cancelar', motivo }))).toBe('diminui')
  // The setup does not touch this document, so the closed month has to be undone here or later
  // tests would get the extra sentence.
  await banco.mesclar(`${RAIZ}/config/dp`, { fechadoAte: null })
})

test('lançar à mão cria uma presença só, com a hora da noite', async () => {
  // An empty exit is accepted: only the entry is needed to register someone.
  const pedido = {
    acao: 'lancar',
    prestadorId: 'caio',
    entrada: '08:10',
    saida: '',
    motivo: 'A casa pediu e o tablet travou',
  }
  await naPresenca(operacao, pedido)
  // Caio is on the roster for Limpeza, hence the 9000 of that line, and the 08:10 typed is stored
  // as 11:10 UTC.
  expect(await presenca('caio')).toMatchObject({
    lancadaPelaCoordenacao: true,
    diariaCentavos: 9000,
    diariaOrigem: 'vaga',
    entradaEm: `${ONTEM}T11:10:00.000Z`,
  })
  // Repeating the very same request must fail instead of writing over the first presence.
  await expect(naPresenca(operacao, pedido)).rejects.toThrow('já existir registro')
})

test('a presença lançada a quem não veio anula-se; a da porta, a paga e a que a casa assinou, não', async () => {
  const anular = (quem: string, motivo = 'era outra pessoa') =>
    naPresenca(operacao, { acao: 'anular', presencaId: `n__${quem}`, motivo })
  await naPresenca(operacao, { acao: 'lancar', prestadorId: 'caio', entrada: '08:10', saida: '09:00', motivo: porque })
  // Ana's presence was neither entered by hand nor opened by CPF, so it is refused before any
  // question of payment.
  await expect(anular('ana')).rejects.toThrow('lançou à mão')
  await expect(anular('caio', '')).rejects.toThrow('Escreva o motivo')
  const caio = `${RAIZ}/eventos_presencas/n__caio`
  await banco.atualizar(caio, { pagamento: 'em_remessa' })
  await expect(anular('caio')).rejects.toThrow('já foi paga, ou está numa remessa')
  // Back to pending, so that the next refusal can only come from the signature.
  await banco.atualizar(caio, { pagamento: 'pendente' })
  await banco.mesclar(`${RAIZ}/eventos/n`, { assinaturaLocal: { nome: 'Gerente' } })
  await expect(anular('caio')).rejects.toThrow('ASSINADO')
  await banco.mesclar(`${RAIZ}/eventos/n`, { assinaturaLocal: null })
  await anular('caio')
  expect(await presenca('caio')).toBeNull()
  // The presence itself is gone; what remains of it is this entry, the latest in the event's
  // history.
  expect((await noite())!.campoHistorico?.at(-1)).toMatchObject({ acao: 'anularCheckin', motivo: 'era outra pessoa' })
})

test('uma presença à mão pede sempre o motivo, e não conta o que ainda não aconteceu', async () => {
  // Moves the night two days ahead, since the setup puts it yesterday.
  await banco.mesclar(`${RAIZ}/eventos/n`, { data: somarDias(hoje(), 2) })
  const amanha = { acao: 'lancar', prestadorId: 'caio', entrada: '08:10', saida: '09:00', motivo: '' }
  // This request has two faults, no reason and a night still to come; the reason is the one
  // reported. With it filled in, the date is refused.
  await expect(naPresenca(operacao, amanha)).rejects.toThrow('Diga por que')
  await expect(naPresenca(operacao, { ...amanha, motivo: porque })).rejects.toThrow('ainda não chegou')
})

test('alinhar deixa o valor que alguém corrigiu, até a função dele mudar', async () => {
  const ana = `${RAIZ}/eventos_presencas/n__ana`
  // The correction is two hours later than the last alignment, which marks 7500 as a value set by
  // hand.
  await banco.atualizar(ana, {
    diariaCentavos: 7500,
    diariaAlinhadaEm: '2026-03-16T10:00:00.000Z',
    diariaCorrigidaEm: '2026-03-16T12:00:00.000Z',
  })
  const noFinanceiro = noServidor<typeof import('../pagar/servidor/acaoDasDiarias.funcao')>('acaoDasDiarias', {
    nuvem: admin.nuvem,
  })
  expect(await naPresenca(admin, { acao: 'alinhar' })).toBe('Ninguém para alinhar.')
  // The alignment in the finance area goes through another action and must respect the same
  // correction.
  expect(await noFinanceiro({ acao: 'alinhar', eventoIds: ['n'] })).toMatch(/^0 diária/)
  expect((await presenca('ana'))!.diariaCentavos).toBe(7500)
  // Now the function changed after the value was corrected, at 13:00 against 12:00, so the
  // correction no longer holds and the rate is aligned again.
  await banco.atualizar(ana, { funcaoCorrigidaEm: '2026-03-16T13:00:00.000Z' })
  expect(await naPresenca(admin, { acao: 'alinhar' })).toMatch(/^1 diária/)
})

test('alinhar e corrigir a função nunca mudam o que já foi pago', async () => {
  await expect(naPresenca(operacao, { acao: 'alinhar' })).rejects.toMatchObject({ code: 'permission-denied' })
  expect(await naPresenca(admin, { acao: 'alinhar' })).toMatch(/^1 diária/)
  // Ana rises to the 15000 of her line; beto, also below it, keeps 13000 because he was paid.
  expect([(await presenca('ana'))!.diariaCentavos, (await presenca('beto'))!.diariaCentavos]).toEqual([15000, 13000])
  // The paid presence can still change function. Limpeza pays 9000, yet the 13000 remains, and the
  // former function is recorded.
  await naPresenca(admin, { acao: 'corrigirFuncao', presencaId: 'n__beto', funcao: 'Limpeza', apagarVaga: false })
  expect(await presenca('beto')).toMatchObject({
    funcao: 'Limpeza',
    diariaCentavos: 13000,
    funcaoCorrigidaDe: 'Vigilante',
  })
  // With the signature in place even the administrator cannot correct a function, although ana's
  // rate is unpaid.
  await banco.mesclar(`${RAIZ}/eventos/n`, { assinaturaLocal: { nome: 'Gerente' } })
  await expect(
    naPresenca(admin, { acao: 'corrigirFuncao', presencaId: 'n__ana', funcao: 'Limpeza', apagarVaga: false }),
  ).rejects.toThrow('ASSINADO')
})

test('só se apaga a noite de que nenhum dinheiro saiu, e com presenças só o administrador', async () => {
  // Beto's payment stops the deletion even for the administrator.
  await expect(naNoite(admin, { acao: 'excluir' })).rejects.toThrow('1 diária(s) já foram pagas')
  // With no payment left, the next refusals come from the role and from the count of presences.
  await banco.mesclar(`${RAIZ}/eventos_presencas/n__beto`, { pagamento: 'pendente' })
  await expect(naNoite(operacao, { acao: 'excluir' })).rejects.toMatchObject({ code: 'permission-denied' })
  // A janela abriu-se antes de as presenças chegarem: dizia que não havia ninguém.
  await expect(naNoite(admin, { acao: 'excluir' })).rejects.toThrow('2 presença(s), e esta janela mostrava 0')
  // The caller has to send the number of presences it was showing, and the deletion goes ahead
  // only because it matches the 2 that exist.
  expect(await naNoite(admin, { acao: 'excluir', presencas: 2 })).toBe('Evento e 2 presença(s) excluídos.')
  expect([await noite(), await presenca('ana')]).toEqual([null, null])
})

test('excluída ou cancelada, a noite por vir diz a quem avisar, e uma vez só', async () => {
  // Without presences the deletion asks for no count, which leaves only the notice to be tested.
  for (const quem of ['ana', 'beto']) await banco.apagar(`${RAIZ}/eventos_presencas/n__${quem}`)
  // Ten names, enough to show that the sentence lists everyone instead of cutting the list short.
  const nomes = ['ana', 'beto', 'caio', 'davi', 'edu', 'fábio', 'gil', 'hugo', 'ivo', 'júlio']
  const escalados = nomes.map(nome => ({ prestadorId: nome, nome, funcao: 'Vigilante', confirmacao: 'confirmado' }))
  // Yesterday plus four is three days from now, a night people may still be planning to work.
  const porVir = { ...(await noite())!, data: somarDias(ONTEM, 4), escalados }
  await banco.gravar(`${RAIZ}/eventos/n`, porVir)
  expect(await naNoite(admin, { acao: 'excluir' })).toBe(
    'Evento excluído. Avise quem já tinha confirmado: ana, beto, caio, davi, edu, fábio, gil, hugo, ivo e júlio.',
  )
  // The deletion above removed the event, so it is written again, still confirmed.
  await banco.gravar(`${RAIZ}/eventos/n`, porVir)
  expect(await naNoite(admin, { acao: 'cancelar', motivo: 'choveu' })).toContain('10 já tinham confirmado')
  // The cancellation already said whom to warn, so the deletion does not repeat the names.
  expect(await naNoite(admin, { acao: 'excluir' })).toBe('Evento excluído.')
})

test('o termo assinado numa noite sem presenças só o administrador apaga, avisado de que o perde', async () => {
  for (const quem of ['ana', 'beto']) await banco.apagar(`${RAIZ}/eventos_presencas/n__${quem}`)
  // With the presences gone, the signature is the only thing that makes this deletion a matter for
  // the administrator.
  await banco.gravar(`${RAIZ}/eventos_assinaturas/n__casa__1`, { eventoId: 'n', ponta: 'casa' })
  expect(await naNoite(admin, { acao: 'antesDeExcluir' })).toBe('1 assinatura do termo')
  // Quem não é administrador ouve-o ao abrir a janela, e não depois de confirmar.
  for (const acao of ['antesDeExcluir', 'excluir'])
    await expect(naNoite(operacao, { acao })).rejects.toMatchObject({ code: 'permission-denied' })
  // The two refusals must have left the night in place.
  expect(await noite()).not.toBeNull()
  await naNoite(admin, { acao: 'excluir' })
})

test('com a noite sai tudo o que se guarda por ela, rostos e códigos dos fornecedores também', async () => {
  // Takes from the access table the collections that have an index on eventoId alone. A new
  // collection indexed that way breaks this test until it is added to the ones deleted with the
  // night, or to the exceptions below.
  const guardadas = Object.entries(acesso).flatMap(([colecao, { indices }]) =>
    indices?.some(([campo, mais]) => campo === 'eventoId' && !mais) ? colecao : [],
  )
  // As presenças saem à parte, e uma remessa é um papel do banco: conta o que saiu da conta.
  expect([...Object.keys(DA_NOITE), 'eventos_presencas', 'eventos_remessas'].sort()).toEqual(guardadas.sort())

  // Presences would bring their own refusals, so they go first and only the other records are at
  // stake.
  await banco.apagar(`${RAIZ}/eventos_presencas/n__ana`)
  await banco.apagar(`${RAIZ}/eventos_presencas/n__beto`)
  // One record per collection, all pointing to the night. The suppliers' secrets are added by hand
  // because they are not among the listed collections.
  const caminhos = [...Object.keys(DA_NOITE), 'terceiros_segredos'].map(colecao => `${RAIZ}/${colecao}/r`)
  // Written with triggers off, so the records stay exactly as planted until the deletion.
  for (const caminho of caminhos) await banco.semGatilhos().gravar(caminho, { eventoId: 'n' })
  // A second night with its own photo, to show that the cleaning does not reach beyond the deleted
  // one.
  await banco.gravar(`${RAIZ}/eventos/outra`, { localId: 'l', data: ONTEM })
  await banco.gravar(`${RAIZ}/eventos_fotos/outra`, { eventoId: 'outra' })
  expect(await naNoite(admin, { acao: 'antesDeExcluir' })).toContain('1 foto da porta, 1 ocorrência')
  // No presences here, but the records of the night are enough to refuse this role.
  await expect(naNoite(operacao, { acao: 'excluir' })).rejects.toThrow('registros da noite')
  await naNoite(admin, { acao: 'excluir' })
  // A deleted document reads as null and is filtered out, so a failure shows the records left
  // behind.
  expect((await Promise.all(caminhos.map(caminho => banco.ler(caminho)))).filter(Boolean)).toEqual([])
  // O tablet que estava sem rede manda o que falta depois de a noite ter saído.
  await banco.gravar(`${RAIZ}/eventos_fotos/tardia`, { eventoId: 'n' })
  // The late photo is removed by a trigger, after the write has returned; reading without waiting
  // could still find it.
  await servidor.gatilhos.esperar()
  expect(await banco.ler(`${RAIZ}/eventos_fotos/tardia`)).toBeNull()
  // This photo's event still exists, so it must survive the same trigger.
  expect(await banco.ler(`${RAIZ}/eventos_fotos/outra`)).not.toBeNull()
})

test('a chave PIX trocada há pouco, e o que se diz da fatura do termo', () => {
  // Builds a change made the given number of days ago, counted back from the current time.
  const trocou = (dias: number) => ({
    pixAlteradoPeloLink: { em: new Date(Date.now() - dias * 86_400_000).toISOString() } as never,
  })
  // Changed just now counts as recent; fifteen days ago does not, nor does a person without any
  // recorded change.
  expect([trocou(0), trocou(15), {}].map(p => pixTrocadoHaPouco(p))).toEqual([true, false, false])
  // The invoice was issued and only the sending failed for lack of an address, so the message
  // explains it without being marked as an error.
  expect(
    mensagemDoFaturamentoAssinado({ gerada: true, numero: '7', email: { enviado: false, motivo: 'casa-sem-email' } }),
  ).toEqual({
    texto: 'Termo assinado. Fatura 7 emitida — a casa não tem e-mail no cadastro, então nada foi enviado.',
    erro: false,
  })
})
