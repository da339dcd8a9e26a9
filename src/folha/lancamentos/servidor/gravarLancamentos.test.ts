/*
 * Runs the payroll entry functions against a test server, calling them through the client as a
 * signed-in user and then reading the stored documents directly. The server, its database and the
 * people seeded at the top are shared, and the tests run in order: a month closed in one test
 * stays closed for those after it. Tests therefore use their own months, ids or people where they
 * must not meet. A business refusal is read from recusas, while lack of access is expected as a
 * rejected promise.
 */
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import { setItem } from '@/data/gravacao/itens'
import { ligarAmbiente } from '@/sessao/ambiente'
import { gravarCancelamento, gravarEncerramento, gravarLancamentos, passarLancamento } from '../gravarLancamentos'
import { gravarLote, idsDoLote } from '../lote/gravarLote'
import { lancamentoDeTeste } from '../paraTestes'
import type { LancamentoDaPrevia, PedidoDeLancamento } from '../tipos'

const servidor = await abrirServidorDosTestes()
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
ligarAmbiente(AMBIENTE_DE_TESTE)

/**
 * Merges into the document with triggers off, so preparing data does not set off the code under
 * test.
 */
const guardar = (caminho: string, dados: object) => servidor.banco.semGatilhos().mesclar(`${RAIZ}/${caminho}`, dados)
const gravado = (id: string) => servidor.banco.ler<LancamentoDaPrevia>(`${RAIZ}/lancamentos_previa/${id}`)
/**
 * The id is spread last so that it is the one sent, whatever the defaults or pedido contain.
 */
const lancar = (id: string, pedido: Partial<PedidoDeLancamento> = {}) =>
  gravarLancamentos([{ ...lancamentoDeTeste(), ...pedido, id }])
/**
 * Gives the first refusal, or undefined when nothing was refused. A rejected call still rejects
 * here.
 */
const recusaDe = async (feito: ReturnType<typeof lancar>) => (await feito).recusas[0]?.erro

/**
 * Sets the user's name and permissions before signing in; Marta is the name later expected in
 * criadoPor and canceladoPor.
 */
async function entrar(papel: 'RH' | 'Financeiro' | 'Operacional', permissoes: object = {}) {
  await servidor.banco.atualizar(`${RAIZ}/usuarios/${servidor.uids[papel]}`, { nome: 'Marta', permissoes })
  await entrarNoTeste(servidor, papel)
}

for (const empresa of ['norte', 'sul']) await guardar(`empresas/${empresa}`, { nome: empresa })
for (const [id, empresaId] of Object.entries({ ana: 'norte', bia: 'norte', caio: 'sul' }))
  await guardar(`funcionarios/${id}`, { nome: id, empresaId })

test('autor, nome e empresa são os do servidor; o mesmo id não lança duas vezes; fica na trilha', async () => {
  await entrar('Financeiro')
  // Asks for another company and name; the stored entry must still have norte and ana, from the
  // employee record.
  await lancar('um', { empresaId: 'sul', funcionarioNome: 'Outra' })
  // The same id with 99 cents is answered as saved, yet the stored value must remain 10_000.
  expect(await lancar('um', { valorCentavos: 99 })).toEqual({ ids: ['um'], recusas: [] })
  expect(await gravado('um')).toMatchObject({
    empresaId: 'norte',
    funcionarioNome: 'ana',
    valorCentavos: 10_000,
    criadoPor: 'Marta',
    criadoPorUid: servidor.uids.Financeiro,
  })
  await gravarCancelamento('um', 'Pessoa errada')
  expect(await gravado('um')).toMatchObject({ situacao: 'cancelado', canceladoPor: 'Marta' })
  // One trail record for the creation and one for the cancellation; the repeated request adds
  // none.
  expect(await servidor.banco.contar(`${RAIZ}/logs`, { filtros: [['docId', '==', 'um']] })).toBe(2)
})

