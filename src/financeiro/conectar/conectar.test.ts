/*
 * Checks the bank connection rules against a test database: proposing an account by number,
 * warning about health, linking, synchronizing and disconnecting. The tables exercise pure
 * functions, while the later tests share one connection and its accounts. Their order matters:
 * linking leaves "corrente" on account a, synchronization then works on that link, and the last
 * test narrows the user's permissions.
 */
import { expect, test } from 'vitest'
import { hoje } from '@/data/calendario/fuso'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { bancoConectar, bancoDesconectar, bancoVincularConta } from './chamadas'
import { contaProposta, saudeDaConexao } from './conexao'
import type { Agregador } from './servidor/agregador'
import { bancoDeEnsaio } from './servidor/bancoDeEnsaio'
import { sincronizar } from './servidor/sincronizar'
import type { ConexaoBancaria, TransacaoSincronizada } from './tipos'

const { servidor } = await entrarNoAmbienteDeTeste('Financeiro')
const { banco } = servidor
const RAIZ = 'orgs/alfa'
/**
 * Neither bank account is linked at first, which the empty contaFinanceiraId expresses. The same
 * object is later passed to sincronizar and used as the base for the health cases.
 */
const conexao: ConexaoBancaria = {
  id: 'x',
  itemId: 'ensaio:alfa:1',
  instituicao: { nome: 'Azul' },
  status: 'ativa',
  contas: ['corrente', 'cartao'].map(idNoProvedor => ({ idNoProvedor, contaFinanceiraId: '' })),
}
await banco.gravar(`${RAIZ}/bancos_conexoes/x`, conexao)
// Two ordinary accounts allow a link to move from one to the other, and the cash box is there to
// be refused. All three belong to company e1, which the permission test relies on.
for (const [id, tipo] of Object.entries({ a: 'corrente', b: 'corrente', caixa: 'caixinha' }))
  await banco.gravar(`${RAIZ}/contas_financeiras/${id}`, { apelido: id, tipo, empresaId: 'e1' })
const ler = (caminho: string) => banco.ler(`${RAIZ}/${caminho}`)
const vincular = (idNoProvedor: string, contaFinanceiraId: string) =>
  bancoVincularConta({ conexaoId: 'x', idNoProvedor, contaFinanceiraId })

// Each row gives the bank's number, the registered accounts and the expected id, which is the
// account's index, or an empty string for no proposal. Punctuation is ignored and a match by
// ending is enough, but it must be unique: "0123456789" ends in both "456789" and "56789", so
// nothing is proposed. Three digits, as in "789", are too few, while "1234" matches "00012345"
// once its last digit is left out.
test.each([
  ['uma só', '1.234-5', [{ conta: '1234-5' }, { conta: '9' }], '0'],
  ['duas', '12345', [{ conta: '1234-5' }, { conta: '12345' }], ''],
  ['só uma inativa', '12345', [{ conta: '12345', ativo: false }], ''],
  ['sem número', '', [{ conta: '' }], ''],
  ['com a agência antes', '0123 0001234-5', [{ conta: '1234-5' }, { conta: '9876-5' }], '0'],
  ['sem o dígito', '01230001234', [{ conta: '9876-5' }, { conta: '01234-5' }], '1'],
  ['com o dígito que o cadastro não tem', '00012345', [{ conta: '1234' }], '0'],
  ['duas pelo fim', '0123456789', [{ conta: '456789' }, { conta: '56789' }], ''],
  ['um fim curto demais', '0123456789', [{ conta: '789' }], ''],
  ['outro dígito', '00012345', [{ conta: '1234-6' }], ''],
])('a conta proposta pelo número: %s', (_, numero, contas, id) =>
  expect(
    contaProposta(
      { numero },
      contas.map((conta, i) => ({ ...conta, id: String(i), apelido: '' })),
    ),
  ).toBe(id),
)

// The rows sit on either side of the limits as seen from 10 March. Three days without a fetch stay
// silent and four are mentioned; a consent with 31 days left gives no warning and one with 30
// does. The last row was never fetched and expires the same day, so it only says "em breve".
test.each([
  ['2024-03-07T15:00:00Z', '2024-04-10T15:00:00Z', '', /^$/],
  ['2024-03-06T15:00:00Z', '2024-04-09T15:00:00Z', ' — 4 dias sem novidade', /em 30 dia\(s\) \(09\/04\/2024\)/],
  [undefined, '2024-03-10T15:00:00Z', '', /em breve/],
])(
  'em 10 de março, buscada em %s e válida até %s',
  (ultimaSincronizacaoEm, consentimentoExpiraEm, semNovidade, vencimento) =>
    expect(saudeDaConexao({ ...conexao, ultimaSincronizacaoEm, consentimentoExpiraEm }, '2024-03-10')).toMatchObject({
      semNovidade,
      vencimento: expect.stringMatching(vencimento),
    }),
)

