/*
 * Tests the audit trail end to end: records are written as a page or as a server function would,
 * and the entries under `logs` are then read from the server's own database. The tests share one
 * environment and one signed-in person, so entries are told apart by `docId`, and most records get
 * a random id. The two tables of cases are complementary: the first shows when the server adds an
 * entry and when it leaves the telling to the page, the second shows what a page cannot leave
 * untold.
 */
import { apagarDocumento, atualizarDocumento, gravarDocumento, novoLote } from '@nuvem/cliente/banco'
import { SEMPRE } from '@nuvem/comum/anteriores'
import { expect, test, vi } from 'vitest'
import { lerAtorAtual } from '@/sessao/atual'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { addItem, updateItem } from '../gravacao/itens'
import { docDoAmbiente } from '../leituras/referencias'
import type { RegistroDeAuditoria } from '../trilha/mudanca'
import { abrirMesa, gravarComData } from './mesa'
import { anotarNaTrilha } from './trilha'

const { servidor, pagina } = await entrarNoAmbienteDeTeste()
const { banco, uids } = servidor
const RAIZ = 'orgs/alfa'

const entradasDe = (docId: string) =>
  banco.buscar<RegistroDeAuditoria>(`${RAIZ}/logs`, { filtros: [['docId', '==', docId]] })

const ref = docDoAmbiente
/**
 * Changes the record and creates the page's own entry in the same commit. They must go together,
 * because the server compares the entry's `colecao` and `docId` with the records changed in that
 * commit.
 */
const comFrase = (colecao: string, id: string) =>
  novoLote(pagina.banco)
    .atualizar(ref(colecao, id), { nome: 'Depois' })
    .criar(ref('logs', `frase-${id}`), { quemUid: uids.Admin, colecao, docId: id, resumo: 'Contei eu' })
    .confirmar()

// For `clientes` the page's own sentence replaces the server's entry; for `fornecedores` both
// remain, because there the server counts the change whatever the page says.
test.each<[oQue: string, colecao: string, gravar: (colecao: string, id: string) => Promise<void>, resumos: string[]]>([
  [
    'muda um registro',
    'clientes',
    (colecao, id) => atualizarDocumento(ref(colecao, id), { nome: 'Depois' }),
    ['Alterou cliente "Depois": Nome'],
  ],
  ['apaga um registro', 'rondas', (colecao, id) => apagarDocumento(ref(colecao, id)), ['Excluiu ronda "Antes"']],
  [
    'muda o que na rua já se conta a si mesmo',
    'mensagens',
    (colecao, id) => atualizarDocumento(ref(colecao, id), { lidaEm: '2026-03-02T10:00:00.000Z' }),
    [],
  ],
  ['conta à sua maneira o que muda', 'clientes', comFrase, ['Contei eu']],
  [
    'conta à sua maneira para onde vai o dinheiro',
    'fornecedores',
    comFrase,
    ['Alterou fornecedor "Depois": Nome', 'Contei eu'],
  ],
])('a página que %s, em %s, sem pedir entrada na trilha', async (_, colecao, gravar, resumos) => {
  const id = crypto.randomUUID()
  // Writing through the server's database adds no entry, so those found later come from `gravar`
  // alone.
  await banco.gravar(`${RAIZ}/${colecao}/${id}`, { nome: 'Antes', threadUid: uids.Admin })
  await gravar(colecao, id)
  const entradas = await entradasDe(id)
  // The query asks for no order, hence the sort before comparing.
  expect(entradas.map(({ resumo }) => resumo).sort()).toEqual(resumos)
  // `comFrase` sends `quemUid` but no name, so this also checks that the name is filled in on the
  // page's own entry.
  for (const { quemUid, quemNome } of entradas) expect([quemUid, quemNome]).toEqual([uids.Admin, 'Marta'])
})

test('a entrada é da empresa da pessoa, também a de quem nasce na mesma gravação, e não fala do que o servidor acrescenta', async () => {
  await gravarDocumento(ref('empresas', 'sul'), { nome: 'Sul' })
  const ana = await addItem('funcionarios', { nome: 'Ana', empresaId: 'sul' })
  const nota = await addItem('funcionarios_documentos', { funcionarioId: ana, nome: 'RG' })
  expect(await entradasDe(ana)).toMatchObject([{ resumo: 'Criou colaborador "Ana"', empresaDaPessoa: 'sul' }])
  // `toMatchObject` still requires arrays of equal length, so a third change, such as a company
  // field added by the server, would fail here.
  expect(await entradasDe(nota)).toMatchObject([
    { empresaDaPessoa: 'sul', funcionarioId: ana, mudancas: [{ campo: 'Colaborador' }, { campo: 'Nome' }] },
  ])
})

test('o motivo de uma ausência conta-se na entrada dela, com o nome da pessoa, e só quando muda', async () => {
  const falta = { funcionarioId: 'ana', funcionarioNome: 'Ana', data: '2026-03-02', status: 'Falta' }
  const id = await addItem('ocorrencias', { ...falta, motivo: 'doenca' })
  // Same reason as before: this update must leave no entry, which is why three writes give two
  // entries below.
  await updateItem('ocorrencias', id, { motivo: 'doenca' })
  await updateItem('ocorrencias', id, { motivo: 'luto' })
  // The assertions below go by position, so the entries are put in order of time first.
  const entradas = (await entradasDe(id)).toSorted((a, b) => (a.quando < b.quando ? -1 : 1))
  expect(entradas.map(({ acao, alvo }) => [acao, alvo])).toEqual([
    ['criacao', 'Ana'],
    ['alteracao', 'Ana'],
  ])
  expect(entradas[0]!.mudancas).toContainEqual({ campo: 'Motivo', antes: '—', depois: 'doenca' })
  // `toEqual` demands that the reason be the sole change, while the creation entry above may list
  // other fields too.
  expect(entradas[1]!.mudancas).toEqual([{ campo: 'Motivo', antes: 'doenca', depois: 'luto' }])
})