test('o mês fechado só recebe lançamento de quem foi reaberto sozinho, e o que pagou não se desfaz', async () => {
  await entrar('RH')
  const janeiro = { competencia: '2026-01' }
  await lancar('pago', { ...janeiro, recorrencia: {} })
  // The month is closed after the entry goes in, since closing it first would refuse the entry.
  // Ana stays locked, bia is reopened by name, and caio belongs to sul, which this closing does
  // not cover.
  await guardar('folhas_fechadas/2026-01__norte', { ...janeiro, empresaId: 'norte', pessoasReabertas: ['bia'] })

  expect(await recusaDe(lancar('tarde', { ...janeiro, empresaId: '' }))).toContain('já está fechada')
  expect(await gravado('tarde')).toBeNull()
  for (const funcionarioId of ['bia', 'caio'])
    expect(await recusaDe(lancar(funcionarioId, { ...janeiro, funcionarioId }))).toBeUndefined()
  expect(await recusaDe(gravarCancelamento('pago', 'Mudou de posto'))).toContain('o que foi pago fica')
  // Ending from 2026-02 touches no closed month, so the entry stays active with 2026-01 as its
  // last month.
  await gravarEncerramento('pago', '2026-02', 'Mudou de posto')
  expect(await gravado('pago')).toMatchObject({ situacao: 'ativo', ate: '2026-01' })
})

test('a gratificação com que já se pagou o acerto da saída não se cancela, nem se encerra no mês dela; depois dele, sim', async () => {
  await entrar('RH')
  await lancar('funcao', { natureza: 'gratificacao', competencia: '2025-08', recorrencia: { ate: null } })
  const paga = { funcionarioId: 'ana', situacao: 'confirmada', contas: { custo: { situacao: 'Paga' } } }
  // The exit falls in 2025-09, so ending from that month still reaches the settlement, and ending
  // from 2025-10 leaves it as it was.
  await guardar('rescisoes/r', { ...paga, dtDeslig: '2025-09-10', termo: { verbas: [] }, origem: { calculo: {} } })
  const pago = 'O acerto da saída já se pagou com este lançamento'
  expect(await recusaDe(gravarCancelamento('funcao', 'Saiu da empresa'))).toContain(pago)
  expect(await recusaDe(gravarEncerramento('funcao', '2025-09', 'Saiu da empresa'))).toContain(pago)
  expect(await recusaDe(gravarEncerramento('funcao', '2025-10', 'Saiu da empresa'))).toBeUndefined()
})

test('quem se transferiu depois recebe o lançamento na empresa do mês dele', async () => {
  await entrar('RH')
  const deAntes = { empresaId: 'norte', ate: '2026-02', transferenciaId: 't' }
  await guardar('funcionarios/davi', { nome: 'davi', empresaId: 'sul', empresasAnteriores: [deAntes] })
  const noMes = (competencia: string) => lancar(`davi-${competencia}`, { funcionarioId: 'davi', competencia })
  // Davi was in norte in January, and norte's 2026-01 was closed by an earlier test, so this line
  // depends on that one having run.
  expect(await recusaDe(noMes('2026-01'))).toContain('já está fechada')
  for (const [mes, empresaId] of [
    ['2026-02', 'norte'],
    ['2026-03', 'sul'],
  ] as const) {
    await noMes(mes)
    expect(await gravado(`davi-${mes}`)).toMatchObject({ empresaId })
  }
  // Davi is now in sul, so the access check on the person passes. The refusal comes from montar,
  // because his company in 2026-02 was norte, and it arrives in recusas instead of as a rejection.
  await entrar('RH', { empresasPermitidas: ['sul'] })
  expect(await recusaDe(lancar('na-de-antes', { funcionarioId: 'davi', competencia: '2026-02' }))).toContain(
    'empresa que o seu acesso não alcança',
  )
})

