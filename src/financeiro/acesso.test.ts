/*
 * Checks the write and read rules of the finance data from end to end, with two signed-in pages
 * talking to a test server. `guardar` prepares documents through the server's own database, and
 * the pages then try what a user would. The financeiro is limited to company e1, and the
 * supervisor also holds the Suprimentos role. The tests share one database and change the users'
 * own records along the way, so their order matters.
 */
import {
  apagarCampo,
  apagarDocumento,
  atualizarDocumento,
  colecaoPorCaminho,
  consulta,
  documentoPorCaminho,
  gravarDocumento,
  lerConsulta,
  lerDocumento,
  onde,
} from '@nuvem/cliente/banco'
import { abrirPagina, type PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import { abrirServidorDeTeste } from '@nuvem/servidor/paraTestes'
import { afterAll, expect, test } from 'vitest'
import { somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'

const servidor = await abrirServidorDeTeste()
const { uids } = servidor
/**
 * It merges into what is stored: a later call with other fields adds to the document instead of
 * replacing it. The test on hidden data relies on this when it adds a description to
 * `despesas_campo/alheia`.
 */
const guardar = (caminho: string, dados: object) => servidor.banco.mesclar(`orgs/alfa/${caminho}`, dados)
await guardar(`usuarios/${uids.Operacional}`, { permissoes: { papeisExtras: ['Suprimentos'] } })
await guardar(`usuarios/${uids.Financeiro}`, { permissoes: { empresasPermitidas: ['e1'] } })
const financeiro = await abrirPagina(servidor, 'Financeiro')
const supervisor = await abrirPagina(servidor, 'Operacional')
afterAll(async () => {
  await Promise.all([financeiro.fechar(), supervisor.fechar()])
  await servidor.fechar()
})

const em = ({ banco }: PaginaDeTeste, caminho: string) => documentoPorCaminho(banco, `orgs/alfa/${caminho}`)
/**
 * A refused read becomes undefined, so that a test can assert "does not reach this page" without
 * catching errors.
 */
const ler = (pagina: PaginaDeTeste, caminho: string) =>
  lerDocumento(em(pagina, caminho)).then(
    lido => lido.data(),
    () => undefined,
  )

const CAIXA = { tipo: 'caixinha' }
const GASTO = { porUid: uids.Operacional, situacao: 'pendente', valorCentavos: 30_00 }
const EXTRATO = { contaId: 'c1', empresaId: 'e1', importadoPorUid: uids.Financeiro }
const FOTO = { porUid: uids.Operacional, despesaCampoId: 'nova' }
// The ground for the statement cases: one account of e1 and one of e2, a stored statement whose
// hash blocks a second import, and an excluded one whose hash does not.
await guardar('contas_financeiras/c1', { empresaId: 'e1' })
await guardar('contas_financeiras/alheia', { empresaId: 'e2' })
await guardar('extratos_importados/guardado', { ...EXTRATO, hash: 'guardado' })
await guardar('extratos_importados/excluido', { ...EXTRATO, hash: 'excluido', excluido: { motivo: 'errado' } })
await guardar('despesas_campo/alheia', { ...GASTO, porUid: 'outro' })

/**
 * With `guardado` null the case is a creation, otherwise an update of that document. `passa` is
 * true when the write must succeed, a text when the refusal must carry that message, and false
 * when the general refusal is enough.
 */
type Caso = [colecao: string, guardado: object | null, escrito: Record<string, unknown>, passa: boolean | string]
/**
 * Gives each case a document of its own, so that one does not inherit what another wrote.
 */
let casos = 0
const tentar =
  (pagina: PaginaDeTeste) =>
  async (...[colecao, guardado, escrito, passa]: Caso) => {
    const caminho = `${colecao}/caso${casos++}`
    if (guardado) await guardar(caminho, guardado)
    const escrita = (guardado ? atualizarDocumento : gravarDocumento)(em(pagina, caminho), escrito)
    // False falls through `||` to the general message; a text is looked for inside the error.
    if (passa === true) await escrita
    else await expect(escrita).rejects.toThrow(passa || 'Seu acesso não permite')
  }

// Several rows differ in a single detail. A statement without a hash skips the search for
// duplicates and passes, the hash 'guardado' is refused for c1, and 'excluido' passes because the
// earlier import was discarded. The account with `recebimentoPadrao` has its company but no Pix
// key, and that alone refuses it.
test.each<Caso>([
  ['contas_financeiras', { empresaId: 'e1' }, { saldo: { valorCentavos: 1 } }, true],
  ['contas_financeiras', { empresaId: 'e2' }, { apelido: 'Minha' }, false],
  ['contas_financeiras', {}, { conciliadoAte: '2026-01-31' }, false],
  ['contas_financeiras', null, CAIXA, true],
  ['contas_financeiras', CAIXA, { saldo: { valorCentavos: 1 } }, 'O saldo de um caixa'],
  ['contas_financeiras', CAIXA, { tipo: 'corrente' }, 'uma conta não passa a caixa'],
  ['extratos_importados', null, EXTRATO, true],
  ['extratos_importados', null, { ...EXTRATO, hash: 'guardado' }, 'já foi importado'],
  ['extratos_importados', null, { ...EXTRATO, hash: 'excluido' }, true],
  ['extratos_importados', null, { ...EXTRATO, contaId: 'alheia' }, false],
  ['extratos_importados', EXTRATO, { observacao: 'Conferido' }, true],
  ['extratos_importados', EXTRATO, { ate: '2030-01-01' }, false],
  ['extratos_atividades', { porUid: 'outro' }, { texto: 'x' }, false],
  ['fornecedores', { chavePix: 'a' }, { chavePix: 'b' }, true],
  ['contas_financeiras', { empresaId: 'e1' }, { recebimentoPadrao: true }, 'precisa da empresa e da chave Pix'],
  ['mutuos_contratos', null, { a: 'e1', b: 'e1', juros: 'sem-juros' }, true],
  ['mutuos_contratos', null, { a: 'e1', b: 'e1', juros: 'combinados' }, 'escreva a taxa combinada'],
  ['caixa_movimentos', null, { valorCentavos: 1 }, false],
  ['despesas_campo', GASTO, { situacao: 'aprovada' }, false],
])('o financeiro, em %s, sobre %j grava %j: %s', tentar(financeiro))

// The page sends only the new values, and the log entry must still tell before and after. The
// dotted path changes one field inside `saldo`: 1_00 centavos reads R$ 1,00 and 9_00 reads R$
// 9,00. A deleted field is logged as a dash.
test.each([
  ['fornecedores', { nome: 'Sol', chavePix: 'a' }, { chavePix: 'b' }, { campo: 'Chave pix', antes: 'a', depois: 'b' }],
  ['fornecedores', { nome: 'Sol', conta: '1' }, { conta: apagarCampo() }, { campo: 'Conta', antes: '1', depois: '—' }],
  [
    'contas_financeiras',
    { empresaId: 'e1', saldo: { valorCentavos: 1_00 } },
    { 'saldo.valorCentavos': 9_00 },
    { campo: 'Saldo', antes: 'Valor: R$ 1,00', depois: 'Valor: R$ 9,00' },
  ],
])('uma página que não escreve a trilha muda %s de %j por %j, e a mudança fica nela', async (...caso) => {
  const [colecao, guardado, escrito, mudanca] = caso
  await guardar(`${colecao}/calada`, guardado)
  await atualizarDocumento(em(financeiro, `${colecao}/calada`), escrito)
  const entradas = await servidor.banco.buscar(`orgs/alfa/logs`, { filtros: [['docId', '==', 'calada']] })
  // Matching against an array also checks its length, so a second entry for the same change would
  // fail here.
  expect(entradas).toMatchObject([{ quemUid: uids.Financeiro, colecao, acao: 'alteracao', mudancas: [mudanca] }])
  // The cases reuse the id 'calada': entries left behind would be counted in the next one.
  for (const { id } of entradas) await servidor.banco.apagar(`orgs/alfa/logs/${id}`)
})

// Here the supervisor may register a supplier with its Pix key, but not change the key of an
// existing one. An own field expense can be created as pending and cancelled, yet neither
// approved, raised from 30_00 to 300_00, nor cancelled once approved.
test.each<Caso>([
  ['fornecedores', null, { nome: 'Novo', chavePix: 'a' }, true],
  ['fornecedores', { chavePix: 'a' }, { nome: 'Outro nome' }, true],
  ['fornecedores', { chavePix: 'a' }, { chavePix: 'b' }, false],
  ['contas_fixas', null, { valorCentavos: 1 }, false],
  ['despesas_campo', null, GASTO, true],
  ['despesas_campo', null, { ...GASTO, porUid: 'outro' }, false],
  ['despesas_campo', null, { ...GASTO, situacao: 'aprovada' }, false],
  ['despesas_campo', GASTO, { valorCentavos: 300_00 }, false],
  ['despesas_campo', GASTO, { situacao: 'cancelada' }, true],
  ['despesas_campo', { ...GASTO, situacao: 'aprovada' }, { situacao: 'cancelada' }, 'já foi decidida'],
  ['despesas_campo_fotos', null, FOTO, true],
  ['despesas_campo_fotos', null, { ...FOTO, despesaCampoId: 'alheia' }, false],
])('o supervisor que também compra, em %s, sobre %j grava %j: %s', tentar(supervisor))

test('fora do financeiro não chegam chave Pix, saldo, contas pagadoras nem o gasto dos outros', async () => {
  await guardar('fornecedores/f', { nome: 'Luz', chavePix: 'segredo' })
  await guardar('config/dp', { saldoDeCaixa: { em: 'segredo' } })
  await guardar('config/remessa', { contas: ['segredo'] })
  await guardar('despesas_campo/alheia', { descricao: 'segredo' })
  await guardar('despesas_campo/minha', GASTO)
  for (const caminho of ['fornecedores/f', 'config/dp', 'config/remessa', 'despesas_campo/alheia']) {
    // The financeiro has to see the word first; otherwise the next check would also pass on a
    // document that never held it.
    expect(JSON.stringify(await ler(financeiro, caminho))).toContain('segredo')
    // `JSON.stringify` of undefined gives undefined and not a text, hence the null for a refused
    // read.
    expect(JSON.stringify((await ler(supervisor, caminho)) ?? null)).not.toContain('segredo')
  }
  expect(await ler(supervisor, 'despesas_campo/minha')).toMatchObject(GASTO)
})

test('o gasto de campo e a foto dele ficam com a empresa de quem gastou, diga a página o que disser', async () => {
  // The supervisor has no list of allowed companies at this point, so the company has to come from
  // the employee record, which is in e2.
  await guardar('funcionarios/beto', { empresaId: 'e2' })
  await guardar(`usuarios/${uids.Operacional}`, { funcionarioId: 'beto' })
  // The photo goes first and names an expense that does not exist, as when a page uploads it
  // before saving the expense.
  for (const [caminho, dados] of [
    ['despesas_campo_fotos/de-e2', FOTO],
    ['despesas_campo/de-e2', GASTO],
  ] as const) {
    // The page claims e1 and an empty employee, and both claims must lose to the record. If e1
    // were kept, the financeiro, limited to e1, would be able to read the document.
    await gravarDocumento(em(supervisor, caminho), { ...dados, empresaId: 'e1', funcionarioId: '' })
    expect(await ler(supervisor, caminho)).toMatchObject({ empresaDaPessoa: 'e2' })
    expect(await ler(financeiro, caminho)).toBeUndefined()
  }
  // The cancellation has to pass even with the fields that the server fills in on the document.
  await atualizarDocumento(em(supervisor, 'despesas_campo/de-e2'), { situacao: 'cancelada' })
})

test('quem cuida de uma empresa só muda as contas pagadoras dela, e só apaga o acordo que só ela assinou', async () => {
  // The companies hold bare digits and the accounts a formatted CNPJ, so the rule has to match
  // them without the punctuation.
  await guardar('empresas/e1', { cnpj: '11222333000181' })
  await guardar('empresas/e2', { cnpj: '33000167000101' })
  const conta = (cnpj: string, numero: string) => ({ cnpj, bancoCodigo: '341', agencia: '1', conta: numero })
  const minha = conta('11.222.333/0001-81', '1')
  const alheia = conta('33.000.167/0001-01', '2')
  const remessa = em(financeiro, 'config/remessa')
  const negado = { code: 'permission-denied' }
  await guardar('config/remessa', { contas: [minha, alheia] })
  // Changing the order of the list and editing one's own account is allowed: the other company's
  // account is still there, intact.
  await atualizarDocumento(remessa, { contas: [alheia, { ...minha, conta: '9' }] })
  // Three ways of touching the other company's accounts: dropping one, editing one and adding one.
  // All are refused, since the page sends the whole list each time.
  for (const contas of [[minha], [minha, { ...alheia, conta: '9' }], [minha, alheia, { ...alheia, conta: '3' }]])
    await expect(atualizarDocumento(remessa, { contas })).rejects.toMatchObject(negado)
  await expect(apagarDocumento(remessa)).rejects.toMatchObject(negado)

  const acordo = { nome: 'Acordo', categoria: 'vigilancia', tipo: 'ACT' }
  await guardar('instrumentos/nosso', { ...acordo, empresaIds: ['e1'] })
  await guardar('instrumentos/dos-dois', { ...acordo, empresaIds: ['e1', 'e2'] })
  await guardar('instrumentos/deles', { ...acordo, empresaIds: ['e2'] })
  const deles = em(financeiro, 'instrumentos/deles')
  await expect(apagarDocumento(deles)).rejects.toMatchObject(negado)
  // Rewriting `empresaIds` to one's own company must not be a way to take over an agreement of
  // another.
  await expect(atualizarDocumento(deles, { empresaIds: ['e1'] })).rejects.toMatchObject(negado)
  // This one is partly visible to the user, so the refusal explains itself instead of being the
  // general one.
  await expect(apagarDocumento(em(financeiro, 'instrumentos/dos-dois'))).rejects.toThrow(
    /^Uma empresa que você não vê /,
  )
  await apagarDocumento(em(financeiro, 'instrumentos/nosso'))
})

// Both settings live in one document, but `reservaDeCaixa` has a rule of its own: the right to
// change the document does not reach it.
test('quem cuida de uma empresa muda o lembrete dos extratos, mas não desliga o aviso do caixa do grupo', async () => {
  const alertas = em(financeiro, 'config/alertasFinanceiro')
  await guardar('config/alertasFinanceiro', { reservaDeCaixa: { ativo: true } })
  await atualizarDocumento(alertas, { conciliacao: { horario: '08:00' } })
  await expect(atualizarDocumento(alertas, { reservaDeCaixa: { ativo: false } })).rejects.toMatchObject({
    code: 'permission-denied',
  })
})

test('o extrato é da empresa da conta, diga a página o que disser', async () => {
  // The null is replaced by e1, the company of account c1, to which the statement belongs.
  await gravarDocumento(em(financeiro, 'extratos_importados/sem-empresa'), { ...EXTRATO, empresaId: null })
  expect(await ler(financeiro, 'extratos_importados/sem-empresa')).toMatchObject({ empresaId: 'e1' })
})

test('quem passa a cuidar de outra empresa ainda lê a resposta ao que gastou na de antes, e cancela o que espera', async () => {
  const cuidar = (empresa: string) =>
    guardar(`usuarios/${uids.Operacional}`, { permissoes: { empresasPermitidas: [empresa] } })
  await cuidar('e1')
  // Written while the supervisor looks after e1; the switch to e2 comes after, and only then is
  // the expense read and cancelled.
  await gravarDocumento(em(supervisor, 'despesas_campo/de-antes'), GASTO)
  await cuidar('e2')
  const gastosDe = async (porUid: string) => {
    const todos = colecaoPorCaminho(supervisor.banco, 'orgs/alfa/despesas_campo')
    return (await lerConsulta(consulta(todos, onde('porUid', '==', porUid)))).docs.map(({ id }) => id)
  }
  expect(await gastosDe(uids.Operacional)).toContain('de-antes')
  // Asking for someone else's expenses refuses the whole query, rather than giving an empty list.
  await expect(gastosDe('outro')).rejects.toMatchObject({ code: 'permission-denied' })
  await atualizarDocumento(em(supervisor, 'despesas_campo/de-antes'), { situacao: 'cancelada' })
})

test('a conta desativada lembra até que dia se usou', async () => {
  await guardar('contas_financeiras/antiga', { empresaId: 'e1', ativo: true })
  await atualizarDocumento(em(financeiro, 'contas_financeiras/antiga'), { ativo: false })
  // Switched off today, the account counts as active up to yesterday, which is the day kept in
  // `ate`.
  expect(await ler(financeiro, 'contas_financeiras/antiga')).toMatchObject({
    anteriores: [{ campo: 'ativo', ate: somarDias(hoje(), -1), valor: true }],
  })
})