test('a correção que só muda o que o registro já foi também se conta', async () => {
  const id = crypto.randomUUID()
  await banco.gravar(`${RAIZ}/postos/${id}`, { nome: 'Banco', clienteId: 'a' })
  await updateItem('postos', id, { clienteId: 'b', valeDesde: '2026-03-10' })
  // This corrects the value held before 2026-03-10, so the record keeps "b". Comparing the record
  // before and after would show no change of client; the entry has to be built from what was
  // asked, which gives "c".
  await updateItem('postos', id, { clienteId: 'c', valeDesde: SEMPRE }, { clienteId: 'a' })
  expect(await banco.ler(`${RAIZ}/postos/${id}`)).toMatchObject({ clienteId: 'b' })
  expect((await entradasDe(id)).map(({ mudancas }) => mudancas[0]!.depois).sort()).toEqual(['b', 'c'])
})

test('o pagamento desfeito por uma função diz quanto era e de quando, que o registro já não diz', async () => {
  const conta: { id: string; descricao: string; pagoEm?: string; pagoCentavos?: number } = {
    id: crypto.randomUUID(),
    descricao: 'Luz',
  }
  // The paid version is passed as the earlier state and `conta`, without the two payment fields,
  // as the new one; the entry must therefore keep 5000 as "R$ 50,00" and the date, each followed
  // by "—".
  const paga = { ...conta, pagoEm: '2026-03-02', pagoCentavos: 5000 }
  await banco.transacao(async t => gravarComData(abrirMesa(t, lerAtorAtual()!), 'despesas', paga, conta))
  const [entrada] = await entradasDe(conta.id)
  // The formatted amount has a non-breaking space after "R$", replaced here so that the expected
  // text can use a common one.
  expect(entrada!.mudancas.map(({ campo, antes, depois }) => [campo, antes.replace('\u00A0', ' '), depois])).toEqual([
    ['Pago em', '02/03/2026', '—'],
    ['Pago', 'R$ 50,00', '—'],
  ])
})

test('o que a trilha não sabe contar não faz falhar o que uma função grava', async () => {
  // Silences the expected error and also counts it: a failure to build the entry is logged, not
  // thrown.
  const calar = vi.spyOn(console, 'error').mockImplementation(() => {})
  const id = crypto.randomUUID()
  await banco.transacao(async t => {
    t.criar(docDoAmbiente('despesas', id).caminho, { descricao: 'Luz' })
    // The NaN amount makes building the entry fail. As that happens inside the transaction, an
    // error that escaped would also undo the `criar` above.
    anotarNaTrilha(t, lerAtorAtual()!, {
      acao: 'criacao',
      colecao: 'despesas',
      docId: id,
      antes: null,
      depois: { valorCentavos: Number.NaN },
    })
  })
  expect(await banco.ler(docDoAmbiente('despesas', id).caminho)).toMatchObject({ descricao: 'Luz' })
  expect(calar).toHaveBeenCalledOnce()
  calar.mockRestore()
})

/**
 * An entry about some other record, used to check that it doesn't stand in for the one that was
 * due.
 */
const outra = (colecao: string, docId: string) => ({ quemUid: uids.Admin, colecao, docId, resumo: 'Nada de mais' })
// The first case never mentions `multaCentavos`: replacing the whole record drops it, and the
// entry must name it all the same. In the next two the page's entry points to another record or to
// itself, so it doesn't count as telling the change to the client.
test.each<[oQue: string, colecao: string, gravar: (colecao: string, id: string) => Promise<void>, resumo: string]>([
  [
    'troca o registro inteiro e larga um campo',
    'clientes',
    (colecao, id) => gravarDocumento(ref(colecao, id), { nome: 'Antes' }),
    'Alterou cliente "Antes": Multa',
  ],
  [
    'conta outra coisa, sobre outro registro',
    'clientes',
    (colecao, id) =>
      novoLote(pagina.banco)
        .atualizar(ref(colecao, id), { multaCentavos: 1 })
        .gravar(ref('postos', `de-${id}`), { nome: 'Posto' })
        .criar(ref('logs', `outra-${id}`), outra('postos', `de-${id}`))
        .confirmar(),
    'Alterou cliente "Antes": Multa',
  ],
  [
    'conta só que contou',
    'clientes',
    (colecao, id) =>
      novoLote(pagina.banco)
        .atualizar(ref(colecao, id), { multaCentavos: 1 })
        .criar(ref('logs', `de-si-${id}`), outra('logs', `de-si-${id}`))
        .confirmar(),
    'Alterou cliente "Antes": Multa',
  ],
  [
    'apaga o que podia mudar calada',
    'turnos',
    (colecao, id) => apagarDocumento(ref(colecao, id)),
    'Excluiu turno "Antes"',
  ],
  [
    'muda num bem mais do que a etiqueta impressa',
    'ativos',
    (colecao, id) => atualizarDocumento(ref(colecao, id), { multaCentavos: 1, etiquetaImpressaEm: '2026-03-02' }),
    'Alterou bem "Antes": Multa, Etiqueta impressa em',
  ],
])('a página que %s não esconde o que fez', async (_, colecao, gravar, resumo) => {
  const id = crypto.randomUUID()
  await banco.gravar(`${RAIZ}/${colecao}/${id}`, { nome: 'Antes', multaCentavos: 5000 })
  await gravar(colecao, id)
  // Comparing the full list also rules out a second entry for the same record.
  expect((await entradasDe(id)).map(entrada => entrada.resumo)).toEqual([resumo])
})