test('a diferença lançada num mês aberto segue quem se transfere; a de um mês fechado, e o que se lançou à mão, ficam', async () => {
  await guardar('funcionarios/eva', { nome: 'eva', empresaId: 'norte' })
  await guardar('folhas_fechadas/2025-03__norte', { competencia: '2025-03', empresaId: 'norte' })
  const doNorte = { funcionarioId: 'eva', empresaId: 'norte', situacao: 'ativo', origem: 'diferenca' }
  // Each value holds the fields that differ from doNorte and the company expected at the end. With
  // norte lasting until 2025-02, eva-antes is already in the right company, eva-paga is held by
  // the closed month, eva-aberta moves to sul, and eva-a-mao stays because it is not a difference.
  const empresas = {
    'eva-antes': [{ competencia: '2025-02' }, 'norte'],
    'eva-paga': [{ competencia: '2025-03' }, 'norte'],
    'eva-aberta': [{ competencia: '2025-04' }, 'sul'],
    'eva-a-mao': [{ competencia: '2025-04', origem: 'avulso' }, 'norte'],
  } as const
  for (const [id, [resto]] of Object.entries(empresas))
    await guardar(`lancamentos_previa/${id}`, { ...doNorte, ...resto })
  const passagem = { transferenciaId: 't', empresaId: 'norte', ate: '2025-02' }
  // Written without guardar, because here the trigger has to fire; the next line waits for it
  // before the entries are read.
  await servidor.banco.atualizar(`${RAIZ}/funcionarios/eva`, { empresaId: 'sul', empresasAnteriores: [passagem] })
  await servidor.gatilhos.esperar()
  for (const [id, [, empresaId]] of Object.entries(empresas)) expect(await gravado(id)).toMatchObject({ empresaId })
})

test('o que ficou na empresa antiga passa para a de agora; o que repete fica na antiga até ao mês anterior', async () => {
  await entrar('RH')
  const passagem = { transferenciaId: 't', empresaId: 'norte', ate: '2025-06' }
  await guardar('funcionarios/iris', { nome: 'iris', empresaId: 'sul', empresasAnteriores: [passagem] })
  const doNorte = { funcionarioId: 'iris', empresaId: 'norte' }
  const deJulho = lancamentoDeTeste({ ...doNorte, competencia: '2025-07' })
  await guardar('lancamentos_previa/julho', deJulho)
  await guardar('lancamentos_previa/todo', lancamentoDeTeste({ ...doNorte, competencia: '2025-05', recorrente: true }))
  // The same call moves the single-month entry whole and splits the recurring one, which ends in
  // 2025-06 and continues under a new id.
  for (const id of ['julho', 'todo']) expect((await passarLancamento(id, '2025-07')).recusas).toEqual([])
  expect(await gravado('julho')).toMatchObject({ empresaId: 'sul', competencia: '2025-07' })
  expect(await gravado('todo')).toMatchObject({ empresaId: 'norte', ate: '2025-06' })
  expect(await gravado('todo_2025-07')).toMatchObject({ empresaId: 'sul', competencia: '2025-07', recorrente: true })
  // The old entry now ends before 2025-07, and a second move for that month must be refused.
  expect((await passarLancamento('todo', '2025-07')).recusas).toHaveLength(1)

  await guardar('lancamentos_previa/pago', deJulho)
  // Closing the receiving company is enough to block the move, though norte is still open in that
  // month.
  await guardar('folhas_fechadas/2025-07__sul', { competencia: '2025-07', empresaId: 'sul' })
  expect((await passarLancamento('pago', '2025-07')).recusas[0]?.erro).toContain('já está fechada')
})