test('fora da demonstração não há agregador', async () =>
  expect(await bancoConectar({})).toEqual({ configurado: false }))

test('cada conta do banco alimenta uma só do sistema, e nunca um caixa', async () => {
  await expect(vincular('corrente', 'caixa')).rejects.toThrow('caixa em dinheiro')
  await expect(vincular('poupanca', 'a')).rejects.toThrow('não autorizou')
  // With b taken by "corrente", the next call shows that "cartao" cannot share it. Linking
  // "corrente" to a then moves the feed, and b goes back to "ofx" with no connection.
  await vincular('corrente', 'b')
  await expect(vincular('cartao', 'b')).rejects.toThrow('já recebe')
  await vincular('corrente', 'a')
  expect(await ler('contas_financeiras/b')).toMatchObject({ origemDados: 'ofx', conexaoId: '' })
  expect(await ler('contas_financeiras/a')).toMatchObject({
    origemDados: 'api',
    conexaoId: 'x',
    contaNoProvedor: 'corrente',
  })
})

/**
 * A balance typed by hand, which the synchronization must set aside in saldoDigitado when it
 * writes its own.
 */
const saldoDigitado = { valorCentavos: 1, em: '2024-01-31', origem: 'digitado' }
test('a busca não repete, marca o que sumiu, devolve o que voltou e anota a falha', async () => {
  await banco.atualizar(`${RAIZ}/contas_financeiras/a`, { saldo: saldoDigitado })
  // Only the reading of entries is replaced, and everything else comes from the trial bank.
  const buscar = (lancamentos: Agregador['lancamentos']) =>
    sincronizar(banco, 'alfa', { ...bancoDeEnsaio, lancamentos }, conexao)
  // All the entries share one fitid on purpose. Two values must still become two records, so the
  // fitid alone cannot identify a transaction.
  const com = (...valores: number[]) =>
    buscar(async () =>
      valores.map(valorCentavos => ({ fitid: 'mesmo', data: hoje(), valorCentavos, memo: '', tipo: '' })),
    )
  // Sorting makes the comparison independent of the order in which the database returns the
  // records.
  const guardadas = async () =>
    (await banco.buscar<TransacaoSincronizada>(`${RAIZ}/bancos_transacoes`))
      .map(uma => `${uma.empresaId} ${uma.valorCentavos}${uma.sumiuEm ? ' sumiu' : ''}`)
      .sort()
  // The elements are awaited from left to right, so the second search runs after the first. It
  // finds nothing new and no longer sees the entry of value 2, which is kept and marked instead of
  // being deleted.
  expect([(await com(1, 2)).novas, (await com(1)).novas]).toEqual([true, false])
  expect(await guardadas()).toEqual(['e1 1', 'e1 2 sumiu'])
  // A failure must reach the caller and also be written on the connection, which the next line
  // reads back.
  await expect(buscar(() => Promise.reject(new Error('fora do ar')))).rejects.toThrow('fora do ar')
  expect(await ler('bancos_conexoes/x')).toMatchObject({ status: 'erro', ultimoErro: { mensagem: 'fora do ar' } })
  // The returning entry loses its mark without creating a third record, and a successful search
  // clears the recorded error.
  await com(1, 2)
  expect(await guardadas()).toEqual(['e1 1', 'e1 2'])
  expect(await ler('bancos_conexoes/x')).toMatchObject({ status: 'ativa', ultimoErro: null })
  expect(await ler('contas_financeiras/a')).toMatchObject({ saldo: { origem: 'api', em: hoje() }, saldoDigitado })
})

// Account a, linked to this connection, belongs to e1, while the user is now limited to e2, so the
// disconnection is refused. It comes last because the narrowed permission stays in the shared
// database.
test('quem não alcança a empresa de uma conta ligada não desliga o banco', async () => {
  await banco.mesclar(`${RAIZ}/usuarios/${servidor.uids.Financeiro}`, { permissoes: { empresasPermitidas: ['e2'] } })
  await expect(bancoDesconectar({ conexaoId: 'x' })).rejects.toThrow('não alcança')
})
