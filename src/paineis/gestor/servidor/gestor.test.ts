/*
 * Exercises the Gestor from end to end on the test server: runs, charges, reports, permissions and
 * the text sent to the AI. A local HTTP server plays the model, keeping each request body in
 * `pedidos` and answering with `resposta`. Before each test the charges, reports, main invoice and
 * config go back to a known state; other documents stay, so several tests undo what they wrote.
 * `rodar` asks for a run by hand, while the tests of the schedule fake the date and call the
 * routine.
 */
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import {
  atualizarDocumento,
  documentoPorCaminho,
  horaDoServidor,
  lerConsulta,
  lerDocumento,
} from '@nuvem/cliente/banco'
import { noServidor } from '@nuvem/cliente/funcoes'
import { abrirPagina } from '@nuvem/cliente/paraTestes'
import { outroInstante, type PapelDeTeste } from '@nuvem/servidor/paraTestes'
import { afterAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { diaDaSemana, somarDias } from '@/data/calendario/dias'
import { hoje as diaDeHoje, paraMs } from '@/data/calendario/fuso'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { consultaDaPessoa } from '@/data/leituras/portao'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import type { Ator } from '@/sessao/permissoes/ator'
import { soOAlcance } from '@/sessao/permissoes/limites'
import { atoresDoAmbiente } from '@/sessao/servidor/quemAlcanca'
import { baseDeCargosPadrao } from '../ajustes/baseDeCargos'
import { normalizarConfigPrivada } from '../ajustes/configDoGestor'
import { abrirCargo, registroDoCargo, salvarConhecimento, voltarAoPadrao } from '../ajustes/salvarConhecimento'
import type { CobrancaDoGestor, RelatorioDoGestor } from '../tipos'
import { checkupDoFinanceiro } from './fontes/financeiro'
import { fontesDasOperacoes } from './fontes/operacoes'
import { semDadosPessoais } from './textoDaIa'

const pedidos: string[] = []
/**
 * Without `fim` the model ends normally, with 'end_turn'.
 */
let resposta: { texto: string; fim?: string }
/** O que acontece enquanto o modelo escreve. */
let noMeio = async () => {}
/**
 * The request is recorded first, then `noMeio` is awaited, and only then comes the answer, so a
 * test can change data while the run is waiting.
 */
const modelo = createServer(async (pedido, saida) => {
  pedidos.push(Buffer.concat(await pedido.toArray()).toString())
  await noMeio()
  // At the '3/15' of `IA_PRECOS`, a million tokens in cost 3 and a hundred thousand out cost 1.5:
  // the 4.5 dollars the first test expects.
  const usage = { input_tokens: 1_000_000, output_tokens: 100_000 }
  const content = [{ type: 'text', text: resposta.texto }]
  saida.end(JSON.stringify({ content, stop_reason: resposta.fim ?? 'end_turn', usage }))
})
// Port 0 lets the system pick a free one, so the address can only be read once the server is
// listening.
await new Promise<void>(pronto => modelo.listen(0, '127.0.0.1', pronto))
afterAll(() => modelo.close())

const IA_ENDERECO = `http://127.0.0.1:${(modelo.address() as AddressInfo).port}`
const variaveis = { IA_CHAVE: 'segredo-da-ia', IA_MODELO: 'm', IA_ENDERECO, IA_PRECOS: '3/15' }
const { servidor } = await entrarNoAmbienteDeTeste('Admin', { variaveis })
const { banco, uids } = servidor
const raiz = 'orgs/alfa'
const hoje = diaDeHoje()
/**
 * Twelve days overdue, so the finance checkup finds it in every run unless a test pays it. The
 * description carries a person's name, which must not reach the model.
 */
const FATURA = {
  numero: '77',
  status: 'Emitida',
  clienteId: 'c1',
  empresaId: 'norte',
  descricao: 'Portaria de Maria das Dores',
  competencia: hoje.slice(0, 7),
  dataVencimento: somarDias(hoje, -12),
  valorCentavos: 123_456,
}

/** A próxima: um setor que já rodou não roda outra vez num dia que passou. */
const SEGUNDA = somarDias(hoje, 8 - diaDaSemana(hoje))
const asHoras = (hora: number, dia = SEGUNDA) => new Date(paraMs(`${dia} ${String(hora).padStart(2, '0')}:00`)!)

const rodar = async (setor: 'financeiro' | 'comercial' = 'financeiro') => {
  await outroInstante()
  // Pedir de novo logo a seguir daria a resposta de há pouco.
  await banco.mesclar(`${raiz}/vezes_do_gestor/${setor}`, { ultimaEm: 0 })
  return noServidor<typeof import('./gestorAgora.funcao')>('gestorAgora')({ orgId: 'alfa', setor })
}
const cobrancas = () => banco.buscar<CobrancaDoGestor>(`${raiz}/gestor_cobrancas`)
/**
 * Newest first, so position 0 is the report of the run just made.
 */
const relatorios = async () =>
  (await banco.buscar<RelatorioDoGestor>(`${raiz}/gestor_relatorios`)).sort((a, b) => (a.em < b.em ? 1 : -1))

/**
 * The page opens with the role's own permissions, unlike `banco`, which writes here what pages are
 * refused, and it is closed when the test ends.
 */
async function paginaDe(papel: PapelDeTeste) {
  const pagina = await abrirPagina(servidor, papel)
  onTestFinished(() => pagina.fechar())
  return pagina
}

beforeEach(async () => {
  // Emptied in place, because the model's server holds this same array.
  pedidos.length = 0
  // The JSON comes inside a code fence, and the run has to accept it that way.
  resposta = {
    texto: '```json\n{"resumo":"Cobre o cliente.","porQue":{"financeiro.faturas-vencidas":"Há 1 fatura."}}\n```',
  }
  for (const colecao of ['gestor_cobrancas', 'gestor_relatorios'])
    for (const { id } of await banco.buscar(`${raiz}/${colecao}`)) await banco.apagar(`${raiz}/${colecao}/${id}`)
  await banco.gravar(`${raiz}/faturas/f1`, FATURA)
  await banco.gravar(`${raiz}/config/gestor`, { financeiro: { ligado: true } })
  // The guidance mixes personal data with a day of the month: the first must be taken out of the
  // request, the second must survive. RH is listed as a reader although that role does not see
  // money.
  await banco.gravar(`${raiz}/config/gestor_privado`, {
    orientacoes: { financeiro: 'Fale com a Ana, CPF 529.982.247-25, ana@casa.com.br, (11) 98765-4321, até o dia 10.' },
    leitores: { financeiro: [uids.Financeiro, uids.RH] },
  })
  // Writing the config sets triggers off; without waiting, they could still be changing charges
  // and reports when the test starts.
  await servidor.gatilhos.esperar()
})

test('o relatório não leva ninguém para fora; o Financeiro responde, paga, e a rodada seguinte fecha a cobrança', async () => {
  expect(await rodar()).toEqual({ abertas: 1, fechadas: 0, comIa: true, semIaPorque: null, naoOlhadas: [] })
  expect(pedidos).toHaveLength(1)
  // The body is JSON, whose line breaks are escaped, so `.*` can cross the whole request. The
  // pattern also fixes the order: guidance first, then the findings.
  expect(pedidos[0]).toMatch(/até o dia 10.*Faturas vencidas/)
  // Neither the name in the invoice, nor the document, e-mail and phone in the guidance, nor the
  // key of the AI may be in the body.
  expect(pedidos[0]).not.toMatch(/Maria|529\.982|ana@|98765-4321|segredo/)
  const [relatorio] = await relatorios()
  expect(relatorio).toMatchObject({ comIa: true, resumo: 'Cobre o cliente.', consumo: { dolares: 4.5 } })
  expect(relatorio!.linhas).toMatchObject([
    { id: 'financeiro.faturas-vencidas', quantos: 1, valorCentavos: 123_456, porQue: 'Há 1 fatura.' },
  ])

  const [{ id }] = (await cobrancas()) as [CobrancaDoGestor]
  const financeiro = await paginaDe('Financeiro')
  const naPagina = (pagina: typeof financeiro) => documentoPorCaminho(pagina.banco, `${raiz}/gestor_cobrancas/${id}`)
  // Both times are the server's. A page that sends a time of its own is refused, as `new Date(0)`
  // shows below.
  const responder = { retorno: 'ja-resolvi', retornoEm: horaDoServidor(), lidoEm: horaDoServidor() }
  await atualizarDocumento(naPagina(financeiro), responder)
  const recusada = { code: 'permission-denied' }
  // RH may be chosen to read reports, but the charge was not made to that person, so answering it
  // is refused.
  await expect(atualizarDocumento(naPagina(await paginaDe('RH')), responder)).rejects.toMatchObject(recusada)
  // Each change goes alone, so each has to be refused for itself: closing the charge, an unknown
  // answer, an invented time and another phrase.
  for (const proibido of [{ situacao: 'resolvida' }, { retorno: 'outro' }, { lidoEm: new Date(0) }, { frase: '' }])
    await expect(atualizarDocumento(naPagina(financeiro), proibido)).rejects.toMatchObject(recusada)

  // Answering does not close the charge. It closes when the next run no longer finds the invoice,
  // and the answer given stays on it.
  await banco.atualizar(`${raiz}/faturas/f1`, { status: 'Paga', dataPagamento: hoje, valorPagoCentavos: 123_456 })
  expect(await rodar()).toMatchObject({ abertas: 0, fechadas: 1 })
  expect(await cobrancas()).toMatchObject([
    { situacao: 'resolvida', motivoEncerramento: 'regua-nao-acha-mais', retorno: 'ja-resolvi' },
  ])
})

// Each row has a label, the model's answer and the reason expected in `semIaPorque`. The number
// row fails because the only amount in the findings is 1.234,56, so 999,00 came from nowhere.
test.each<[string, { texto: string; fim?: string }, string]>([
  ['recusada', { texto: 'Não.', fim: 'refusal' }, 'recusou'],
  ['cortada', { texto: '{"resumo":"Cobre', fim: 'max_tokens' }, 'cortada'],
  ['sem pé nem cabeça', { texto: 'Claro! Aqui está.' }, 'ilegivel'],
  ['com um número inventado', { texto: '{"resumo":"São R$ 999,00 parados."}' }, 'ilegivel'],
  ['com um link', { texto: '{"resumo":"Veja em www.golpe.com"}' }, 'ilegivel'],
])('com a resposta %s, o relatório vem em lista e a cobrança sai na mesma', async (_, dada, semIaPorque) => {
  // Replaces the good answer that `beforeEach` left.
  resposta = dada
  expect(await rodar()).toMatchObject({ abertas: 1, fechadas: 0, comIa: false, semIaPorque })
  expect((await relatorios())[0]).toMatchObject({ comIa: false, semIaPorque, linhas: [{ rotulo: 'Faturas vencidas' }] })
})

test('as contas que ainda vão vencer calam-se com as outras de que se dispensou, por muitas que sejam', async () => {
  // Due from today to 21 days ahead, so none is overdue and each is still a part of its own in the
  // checkup.
  const contas = Array.from({ length: 22 }, (_, i) => `${raiz}/despesas/parcela-${i}`)
  const conta = { descricao: 'Parcela', status: 'Pendente', valorCentavos: 1_00, empresaId: 'norte' }
  for (const [i, caminho] of contas.entries())
    await banco.gravar(caminho, { ...conta, dataCompetencia: somarDias(hoje, i), dataVencimento: somarDias(hoje, i) })
  // One charge for the overdue invoice and one for all the bills together.
  expect(await rodar()).toMatchObject({ abertas: 2 })
  for (const { id } of await cobrancas())
    await banco.atualizar(`${raiz}/gestor_cobrancas/${id}`, {
      situacao: 'dispensada',
      dispensadaEm: new Date().toISOString(),
    })
  expect(await rodar()).toMatchObject({ abertas: 0, fechadas: 0 })
  // `beforeEach` does not clear expenses, and the tests that follow count on finding only the
  // invoice.
  for (const caminho of contas) await banco.apagar(caminho)
})

test('a dispensada não volta a abrir; a quem tem outras empresas, ou perde o papel, não se cobra', async () => {
  await rodar()
  const [{ id }] = (await cobrancas()) as [CobrancaDoGestor]
  await banco.atualizar(`${raiz}/gestor_cobrancas/${id}`, { situacao: 'dispensada' })
  // The invoice is still overdue, but what was dismissed neither opens again nor counts as closed.
  expect(await rodar()).toMatchObject({ abertas: 0, fechadas: 0 })
  // A second invoice was not part of what was dismissed, so it opens a charge of its own.
  await banco.gravar(`${raiz}/faturas/f2`, { ...FATURA, numero: '78' })
  expect(await rodar()).toMatchObject({ abertas: 1, fechadas: 0 })
  await banco.apagar(`${raiz}/faturas/f2`)
  expect(await rodar()).toMatchObject({ abertas: 0, fechadas: 1 })
  const perfil = `${raiz}/usuarios/${uids.Financeiro}`
  await banco.gravar(`${raiz}/empresas/norte`, { ativo: true })
  await banco.gravar(`${raiz}/empresas/sul`, { ativo: true })
  // The invoice belongs to 'norte', so with only 'sul' allowed the person can no longer be charged
  // for it. The finding stays in the report, marked as having no recipient.
  await banco.atualizar(perfil, { permissoes: { empresasPermitidas: ['sul'] } })
  expect(await rodar()).toMatchObject({ abertas: 0, fechadas: 1 })
  expect((await relatorios())[0]!.linhas.find(({ id: regua }) => regua.endsWith('vencidas'))).toMatchObject({
    semDestinatario: true,
  })
  // With no limit of companies the person sees the invoice again, and a new charge opens: the
  // earlier dismissal went with the charge that was closed.
  await banco.atualizar(perfil, { permissoes: {} })
  expect(await rodar()).toMatchObject({ abertas: 1 })
  await banco.mesclar(`${raiz}/config/gestor_privado`, {
    responsaveis: { 'financeiro.faturas-vencidas': [uids.Admin, uids.RH] },
  })
  // The charge passes from Financeiro to the chosen Admin: one opens, one closes. RH, also chosen,
  // cannot see the invoice and is only counted in `descartes`.
  expect(await rodar()).toMatchObject({ abertas: 1, fechadas: 1 })
  expect((await relatorios())[0]!.descartes).toEqual([expect.stringContaining('1 pessoa escolhida não pode ver')])
  await banco.mesclar(`${raiz}/config/gestor`, { financeiro: { ligado: false } })
  // The sector's charges are closed by a trigger, not by a run, so it has to finish before they
  // are read.
  await servidor.gatilhos.esperar()
  // Four charges were opened along the test, and each ends for a different reason. The list is in
  // alphabetical order, not in the order they closed.
  expect((await cobrancas()).map(({ motivoEncerramento }) => motivoEncerramento).sort()).toEqual([
    'outro-responsavel',
    'perdeu-acesso',
    'regua-nao-acha-mais',
    'setor-desligado',
  ])
  await expect(rodar()).rejects.toMatchObject({ code: 'failed-precondition' })
})

test('quem muda de papel deixa logo de ler o que lhe cobraram', async () => {
  await rodar()
  const [{ id }] = (await cobrancas()) as [CobrancaDoGestor]
  const perfil = `${raiz}/usuarios/${uids.Financeiro}`
  // Changes the role and opens a new page of the same user. A refused read counts as false, just
  // like a document that does not exist.
  const le = async (role: string) => {
    await banco.atualizar(perfil, { role })
    const { banco: daPagina } = await paginaDe('Financeiro')
    const lida = lerDocumento(documentoPorCaminho(daPagina, `${raiz}/gestor_cobrancas/${id}`))
    return lida.then(
      doc => doc.exists(),
      () => false,
    )
  }
  // The order matters: the second call gives the role back, and profiles are not reset between
  // tests.
  const ditos = [await le('Operacional'), await le('Financeiro')]
  expect(ditos).toEqual([false, true])
})

test('o relatório é de quem o Admin escolheu e pode ver tudo nele, sem o custo', async () => {
  await rodar()
  const atores = await atoresDoAmbiente(servidor, 'alfa')
  async function ler(papel: PapelDeTeste) {
    const pagina = await paginaDe(papel)
    const quem = atores.find(({ uid }) => uid === uids[papel])!
    // The very query the app would make for this person; the cast reaches its raw form, so it can
    // be run with the page's own permissions.
    const { crua } = consultaDaPessoa(quem, 'gestor_relatorios') as unknown as { crua: never }
    const { Consulta } = await import('@nuvem/cliente/referencias')
    return (await lerConsulta(new Consulta(pagina.banco, crua))).docs.map(doc => doc.data() as RelatorioDoGestor)
  }
  const [lido] = await ler('Financeiro')
  expect(lido).toMatchObject({ resumo: 'Cobre o cliente.' })
  expect(lido).not.toHaveProperty('consumo')
  // Escolhido, mas o papel dele não vê dinheiro.
  expect(await ler('RH')).toEqual([])
  await banco.mesclar(`${raiz}/config/gestor_privado`, { leitores: { financeiro: [] } })
  // Removing a reader has to reach reports already written, which a trigger does after the config
  // changes.
  await servidor.gatilhos.esperar()
  expect(await ler('Financeiro')).toEqual([])
})

test('a quem o Admin tira enquanto a IA escreve, o relatório já não chega', async () => {
  // The reader is removed while the run waits for the model, so the report must take its readers
  // from the config as it is when written, not as it was at the start.
  noMeio = async () => void (await banco.mesclar(`${raiz}/config/gestor_privado`, { leitores: { financeiro: [] } }))
  // `beforeEach` does not touch `noMeio`, so without this every later request would empty the
  // readers again.
  onTestFinished(() => {
    noMeio = async () => {}
  })
  await rodar()
  expect((await relatorios())[0]!.leitores).toEqual([])
})

test('o texto da empresa entra na rodada, e sai quando ela volta ao padrão', async () => {
  const [cargo] = baseDeCargosPadrao().filter(({ id }) => id === 'financeiro.gerente')
  // Spaces at the ends and a blank line between the questions, which must not reach the request as
  // they are.
  const form = { ...abrirCargo(cargo!), missao: ' Cuidar do caixa da Alfa. ', acompanha: 'Há saldo?\n\n Quem deve? ' }
  const registro = registroDoCargo(form, uids.Admin)
  await salvarConhecimento(cargo!.id, registroDoCargo(abrirCargo(cargo!), ''), registro)
  await rodar()
  // Leaves exactly five characters of the JSON text between the two questions, so the blank line
  // typed in the form would show up here.
  expect(pedidos[0]).toMatch(/Cuidar do caixa da Alfa\..*Há saldo\?.{5}Quem deve\?/)
  await expect(salvarConhecimento(cargo!.id, {}, { salario: 1 })).rejects.toThrow('campo fora da base')
  // Besides being what is tested next, this undoes the saved text, which `beforeEach` does not
  // clear.
  await voltarAoPadrao(cargo!.id)
  await rodar()
  // Position 1 is the request of the second run; the first still holds the company's text.
  expect(pedidos[1]).toContain(cargo!.missao)
})

test('a quem se deixou de cobrar não volta com o salvar seguinte', async () => {
  // The two differ only in 'financeiro.folha', the entry whose removal has to be stored.
  const com = normalizarConfigPrivada({ responsaveis: { 'financeiro.folha': ['a'], 'financeiro.dobro': ['b'] } })
  const sem = normalizarConfigPrivada({ responsaveis: { 'financeiro.dobro': ['b'] } })
  await banco.gravar(`${raiz}/config/gestor_privado`, com)
  // Receives the state before and after the edit. A simple merge of `sem` would leave
  // 'financeiro.folha' in the document, and the person would go on being charged.
  await gravarEdicao('config', 'gestor_privado', com, sem, { criar: true, ler: normalizarConfigPrivada })
  expect(await banco.ler(`${raiz}/config/gestor_privado`)).toMatchObject({ leitores: com.leitores })
  expect(normalizarConfigPrivada(await banco.ler(`${raiz}/config/gestor_privado`))).toEqual(sem)
})

test('a rodada com hora marcada é uma por dia, e na segunda há o resumo da semana', async () => {
  // Only `Date` is faked: timers stay real, so the requests and waits of the server still move on.
  vi.useFakeTimers({ toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  // Runs the routine at that hour and lists the sectors of all reports so far, so the result
  // accumulates from call to call.
  const quantos = async (hora: number, dia = SEGUNDA) => {
    const agora = asHoras(hora, dia)
    vi.setSystemTime(agora)
    await servidor.rotinas.rodar('rodadasDoGestor', 'alfa', agora)
    return (await relatorios()).map(({ setor }) => setor).sort()
  }
  // At 6 it is still early; at 7 finance runs; at 9 on Monday the week's summary joins it; at 10
  // nothing is repeated. On Tuesday finance runs again, with no new summary.
  expect(await quantos(6)).toEqual([])
  expect(await quantos(7)).toEqual(['financeiro'])
  expect(await quantos(9)).toEqual(['diretor', 'financeiro'])
  expect(await quantos(10)).toEqual(['diretor', 'financeiro'])
  expect(await quantos(9, somarDias(SEGUNDA, 1))).toEqual(['diretor', 'financeiro', 'financeiro'])
})

test('a falta do fim de semana cobra-se na segunda; no dia seguinte, a que se explicou está resolvida, e a outra não', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  await banco.gravar(`${raiz}/config/gestor`, { operacoes: { ligado: true } })
  // Counted back from Monday: 4 days give Thursday, 3 Friday and 2 Saturday.
  const [quinta, sexta, sabado] = [-4, -3, -2].map(dias => somarDias(SEGUNDA, dias))
  // This report makes Monday's window start on Friday, so Thursday's absence is left out as
  // already seen.
  await banco.gravar(`${raiz}/gestor_relatorios/de-sexta`, { setor: 'operacoes', dia: sexta, em: `${sexta}T10:00:00Z` })
  const alarme = { em: `${sabado}T10:00:00Z` }
  const turno = (id: string, data: string, carimbo: object) =>
    banco.gravar(`${raiz}/turnos/${id}`, {
      funcionarioId: id,
      data,
      horario: '19:00–07:00',
      estado: 'publicado',
      ...carimbo,
    })
  await turno('ja-visto', quinta!, { semComparecimento: alarme })
  await turno('faltou', sexta!, { semComparecimento: alarme })
  await turno('sem-sinal', sabado!, { semFonteDePresenca: alarme })
  const rodarEm = async (dia: string) => {
    const agora = asHoras(7, dia)
    vi.setSystemTime(agora)
    await servidor.rotinas.rodar('rodadasDoGestor', 'alfa', agora)
    // The shift id is the second part of the key. A charge with no reason for ending is shown as
    // 'aberta', and the Set below joins equal charges made to different people.
    const ditas = (await cobrancas()).map(({ itens, motivoEncerramento = 'aberta' }) =>
      [itens.map(({ chave }) => chave?.split('/')[1]), motivoEncerramento].join(': '),
    )
    return [...new Set(ditas)].sort()
  }
  // Shifts are not cleared by `beforeEach`, and these would still be alarmed in later runs of
  // operations.
  onTestFinished(async () => {
    for (const id of ['ja-visto', 'faltou', 'sem-sinal']) await banco.apagar(`${raiz}/turnos/${id}`)
  })
  expect(await rodarEm(SEGUNDA)).toEqual(['faltou: aberta', 'sem-sinal: aberta'])
  await banco.atualizar(`${raiz}/turnos/sem-sinal`, { semFonteDePresenca: null })
  // Monday's report moves the window to Monday, and both shifts are read again only because of
  // their live charges. 'faltou' is still alarmed, so it left the window unresolved; 'sem-sinal'
  // no longer is, so it counts as resolved.
  expect(await rodarEm(somarDias(SEGUNDA, 1))).toEqual(['faltou: saiu-da-janela', 'sem-sinal: regua-nao-acha-mais'])
})

test('a quem só vê uma empresa não se cobra o que há nos postos das outras', async () => {
  for (const empresaId of ['norte', 'sul']) {
    await banco.gravar(`${raiz}/contratos/${empresaId}`, { clienteId: 'c1', empresaId })
    await banco.gravar(`${raiz}/postos/${empresaId}`, { nome: empresaId, clienteId: 'c1', contratoId: empresaId })
    // Tickets and actions say only the posto, so the company has to be found through the posto's
    // contract.
    const deLa = { postoId: empresaId, clienteId: 'c1', postoNome: empresaId }
    await banco.gravar(`${raiz}/chamados/${empresaId}`, { ...deLa, titulo: `Portão ${empresaId}`, status: 'Aberto' })
    const acao = { ...deLa, itemNome: 'Extintor', prazo: somarDias(hoje, -3), status: 'aberta' }
    await banco.gravar(`${raiz}/checklists_acoes/${empresaId}`, acao)
  }
  // Read once, then asked for each person, as the sources are meant to be used.
  const fontes = await Promise.all(fontesDasOperacoes.map(({ ler }) => ler(banco, 'alfa', hoje)))
  const achar = (empresasPermitidas: string[]) => {
    const quem = { role: 'Operacional', permissoes: { empresasPermitidas } } as unknown as Ator
    return fontes.flatMap(fonte => fonte(soOAlcance(quem))).map(({ texto }) => /norte|sul/.exec(texto)?.[0])
  }
  // An empty list of companies sets no limit: two tickets and then two actions. With only 'sul'
  // there is one of each.
  expect([achar([]), achar(['sul'])]).toEqual([
    ['norte', 'sul', 'norte', 'sul'],
    ['sul', 'sul'],
  ])
})

test('o que não se pôde olhar nunca passa por "nada pendente", nem no resumo da semana', async () => {
  const NAO_OLHOU = 'Não foi possível olhar: Checkup do financeiro'
  // Works because `FONTES` holds this same object, so the run finds the replaced `ler`.
  vi.spyOn(checkupDoFinanceiro, 'ler').mockRejectedValue(new Error('ilegível'))
  onTestFinished(() => void vi.restoreAllMocks())
  expect(await rodar()).toMatchObject({ semIaPorque: 'olhado-em-parte', naoOlhadas: ['Checkup do financeiro'] })
  // With no findings and a source that failed, the summary has to name the failure instead of
  // sounding like a clear day.
  expect((await relatorios())[0]).toMatchObject({ resumo: `${NAO_OLHOU}.`, linhas: [] })

  // The commercial sector is on but has no days to run, so the week's summary finds no report of
  // it.
  await banco.gravar(`${raiz}/config/gestor`, { financeiro: { ligado: true }, comercial: { ligado: true, dias: [] } })
  vi.useFakeTimers({ toFake: ['Date'], now: asHoras(9) })
  onTestFinished(() => void vi.useRealTimers())
  await servidor.rotinas.rodar('rodadasDoGestor', 'alfa', new Date())
  const daSemana = (await relatorios()).find(({ setor }) => setor === 'diretor')
  // Both gaps reach the weekly summary: the source that failed in finance's run and the sector
  // that never ran.
  expect(daSemana).toMatchObject({
    resumo: `${NAO_OLHOU} e Gestor Comercial.`,
    falhas: [{ motivo: 'a leitura falhou' }, { fonte: 'Gestor Comercial', motivo: 'não rodou nesta semana' }],
  })
})

// Documents with or without punctuation, company numbers with letters, phones and accented e-mails
// are removed whole. The last row must come out untouched: days, amounts and dates are not
// personal data.
test.each([
  ['CPF 52998224725 e 529 982 247 25', 'CPF [removido] e [removido]'],
  ['11.222.333/0001-81, 12.ABC.345/01DE-35', '[removido], [removido]'],
  ['+55 11 98765-4321 ou 3333-4444', '[removido] ou [removido]'],
  ['joão@câmara.com.br e a.b+c@x.com', '[removido] e [removido]'],
  ['até o dia 10, R$ 1.500,00 em 12/03/2027', 'até o dia 10, R$ 1.500,00 em 12/03/2027'],
])('de "%s" sai o que diz quem é', (texto, limpo) => expect(semDadosPessoais(texto)).toBe(limpo))