test('o que a tela não oferece, o servidor recusa', async () => {
  await entrar('RH')
  const rubrica = { codRubr: '397', ideTabRubr: 'T', nome: 'Atrasos' }
  const atraso = { natureza: 'descontoSalarial', rubrica }
  expect(await recusaDe(lancar('a', { natureza: 'afastamentoAnterior', referencia: '2026-01' }))).toContain('permissão')
  // A premio does not ask for an origin, so the server replaces diferenca with avulso, and the
  // empty description is then refused.
  expect(await recusaDe(lancar('a', { origem: 'diferenca', descricao: '' }))).toContain('Escreva o motivo')
  expect(await recusaDe(lancar('a', atraso))).toContain('não está mais liberada')
  // Writing straight to the collection is denied even to a user who may create entries through the
  // function.
  await expect(setItem('lancamentos_previa', 'a', lancamentoDeTeste())).rejects.toMatchObject({
    code: 'permission-denied',
  })

  const dados = { ...rubrica, tpRubr: '2', codIncCP: '11', codIncIRRF: '11', codIncFGTS: '11' }
  await guardar('esocial_tabelas/r', { tipo: 'rubrica', empresaId: 'norte', iniValid: '2020-01', dados })
  // The rubrica needs both its table row and its release in the configuration. The id a is still
  // free, because the earlier attempts were refused.
  await guardar('config/dp', { rubricasLancaveis: [{ ...rubrica, empresaId: 'norte' }] })
  expect(await recusaDe(lancar('a', atraso))).toBeUndefined()
})

test.each([
  ['Operacional', {}],
  ['RH', { empresasPermitidas: ['sul'] }],
  ['RH', { postosPermitidos: ['p'] }],
] as const)('%s com %j não lança nem cancela', async (papel, permissoes) => {
  // Seeded directly, so there is an entry to cancel whichever role is signed in.
  await guardar('lancamentos_previa/alheio', lancamentoDeTeste())
  await entrar(papel, permissoes)
  await expect(lancar('negado')).rejects.toMatchObject({ cause: { code: 'permission-denied' } })
  await expect(gravarCancelamento('alheio', 'Sem motivo')).rejects.toMatchObject({ code: 'permission-denied' })
})

test('quando o segundo grupo de um lote falha, a frase diz quantos entraram; mandado de novo, nada se repete', async () => {
  await entrar('RH', { empresasPermitidas: ['norte'] })
  const competencia = '2026-07'
  // The first 400 entries are for ana, in norte; the last is for caio, in sul, which this user
  // cannot reach.
  const corpos = Array.from({ length: 401 }, (_, i) =>
    lancamentoDeTeste({ competencia, funcionarioId: i < 400 ? 'ana' : 'caio' }),
  )
  // One id generator serves both passes, so the resend repeats the ids and the count stays at 400.
  const idsDe = idsDoLote()
  for (const _ of ['a resposta se perde', 'manda-se de novo'])
    expect(await gravarLote(corpos, competencia, { idsDe, comRepetidos: true })).toEqual({
      inteiro: false,
      frase: expect.stringContaining('Gravou só 400 de 401'),
    })
  expect(
    await servidor.banco.contar(`${RAIZ}/lancamentos_previa`, { filtros: [['competencia', '==', competencia]] }),
  ).toBe(400)
  expect((await gravarLote(corpos.slice(400), competencia, { idsDe })).frase).toContain('nada foi gravado deste lote')
})

test('a mesma planilha mandada por dois ao mesmo tempo entra uma vez só', async () => {
  await entrar('RH')
  const competencia = '2026-08'
  const corpos = [lancamentoDeTeste({ competencia, funcionarioId: 'ana' })]
  // Each call makes its own ids, as two people would, so the duplicate has to be recognised by
  // content.
  const mandar = (opcoes = {}) => gravarLote(corpos, competencia, { idsDe: idsDoLote(), ...opcoes })
  const feitos = await Promise.all([mandar(), mandar()])
  // Either call may win, so the results are sorted before being compared.
  expect(feitos.map(({ inteiro }) => inteiro).sort()).toEqual([false, true])
  expect((await mandar()).frase).toContain('Um lançamento igual de ana')
  expect((await mandar({ comRepetidos: true })).inteiro).toBe(true)
})
